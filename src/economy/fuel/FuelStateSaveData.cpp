#include "economy/fuel/FuelStateSaveData.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"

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

void FuelStateSaveData::OnLoad(SaveDataManager&)
{
    currentFuel = ClampAmount(currentFuel);
    paidForRace = ClampAmount(paidForRace);
    maxFuel = std::max(maxFuel, savedStandard);
}
