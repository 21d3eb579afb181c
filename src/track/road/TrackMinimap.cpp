/*
 * Samples the centre line of the road from its first piece to beyond the finish, then measures
 * heights and bounds. The finish index must be settled before measuring, which reads the finish
 * height through it. The map and its colours build on these results: points are scaled into a
 * rectangle, and heights become values from -1 to 1 that select a colour.
 */
#include "track/road/TrackMinimap.h"
#include "track/Track.h"
#include <limits>

TrackHeights::TrackHeights(const IBaseTrack& track, float finishDistance)
{
    constexpr float beyondFinish = 250;        // metres
    startPointIndex = finishPointIndex = -1;
    const TrackItem* item = track.GetFirstTrackItem();
    const Vector3 origin = item ? item->trackSpline->GetWorldPoint(0) : Vector3();
    for (; item && trackLength <= finishDistance + beyondFinish; item = item->next)
    {
        // Later pieces skip their first point, which is the last one of the piece before.
        for (int i = trackScheme.empty() ? 0 : 1; i < item->trackSpline->pointCount(); ++i)
        {
            const int index = int(trackScheme.size());
            const float distance = item->distanceFromStart + item->trackSpline->GetDistanceAt(i);
            if (startPointIndex < 0 && distance >= 0)
                startPointIndex = index;
            if (finishPointIndex < 0 && distance > finishDistance)
                finishPointIndex = index;
            trackScheme.push_back(item->trackSpline->GetWorldPoint(i) - origin);
        }
        trackLength = item->distanceFromStart + item->length;
    }
    startPointIndex = std::max(startPointIndex, 0);
    // A road that ends before the finish uses its last point instead.
    if (finishPointIndex < 0)
        finishPointIndex = std::max(int(trackScheme.size()) - 1, 0);
    DetermineTrackBounds();
}

void TrackHeights::DetermineTrackBounds()
{
    if (trackScheme.empty())
        return;
    minHeight = maxHeight = trackScheme[0].y;
    const float count = float(trackScheme.size());
    for (const Vector3& point : trackScheme)
    {
        bounds.Add(point);
        minHeight = std::min(minHeight, point.y);
        maxHeight = std::max(maxHeight, point.y);
        avgHeight += point.y / count;
    }
    finishHeight = trackScheme[size_t(finishPointIndex)].y;
    float squares = 0;
    // A second pass, because the average must be complete first. Heights of 0 and 10 m average 5
    // and give a deviation of 5.
    for (const Vector3& point : trackScheme)
        squares += Square(point.y - avgHeight) / count;
    heightVariance = std::sqrt(squares);
}

std::vector<Vector3> TrackMinimapBuilder::Build(const Rect& viewport, float padding) const
{
    const Vector3 size = bounds.extents * 2.0f, lowest = bounds.Min(), highest = bounds.Max();
    if (size.x < std::numeric_limits<float>::min() || size.z < std::numeric_limits<float>::min())
        return {};
    // The tighter direction sets the scale for both. A road of 1000 by 500 m in a 220 by 220
    // rectangle with padding 10 gets 0.2, so left is 10 and bottom 60. The padding must stay below
    // half of each side.
    const float scale = 1 / std::max(size.x / (viewport.width - 2 * padding), size.z / (viewport.height - 2 * padding));
    const float left = (viewport.width - size.x * scale) / 2, bottom = (viewport.height - size.z * scale) / 2;
    std::vector<Vector3> fitted;
    for (const Vector3& point : trackScheme)
    {
        // Climbs and dips are scaled separately: with extremes of -20 and 50 m, -10 becomes -0.5
        // and 25 becomes 0.5.
        const float most = point.y < 0 ? -lowest.y : highest.y;
        fitted.push_back(
            {left + (point.x - lowest.x) * scale, most > 0 ? point.y / most : point.y, bottom + (point.z - lowest.z) * scale});
    }
    return fitted;
}

Color TrackMinimapBuilder::HeightColor(float normalizedHeight) const
{
    const bool isLow = normalizedHeight < 0;
    const float height = std::abs(normalizedHeight), border = m_heightColorChangeBorder;
    const Color& average = isLow ? avgNegativeHeightColor : avgPositiveHeightColor;
    // With the border at 0.25, a height of 0.125 is halfway from zero to average colour, and 0.625
    // halfway from average to maximum. The setter's limits keep both divisors above zero.
    return height <= border
               ? Lerp(zeroHeightColor, average, height / border)
               : Lerp(average, isLow ? maxNegativeHeightColor : maxPositiveHeightColor, (height - border) / (1 - border));
}
