#pragma once
// Competitions of a few days, each with a car, money and tickets of its own (docs/events.md). This is what the floors below may
// ask of them; the event's own screens go to TimedEventManager.h.
#include "data/records/RewardRecords.h"

class IGameMoney;
struct CarUpgrades;
struct PurchaseableStoreItem;
struct RaceSummary;
struct TimedEventRaceBonusesMeta;
enum class CarUpgradeState : int;
enum class UpgradeName : int;

struct TimedEventCarServiceUpgradeInfo     // where one kind of part stands, as a CarServiceUpgradeInfo
{
    int carId = 0;
    std::string state, type;               // the names of a CarUpgradeState and an UpgradeName
    int level = 0;
    float setupTime = 0;                   // seconds

    CarUpgradeState GetState() const;      // Locked, and Turbo, for a name that is none
    UpgradeName GetUpgradeType() const;
    bool IsState(CarUpgradeState other) const { return GetState() == other; }
    void Set(int carId, UpgradeName kind, int level, float setupTime, CarUpgradeState state);

    // Spare: spare/TimedEvent.cpp
    bool IsUpgradeType(UpgradeName kind) const { return GetUpgradeType() == kind; }
    void SetState(CarUpgradeState state);
    std::string ToString() const;
};

struct TimedEventEventCarProfile           // the parts of the event's car
{
    int carId = 0, carRating = 0;
    std::vector<TimedEventCarServiceUpgradeInfo> upgrades;

    void Init(int carId, int carRating, const CarUpgrades* table);     // without a table the parts stay
    CarUpgrades AsCarUpgrades() const;
};

struct TimedEvents
{
    static TimedEventRaceBonusesMeta raceBonuses();    // of the event that is on
    static std::optional<int> carId();
    static std::optional<int> GetCarIdOf(const TimedEventMetaVask& event);
    static bool IsEventActive(const TimedEventMetaVask& event);
    static IGameMoney* money();
    static DropReward GetStageReward(int stageId);
    static void RaceFinishAndSaveResult(const RaceSummary& summary);

    // For the shop, once they are paid. False: not now; what cost real money is then offered again later.
    static bool AddHardReward(int gold, const std::string& transaction);
    static bool AddEventEndedReward(const PurchaseableStoreItem& car);
};
