/*
 * Looks up the speed limit at a distance, blending between evenly spaced points; without points
 * there is no limit.
 */
#include "track/course/SpeedMap.h"
#include <limits>

float SpeedMap::GetMaxSpeed(float distance) const
{
    if (m_maxSpeeds.empty())
        return std::numeric_limits<float>::max();
    // The last point closes the lap. With 5 points 10 metres apart, 47 wraps to 7 and blends 70%
    // of the way from point 0 to point 1.
    const float place = Repeat(distance, m_stepLength * float(pointCount() - 1)) / m_stepLength;
    const int point = std::min(int(place), pointCount() - 1);
    return Lerp(m_maxSpeeds[size_t(point)], m_maxSpeeds[size_t((point + 1) % pointCount())], place - float(point));
}
