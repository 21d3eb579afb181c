#pragma once
// Commands that change the player's things without the waiting. What the wallet cannot pay is given all the same.
#include <string>

enum class UpgradeName : int;

struct BuyAndDeliverCarCheatCommand
{
    static void Execute(int carId, bool forFree);
    static void TrySetCarAsCurrent(int carId);

    // Spare: spare/Cheats.cpp
    static void WithdrawCarCost(int carId);
};

struct InstallUpgradeCheatCommand
{
    static void Execute(int carId, UpgradeName upgradeType, int level, bool forFree);      // throws for a level that the kind has not
};
