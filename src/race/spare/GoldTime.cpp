#include "race/spare/GoldTime.h"
#include "data/rules/StageRules.h"
#include "race/StageModifiers.h"

int GetGoldTimeWithExtra(const StageMetaVask& stage, int carId, RaceType raceType)
{
    return GetGoldTime(stage) + GetStageExtraTime(stage, carId, raceType);
}
