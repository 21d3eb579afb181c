#pragma once
// Competitions of a few days, each with a car, money and tickets of its own.
#include "data/records/RewardRecords.h"

class IGameMoney;
struct PurchaseableStoreItem;
struct RaceSummary;

struct TimedEventRaceBonusesMeta           // coins for tricks, whatever the stage pays
{
    int roundSoftUpTo = 10;
    float multiplierOvertakes = 50;        // for each
    float multiplierNitro = 1;             // for a unit burned
    float multiplierDrift = 100;           // for a second
    float multiplierCleanRide = 0.05f;     // once
};

struct TimedEventCarServiceUpgradeInfo
{
    int carId = 0;
    std::string state, type;               // the names of a CarUpgradeState and an UpgradeName
    int level = 0;
    float setupTime = 0;                   // seconds
};

struct TimedEventEventCarProfile           // the parts of the event's car
{
    int carId = 0, carRating = 0;
    std::vector<TimedEventCarServiceUpgradeInfo> upgrades;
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

    // For the shop, once they are paid. False: not now; what cost real money is then offered again later.
    static bool AddHardReward(int gold) { return false; }
    static bool AddEventEndedReward(const PurchaseableStoreItem& car) { return false; }
};
