#pragma once
// Kinds of game data that no table holds at present.
#include "data/records/StageRecords.h"

enum class RewardType : int { None, OneStar, TwoStars, ThreeStars };

struct CountryPointStagesData                          // the stages that are shown at one point of the map
{
    CountryPointType country = CountryPointType::None;
    std::vector<std::string> stagesNames;
};

struct LocalNotificationMetaVask : DbItem {};
