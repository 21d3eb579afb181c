#pragma once
// A level that is laid from a written plan: which road pieces there are, how they may be bent, and how likely each is.
// An XML file in content/Levels, which a downloaded one may replace.
#include "track/scenery/Roadside.h"
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace LimitedTrack
{
// How a straight piece is bent: L left, R right, U up, D down; a higher number bends more.
enum class SegmentType : int
{
    Direct, L1, R1, L2, R2, L3, R3, U1, U2, D1, D2,
    CL1, CL2, CR1, CR2,                        // a quarter of a circle, banked
    GL1, GL2, GR1, GR2, EL1, EL2, ER1, ER2, IL1, IL2, IR1, IR2,    // 85, 61 and 41 degrees, sharper at the end, banked
    UL1, UL2, UL3, UR1, UR2, UR3,              // turns that climb or fall
    ComplexSegment,
    Advanced = CL1,
};

enum class MirrorType : int { None, Both };    // Both: driven the other way round

struct PrefabData                              // a road piece for the random choice
{
    std::string name;
    int prob = 0;                              // weight as it is, straight; then, for each way to bend it:
    int L1 = 0, R1 = 0, L2 = 0, R2 = 0, L3 = 0, R3 = 0, U1 = 0, D1 = 0, U2 = 0, D2 = 0;
    int CL1 = 0, CL2 = 0, CR1 = 0, CR2 = 0, GL1 = 0, GL2 = 0, GR1 = 0, GR2 = 0;
    int EL1 = 0, EL2 = 0, ER1 = 0, ER2 = 0, IL1 = 0, IL2 = 0, IR1 = 0, IR2 = 0;
    int UL1 = 0, UL2 = 0, UL3 = 0, UR1 = 0, UR2 = 0, UR3 = 0;
    bool MirrorBoth = false;                   // half of each weight goes to the mirrored piece

    // Spare
    int DL = 0;
    std::string filter1, filter2;              // for whoever writes the plan, as those of a segment
};

struct SegmentItem
{
    std::string name;
    SegmentType type = SegmentType::Direct;
    MirrorType mirror = MirrorType::None;
    int minrep = 0, maxrep = 0;                // laid so many times; 0: once. The last one of a segment is always laid once
};

struct SegmentData                             // pieces that follow each other in this order
{
    std::string name;
    int prob = 0;
    std::vector<SegmentItem> items;

    // Spare
    std::string filter1, filter2;
};

struct SegmentInstance                         // a segment that must come at a certain place
{
    std::string name;
    int distance = 0, reversedDistance = 0;    // metres
};

struct ObjectCategoryData                      // where things of a kind may stand beside the road
{
    LevelObjectCategoryType name = LevelObjectCategoryType::NotSet;
    int enabledFrom = 0, enabledTo = 0;        // metres; 0: from the start, to the end
};

struct LevelData
{
    std::string name;
    std::string road;                          // one of content/Roads.json
    int seed = 0;                              // below 1: another road each time
    bool reversed = false;                     // driven backwards
    int autoTiltAngleDeg = 2;                  // by which straight pieces level out a banked road
    std::vector<ObjectCategoryData> categories;
    std::vector<PrefabData> prefabs;
    std::vector<SegmentData> segments;
    std::vector<SegmentInstance> structure;

    static std::optional<LevelData> Load(std::string_view xmlLevelName);       // the built-in one; logs why there is none
    static std::optional<LevelData> LoadDownloaded(std::string_view xmlLevelName);
    void Reverse();
};

enum class BendShape { Straight, Turn, Hill, ClimbingTurn, QuarterCircle, G, E, AlmostDirect };

struct SegmentTypeInfo
{
    SegmentType type;
    BendShape shape;
    int direction;                             // -1 left or down, 1 right or up
    int grade;                                 // 1 to 3: which of the stage's radii and angles
    SegmentType reversed;                      // as it is met from the other side
    int PrefabData::* weight;

    bool turns() const { return shape != BendShape::Straight && shape != BendShape::Hill; }
};
std::span<const SegmentTypeInfo> AllSegmentTypes();            // in the order in which chance goes through them
const SegmentTypeInfo& Info(SegmentType type);
}
