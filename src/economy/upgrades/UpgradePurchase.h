#pragma once
// Buying a car's next part of a kind, in the current game space. The button, its explanation and the purchase ask the same rule.

enum class UpgradeName : int;

enum class UpgradeRefusal
{
    None,
    CarNotOwned,
    NoSuchPart,                        // the best one is installed, or the kind has no parts
    AlreadyUnderWay,
    NoFreeMechanic,
    NotEnoughCoins,
};

UpgradeRefusal CheckBuyUpgrade(int carId, UpgradeName kind);
UpgradeRefusal BuyUpgrade(int carId, UpgradeName kind);        // None: paid for and under way; else nothing has changed
