// Looks value by value, and configs out of the shared configuration.
#include "carmodel/looks/CarCustomization.h"
#include "data/spare/CarSharedMeta.h"
#include "foundation/Lists.h"
#include "foundation/Texts.h"

// Changes entries that exist and adds none, so an axle without an entry stays without. An id of -1
// means no choice and leaves the tire as it is.
void CurrentVisualSetup::SetTire(WheelAxles axle, int tireId)
{
    for (WheelTiresInfo& tire : wheelTires)
        if (tire.axles == axle && tireId != -1)
            tire.id = tireId;
}

void CurrentVisualSetup::UpdateAllTires(int tireId)
{
    SetTire(WheelAxles::Front, tireId);
    SetTire(WheelAxles::Rear, tireId);
}

// The order of the entries does not matter: front 3, rear 5 equals rear 5, front 3. Two setups
// without tires do not count as the same.
bool CurrentVisualSetup::SameTires(const CurrentVisualSetup& other) const
{
    return !wheelTires.empty() && std::ranges::is_permutation(wheelTires, other.wheelTires);
}

void CurrentVisualSetup::ResetParts(const CarVisualSettings& stock)
{
    SetParts(stock.currentVisualSetup);
}

void CurrentVisualSetup::Load(const VisualSettings& source)
{
    CopyBodyPartsFrom(source);
    vinylLayers = source.vinylLayers;
    // The loop below appends, so without this a second load would add to the tires of the first.
    wheelTires.clear();
    for (const auto& [axle, id] : source.wheelTires)
        wheelTires.push_back({axle, id});
}

// Only the current setup is carried over; the other fields, such as bodyKitId and bodyParts, have
// their defaults in the copy.
CarVisualSettings CarVisualSettings::Copy() const
{
    CarVisualSettings copy;
    copy.currentVisualSetup = currentVisualSetup;
    return copy;
}

void CarVisualSettings::CopySlotSettingsFrom(const CarVisualSettings& other)
{
    currentVisualSetup.CopyBodyPartsFrom(other.currentVisualSetup);
    currentVisualSetup.vinylLayers = other.currentVisualSetup.vinylLayers;
}

// Shared configurations name the maker by an icon. These are in the order of CustomizationManufacturers.
static CustomizationManufacturers ManufacturerOfIcon(std::string_view icon, CustomizationManufacturers otherwise)
{
    // The position found becomes the enum's value, so a maker added to the enum needs its key at
    // the same place here. "Cute" is lowered to "cute", found at 3, and gives the maker of value
    // 3. Keys have to be in lower case to be found.
    constexpr std::string_view keys[] = {"bashbar", "cbw", "custom", "cute", "dmaster", "iready", "missile", "mono", "proflow",
                                         "r-corp", "rerezo", "rnt", "schprothracing", "sharknose", "sp", "stock", "streetx", "toccata"};
    const auto found = std::ranges::find(keys, ToLower(icon));
    return found == std::end(keys) ? otherwise : CustomizationManufacturers(found - keys);
}

// Expects a fresh config, as kits are appended to those already there.
void CarSharedConfig::Load(const CarSharedMeta& meta, const PlayerCarMetaVask& car)
{
    id = car.id();
    prefab = meta.prefab;
    icon = meta.icon;

    CurrentVisualSetup stock;
    stock.Load(meta.defaultVisual.value_or(VisualSettings()));
    // The same stock values stand twice, in the setup and in the fields beside it, and have to
    // agree.
    defaultVisual = {.currentVisualSetup = stock,
                     .bodyKitId = stock.bodyKitId,
                     .bodyParts = stock.bodyParts,
                     .wheelTires = stock.wheelTires,
                     .frontRimPartId = stock.frontRimPartId};

    // Each part is copied, so taking its icon below leaves the shared configuration untouched.
    bodyParts = Map(meta.bodyParts, [](const auto& part) { return *part; });
    // The icon only served to name the maker, and is emptied as it is read. An unknown one leaves
    // the maker as it was.
    for (BodyPartItem& part : bodyParts)
        part.manufacturer = ManufacturerOfIcon(std::exchange(part.icon, {}), part.manufacturer);

    constexpr std::string_view kitIconPrefix = "bodykit_";
    for (const BodyKitItem& source : meta.bodyKits)
    {
        // The reference is good for this round only, since the next emplace_back may move the
        // kits. An icon "bodykit_mono" leaves "mono" after the prefix, which is maker 7; without
        // the prefix the kit keeps its maker.
        CarBodyKitItem& kit = bodyKits.emplace_back(source);
        if (kit.icon.starts_with(kitIconPrefix))
            kit.manufacturer = ManufacturerOfIcon(kit.icon.substr(kitIconPrefix.size()), kit.manufacturer);
        kit.icon.clear();
    }
    PostDeserialize();
}

const WheelPartItem* CarSharedConfig::GetWheelPart(int partId)
{
    return CarCustomization::rimConfig()->GetWheelPartItem(partId);
}

// An unknown kit gives an empty map. Rims that the rim config does not know are passed over, and a
// category appears only with its first known rim.
CarSharedConfig::WheelsByCategory CarSharedConfig::GetWheelPartsByCategories(int bodyKitId) const
{
    WheelsByCategory wheels;
    if (const CarBodyKitItem* kit = GetBodyKitItem(bodyKitId))
        for (const BodyKitWheelCategory& category : kit->wheelCategories)
            for (const BodyKitPartItem& offered : category.wheelParts)
                if (const WheelPartItem* wheel = GetWheelPart(offered.id))
                    wheels[category.categoryKey].push_back(wheel);
    return wheels;
}

const WheelPartItem* CarSharedConfig::GetDefaultWheelPart(int bodyKitId, WheelAxles axle) const
{
    const CarBodyKitItem* kit = GetBodyKitItem(bodyKitId);
    return kit && kit->defaultWheelParts.contains(axle) ? GetWheelPart(kit->defaultWheelParts.at(axle)) : nullptr;
}

// Both pointers are written in either case, so after false one of them may still be set.
bool CarSharedConfig::TryGetDefaultWheelParts(int bodyKitId, const WheelPartItem*& front, const WheelPartItem*& rear) const
{
    front = GetDefaultWheelPart(bodyKitId, WheelAxles::Front);
    rear = GetDefaultWheelPart(bodyKitId, WheelAxles::Rear);
    return front && rear;
}

void RimSharedConfig::Load(const RimSharedMeta& rim)
{
    WheelPartItem& wheel = wheelParts.emplace_back();
    wheel.id = rim.id;
    wheel.name = rim.name;
    wheel.icon = rim.icon;
    wheel.prefab = rim.prefab;
}
