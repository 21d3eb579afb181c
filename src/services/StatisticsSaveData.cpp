/*
 * Holds the logic of two saved records, one for the player as a whole and one for the stages.
 * Methods that record something change a field and then call Save, some only if the value is new;
 * CleanOldData and FilterEmptyStagesProgressData change the record without calling it. On loading,
 * the first record hands the unlocked cars with their upgrades to the economy, and the second
 * turns older forms of its data into StageStats. Three race types have stats of their own beside
 * the map of stages, and FindSpecial picks among them.
 */
#include "services/StatisticsSaveData.h"
#include "data/records/EconomyRecords.h"
#include "economy/Economy.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "services/Statistics.h"
#include "store/Store.h"
#include <fmt/format.h>

DESCRIBE_ENUM(TutorialsSkipType, IntroStage, BuyCar);
DESCRIBE_ENUM(IntroStageResult, Exit, Win, Lose);
// completedStages is an older form and stays in the list so that CleanOldData can still turn it
// into a count.
DESCRIBE(StatisticsSaveData, STORED_AS("SaveData.StatisticsSaveData"), BASE(SaveDataBase), FIELD(firstLauchTime), FIELD(launches),
         FIELD(launchesToFirstPurchase), FIELD(launchesToFirstCarUnlock), FIELD(launchesToFirstCustomization),
         FIELD(launchesToFirstUpgrade), FIELD(totalRacesPlayed), FIELD(totalRacesFinished), FIELD(totalRacesWon),
         FIELD(totalStagesCompleted), FIELD(hadVIPAccount), FIELD(tutorialSkipType), FIELD(introStageResult), FIELD(completedStages),
         FIELD(purchasesRequested), FIELD(purchasesSuccessful), FIELD(purchasesFailed), FIELD(purchasesRealSuccessful),
         FIELD(responsesGood), FIELD(responsesBad), FIELD(responsesExcept), FIELD(responsesFail), FIELD(unlockedCarsIDs),
         FIELD(unlockedCustomizationCarColors), FIELD(installedUpgradeLevels), FIELD(tutorialsStarted), FIELD(tutorialsFinished),
         FIELD(bugReportIDs));
// stageProgressData and the three fields ending in Statistics are older forms; OnLoad needs them
// here to convert a profile that still has them.
DESCRIBE(StageStatisticsSaveData, STORED_AS("SaveData.StageStatisticsSaveData"), BASE(SaveDataBase), FIELD(stageStats),
         FIELD(xRaceStats), FIELD(monoRaceStats), FIELD(randomRaceStats), FIELD(stageProgressData), FIELD(xRaceStatistics),
         FIELD(monoRaceStatistics), FIELD(randomRaceStatistics));

static int SumOfPurchases(const StatisticsSaveData::CountsByItem& counts)
{
    int sum = 0;
    for (const auto& [item, count] : counts)
        sum += count;
    return sum;
}

void StatisticsSaveData::IncreaseNumberOfLaunches()
{
    // A profile that has counted launches but holds no time stays without one, and
    // daysSinceFirstLaunch then answers 0.
    if (launches == 0 && !firstLauchTime)
        firstLauchTime = Statistics::LocalNow();
    ++launches;
    // Follows the number of launches while nothing has been bought, then stands still: a first
    // purchase during the third launch leaves 3. The tests below do the same with their own
    // collections.
    if (purchasesSuccessful.empty())
        launchesToFirstPurchase = launches;
    if (unlockedCarsIDs.empty())
        launchesToFirstCarUnlock = launches;
    if (unlockedCustomizationCarColors.empty())
        launchesToFirstCustomization = launches;
    if (installedUpgradeLevels.empty())
        launchesToFirstUpgrade = launches;
    Save();
}

void StatisticsSaveData::Count(int StatisticsSaveData::*counter)
{
    // The pointer to member lets one method serve every int counter of the record.
    ++(this->*counter);
    Save();
}

