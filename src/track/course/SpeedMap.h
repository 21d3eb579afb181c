#pragma once
// How fast a car can be at each place of a road with a finish: by its grip in the bends, and by its brakes before them.
#include "engine/Math.h"
#include <optional>
#include <vector>

class Car;
class IBaseTrack;
struct StageMetaVask;

class SpeedMap                                 // of one car; an empty one sets no limit
{
public:
    SpeedMap() = default;
    SpeedMap(std::vector<float> maxSpeeds, float stepLength);

    int pointCount() const { return int(m_maxSpeeds.size()); }
    float GetMaxSpeed(int point) const;        // m/s

    // Spare
    float GetMaxSpeed(float distance) const;   // m/s; beyond the finish the road begins anew

private:
    std::vector<float> m_maxSpeeds;
    float m_stepLength = 1;                    // metres from point to point
};

class SpeedMapCalculator
{
public:
    void Init(const IBaseTrack& track, const StageMetaVask& stage);            // an endless road has no map
    void Clear() { m_points.clear(); }

    SpeedMap GetSpeedMap(const Car& car) const;                                // some thousand points: only when it is needed
    std::optional<float> GetDistanceTravelTime(const Car& car, const SpeedMap& map, float from, float to) const;   // seconds

private:
    struct Point
    {
        Vector3 front, right;                  // of the road
        Vector3 curvature;                     // to the middle of the bend, 1/m
    };

    std::vector<Point> m_points;
    float m_stepLength = 1;                    // metres from point to point
};
