/*
 * Answers what a car can wear and what a rim costs for it, from configs read from files. After
 * reading, PostDeserialize stamps the car's id on kits and parts and makes the two statements of
 * the stock look agree. The lookups then go from a kit's entries to the car's own parts by id, and
 * drop ids that the car does not have. They return pointers into the config's vectors, so these
 * hold only while the config lives and its lists do not grow.
 */
#include "carmodel/looks/CarSharedConfig.h"
#include "foundation/Lists.h"
#include <cmath>
#include <ranges>

DESCRIBE(CarBodyKitItem, BASE(BaseBlockableItem), FIELD(bodyParts), FIELD(wheelCategories), FIELD(defaultBodyParts),
         PROPERTY("defaultWheelParts", GetDefaultWheelList, SetDefaultWheelList), FIELD(costCoefficient), FIELD(name), FIELD(icon),
         FIELD(manufacturer), FIELD(frontAxleWidth), FIELD(rearAxleWidth), FIELD(baseVerticalOffset), FIELD(sort),
         FIELD(installationCost), FIELD(defaultLocked), FIELD(installationCurrencyType), FIELD_ONLY_READ(carId));
DESCRIBE(CarSharedConfig, FIELD(id), FIELD(enabled), FIELD(name), FIELD(icon), FIELD(prefab), FIELD(identifier),
         FIELD(defaultVisual), FIELD(bodyKits), FIELD(bodyParts));
DESCRIBE(CarClassCoefficient, FIELD(carClass), FIELD(rimCost));
DESCRIBE(RimSharedConfig, FIELD(divider), FIELD(categoryCoefficient), FIELD(goldToSoftExchangeCoefficient), FIELD(defaultWheelCost),
         FIELD(classCoefficients), FIELD(roundingOffValue), FIELD(wheelParts));

std::vector<WheelTiresInfo> CarBodyKitItem::GetDefaultWheelList() const
{
    return Map(defaultWheelParts, [](const auto& wheel) { return WheelTiresInfo{wheel.first, wheel.second}; });
}

void CarBodyKitItem::SetDefaultWheelList(const std::vector<WheelTiresInfo>& wheels)
{
    // Axles missing from the new list must not keep their old rim. If an axle is listed twice, the
    // later entry stays.
    defaultWheelParts.clear();
    for (const WheelTiresInfo& wheel : wheels)
        defaultWheelParts[wheel.axles] = wheel.id;
}

// A car

static void StateLookBesideSetup(CarVisualSettings& visual)
{
    // The reverse of CurrentVisualSetup::Load, for a file that gives only the set-up.
    const CurrentVisualSetup& stock = visual.currentVisualSetup;
    visual.bodyKitId = stock.bodyKitId;
    visual.bodyParts = stock.bodyParts;
    visual.wheelTires = stock.wheelTires;
    visual.frontRimPartId = stock.frontRimPartId;
}

void CarSharedConfig::PostDeserialize()
{
    for (CarBodyKitItem& kit : bodyKits)
        kit.carId = id;
    for (BodyPartItem& part : bodyParts)
        part.ownerId = id;
    // The parts alone decide the direction. A set-up without parts is overwritten whole, its kit,
    // tyres and rim too; if both sides have parts, neither is touched.
    CurrentVisualSetup& stock = defaultVisual.currentVisualSetup;  // a file need not say the stock look twice
    if (stock.bodyParts.empty())
        stock.Load(defaultVisual);
    else if (defaultVisual.bodyParts.empty())
        StateLookBesideSetup(defaultVisual);
}

const CarBodyKitItem* CarSharedConfig::GetBodyKitItem(int bodyKitId) const
{
    const auto found = std::ranges::find(bodyKits, bodyKitId, &CarBodyKitItem::id);
    return found == bodyKits.end() ? nullptr : &*found;
}

