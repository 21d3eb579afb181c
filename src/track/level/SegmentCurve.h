#pragma once
// The shapes into which a level bends its straight road pieces.
#include "track/level/LevelData.h"
#include "track/road/TrackItem.h"

struct AdvancedTrackSegmentsParams;
struct StageMetaVask;

namespace LimitedTrack
{
// Where each point of a straight piece goes: x to the right, y up, z along it, from 0 to its length.
class SegmentCurve
{
public:
    // By `tiltAngle` degrees a straight piece rolls to the left up to its end.
    SegmentCurve(SegmentType type, const TrackItemMetrics& piece, const StageMetaVask& stage,
                 const AdvancedTrackSegmentsParams& params, float tiltAngle);

    Vector3 Move(Vector3 point) const;
    Matrix4 FrameAt(Vector3 point) const;      // how things that stand there are moved and turned
    float length() const { return m_piece.length; }                            // metres
    float turnAngleDeg() const { return m_turn * RadToDeg; }                   // positive to the left

private:
    void SetFlatCurve(const SegmentTypeInfo& info);
    Vector3 MoveOnFlatCurve(Vector3 point) const;
    float Bank(Vector3 point, float t) const;

    BendShape m_shape;
    TrackItemMetrics m_piece;
    float m_turn = 0;                          // radians, positive to the left
    float m_climb = 0;                         // radians at the end of a hill; metres in a turn
    float m_tilt = 0;                          // radians, positive to the left: at the end of a straight, in the middle of a bend
    Vector2 m_curve[4];                        // of the road's middle, metres to the left and ahead
};
}
