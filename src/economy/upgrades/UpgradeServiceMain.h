#pragma once
// What differs between upgrades in the main game and in a timed event, which has a car and prices of its own.
#include "data/records/UpgradeRecords.h"
#include <functional>
#include <span>

struct PlayerCarPrefs;

class IUpgradeService
{
public:
    virtual ~IUpgradeService() = default;

    virtual void Init() {}
    virtual void Load() {}                                             // after the profile was replaced
    virtual std::span<const UpgradeName> currentlyAvailableUpgrades() const = 0;       // in the order of the screen
    virtual bool automaticInstallation() const = 0;                    // a delivered part needs no further press
    virtual int CalculateSkipCost(float seconds) const = 0;            // gold
    virtual float GetCarUpgradeCostMultiplier(std::optional<int> carId) const = 0;
    virtual int GetUpgradeCost(const IUpgrade* row) const = 0;         // coins, before the car's multiplier
    virtual int GetUpgradeRating(const IUpgrade* row) const = 0;
    virtual void SkipTimeForUpgradeWithAd(int carId, UpgradeName kind, int level) = 0;
    virtual int GetActualSetupTime(int seconds) const = 0;
    virtual bool IsCarPurchased(int carId) const = 0;
    virtual PlayerCarPrefs& GetCarPrefs(int carId) = 0;
    virtual void SaveCarPrefs(int carId) = 0;                          // after they were changed
    virtual void ForEachPurchasedCars(const std::function<void(const PlayerCarMetaVask&)>& handler) const = 0;
};

class UpgradeServiceMain : public IUpgradeService
{
public:
    void Init() override;
    std::span<const UpgradeName> currentlyAvailableUpgrades() const override;
    bool automaticInstallation() const override { return true; }
    int CalculateSkipCost(float seconds) const override;
    float GetCarUpgradeCostMultiplier(std::optional<int> carId) const override;
    int GetUpgradeCost(const IUpgrade* row) const override { return row ? row->creditsCost() : 0; }
    int GetUpgradeRating(const IUpgrade* row) const override { return row ? row->upgradeMeta()->rating : 0; }
    void SkipTimeForUpgradeWithAd(int carId, UpgradeName kind, int level) override;
    int GetActualSetupTime(int seconds) const override;
    bool IsCarPurchased(int carId) const override;
    PlayerCarPrefs& GetCarPrefs(int carId) override;
    void SaveCarPrefs(int carId) override;
    void ForEachPurchasedCars(const std::function<void(const PlayerCarMetaVask&)>& handler) const override;
};