std::vector<const CarBodyKitItem*> CarSharedConfig::GetSortedBodyKits() const
{
    // Kits with an equal sort value keep the order of the file.
    return GetStableSorted(Map(bodyKits, [](const CarBodyKitItem& kit) { return &kit; }), [](auto* kit) { return kit->sort; });
}

const BodyPartItem* CarSharedConfig::GetBodyPart(int partId) const
{
    for (const BodyPartItem& part : bodyParts | std::views::reverse)       // of two with one id the later counts
        if (part.id == partId)
            return &part;
    return nullptr;
}

std::vector<const BodyPartItem*> CarSharedConfig::GetBodyParts(const std::vector<int>& partIds) const
{
    std::vector<const BodyPartItem*> parts = Map(partIds, [this](int partId) { return GetBodyPart(partId); });
    // Unknown ids leave no gap, so the result can be shorter than the input and positions need not
    // match.
    std::erase(parts, nullptr);
    return parts;
}

std::vector<const BodyPartItem*> CarSharedConfig::GetBodyParts(int bodyKitId, BodyPartType partType) const
{
    // A slot that the kit has nothing for comes out as an empty list, since the index adds it to
    // the temporary map.
    return GetBodyPartsByCategories(bodyKitId)[partType];
}

CarSharedConfig::PartsBySlot CarSharedConfig::GetBodyPartsByCategories(int bodyKitId) const
{
    PartsBySlot slots;
    if (const CarBodyKitItem* kit = GetBodyKitItem(bodyKitId))
        for (const BodyKitPartItem& entry : kit->bodyParts)
            if (const BodyPartItem* part = GetBodyPart(entry.id))
                slots[part->partType].push_back(part);
    return slots;
}

const BodyPartItem* CarSharedConfig::GetDefaultBodyPart(int bodyKitId, BodyPartType partType) const
{
    return GetDefaultBodyPartsByCategories(bodyKitId)[partType];
}

CarSharedConfig::PartBySlot CarSharedConfig::GetDefaultBodyPartsByCategories(int bodyKitId) const
{
    PartBySlot slots;
    if (const CarBodyKitItem* kit = GetBodyKitItem(bodyKitId))
        for (const BodyKitPartItem& entry : kit->GetDefaultBodyParts())
            if (const BodyPartItem* part = GetBodyPart(entry.id))
                slots[part->partType] = part;
    return slots;
}

// Rims

const WheelPartItem* RimSharedConfig::GetWheelPartItem(int id) const
{
    const auto found = std::ranges::find(wheelParts, id, &WheelPartItem::id);
    return found == wheelParts.end() ? nullptr : &*found;
}

int RimSharedConfig::GetWheelCostForCar(int carId) const
{
    return GetWheelCostForCar(BaseModel::GetById<PlayerCarMetaVask>(carId));
}

int RimSharedConfig::GetWheelCostForCar(const PlayerCarMetaVask* car) const
{
    // The price comes from credits, else from gold turned into credits, else from the car's class;
    // a null car or an unlisted class leaves defaultWheelCost. The divisors divider and
    // roundingOffValue start at 0, so the config has to set them.
    const float step = float(roundingOffValue);
    float carPrice = float(defaultWheelCost);
    if (car && car->creditsCost > 0)
        carPrice = float(car->creditsCost);
    else if (car && car->goldCost > 0 && goldToSoftExchangeCoefficient > 0)
        carPrice = float(int64_t(car->goldCost) * goldToSoftExchangeCoefficient);
    else if (car)
        for (const CarClassCoefficient& entry : classCoefficients)
            if (entry.carClass == car->carClass)
                return roundingOffValue * int(std::ceil(entry.rimCost / step));
    // Rounds to the nearest step: a car for 12345 with divider 100, coefficient 2 and step 50
    // gives 246.9, or 4.94 steps, so 5 steps and a price of 250.
    return roundingOffValue * int(std::nearbyint(carPrice / divider * categoryCoefficient / step));
}
