#pragma once
// Competitions of a few days, each with a car, money and tickets of its own.
#include <string>

struct RaceSummary;

struct TimedEventMeta                      // how one event is set up
{
    int id = 0;
    int minGameVersion = -1;
    std::string nameTag;                   // text key
    int campaignId = 0;
    int durationInSeconds = 0;
    int firstEntryMonologueId = -1;
    int contentId = -1;                    // of its pictures
    int endedOfferMinDay = 1;
};

struct TimedEventRaceBonusesMeta           // coins for tricks, whatever the stage pays
{
    int roundSoftUpTo = 10;
    float multiplierOvertakes = 50;        // for each
    float multiplierNitro = 1;             // for a unit burned
    float multiplierDrift = 100;           // for a second
    float multiplierCleanRide = 0.05f;     // once
};

struct TimedEventManager
{
    static TimedEventRaceBonusesMeta raceBonuses() { return {}; }  // of the event that is on
    static void RaceFinishAndSaveResult(const RaceSummary& summary) {}
};
