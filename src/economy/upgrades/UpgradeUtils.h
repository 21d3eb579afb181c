#pragma once
// The names of parts, named sets of them, and which of them the player could buy now.
#include "core/Waits.h"
#include "data/records/UpgradeRecords.h"

struct HashedUpgrade                                   // one level of one kind on one car
{
    int hash = 0, carId = 0;
    UpgradeName upgradeType{};
    int upgradeLevel = 0;

    HashedUpgrade() = default;
    HashedUpgrade(int car, UpgradeName kind, int level) : hash(MakeUpgradeHash(car, kind, level)), carId(car), upgradeType(kind), upgradeLevel(level) {}

    static int MakeUpgradeHash(int carId, UpgradeName kind, int level) { return carId * 1000 + int(kind) * 10 + level; }
    bool operator==(const HashedUpgrade& other) const { return hash == other.hash; }
};

struct UpgradeUtils
{
    // Text keys; empty for a kind without parts.
    static std::string GetNameTag(UpgradeName kind, int level);
    static std::string GetDescriptionTag(UpgradeName kind, int level);
    static std::string GetUpgradeNameTag(UpgradeName kind);

    static std::string GetName(UpgradeName kind, int level);
    static std::string GetDescription(UpgradeName kind, int level);
    static std::string GetUpgradeName(UpgradeName kind);

    // How many parts the main wallet could pay for, each by itself. Those in `known` don't count; the others are added to it.
    static int CollectNewUpgrades(int carId, std::vector<HashedUpgrade>* known, int maxUpgrades, int minUpgradesLevel);
    static int CollectAllNewUpgrades(std::vector<HashedUpgrade>* known, int minUpgradesLevel);
    static bool HasNewUpgrades(int carId) { return CollectNewUpgrades(carId, nullptr, 1, 0) > 0; }

    // Spare: spare/Upgrades.cpp
    static std::string GetNameFormat(UpgradeName kind);                // keys with {0} for the level
    static std::string GetDescriptionFormat(UpgradeName kind);
    static bool IsCarUpgradedFullyTo(int level, int carId);
};

struct CarPresetsUtils
{
    static const CarPresetsMetaVask* GetPresets(std::string_view presetName);
};

// Tells when parts come within the player's reach. Its first look only notes what is within reach already.
class NewUpgradesDetector
{
public:
    Signal<const std::vector<HashedUpgrade>&, int> NewUpgradesAvailableEvent;          // all that are known; how many are new

    NewUpgradesDetector(float period, bool dontDetect1stLevelUpgrades);

    void Update(float delta);
    void CheckNewUpgrades();

    // Spare: spare/Upgrades.cpp
    void Reset(float period);                          // seconds until the next look

private:
    std::optional<std::vector<HashedUpgrade>> m_checkedUpgrades;
    RareUpdate m_rareUpdate;
    int m_minUpgradesLevel;
};
