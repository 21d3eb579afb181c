/*
 * Reads road plans from XML, built-in or downloaded, and holds the table that tells how each way
 * of bending a piece looks, how it is met from the other side and which weight belongs to it. Both
 * loaders end in the same reader, which limits the tilt, checks the level and gives nothing but a
 * log entry when the text is no good. The table serves the random choice of pieces as well as the
 * reversal of a plan, so a change to it reaches both.
 */
#include "track/level/LevelData.h"
#include "data/updates/ContentCache.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/XMLHelpers.h"
#include <algorithm>

// Advanced has the same value as CL1, so the code cannot tell the two apart once they are read.
DESCRIBE_ENUM(LimitedTrack::SegmentType, Direct, L1, R1, L2, R2, L3, R3, U1, U2, D1, D2, CL1, Advanced, CL2, CR1, CR2, GL1, GL2,
              GR1, GR2, EL1, EL2, ER1, ER2, IL1, IL2, IR1, IR2, UL1, UL2, UL3, UR1, UR2, UR3, ComplexSegment);
DESCRIBE_ENUM(LimitedTrack::MirrorType, None, Both);
// A new weight needs its field here as well as a row in the table below that points to it.
DESCRIBE(LimitedTrack::PrefabData, STORED_AS("PrefabData"), FIELD(name), FIELD(prob), FIELD(L1), FIELD(R1), FIELD(L2), FIELD(R2),
         FIELD(L3), FIELD(R3), FIELD(U1), FIELD(D1), FIELD(U2), FIELD(D2), FIELD(CL1), FIELD(CL2), FIELD(CR1), FIELD(CR2),
         FIELD(GL1), FIELD(GL2), FIELD(GR1), FIELD(GR2), FIELD(EL1), FIELD(EL2), FIELD(ER1), FIELD(ER2), FIELD(IL1), FIELD(IL2),
         FIELD(IR1), FIELD(IR2), FIELD(UL1), FIELD(UL2), FIELD(UL3), FIELD(UR1), FIELD(UR2), FIELD(UR3), FIELD(MirrorBoth),
         FIELD(DL), FIELD(filter1), FIELD(filter2));
DESCRIBE(LimitedTrack::SegmentItem, STORED_AS("SegmentItem"), FIELD(name), FIELD(type), FIELD(mirror), FIELD(minrep),
         FIELD(maxrep));
DESCRIBE(LimitedTrack::SegmentData, STORED_AS("SegmentData"), FIELD(name), FIELD(prob), FIELD(items), FIELD(filter1),
         FIELD(filter2));
DESCRIBE(LimitedTrack::SegmentInstance, STORED_AS("SegmentInstance"), FIELD(name), FIELD(distance), FIELD(reversedDistance));
DESCRIBE(LimitedTrack::ObjectCategoryData, STORED_AS("ObjectCategoryData"), FIELD(name), FIELD(enabledFrom), FIELD(enabledTo));
DESCRIBE(LimitedTrack::LevelData, STORED_AS("LevelData"), FIELD(name), FIELD(road), FIELD(seed), FIELD(reversed),
         FIELD(autoTiltAngleDeg), FIELD(categories), FIELD(prefabs), FIELD(segments), FIELD(structure));

