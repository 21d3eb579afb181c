#pragma once
#include "engine/Object.h"
#include <span>

// The one curve of the road: centre line, borders, lanes, racing line. A smooth curve through its points, measured along
// the straight lines between them. Sampling and projecting use world points; whoever moves the object calls
// OnUpdateWorldTransform(). The object's scale stays 1. Main thread only.
class TrackSpline : public Component
{
public:
    // Kept by who samples the same curve again and again: the coefficients of the segment it is on.
    struct SampleCache
    {
        const TrackSpline* spline = nullptr;
        uint32_t version = 0;
        int index = -1;                        // end point of the segment
        Vector3 c0, c1, c2, c3;                // point(t) = c0 + t (c1 + t (c2 + t c3)), t from 0 to 1
        float dInv = 0;                        // 1 / length of the segment

        void Reset() { *this = {}; }
    };

    enum class Projection
    {
        Inside,
        Before,                                // the point lies before the start
        After,
    };

    struct ProjectedPoint
    {
        Projection projection = Projection::Inside;
        int segment = 0;
        float t = 0;                           // on the segment
        Vector3 position;                      // nearest point on the line
        Vector3 direction;                     // of the segment, as long as it is
        float along = 0;                       // metres from the start
        float across = 0;                      // metres, positive to the right
    };

    int pointCount() const { return int(m_localPoints.size()); }
    float length() const { return m_distances.size() < 2 ? 0 : m_distances.back(); }
    float GetDistanceAt(int index) const { return m_distances[size_t(index)]; }
    Vector3 GetLocalPoint(int index) const { return m_localPoints[size_t(index)]; }
    Vector3 GetWorldPoint(int index) const { return m_worldPoints[size_t(index)]; }
    Vector3 GetWorldVelocity(int index) const { return m_worldVelocities[size_t(index)]; }
    const std::vector<Vector3>& localPoints() const { return m_localPoints; }
    const std::vector<Vector3>& worldPoints() const { return m_worldPoints; }

    void SetLocalPoints(std::span<const Vector3> points);      // none, or at least two
    void SetWorldPoints(std::span<const Vector3> points);
    void OnUpdateWorldTransform();                              // after its object moved
    void OnChangeWorldOrigin(Vector3 offset);                   // the world points only

    // `vel` and `acc` are by the segment's t, not by metres. Before the start and past the end the curve goes on as it was.
    Vector3 SamplePoint(float distance, SampleCache& cache) const;
    Vector3 SamplePoint(float distance, SampleCache& cache, Vector3& vel) const;
    Vector3 SamplePoint(float distance, SampleCache& cache, Vector3& vel, Vector3& acc) const;
    Vector3 SamplePoint(float distance) const;

    ProjectedPoint ProjectPoint(Vector3 point) const;
    ProjectedPoint ProjectPointOnArc(Vector3 point) const;     // faster, for lines that do not wind: those of a road piece
    ProjectedPoint ProjectPointOnSegment(Vector3 point, int segment) const;
    ProjectedPoint ProjectPointContinuously(Vector3 point, int& segment) const;   // remembers where it was; -1 at first

    // Radius of a curve in metres: positive to the right, negative to the left, infinite where it is straight.
    static float CalcCurvature(Vector3 vel, Vector3 acc);

    // Writes one radius for each of the equal steps from `distance` on; returns how many there were before the end.
    int Traverse(float stepLength, int stepCount, float distance, std::span<float> radii) const;

    // The highest speed at which a car can still brake for the bends ahead. Accelerations in m/s².
    float GetMaxSpeed(float startDistance, float speed, float sideAccel, float brakeAccel, float minStepLength) const;

    void Awake() override { OnUpdateWorldTransform(); }

    // Spare: spare/TrackSpline.cpp
    bool closed() const { return m_closed; }
    void SetClosed(bool closed);                                // a loop; its last point is its first one

    // For whoever draws a road
    void FlipX();
    void FlipZ(float zOrigin = 0);
    void Reverse();
    void AlignZeroX();
    void AlignFirstX();
    void ShiftLeft();                                           // by one point: the first becomes the last
    void ShiftRight();
    void Smooth();
    void ResetY();                                              // in the world
    void ProjectToGround();                                     // points over no ground keep their height
    void AlignZeroPivotOnly();                                  // these move the object, and the curve stays
    void ResetTransform();
    void ResetScale();

private:
    void Build();
    void CloseLoop();
    int SegmentAt(float distance) const;                        // index of its end point
    void Fill(SampleCache& cache, int index) const;
    void FindSegment(float distance, SampleCache& cache) const;
    void Measure(Vector3 point, float sqrAcross, ProjectedPoint& result) const;

    std::vector<Vector3> m_localPoints, m_localVelocities;      // velocities: tangents of length 1 inside the curve
    std::vector<Vector3> m_worldPoints, m_worldVelocities;
    std::vector<float> m_distances;                             // from point 0
    uint32_t m_version = 0;                                     // of the world points, for caches
    bool m_closed = false;
};
