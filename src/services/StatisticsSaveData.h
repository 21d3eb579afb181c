#pragma once
// What the player has done so far, in all and on each stage. Written through Statistics.h.
#include "core/SaveData.h"
#include "data/records/StageRecords.h"
#include "data/records/UpgradeRecords.h"
#include "guidance/Guidance.h"

struct StatisticsSaveData : SaveDataBase
{
    using CountsByItem = std::map<std::string, int>;   // by storeItemId

    std::optional<DateTime> firstLauchTime;            // local time
    int launches = 0;
    int launchesToFirstPurchase = 0, launchesToFirstCarUnlock = 0, launchesToFirstCustomization = 0, launchesToFirstUpgrade = 0;
    int totalRacesPlayed = 0, totalRacesFinished = 0, totalRacesWon = 0, totalStagesCompleted = 0;
    bool hadVIPAccount = false;
    TutorialsSkipType tutorialSkipType = TutorialsSkipType::IntroStage;
    IntroStageResult introStageResult = IntroStageResult::Exit;
    std::vector<int> completedStages;                  // as older profiles count them
    CountsByItem purchasesRequested, purchasesSuccessful, purchasesFailed, purchasesRealSuccessful;
    int responsesGood = 0, responsesBad = 0, responsesExcept = 0, responsesFail = 0;   // of the platform's store
    std::vector<int> unlockedCarsIDs;                  // each load makes sure that the player owns these, with their parts
    std::map<int, std::string> unlockedCustomizationCarColors;
    std::map<UpgradeName, std::map<int, int>> installedUpgradeLevels;  // by kind, then by car
    std::vector<std::string> tutorialsStarted, tutorialsFinished;
    std::vector<int> bugReportIDs;                     // the last ten, newest first

    void IncreaseNumberOfLaunches();
    void Count(int StatisticsSaveData::*counter);      // one more
    void AddOneSuccessfulStage(bool isFirstWin);
    void SetCarUnlocked(int id);
    void ForgetCar(int id);                            // or the next load would bring it back
    void SetUpgradeInstalled(int carId, UpgradeName upgradeName, int level);
    void SetCustomizationCarColor(int carId, const std::string& color);
    void AddTutorialStarted(const std::string& name);
    void AddTutorialFinished(const std::string& name);
    void SetTutorialIntroStageResult(IntroStageResult result);
    void SetTutorialsSkipped(TutorialsSkipType when);
    void SetHadVIPAccount();
    void AddBugReport(int id);

    void AddOneRequestedPurchase(const StoreItemMetaVask& item);
    void AddOneSuccessfulPurchase(const StoreItemMetaVask& item);
    void AddOneFailedPurchase(const StoreItemMetaVask& item);
    int GetNumberOfPurchasesSuccessful() const;
    bool HasSuccessfulPurchases() const { return GetNumberOfPurchasesSuccessful() > 0; }
    std::string GetPurchaseSummary() const;            // both for bug reports
    std::string GetPurchaseResponseShortString() const;

    void CleanOldData();                               // does not save
    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Statistics.cpp
    bool IsCarUnlocked(int id) const;
    std::map<int, int> GetInstalledUpgradeDictionary(UpgradeName upgradeName) const;
};

struct StageStatisticsSaveData : SaveDataBase
{
    std::map<int, StageStats> stageStats;              // by stage
    StageStats xRaceStats, monoRaceStats, randomRaceStats;

    // As older profiles have them; a load converts them.
    std::optional<std::map<int, StageStatistics>> stageProgressData;
    std::optional<StageStatistics> xRaceStatistics, monoRaceStatistics, randomRaceStatistics;

    // Reading makes no entry, and gives 0 without one.
    bool IsExist(int stageId) const { return stageStats.contains(stageId); }
    int GetFinishRankOnStage(int stageId) const { return Get(stageId, StageStatsType::FinishRank); }
    int GetNumberOfTries(int stageId) const { return Get(stageId, StageStatsType::Tries); }
    int GetNumberOfSuccessfulTries(int stageId) const { return Get(stageId, StageStatsType::TriesSuccess); }
    int GetNumberOfFailedTries(int stageId) const { return Get(stageId, StageStatsType::TriesFailed); }
    int GetNumberOfLeftTries(int stageId) const { return Get(stageId, StageStatsType::TriesLeft); }

    void AddOneTry(int stageId) { Increase(stageId, StageStatsType::Tries, 1); }
    int AddOneSuccessfulTry(int stageId) { return Increase(stageId, StageStatsType::TriesSuccess, 1); }    // the new count
    void AddOneFailedTry(int stageId) { Increase(stageId, StageStatsType::TriesFailed, 1); }
    void AddOneLeftTry(int stageId) { Increase(stageId, StageStatsType::TriesLeft, 1); }
    void SetFinishRankOnStage(int stageId, int rank);
    void FilterEmptyStagesProgressData();              // does not save

    // Of the three kinds of special races; any other is logged.
    StageStats GetSpecialRaceStatistics(RaceType raceType);
    void AddSpecialOneTry(RaceType raceType);

    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Statistics.cpp
    int GetUsedVIPBoosters(int stageId) const { return Get(stageId, StageStatsType::VipBoosters); }
    void AddUsedVIPBoosters(int stageId, int count) { Increase(stageId, StageStatsType::VipBoosters, count); }
    StageStats* GetOrCreateSavedStageProgress(int stageId, bool create);
    void UpdateSavedStageProgress(int stageId, const StageStats& stats);
    void ClearEntry(int stageId, bool save);
    void UpdateSpecialSavedStageProgress(RaceType raceType, const StageStats& stats);
    void SetSpecial(RaceType raceType, StageStatsType counter, int value);

private:
    int Get(int stageId, StageStatsType counter) const { return IsExist(stageId) ? stageStats.at(stageId).Get(counter) : 0; }
    int Increase(int stageId, StageStatsType counter, int amount);
    StageStats* FindSpecial(RaceType raceType);
};
