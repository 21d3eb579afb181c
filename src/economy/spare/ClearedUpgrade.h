#pragma once
#include "economy/upgrades/CarUpgrades.h"

struct ClearedUpgrade                                  // a part whose delivery has just ended
{
    int carId = 0;
    CarServiceUpgradeInfo upgradeInfo;

    UpgradeName name() const { return upgradeInfo.upgradeName; }
    int level() const { return upgradeInfo.upgradeLevel; }
    std::string ToString() const;                      // for the log
};
