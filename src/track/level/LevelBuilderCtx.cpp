/*
 * Decides piece by piece how a road goes on: first the rest of a segment already begun, then a
 * segment whose place has come, then a weighted draw. The caller reports each piece it has laid
 * through OnNextSegmentAdded, which updates the length, the turning and the lean that the next
 * choice depends on. Pointers into the level are kept, so its segments must stay where they are
 * while this object lives.
 */
#include "track/level/LevelBuilderCtx.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include <numeric>

namespace LimitedTrack
{
LevelBuilderCtx::LevelBuilderCtx(const TrackBuilderData& limits, MemSegmentGenerator& pieces, const LevelData& level,
                                 RandomSequence& random)
    : m_limits(limits), m_pieces(pieces), m_level(level), m_random(random)
{
    for (const PrefabData& prefab : level.prefabs)
        AddPiece(prefab);
    for (const SegmentData& segment : level.segments)
        if (segment.prob > 0)
            for (auto* items : {&m_randomItems, &m_randomDirectItems})
                items->push_back({.segment = &segment, .weight = float(segment.prob)});
    // Names without a segment are passed over. The plan's order is kept and only the front entry
    // is looked at later, so distances should rise.
    for (const SegmentInstance& instance : level.structure)
    {
        const auto segment = std::ranges::find(level.segments, instance.name, &SegmentData::name);
        if (segment != level.segments.end())
            m_specificSegments.push_back({&*segment, instance.distance});
    }
}

void LevelBuilderCtx::AddPiece(const PrefabData& prefab)
{
    // There are 33 ways to bend a piece, so a weight of 66 counts as 2, or as 1 for each direction
    // of a mirrored piece. The weight of a segment is not divided.
    const float ways = float(AllSegmentTypes().size()) * (prefab.MirrorBoth ? 2 : 1);
    for (const SegmentTypeInfo& type : AllSegmentTypes())
        for (const MirrorType mirror : {MirrorType::None, MirrorType::Both})
        {
            const int weight = prefab.*type.weight;
            if (weight <= 0 || (mirror == MirrorType::Both && !prefab.MirrorBoth))
                continue;
            const AvailableLevelItem item{.piece = {prefab.name, type.type, mirror}, .weight = float(weight) / ways};
            m_randomItems.push_back(item);
            if (!type.turns())
                m_randomDirectItems.push_back(item);
        }
}

const LevelBuilderCtx::AvailableLevelItem* LevelBuilderCtx::DrawItem()
{
    const float recent = std::accumulate(m_angleDirections.begin(), m_angleDirections.end(), 0.0f);
    // Only turns already laid count: at 80 of 90 degrees another turn may still be drawn.
    const bool mayTurn =
        std::abs(m_curSeqOneSideAngle) < float(m_limits.maxSeqOneSideAngle) && std::abs(recent) < float(m_limits.maxOneSideAngle);
    const std::vector<AvailableLevelItem>& items = mayTurn ? m_randomItems : m_randomDirectItems;
    if (items.empty())
        return nullptr;
    float total = 0, sum = 0;
    for (const AvailableLevelItem& item : items)
        total += item.weight;
    const double drawn = m_random.NextDouble() * double(total);
    // With weights 2, 1 and 1, a draw of 2.5 passes the first sum, 2, and stops at the second, 3.
    // The order of the list therefore matters as much as the number drawn.
    for (const AvailableLevelItem& item : items)
        if ((sum += item.weight) >= drawn)
            return &item;
    return &items.back();
}

const GeneratedSegment* LevelBuilderCtx::GenerateNextItemPrefab()
{
    if (m_currentSegment)
        return GenerateNextItemFromSegment();
    // A segment still being laid is finished first, so this one may begin later than its distance.
    if (!m_specificSegments.empty() && m_totalLength >= float(m_specificSegments.front().distance))
    {
        m_currentSegment = m_specificSegments.front().segment;
        m_specificSegments.pop_front();
        return GenerateNextItemFromSegment();
    }
    const AvailableLevelItem* item = DrawItem();
    if (!item)
    {
        LogError("Cannot select next item for track - no items satisfying XML conditions!");
        return nullptr;
    }
    // Null for a single piece, which leaves the next call free to choose again.
    m_currentSegment = item->segment;
    return m_currentSegment ? GenerateNextItemFromSegment() : GetOrLoadPrefab(item->piece);
}

const GeneratedSegment* LevelBuilderCtx::GenerateNextItemFromSegment()
{
    const std::vector<SegmentItem>& items = m_currentSegment->items;
    if (m_segmentItemRemainRepCount > 0)
    {
        --m_segmentItemRemainRepCount;
        // The index already points to the next piece, hence the step back.
        return GetOrLoadPrefab(items[m_segmentItemIndex - 1]);
    }
    if (items.empty())
        return nullptr;
    const SegmentItem& item = items[m_segmentItemIndex++];
    if (item.maxrep > 0)
    {
        constexpr int most = 1000;
        const int from = std::clamp(item.minrep, 0, most), to = std::min(item.maxrep, most);
        // Counts the repeats after the piece laid now. With minrep 2 and maxrep 4 it is Next(3) +
        // 1, so a draw of 0 leaves one repeat and two pieces in all. The outer limit turns the -1
        // that a minrep of 0 can give into 0.
        m_segmentItemRemainRepCount = std::max(m_random.Next(std::max(to - from + 1, 1)) + from - 1, 0);
    }
    // The count just drawn is dropped for the last piece, but the draw has moved the random
    // sequence on; skipping it would change the road that follows. The item itself belongs to the
    // level and stays valid.
    if (m_segmentItemIndex == items.size())
    {
        m_currentSegment = nullptr;
        m_segmentItemIndex = 0;
        m_segmentItemRemainRepCount = 0;
    }
    return GetOrLoadPrefab(item);
}

// A straight piece levels out a road that leans.
const GeneratedSegment* LevelBuilderCtx::GetOrLoadPrefab(const SegmentItem& item)
{
    const int tilt = m_level.autoTiltAngleDeg;
    const bool levels =
        item.type == SegmentType::Direct && std::abs(m_totalSideAngleDeg) >= float(tilt) * 0.65f && m_totalSideAngleDeg != 0;
    // With a tilt of 2 this starts at a lean of 1.3 degrees: a road leaning 5 to the left asks for
    // -2. Correcting 1.3 by 2 leaves 0.7 to the other side, below the threshold, so the road does
    // not rock to and fro.
    return m_pieces.FindPrefab(item.name, item.type, item.mirror, !levels ? 0 : m_totalSideAngleDeg < 0 ? tilt : -tilt);
}

void LevelBuilderCtx::OnNextSegmentAdded(const GeneratedSegment& segment, Quaternion endRotation)
{
    while (int(m_angleDirections.size()) > m_limits.maxSeqOneSideAngle + 1)
        m_angleDirections.pop_front();
    const bool turns = Info(segment.type).turns();
    // A hill ends the run just as a straight piece does, while the sum over the latest pieces
    // still holds the turns before it.
    m_curSeqOneSideAngle = turns ? m_curSeqOneSideAngle + segment.turnAngleDeg : 0;
    m_angleDirections.push_back(turns ? segment.turnAngleDeg : 0);
    m_totalLength += segment.piece->length;
    const Vector3 right = endRotation * Right;
    // A right side that points upwards gives a positive angle, which is a lean to the left.
    m_totalSideAngleDeg = std::atan2(right.y, Length(Vector2(right.x, right.z))) * RadToDeg;
}
}
