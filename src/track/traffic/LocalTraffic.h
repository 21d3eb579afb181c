#pragma once
// Cars that only drive in some places, besides those that drive everywhere: content/Settings/LocalTraffic.json.
#include "track/traffic/TrafficData.h"
#include <memory>
#include <string>
#include <string_view>

struct LocalTraffic
{
    std::string place;                         // how the names of its levels begin
    std::vector<TrafficData::CarData> smallCars, fastCars, lightTrucks, heavyTrucks;
};

struct LocalTrafficList
{
    std::vector<LocalTraffic> places;
};

// All that drives on a level, "Levels/AustraliaCoast". Null without content/Settings/TrafficData.json.
std::shared_ptr<const TrafficData> LoadTraffic(std::string_view levelResourcePath);
