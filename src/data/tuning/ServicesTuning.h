#pragma once
// The groups of GlobalParams that tune the server, adverts, notifications and the question for a rating.
#include <string>
#include <vector>

struct ServicesTuning
{
    struct RemoteControlParams
    {
        bool newVersion = false;
        bool serverMaintenance = false;
        bool versionBadControl = true;
        bool versionDowngradeControl = true;
        bool sendGetClientVersionToServer = false;     // not read: a GET has no form to carry it
        bool sendPostClientVersionToServer = false;
        bool sendMultiplayerClientVersionToServer = true;
        bool sendTimedEventClientVersionToServer = true;
    };

    struct AntiCheatParams
    {
        std::string timeRequestUrl;                    // whom to ask when the game server does not tell the time; empty: nobody
        int updateStateRequestPeriodSeconds = 65;
        int focusWaitInternetSecondsMax = 10;
        int requestDateWaitTimeSeconds = 30;
    };

    struct SkipNode
    {
        int time = 0;                                  // seconds left
        int cost = 0;                                  // gold
    };

    struct AdsParams
    {
        bool interstitialEnabled = true;
        bool admobRewardedVideo = true;                // not read: there is one provider
        float upgradeSkipTimeSec = 0;                  // what one video takes off
        float deliverySkipTimeSec = 0;                 // not read
        float goldSkipUpdatePeriod = 0;                // seconds
        std::vector<SkipNode> skipFunctionTable;       // price of not waiting, by growing time
        int admobAthWin = 1;                           // wins before the first advert,
        int admobBthWin = 4;                           // the second,
        int admobCthWin = 5;                           // and each further one; -1: after every win, 0: none
        bool admobResetOnRefuel = true;
        int admobStageIdWithAds = 500006;              // no advert before this stage is won; below 0: always
        bool admobSkipForVIP = false;
        float noAdsDurationHoursAfterPurchase = 168;
    };

    struct PushNotesParams
    {
        float timeScale = 1;                           // not read, as the next
        bool useTitles = false;
        int instantSpecOffersNotesDelaySec = 60;
    };

    struct AppRatingParams                             // when the player is asked to rate the game
    {
        bool showNativePopup = true;
        int appEveryLaunch = 4;
        int unlockStageId = 500006;
        int anyWinsCount = 3;                          // in a row
        int daysLeft = 3;                              // since the first start
        int daysLeftUpdateTimeSeconds = 60;
        bool anyCarOwned = true;
        bool multiplayerLeagueUp = true;
        bool anyFreeRaceCompleted = true;
    };

    RemoteControlParams remoteControl;
    AntiCheatParams antiCheat;
    AdsParams ads;
    PushNotesParams pushNotes;
    AppRatingParams appRating;
};
