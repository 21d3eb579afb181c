#pragma once
#include "engine/Random.h"
#include "track/road/Bending.h"
#include "track/road/TrackData.h"
#include "track/road/TrackTemplate.h"

// Chooses the next curve of the road, by chance and by the rules of the track data. The same data and seed always give
// the same road, so the order in which it draws is fixed.
class TrackDataProvider
{
public:
    struct Curve
    {
        CurveShape shape;
        const TrackTemplate* prototype = nullptr;              // a sleeping piece to copy
    };

    TrackDataProvider(const TrackData& data, SceneObject& prototypes);         // makes the prototypes below that object
    TrackDataProvider(const TrackDataProvider&) = delete;
    Curve GetNext();

    static int GetRandomIndex(const std::vector<int>& chances, RandomSequence& random);

private:
    void MakePrototypes(SceneObject& parent);
    const SegmentData& GetCurrentSegment();
    CurveShape ShapeOf(const SegmentData& segment);
    float DrawTurn(const SegmentData& segment);

    TrackData m_data;
    RandomSequence m_random;
    std::vector<Ref<TrackTemplate>> m_templatesOriginal, m_templatesMirrored;  // by piece number; empty where not needed
    const SegmentData* m_curSegmentNode = nullptr;
    int m_repeatCounter = 0;
    float m_distance = 0;                      // metres of road so far
    float m_turnAngleAccum = 0;                // degrees
    float m_lastBankAngle = 0;
};
