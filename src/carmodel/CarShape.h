#pragma once
// The look of a car, drawn as its side view and its outline from above. content/Cars/<name>.json holds one; edit it and run
// pictures_cars to see it. Metres. z = 0 lies midway between the axles, y = 0 is the ground.
#include "engine/Math.h"
#include "engine/render/Mesh.h"
#include <vector>

// What else belongs to the body: a box (spoiler, cargo, light bar), or with `on` a flat thing that follows the curves of its
// nose or tail (lamps, grille, plate). One that is off the middle is there twice, left and right.
struct CarExtra
{
    std::string on;                            // "nose", "tail" or nothing
    std::string part = "trim";                 // paint, glass, trim or stopLight
    Vector3 at, size{0.1f, 0.1f, 0.1f};        // of flat things only x and y count
    Vector3 turn;                              // degrees
    Color color{0.06f, 0.06f, 0.07f, 1};       // of trim
    float slant = 1;                           // length of its top, as a share of that of its foot
};

struct CarShape
{
    float wheelbase = 2.55f, frontOverhang = 0.82f, rearOverhang = 0.75f;
    float width = 1.78f, clearance = 0.17f;
    float wheelRadius = 0.31f, wheelWidth = 0.21f;
    int spokes = 5;
    float shoulder = 0.74f;                    // height of the widest line along the sides
    float flare = 0.03f;                       // how far the wheel arches stand out
    std::vector<Vector2> top;                  // [z, y] over bonnet, belt and boot, from the tail to the nose
    std::vector<Vector2> plan;                 // [z, share of the width], from the tail to the nose

    // The cabin: where its glass begins and its roof ends, from the tail to the nose
    float rearGlass = -1.5f, roofRear = -0.9f, roofFront = 0.3f, windscreen = 1.05f;
    float roof = 1.45f;                        // height
    float roofWidth = 0.76f, crown = 0.03f;    // share of the width; how much higher its middle is
    std::vector<Vector2> sideGlass;            // [from z, to z] of each side window
    std::vector<CarExtra> extras;

    float Front() const { return wheelbase / 2 + frontOverhang; }
    float Rear() const { return -wheelbase / 2 - rearOverhang; }
};

// Sub-meshes of the body: the materials that they want.
enum CarPart
{
    PaintPart,
    GlassPart,
    TrimPart,
    StopLightPart,
    CarPartCount,
};

enum class CarDetail
{
    Near,      // under 2,000 triangles with its wheels
    Far,       // about 300, wheels included
};

std::shared_ptr<Mesh> BuildCarBody(const CarShape& shape, CarDetail detail);
std::shared_ptr<Mesh> BuildWheel(const CarShape& shape, CarDetail detail);   // its outside looks to the right
std::shared_ptr<const CarShape> LoadCarShape(std::string_view name);         // null when there is none, or it is damaged
