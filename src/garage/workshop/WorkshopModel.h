#pragma once
// The workshop as it is seen, made from content/Prefabs/Workshop.json. Its light is worked out once and kept in the colours of
// its corners, so a wall is only as finely lit as it has panels. Metres, degrees; the turntable's middle is the origin.
#include "track/seasons/Recipes.h"

class SceneObject;

struct WorkshopLamp
{
    Vector3 at;                                // on its thing
    Color color;                               // may be above 1
    float reach = 6;
    bool shinesDown = false;                   // else to all sides
    float halo = 0;                            // radius of the glow around it
};

enum class WorkshopPart : int
{
    Furniture,                                 // darkens the shell around it
    Shell,                                     // walls and roof
    Outside,                                   // in the evening sun
};

struct WorkshopThing
{
    std::string model;                         // its front looks along minus z; none: only a lamp
    float side = 0;                            // `at` and `turn` are as seen by who looks this way: 0 to the gate, 90 to its right
    Vector3 at;
    float turn = 0, size = 1;
    WorkshopPart part = WorkshopPart::Furniture;
    bool isMirrored = true;                    // in the floor
    std::optional<WorkshopLamp> lamp;
};

struct WorkshopRing                            // a circle around the origin; each is joined to the one before
{
    float radius = 0, height = 0;
    Color color;                               // of the floor: an alpha below 1 mirrors
};

struct WorkshopRecipe : ModelRecipes
{
    float wallsAt = 9;                         // from the middle; the floor ends there
    float floorHeight = 0;                     // things stand on it; the turntable is at 0
    Color ambient;
    Vector3 sunAt;
    Color sunGlow, haze;
    std::vector<std::string> neonSigns;
    std::vector<WorkshopRing> floor, sky;
    std::vector<WorkshopThing> things;
};

void AddWorkshopModel(const WorkshopRecipe& recipe, SceneObject& room);
