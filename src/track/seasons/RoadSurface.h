#pragma once
#include "track/seasons/Recipes.h"

class Mesh;
class RandomSequence;

// Asphalt and markings are bands side by side, each in its own colour: nothing lies on anything, so nothing flickers.
std::shared_ptr<Mesh> MakeRoad(const RoadRecipe& road, RandomSequence& random);
std::shared_ptr<Mesh> MakeFarRoad(const RoadRecipe& road);     // without the markings that nobody sees from there
std::shared_ptr<Mesh> MakeFeltRoad(const RoadRecipe& road);    // what wheels roll on

// `side` is 1 for the right edge of the road, -1 for the left one.
std::shared_ptr<Mesh> MakeRail(const RoadRecipe& road, RailKind kind, float side);
std::shared_ptr<Mesh> MakeFeltRail(const RoadRecipe& road, RailKind kind, float side);
float RailPlace(const RoadRecipe& road, RailKind kind);        // metres from the middle