void StatisticsSaveData::AddOneSuccessfulStage(bool isFirstWin)
{
    // Adds 1 or 0. It comes before Count, which does the saving for both numbers.
    totalStagesCompleted += isFirstWin;
    Count(&StatisticsSaveData::totalRacesWon);
}

void StatisticsSaveData::SetCarUnlocked(int id)
{
    // AddOnce tells whether the id was new, so a repeated unlock causes no save.
    if (AddOnce(unlockedCarsIDs, id))
        Save();
}

void StatisticsSaveData::ForgetCar(int id)
{
    std::erase(unlockedCarsIDs, id);
    // Only the car's entry goes. A kind without cars stays as an empty map, so
    // installedUpgradeLevels does not become empty again and launchesToFirstUpgrade keeps its
    // value.
    for (auto& [kind, levels] : installedUpgradeLevels)
        levels.erase(id);
    Save();
}

void StatisticsSaveData::SetUpgradeInstalled(int carId, UpgradeName upgradeName, int level)
{
    // Creates the entries for the kind and the car if needed. The latest level replaces the
    // earlier one, even if it is lower.
    installedUpgradeLevels[upgradeName][carId] = level;
    Save();
}

void StatisticsSaveData::SetCustomizationCarColor(int carId, const std::string& color)
{
    unlockedCustomizationCarColors[carId] = color;
    Save();
}

void StatisticsSaveData::AddTutorialStarted(const std::string& name)
{
    if (AddOnce(tutorialsStarted, name))
        Save();
}

void StatisticsSaveData::AddTutorialFinished(const std::string& name)
{
    if (AddOnce(tutorialsFinished, name))
        Save();
}

void StatisticsSaveData::SetTutorialIntroStageResult(IntroStageResult result)
{
    introStageResult = result;
    Save();
}

void StatisticsSaveData::SetTutorialsSkipped(TutorialsSkipType when)
{
    tutorialSkipType = when;
    Save();
}

void StatisticsSaveData::SetHadVIPAccount()
{
    // Saves only when the flag changes, so repeated calls cost nothing.
    if (!std::exchange(hadVIPAccount, true))
        Save();
}

void StatisticsSaveData::AddBugReport(int id)
{
    // The newest goes to the front, so cutting the list to ten drops the oldest. Without the min,
    // a shorter list would be filled up with zeros.
    bugReportIDs.insert(bugReportIDs.begin(), id);
    bugReportIDs.resize(std::min<size_t>(bugReportIDs.size(), 10));
    Save();
}

void StatisticsSaveData::AddOneRequestedPurchase(const StoreItemMetaVask& item)
{
    ++purchasesRequested[item.storeItemId];
    Save();
}

void StatisticsSaveData::AddOneSuccessfulPurchase(const StoreItemMetaVask& item)
{
    // A purchase for real money is counted in both maps, so their sums must not be added together.
    ++purchasesSuccessful[item.storeItemId];
    if (item.costType == CostType::RealMoney)
        ++purchasesRealSuccessful[item.storeItemId];
    Save();
}

void StatisticsSaveData::AddOneFailedPurchase(const StoreItemMetaVask& item)
{
    ++purchasesFailed[item.storeItemId];
    Save();
}

int StatisticsSaveData::GetNumberOfPurchasesSuccessful() const
{
    return SumOfPurchases(purchasesSuccessful);
}

std::string StatisticsSaveData::GetPurchaseSummary() const
{
    return fmt::format("Requested:{} Successful:{} Real:{}({}) Failed:{}  [ G{} / B{} / E{} / F{}]", SumOfPurchases(purchasesRequested),
                       SumOfPurchases(purchasesSuccessful), GetRealMoneyPurchasesCount(), SumOfPurchases(purchasesRealSuccessful),
                       SumOfPurchases(purchasesFailed), responsesGood, responsesBad, responsesExcept, responsesFail);
}

