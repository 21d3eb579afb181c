#pragma once
// Competitions of a few days, each with a car, money and tickets of its own.
#include "data/records/RewardRecords.h"

class IGameMoney;
struct RaceSummary;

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
    static std::optional<int> carId() { return {}; }
    static std::optional<int> GetCarIdOf(const TimedEventMetaVask& event) { return {}; }
    static bool IsEventActive(const TimedEventMetaVask& event) { return false; }
    static IGameMoney* money() { return nullptr; }
    static DropReward GetStageReward(int stageId) { return {}; }
    static void RaceFinishAndSaveResult(const RaceSummary& summary) {}
};
