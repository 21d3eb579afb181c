#pragma once
#include "engine/Random.h"
#include "track/road/RoadPlan.h"
#include "track/road/TrackData.h"
#include <deque>

// Chooses the next curve of the road, by chance and by the rules of the track data, and keeps the road clear of itself. The same
// data and seed always give the same road, so the order in which it draws is fixed.
class TrackDataProvider
{
public:
    struct Curve
    {
        const SegmentData* segment = nullptr;  // of this provider: says which piece it is
        float length = 0;                      // metres
        CurveShape shape;
        LandRoom room;
    };

    explicit TrackDataProvider(const TrackData& data);
    TrackDataProvider(const TrackDataProvider&) = delete;
    Curve GetNext();

    static int GetRandomIndex(const std::vector<int>& chances, RandomSequence& random);

private:
    const SegmentData& GetCurrentSegment();
    void PlanNext();
    CurveShape ShapeOf(const SegmentData& segment, float length);
    float DrawTurn(const SegmentData& segment);
    float ChooseSide(float turn, float sharpness, float length);

    const TrackData m_data;
    RandomSequence m_random;
    RoadPlan m_plan;
    std::deque<Curve> m_planned;               // further than asked for: a piece's land depends on what comes behind it
    size_t m_given = 0;                        // curves
    float m_givenLength = 0;                   // metres
    const SegmentData* m_curSegmentNode = nullptr;
    int m_repeatCounter = 0;
    bool m_isNewSegment = false;
    float m_side = 1;                          // -1: bends turn the other way than the data say
    float m_lastBankAngle = 0;
};
