/*
 * Follows one car along the road: each physics step finds its piece and lane, then its road
 * coordinates and the frame of the road below it. Between steps Update moves only that frame, from
 * the step before towards the latest one. Without a current track the frame comes from rays and
 * `valid` stays false. The car's state and dimensions are held by reference and must outlive this
 * object.
 */
#include "track/PositionOnTrack.h"
#include "core/Layers.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "track/Track.h"

PositionOnTrack::PositionOnTrack(BaseCar* car, const CarState& state, const CarDimensions& dimensions)
    : laneEntry(car, this), m_state(state), m_dimensions(dimensions)
{
}

void PositionOnTrack::SetBasis(const Frame& frame)
{
    basisOrigin = frame.origin;
    basisNormal = frame.normal;
    basisFront = frame.front;
    basisRight = frame.right;
}

void PositionOnTrack::FixedUpdate()
{
    // Cleared first, so that every early return below also stops Update from gliding; only a
    // complete step sets it again.
    const bool wasValid = std::exchange(m_prevBasisValid, false);
    valid = false;
    const IBaseTrack* track = CurrentTrack();
    if (!track)
        return SetBasis(FrameByRays());

    TrackItem* item = trackItem.get();
    const bool found = BaseTrackExtensions::FindTrackItem(*track, item, m_state.position, alongTrackSpline, acrossTrackSpline);
    if (trackItem != item)
        trackItem = item;
    if (!found)
        return;
    distanceFromStart = item->distanceFromStart + alongTrackSpline;
    laneEntry.TryAddToClosestLane(*item, m_state.position);
    if (!laneEntry.lane)
        return;

    const RoadFrame road = item->GetBasisVectors(alongTrackSpline, m_basisCache);
    m_prev = m_last;
    m_last = {road.origin, road.normal, road.front, road.right};
    // After a step without a frame m_last was out of date. Starting from the new frame keeps
    // Update from gliding in from an old place.
    if (!wasValid)
        m_prev = m_last;
    m_prevBasisValid = true;
    m_lastStepTime = Time::Now();
    SetBasis(m_last);
    radiusInv = road.radiusInv;
    pos2dX = Dot(m_state.position - basisOrigin, basisRight);
    pos2dZ = distanceFromStart;
    speed2dX = Dot(m_state.velocity, basisRight);
    speed2dZ = Dot(m_state.velocity, basisFront);
    valid = true;
}

void PositionOnTrack::Update()
{
    if (!valid || !m_prevBasisValid)
        return;
    // Runs from 0 at the step to 1 a full step later, so the frame shown trails the physics by one
    // step: a quarter step after it, the frame is a quarter of the way from m_prev to m_last.
    const float t = float(Time::Now() - m_lastStepTime) / Time::FixedStep;
    const auto glide = [t](Vector3 from, Vector3 to)           // between two steps the vectors turn by next to nothing
    {
        return Normalize(LerpUnclamped(from, to, t));
    };
    SetBasis({LerpUnclamped(m_prev.origin, m_last.origin, t), glide(m_prev.normal, m_last.normal),
              glide(m_prev.front, m_last.front), glide(m_prev.right, m_last.right)});
}

void PositionOnTrack::Reset()
{
    distanceFromStart = alongTrackSpline = acrossTrackSpline = 0;
    pos2dX = pos2dZ = speed2dX = speed2dZ = radiusInv = 0;
    laneEntry.ResetLane();
    trackItem = nullptr;
    valid = m_prevBasisValid = false;
    m_basisCache.Reset();
}

void PositionOnTrack::OnChangeWorldOrigin(Vector3 offset)
{
    // Both ends of the glide must shift, or Update would sweep across the offset.
    m_last.origin -= offset;
    m_prev.origin -= offset;
    basisOrigin -= offset;
}

float PositionOnTrack::GetHeightAboveTrack() const
{
    return valid ? Dot(m_state.position - basisOrigin, basisNormal) : 0;
}

PositionOnTrack::Frame PositionOnTrack::FrameByRays() const
{
    constexpr uint32_t roadLayer = MaskOf(LayerRoad);
    // Rays start 2 m above the car and are 20 m long, so they find road down to 18 m below its
    // position.
    const Vector3 above = m_state.position + Up * 2.0f;
    const Vector3 back = above - m_state.front * m_dimensions.lengthRear;
    const Vector3 starts[] = {back, above + m_state.front * m_dimensions.lengthFront,
                              back + m_state.right * (m_dimensions.width / 2)};
    Vector3 ground[3];
    for (int i = 0; i < 3; ++i)
    {
        const RayHit hit = CastRay({.origin = starts[i], .direction = -Up, .distance = 20, .layers = roadLayer});
        if (hit.collider == 0)
            return {m_state.position, m_state.up, m_state.front, m_state.right};
        ground[i] = hit.point;
    }
    const Vector3 front = Normalize(ground[1] - ground[0]), right = Normalize(ground[2] - ground[0]);
    // The order matters: front (0, 0, 1) cross right (1, 0, 0) gives (0, 1, 0), which is up.
    return {ground[0], Normalize(Cross(front, right)), front, right};
}
