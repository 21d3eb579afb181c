// What the installed parts do to a car: how it drives, its figures and its rating.
#include "carmodel/CarFactory.h"
#include "carmodel/CarUpgradeInfo.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CurrentVisualSetup.h"
#include "core/DynamicModel.h"
#include "core/Service.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "garage/Garage.h"

// Sets the car's handling from the level that levelOf names for a kind. False means that the car's
// object has no CarUpgradeInfo, and then the car is left as it was.
static bool Fit(PlayerCar& car, const std::function<int(UpgradeName)>& levelOf)
{
    const CarUpgradeInfo* range = car.object().Get<CarUpgradeInfo>();
    if (range)
        car.SetUpgradeDesc(range->AtLevels(levelOf));
    return range;
}

// Null when there is no selection yet or no car is shown, so callers have to test it.
static PlayerCar* CarOnTheFloor()
{
    const CarSelection* selection = DynamicModelManager::Get<CarSelection>();
    return selection ? selection->visibleCar.get() : nullptr;
}

// For the floors below. Cars are also built where there is no profile; there they stay as they are sold.

void Economy::ApplyCarUpgrades(PlayerCar& car)
{
    if (UpgradeService* upgrades = DependencyInjector::Resolve<UpgradeService>())
        upgrades->ApplyCarUpgrades(car);
}

void Economy::UpgradeCarToSpecificLevelOnce(PlayerCar& car, int level)
{
    UpgradeService::UpgradeCarToSpecificLevelOnce(car, level);
}

int Economy::GetOveralCarRating(int carId)
{
    UpgradeService* upgrades = DependencyInjector::Resolve<UpgradeService>();
    return upgrades ? upgrades->GetOveralCarRating(carId) : UpgradeService::GetBaseCarRating(carId);
}

// The car

int UpgradeService::LevelWithPreview(int carId, UpgradeName kind)
{
    // The preview replaces the installed level just for its own car and kind. Other parts of that
    // car, and other cars, still answer from what is installed.
    const bool isTriedOn = m_preview && m_preview->carId == carId && m_preview->kind == kind;
    return isTriedOn ? m_preview->level : GetInstalledUpgradeLevel(carId, kind);
}

// Brings the car in line with its installed parts and the preview, if one is set. A car that Fit
// turns down gets neither a new look nor the event.
void UpgradeService::ApplyCarUpgrades(PlayerCar& car)
{
    if (!Fit(car, [&](UpgradeName kind) { return LevelWithPreview(car.meta->id(), kind); }))
        return;
    if (CustomizableCar* parts = car.Get<CustomizableCar>())
    {
        const CurrentVisualSetup look = CarFactory::GetSavedLook(car.meta->id());
        // The saved look is put on after the parts are fitted and before the event, so listeners
        // meet a car that is finished in both respects.
        CarVisualManager::ApplyVisual(parts, &look);
    }
    ApplyCarUpgradesEvent.Raise(car);
}

void UpgradeService::UpgradeCarToSpecificLevelOnce(PlayerCar& car, int level)
{
    // Level 0 or below leaves the car as it is. Otherwise each kind gets the same level, for this
    // car object alone; nothing is written to the profile.
    if (level > 0)
        Fit(car, [level](UpgradeName) { return level; });
}

void UpgradeService::SetupPresetToPlayerCar(PlayerCar& car, std::string_view presetName)
{
    // An unknown preset is logged and the car keeps its present setup.
    if (const CarPresetsMetaVask* preset = CarPresetsUtils::GetPresets(presetName))
        Fit(car, [preset](UpgradeName kind) { return preset->upgrades.GetValue(kind); });
    else
        LogWarning(fmt::format("[Car Presets] Upgrade Service -> SetupPresetForTutorial: presetsMeta '{}' is null!", presetName));
}

// Its figures

CarSpecs UpgradeService::GetCarSpecs(const PlayerCar* player, std::optional<int> carId, bool forceCalcRating)
{
    if (!player)
        return {};
    constexpr int gear = 4;
    constexpr float gravity = 9.81f;                   // m/s²
    const float hundred = CarUtils::KPH2MPS(100);
    const Car& car = *player->baseCar->car;
    // Top speed is rounded to whole km/h. Side acceleration is taken at 100 km/h in fourth gear
    // and given in g, so 9.81 m/s² reads as 1. Without a carId the rating stays 0.
    return {.carId = player->meta->id(),
            .topSpeed = std::nearbyint(CarUtils::MPS2KPH(car.CalcTopSpeed())),
            .accel100 = car.CalcAccelTime(0, hundred),
            .horsePower = car.CalcMaxPowerMaxTorque().horsepower,
            .sideAccel = car.CalcMaxAccel(gear, hundred, Forward, Right, {}).sideAccelMax / gravity,
            .rating = carId ? GetOveralCarRating(*carId, forceCalcRating) : 0};
}

CarSpecs UpgradeService::GetSelectedCarCurrentSpecs(const PlayerCar* car, std::optional<int> carId)
{
    // While a preview is on, these are the figures measured before the part was tried on, so that
    // the two sets can be compared.
    return m_currentCarSpecs ? *m_currentCarSpecs : GetCarSpecs(car, carId);
}

