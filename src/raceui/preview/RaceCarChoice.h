#pragma once
// Which cars a race allows, and which of them the player would start in.
#include <vector>

class StageMetaWrapper;
struct PlayerCarMetaVask;

struct RaceCarChoice
{
    std::vector<const PlayerCarMetaVask*> allowedCars; // also those that he has not
    int carId = -1;                                    // -1: he has none of them
    bool isFixed = false;                              // the race brings its own
};

// The car of his last race, if it may start; else the first allowed one that he has, which then becomes his race car.
RaceCarChoice ChooseRaceCar(const StageMetaWrapper& race, int campaignId);
