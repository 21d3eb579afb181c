/*
 * Describes the story and notification types by listing their enumerators and fields by name.
 * Records with BASE(DbItem) take that base's fields along; the parts of a hint stand alone and are
 * nested in GameStoryHintMeta, down to its dialog lines. The one piece of logic picks out the
 * local notes that wait for a timer.
 */
#include "data/records/StoryRecords.h"

// Names only: the numbers are in the header and have gaps, so a position in this list is not the
// value. InPlace stands second here but is 3.
DESCRIBE_ENUM(GameStoryHintAppearPlace, None, InPlace, WorldMap, WorldMapWithContext, Story, Multiplayer, TimedEvent,
              FreeRide, ChapterScreen, Garage, GarageWithContext, RaceStart, RaceResults, Ending);
DESCRIBE_ENUM(GameStoryHintHighlightType, None, Back, Shop, VIP, Campaign, ChapterReward, XRace, MonoRace, RandomRace,
              Garage, CarTiles, CarDelivery, CarDeliveryConfirmation, Upgrades, UpgradeFirst,
              UpgradeSkipWithGoldButton, Inventory);
DESCRIBE_ENUM(GameStoryHintActionType, None, GrantSoft, OpenGarage, OpenWorldMap, EnqueueNextStoryHint,
              OpenGarageWithHiddenCar, PlayEnding);
DESCRIBE_ENUM(GameStoryHintOpenConditionType, None, CompaignRaceCompleted, NewChapterOpened, NewUpgradeAvailable,
              UpgradeCompleted, LowCarsRating, FailsSequence, FirstEnterToGarage, StageSelected, StageStarted,
              TimedEventEnter);
DESCRIBE_ENUM(MonologueType, Ordinary, Tutorial);
DESCRIBE_ENUM(MonologueCharacterOrientation, Right, Left);
DESCRIBE_ENUM(PushNoteType, Local, Server);
DESCRIBE_ENUM(PushNoteTriggerType, Timer, Event);

DESCRIBE(GameStoryHintOpenCondition, FIELD(conditionType), FIELD(conditionValue1), FIELD(conditionValue2),
         FIELD(chance), FIELD(place));
DESCRIBE(GameStoryHintAction, FIELD(actionType), FIELD(actionParams));
DESCRIBE(GameStoryDialogItem, FIELD(characterId), FIELD(orientation), FIELD(messageLocKey), FIELD(answerLocKey),
         FIELD(locMessageParams), FIELD(reward));
DESCRIBE(GameStoryHintMeta, FIELD(name), FIELD(tag), FIELD(disable), FIELD(exclusive), FIELD(onceBetweenRaces),
         FIELD(targetPlace), FIELD(openCondition), FIELD(actions), FIELD(highlight), FIELD(dialog));
DESCRIBE(MonologueMetaVask, BASE(DbItem), FIELD(name), FIELD(characterId), FIELD(message), FIELD(type));
DESCRIBE(MonologueCharacterMetaVask, BASE(DbItem), FIELD(avatar), FIELD(name));
DESCRIBE(PushNoteMetaVask, BASE(DbItem), FIELD(name), FIELD(key), FIELD(locTitleKey), FIELD(locMessageKey),
         FIELD(noteType), FIELD(triggerType), FIELD(timeMinutes), FIELD(repeatEveryMinutes));

bool PushNoteMetaVask::IsValidTimeTriggeredLocalNote() const
{
    // A note with default fields is already Local and Timer, so the minutes alone turn it down: 0
    // gives false, 1 gives true. A negative time fails as well.
    return timeMinutes >= 1 && triggerType == PushNoteTriggerType::Timer && noteType == PushNoteType::Local;
}
