#pragma once
#include "track/road/TrackItem.h"

struct CarDimensions                           // metres from the car's origin
{
    float width = 1.8f, height = 1.4f, lengthFront = 2.1f, lengthRear = 2.1f;

    float length() const { return lengthFront + lengthRear; }
};

// A car as it stands at this physics step.
struct CarState
{
    Vector3 position, velocity;
    Vector3 up{0, 1, 0}, front{0, 0, 1}, right{1, 0, 0};
};

// Where a car is on the road. Its car steps it after each physics step; readers check `valid`.
class PositionOnTrack
{
public:
    PositionOnTrack(BaseCar* car, const CarState& state, const CarDimensions& dimensions);

    LaneEntry laneEntry;
    float distanceFromStart = 0;               // metres along the road
    float alongTrackSpline = 0, acrossTrackSpline = 0;   // on the piece's centre line; positive to the right
    float pos2dX = 0, pos2dZ = 0;              // road coordinates: across and along
    float speed2dX = 0, speed2dZ = 0;          // m/s
    float radiusInv = 0;                       // curvature of the road here, 1/m
    Ref<TrackItem> trackItem;                  // remembered between steps
    Vector3 basisOrigin, basisNormal, basisFront, basisRight;   // the road under the car
    bool valid = false;                        // a piece and a lane were found
    int spawnLaneId = 0;                       // signed; where the spawner put it

    BaseCar* car() const { return laneEntry.owner; }
    bool isInOppositeWay() const { return laneEntry.lane && laneEntry.lane->isInverseMove; }
    float GetHeightAboveTrack() const;

    void FixedUpdate();
    void Update();                             // glides between two steps, for cameras and markers
    void Reset();                              // after a teleport
    void OnChangeWorldOrigin(Vector3 offset);

private:
    struct Frame
    {
        Vector3 origin, normal, front, right;
    };
    void SetBasis(const Frame& frame);
    Frame FrameByRays() const;                 // outside races there is no road to ask

    const CarState& m_state;
    const CarDimensions& m_dimensions;
    TrackSpline::SampleCache m_basisCache;
    Frame m_last, m_prev;                      // of the latest two physics steps
    double m_lastStepTime = 0;
    bool m_prevBasisValid = false;
};
