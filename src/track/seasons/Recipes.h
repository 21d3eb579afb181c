#pragma once
// What road pieces are made from: the land in content/Prefabs/TrackSegments/<season>.json, and a road of content/Roads.json
// through it. Metres, degrees, colours from 0 to 1. What stands beside a road is placed from the road's edge outwards, on
// either side, so it stands as well by a lane as by a motorway. Along a piece: 0 to 100.
#include "engine/Describe.h"
#include "engine/Math.h"
#include "foundation/Range.h"

enum class LevelObjectCategoryType : int;

struct SignMark                                // a path, a disc or a text; in pixels from the top left
{
    std::string path;                          // an area, written like those of icons
    Vector3 disc;                              // its middle and its radius
    std::string text;                          // <i> slants it
    Vector2 at;                                // the middle of the text
    float height = 20;                         // of its capitals; less where the text would not fit
    int count = 1, rows = 1;                   // of areas or discs, each a `step` or a `rowStep` further
    Vector2 step, rowStep;
    Color color;
    bool isLit = false;                        // on a wall: at night
};

struct SignRecipe
{
    std::string name;
    int width = 256, height = 128;             // pixels
    Vector2 wall;                              // metres of a wall that it covers, repeated from its lower left; 0: it is a board
    bool isCut = false;                        // over a narrow road it loses its ends; others are drawn together
    bool isCloth = false;                      // it shows its picture from behind, too; a board is bare metal there
    std::vector<SignMark> marks;               // one over the other
};

enum class BodyShape : int
{
    Prism,
    Ball,
    Panel,                                     // one upright face that looks along minus z: a window, a sign
    Arch,                                      // the wall above a round opening, which is `top.y` of its height
    Turned,                                    // on a lathe, after its `profile`: an onion dome, a cooling tower
};

enum class SeenFrom : int { Anywhere, Near, Far };

struct BodyRecipe                              // one solid of a model
{
    BodyShape shape = BodyShape::Prism;
    SeenFrom seen = SeenFrom::Anywhere;
    Vector3 size{1, 1, 1};
    Vector3 at;                                // the middle of its foot
    std::optional<Vector3> to;                 // a beam from `at` to there, whatever its height and its turn
    Vector3 turn;
    Vector2 top{1, 1};                         // how wide and deep its top is against its foot: [0, 1] is a roof
    std::vector<Vector2> profile;              // from below: shares of its width and of its height
    int sides = 4;
    float rough = 0;                           // metres by which corners stray: rocks and crowns
    bool isOpen = false;                       // nobody sees its top or its underside
    bool isSolid = false;                      // cars hit it
    float spin = 0;                            // it turns about the z axis of its foot, times 6.28 degrees a second
    float swing = 0;                           // above 0: it only swings, by so many degrees to both sides

    int count = 1, rows = 1;                   // copies of it, each a `step` or a `rowStep` further
    Vector3 step, rowStep;
    Vector3 scatter;                           // how far each copy strays; they also differ in size, turn and tone
    bool isPaired = false;                     // all of it once more, mirrored from right to left

    Color color;
    std::optional<Color> topColor, gable;      // it changes to the one upwards; the other is that of its front and back
    std::string sign;                          // the picture on a panel, or on the walls of a prism
    bool glows = false;                        // at night
    float lit = 1;                             // share of its copies that do: not everyone is at home
};

enum class Touched : int                       // what a model does when a car touches it
{
    AsDrawn,                                   // its solid bodies stop the car, the others let it through: leaves, grass, snow
    Stops,                                     // as a whole
    Falls,
    Runs,                                      // before that
};

struct ModelRecipe                             // something beside the road; it looks along +z
{
    std::string name;
    float seenAt = 0.012f;                     // share of the picture's height below which it is left out
    float nearAt = 0.06f;                      // and from which it is near
    bool isOverRoad = false;                   // its middle is that of the road, and its width follows it, see SpreadOver
    bool isBent = false;                       // it follows the road's curve, as a cable from piece to piece must; never solid
    std::vector<BodyRecipe> bodies;
    Touched touched = Touched::AsDrawn;
    bool isTree = false;                       // it shrinks where it would hide a car that has left the road
    bool isLight = false;                      // it shines, and is there only at night
    std::string nightLight;                    // a template in Prefabs/Lights: the glow that it has at night,
    Vector3 nightLightAt;                      // and where
    std::string smoke;                         // a template in Prefabs/Smoke that rises from it, day and night,
    Vector3 smokeAt;                           // and from where
    LevelObjectCategoryType category{};        // with one it stands only where a level's written plan allows that kind
};

struct ModelRecipes
{
    std::vector<SignRecipe> signs;
    std::vector<ModelRecipe> models;
};

enum class RoadSide : int { Right, Left, Both };

inline bool IsOn(RoadSide side, float across) { return side == RoadSide::Both || (side == RoadSide::Right) == (across > 0); }

struct ThingRecipe                             // where models stand
{
    std::string model;
    int count = 1;
    bool inRow = false;                        // at equal distances, else anywhere
    RoadSide side = RoadSide::Right;
    RangeF across{2.5f, 2.5f}, along{0, 100};  // from the road's edge; on the road itself it is negative
    RangeF size{1, 1};
    float turn = 0;                            // a row on the left is turned about, so that both sides look at the road
    bool turnsFreely = false;
    float chance = 100;                        // percent, on each piece anew. Nothing is solid that may be missing
    int variant = 0;                           // from 1: of a piece's variants one stands, drawn as it is laid. It may be solid
    std::vector<Color> tints;                  // each thing takes one: red and golden maples, brick and brown houses
};

