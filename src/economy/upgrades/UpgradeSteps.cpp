// Where each kind of part stands on a car, and how it moves on.
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "economy/Amounts.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Log.h"
#include "services/Statistics.h"
#include "store/Store.h"

// The table is that of the current game space, so the same car id can lead to another table once
// the space changes.
CarUpgrades& UpgradeService::Table(int carId)
{
    return current().GetCarPrefs(carId).upgrades;
}

// The ids are collected first, so callers can deliver parts and change tables without doing so
// inside the walk over the cars. A single id is returned as it is, without asking whether the car
// is owned.
std::vector<int> UpgradeService::CarsMeantBy(int carId)
{
    if (carId != ALL_CARS)
        return {carId};
    std::vector<int> owned;
    current().ForEachPurchasedCars([&](const PlayerCarMetaVask& car) { owned.push_back(car.id()); });
    return owned;
}

// The name is the only link between a step and its timer: car 12, kind 3, level 2 gives
// C12_U3_L2_Upgr. If the format changed, running timers would no longer be found and their parts
// would count as due.
std::string UpgradeService::MakeTimerName(int carId, UpgradeName kind, int level)
{
    return fmt::format("C{}_U{}_L{}_Upgr", carId, int(kind), level);
}

// Questions

std::optional<CarServiceUpgradeInfo> UpgradeService::GetUpgradeInProcess(int carId, UpgradeName kind)
{
    const CarServiceUpgradeInfo* step = Table(carId).GetUpgradeInProcess(kind);
    return step ? std::optional(*step) : std::nullopt;
}

// True for each level up to the installed one: with 3 installed, levels 1 to 3 hold and 4 does
// not. The cap keeps a stored level above the maximum from making level 6 count.
bool UpgradeService::IsUpgradeInstalled(int carId, UpgradeName kind, int level)
{
    return std::min(GetInstalledUpgradeLevel(carId, kind), MAX_UPGRADE_LEVEL) >= level;
}

float UpgradeService::GetSetupTimer(int carId, UpgradeName kind)
{
    const CarServiceUpgradeInfo* step = Table(carId).GetUpgradeInProcess(kind);
    return step ? GetEstimateTime(*step) : -1;
}

// A step without a timer gives -1, the same value GetSetupTimer returns when nothing is in
// process. The sign alone does not tell the two apart.
float UpgradeService::GetEstimateTime(const CarServiceUpgradeInfo& step)
{
    const TimeTracker& timers = Service<TimeTracker>();
    const std::string name = MakeTimerName(step.carId, step.upgradeName, step.upgradeLevel);
    const IUpgrade* row = GetUpgradeByLevel(step.upgradeName, step.upgradeLevel);
    return timers.HasTimer(name) ? float(timers.GetTimeLeft(name, row ? row->upgradeMeta()->setupTime : INT64_MAX)) : -1;
}

std::vector<CarServiceUpgradeInfo> UpgradeService::GetAllUpgrades(std::optional<CarUpgradeState> state, int carId, UpgradeName kind)
{
    std::vector<CarServiceUpgradeInfo> steps;
    for (const int car : CarsMeantBy(carId))
        std::ranges::copy(Table(car).GetAllUpgrades(state, kind), std::back_inserter(steps));
    return steps;
}

int UpgradeService::GetCarUpgradesCount(std::optional<CarUpgradeState> state, int carId, UpgradeName kind)
{
    return int(GetAllUpgrades(state, carId, kind).size());
}

bool UpgradeService::HasAnyUpgradesInState(int carId, std::initializer_list<CarUpgradeState> states)
{
    return std::ranges::any_of(CarsMeantBy(carId), [&](int car) { return Table(car).HasAnyUpgradeInState(states); });
}

std::optional<CarServiceUpgradeInfo> UpgradeService::GetNearestUpgradeInProcess(int carId, UpgradeName kind)
{
    std::optional<CarServiceUpgradeInfo> nearest;
    for (const CarServiceUpgradeInfo& step : GetAllUpgrades(CarUpgradeState::InProcess, carId, kind))
        if (const float left = GetEstimateTime(step); !nearest || (left >= 0 && left < GetEstimateTime(*nearest)))
            nearest = step;
    return nearest;
}

void UpgradeService::MarkProcessedUpgradesAsSeen(int carId, bool seen)
{
    // The exchange stores the new flag and yields the old one, so the profile is saved only when
    // the flag really changed.
    if (std::exchange(current().GetCarPrefs(carId).isSeenProcessedUpgrades, seen) != seen)
        SaveCarUpgrades(carId);
}

