/*
 * Lists the fields of the rival records for the data layer and turns a rating difference into a
 * weakness for rivals. The difference is split over the difficulty bands, each band adds its own
 * points, and the sum is scaled from hundredths to a fraction.
 */
#include "data/records/RivalRecords.h"

DESCRIBE_ENUM(RubberBandingType, CurveBased, TableBased, None);

DESCRIBE(RubberBandingTableData, FIELD(fromPercent), FIELD(fromSeconds), FIELD(maxThrottle), FIELD(nitroFillrate),
         FIELD(useNitro));
DESCRIBE(RivalsBehaviourModelMeta, BASE(DbItem), FIELD(name), FIELD(rubberBanding), FIELD(targetCurve), FIELD(skill),
         FIELD(nitroAbsDistance), FIELD(table));
DESCRIBE(ForceRivalsBehaviourModelMeta, BASE(DbItem), FIELD(name), FIELD(stageType), FIELD(rivals));
DESCRIBE(RivalData, FIELD(modelMeta), FIELD(carIds), FIELD(carColors));
DESCRIBE(RivalsDifficultyMultiplierMeta, BASE(DbItem), FIELD(name), FIELD(ratingDeltaMin), FIELD(ratingDeltaMax),
         FIELD(multiplierPerPoint));
DESCRIBE(FloatValueChangeConstraints, FIELD(addValueStep), FIELD(subValueStep), FIELD(minValue), FIELD(maxValue));
DESCRIBE(CompensatorCoeffMetaVask, BASE(DbItem), FIELD(name), FIELD(stageType), FIELD(modifier), FIELD(constraints));

// A difference beyond the band takes the whole band, one inside it the points up to the difference.
float RivalsDifficultyMultiplierMeta::CalcFactorFromRatingMeta(int ratingDelta) const
{
    // Zero counts as positive here, so a band below zero gives nothing for it.
    if ((ratingDelta < 0) != (ratingDeltaMin < 0))
        return 0;
    // Both ends count: in a band of -10 to -1, a difference of -3 covers 3 points and -20 gives
    // 20, cut to 10 below. A band not reached yet comes out negative and is raised to 0.
    const int covered = ratingDelta < 0 ? ratingDeltaMax - ratingDelta + 1 : ratingDelta - ratingDeltaMin + 1;
    return multiplierPerPoint * float(std::max(std::min(covered, ratingDeltaMax - ratingDeltaMin + 1), 0));
}

float CalculateRivalsWeaknessModifier(int ratingDelta)
{
    // A band starting at 0 would count one point even for equal ratings.
    if (ratingDelta == 0)
        return 0;
    float sum = 0;
    // Bands add up like tax brackets: with 1 to 10 at 0.5 and 11 to 20 at 1, a difference of 15
    // gives 5 + 5 = 10, returned as 0.1.
    for (const RivalsDifficultyMultiplierMeta& band : BaseModel::QueryAll<RivalsDifficultyMultiplierMeta>())
        sum += band.CalcFactorFromRatingMeta(ratingDelta);
    return sum / 100;
}

const CompensatorCoeffMetaVask* GetConstraintsFor(StageType stageType)
{
    return BaseModel::Get<CompensatorCoeffMetaVask>([stageType](const auto& coefficient) { return coefficient.stageType == stageType; });
}
