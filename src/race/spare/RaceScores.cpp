/*
 * Sets the race timer going without a countdown, to count time spent.
 */
#include "race/RaceScores.h"
#include "race/RaceTimer.h"

void RaceScores::StartTimerUnlimited()
{
    DynamicModelManager::Get<RaceTimer>()->StartInifinityTime();
}
