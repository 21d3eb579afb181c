#pragma once
#include "track/traffic/TrafficData.h"

class PositionOnTrack;

// The lanes of one side of the road, as new traffic sees them: where the last car is, and which lane stays free for a while.
class TrafficLaneController
{
public:
    struct Lane
    {
        int id = 0;                            // signed: below 0 it is an oncoming one
        bool hasCar = false;
        float lastCarPos = 0;                  // of the farthest car, also after that has gone; metres from the road's start
        float blockedUntil = 0;                // metres from the road's start; it was the free lane up to here
        float beyondLine = 0;                  // metres by which the last car was put ahead of the spawn line
        float nextCarGap = 0;                  // metres from the last car to the next, without what each is put ahead

        float lastLinePos() const { return lastCarPos - beyondLine; }
        float nextCarPos() const { return std::max(lastLinePos() + nextCarGap, blockedUntil + nextCarGap / 2); }
    };

    TrafficLaneController(bool forward, int count, const TrafficData& data);

    std::vector<Lane> lanes;                   // in the order of their ids

    void FindLastCars(const std::vector<const PositionOnTrack*>& traffic);
    void UpdateCurrentFreeLane(float spawnDistance);
    bool IsFreeLane(const Lane& lane, float spawnDistance) const;              // also the one before, for some more metres
    int curFreeLane() const { return m_curFreeLane; }                          // counted from the centre line

    static int ChangeNextFreeLane(int curLane, int prevLane, int maxLane, bool ignorePrevLanePrevent);

    // Spare
    int prevFreeLane() const { return m_prevFreeLane; }                        // 0 before it first moved

private:
    const TrafficData& m_data;
    int m_curFreeLane, m_prevFreeLane = 0;
    float m_distToChangeFreeLane = 0, m_distToTakePrevFreeLane = 0;            // metres from the road's start
};
