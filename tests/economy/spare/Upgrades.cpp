#include "economy/spare/CarTemporaryUpgradeInfo.h"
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

    CarTemporaryUpgradeInfo lent;
    lent.AddUpgrade(UpgradeName::Turbo, 3);
    lent.AddUpgrade(UpgradeName::Turbo, 2);
    CHECK(lent.isntalledUpgradesInfo() == std::vector<std::string>{"Turbo: 3"});
}
