#pragma once
// A road as a line of points, for a look at it as a whole: how high it climbs, and how it fits on a map.
#include "engine/Math.h"
#include <vector>

class IBaseTrack;

class TrackHeights
{
public:
    TrackHeights(const IBaseTrack& track, float finishDistance);

    std::vector<Vector3> trackScheme;          // the middle of the road, from the origin on, to a little beyond the finish
    int startPointIndex = 0, finishPointIndex = 0;
    float trackLength = 0;                     // metres from the start to the scheme's end
    float minHeight = 0, maxHeight = 0, avgHeight = 0, finishHeight = 0;       // metres
    float heightVariance = 0;                  // metres by which heights usually differ from the average
    Bounds bounds;                             // of the origin and all points

private:
    void DetermineTrackBounds();
};

class TrackMinimapBuilder : public TrackHeights
{
public:
    using TrackHeights::TrackHeights;

    Color zeroHeightColor{1, 1, 1, 1};
    Color avgNegativeHeightColor{1, 0.92f, 0.016f, 1}, maxNegativeHeightColor{1, 0, 0, 1};
    Color avgPositiveHeightColor{0, 1, 0, 1}, maxPositiveHeightColor{0, 0, 1, 1};

    // As large as fits, in the middle. x and z are places in the rectangle, y is the height from -1 to 1.
    // None for a straight road.
    std::vector<Vector3> Build(const Rect& viewport, float padding) const;
    Color HeightColor(float normalizedHeight) const;

    // Spare
    float heightColorChangeBorder() const { return m_heightColorChangeBorder; }
    void SetHeightColorChangeBorder(float height) { m_heightColorChangeBorder = std::clamp(height, 0.05f, 0.95f); }

private:
    float m_heightColorChangeBorder = 0.25f;   // the height that has the average colour
};
