#pragma once
// Bends the straight pieces of a season, each way only once; the road is laid from copies.
#include "data/records/StageRecords.h"
#include "track/level/SegmentCurve.h"
#include "track/road/TrackSegmentList.h"
#include <memory>

namespace LimitedTrack
{
struct GeneratedSegment
{
    std::string name;
    SegmentType type;
    MirrorType mirror;
    int tiltAngle;                             // degrees, positive to the left
    float turnAngleDeg = 0;                    // positive to the left
    Ref<TrackItem> piece;                      // to copy
};

class MemSegmentGenerator
{
public:
    MemSegmentGenerator(const StageMetaVask& stage, const AdvancedTrackSegmentsParams& params, std::string road);
    ~MemSegmentGenerator();
    MemSegmentGenerator(const MemSegmentGenerator&) = delete;

    // Null, and logged, when no season has that piece. The first one decides the season. They live as long as the generator.
    const GeneratedSegment* FindPrefab(std::string_view name, SegmentType type, MirrorType mirror, int tiltAngle);
    const GeneratedSegment* GetBackTrackPrefab();              // for the road behind the start

private:
    std::shared_ptr<const SceneObject> FindSource(std::string_view name);
    void Make(GeneratedSegment& segment, const SceneObject& source);

    const StageMetaVask& m_stage;
    const AdvancedTrackSegmentsParams m_params;
    const std::string m_road;
    std::shared_ptr<const SeasonSegmentList> m_currentSeason;
    std::vector<std::unique_ptr<GeneratedSegment>> m_generatedItems;
    Ref<SceneObject> m_root;
};
}
