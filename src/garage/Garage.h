#pragma once
// What the rest of the game may ask about the garage.
#include "race/DynamicModel.h"
#include "race/Race.h"

class CarSelection : public DynamicModel
{
public:
    static int GetRaceSelectedCarId() { return RaceContextData::raceCarId; }
};
