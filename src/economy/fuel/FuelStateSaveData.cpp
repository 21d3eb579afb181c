#include "economy/fuel/FuelStateSaveData.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"
#include "persistence/SaveDataManager.h"
#include "services/StatisticsSaveData.h"

DESCRIBE(FuelStateSaveData, STORED_AS("SaveData.FuelStateSaveData"), BASE(SaveDataBase), FIELD(currentFuel), FIELD(maxFuel),
         FIELD(paidForRace));

int FuelStateSaveData::GetDefaultMaxFuel()
{
    return GlobalParams::instance().fuelParams.initialFuelMaxSize;
}

int FuelStateSaveData::GetMaxFuel() const
{
    return AddAmounts(GetDefaultMaxFuel(), maxFuel - savedStandard);
}

void FuelStateSaveData::AddFuel(int amount, bool clampMax)
{
    const int fuel = AddAmounts(currentFuel, amount);
    SetFuel(clampMax ? std::min(fuel, std::max(GetMaxFuel(), currentFuel)) : fuel);
}

void FuelStateSaveData::UpgradeFuelMax(int amount)
{
    maxFuel = AddAmounts(maxFuel, amount);
    SetFuel(currentFuel);
}

void FuelStateSaveData::SetFuel(int fuel)
{
    const int most = std::max(GlobalParams::instance().fuelParams.maxAllowedCurFuel, currentFuel);      // what he has is his
    currentFuel = ClampAmount(std::min(fuel, most));
    Save();
}

// In version 1 the larger tank of a server stayed with whoever had visited it.
void FuelStateSaveData::OnLoad(SaveDataManager& profile)
{
    currentFuel = ClampAmount(currentFuel);
    paidForRace = ClampAmount(paidForRace);
    maxFuel = std::max(maxFuel, savedStandard);        // it was less for who had begun on a server with a small tank
    if (version > 1)
        return;
    const auto& purchases = profile.Get<StatisticsSaveData>().purchasesSuccessful;
    int64_t bought = savedStandard;
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
        if (item.fuelBonusType == FuelBonusType::UpgradeMax && purchases.contains(item.storeItemId))
            bought += int64_t(purchases.at(item.storeItemId)) * item.fuelBonus;
    maxFuel = std::min(maxFuel, ClampAmount(bought));
    version = 2;
    Save();
}
