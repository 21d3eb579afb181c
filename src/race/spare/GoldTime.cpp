/*
 * Adds the stage's extra time for this car and race type to its gold time.
 */
#include "race/spare/GoldTime.h"
#include "race/StageModifiers.h"

int GetGoldTimeWithExtra(const StageMetaVask& stage, int carId, RaceType raceType)
{
    return stage.raceTimeSetup.goldTime + GetStageExtraTime(stage, carId, raceType);
}
