#pragma once
// What road pieces are made from: content/Prefabs/TrackSegments/<season>.json. Metres, degrees, colours from 0 to 1.
// Across the road: 0 is the middle, positive is right. Along a piece: 0 to 100.
#include "engine/Describe.h"
#include "engine/Math.h"
#include "foundation/Range.h"

enum class LevelObjectCategoryType : int;

enum class BodyShape : int { Prism, Ball };

struct BodyRecipe                              // one solid of a model
{
    BodyShape shape = BodyShape::Prism;
    Vector3 size{1, 1, 1};
    Vector3 at;                                // the middle of its foot
    Vector3 turn;
    Vector2 top{1, 1};                         // how wide and deep its top is against its foot: [0, 1] is a roof
    int sides = 4;
    float rough = 0;                           // metres by which corners stray: rocks and crowns
    bool isSolid = false;                      // cars hit it
    float spin = 0;                            // it turns about the z axis of its foot, times 6.28 degrees a second
    Color color;
};

struct ModelRecipe                             // something beside the road; it looks along +z
{
    std::string name;
    float seenAt = 0.012f;                     // share of the picture's height below which it is left out
    std::vector<BodyRecipe> bodies;
    bool isLight = false;                      // it shines, and is there only at night
    LevelObjectCategoryType category{};        // with one it stands only where a level's written plan allows that kind
};

enum class RoadSide : int { Right, Left, Both };

struct ThingRecipe                             // where models stand
{
    std::string model;
    int count = 1;
    bool inRow = false;                        // at equal distances, else anywhere
    RoadSide side = RoadSide::Right;
    RangeF across{15, 15}, along{0, 100};
    RangeF size{1, 1};
    float turn = 0;                            // a row on the left is turned about, so that both sides look at the road
    bool turnsFreely = false;
    float chance = 100;                        // percent, on each piece anew. Nothing is solid that may be missing
};

enum class RailKind : int { None, Guard, Parapet };

struct PieceRecipe
{
    std::string name;
    std::vector<float> left, right;            // how much higher the ground lies there than where pieces join, see groundAt
    float roughness = 0.4f;                    // metres of humps in the ground
    RailKind leftRail = RailKind::None, rightRail = RailKind::None;
    bool isBridge = false;                     // the ground goes on below the road
    float water = 0;                           // height of a lake or river, where the ground lies lower; 0: none
    bool hasCommonThings = true;
    std::vector<ThingRecipe> things;
};

struct RoadRecipe
{
    int lanes = 3;                             // in each direction
    float laneWidth = 3.5f, middle = 0.4f;     // from the middle to the first lane
    float shoulder = 1.6f;
    Color asphalt{0.33f, 0.32f, 0.35f}, shoulderColor{0.38f, 0.36f, 0.36f};
    Color line{0.92f, 0.9f, 0.85f}, middleLine{0.95f, 0.72f, 0.2f};

    float LanesEnd() const { return middle + laneWidth * float(lanes); }
    float Edge() const { return LanesEnd() + shoulder; }
};

struct SeasonRecipe
{
    RoadRecipe road;
    std::vector<float> groundAt;               // metres from the road's edge
    std::vector<float> groundHeights;          // there, where pieces join
    Color verge, ground, groundPatches, rock, rockBands, water;
    std::vector<ModelRecipe> models;
    std::vector<ThingRecipe> commonThings;     // on every piece
    std::vector<PieceRecipe> pieces;
};
