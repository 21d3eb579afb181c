#pragma once
#include "track/seasons/Recipes.h"

class Mesh;

// Flat-shaded solids, darker towards the ground.
std::shared_ptr<Mesh> MakeModel(const ModelRecipe& recipe);
