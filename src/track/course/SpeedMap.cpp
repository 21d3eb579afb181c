/*
 * Samples a road at even steps up to its finish, then works out how fast a car may go at each
 * point and how long a stretch takes it. Init comes first; without points the map is empty and
 * there is no travel time. A map shares its point numbers with the calculator, so a travel time
 * needs a map made from the same samples.
 */
#include "track/course/SpeedMap.h"
#include "data/records/StageRecords.h"
#include "track/Track.h"
#include "vehicle/Car.h"
#include <limits>

SpeedMap::SpeedMap(std::vector<float> maxSpeeds, float stepLength) : m_maxSpeeds(std::move(maxSpeeds)), m_stepLength(stepLength)
{
}

float SpeedMap::GetMaxSpeed(int point) const
{
    // An empty map takes any number; otherwise the point must lie within the map, as it is not
    // checked here.
    return m_maxSpeeds.empty() ? std::numeric_limits<float>::max() : m_maxSpeeds[size_t(point)];
}

void SpeedMapCalculator::Init(const IBaseTrack& track, const StageMetaVask& stage)
{
    constexpr int mostPoints = 5000;
    Clear();
    // The old points are gone by now, so a refused road does not keep those of the road before.
    if (!track.length() || !track.IsSupportSpeedMap() || stage.finishDistance <= 0)
        return;
    const int count = std::min(stage.finishDistance + 1, mostPoints);
    // A finish at 3000 m gives 3001 points 1 m apart, one at 10000 m gives 5000 points some 2 m
    // apart. There are at least two points, so the divisor is not 0.
    m_stepLength = float(stage.finishDistance) / float(count - 1);
    TrackSpline::SampleCache cache;
    const TrackItem* item = track.GetFirstTrackItem();
    for (int i = 0; i < count; ++i)
    {
        const float distance = float(i) * m_stepLength;
        // Distances only grow, so the search goes on from the item found last.
        while (item->next && distance >= item->next->distanceFromStart)
            item = item->next;
        const RoadFrame road = item->GetBasisVectors(distance - item->distanceFromStart, cache);
        m_points.push_back({road.front, road.right, road.right * road.radiusInv});
    }
}

// The share of the tyres' grip that a bend leaves for speeding up and braking.
static float GripLeft(const AccelLimits& limits)
{
    // With 6 of 10 m/s² used sideways, the root of 1 - 0.36 leaves 0.8. Taking the larger value as
    // the most keeps the root from a negative number.
    const float side = std::abs(limits.sideAccel), most = std::max(limits.sideAccelMax, side);
    return most > 0 ? std::sqrt(1 - Square(side / most)) : 1;
}

SpeedMap SpeedMapCalculator::GetSpeedMap(const Car& car) const
{
    if (m_points.empty())
        return {};
    const float cap = 1.5f * car.CalcTopSpeed();
    const auto limitsAt = [&](const Point& point, float speed)
    {
        return car.CalcMaxAccel(1, speed, point.front, point.right, point.curvature);
    };

    std::vector<float> maxSpeeds;
    for (const Point& point : m_points)
    {
        float speed = 30;                      // m/s, a guess: how fast it may be depends on how hard the air presses it down
        for (int i = 0; i < 3; ++i)
            speed = std::min(limitsAt(point, speed).vMax, cap);
        maxSpeeds.push_back(speed);
    }

    // Backwards, since a car must brake before the bend. Twice, as if the road were closed.
    const int count = int(m_points.size());
    // The second pass takes over the speed left from point 0 and starts one point before the last,
    // since on a closed road the first and last points are one place.
    float speed = maxSpeeds.back();
    for (int pass = 0; pass < 2; ++pass)
        for (int i = count - 1 - pass; i >= 0; --i)
        {
            const AccelLimits limits = limitsAt(m_points[size_t(i)], speed);
            float& allowed = maxSpeeds[size_t(i)];
            speed = allowed = std::min({allowed, speed, limits.vMax, cap});
            const float brake = std::min(limits.brakeAccelBrake, GripLeft(limits) * limits.brakeAccelTyre) - limits.extAccelFront;
            // From 20 m/s, braking by 10 m/s² over 1 m, the point before may have the root of 420,
            // some 20.5 m/s. Without braking the speed is carried back as it is.
            if (brake > 0.001f)
                speed = std::sqrt(speed * speed + 2 * brake * m_stepLength);
        }
    return {std::move(maxSpeeds), m_stepLength};
}

std::optional<float> SpeedMapCalculator::GetDistanceTravelTime(const Car& car, const SpeedMap& map, float from, float to) const
{
    if (m_points.empty())
        return {};
    const auto pointAt = [this](float distance) { return std::clamp(int(distance / m_stepLength), 0, int(m_points.size()) - 1); };
    float speed = car.speedMPS(), time = 0;
    int gear = car.GetOptimalGear(speed, 0, 1, true);
    for (int i = pointAt(from), last = pointAt(to); i < last; ++i)
    {
        const Point &a = m_points[size_t(i)], &b = m_points[size_t(i + 1)];
        const float allowed = map.GetMaxSpeed(i), allowedNext = map.GetMaxSpeed(i + 1);
        const float start = std::min(speed, allowed);
        gear = car.GetOptimalGear(start, 0, gear, true);
        const AccelLimits limits = car.CalcMaxAccel(gear, start, Normalize(a.front + b.front), Normalize(a.right + b.right),
                                                    (a.curvature + b.curvature) / 2.0f);
        const float accel = limits.extAccelFront + std::min(limits.dragAccelEngine, GripLeft(limits) * limits.dragAccelTyre);
        const float reached = accel > 0.001f ? std::sqrt(start * start + 2 * m_stepLength * accel) : start;
        speed = std::min(reached, allowedNext);
        // Length over mean speed: 1 m from 10 to 12 m/s takes 2 / 22, some 0.09 s. The check
        // avoids a division by zero.
        if (start + speed > 0.01f)
            time += 2 * m_stepLength / (start + speed);
    }
    return time;
}
