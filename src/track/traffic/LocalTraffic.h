#pragma once
// Cars that only drive in some places: content/Settings/LocalTraffic.json.
#include "track/traffic/TrafficData.h"
#include <map>
#include <memory>
#include <string>
#include <string_view>

struct LocalTraffic
{
    std::string place;                         // how the names of its levels begin
    std::vector<TrafficData::CarData> smallCars, fastCars, lightTrucks, heavyTrucks;   // besides those that drive everywhere
    std::map<std::string, std::string> repainted;      // a prefab that drives everywhere, and the one in its place here
};

struct LocalTrafficList
{
    std::vector<LocalTraffic> places;
};

// All that drives on a level, "Levels/AustraliaCoast". Null without content/Settings/TrafficData.json.
std::shared_ptr<const TrafficData> LoadTraffic(std::string_view levelResourcePath);