void UpgradeService::MarkProcessedUpgradesAsSeenForAllCars()
{
    main.ForEachPurchasedCars([this](const PlayerCarMetaVask& car) { MarkProcessedUpgradesAsSeen(car.id(), true); });
}

// Start, deliver, install

void UpgradeService::Write(int carId, UpgradeName kind, int level, CarUpgradeState state, float setupTime)
{
    Table(carId).SetUpgradeState(kind, level, state, setupTime);
}

void UpgradeService::SaveCarUpgrades(int carId)
{
    current().SaveCarPrefs(carId);
}

bool UpgradeService::SetUpgradeInProcess(int carId, UpgradeName kind, int level, float setupTime)
{
    // Without a wait no mechanic is needed, so this succeeds even when none is free.
    // ForceDeliveryUpgrade does the saving.
    if (setupTime == 0)
    {
        ForceDeliveryUpgrade(carId, kind, level);
        return true;
    }
    // This is the one step that can refuse, so it comes before the timer, the state and the event.
    // On false none of those has been touched.
    if (!TryUseMechanic(carId, kind, level))
        return false;
    // The timer is set before the state, because UpdateUpgrades delivers at once a step that is
    // InProcess and has no timer.
    Service<TimeTracker>().SetupTimer(MakeTimerName(carId, kind, level), int64_t(std::nearbyint(setupTime)));
    Write(carId, kind, level, CarUpgradeState::InProcess, setupTime);
    UpgradeStartedEvent.Raise(carId, kind, level);
    // This must follow the write above: mechanics whose part is not in process are freed, and that
    // would include the one just taken.
    TryFreeMechanics();
    SaveCarUpgrades(carId);
    return true;
}

void UpgradeService::ForceDeliveryUpgrade(int carId, UpgradeName kind, int level)
{
    // The new state is written first, so that TryFreeMechanics below finds the part no longer in
    // process and releases its mechanic.
    Write(carId, kind, level, CarUpgradeState::Processed);
    if (&current() == &main)                           // in an event a timer of this name is that of the player's own car
        Service<TimeTracker>().RemoveTimer(MakeTimerName(carId, kind, level));
    TryFreeMechanics();
    // In the main game the part goes straight on to Installed, and SetUpgradeInstalled saves. What
    // follows is for a space where the player has to collect the part himself.
    if (current().automaticInstallation())
        return SetUpgradeInstalled(carId, kind, level);
    // Saved here in any case, since the call below saves only if the seen flag changes.
    SaveCarUpgrades(carId);
    MarkProcessedUpgradesAsSeen(carId, false);
    UpgradeProcessedEvent.Raise(carId, kind, level);
    ShowProcessUpgrades();
}

void UpgradeService::SetUpgradeInstalled(int carId, UpgradeName kind, int level)
{
    Write(carId, kind, level, CarUpgradeState::Installed);
    Statistics::SetUpgradeInstalled(carId, kind, level);       // tells the bus
    UpgradeInstalledEvent.Raise(carId, kind, level);
    SaveCarUpgrades(carId);
}

// A step whose timer is gone counts as due: a profile from the server may come without it.
bool UpgradeService::UpdateUpgrades(int carId)
{
    // The list is a copy, because each delivery changes the table it was taken from.
    std::vector<CarServiceUpgradeInfo> due = GetAllUpgrades(CarUpgradeState::InProcess, carId);
    // Both 0 and the -1 of a missing timer count as due. A step that carries another car's id is
    // left out, as its timer goes by that id while the delivery would go by this one.
    std::erase_if(due, [&](const CarServiceUpgradeInfo& step) { return step.carId != carId || GetEstimateTime(step) > 0; });
    for (const CarServiceUpgradeInfo& step : due)
        ForceDeliveryUpgrade(carId, step.upgradeName, step.upgradeLevel);
    return !due.empty();
}

bool UpgradeService::UpdateOwnedCars()
{
    bool delivered = false;
    // The |= calls UpdateUpgrades for each car. A || with delivered on its left would stop after
    // the first car that had something due.
    for (const int carId : CarsMeantBy(ALL_CARS))
        delivered |= UpdateUpgrades(carId);
    return delivered;
}

