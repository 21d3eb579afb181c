/*
 * Checks the texts made from upgrade names, levels and states, and that parts which are lent keep
 * their best level, all without starting the game.
 */
#include "economy/spare/CarTemporaryUpgradeInfo.h"
#include "economy/spare/ClearedUpgrade.h"
#include "economy/upgrades/CarUpgrades.h"
#include "economy/upgrades/UpgradeUtils.h"
#include <doctest/doctest.h>

TEST_CASE("parts in texts")
{
    CHECK(UpgradeUtils::GetNameFormat(UpgradeName::Ecu) == "#upgrade_ecu_{0}_name");
    CHECK(UpgradeUtils::GetDescriptionFormat(UpgradeName::None).empty());
    CarUpgrades upgrades;
    upgrades.Init(36);
    upgrades.AddUpgrade({CarUpgradeState::Installed, 36, UpgradeName::Turbo, 5});
    CHECK(upgrades.ToString() == "CarUpgrades for car 36: \nTurbo - [UpgradeInfo: Turbo:5 - Installed, carId=36]");

    CHECK(ClearedUpgrade{36, upgrades.GetCurrentUpgrade(UpgradeName::Turbo)}.ToString() ==
          ">> UpgradeMetaVask for car[36]: upgrade name 'Turbo', upgrade level '5' is installed!");

    // The lower level comes second and must not replace the higher: 3, then 2, leaves 3.
    CarTemporaryUpgradeInfo lent;
    lent.AddUpgrade(UpgradeName::Turbo, 3);
    lent.AddUpgrade(UpgradeName::Turbo, 2);
    CHECK(lent.isntalledUpgradesInfo() == std::vector<std::string>{"Turbo: 3"});
}
