#pragma once
// What the rest of the game may ask about the store.

struct VIPService
{
    static int GetCurrentCashWinBonus(int totalValue) { return 0; }   // coins on top of a win of so many
};
