#pragma once
// What differs from one VIP level to the next, besides the figures of their table.
#include "data/records/EconomyRecords.h"
#include "store/Store.h"

template<class T>
T SelectByVIPLevel(const VIPLevelsMetaVask* level, T bronze, T silver, T gold)         // an empty T without a level
{
    const int id = level ? level->id() : 0;
    return id == 1 ? bronze : id == 2 ? silver : id == 3 ? gold : T();
}

// Spare
template<class T>
T SelectByCurrentVIPLevel(T bronze, T silver, T gold)
{
    return SelectByVIPLevel(VIPService::GetCurrentVIPLevelFromDB(), bronze, silver, gold);
}

constexpr float GetFuelTimeDurationFactor(const VIPLevelsMetaVask*) { return 1; }      // no level fills the tank faster
