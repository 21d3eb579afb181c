#pragma once
#include "track/seasons/Recipes.h"

class Material;
class Mesh;
class SceneObject;

struct Model
{
    const ModelRecipe* recipe = nullptr;
    std::shared_ptr<const Mesh> body;
    std::shared_ptr<const Mesh> farBody;       // null: there is only one
    std::shared_ptr<const Mesh> rotor;         // what spins, around its own middle; null: nothing does
    std::vector<std::shared_ptr<const Material>> materials;    // its paint, then its signs
    std::vector<Vector3> feet;                 // the corners of what it stands on; none: a post, or it flies
    Vector3 hub;                               // where the rotor is
    float spin = 0, swing = 0;
};

using Models = std::map<std::string, Model, std::less<>>;

// Flat-shaded solids, darker towards the ground. The models point to their recipes. Throws when a sign is missing.
Models MakeModels(const ModelRecipes& recipes, float roadEdge = drawnForEdge);

void ShowModel(const Model& model, SceneObject& thing);
