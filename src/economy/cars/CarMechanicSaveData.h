#pragma once
#include "core/SaveData.h"
#include "data/records/UpgradeRecords.h"

struct CarMechanicSaveData : SaveDataBase
{
    std::vector<CarMechanicData> m_mechanics;          // one for each mechanic of the table, and of other servers' tables

    CarMechanicData* FindMechanic(int id);             // by its linked row: null until the upgrade service has set the links
    void SetPurchased(int id);

    // Spare: spare/Upgrades.cpp
    void Free(int mechanicId);                         // does not save
    void SetMechanics(std::vector<CarMechanicData> mechanics);
};
