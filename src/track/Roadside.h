#pragma once
// What stands beside the road.
#include "engine/Object.h"

enum class LevelObjectCategoryType : int
{
    NotSet,                                    // stands on every road
    Barrel, WindTurbine, Bridge, Castle, Funicular, Hut, Repository, Pipe, PromZone, Billboard, BigBridge, Stones,
    DesertBridge, Signs, Rocks, Viaduk, Train, Trees, Tutorial, Baloons, Sat, Entertainment,
};

// Marks a thing that is placed on a road piece as a whole, however the piece is bent.
class LevelObjectCategory : public Component
{
public:
    LevelObjectCategoryType category = LevelObjectCategoryType::NotSet;
};