struct StripRecipe                             // something long that follows the ground: vines, a hedge, a wire
{
    RoadSide side = RoadSide::Right;
    Vector2 from, to;                          // across, from the road's edge, and along
    int steps = 10;
    int count = 1;                             // of strips, each a `step` further
    Vector2 step;
    std::vector<Vector2> outline;              // from its left over its top to its right
    float rough = 0;
    float sag = 0;                             // above 0: it hangs between its ends, by so much
    bool isPlanted = false;                    // it lies down where it would hide a car that has left the road
    bool isSolid = false;                      // the first of them stops cars that come from the road
    Color color;
    std::optional<Color> topColor;
};

struct FieldRecipe                             // ground of another colour: the faces whose middle lies within it
{
    RoadSide side = RoadSide::Right;
    RangeF across, along{0, 100};              // from the road's edge
    bool isPaved = false;
    Color color;
};

struct GrassRecipe                             // tufts on both sides
{
    int count = 0, blades = 3;
    RangeF across{1.5f, 17.5f}, height{0.3f, 0.6f};            // from the road's edge
    float width = 0.3f;                        // of a blade, against its height
    Color color, topColor;
};

enum class RailKind : int { None, Guard, Parapet, Timber };

struct PieceRecipe
{
    std::string name;
    std::vector<float> left, right;            // how much higher the ground lies there than where pieces join, see groundAt.
                                               // The rim follows by itself, unless there are numbers for it too
    bool goesOnBefore = false, goesOnAfter = false;            // it does there as well: for a river of several pieces, whose
                                               // left and right are the same. Levels lay them one after the other
    float roughness = 0.4f;                    // metres of humps in the ground
    RailKind leftRail = RailKind::None, rightRail = RailKind::None;
    bool isBridge = false;                     // the ground goes on below the road: over water only, or cars come up through it
    float water = 0;                           // height of a lake or river, where the ground lies lower; 0: none
    bool hasCommonThings = true;
    bool useAsBackSegment = false;             // lies behind the start of written plans; without one the season's first does
    std::vector<ThingRecipe> things;
    std::vector<StripRecipe> strips;
    std::vector<FieldRecipe> fields;
};

// The cross-section of a road, whose middle is at 0: the shoulder, the oncoming lanes, the strip between the directions, the
// player's lanes, the shoulder.
struct RoadRecipe
{
    int lanes = 3, lanesBack = 3;              // the player's way, and towards him
    float laneWidth = 3.5f;
    float middle = 0.8f;                       // of the strip. Without one there is a dashed line in place of two
    float shoulder = 1.6f;
    bool hasFastLane = false;                  // the one by the middle: heavy trucks keep out of it
    Color asphalt{0.33f, 0.32f, 0.35f}, shoulderColor{0.38f, 0.36f, 0.36f};
    Color line{0.92f, 0.9f, 0.85f}, middleLine{0.95f, 0.72f, 0.2f};
    std::optional<Color> middleColor;          // grass or cobbles on the strip
    std::string middleGround = "grass";        // how wheels feel it then: a file in Materials/Surfaces
    std::optional<Color> middleHedge;          // so low that a car drives over it; it tells from afar that this is no lane
    RailKind rail = RailKind::None;            // on both sides, where a piece has no other

    float LanesEnd() const { return (laneWidth * float(lanes + lanesBack) + middle) / 2; }     // on either side
    float Edge() const { return LanesEnd() + shoulder; }
    float LanesBegin() const { return LanesEnd() - laneWidth * float(lanes); }                 // right of the strip
    float LanesBackBegin() const { return laneWidth * float(lanesBack) - LanesEnd(); }         // left of it
    float LaneAt(int signedLaneId) const       // its middle
    {
        return signedLaneId > 0 ? LanesBegin() + laneWidth * (float(signedLaneId) - 0.5f)
                                : LanesBackBegin() + laneWidth * (float(signedLaneId) + 0.5f);
    }
};

// Models over a road are drawn for one that ends so far from its middle. Another road spreads or draws together what lies
// between its edges, and what lies beyond keeps its form.
constexpr float drawnForEdge = 12.5f;
inline float SpreadOver(float roadEdge, float x)
{
    return std::abs(x) < drawnForEdge ? x * (roadEdge / drawnForEdge) : x + Sign(x) * (roadEdge - drawnForEdge);
}

struct SeasonRecipe : ModelRecipes
{
    std::string modelsFrom;                    // another season, whose signs and models this one has as well
    RoadRecipe road;                           // not stored: the level chooses it
    std::vector<float> groundAt;               // metres from the road's edge
    std::vector<float> groundHeights;          // there, where pieces join
    std::vector<float> rimAt, rimHeights;      // the same for the hills behind it, where no car gets
    std::vector<float> rightHeights;           // of ground and rim, where the right side differs: a coast. No piece is mirrored then
    Color verge, ground, groundPatches, rim, rock, rockBands, water;
    std::optional<Color> deepWater;            // far from the road
    std::vector<Color> strata;                 // beds of steep ground from below, in place of its two rocks
    float stratum = 2;                         // metres from one to the next
    bool hasRockColumns = false;               // cliffs are upright columns, not level beds
    std::vector<GrassRecipe> grass;
    std::vector<ThingRecipe> commonThings;     // on every piece
    std::vector<StripRecipe> commonStrips;
    std::string roadside = "gravel";           // how wheels feel the ground there: a file in Materials/Surfaces
    std::string language = "EN";               // of the arches over the road, see Gates.json
    std::vector<PieceRecipe> pieces;
};

struct RoadRecipes
{
    std::map<std::string, RoadRecipe> roads;
};
