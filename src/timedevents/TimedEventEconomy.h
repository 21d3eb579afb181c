#pragma once
// The event's wallet, tickets and parts, in the forms that the economy knows. They serve the record of the server's last answer.
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/fuel/FuelService.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeServiceMain.h"
#include "timedevents/TimedEvent.h"

class TimedEventMoney : public IGameMoney
{
public:
    TimedEventMoney();
    void Update(const TimedEventPtr& event);           // announces both totals, changed or not

private:
    TimedEventPtr m_event;
};

// Service<TimedEventTicketsService>(). It adds the ticket that is due and then asks the server; it never takes one.
class TimedEventTicketsService : public FuelServiceBase
{
public:
    bool isFreeFuel() const override { return false; }
    int64_t remainingTimeToRestoreNextFuel() const override;

private:
    void Awake() override;
    void OnRegenerated() override;
    void Load(const TimedEventPtr& event);

    TimedEventPtr m_timedEvent;
    Subscription m_eventUpdated, m_ticketsChanged;
};

// One car, which counts as owned whatever id is asked for. Its parts cost what the event says, and are in at once.
class TimedEventUpgradeService : public IUpgradeService
{
public:
    static constexpr float UPGRADE_COST_MULTIPLIER = 1;

    std::span<const UpgradeName> currentlyAvailableUpgrades() const override;
    bool automaticInstallation() const override { return true; }
    int CalculateSkipCost(float seconds) const override;
    float GetCarUpgradeCostMultiplier(std::optional<int>) const override { return UPGRADE_COST_MULTIPLIER; }
    int GetUpgradeCost(const IUpgrade* row) const override;
    int GetUpgradeRating(const IUpgrade* row) const override;
    void SkipTimeForUpgradeWithAd(int, UpgradeName, int) override {}
    int GetActualSetupTime(int) const override { return 0; }
    bool IsCarPurchased(int) const override { return true; }
    PlayerCarPrefs& GetCarPrefs(int) override { return m_playerCarPrefs; }
    void SaveCarPrefs(int carId) override;             // into the event's car profile
    void ForEachPurchasedCars(const std::function<void(const PlayerCarMetaVask&)>& handler) const override;

    const TimedEventCarUpgradeLevelMeta* GetUpgradeMeta(const IUpgrade* row) const;
    void SetCarUpgrades(int carId, CarUpgrades upgrades);

private:
    PlayerCarPrefs m_playerCarPrefs;
};
