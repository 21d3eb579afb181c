#pragma once
// The shape of the road. A piece is made straight and then bent: cut into short segments, each turned a little further
// than the one before, on which every point of the straight piece is put. Works on copies, on any thread.
#include "engine/Math.h"
#include "foundation/Range.h"
#include <vector>

struct CurveShape
{
    float sharpness = 0;                       // 0: pitch and heading change evenly, 1: gently at both ends
    Vector3 angles;                            // degrees: pitch at the end, turn, roll at the end; negative pitch climbs
};

struct CurveEnd                                // where one piece ends and the next begins
{
    Vector3 position;
    Vector3 direction;                         // pitch, heading and roll in degrees
};

struct Segment
{
    Vector3 position, direction;               // at its beginning
    Vector3 directionDelta;                    // up to the next one

    Matrix4 GetTM() const { return Pose(position, Euler(direction)); }
};

// In a sharp bend the land beside a road would fold, or lie on another stretch of it: there it is drawn together.
struct LandRoom
{
    struct Sides
    {
        float left = 0, right = 0;
    };
    float reach = 0;                           // metres from the road's middle to where the land of a piece ends
    std::vector<Sides> sides;                  // how far it may reach there, at equal steps along the piece. None: anywhere

    float Fit(float across, float share) const;                // where a point comes to lie; `share` is that of the piece's length
};

struct BendSettings
{
    float segmentLength = 0.25f;               // metres
    RangeF unbankRange{20, 25};                // metres from the middle over which the road's bank fades out
    LandRoom room;
};

// The share of a curve's turn that is behind a car at the share `t` of its length.
float ShareOfTurn(float t, float sharpness);

class BentCurve
{
public:
    BentCurve(const CurveEnd& start, const CurveShape& shape, float length, const BendSettings& settings);

    const CurveEnd& start() const { return m_start; }
    const CurveEnd& end() const { return m_end; }
    const std::vector<Segment>& segments() const { return m_segments; }

    // For a point of the straight piece: the frame that carries it, and the point's place within that frame.
    struct Place
    {
        Matrix4 frame;
        Vector3 point;

        Vector3 Position() const { return TransformPoint(frame, point); }
    };
    Place PlaceOf(Vector3 straight) const;

private:
    Segment SegmentAt(int index) const;        // past the end the last one goes on straight

    CurveEnd m_start, m_end;
    float m_length;
    BendSettings m_settings;
    std::vector<Segment> m_segments;
};
