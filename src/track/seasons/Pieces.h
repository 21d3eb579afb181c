#pragma once
#include "engine/Object.h"
#include "track/seasons/Models.h"

using Models = std::map<std::string, Model, std::less<>>;

// A template of a straight piece of road, 100 m long.
Template MakePiece(const SeasonRecipe& season, const PieceRecipe& recipe, const Models& models);
