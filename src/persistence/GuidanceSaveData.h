#pragma once
// What the player has been shown and told, and what still waits to be told.
#include "core/SaveData.h"
#include "engine/DateTime.h"

// A queued notification. Each kind of event fills what it needs.
struct GameEventSaveData
{
    std::string eventType;                             // the name of the event's class
    int intData1 = 0, intData2 = 0;
    std::optional<std::string> stringData1, stringData2;
};

struct GameNotifySaveData : SaveDataBase
{
    std::vector<GameEventSaveData> dataBlocks;         // in the order of the queue
};

enum class TutorialKeys : int
{
    Intro = 0,
    TutorialStage1 = 1,
    TutorialStage2 = 2,
    TutorialStage3 = 3,
    BuyCar = 5,
    StoryFirstRace = 15,
    Upgrades = 30,
    MeetPolice = 50,
    Inventory = 100,
    VIP = 151,
    StageTypePolice = 210,
};

struct ShownTutorialsSaveData : SaveDataBase
{
    OrderedMap<int, bool> shownTutorials;              // by the number of the key
    DateTime lastShownTutorialTime;                    // global time
    bool shownForOldPlayers = false;                   // the story's hint for those who began before there was one

    bool IsTutorialShown(TutorialKeys key) const;
    bool IsAllTutorialsShown() const;
    void SetTutorialShown(TutorialKeys key, bool save);
    void SetAllTutorialsShown();
    void ResetTutorialShown(TutorialKeys key);
    void OnMigrate() override;

    // Spare: spare/Records.cpp
    void SetShowForOldPlayers();
};

struct ViewedMonologuesSaveData : SaveDataBase
{
    std::vector<int> viewedMonologues;

    bool IsMonologueViewed(int id) const;
    void SetMonologueViewed(int id);

    // Spare: spare/Records.cpp
    const std::vector<int>& GetMonologuesData() const { return viewedMonologues; }
    void ClearMonologueData();
};

struct RestartWithTutorialSaveData : SaveDataBase
{
    bool shouldRestartWithTutorial = true;             // after a reset of all progress

    void SetShouldRestartWithTutorial(bool value);
};
