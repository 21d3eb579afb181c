/*
 * Keeps what each car can wear, what it wears and what is owned for it, and lets items be tried
 * on. Configs come from the game's resources, overwritten by downloaded ones where these fit, and
 * are cached by car id until a world map state is entered or ClearCache is called. Changes follow
 * one path: read a copy of the car's saved settings, alter it, and write the whole back through
 * SetCustomizationCarPrefs, which also drops the car's preview and may announce the change.
 * Previews touch only the shown car and m_previewedParts, until ApplyCurrentVisual puts the saved
 * look back.
 */
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/CarModelEvents.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CarCustomizationSaveData.h"
#include "core/Service.h"
#include "data/updates/ContentCache.h"
#include "driving/PlayerCar.h"
#include "engine/Resources.h"
#include "flow/States.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"

// The reference points into item, so it lives no longer than item does.
const BaseBlockableItem& BaseOf(const CustomizationItem& item)
{
    return std::visit([](const BaseBlockableItem& base) -> const BaseBlockableItem& { return base; }, item);
}

void CarCustomization::Awake()
{
    m_stateEntered = States::EnterToNewStateEvent.Subscribe([](BaseState& state)
    {
        if (state.belongsToWorldMap)
            ClearCache();
    });
}

// Configs

std::shared_ptr<const CarSharedConfig> CarCustomization::GetConfig(int carId)
{
    // Without the service configs are still built, only not kept.
    CarCustomization* service = DependencyInjector::Resolve<CarCustomization>();
    if (service && service->m_cachedConfigs.contains(carId))
        return service->m_cachedConfigs[carId];
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!car)
        return nullptr;
    std::shared_ptr<CarSharedConfig> config = GetConfig(car->prefabName);
    if (config)
    {
        config->id = carId;                            // two cars may have one model, but each has its own parts
        config->PostDeserialize();
    }
    // A config that could not be loaded is kept as null too, so it is not tried again until the
    // cache is cleared. An unknown car id is not kept.
    if (service)
        service->m_cachedConfigs[carId] = config;
    return config;
}

// What he wears when he comes to a server must be there.
static bool HasKitsAndPartsOf(const CarSharedConfig& own, const CarSharedConfig& served)
{
    // One way only: the served config may hold more. A kit must name the same default parts in the
    // same order.
    const auto hasKit = [&served](const CarBodyKitItem& kit)
    {
        const auto same = std::ranges::find(served.bodyKits, kit.id, &CarBodyKitItem::id);
        return same != served.bodyKits.end() && same->defaultBodyParts == kit.defaultBodyParts;
    };
    const auto hasPart = [&served](const BodyPartItem& part)
    {
        const BodyPartItem* same = served.GetBodyPart(part.id);
        return same && same->partType == part.partType;
    };
    return std::ranges::all_of(own.bodyKits, hasKit) && std::ranges::all_of(own.bodyParts, hasPart);
}

std::unique_ptr<CarSharedConfig> CarCustomization::GetConfig(std::string_view prefabName)
{
    const auto builtIn = LoadResource<CarSharedConfig>(CONFIGS_PATH + std::string(prefabName));
    if (!builtIn)
        return nullptr;
    // A copy, as the download writes into it and GetConfig by car id sets its id; builtIn stays
    // whole to fall back on.
    auto config = std::make_unique<CarSharedConfig>(*builtIn);
    if (CDNManagerCarCustomization::TryOverwrite(prefabName, *config) && !HasKitsAndPartsOf(*builtIn, *config))
    {
        LogError(fmt::format("The downloaded looks of {} lack kits or parts of the game's own, which stay", prefabName));
        *config = *builtIn;
    }
    config->PostDeserialize();
    return config;
}

std::shared_ptr<const RimSharedConfig> CarCustomization::rimConfig()
{
    const auto rims = LoadResource<RimSharedConfig>(CONFIGS_PATH + std::string("RimSharedConfig"));
    // Throws instead of giving null, so callers may use the result unchecked.
    if (!rims)
        throw std::runtime_error("the game's list of rims is missing or damaged; install it again");
    return rims;
}

bool CarCustomization::IsCustomizationEnabledForCar(int carId)
{
    const auto config = GetConfig(carId);
    return config && config->enabled;
}

std::optional<CarBodyKitItem> CarCustomization::GetBodyKitItem(int carId, int bodyKitId)
{
    const auto config = GetConfig(carId);
    const CarBodyKitItem* kit = config ? config->GetBodyKitItem(bodyKitId) : nullptr;
    // A copy, as an uncached config goes when this returns.
    return kit ? std::optional(*kit) : std::nullopt;
}