// Measures the shown car twice, without and with the part. The steps depend on their order: the
// old preview goes first, or it would count in the first measurement, and m_preview must be set
// before ApplyCarUpgrades, which reads it through LevelWithPreview. Both measurements force the
// rating, since the plain one leaves the preview out.
CarSpecs UpgradeService::UpdateCarSpecsForPreview(int carId, UpgradeName kind, int level)
{
    ResetPreview();
    PlayerCar* car = CarOnTheFloor();
    if (!car)
        return {};
    m_currentCarSpecs = GetCarSpecs(car, carId, true);
    const IUpgrade* row = GetUpgradeByLevel(kind, level);
    if (!row)
        return {};
    // With the top level already installed there is nothing left to try on, so no preview is set
    // and the second measurement is of the installed parts.
    const bool isMax = level == MAX_UPGRADE_LEVEL && IsUpgradeInstalled(carId, kind, level);
    if (!isMax)
        m_preview = {carId, kind, level};
    ApplyCarUpgrades(*car);
    const CarSpecs specs = GetCarSpecs(car, carId, true);
    // The event holds the address of a local, so a listener has to copy the figures and not keep
    // the pointer.
    GlobalEventSystem<CarSpecsChangedEvent>::Raise({&specs, row->upgradeMeta(), isMax});
    return specs;
}

void UpgradeService::ResetPreview()
{
    // Both are cleared before the car is refitted, because ApplyCarUpgrades would otherwise put
    // the tried part on again.
    m_preview.reset();
    m_currentCarSpecs.reset();
    if (PlayerCar* car = CarOnTheFloor())
    {
        ApplyCarUpgrades(*car);
        CarSelection::Get().MarkSpecsAsDirty();        // somebody may have measured it meanwhile
    }
}

CarSpecs UpgradeService::UpdateCarSpecsFullForPreview(int carId, int level)
{
    PlayerCar* car = CarOnTheFloor();
    if (!car)
        return {};
    // A car that is not owned, or a level above the top, gives 0, which leaves the installed
    // levels as they are. Otherwise parts are raised and not lowered: for level 2, an installed 1
    // becomes 2 and an installed 3 stays 3.
    const int least = current().IsCarPurchased(carId) && level <= MAX_UPGRADE_LEVEL ? level : 0;
    const auto levelOf = [&](UpgradeName kind) { return std::max(GetInstalledUpgradeLevel(carId, kind), least); };
    Fit(*car, levelOf);
    CarSpecs specs = GetCarSpecs(car, {});
    // The specs were taken without a carId and have rating 0. It is worked out from the same
    // levelOf, since these levels are stored nowhere that the other rating methods look.
    specs.rating = RatingAt(carId, levelOf);
    // Puts the car back to its real parts once it has been measured.
    ApplyCarUpgrades(*car);
    return specs;
}

// Its rating: every level counts, where only the highest one is felt

int UpgradeService::GetBaseCarRating(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    return car ? car->baseRating : 0;
}

// Adds up the rows from the bottom to the given level. If levels 1 to 3 are worth 10, 15 and 20,
// level 3 gives 45 and level 0 gives nothing.
static int RatingOfLevels(const IUpgradeService& space, UpgradeName kind, int level)
{
    int rating = 0;
    for (const IUpgrade* row : UpgradeService::GetAllUpgradesFromDB(kind))
        if (row && row->upgradeLevel() <= level)
            rating += space.GetUpgradeRating(row);
    return rating;
}

int UpgradeService::GetUpgradeRating(UpgradeName kind, int level)
{
    // Rows are valued by the game space that is on, so the same level can be worth something else
    // in another space.
    return RatingOfLevels(current(), kind, level);
}

int UpgradeService::RatingAt(int carId, const std::function<int(UpgradeName)>& levelOf)
{
    int rating = GetBaseCarRating(carId);
    for (const UpgradeName kind : availableUpgradeNames)
        rating += GetUpgradeRating(kind, levelOf(kind));
    return rating;
}

int UpgradeService::CalcOveralCarRating(int carId)
{
    return RatingAt(carId, [&](UpgradeName kind) { return LevelWithPreview(carId, kind); });
}

// A part that is only tried on must not get into the rating that races go by.
int UpgradeService::GetOveralCarRating(int carId, bool forceCalcRating)
{
    // The forced way goes through LevelWithPreview and so includes a part being tried on.
    if (forceCalcRating)
        return CalcOveralCarRating(carId);
    return RatingAt(carId, [&](UpgradeName kind) { return GetInstalledUpgradeLevel(carId, kind); });
}

// The most that parts can add, without the base rating of a car. It covers the kinds available at
// present and goes by the main space, whichever one is on.
int UpgradeService::GetMaxUpgradeRating()
{
    int rating = 0;
    for (const UpgradeName kind : currentlyAvailableUpgrades())
        rating += RatingOfLevels(main, kind, MAX_UPGRADE_LEVEL);
    return rating;
}

// Works from the save it is given and not from the current profile. Cars that are not purchased,
// or whose id is below 1, are left out, and parts are valued by the main space.
int UpgradeService::GetOverallOwnedCarsRatingFromSave(const PlayerCarsSaveData& cars)
{
    int rating = 0;
    for (const auto& [carId, car] : cars.GetCarsData())
        if (carId >= 1 && car.isPurchased)
        {
            rating += GetBaseCarRating(carId);
            for (const UpgradeName kind : availableUpgradeNames)
                rating += RatingOfLevels(main, kind, car.upgrades.GetInstalledUpgradeLevel(kind));
        }
    return rating;
}
