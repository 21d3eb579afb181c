#pragma once
// Rivals fit the stage and the player's car by one number, the rating.
#include "data/GlobalParams.h"
#include "data/RivalRecords.h"
#include "data/StageRecords.h"

struct RatingUtility
{
    static bool IsRatingIgnoredForRaceType(RaceType raceType);
    static int CalcRatingDelta(const StageMetaVask& stage, int carId, RaceType raceType);      // by how much the car is better than asked for
    static float GetRivalsCopyRatioForRatingDelta(int ratingDelta);                            // share of the player's power
    static AnimationCurve GetTunedRubberTargetCurve(const RivalsBehaviourModelMeta& model, int ratingDelta);
};

class RivalCarsSpawnFilter
{
public:
    explicit RivalCarsSpawnFilter(const StageMetaVask& stage) : m_stage(stage) {}

    std::vector<int> GetFilteredIds(bool allowCarBodyTypeRestrictions) const;  // of cars that rivals may drive, in the table's order

private:
    bool FitsRating(const RivalCarMetaVask& car) const;

    const StageMetaVask& m_stage;
};

// Some kinds of stages choose how rivals behave: one after the other in a knockout, by chance elsewhere.
void ForceBehaviourModels(StageMetaVask& stage);
