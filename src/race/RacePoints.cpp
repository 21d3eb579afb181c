/*
 * Places trigger gates along the road from the stage's list of points and tracks which of them the
 * player has taken. A touch comes from physics or from a distance check that forgives; both end in
 * the same signal, on which the manager counts and passes the news on. Misses are found only when
 * the manager is asked with the player's distance.
 */
#include "race/RacePoints.h"
#include "audio/Audio.h"
#include "driving/PlayerCar.h"
#include "engine/Resources.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "race/Race.h"
#include "track/Track.h"

// One point

void RacePoint::Awake()
{
    CapsuleCollider& gate = object().Add<CapsuleCollider>();
    gate.isTrigger = true;
    gate.radius = 1.8f;
    gate.height = 6;
    if (const auto light = LoadResource<SceneObject>("Prefabs/Race/RacePoint"))
        Instantiate(*light, &object());
}

void RacePoint::OnTriggerEnter(Collider& collider)
{
    // Without the first test a second collider of the same car would count the point again. A
    // missed point can still be taken by coming back to it.
    if (isTouched() || !collider.object().GetInParents<PlayerCar>())
        return;
    Touch();
    SoundFxManager::PlayUI(SoundFxType::Whoosh);
}

void RacePoint::Touch()
{
    // Set before the signal, so that listeners already see the point as touched.
    m_state = State::Touched;
    for (ParticleSystem* light : object().GetAllInChildren<ParticleSystem>())
        light->playsAtOnce ? light->Stop() : light->Play();    // the glow ends in a burst
    RacePointTouchEvent.Raise();
}

bool RacePoint::CheckIfMissed(float distanceFromStart, float missDistance, bool isBoosted)
{
    // Exactly at the limit is not yet a miss: with a point at 500 m and 5 m allowed, 505 passes
    // and 505.1 is too far. A point is reported once, as it then leaves Ahead.
    if (m_state != State::Ahead || distanceFromStart <= location.distance + missDistance)
        return false;
    if (isBoosted)
        Touch();
    else
        m_state = State::Missed;
    return true;
}

void RacePoint::OnChangeWorldOrigin(Vector3 originOffset)
{
    transform().SetPosition(transform().position() - originOffset);
}

// All points

static float WidthOnSide(const TrackItem& item, float across)  // metres from the middle to the border
{
    return std::abs((across < 0 ? item.invLeftBorder : item.fwdRightBorder)->GetLocalPoint(0).x);
}

void RacePointsManager::Init(const StageMetaVask& stage)
{
    const IBaseTrack& track = *RaceGameCtx::instance->track;
    for (const RacePointLocation& location : stage.racePoints)
    {
        const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(track, location.distance);
        TrackSpline::SampleCache cache;
        const RoadFrame road = item.GetBasisVectors(location.distance - item.distanceFromStart, cache);
        SceneObject& object = NewObject("race point", &this->object());
        // The stage gives a share of the half width on that side: -0.5 with the left border 4 m
        // away becomes -2 m.
        const float across = WidthOnSide(item, location.horzDistance) * location.horzDistance;
        object.transform().SetPose(road.origin + road.right * across, LookRotation(road.front, road.normal));
        RacePoint& point = object.Add<RacePoint>();
        point.location = location;
        point.across = across;
        point.RacePointTouchEvent.Add([this]
        {
            ++m_numTouched;
            RacePointTouchEvent.Raise();
            QueryRacePointsCount();
        });
        m_points.push_back(point);
    }
    QueryRacePointsCount();
}

const RacePoint* RacePointsManager::FindNearestRacePoint(float distanceFromStart) const
{
    const RacePoint* nearest = nullptr;
    for (const Ref<RacePoint>& point : m_points)
    {
        const float distance = point->location.distance;
        // Missed points count too while they lie ahead, as after a reset further back. The stage's
        // order need not be by distance, so all are compared.
        if (point->state() != RacePoint::State::Touched && distance >= distanceFromStart && (!nearest || distance < nearest->location.distance))
            nearest = point.get();
    }
    return nearest;
}

Vector2 RacePointsManager::GetDistanceToNearestRacePoint(const PositionOnTrack& car) const
{
    const RacePoint* point = FindNearestRacePoint(car.distanceFromStart);
    if (!point || !car.trackItem)
        return {};
    // Metres become a share of the half width, as in the stage: 2 m left of 4 gives -0.5, so a
    // point at 0.5 is 1.0 away.
    const float across = car.acrossTrackSpline / WidthOnSide(*car.trackItem, car.acrossTrackSpline);
    return {point->location.horzDistance - across, point->location.distance - car.distanceFromStart};
}

bool RacePointsManager::UpdateAndCheckMissedRacePoints(float distanceFromStart, float missDistance, bool isBoosted)
{
    bool isMissed = false;
    for (const Ref<RacePoint>& point : m_points)
    {
        if (!point->CheckIfMissed(distanceFromStart, missDistance, isBoosted))
            continue;
        isMissed = true;
        QueryRacePointsCount();
        // An unforgiven miss ends the search; further ones are found by the next call. After a
        // forgiven one the search goes on without the boost, yet the result is still true.
        if (!isBoosted)
            break;
        RacePointBoostedEvent.Raise();
        isBoosted = false;
    }
    return isMissed;
}

void RacePointsManager::TouchAllUpTo(float distanceFromStart)
{
    for (const Ref<RacePoint>& point : m_points)
        point->CheckIfMissed(distanceFromStart, 0, true);
}
