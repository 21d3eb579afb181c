/*
 * Frees and replaces mechanics, answers questions about a car's parts, sets a part's state by
 * hand, and builds text keys and log lines. SetUpgradeState is the centre: it hands the states
 * that have a service method of their own to that method, and writes and saves the others itself.
 * The format functions ask for the tag of level 0 and open up its number, so that one key serves
 * for several levels. The ToString methods read their object and change nothing.
 */
#include "economy/spare/ClearedUpgrade.h"
#include "core/Service.h"
#include "economy/cars/CarMechanicSaveData.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include <fmt/format.h>

// The loop does not stop at the first match, and an id that no slot has changes nothing.
void CarMechanicSaveData::Free(int mechanicId)
{
    for (CarMechanicData& mechanic : m_mechanics)
        if (mechanic.id == mechanicId)
            mechanic.Free();
}

void CarMechanicSaveData::SetMechanics(std::vector<CarMechanicData> mechanics)
{
    m_mechanics = std::move(mechanics);
    Save();
}

void UpgradeService::FreeMechanic(int mechanicId)
{
    Mechanics().Free(mechanicId);
}

int UpgradeService::GetUpgradeProgress(int carId, UpgradeName kind)
{
    // An invalid or hidden car and a kind that is not available at present both count as no
    // progress.
    if (!CarServiceManager::IsValidVisibleCarId(carId) || std::ranges::count(currentlyAvailableUpgrades(), kind) == 0)
        return 0;
    return std::min(GetInstalledUpgradeLevel(carId, kind), MAX_UPGRADE_LEVEL);
}

bool UpgradeService::HasNotSeenProcessedUpgrades(int carId)
{
    // One id may stand for several cars, and one owned car with unseen parts is enough. Ownership
    // is tested first, so the prefs of a car that is not owned are not asked for.
    return std::ranges::any_of(CarsMeantBy(carId), [this](int car)
    {
        return current().IsCarPurchased(car) && !current().GetCarPrefs(car).isSeenProcessedUpgrades;
    });
}

// Starting a delivery is the one case that can report failure, as it passes on what
// SetUpgradeInProcess returns. The other states give true.
bool UpgradeService::SetUpgradeState(int carId, UpgradeName kind, int level, CarUpgradeState state, float setupTime)
{
    if (state == CarUpgradeState::InProcess)
        return SetUpgradeInProcess(carId, kind, level, setupTime);
    if (state == CarUpgradeState::Processed)
        ForceDeliveryUpgrade(carId, kind, level);
    else if (state == CarUpgradeState::Installed)
        SetUpgradeInstalled(carId, kind, level);
    else
    {
        // Locked, Unlocked and Collected end up here. Collected also raises its event, after the
        // write, so that listeners find the new state, and before the save.
        Write(carId, kind, level, state, setupTime);
        if (state == CarUpgradeState::Collected)
            UpgradeCollectedEvent.Raise(carId, kind, level);
        SaveCarUpgrades(carId);
    }
    return true;
}

const IUpgrade* UpgradeService::GetLastInstalledUpgrade(int carId, UpgradeName kind)
{
    // A part being tried on counts here: with level 2 installed and level 4 in the preview, this
    // gives the row of level 4.
    return GetUpgradeByLevel(kind, LevelWithPreview(carId, kind));
}

bool UpgradeUtils::IsCarUpgradedFullyTo(int level, int carId)
{
    return std::ranges::all_of(availableUpgradeNames, [&](UpgradeName kind) { return Service<UpgradeService>().IsUpgradeInstalled(carId, kind, level); });
}

void NewUpgradesDetector::Reset(float period)
{
    m_checkedUpgrades.reset();
    m_rareUpdate.Reset(period);
}

static std::string WithOpenLevel(std::string key)
{
    const size_t level = key.find("_0_");
    // Swaps the one character between the underscores for a placeholder: "part_0_name" has its
    // match at 4, and replacing position 5 gives "part_{0}_name". A key without "_0_" comes back
    // unchanged.
    return level == key.npos ? key : key.replace(level + 1, 1, "{0}");
}

std::string UpgradeUtils::GetNameFormat(UpgradeName kind)
{
    return WithOpenLevel(GetNameTag(kind, 0));
}

std::string UpgradeUtils::GetDescriptionFormat(UpgradeName kind)
{
    return WithOpenLevel(GetDescriptionTag(kind, 0));
}

// For the log

std::string CarServiceUpgradeInfo::ToString() const
{
    return fmt::format("[UpgradeInfo: {}:{} - {}, carId={}]", ::ToString(upgradeName), upgradeLevel, ::ToString(upgradeState), carId);
}

std::string ClearedUpgrade::ToString() const
{
    return fmt::format(">> UpgradeMetaVask for car[{}]: upgrade name '{}', upgrade level '{}' is installed!", carId, ::ToString(name()), level());
}

std::string CarUpgrades::ToString() const
{
    std::string text = fmt::format("CarUpgrades for car {}: ", carId);
    for (const auto& [kind, step] : upgradesDictionary)
        text += fmt::format("\n{} - {}", ::ToString(kind), step.ToString());
    return text;
}

std::string CarSpecs::ToString() const
{
    return fmt::format("CarSpecs: car: {}, topSpeed: {}, accel100: {}, horsePower: {}, sideAccel: {}, rating: {}", carId, topSpeed,
                       accel100, horsePower, sideAccel, rating);
}
