/*
 * Describes how rivals behave, which cars they drive and how difficulty is adjusted, for reading
 * from the game's tables. The records based on DbItem are tables of their own; the others are
 * parts of records.
 */
#include "data/RivalRecords.h"

DESCRIBE_ENUM(RubberBandingType, CurveBased, TableBased, None);

DESCRIBE(RubberBandingTableData, FIELD(fromPercent), FIELD(fromSeconds), FIELD(maxThrottle), FIELD(nitroFillrate),
         FIELD(useNitro));
DESCRIBE(RivalsBehaviourModelMeta, BASE(DbItem), FIELD(name), FIELD(rubberBanding), FIELD(targetCurve),
         FIELD(nitroAbsDistance), FIELD(table));
DESCRIBE(ForceRivalsBehaviourModelMeta, BASE(DbItem), FIELD(name), FIELD(stageType), FIELD(rivals));
// The reference check finds `carIds` by the names RivalData and carIds.
DESCRIBE(RivalData, FIELD(modelMeta), FIELD(carIds), FIELD(carColors));
DESCRIBE(RivalsDifficultyMultiplierMeta, BASE(DbItem), FIELD(name), FIELD(ratingDeltaMin), FIELD(ratingDeltaMax),
         FIELD(multiplierPerPoint));
DESCRIBE(FloatValueChangeConstraints, FIELD(addValueStep), FIELD(subValueStep), FIELD(minValue), FIELD(maxValue));
DESCRIBE(CompensatorCoeffMetaVask, BASE(DbItem), FIELD(name), FIELD(stageType), FIELD(modifier), FIELD(constraints));
