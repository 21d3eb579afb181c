#pragma once
// How rivals drive and how hard they are to beat.
#include "data/Database.h"
#include "engine/AnimationCurve.h"
#include "engine/Math.h"
#include "foundation/MathHelpers.h"

enum class StageType : int;

enum class RubberBandingType : int { CurveBased, TableBased, None };

struct RubberBandingTableData
{
    float fromPercent = 0;                 // of the race, from which the row applies
    float fromSeconds = 0;                 // gap from which the row applies
    float maxThrottle = 1;
    float nitroFillrate = 1;
    bool useNitro = true;
};

struct RivalsBehaviourModelMeta : DbItem
{
    std::string name;
    RubberBandingType rubberBanding = RubberBandingType::CurveBased;
    AnimationCurve targetCurve;            // wanted gap over the race's progress
    float skill = 1;                       // in bends, 0 to 1: the weak brake early, cut no bend and accelerate late
    bool nitroAbsDistance = false;         // not read
    std::vector<RubberBandingTableData> table;
};

struct ForceRivalsBehaviourModelMeta : DbItem
{
    std::string name;
    StageType stageType{};
    std::vector<RivalsBehaviourModelMetaTableRef> rivals;

    // Spare: data/spare/Records.cpp
    std::vector<const RivalsBehaviourModelMeta*> GetRivals() const;   // null where a reference finds nothing
};

struct RivalData                           // one place on the starting grid
{
    RivalsBehaviourModelMetaTableRef modelMeta;
    std::vector<int> carIds;               // to pick from; empty: by class and rating
    std::vector<Color> carColors;          // to pick from; empty: from the colours of the traffic

    const RivalsBehaviourModelMeta* GetMeta() const { return modelMeta.Get(); }
};

struct RivalsDifficultyMultiplierMeta : DbItem   // weakens rivals by the difference of the player's and the stage's rating
{
    std::string name;
    int ratingDeltaMin = 0, ratingDeltaMax = 0;  // both included, on one side of zero
    float multiplierPerPoint = 0;                // hundredths for each point inside

    float CalcFactorFromRatingMeta(int ratingDelta) const;

    // Spare
    int AbsMax(int deltaSign) const { return deltaSign < 0 ? -ratingDeltaMin : ratingDeltaMax; }
    int AbsMin(int deltaSign) const { return deltaSign < 0 ? -ratingDeltaMax : ratingDeltaMin; }
    bool Skip(int deltaSign) const { return deltaSign < 0 ? ratingDeltaMin >= 0 : ratingDeltaMax < 1; }
};

// 0 for equal ratings, 0.05 for five hundredths weaker.
float CalculateRivalsWeaknessModifier(int ratingDelta);
inline float CalculateRivalsWeaknessModifier(int carRating, int stageRating) { return CalculateRivalsWeaknessModifier(carRating - stageRating); }

using FloatValueChangeConstraints = ValueChangeConstraints<float>;

struct CompensatorCoeffMetaVask : DbItem   // makes a stage type easier after failures and harder after wins
{
    std::string name;
    StageType stageType{};
    float modifier = 1;
    FloatValueChangeConstraints constraints;
};

const CompensatorCoeffMetaVask* GetConstraintsFor(StageType stageType);   // null for a type that is not adapted
