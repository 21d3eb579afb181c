#pragma once
// What the benchmarks of stages share: which they race on, and in what.
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "data/records/TimedEventRecords.h"
#include "economy/upgrades/CarUpgrades.h"
#include <algorithm>
#include <map>
#include <span>
#include <string>

struct CarWithParts
{
    int id = 36;
    std::map<UpgradeName, int> parts;
    int rating = 0;
};

// The event's car, or the best that the story has given him by then, with the cheapest parts that bring it to the stage's rating.
inline CarWithParts FindFittingCar(const StageMetaVask& stage)
{
    constexpr int story[] = {36, 37, 3, 4, 5, 9, 10, 11, 12};
    const auto baseRating = [](int id) { return BaseModel::GetById<PlayerCarMetaVask>(id)->baseRating; };
    std::vector<UpgradeName> kinds(std::begin(availableUpgradeNames), std::end(availableUpgradeNames));
    CarWithParts car;
    for (const int id : story)
        if (id == story[0] || baseRating(id) <= stage.requiredRating)
            car = {.id = id, .rating = baseRating(id)};
    for (const TimedEventMetaVask& event : BaseModel::QueryAll<TimedEventMetaVask>())
        if (event.eventData.campaignId == stage.raceChainId)
        {
            car = {.id = event.eventData.car->id, .rating = baseRating(event.eventData.car->id)};
            kinds = event.eventData.car->GetCurrentlyAvailableUpgrades();
        }
    for (int level = 1; level <= 5; ++level)
        for (const UpgradeMetaVask& part : BaseModel::QueryAll<UpgradeMetaVask>())
            if (part.upgradeLevel == level && car.rating < stage.requiredRating && std::ranges::count(kinds, part.upgradeName))
            {
                car.parts[part.upgradeName] = level;
                car.rating += part.rating;
            }
    return car;
}

// By their ids or that of their chain; "story" stands for all of its stages. Copies, since each race reads the tables anew.
inline std::vector<StageMetaVask> FindStages(std::span<char* const> wishes)
{
    const auto isWished = [&](std::string_view word) { return std::ranges::find(wishes, word) != wishes.end(); };
    std::vector<StageMetaVask> stages;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        if (isWished(std::to_string(stage.id())) || isWished(std::to_string(stage.raceChainId)) ||
            (isWished("story") && stage.raceChainId >= 5000 && stage.raceChainId < 6000))
            stages.push_back(stage);
    return stages;
}
