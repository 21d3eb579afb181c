#pragma once
// The road is a chain of pieces. Each has a centre line, borders, lanes, and a frame of directions at every point.
// Signed lane ids: +k is forward lane k, -k reverse lane k, 1 next to the centre line. A reverse lane runs backwards.
#include "track/road/TrackSpline.h"

class BaseCar;
class PositionOnTrack;
class TrackItem;
class TrackLane;

// A car in its lane's list of cars.
class LaneEntry
{
public:
    explicit LaneEntry(BaseCar* car = nullptr, const PositionOnTrack* where = nullptr) : owner(car), position(where) {}
    LaneEntry(const LaneEntry&) = delete;
    ~LaneEntry() { ResetLane(); }

    BaseCar* const owner;
    const PositionOnTrack* const position;
    TrackLane* lane = nullptr;
    float alongLane = 0;                       // metres along the lane's own direction
    float acrossLane = 0;                      // metres, positive to the right of it
    LaneEntry* next = nullptr;
    LaneEntry* prev = nullptr;

    void TryAddToClosestLane(TrackItem& item, Vector3 carPosition);    // keeps its lane within 0.4 lane widths of it
    void TryAddToLane(TrackLane* lane, Vector3 carPosition, bool force);
    void AddToLane(TrackLane* lane, float along, float across);
    void ResetLane() { ChangeLane(nullptr); }

private:
    void ChangeLane(TrackLane* lane);
};

class TrackLane : public Component
{
public:
    float width = 3.6f;                        // metres
    int laneId = 0;                            // 1-based within its direction
    bool isInverseMove = false;                // it runs against the road
    uint32_t carGroups = 0xFFFFFFFF;           // TrafficData::CarGroup flags that may drive here
    Ref<TrackItem> parent;
    Ref<TrackLane> leftLane, rightLane;        // of the same direction, in this piece
    Ref<TrackSpline> spline;
    Fresh<TrackLane*> prev, next;              // in the lane's own direction, across pieces

    LaneEntry* firstEntry() const { return m_first; }     // ordered by alongLane
    int laneIdDirected() const { return isInverseMove ? -laneId : laneId; }
    float length() const { return spline->length(); }

    void AddLaneEntry(LaneEntry& entry);
    void RemoveLaneEntry(LaneEntry& entry);
    void Clear();                              // forgets its cars and neighbours
    void OnDisable() override { Clear(); }

    // Spare
    LaneEntry* lastEntry() const;
    int vehiclesCount() const;
    void GetClosestEntries(float along, LaneEntry*& before, LaneEntry*& after) const;

    // The first car further than `offsetFromStart` along the road, up to `maxDistFromStart`. An empty lane ends the search.
    LaneEntry* GetForwardEntry(float offsetFromStart, float maxDistFromStart) const;

private:
    Fresh<LaneEntry*> m_first;
};

struct TrackItemMetrics
{
    float length = 0, fwdLanesWidth = 0, revLanesWidth = 0;    // metres
    float width() const { return fwdLanesWidth + revLanesWidth; }
};

struct RoadFrame
{
    Vector3 origin, normal, front, right;
    float radiusInv = 0;                       // signed curvature, 1/m: positive to the right, 0 on a straight
};

class TrackItem : public Component
{
public:
    float distanceFromStart = 0;               // of the piece's start, metres
    float length = 0, initialLength = 0;       // of the centre line: now, and as the template was made
    int forwardLanes = 0;                      // the others run against the road; a one-way road has none
    Fresh<TrackItem*> next, prev;
    Ref<TrackSpline> trackSpline, fwdLeftBorder, fwdRightBorder, invLeftBorder, invRightBorder;
    std::vector<Ref<TrackLane>> lanes;         // forward ones, then reverse ones
    Ref<SceneObject> connectPoint;             // where the next piece begins
    bool hasSoftMiddle = false;                // grass or cobbles between the directions

    // Once for a template: finds its lines and lanes by their names. Throws with the name of what is missing.
    void CreateFromGenParams();
    void MakeMirrored();                       // of a straight piece

    // Its builder places it and calls, in this order, after every move the first one only:
    void OnUpdateTransform();
    void OnAfterSpawned();
    void OnBeforeDespawned();

    void LinkNext(TrackItem& item);            // both pieces and all their lanes
    void Unlink();

    bool HasLane(int signedLaneId) const
    {
        return signedLaneId != 0 && signedLaneId <= forwardLanes && signedLaneId >= forwardLanes - int(lanes.size());
    }
    TrackLane& GetLane(int signedLaneId) const;
    RoadFrame GetBasisVectors(float distance, TrackSpline::SampleCache& cache) const;
    float SqrDistanceFromMiddle(Vector3 point) const { return Dot(point - m_middle, point - m_middle); }
    TrackItemMetrics GetTrackMetrics() const;
    float GetRoadWidth() const;

    Signal<TrackItem&> spawned;                // for what stands on it

    // Spare
    void LinkPrev(TrackItem& item) { item.LinkNext(*this); }
    void GetRoadWidth(float& leftWidth, float& leftCenterOffset, float& rightWidth, float& rightCenterOffset) const;   // of each half

private:
    void PopulateLanes();
    void PrepareColliders();
    void CalcBasisVectors();

    Vector3 m_middle;                          // halfway along the centre line, in the world
    std::vector<Vector3> m_normalVectors, m_rightVectors, m_frontVectors;   // at each point of the centre line
};

// Values from the template beside its TrackItem.
class TrackItemGenParams : public Component
{
public:
    bool isEnabled = true, canUseAtRasing = false, useAsBackSegment = false;
    std::vector<Ref<SceneObject>> treeVariants;                             // one of them is shown
    std::string roadside = "gravel", middle = "grass";                      // grounds beside its road, and between the directions
    std::string language = "EN";                                            // of the arches over it
    float roadEdge = 12.5f;                                                 // metres from its middle
};
