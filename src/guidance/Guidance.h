#pragma once
// What the rest of the game may ask about tutorials.

class ContextOwner;
enum class TutorialKeys : int;
enum class TutorialsSkipType : int { IntroStage, BuyCar };
enum class IntroStageResult : int { Exit, Win, Lose };

struct TutorialHelper
{
    static bool StartFSM() { return false; }                               // true: a lesson leads on from the start
    static void ProcessRaceStarted(int stageId) {}
    static bool CanBack(const ContextOwner* screens) { return true; }      // false while a lesson holds the player
    static bool CanExitRace(const ContextOwner* screens) { return true; }  // the same for the menu of a race
    static bool TryExitRace(ContextOwner* screens) { return CanExitRace(screens); }
    static void ProcessRaceWindowOpened(ContextOwner* screens) {}
    static bool IsComplete(TutorialKeys key) { return true; }              // there is nothing to learn yet
    static bool IsSkipTutorialsOrKeyCompleted(TutorialKeys key) { return true; }
    static bool IsFullyCompleted() { return true; }
    static bool IsTutorStagesCompleted() { return true; }
    static bool ProcessEndRace(ContextOwner* screens, bool isWin) { return false; }    // true: a lesson takes the result's place
};

struct GameEvent_ShowRaceChainWindow                   // back on the map, the list of that campaign opens
{
    int completedStageId = -1, campaignId = -1;
    bool openStageForRace = false;
};

struct GameEvent_LevelUp                               // when it shows, RewardManager::GrantLevelReward pays
{
    int level = 0;
};

struct GameEvent_AutoSellCarParts                      // sells the drawings that are of no use, and says so
{
};

struct GameEvent_UpgradeComplete {};

struct GameNotifyManager
{
    static void AddGameEvent(const GameEvent_UpgradeComplete& event) {}
    static void AddGameEvent(const GameEvent_ShowRaceChainWindow& event) {}
    static void AddGameEvent(const GameEvent_LevelUp& event) {}
    static void AddGameEvent(const GameEvent_AutoSellCarParts& event) {}
};
