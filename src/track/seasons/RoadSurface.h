#pragma once
#include "track/seasons/Recipes.h"

class Material;
class Mesh;

// The road is a plain band: its markings and its wear are a picture, one for all pieces of a season.
std::shared_ptr<const Material> MakeRoadPaint(const SeasonRecipe& season);
std::shared_ptr<Mesh> MakeRoad(const RoadRecipe& road);
std::shared_ptr<Mesh> MakeFarRoad(const RoadRecipe& road);
std::shared_ptr<Mesh> MakeFeltRoad(const RoadRecipe& road);    // what wheels roll on
std::shared_ptr<Mesh> MakeFeltMiddle(const RoadRecipe& road);  // the strip between the directions, where it is not paved

// `side` is 1 for the right edge of the road, -1 for the left one.
void AddRail(Mesh& mesh, const RoadRecipe& road, RailKind kind, float side);
void AddFarRail(Mesh& mesh, const RoadRecipe& road, RailKind kind, float side);
std::shared_ptr<Mesh> MakeFeltRail(const RoadRecipe& road, RailKind kind, float side);
float RailPlace(RailKind kind);                // metres from the road's edge