void UpgradeService::SkipTimeForUpgradeInProcess(int carId, UpgradeName kind, float seconds)
{
    const std::optional<CarServiceUpgradeInfo> step = GetUpgradeInProcess(carId, kind);
    if (!step)
        return;
    // The rest never goes below zero: 1000 seconds less 300 leaves 700, and 600 less 900 leaves 0.
    const auto left = int64_t(std::max(0.0f, std::nearbyint(GetEstimateTime(*step) - seconds)));
    Service<TimeTracker>().SetupTimer(MakeTimerName(carId, kind, step->upgradeLevel), left);
    // Delivers now instead of at the next tick, and takes along whatever else is due on this car.
    if (left == 0)
        UpdateUpgrades(carId);
    SaveCarUpgrades(carId);
}

// Without mechanic or wait

bool UpgradeService::InstallUpgrade(int carId, UpgradeName kind, int level)
{
    if (!current().IsCarPurchased(carId))
        return false;
    return Table(carId).SetInstalledUpgradeLevel(kind, level);
}

void UpgradeService::FastInstallUpgradeForCar(int carId, UpgradeName kind, int level)
{
    if (!current().IsCarPurchased(carId) || level > MAX_UPGRADE_LEVEL)
        return;
    InstallUpgrade(carId, kind, level);
    Statistics::SetUpgradeInstalled(carId, kind, level);
    SaveCarUpgrades(carId);
}

void UpgradeService::InstallAllUpgradeForCar(int carId)
{
    for (const UpgradeName kind : currentlyAvailableUpgrades())
        if (InstallUpgrade(carId, kind, MAX_UPGRADE_LEVEL))
            Statistics::SetUpgradeInstalled(carId, kind, MAX_UPGRADE_LEVEL);
    SaveCarUpgrades(carId);
}

void UpgradeService::UninstallAllUpgradeForCar(int carId)
{
    current().GetCarPrefs(carId).UninstallAllUpgrades(false);
    SaveCarUpgrades(carId);
    OfferUpgradePacksAnew(carId);
}

// Who sells the car gets nothing for what was given. A part under way that would come too late is paid back.
void UpgradeService::GiveParts(int carId, const CarPresetsMetaVask& preset, bool useBest)
{
    // Both this sum and the costs below must be read before SetupPresets, which can end or replace
    // the steps they are based on.
    const int paid = GetAllUpgradesCost(carId);
    std::map<UpgradeName, int> underWay;               // what it has cost
    for (const UpgradeName kind : currentlyAvailableUpgrades())
        if (const std::optional<CarServiceUpgradeInfo> step = GetUpgradeInProcess(carId, kind))
            underWay[kind] = GetUpgradeCost(GetUpgradeByLevel(kind, step->upgradeLevel), carId);
    Table(carId).SetupPresets(preset.upgrades, useBest);
    int paidBack = 0;
    // A kind that is still in process after the preset keeps its work and is not paid back.
    for (const auto& [kind, cost] : underWay)
        if (!HasUpgradeInProcess(carId, kind))
            paidBack = AddAmounts(paidBack, cost);
    MoneyManager::current().AddSoft(paidBack);
    int& given = current().GetCarPrefs(carId).givenPartsWorth;
    // What the parts are worth now, less what the player has really paid, was given. If 1000 was
    // paid, 300 of it for a part now paid back, and the parts are worth 2500, then 2500 - (1000 -
    // 300) = 1800 is added. A preset that lowers the worth adds 0.
    given = AddAmounts(given, std::max(GetAllUpgradesCost(carId) - (paid - paidBack), 0));
    SaveCarUpgrades(carId);
}

// An unknown name only leaves a warning: no part changes and no event is raised.
void UpgradeService::SetupPreset(int carId, std::string_view presetsName, bool useBest, bool save)
{
    if (const CarPresetsMetaVask* preset = CarPresetsUtils::GetPresets(presetsName))
        SetupPreset(carId, *preset, useBest, save);
    else
        LogWarning(fmt::format("[Car Presets] Upgrade Service -> SetupPreset: presetsMeta '{}' is null! carId: {}", presetsName, carId));
}

void UpgradeService::SetupPreset(int carId, const CarPresetsMetaVask& preset, bool useBest, bool save)
{
    // Without save the table is still changed, but nothing is paid back, counted as given or
    // saved.
    if (save)
        GiveParts(carId, preset, useBest);
    else
        Table(carId).SetupPresets(preset.upgrades, useBest);
    PresetsInstalledEvent.Raise(carId);
    // The preset may have ended steps that were in process, so their mechanics are released here,
    // with or without save.
    TryFreeMechanics();
}
