#pragma once
// Lights over the road that the player must drive through, in the race through points.
#include "core/DependencyInjector.h"
#include "core/FloatingOrigin.h"
#include "data/records/StageRecords.h"
#include "engine/Signal.h"

class PositionOnTrack;

class RacePoint : public FloatingObject
{
public:
    enum class State { Ahead, Touched, Missed };

    RacePointLocation location;
    float across = 0;                                  // metres right of the road's middle
    Signal<> RacePointTouchEvent;

    State state() const { return m_state; }
    bool isTouched() const { return m_state == State::Touched; }
    bool isMissed() const { return m_state == State::Missed; }
    bool CheckIfMissed(float distanceFromStart, float missDistance, bool isBoosted);   // boosted it counts as touched

    void Awake() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnChangeWorldOrigin(Vector3 originOffset) override;

private:
    void Touch();

    State m_state = State::Ahead;
};

class RacePointsManager : public Component, public ITransientDependency
{
public:
    Signal<> RacePointTouchEvent;
    Signal<> RacePointBoostedEvent;                    // a missed one was forgiven
    Signal<int, int> RacePointsCountChangeEvent;       // left, all

    void Init(const StageMetaVask& stage);
    void QueryRacePointsCount() { RacePointsCountChangeEvent.Raise(int(m_points.size()) - m_numTouched, int(m_points.size())); }
    const RacePoint* FindNearestRacePoint(float distanceFromStart) const;      // the next one ahead; null behind the last

    // Where the next one is, for the radar: x across the road, -1 to 1, to the car; y metres ahead. Zero when there is none.
    Vector2 GetDistanceToNearestRacePoint(const PositionOnTrack& car) const;

    // Whether the player has passed one, by more than so many metres. Boosted the first one is forgiven.
    bool UpdateAndCheckMissedRacePoints(float distanceFromStart, float missDistance, bool isBoosted);
    void TouchAllUpTo(float distanceFromStart);        // but for those missed

    // Spare
    bool IsAllRacePointsTouched() const { return m_numTouched >= int(m_points.size()); }

private:
    std::vector<Ref<RacePoint>> m_points;              // in the stage's order
    int m_numTouched = 0;                              // with those forgiven
};
