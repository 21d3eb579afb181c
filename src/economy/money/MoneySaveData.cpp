/*
 * Stores the main wallet's coins and gold in the profile, saving on each change.
 */
#include "economy/money/MoneySaveData.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"

DESCRIBE(MoneySaveData, STORED_AS("SaveData.MoneySaveData"), BASE(SaveDataBase), FIELD(money), FIELD(gold));

// Reads the tuning, so that must be loaded before a record is created.
MoneySaveData::MoneySaveData()
    : money(GlobalParams::instance().general.startingCreditsNumber), gold(GlobalParams::instance().general.startingGoldNumber)
{
}

void MoneySaveData::OnLoad(SaveDataManager&)
{
    money = ClampAmount(money);
    gold = ClampAmount(gold);
}

void MoneySaveData::SetSoft(int value)
{
    // Stored as given; IGameMoney has already ruled out negative totals.
    money = value;
    Save();
}

void MoneySaveData::SetHard(int value)
{
    gold = value;
    Save();
}
