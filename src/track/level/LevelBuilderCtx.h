#pragma once
#include "track/level/SegmentGenerator.h"
#include <deque>

class RandomSequence;

namespace LimitedTrack
{
struct TrackBuilderData                        // keep the road from running into itself; degrees that it may turn to one side
{
    int maxSeqOneSideAngle = 90;               // without a straight piece between
    int maxOneSideAngle = 90;                  // within the latest pieces
};

// Chooses which piece comes next. The order in which it draws decides the road, so it is fixed.
class LevelBuilderCtx
{
public:
    LevelBuilderCtx(const TrackBuilderData& limits, MemSegmentGenerator& pieces, const LevelData& level, RandomSequence& random);

    const GeneratedSegment* GenerateNextItemPrefab();          // null when the road cannot go on; why is logged
    void OnNextSegmentAdded(const GeneratedSegment& segment, Quaternion endRotation);

private:
    struct AvailableLevelItem                  // a piece bent in one way, or a segment of several
    {
        SegmentItem piece;
        const SegmentData* segment = nullptr;
        float weight = 0;
    };
    struct SpecificSegment
    {
        const SegmentData* segment;
        int distance;                          // metres
    };

    void AddPiece(const PrefabData& prefab);
    const AvailableLevelItem* DrawItem();
    const GeneratedSegment* GenerateNextItemFromSegment();
    const GeneratedSegment* GetOrLoadPrefab(const SegmentItem& item);

    const TrackBuilderData m_limits;
    MemSegmentGenerator& m_pieces;
    const LevelData& m_level;
    RandomSequence& m_random;
    std::vector<AvailableLevelItem> m_randomItems, m_randomDirectItems;        // the latter do not turn
    std::deque<SpecificSegment> m_specificSegments;            // still to come

    const SegmentData* m_currentSegment = nullptr;
    size_t m_segmentItemIndex = 0;             // of its next piece
    int m_segmentItemRemainRepCount = 0;       // of the piece before that

    float m_totalLength = 0;                   // metres
    float m_totalSideAngleDeg = 0;             // how far the road's end leans to the left
    float m_curSeqOneSideAngle = 0;            // degrees since the last piece without a turn
    std::deque<float> m_angleDirections;       // of the latest pieces
};
}
