#pragma once
// What a race pays: the stage's reward, and for a win a share of its coins for every trick.
#include "race/RaceScores.h"

struct DropReward;

// Writes all lines of the result. Whoever keeps the player's money pays them out.
void CountReward(RaceSummary& summary, const RaceScores::Stat& stat, const DropReward& reward);
