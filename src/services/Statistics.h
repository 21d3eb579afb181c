#pragma once
// Whoever has a fact about the player records it here; many facts also go out on the global event bus.
//
//     Statistics::CommitRaceResult(stageId, StageResultType::Win);
//     if (Statistics::saves().launches == 1)
//
// What the player has at present (coins, level, cars, boosters) is not counted here: ask economy/Economy.h.
#include "engine/Object.h"
#include "services/Services.h"
#include "services/StatisticsSaveData.h"
#include <array>

enum class BoosterType : int;
enum class ShopEnteredReasonType : int;

class Statistics : public Component
{
public:
    enum class NumberOfPurchasesType : int { Request, Success, Fail };

    static StatisticsSaveData& saves();
    static StageStatisticsSaveData& stageSaves();

    // Races
    static void IncreaseNumberOfRacesPlayed() { saves().Count(&StatisticsSaveData::totalRacesPlayed); }
    static void IncreaseNumberOfRacesFinished() { saves().Count(&StatisticsSaveData::totalRacesFinished); }
    static void SetCurrentStageMode(std::string_view trackScene);
    static void CommitRaceResult(int stageId, StageResultType result, float raceTime = 0);     // seconds
    static int GetNumberOfStageTries(int stageId) { return stageSaves().GetNumberOfTries(stageId); }
    static int GetNumberOfStageSuccessfulTries(int stageId) { return stageSaves().GetNumberOfSuccessfulTries(stageId); }
    static int GetNumberOfStageFailedTries(int stageId) { return stageSaves().GetNumberOfFailedTries(stageId); }
    static int GetNumberOfStageLeftTries(int stageId) { return stageSaves().GetNumberOfLeftTries(stageId); }
    static float GetStageWinLossRatio(int stageId);    // the largest float without a loss; not a number without a win as well

    // The race that is about to start, or was the last; not saved
    static std::string currentStageName();
    static int currentRaceChainId();
    static std::string currentStageTypeAsString();
    static std::string currentRaceTypeAsString();
    static const std::string& currentStageMode();
    static StageResultType lastRaceResult();
    static float lastRaceTime();

    // Cars
    static void SetCarUnlocked(int id) { saves().SetCarUnlocked(id); }
    static void ForgetCar(int id) { saves().ForgetCar(id); }           // when it is sold or taken away
    static void SetUpgradeInstalled(int carId, UpgradeName upgradeName, int upgradeLevel);
    static void SetCustomizationColor(int carId, const std::string& color);
    static std::string currentCarName();
    static std::string GetCarNameByID(int id);

    // Lessons
    static void AddTutorialStarted(const std::string& id);
    static void AddTutorialFinished(const std::string& id);
    static void SetTutorialIntroStageResult(IntroStageResult result);
    static void SetTutorialsSkipped(TutorialsSkipType when);

    // The shop
    static void AddOneRequestedPurchase(const StoreItemMetaVask& storeItem, ShopEnteredReasonType reason);
    static void AddOneSuccessfulPurchase(const StoreItemMetaVask& storeItem) { saves().AddOneSuccessfulPurchase(storeItem); }
    static void AddOneFailedPurchase(const StoreItemMetaVask& storeItem) { saves().AddOneFailedPurchase(storeItem); }
    static int GetNumberOfPurchase(NumberOfPurchasesType type, const std::string& storeItemId);
    static void OnIAPResponse(bool good) { saves().Count(good ? &StatisticsSaveData::responsesGood : &StatisticsSaveData::responsesBad); }
    static void OnIAPException() { saves().Count(&StatisticsSaveData::responsesExcept); }
    static void OnIAPFail() { saves().Count(&StatisticsSaveData::responsesFail); }
    static void SetHadVIPAccount() { saves().SetHadVIPAccount(); }

    static std::string GetPurchasesSummary() { return saves().GetPurchaseSummary(); }
    static void OnSendBugReport(int id) { saves().AddBugReport(id); }
    static std::string GetBugReportSummary();
    static int daysSinceFirstLaunch();                 // whole ones
    static DateTime LocalNow();

    // Spare: spare/Statistics.cpp
    static std::string lastRaceTimeAsString();
    static const StageMetaVask* currentStage();        // null: none yet
    static StageType currentStageType();
    static RaceType currentRaceType();
    static int totalCompletedStages() { return saves().totalStagesCompleted; }
    static int numberOfPurchasesSuccessful() { return saves().GetNumberOfPurchasesSuccessful(); }
    static int numberOfUnlockedCars();
    static bool IsCarUnlocked(int id);
    static int currentPlayerLevel();
    static std::vector<BoosterType> currentActiveBoosters();
    static std::vector<BoosterType> currentSelectedBoosters();
    static int GetTotalUpgradeInstalled(UpgradeName upgradeName, int level);           // cars that have that level or a better one
    static std::array<int, 5> GetTotalUpgradeInstalled(UpgradeName upgradeName);       // for each level
    static std::string GetTotalUpgradeInstalledAsString(UpgradeName upgradeName);
    static std::string GetTotalUpgradeInstalledPlusWillBeInstalledAsString(UpgradeName upgradeName, UpgradeName willBeInstalled,
                                                                           int installLevel);

private:
    void Awake() override { saves().IncreaseNumberOfLaunches(); }

    std::string m_currentStageMode;                    // the name of the road's scene
    StageResultType m_lastRaceResult = StageResultType::Win;
    float m_lastRaceTime = 0;                          // seconds
};
