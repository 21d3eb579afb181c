#pragma once
// What drives on some roads only, and how dense: content/Settings/LocalTraffic.json.
#include "track/traffic/TrafficData.h"
#include <map>
#include <memory>
#include <string>
#include <string_view>

struct LocalTraffic
{
    std::string place;                         // how the names of its levels begin: a country's or a single road's
    float density = 1;                         // against what a stage asks for
    std::map<std::string, float> chances;      // of prefabs, in place of those that they have elsewhere; 0: not here
    std::vector<TrafficData::CarData> smallCars, fastCars, lightTrucks, heavyTrucks;   // besides those that drive everywhere
    std::map<std::string, std::string> repainted;      // a prefab that drives everywhere, and the one in its place here
};

struct LocalTrafficList
{
    std::vector<LocalTraffic> places;          // each takes what those before it left
};

// All that drives on a level, "Levels/AustraliaCoast". Null without content/Settings/TrafficData.json.
std::shared_ptr<const TrafficData> LoadTraffic(std::string_view levelResourcePath);
float GetTrafficDensity(std::string_view levelResourcePath);   // against what a stage asks for
