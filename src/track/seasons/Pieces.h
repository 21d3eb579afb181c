#pragma once
#include "engine/Object.h"
#include "track/seasons/Recipes.h"

class Mesh;
using ModelMeshes = std::map<std::string, std::shared_ptr<const Mesh>, std::less<>>;

// A template of a straight piece of road, 100 m long.
Template MakePiece(const SeasonRecipe& season, const PieceRecipe& recipe, const ModelMeshes& models);
