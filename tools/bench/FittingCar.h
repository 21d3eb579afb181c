#pragma once
// What a player drives by the time he comes to a stage of the story.
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "economy/upgrades/CarUpgrades.h"
#include <map>

struct CarWithParts
{
    int id = 36;
    std::map<UpgradeName, int> parts;
    int rating = 0;
};

// The best car that the story has given him by then, with the cheapest parts that bring it to the stage's rating.
inline CarWithParts FindFittingCar(const StageMetaVask& stage)
{
    constexpr int story[] = {36, 37, 3, 4, 5, 9, 10, 11, 12};
    CarWithParts car;
    for (const int id : story)
        if (const int rating = BaseModel::GetById<PlayerCarMetaVask>(id)->baseRating; id == story[0] || rating <= stage.requiredRating)
            car = {.id = id, .rating = rating};
    for (int level = 1; level <= 5; ++level)
        for (const UpgradeMetaVask& part : BaseModel::QueryAll<UpgradeMetaVask>())
            if (part.upgradeLevel == level && car.rating < stage.requiredRating)
            {
                car.parts[part.upgradeName] = level;
                car.rating += part.rating;
            }
    return car;
}
