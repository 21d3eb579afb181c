/*
 * Describes the settings for the server, the check of time, adverts, notifications and the
 * question for a rating. The inner types come first and ServicesTuning then gathers five of them
 * as its members; SkipNode is not among these, as it is only the row type of a table inside
 * AdsParams.
 */
#include "data/tuning/ServicesTuning.h"
#include "engine/Describe.h"

DESCRIBE(ServicesTuning::RemoteControlParams, FIELD(newVersion), FIELD(serverMaintenance), FIELD(versionBadControl),
         FIELD(versionDowngradeControl), FIELD(sendGetClientVersionToServer), FIELD(sendPostClientVersionToServer),
         FIELD(sendMultiplayerClientVersionToServer), FIELD(sendTimedEventClientVersionToServer));
DESCRIBE(ServicesTuning::AntiCheatParams, FIELD(timeRequestUrl), FIELD(updateStateRequestPeriodSeconds),
         FIELD(focusWaitInternetSecondsMax), FIELD(requestDateWaitTimeSeconds));
// One row of skipFunctionTable: the seconds left and the gold they cost.
DESCRIBE(ServicesTuning::SkipNode, FIELD(time), FIELD(cost));
// The rows of skipFunctionTable have to be entered by growing time, as the description does no
// sorting. The initial 168 hours without adverts after a purchase are 7 days.
DESCRIBE(ServicesTuning::AdsParams, FIELD(interstitialEnabled), FIELD(admobRewardedVideo), FIELD(upgradeSkipTimeSec),
         FIELD(deliverySkipTimeSec), FIELD(goldSkipUpdatePeriod), FIELD(skipFunctionTable), FIELD(admobAthWin),
         FIELD(admobBthWin), FIELD(admobCthWin), FIELD(admobResetOnRefuel), FIELD(admobStageIdWithAds), FIELD(admobSkipForVIP),
         FIELD(noAdsDurationHoursAfterPurchase));
DESCRIBE(ServicesTuning::PushNotesParams, FIELD(timeScale), FIELD(useTitles), FIELD(instantSpecOffersNotesDelaySec));
DESCRIBE(ServicesTuning::AppRatingParams, FIELD(showNativePopup), FIELD(appEveryLaunch), FIELD(unlockStageId),
         FIELD(anyWinsCount), FIELD(daysLeft), FIELD(daysLeftUpdateTimeSeconds), FIELD(anyCarOwned), FIELD(multiplayerLeagueUp),
         FIELD(anyFreeRaceCompleted));
DESCRIBE(ServicesTuning, FIELD(remoteControl), FIELD(antiCheat), FIELD(ads), FIELD(pushNotes), FIELD(appRating));
