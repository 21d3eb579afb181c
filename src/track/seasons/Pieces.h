#pragma once
#include "engine/Object.h"
#include "track/seasons/Models.h"

struct SeasonParts                             // what all pieces of a season share
{
    std::shared_ptr<const ModelRecipes> recipes;               // the models point there
    Models models;
    std::shared_ptr<const Material> asphalt;
};
SeasonParts MakeSeasonParts(const SeasonRecipe& season);

// A template of a straight piece of road, 100 m long.
Template MakePiece(const SeasonRecipe& season, const PieceRecipe& recipe, const SeasonParts& parts);
