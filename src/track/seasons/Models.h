#pragma once
#include "track/seasons/Recipes.h"

class Mesh;

struct Model
{
    const ModelRecipe* recipe = nullptr;
    std::shared_ptr<const Mesh> body;
    std::shared_ptr<const Mesh> rotor;         // what spins, around its own middle; null: nothing does
    Vector3 hub;                               // where that is
    float spin = 0;
};

// Flat-shaded solids, darker towards the ground.
Model MakeModel(const ModelRecipe& recipe);