namespace LimitedTrack
{
// The order is part of the result: pieces enter the draw row by row, so moving a row changes the
// road that a seed gives. A new row also lowers the weight of each single piece against that of
// segments, since piece weights are divided by the number of rows. Rows do not follow the order of
// the enum, so they must be searched for and not indexed. Direct has to stay first, as Info falls
// back on it. Each bend and its reverse name each other, with the same grade and the opposite
// direction.
static constexpr SegmentTypeInfo types[] = {
    {SegmentType::Direct, BendShape::Straight, 0, 0, SegmentType::Direct, &PrefabData::prob},
    {SegmentType::L1, BendShape::Turn, -1, 1, SegmentType::R1, &PrefabData::L1},
    {SegmentType::R1, BendShape::Turn, 1, 1, SegmentType::L1, &PrefabData::R1},
    {SegmentType::L2, BendShape::Turn, -1, 2, SegmentType::R2, &PrefabData::L2},
    {SegmentType::R2, BendShape::Turn, 1, 2, SegmentType::L2, &PrefabData::R2},
    {SegmentType::L3, BendShape::Turn, -1, 3, SegmentType::R3, &PrefabData::L3},
    {SegmentType::R3, BendShape::Turn, 1, 3, SegmentType::L3, &PrefabData::R3},
    {SegmentType::U1, BendShape::Hill, 1, 1, SegmentType::D1, &PrefabData::U1},
    {SegmentType::U2, BendShape::Hill, 1, 2, SegmentType::D2, &PrefabData::U2},
    {SegmentType::D1, BendShape::Hill, -1, 1, SegmentType::U1, &PrefabData::D1},
    {SegmentType::D2, BendShape::Hill, -1, 2, SegmentType::U2, &PrefabData::D2},
    {SegmentType::CL1, BendShape::QuarterCircle, -1, 1, SegmentType::CR1, &PrefabData::CL1},
    {SegmentType::CL2, BendShape::QuarterCircle, -1, 2, SegmentType::CR2, &PrefabData::CL2},
    {SegmentType::CR1, BendShape::QuarterCircle, 1, 1, SegmentType::CL1, &PrefabData::CR1},
    {SegmentType::CR2, BendShape::QuarterCircle, 1, 2, SegmentType::CL2, &PrefabData::CR2},
    {SegmentType::GL1, BendShape::G, -1, 1, SegmentType::GR1, &PrefabData::GL1},
    {SegmentType::GL2, BendShape::G, -1, 2, SegmentType::GR2, &PrefabData::GL2},
    {SegmentType::GR1, BendShape::G, 1, 1, SegmentType::GL1, &PrefabData::GR1},
    {SegmentType::GR2, BendShape::G, 1, 2, SegmentType::GL2, &PrefabData::GR2},
    {SegmentType::EL1, BendShape::E, -1, 1, SegmentType::ER1, &PrefabData::EL1},
    {SegmentType::ER1, BendShape::E, 1, 1, SegmentType::EL1, &PrefabData::ER1},
    {SegmentType::EL2, BendShape::E, -1, 2, SegmentType::ER2, &PrefabData::EL2},
    {SegmentType::ER2, BendShape::E, 1, 2, SegmentType::EL2, &PrefabData::ER2},
    {SegmentType::IL1, BendShape::AlmostDirect, -1, 1, SegmentType::IR1, &PrefabData::IL1},
    {SegmentType::IR1, BendShape::AlmostDirect, 1, 1, SegmentType::IL1, &PrefabData::IR1},
    {SegmentType::IL2, BendShape::AlmostDirect, -1, 2, SegmentType::IR2, &PrefabData::IL2},
    {SegmentType::IR2, BendShape::AlmostDirect, 1, 2, SegmentType::IL2, &PrefabData::IR2},
    {SegmentType::UL1, BendShape::ClimbingTurn, -1, 1, SegmentType::UR1, &PrefabData::UL1},
    {SegmentType::UL2, BendShape::ClimbingTurn, -1, 2, SegmentType::UR2, &PrefabData::UL2},
    {SegmentType::UL3, BendShape::ClimbingTurn, -1, 3, SegmentType::UR3, &PrefabData::UL3},
    {SegmentType::UR1, BendShape::ClimbingTurn, 1, 1, SegmentType::UL1, &PrefabData::UR1},
    {SegmentType::UR2, BendShape::ClimbingTurn, 1, 2, SegmentType::UL2, &PrefabData::UR2},
    {SegmentType::UR3, BendShape::ClimbingTurn, 1, 3, SegmentType::UL3, &PrefabData::UR3},
};

std::span<const SegmentTypeInfo> AllSegmentTypes()
{
    return types;
}

const SegmentTypeInfo& Info(SegmentType type)
{
    // A search through some thirty rows; the reference it gives is to the constant table and stays
    // valid.
    const auto found = std::ranges::find(types, type, &SegmentTypeInfo::type);
    return found == std::end(types) ? types[0] : *found;       // whole segments bend by their pieces
}

static std::optional<LevelData> ReadLevel(const std::string& text, std::string_view xmlLevelName)
{
    try
    {
        LevelData level = XMLHelpers::LoadXMLData<LevelData>(text);
        constexpr int mostTilt = 45;           // degrees
        // Comes before the check, so a tilt of 60 goes on as 45, and a negative one as 0, which
        // turns levelling off.
        level.autoTiltAngleDeg = std::clamp(level.autoTiltAngleDeg, 0, mostTilt);
        // A fault in the values is thrown like a fault in the XML, so both end in the one log
        // entry below and the caller gets no half-usable level.
        if (const std::optional<std::string> fault = FaultOf(&level, *TypeOf<LevelData>()))
            throw XmlError(fmt::format("in line {} {}", LineOf(*fault, text), *fault));
        return level;
    }
    catch (const XmlError& error)
    {
        LogError(fmt::format("Error pasing XML asset: {}: {}", xmlLevelName, error.what()));
        return {};
    }
}

std::optional<LevelData> LevelData::Load(std::string_view xmlLevelName)
{
    // A resource that is not found goes on as empty text, which leaves the report to the reader.
    return ReadLevel(ReadResource(xmlLevelName, {".xml"}).value_or(""), xmlLevelName);
}

std::optional<LevelData> LevelData::LoadDownloaded(std::string_view xmlLevelName)
{
    const std::string text = CDNManagerStages::GetAsTextByResourcePath(xmlLevelName);
    // Having no download is an ordinary case and gives nothing without a log entry; only text that
    // is there but cannot be used is logged.
    return text.empty() ? std::nullopt : ReadLevel(text, xmlLevelName);
}

// Turns the plan round in place, so that the road is met from its other end. It has to run before
// a LevelBuilderCtx is made from the level, because that one keeps pointers to the segments and
// copies of their distances. The flag named reversed is neither read nor set here, so the caller
// must keep track: a second call swaps the order and the distances back.
void LevelData::Reverse()
{
    std::ranges::reverse(segments);
    std::ranges::reverse(prefabs);
    // The builder waits for the front entry only. Segments at 100 and 900 with reversed distances
    // of 1900 and 1100 come out as 1100 and 1900, rising again.
    std::ranges::reverse(structure);
    for (SegmentData& segment : segments)
    {
        std::ranges::reverse(segment.items);
        for (SegmentItem& item : segment.items)
        {
            // An unmirrored L2 becomes a mirrored R2: the bend goes the other way when met from
            // its end, and the piece itself must be turned round too.
            item.type = Info(item.type).reversed;
            item.mirror = item.mirror == MirrorType::None ? MirrorType::Both : MirrorType::None;
        }
    }
    for (SegmentInstance& instance : structure)
        std::swap(instance.distance, instance.reversedDistance);
}
}
