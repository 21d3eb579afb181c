#pragma once
// The look of a car as its designer draws it. content/Cars/<name>.json holds one; edit it and run pictures_cars to see it.
// Metres. z = 0 lies midway between the axles, y = 0 is the ground. Only the right half is drawn, the left is its mirror image.
#include "data/records/VinylLayer.h"
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

enum class BodyPartType : int;

// What a surface is made of. CarSkin.cpp has the colour and the shine of each.
enum class Coat
{
    Paint, Shade, Seam,                        // the car's colour: as it is, in a hollow, in the gap between two panels
    Black, Plastic, Grey, Rubber, Steel, Chrome, White, Yellow, Blue, Leather,
    Glass, ClearGlass, Seat,                   // a window: where it is dark behind, where light comes through, a seat in it
    Jacket, Face, Hair,                        // of who sits there
    Lens, Lamp, Amber, RedLens, StopLamp, RedLamp, BlueLamp,
    Count,
};

// From where something is drawn, and what the two numbers of its points are.
enum class CarView
{
    Side,                                      // z, y
    Top,                                       // z, x
    Nose, Tail,                                // x, y
    LeftSide,                                  // needed only where there is lettering
    WheelSide, Pipe, Speedometer, RevCounter,      // round things, -1 to 1
    Count,
};

// Something drawn onto the body: a lamp, a grille, a stripe. It is an outline, a line, a box or a text.
struct CarMark
{
    CarView on = CarView::Side;
    Coat is = Coat::Black;
    std::vector<Vector2> outline, line;
    Vector4 box;                               // middle and size; of a text only the height counts
    std::string text;
    float round = 0;                           // radius of the corners; an outline grows by it
    float width = 0;                           // of a line; with it an outline or a box is hollow
    float frame = 0;                           // a black edge around it
    float reach = 0.45f, skip = 0;             // how far it reaches into the car from its outermost point, and from where on
    int count = 1;                             // so many in a row
    Vector2 step;
    std::optional<Color> color;                // in place of the coat's
    bool onlyLit = false;                      // a lamp that is not seen until it burns
};

// Something that stands out of the body: a box, or an outline [z, y] that is size.x wide. One off the middle is there twice.
struct CarExtra
{
    Coat is = Coat::Plastic;
    Vector3 at, size{0.1f, 0.1f, 0.1f};
    std::vector<Vector2> outline;              // convex; around `at`
    Vector3 turn;                              // degrees
    bool single = false;                       // not there twice
    bool marked = false;                       // like the body it has marks, and kits keep it; it must not cross the middle
    bool far = false;                          // still seen from afar
};

struct CarEnd
{
    float sweep = 0.08f, corner = 0.2f;        // seen from above: how far its middle stands out, and the radius of its corners
    std::vector<Vector2> profile;              // five times [y, how far it lies back], from below
    float edge = 0.05f;                        // how far the bonnet or the boot lies back
    Vector2 lip;                               // how far a splitter below the nose, or a spoiler on the boot, stands out and up
    Coat lipIs = Coat::Black;
    Vector2 lamp;                              // the middle of its glow
    float plate = 0;                           // height
};

struct CarCabin
{
    float rearGlass = -1.5f, roofRear = -0.9f, roofFront = 0.3f, windscreen = 1.05f;       // z, from the tail to the nose
    float roofWidth = 0.72f, rearWidth = 1;    // shares of the car's width, and of the cabin's at the windscreen
    float arc = 0.04f;                         // how much lower the ends of the roof are
    float sweep = 0.2f;                        // how far the middle of the windscreen stands out
    Vector2 sideGlass;                         // z where it ends: at the belt and at the roof
    Vector2 glassMargin{0.04f, 0.015f};        // above the belt and below the roof
    Vector2 rearWindow{0.14f, 0.95f};          // from and to which share of the height; equal: none
    std::vector<float> pillars;                // z
    bool seats = true;                         // seen through the glass

    float Dashboard() const { return windscreen - sweep - 0.16f; }     // z to which the bonnet goes on below the windscreen
};

struct CarRim
{
    int spokes = 5;
    Vector2 spokeWidth{0.2f, 0.12f};           // at the hub and at the rim, in radii of the wheel
    float fork = 0;                            // degrees between the two ends of a split spoke
    float size = 0.72f;                        // share of the wheel's radius
    Color color{0.78f, 0.79f, 0.82f, 1};

    // Only for cars of parts, where a rim has a form and is not just drawn. content/Cars/Rims has those that can be bought.
    std::optional<float> hubFork;              // degrees between the two at the hub; below 0 they cross
    float twist = 0;                           // degrees that a spoke bends
    float hub = 0.26f, lip = 0.07f;            // shares of the rim's radius
    float dish = 0, concave = 0.024f;          // metres: how deep the spokes lie, and how much deeper the hub
    std::optional<Color> lipColor;
};

struct CarShape
{
    // A file that has `like` repeats another car, and holds nothing but these. With vinyls it keeps the other's words and plate.
    std::string like;                          // "Police"
    std::map<std::string, std::string> words;  // "POLICE" reads...
    std::string plate;
    std::vector<VinylLayer> vinylLayers;       // of a rival, who is known by them; the lowest first

    // These also decide how it drives and what it touches.
    float wheelbase = 2.55f, frontOverhang = 0.82f, rearOverhang = 0.75f;
    float width = 1.78f, clearance = 0.17f, roof = 1.45f;
    float wheelRadius = 0.31f, wheelWidth = 0.21f;

    std::vector<Vector2> top;                  // [z, y] over boot, belt and bonnet, from the tail to the nose
    std::vector<Vector2> plan;                 // [z, share of the width], from the tail to the nose
    float shoulder = 0.14f;                    // how far below `top` the crease along the sides runs
    float tuck = 0.1f;                         // how much narrower the body is above it
    float hollow = 0.035f;                     // of the doors, above the sills
    float flare = 0.03f;                       // how far the wheel arches stand out
    float bulge = 0.015f;                      // of the middle of the bonnet; below 0 it lies between the wings
    CarEnd nose, tail;
    CarCabin cabin;
    CarRim rim;

    std::vector<float> doors;                  // z of their gaps, from the front
    Vector2 mirror{0.17f, 0.1f};               // width and height
    std::vector<Vector3> exhausts;             // x, y, radius
    int revCounter = 9, speedometer = 320;     // where its dials end: thousands of revs, km/h
    std::vector<CarMark> marks;                // later ones lie over earlier ones
    std::vector<CarExtra> extras;
    bool drivable = false;                     // seen from very near and from inside: a finer skin, and dials
    bool police = false;                       // in the traffic it keeps its weight, and gives chase

    float Front() const { return wheelbase / 2 + frontOverhang; }
    float Rear() const { return -wheelbase / 2 - rearOverhang; }
    float ArchRadius() const { return wheelRadius + 0.035f; }
    float WheelX() const { return (width - wheelWidth) / 2 - 0.01f; }
};

std::shared_ptr<const CarShape> LoadCarShape(std::string_view name);         // null when there is none, or it is damaged
