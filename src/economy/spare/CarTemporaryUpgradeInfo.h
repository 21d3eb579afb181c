#pragma once
#include "data/records/UpgradeRecords.h"
#include "engine/Object.h"
#include "engine/OrderedMap.h"

// On a car: the parts that it was given for one race, for a developer to look at.
class CarTemporaryUpgradeInfo : public Component
{
public:
    void AddUpgrade(UpgradeName kind, int level);      // the highest level of a kind stays
    std::vector<std::string> isntalledUpgradesInfo() const;            // "Turbo: 3"

private:
    OrderedMap<UpgradeName, int> m_installedUpgrades;
};
