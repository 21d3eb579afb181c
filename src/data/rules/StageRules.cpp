/*
 * Works out road length, required rating, difficulty band and finish rank from stage records and
 * the database tables. The functions keep no state of their own, so a change to a table shows in
 * the next call. Pointers returned by GetDifficulty lead into the table's own records, so callers
 * don't own them.
 */
#include "data/rules/StageRules.h"

std::optional<float> GetTrackLength(const StageMetaVask& stage)
{
    constexpr float runOut = 1250;         // metres behind the finish
    if (!HasFinish(stage))
        return {};
    return float(stage.finishDistance) + runOut;
}

// With a difference of -30, a base of 100, a step of 0.5 and a limit of 10, the change is 15, is
// cut to 10, and the result is 110. The limit must not be negative, since std::clamp needs its
// lower bound at or below its upper one.
float GetModifiedValue(int ratingDelta, float baseValue, float modStepValue, float maxModValueAbs)
{
    const float change = float(std::abs(ratingDelta)) * modStepValue;
    return baseValue + std::clamp(change, -maxModValueAbs, maxModValueAbs);
}

// A stage without a rating of its own takes it from its chain and how far the next chain lies above it.
int GetValidRequiredRating(const StageMetaVask* stage, RaceType raceType)
{
    if (!stage)
        return -1;
    // These races take the stage's rating as it stands, even a negative one; the others never go
    // below 0.
    if (raceType == RaceType::XRace || raceType == RaceType::MonoRace || raceType == RaceType::RandomRace)
        return stage->requiredRating;
    int rating = stage->requiredRating;
    const RaceChainMetaVask* chain = BaseModel::GetById<RaceChainMetaVask>(stage->raceChainId);
    if (rating < 0 && chain)
    {
        rating = chain->requiredRating;
        // A chain at 100 with the next at 152 rises by floor(52 / 5) = 10 a stage, so the stage of
        // order 3 needs 120 and the one of order 1 just 100. The next chain is the one whose id is
        // higher by one; without it, the chain's own rating holds.
        if (const RaceChainMetaVask* next = BaseModel::GetById<RaceChainMetaVask>(stage->raceChainId + 1))
            rating += int(std::floor(float(next->requiredRating - chain->requiredRating) / 5)) * (stage->order - 1);
    }
    return std::max(0, rating);
}

// Outside all bands the outermost ones go on; a gap between bands belongs to the lowest.
const StageDifficultyMeta* GetDifficulty(int carRating, int stageRating)
{
    const std::vector<StageDifficultyMeta>& bands = BaseModel::QueryAll<StageDifficultyMeta>();
    if (bands.empty())
        return nullptr;
    const int delta = carRating - stageRating;
    // Both ends of a band belong to it, and where bands overlap the first in the table wins.
    for (const StageDifficultyMeta& band : bands)
        if (band.ratingDeltaMin <= delta && delta <= band.ratingDeltaMax)
            return &band;
    const auto lowest = std::ranges::min_element(bands, {}, &StageDifficultyMeta::ratingDeltaMax);
    const auto highest = std::ranges::max_element(bands, {}, &StageDifficultyMeta::ratingDeltaMin);
    // With bands -100 to -10 and 0 to 50, a delta of 60 gets the upper band, while -200 and the
    // gap at -5 get the lower.
    return delta < highest->ratingDeltaMax ? &*lowest : &*highest;
}

const StageDifficultyMeta* GetDifficulty(int carRating, int stageRating, int difficultyId)
{
    // An id of 0 or less, or one without a record, leaves the choice to the ratings.
    const StageDifficultyMeta* fixed = difficultyId > 0 ? BaseModel::GetById<StageDifficultyMeta>(difficultyId) : nullptr;
    return fixed ? fixed : GetDifficulty(carRating, stageRating);
}

int GetFinishRankForTime(const StageMetaVask& stage, float finishTime)
{
    // Finishing exactly on the limit still wins.
    return finishTime <= float(stage.raceTimeSetup.GetTime()) ? 1 : -1;
}

// A score equal to a threshold earns its medal. With 100, 200 and 300, 99 fails, 100 gives 3, 200
// gives 2 and 300 gives 1. The checks climb from bronze, so the thresholds must rise in that
// order.
int GetFinishRankForDriftPoints(const StageMetaVask& stage, float driftPoints)
{
    const DriftRaceScoresSetup& scores = stage.driftScoreSetup;
    if (driftPoints < float(scores.bronzeScore))
        return -1;
    if (driftPoints < float(scores.silverScore))
        return 3;
    return driftPoints < float(scores.goldScore) ? 2 : 1;
}
