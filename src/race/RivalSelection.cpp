/*
 * Decides which cars rivals may drive and how they behave, measured by the difference between a
 * car's rating and the one the stage asks for. RatingUtility turns that difference into a share of
 * power and a shifted behaviour curve. RivalCarsSpawnFilter searches the car table with ever
 * looser conditions until something fits. ForceBehaviourModels writes models into the stage's
 * rivals, and RatingTestComponent logs the weakness for a range of differences.
 */
#include "race/RivalSelection.h"
#include "data/rules/StageKinds.h"
#include "data/rules/StageRules.h"
#include "economy/Economy.h"
#include "engine/Log.h"
#include "foundation/MathHelpers.h"
#include "foundation/Shuffle.h"
#include "race/CurrentLevelData.h"
#include "race/Race.h"

bool RatingUtility::IsRatingIgnoredForRaceType(RaceType raceType)
{
    return raceType == RaceType::RandomRace || raceType == RaceType::XRace || raceType == RaceType::FreeRace || raceType == RaceType::FreeRide;
}

int RatingUtility::GetStageValidRequiredRating(const StageMetaVask* stage, RaceType raceType)
{
    return GetValidRequiredRating(stage, raceType);
}

int RatingUtility::CalcRatingDelta(const StageMetaVask& stage, int carId, RaceType raceType)
{
    // RandomRace is on the ignored list but still gets a real difference; the other kinds listed
    // get 0. A car rated 520 where 500 is asked gives 20, and a weaker car a negative number.
    if (IsRatingIgnoredForRaceType(raceType) && raceType != RaceType::RandomRace)
        return 0;
    return Economy::GetOveralCarRating(carId) - GetStageValidRequiredRating(&stage, raceType);
}

float RatingUtility::GetRivalsCopyRatioForRatingDelta(int ratingDelta)
{
    // A weakness of 0.2 leaves rivals 0.8 of the player's power.
    return 1 - CalculateRivalsWeaknessModifier(ratingDelta);
}

AnimationCurve RatingUtility::GetTunedRubberTargetCurve(const RivalsBehaviourModelMeta& model, int ratingDelta)
{
    if (ratingDelta == 0)
        return model.targetCurve;
    const GlobalParams::RatingParams& params = GlobalParams::instance().rating;
    const float step = ratingDelta < 0 ? params.rubberTargetCurveModStepUp : params.rubberTargetCurveModStepDn;
    // The sign is turned round: with a step of 0.5, a car 10 below the asked rating shifts the
    // curve by +5, one 10 above by -5, each within the limits. The lower limit must not exceed the
    // upper one.
    const float shift = std::clamp(step * float(-ratingDelta), params.rubberTargetCurveMinMod, params.rubberTargetCurveMaxMod);
    return CurveExtensions::MoveValues(model.targetCurve, shift);
}

bool RivalCarsSpawnFilter::FitsRating(const RivalCarMetaVask& car) const
{
    // The race type comes from RaceContextData and not from the stage, so it must be set before
    // filtering.
    const float rating = float(GetValidRequiredRating(&m_stage, RaceContextData::lastRaceType));
    const float difference = GlobalParams::instance().rating.rivalRatingDifference;
    // The bounds are rounded outwards. A rating of 500 with a difference of 0.25 asks for 375 to
    // 625, and a car fits if its own range overlaps that at all.
    const Range asked(int(std::floor((1 - difference) * rating)), int(std::ceil((1 + difference) * rating)));
    return AreRangesOverlapping(car.GetRatingRange(), asked);
}

std::vector<int> RivalCarsSpawnFilter::GetFilteredIds(bool allowCarBodyTypeRestrictions) const
{
    // A forced car skips every check, its rating included.
    if (m_stage.aiForceCarId != -1)
        return {m_stage.aiForceCarId};
    const auto select = [](auto takes)
    {
        std::vector<int> ids;
        for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
            if (takes(car))
                ids.push_back(car.id());
        return ids;
    };
    const std::vector<CarBodyType>& bodies = m_stage.acceptedRivalCarBodyTypes;
    std::vector<int> ids;
    // First choice is body type and rating together. If that finds none, the body type is dropped,
    // then the rating too, so a strict stage still gets rivals.
    if (allowCarBodyTypeRestrictions && !bodies.empty())
        ids = select([&](const RivalCarMetaVask& car) { return std::ranges::find(bodies, car.carBodyType) != bodies.end() && FitsRating(car); });
    if (ids.empty())
        ids = select([&](const RivalCarMetaVask& car) { return FitsRating(car); });
    if (ids.empty())
        ids = select([](const RivalCarMetaVask&) { return true; });
    // Reached only when the table holds no rival cars at all; callers must cope with an empty
    // list.
    if (ids.empty())
        LogError("Cannot spawn a rival car, because of the candidate list is empty. "
                 "Please, check the car body types restrictions of the stage and a rival-car description.");
    return ids;
}

void ForceBehaviourModels(StageMetaVask& stage)
{
    const auto* forced = BaseModel::Get<ForceRivalsBehaviourModelMeta>([&](const auto& record) { return record.stageType == stage.stageType; });
    if (!forced || forced->rivals.empty())
        return;
    if (!Info(stage.stageType).rivalsDropOutInTurn)
        CurrentLevelData::SeedAttempt();               // each try deals them anew
    // A copy, since models are taken out of it as they are dealt and the record must keep its own.
    std::vector<RivalsBehaviourModelMetaTableRef> models = forced->rivals;
    for (size_t i = 0; i < stage.rivalsData.size(); ++i)
        if (!Info(stage.stageType).rivalsDropOutInTurn)
            stage.rivalsData[i].modelMeta = models.size() > 1 ? PopRandom(models) : models.front();
        else if (i < models.size())
            stage.rivalsData[i].modelMeta = models[i];
}

void RatingTestComponent::CheckRiavalRange() const
{
    // Both ends are included, so the default range of -20 to 20 logs 41 lines.
    for (int each = minDelta; each <= maxDelta; ++each)
        CheckRivalDelta(each);
}

void RatingTestComponent::CheckRivalDelta(int delta)
{
    const float weakness = CalculateRivalsWeaknessModifier(delta);
    // A weakness of 0.15 is logged as 15% with k = 0.85, the same share that
    // GetRivalsCopyRatioForRatingDelta returns.
    LogInfo(fmt::format("[RATING TEST] Delta:{} = {:g}% (k = {:g})", delta, weakness * 100, 1 - weakness));
}
