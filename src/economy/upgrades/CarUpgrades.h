#pragma once
// The parts of one car. For each kind only its current step is kept: the next level to buy, the level that is under way, or the
// top level once it is installed. Levels below it are installed, levels above it locked.
#include "data/records/UpgradeRecords.h"
#include <map>
#include <span>

enum class CarUpgradeState : int { Locked, Unlocked, InProcess, Processed, Installed, Collected };

inline constexpr UpgradeName availableUpgradeNames[] = {
    UpgradeName::Turbo, UpgradeName::Ecu, UpgradeName::PistonBlock, UpgradeName::Exhaust, UpgradeName::Crankshaft,
    UpgradeName::Clutch, UpgradeName::Differential, UpgradeName::Gearbox, UpgradeName::Dampers, UpgradeName::AntiRoll,
    UpgradeName::Wheels,
};

struct CarServiceUpgradeInfo                           // a step
{
    static constexpr int LEVEL_MIN = 1, LEVEL_MAX = 5;

    CarUpgradeState upgradeState = CarUpgradeState::Locked;
    int carId = 0;
    UpgradeName upgradeName = UpgradeName::Turbo;
    int upgradeLevel = 0;
    float setupTime = 0;                               // seconds, as first given; the delivery runs on a named timer

    std::string ToString() const;                      // spare: spare/Upgrades.cpp
};

struct CarUpgrades
{
    std::vector<CarServiceUpgradeInfo> upgrades;       // as older profiles have it: one record for each level
    std::map<UpgradeName, CarServiceUpgradeInfo> upgradesDictionary;   // a kind that was never touched has no step
    int carId = 0;

    void Init(int id) { carId = id; }

    const CarServiceUpgradeInfo* GetUpgrade(UpgradeName kind) const;
    const CarServiceUpgradeInfo* GetUpgradeInProcess(UpgradeName kind) const;
    CarServiceUpgradeInfo GetCurrentUpgrade(UpgradeName kind) const;   // level 1, unlocked, for a kind without a step
    CarUpgradeState GetUpgradeState(UpgradeName kind, int level) const;
    int GetInstalledUpgradeLevel(UpgradeName kind) const;              // 0: none
    bool HasUpgrade(UpgradeName kind, int level) const;                // the step has come that far, in whatever state
    std::vector<CarServiceUpgradeInfo> GetAllUpgrades(std::optional<CarUpgradeState> state, UpgradeName kind) const;   // None: any
    int GetAllUpgradesCount(std::optional<CarUpgradeState> state, UpgradeName kind) const;
    bool HasAnyUpgradeInState(std::span<const CarUpgradeState> states) const;

    void AddUpgrade(const CarServiceUpgradeInfo& step) { upgradesDictionary[step.upgradeName] = step; }
    void SetUpgradeState(UpgradeName kind, int level, CarUpgradeState state, float setupTime = 0);   // Installed opens the next
    bool SetInstalledUpgradeLevel(UpgradeName kind, int level, bool useBest = false);                // whether the level rose
    void SetupPresets(const UpgradePresetsData& presets, bool useBest);                              // useBest lowers no level

    void Migrate();                                    // from an older game, with a list or with fewer levels
    void FixStates();                                  // older profiles kept delivered steps; they count as installed

    // Spare: spare/Upgrades.cpp
    void RemoveAllUpgrades(UpgradeName kind) { upgradesDictionary.erase(kind); }
    void ResetUpgrades() { upgradesDictionary.clear(); }
    std::string ToString() const;

private:
    void TakeOverList();
};