std::string StatisticsSaveData::GetPurchaseResponseShortString() const
{
    // A counter of 0 leaves no trace: 3 good responses and 1 exception give "G3E1", and no
    // responses at all give an empty text.
    const auto part = [](char letter, int count) { return count > 0 ? letter + std::to_string(count) : ""; };
    return part('G', responsesGood) + part('B', responsesBad) + part('E', responsesExcept) + part('F', responsesFail);
}

void StatisticsSaveData::CleanOldData()
{
    // A list of 12 stages adds 12. The exchange empties it, so a second call adds nothing.
    totalStagesCompleted += int(std::exchange(completedStages, {}).size());
}

void StatisticsSaveData::OnLoad(SaveDataManager& profile)
{
    for (const int carId : unlockedCarsIDs)
    {
        // The levels are stored by kind and then by car; this turns them round for one car. With
        // kind A holding {7: 3} and kind B holding {9: 1}, car 7 gets {A: 3}. Kinds without an
        // entry for the car are left out, and a car without upgrades is still restored, with an
        // empty map.
        std::map<UpgradeName, int> installed;
        for (const auto& [kind, levels] : installedUpgradeLevels)
            if (levels.contains(carId))
                installed[kind] = levels.at(carId);
        Economy::RestoreCar(profile, carId, installed);
    }
}

// Stages

int StageStatisticsSaveData::Increase(int stageId, StageStatsType counter, int amount)
{
    // A stage that is not in the map yet gets an empty entry here, so the first try needs no
    // preparation.
    stageStats[stageId].Increase(counter, amount);
    Save();
    // The new total, by which a caller can tell the first win from later ones.
    return Get(stageId, counter);
}

void StageStatisticsSaveData::SetFinishRankOnStage(int stageId, int rank)
{
    // Replaces the rank instead of adding to it, so the latest finish counts, not the best.
    stageStats[stageId].Set(StageStatsType::FinishRank, rank);
    Save();
}

void StageStatisticsSaveData::FilterEmptyStagesProgressData()
{
    std::erase_if(stageStats, [](const auto& entry) { return entry.second.IsEmpty(); });
}

StageStats* StageStatisticsSaveData::FindSpecial(RaceType raceType)
{
    switch (raceType)
    {
    case RaceType::XRace: return &xRaceStats;
    case RaceType::MonoRace: return &monoRaceStats;
    case RaceType::RandomRace: return &randomRaceStats;
    // Both callers test for null: reading then gives empty stats, and adding a try changes none.
    default: LogError("Unsupported special race type: " + ToString(raceType)); return nullptr;
    }
}

StageStats StageStatisticsSaveData::GetSpecialRaceStatistics(RaceType raceType)
{
    // The caller gets a copy, so changing it does not touch the record.
    const StageStats* stats = FindSpecial(raceType);
    return stats ? *stats : StageStats();
}

void StageStatisticsSaveData::AddSpecialOneTry(RaceType raceType)
{
    if (StageStats* stats = FindSpecial(raceType))
        stats->Increase(StageStatsType::Tries, 1);
    Save();
}

void StageStatisticsSaveData::OnLoad(SaveDataManager&)
{
    // Runs once per profile: the older map replaces all of stageStats and is then dropped, so the
    // next load leaves newer counts alone.
    if (stageProgressData && !stageProgressData->empty())
    {
        stageStats.clear();
        // Takes over ids from 1000 on, except 2000 to 2999: 1005 and 3001 are kept, 12 and 2004
        // are dropped.
        for (const auto& [stageId, older] : *stageProgressData)
            if (stageId >= 1000 && stageId / 1000 != 2)
                stageStats[stageId] = StageStats(older);
        stageProgressData.reset();
        Save();
    }
    const auto convert = [this](std::optional<StageStatistics>& older, StageStats& stats)
    {
        if (!older)
            return;
        // Taking the older value out leaves the optional empty, so a later load cannot overwrite
        // newer stats with it.
        stats = StageStats(*std::exchange(older, std::nullopt));
        Save();
    };
    convert(xRaceStatistics, xRaceStats);
    convert(monoRaceStatistics, monoRaceStats);
    convert(randomRaceStatistics, randomRaceStats);
}
