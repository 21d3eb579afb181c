/*
 * A hint is one GameStoryHintMeta that holds its parts by value: the condition for opening with
 * its place and chance, the actions, and the dialog. A dialog line names its speaker by number and
 * its texts by key, so the wording itself is not kept here. Monologues, characters and notes are
 * separate records built on DbItem.
 */
#pragma once
// Hints and dialogs of the story, who speaks in them, and notifications.
#include "data/records/RewardRecords.h"
#include "data/records/StageRecords.h"

// None is -1 and 0 has no name here, so a place made with empty braces is not equal to None.
enum class GameStoryHintAppearPlace : int
{
    None = -1, InPlace = 3, WorldMap = 100, WorldMapWithContext = 101, Story = 110, Multiplayer = 120, TimedEvent = 130,
    FreeRide = 140, ChapterScreen = 200, Garage = 300, GarageWithContext = 301, RaceStart = 400, RaceResults = 500,
    Ending = 600,
};

// Back, Shop and VIP follow None as 1, 2 and 3; the rest have explicit numbers from 1000 up. A new
// name without a number takes the one before it plus one.
enum class GameStoryHintHighlightType : int
{
    None, Back, Shop, VIP, Campaign = 1000, ChapterReward = 1001, XRace = 2000, MonoRace = 2001, RandomRace = 2002, Garage = 2900,
    CarTiles = 3000, CarDelivery = 3001, CarDeliveryConfirmation = 3002, Upgrades = 3003, UpgradeFirst = 3004,
    UpgradeSkipWithGoldButton = 3005, Inventory = 4000,
};

enum class GameStoryHintActionType : int
{
    None, GrantSoft = 1000, OpenGarage = 1001, OpenWorldMap = 1002, EnqueueNextStoryHint = 1003, OpenGarageWithHiddenCar = 1004,
    PlayEnding = 1005,
};

// Numbered by position, from None as 0 to TimedEventEnter as 10. A name put in the middle would
// shift the numbers after it; one added at the end leaves them alone.
enum class GameStoryHintOpenConditionType : int
{
    None, CompaignRaceCompleted, NewChapterOpened, NewUpgradeAvailable, UpgradeCompleted, LowCarsRating, FailsSequence,
    FirstEnterToGarage, StageSelected, StageStarted, TimedEventEnter,
};

enum class MonologueType : int { Ordinary, Tutorial };
enum class MonologueCharacterOrientation : int { Right, Left };
enum class PushNoteType : int { Local, Server };
enum class PushNoteTriggerType : int { Timer, Event };

struct GameStoryHintOpenCondition
{
    GameStoryHintOpenConditionType conditionType = GameStoryHintOpenConditionType::None;
    // Both are text whatever the condition is, so a number has to be parsed by whoever reads it.
    std::string conditionValue1, conditionValue2;
    float chance = 1;                      // 0 to 1
    GameStoryHintAppearPlace place = GameStoryHintAppearPlace::None;
};

struct GameStoryHintAction
{
    GameStoryHintActionType actionType = GameStoryHintActionType::None;
    std::string actionParams;              // the next hint's tag for EnqueueNextStoryHint
};

struct GameStoryDialogItem                 // one line and its answer
{
    int characterId = 0;
    MonologueCharacterOrientation orientation = MonologueCharacterOrientation::Right;
    std::string messageLocKey, answerLocKey;
    std::vector<std::string> locMessageParams;
    GameStoryReward reward;
};

struct GameStoryHintMeta                   // found by its tag; its id is always 0
{
    std::string name;
    std::string tag;
    bool disable = false;
    bool exclusive = true;                 // no other hint opens with it
    bool onceBetweenRaces = true;
    GameStoryHintAppearPlace targetPlace{};
    GameStoryHintOpenCondition openCondition;
    std::vector<GameStoryHintAction> actions;
    GameStoryHintHighlightType highlight = GameStoryHintHighlightType::None;
    std::vector<GameStoryDialogItem> dialog;

    // A constant cannot tell two hints apart, so a comparison has to go by tag.
    int id() const { return 0; }

    // Spare: spare/Records.cpp
    bool IsPassiveAppearMode() const;
};

struct MonologueMetaVask : DbItem
{
    std::string name;
    int characterId = 0;
    std::string message;                   // text key
    MonologueType type = MonologueType::Ordinary;
};

struct MonologueCharacterMetaVask : DbItem
{
    std::string avatar;                    // name of the picture
    std::string name;

    // Gives the picture's name, not the character's. The reference is into this record and lasts
    // no longer than it does.
    const std::string& Label() const { return avatar; }
};

struct PushNoteMetaVask : DbItem
{
    std::string name;
    int key = 0;
    std::string locTitleKey;               // not shown: a note is its message alone
    std::string locMessageKey;
    PushNoteType noteType = PushNoteType::Local;
    PushNoteTriggerType triggerType = PushNoteTriggerType::Timer;
    int timeMinutes = 0;
    int repeatEveryMinutes = 0;            // not read: each comes once

    bool IsValidTimeTriggeredLocalNote() const;
    std::string SafeGetMessageString() const;

    // Spare: spare/Records.cpp
    std::string SafeGetTitleString() const;                   // the default one when there is none
};
