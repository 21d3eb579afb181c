#pragma once
#include "track/road/TrackData.h"
#include "track/road/TrackTemplate.h"

// A level's pieces, prepared once and asleep. The road is laid from copies.
class PiecePrototypes
{
public:
    explicit PiecePrototypes(const TrackData& data);
    ~PiecePrototypes();
    PiecePrototypes(const PiecePrototypes&) = delete;

    const TrackTemplate& Of(const SegmentData& segment) const;

private:
    Ref<SceneObject> m_root;
    std::vector<Ref<TrackTemplate>> m_templatesOriginal, m_templatesMirrored;  // by piece number; empty where not needed
};
