/*
 * Fits a stage's traffic and time to the car that enters it. Both functions look up the mods for
 * the stage's type, and a rating delta of stage and car then picks the step by which values shift.
 * That delta and the drift score go by the race type in RaceContextData, so it has to be set
 * before.
 */
#include "race/StageModifiers.h"
#include "data/rules/StageRules.h"
#include "data/tuning/GlobalParams.h"
#include "economy/boosters/BoostersManager.h"
#include "race/DifficultyCompensator.h"
#include "race/Race.h"
#include "race/RivalSelection.h"

static const SoloStagesDifficultyModsMeta* FindDifficultyMods(StageType type)
{
    return BaseModel::Get<SoloStagesDifficultyModsMeta>([type](const auto& mods) { return mods.stageType == type; });
}

int DriftRaceScoresSetup::GetMaxScore() const
{
    return GetScoreByRank(GlobalParams::instance().general.raceMaxSuccessPosition(RaceContextData::lastRaceType));
}

// Some always stays: who must touch nobody needs somebody there.
std::vector<TrafficGenSector> GetModifiedTrafficSectors(const StageMetaVask& stage, int carId)
{
    constexpr float least = 0.5f;                      // of what the stage asks for
    std::vector<TrafficGenSector> sectors = stage.trafficSectors;
    const SoloStagesDifficultyModsMeta* mods = FindDifficultyMods(stage.stageType);
    if (!mods)
        return sectors;
    const int ratingDelta = RatingUtility::CalcRatingDelta(stage, carId, RaceContextData::lastRaceType);
    const float step = mods->ChooseTrafficModStep(ratingDelta);
    const float most = GlobalParams::instance().rating.maxTrafficDensityMod;
    // Each side of the road has its own floor: a density of 0.4 never falls below 0.2.
    for (TrafficGenSector& sector : sectors)
        for (TrafficGenParams* side : {&sector.forwardSide, &sector.oppositeSide})
            side->trafficDensity = std::max(side->trafficDensity * least, GetModifiedValue(ratingDelta, side->trafficDensity, step, most));
    return sectors;
}

int GetStageExtraTime(const StageMetaVask& stage, int carId, RaceType raceType, float least)
{
    float seconds = 0;
    // Without mods for this type the sum starts at 0, and luck and booster still count.
    if (const SoloStagesDifficultyModsMeta* mods = FindDifficultyMods(stage.stageType))
    {
        const int ratingDelta = RatingUtility::CalcRatingDelta(stage, carId, RaceContextData::lastRaceType);
        seconds = GetModifiedValue(ratingDelta, 0, mods->ChooseTimeModStep(ratingDelta), GlobalParams::instance().rating.maxTimeMod);
    }
    const float byLuck = DifficultyCompensatorProxy::CompensateRaceTime(raceType, stage);
    // Only losses meet the limit: with least -5, -4 and luck of -3 give -5, not -7, while luck of
    // +3 gives -1.
    seconds = std::max(seconds + std::min(byLuck, 0.f), least) + std::max(byLuck, 0.f);
    if (const BoosterMetaVask* booster = BoostersManager::GetActiveBoosterIfAny(BoosterType::MoreTime))
        seconds += booster->value;
    // Rounds down below zero too: -2.5 becomes -3, where the cast alone would give -2.
    return int(std::floor(seconds));       // once, over the whole sum
}