void CarCustomization::ClearCache()
{
    Service<CarCustomization>().m_cachedConfigs.clear();
}

// What is saved

CarCustomizationSaveData& CarCustomization::saves()
{
    return Record<CarCustomizationSaveData>();
}

CarVisualSettings CarCustomization::GetCustomizationCarPrefs(int carId)
{
    const CarVisualSettings* saved = saves().GetOrCreateCustomizationCarPrefs(carId, false);
    return saved ? *saved : CarCustomizationSaveData::GetFactoryPrefs(carId);      // unsaved: with other content the factory dresses it otherwise
}

void CarCustomization::SetCustomizationCarPrefs(int carId, CarVisualSettings settings, bool isNeedUpdatePreview)
{
    saves().SetCustomizationCarPrefs(carId, std::move(settings));
    // What was tried on is out of date once the settings change, and GetCurrentCarParts would go
    // on preferring it.
    Service<CarCustomization>().m_previewedParts.erase(carId);
    if (isNeedUpdatePreview)
        GlobalEventSystem<CarCustomizationCarUpdated>::Raise({carId});
}

// Installing

bool CarCustomization::IsItemInstaled(int carId, const CustomizationItem& item)
{
    const CurrentVisualSetup setup = GetCustomizationCarPrefs(carId).currentVisualSetup;
    // A body part is compared with the slot of its own type, as several are worn at once; for kits
    // and rims there is one id to compare.
    if (const auto* part = std::get_if<BodyPartItem>(&item))
        return setup.GetBodyPartId(part->partType) == part->id;
    return BaseOf(item).id == (std::holds_alternative<WheelPartItem>(item) ? setup.frontRimPartId : setup.bodyKitId);
}

bool CarCustomization::TryInstall(int carId, const CustomizationItem& item)
{
    // False means that nothing changed: the item is worn already, or it is a body part that the
    // car's config does not know.
    if (IsItemInstaled(carId, item))
        return false;
    const int id = BaseOf(item).id;
    if (std::holds_alternative<BodyPartItem>(item))
    {
        const auto config = GetConfig(carId);
        if (!config || !config->GetBodyPart(id))
            return false;
        InstallBodyParts({id}, carId);
        return true;
    }

    CarVisualSettings settings = GetCustomizationCarPrefs(carId);
    const auto* kit = std::get_if<CarBodyKitItem>(&item);
    if (kit)
        settings.bodyKitId = settings.currentVisualSetup.bodyKitId = id;
    else
        settings.frontRimPartId = settings.currentVisualSetup.frontRimPartId = id;
    SetCustomizationCarPrefs(carId, std::move(settings), !kit);        // a kit is photographed with its parts
    // Comes after the save, since it reads the settings afresh; saving the copy above afterwards
    // would undo its parts. It also announces the change that was held back.
    if (kit)
        InstallBodyParts(kit->defaultBodyParts, carId);
    return true;
}

void CarCustomization::InstallBodyParts(const std::vector<int>& partIds, int carId)
{
    const auto config = GetConfig(carId);
    if (!config)
        return;
    CarVisualSettings settings = GetCustomizationCarPrefs(carId);
    // Taken before anything is put on: linked parts depend on the neighbours worn until now.
    const std::vector<BodyPartHolder> before = settings.currentVisualSetup.bodyParts;
    const std::vector<const BodyPartItem*> parts = config->GetBodyParts(partIds);
    for (const BodyPartItem* part : parts)
        settings.currentVisualSetup.PutBodyPart({part->partType, part->id});
    // A second pass, so that a linked part wins over one from partIds in the same slot.
    for (const BodyPartItem* part : parts)
        for (const BodyPartItem& linked : GetRequiredLinkedParts(*part, carId, before))
            settings.currentVisualSetup.PutBodyPart({linked.partType, linked.id});
    SetCustomizationCarPrefs(carId, std::move(settings), true);
}

std::vector<BodyPartItem> CarCustomization::GetRequiredLinkedParts(const BodyPartItem& part, int carId,
                                                                   const std::vector<BodyPartHolder>& compareParts)
{
    const auto config = GetConfig(carId);
    if (!config)
        return {};
    // Looks for worn parts that except the new one, and finds linked parts for their slots. Say
    // the car wears part 7, which excepts part 3, and part 3 links 9 and 12: if 9 has the type of
    // 7's slot and 12 has not, only 9 comes back. A slot with no fitting link is left as it is.
    std::vector<BodyPartItem> required;
    for (const BodyPartHolder& slot : compareParts)
        if (const BodyPartItem* neighbour = config->GetBodyPart(slot.id); neighbour && neighbour->IsExceptedPart(part.id))
            for (const BodyPartItem* linked : config->GetBodyParts(part.linkedParts))
                if (linked->partType == slot.type)
                    required.push_back(*linked);
    return required;
}

