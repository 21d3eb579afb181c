#pragma once
// Which cars a race allows, and which of them the player would start in.
#include <vector>

class StageMetaWrapper;
struct PlayerCarMetaVask;

struct RaceCarChoice
{
    std::vector<const PlayerCarMetaVask*> allowedCars; // also those that he has not
    int carId = -1;                                    // -1: he has none of them
    bool isFixed = false;                              // the race is for this one alone
};

// The car that he has chosen last, if it may start; else the best allowed one that he has.
RaceCarChoice ChooseRaceCar(const StageMetaWrapper& race, int campaignId);
