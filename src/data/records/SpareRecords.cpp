/*
 * Lists names and fields for the spare record types.
 */
#include "data/records/SpareRecords.h"

DESCRIBE_ENUM(RewardType, None, OneStar, TwoStars, ThreeStars);
DESCRIBE(CountryPointStagesData, FIELD(country), FIELD(stagesNames));
DESCRIBE(LocalNotificationMetaVask, BASE(DbItem));
