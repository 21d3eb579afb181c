#pragma once
// Rivals fit the stage and the player's car by one number, the rating.
#include "data/records/RivalRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"

struct RatingUtility
{
    static bool IsRatingIgnoredForRaceType(RaceType raceType);
    static int GetStageValidRequiredRating(const StageMetaVask* stage, RaceType raceType);     // -1 without a stage
    static int CalcRatingDelta(const StageMetaVask& stage, int carId, RaceType raceType);      // by how much the car is better than asked for
    static float GetRivalsCopyRatioForRatingDelta(int ratingDelta);                            // share of the player's power
    static AnimationCurve GetTunedRubberTargetCurve(const RivalsBehaviourModelMeta& model, int ratingDelta);

    // Spare
    static int GetCarRating(int carId);                // -1 unless it stands in the player's garage
    static int GetBestCarRating();                     // -1 for an empty garage
};

class RivalCarsSpawnFilter
{
public:
    explicit RivalCarsSpawnFilter(const StageMetaVask& stage) : m_stage(stage) {}

    std::vector<int> GetFilteredIds(bool allowCarBodyTypeRestrictions) const;  // of cars that rivals may drive, in the table's order

    // Spare: of all cars, those that fit the stage's rating
    std::vector<const RivalCarMetaVask*> ChooseAnyRivalsBasedOnRating() const;

private:
    bool FitsRating(const RivalCarMetaVask& car) const;

    const StageMetaVask& m_stage;
};

// Some kinds of stages choose how rivals behave: one after the other in a knockout, by chance elsewhere.
void ForceBehaviourModels(StageMetaVask& stage);

// For whoever tunes the rivals: logs how much weaker they get when the player's car is better than asked for.
struct RatingTestComponent
{
    int maxDelta = 20, minDelta = -20;

    void CheckRiavalRange() const;
    static void CheckRivalDelta(int delta);

    // Spare
    int delta = 20;
    void CheckRiavalOne() const { CheckRivalDelta(delta); }
};
