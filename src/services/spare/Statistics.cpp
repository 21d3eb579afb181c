/*
 * Answers questions about the player's progress and changes the saved results of stages. The short
 * getters pass on what RaceContextData and Economy know, while the upgrade counts all come from
 * one dictionary of the save, which maps cars to levels. Changes to the stage results are made in
 * memory first and then saved.
 */
#include "services/Statistics.h"
#include "data/records/EconomyRecords.h"
#include "economy/Economy.h"
#include "flow/UIUtils.h"
#include "race/Race.h"
#include <fmt/format.h>

const StageMetaVask* Statistics::currentStage() { return RaceContextData::lastStage; }
StageType Statistics::currentStageType() { return RaceContextData::lastStageType(); }
RaceType Statistics::currentRaceType() { return RaceContextData::lastRaceType; }
int Statistics::numberOfUnlockedCars() { return Economy::ownedCarsCount(); }
bool Statistics::IsCarUnlocked(int id) { return Economy::IsCarOwned(id); }
int Statistics::currentPlayerLevel() { return Economy::playerLevel(); }
std::vector<BoosterType> Statistics::currentActiveBoosters() { return Economy::activeBoosters(); }
std::vector<BoosterType> Statistics::currentSelectedBoosters() { return Economy::selectedBoosters(); }

std::string Statistics::lastRaceTimeAsString()
{
    return UIUtils::RaceTimeString(lastRaceTime());
}

int Statistics::GetTotalUpgradeInstalled(UpgradeName upgradeName, int level)
{
    // Counts the cars at this level or above, so a car at level 3 counts for levels 1, 2 and 3.
    return int(std::ranges::count_if(saves().GetInstalledUpgradeDictionary(upgradeName), [level](auto& car) { return car.second >= level; }));
}

// The counts overlap and never rise from one level to the next: two cars at levels 3 and 5 give
// {2, 2, 2, 1, 1}.
std::array<int, 5> Statistics::GetTotalUpgradeInstalled(UpgradeName upgradeName)
{
    std::array<int, 5> counts{};
    for (int level = 1; level <= 5; ++level)
        counts[size_t(level - 1)] = GetTotalUpgradeInstalled(upgradeName, level);
    return counts;
}

std::string Statistics::GetTotalUpgradeInstalledAsString(UpgradeName upgradeName)
{
    std::string text;
    for (int level = 1; level <= 5; ++level)
        text += fmt::format("{} - {}; ", level, GetTotalUpgradeInstalled(upgradeName, level));
    return text;
}

std::string Statistics::GetTotalUpgradeInstalledPlusWillBeInstalledAsString(UpgradeName upgradeName, UpgradeName willBeInstalled,
                                                                            int installLevel)
{
    std::string text;
    // The comparison adds 1 at installLevel alone. Counts of 4, 3, 2, 0, 0 with level 3 about to
    // be installed give "4; 3; 3; 0; 0; ", as a car rising from level 2 was already counted below.
    for (int level = 1; level <= 5; ++level)
        text += fmt::format("{}; ", GetTotalUpgradeInstalled(upgradeName, level) + (upgradeName == willBeInstalled && level == installLevel));
    return text;
}

bool StatisticsSaveData::IsCarUnlocked(int id) const
{
    return std::ranges::count(unlockedCarsIDs, id) > 0;
}

std::map<int, int> StatisticsSaveData::GetInstalledUpgradeDictionary(UpgradeName upgradeName) const
{
    // An upgrade without an entry gives an empty map, so its counts come out as 0 and at() is not
    // reached.
    return installedUpgradeLevels.contains(upgradeName) ? installedUpgradeLevels.at(upgradeName) : std::map<int, int>();
}

StageStats* StageStatisticsSaveData::GetOrCreateSavedStageProgress(int stageId, bool create)
{
    // The subscript would add a missing entry, so it is reached only if the stage exists or create
    // allows it. A new entry is not saved here.
    return create || IsExist(stageId) ? &stageStats[stageId] : nullptr;
}

void StageStatisticsSaveData::UpdateSavedStageProgress(int stageId, const StageStats& stats)
{
    stageStats[stageId] = stats;
    Save();
}

void StageStatisticsSaveData::ClearEntry(int stageId, bool save)
{
    // With save false the removal stays in memory until a later save.
    stageStats.erase(stageId);
    if (save)
        Save();
}

void StageStatisticsSaveData::UpdateSpecialSavedStageProgress(RaceType raceType, const StageStats& stats)
{
    // For a race type without statistics of its own nothing changes, though the save still takes
    // place.
    if (StageStats* own = FindSpecial(raceType))
        *own = stats;
    Save();
}

void StageStatisticsSaveData::SetSpecial(RaceType raceType, StageStatsType counter, int value)
{
    if (StageStats* stats = FindSpecial(raceType))
        stats->Set(counter, value);
    Save();
}