// Owning

bool CarCustomization::IsItemOwned(int carId, const CustomizationItem& item)
{
    const CarVisualSettings settings = GetCustomizationCarPrefs(carId);
    const int id = BaseOf(item).id;
    if (std::holds_alternative<BodyPartItem>(item))
        return settings.IsPartOwned(id);
    if (std::holds_alternative<CarBodyKitItem>(item))
        return settings.isBodykitOwned(id);
    // Default wheels count as owned even when the settings do not list them.
    return settings.IsWheelOwned(id) || std::ranges::count(CarCustomizationSaveData::GetDefaultWheelParts(carId), id) > 0;
}

void CarCustomization::AddOwnedWheel(const WheelPartItem& wheel, int carId)
{
    CarVisualSettings settings = GetCustomizationCarPrefs(carId);
    settings.AddOwnedWheelPart(wheel.id);
    SetCustomizationCarPrefs(carId, std::move(settings), true);
}

void CarCustomization::AddOwnedBodyKit(const CarBodyKitItem& kit)
{
    CarVisualSettings settings = GetCustomizationCarPrefs(kit.carId);
    // A kit brings its default parts with it; without a config only the kit itself is noted.
    if (const auto config = GetConfig(kit.carId))
        for (const BodyPartItem* part : config->GetBodyParts(kit.defaultBodyParts))
            settings.AddOwnedBodyPart({part->partType, part->id});
    settings.AddOwnedBodyKit(kit.id);
    SetCustomizationCarPrefs(kit.carId, std::move(settings), false);
}

void CarCustomization::AddOwnedBodyKit(int bodyKitId, int carId)
{
    if (const std::optional<CarBodyKitItem> kit = GetBodyKitItem(carId, bodyKitId))
        AddOwnedBodyKit(*kit);
}

void CarCustomization::AddOwnedBodyParts(const std::vector<BodyPartItem>& parts, int carId)
{
    CarVisualSettings settings = GetCustomizationCarPrefs(carId);
    // Unlike the parts of a kit above, these are also put on at once.
    for (const BodyPartItem& part : parts)
    {
        settings.AddOwnedBodyPart({part.partType, part.id});
        settings.currentVisualSetup.PutBodyPart({part.partType, part.id});
    }
    SetCustomizationCarPrefs(carId, std::move(settings), true);
}

// Trying on

void CarCustomization::PreviewItem(PlayerCar* car, const CustomizationItem& item)
{
    CustomizableCar* look = car ? car->Get<CustomizableCar>() : nullptr;
    if (!look)
        return;
    if (const auto* wheel = std::get_if<WheelPartItem>(&item))
        return look->PreviewWheel(*wheel);
    if (const auto* kit = std::get_if<CarBodyKitItem>(&item))
        return look->PreviewBodyKitBodyParts(*kit);

    // Wheels and kits have returned above, so a body part is what is left.
    const BodyPartItem& part = std::get<BodyPartItem>(item);
    const int carId = look->config()->id;
    look->PreviewBodyPart(&part);
    BaseVisual shown{.bodyParts = GetCurrentCarParts(carId)};
    // The list is worked out once before the loop, so changing shown inside does not affect it.
    // Only linked parts are noted as previewed; when there are none, m_previewedParts stays as it
    // was.
    for (const BodyPartItem& linked : GetRequiredLinkedParts(part, carId, shown.bodyParts))
    {
        look->PreviewBodyPart(&linked);
        shown.SetBodyPartId(linked.partType, linked.id);
        Service<CarCustomization>().m_previewedParts[carId] = shown.bodyParts;
    }
}

void CarCustomization::ApplyCurrentVisual(CustomizableCar& car)
{
    CarCustomization* service = DependencyInjector::Resolve<CarCustomization>();
    if (!service)                                      // the game is ending
        return;
    // Ends the trying on, so that GetCurrentCarParts gives the saved parts again.
    service->m_previewedParts.erase(car.config()->id);
    const CarVisualSettings saved = GetCustomizationCarPrefs(car.config()->id);
    CarVisualManager::ApplyVisual(&car, &saved.currentVisualSetup);
}

std::vector<BodyPartHolder> CarCustomization::GetCurrentCarParts(int carId)
{
    // Parts noted as tried on come before the saved ones, so that the next preview finds its
    // linked parts against them.
    const auto& previewed = Service<CarCustomization>().m_previewedParts;
    return previewed.contains(carId) ? previewed.at(carId) : GetCustomizationCarPrefs(carId).currentVisualSetup.bodyParts;
}
