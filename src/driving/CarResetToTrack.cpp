/*
 * Watches a racing car after each of its updates, finds out whether it is stuck and puts it back
 * on a free lane. Watch first deals with a car about to leave the land, then with a player's car
 * on its roof, and last with the reasons from DetectReason, which SuggestOrReset turns into an
 * offer or a reset. All these ways end in DoReset, which restarts the timers they share. The
 * component switches itself off once the car has finished or failed.
 */
#include "driving/CarResetToTrack.h"
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCarExtras.h"
#include "driving/input/PlayerCarControl.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"
#include "track/Track.h"
#include "vehicle/Surfaces.h"

static const GlobalParams::ResetParams& Tuning()
{
    return GlobalParams::instance().resetParams;
}

void CarResetToTrack::Awake()
{
    m_baseCar = Get<BaseCar>();
    m_racerCar = Get<RacerCar>();
    m_resetTimer = Tuning().respawnSuggestionSec;
    m_standTimer = Tuning().standTimeSec;
}

void CarResetToTrack::OnEnable()
{
    m_update = m_baseCar->PostUpdateEvent.Subscribe([this] { Watch(Time::Delta()); });
}

void CarResetToTrack::OnDisable()
{
    m_update.End();
    // Whoever set these has to add them again after the car is enabled anew.
    m_resetIgnoreTypes.clear();
    m_resetInfos.clear();
}

bool CarResetToTrack::isPlayer() const
{
    return bool(m_baseCar->cachedPlayerCar);
}

bool CarResetToTrack::IsRacing() const
{
    const RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(*m_racerCar);
    return info && !info->failed && !info->finished();
}

void CarResetToTrack::Watch(float delta)
{
    constexpr float stallsBelow = 400;                 // rpm
    // Keeps the engine from dying, so a car that was stopped hard can still drive off.
    if (m_baseCar->car->rpm() < stallsBelow)
        m_baseCar->car->SetRpm(stallsBelow);
    // Disabling ends the subscription through OnDisable, so Watch is not called again until
    // something enables the component.
    if (!IsRacing())
        return SetEnabled(false);
    constexpr float forgets = 45;                      // seconds
    // One reset is forgotten in 45 seconds, so after two in quick succession the count is back at
    // 0 after 90.
    m_putBack = std::max(m_putBack - delta / forgets, 0.0f);
    // This comes before the timers, for rivals and player alike, and neither asks IsIgnored nor
    // raises ResetEvent: waiting would only let the car fall. If no place is free, the usual
    // checks go on.
    if (IsLeavingLand() && DoReset())
        return;
    if (!isPlayer() || !HandleUpsideDown(delta))
        SuggestOrReset(DetectReason(delta), delta);
}

// Reasons

CarResetToTrack::ResetType CarResetToTrack::DetectReason(float delta)
{
    // The first match wins, and the order matters beyond that: several tests advance their own
    // timers or marks, so one that is not reached stands still in this frame. A limit of 0 in the
    // tuning switches off standing, lane distance or falling; water counts as falling and goes
    // with it.
    const PositionOnTrack& place = *m_baseCar->positionOnTrack;
    const bool isPlayerUpsideDown = isPlayer() && m_upsideDown;
    if (!isPlayerUpsideDown && IsStanding(delta))
        return ResetType::Stand;
    if (IsMovingBack())
        return ResetType::BackwardMove;
    if (isPlayer() && !m_upsideDown && IsInTrouble(delta))
        return ResetType::Other;
    if (Tuning().laneMaxDistance > 0 && std::abs(place.laneEntry.acrossLane) > Tuning().laneMaxDistance)
        return ResetType::MaxDistance;
    if (Tuning().fallMaxDistance > 0 && (IsInWater() || -place.GetHeightAboveTrack() > Tuning().fallMaxDistance))
        return ResetType::FallDown;
    return ResetType::None;
}

bool CarResetToTrack::IsStanding(float delta)
{
    const float time = Tuning().standTimeSec;
    if (time <= 0)
        return false;
    if (m_baseCar->curSpeedKPH() > Tuning().standMaxSpeedKPH || IsSlowOnRoadByWill())
    {
        // The timer differs from its full time only if the car has been standing, so the end of it
        // is reported once and not in each frame of driving.
        if (std::exchange(m_standTimer, time) != time)
            StandEvent.Raise(false, 0);
        return false;
    }
    m_standTimer -= delta;
    // With 5 seconds to stand and no delay, 2 seconds leave 3 on the timer, which reports 0.4.
    StandEvent.Raise(true, Clamp01(1 - m_standTimer / (time + m_standDelay)));
    return m_standTimer <= 0;
}

bool CarResetToTrack::IsMovingBack()
{
    const float distance = m_baseCar->positionOnTrack->distanceFromStart;
    // Measured from the furthest point reached, not from the last frame: a car that got to 200
    // metres and is now at 170 has gone back 30, however slowly. DoReset moves the mark, or a car
    // put down behind it would be caught again at once.
    m_maxTrackPosition = std::max(m_maxTrackPosition, distance);
    return m_maxTrackPosition - distance > Tuning().backTraverseDistance;
}

// It is shallow, so a car may stand in it right below the road.
bool CarResetToTrack::IsInWater() const
{
    const int water = RezoSurfaceManager::IndexOf(RezoSurfaceManager::Get("water"));
    for (int i = 0; i < WheelIndex::Count; ++i)
        if (m_baseCar->car->GetWheel(i).GetUserData() == water)
            return true;
    return false;
}

bool CarResetToTrack::IsOffRoad() const
{
    constexpr float verge = 2, deepest = 3;            // metres
    const PositionOnTrack& place = *m_baseCar->positionOnTrack;
    // A missing track item comes first, because the width is read from it. On a road 10 metres
    // wide the car is off beyond 7 metres from the middle. A product below 0.5 means it leans more
    // than 60 degrees from the road's normal.
    return !place.trackItem || std::abs(place.acrossTrackSpline) > place.trackItem->GetRoadWidth() / 2 + verge ||
           -place.GetHeightAboveTrack() > deepest || Dot(m_baseCar->state.up, place.basisNormal) < 0.5f || IsInWater();
}

bool CarResetToTrack::IsLeavingLand() const
{
    constexpr float ahead = 0.3f, highest = 100;       // seconds; metres that land rises above a car, or falls below it
    const Vector3 next = m_baseCar->state.position + m_baseCar->state.velocity * ahead;
    // The ray is cast only for a car that is off the road, which spares all others the cost. At 30
    // metres a second it probes 9 metres ahead, from 100 metres above the car to 100 below.
    return IsOffRoad() && !CastRay({next + Up * highest, -Up, 2 * highest, MaskOf(LayerRoad)}).collider;
}

bool CarResetToTrack::IsSlowOnRoadByWill() const
{
    const Car& car = *m_baseCar->car;
    float drive = car.accelerate(), brake = car.brake();
    if (car.gear() < 0)
        std::swap(drive, brake);                       // the pedal that stops it also drives it back
    // Not pressing the throttle says something only where the player has a pedal for it; otherwise
    // drive can be 0 without his doing.
    const bool hasLetGo = drive == 0 && PlayerCarControl::instance && PlayerCarControl::instance->HasThrottlePedal();
    return isPlayer() && !CarUtils::IsControlledByAI(*m_baseCar) && (hasLetGo || std::max(brake, car.handbrake()) > 0) && !IsOffRoad();
}

bool CarResetToTrack::IsInTrouble(float delta)
{
    return IsTooSlow(delta) || IsWrongWay();
}

bool CarResetToTrack::IsTooSlow(float delta)
{
    const bool isSlow = m_baseCar->curSpeedKPH() < Tuning().slowMoveSpeedKPH && !IsSlowOnRoadByWill();
    // One frame at speed, or one in which he brakes on the road, starts the count again.
    m_carTooSlowTimer = isSlow ? m_carTooSlowTimer + delta : 0;
    return m_carTooSlowTimer > Tuning().slowMoveTime;
}

// Works in two steps. Going above the high speed arms it; dropping below the low one then fires it
// once and starts a timer. With limits of 80 and 30, a fall from 90 to 20 fires, but one from 70
// to 20 does not.
bool CarResetToTrack::HasSlowedDown(float delta)
{
    const float speed = m_baseCar->curSpeedKPH();
    if (m_speedThresholdTimer > 0)
    {
        if (speed >= Tuning().slowMoveSpeedKPH)        // until then he may need it
            m_speedThresholdTimer -= delta;
        return true;
    }
    m_wasFast |= speed > Tuning().speedThresholdTestHiKPH;
    if (!m_wasFast || speed >= Tuning().speedThresholdTestLoKPH)
        return false;
    // Disarmed even when he braked on purpose, so that slowdown is not reported later when he lets
    // go of the brake.
    m_wasFast = false;
    if (IsSlowOnRoadByWill())
        return false;
    m_speedThresholdTimer = Tuning().speedThresholdExitTime;
    return true;
}

bool CarResetToTrack::IsWrongWay() const
{
    const float limit = -std::cos((Tuning().arsyVersyMinAngle - 90) * DegToRad);
    return m_baseCar->curSpeedKPH() > Tuning().arsyVersyMinSpeedKPH && m_baseCar->GetCarDirProjectionOnRoadDir() < limit;
}

// What follows from them

void CarResetToTrack::SuggestOrReset(ResetType reason, float delta)
{
    if (!isPlayer())
    {
        // A rival gets no offer and no waiting time here, though MakeReset may still ignore the
        // reason.
        if (reason != ResetType::None)
            MakeReset(reason);
        return;
    }
    bool suggests = reason != ResetType::None;
    if (!suggests)
    {
        // Only an unbroken spell of trouble runs the timer down; one frame without a reason gives
        // the player the full time again.
        m_resetTimer = Tuning().respawnSuggestionSec;
        suggests = HasSlowedDown(delta);               // he may want help, but perhaps drives on by himself
    }
    else if (!IsIgnored(reason))
    {
        // For an ignored reason the timer stands still, but the offer stays on, so the player can
        // still ask for help himself.
        m_resetTimer -= delta;
        if (m_resetTimer < 0)
            suggests = MakeReset(reason);
    }
    GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({.suggestOn = suggests});
}

void CarResetToTrack::AddResetIgnoreTypes(std::initializer_list<ResetType> types)
{
    m_resetIgnoreTypes.insert(m_resetIgnoreTypes.end(), types);
}

bool CarResetToTrack::IsIgnored(ResetType reason) const
{
    // At or before the start line no reason is ignored.
    if (m_baseCar->positionOnTrack->distanceFromStart <= 0)
        return false;
    const auto has = [this](ResetType type) { return std::ranges::find(m_resetIgnoreTypes, type) != m_resetIgnoreTypes.end(); };
    // All does not cover Other, which has to be listed by itself.
    return has(reason) || (has(ResetType::All) && reason != ResetType::None && reason != ResetType::Other);
}

bool CarResetToTrack::MakeReset(ResetType reason)
{
    if (RaceGameCtx::instance->isPlaying)
    {
        // Raised before the check, so during play a race mode also hears of a rival's reason that
        // leads to no reset.
        ResetEvent.Raise(reason);
        if (IsIgnored(reason))
            return false;
    }
    return DoReset();
}

// A free place a little ahead of a car that was so many metres along the road, or behind it where others leave no room. Null when
// there is none.
static const TrackLane* FindFreeLane(const IBaseTrack& track, float before, float& offset)
{
    constexpr float step = 5, gapToCars = 10, noFinish = 0.01f;      // metres
    const float finish = RaceGameCtx::instance ? RaceGameCtx::instance->finishDistance : 0;
    float wanted = std::max(before, 0.0f) + Tuning().forwardOffset;
    // Near the finish the car is put as far before it as it would otherwise be put ahead. A finish
    // of 0 means that there is none.
    if (finish > noFinish && wanted > finish)
        wanted = finish - Tuning().forwardOffset;
    float furthest = finish > noFinish ? finish : std::numeric_limits<float>::max();
    if (RaceGameCtx::instance)
        for (const RacerCarRaceInfo& racer : RaceGameCtx::instance->racers)      // nobody gains a place by it
            if (const float distance = racer.distanceFromStart(); distance > before && !racer.failed && !racer.finished())
                furthest = std::min(furthest, distance);
    TrackLane* lane = nullptr;
    const auto isPlaceAhead = [&]
    {
        return BaseTrackExtensions::FindFreePosition(track, wanted, step, gapToCars, lane, offset) &&
               lane->parent->distanceFromStart + offset <= furthest;
    };
    // There may be no room: racers are close ahead, or a queue reaches back over the finish from those who have arrived.
    while (!isPlaceAhead())
        if (!((wanted -= step) >= 0))                  // also where physics has lost the car, and this is no number
            return nullptr;
    return lane;
}

bool CarResetToTrack::DoReset()
{
    if (isPlayer())
        GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({.suggestOn = false});
    // All this is reset before a place is sought, so after a failure the waiting times begin anew
    // too, instead of a fresh search in each frame.
    m_wasFast = false;
    m_speedThresholdTimer = -1;
    if (std::exchange(m_standTimer, Tuning().standTimeSec) != Tuning().standTimeSec)
        StandEvent.Raise(false, 0);
    m_resetTimer = Tuning().respawnSuggestionSec;      // or a car that is put back standing would be moved on in each frame
    m_carTooSlowTimer = 0;

    const IBaseTrack* track = CurrentTrack();
    float offset = 0;
    const TrackLane* lane = track ? FindFreeLane(*track, m_baseCar->positionOnTrack->distanceFromStart, offset) : nullptr;
    if (!lane)
        return false;

    Vector3 tangent;
    TrackSpline::SampleCache cache;
    const Vector3 place = lane->spline->SamplePoint(offset, cache, tangent);
    tangent = Normalize(tangent);
    // The first reset gives full speed. After two in quick succession the factor is 2.5 - 2, so
    // half, and after three it is 0 and the car starts from a stand. The count goes up only
    // afterwards, so this reset does not slow itself.
    const float speed = CarUtils::KPH2MPS(Tuning().resetSpeedKPH) * Clamp01(oftenPutBack - m_putBack);
    m_baseCar->SetSpawnPosition(place, LookRotation(tangent), tangent * speed);
    ++m_putBack;
    Car& car = *m_baseCar->car;
    // The pedals, wheel and perhaps reverse gear from before would otherwise carry over to the new
    // place.
    car.SetAccelerate(0);
    car.SetBrake(0);
    car.SetGear(1);
    car.SetSteer(0, false);
    m_maxTrackPosition = m_baseCar->positionOnTrack->distanceFromStart;
    if (PlayerRespawner* respawner = Get<PlayerRespawner>())
        respawner->DoRespawn();
    PutBackEvent.Raise();
    return true;
}

// Upside down

// The angle between road and car, seen along one axis of the world.
static float AngleBetween(float roadY, float roadSide, float carY, float carSide)
{
    // On a flat road the normal lies at 90 degrees; a car on its side points to 0, which gives 90.
    return std::abs(std::fmod((std::atan2(carY, carSide) - std::atan2(roadY, roadSide)) * RadToDeg, 360.0f));
}

bool CarResetToTrack::IsUpsideDown() const
{
    const Vector3 road = m_baseCar->positionOnTrack->basisNormal, car = m_baseCar->state.up;
    const float forward = Tuning().upsideDownAbsoluteAngleForward, side = Tuning().upsideDownAbsoluteAngleSide;
    // Pitch and roll have limits of their own, and a limit of 0 leaves that direction out.
    return (forward > 0 && AngleBetween(road.y, road.z, car.y, car.z) >= forward) || (side > 0 && AngleBetween(road.y, road.x, car.y, car.x) >= side);
}

void CarResetToTrack::SetUpsideDown(bool upsideDown, float progress)
{
    m_upsideDown = upsideDown;
    if (isPlayer())
        GlobalEventSystem<PlayerCarUpsideDownEvent>::Raise({.upsideDown = upsideDown, .resetProgress = progress});
}

// True when this is all that matters in this frame.
bool CarResetToTrack::HandleUpsideDown(float delta)
{
    const float time = Tuning().upsideDownTimeSec;
    if (time <= 0)
        return false;
    if (IsUpsideDown())
    {
        if (m_resetUpsideDownTimer < 0)
            m_resetUpsideDownTimer = time;
    }
    else if (m_resetUpsideDownTimer < 0)
        return false;
    else if (Length(m_baseCar->state.angularVelocity) <= Tuning().upsideDownMaxAngularMagnitudeForResetTimer)
    {
        m_resetUpsideDownTimer = -1;
        SetUpsideDown(false, 0);
    }
    if (m_resetUpsideDownTimer <= 0)
        return false;
    // Taken before the time is subtracted, so the first frame reports 0; with 3 seconds in all,
    // 1.5 left gives 0.5.
    const float progress = (time - m_resetUpsideDownTimer) / time;
    m_resetUpsideDownTimer -= delta;
    SetUpsideDown(true, progress);
    if (m_resetUpsideDownTimer > 0)
        return true;
    m_resetUpsideDownTimer = -1;
    // If no place is free the car still counts as upside down, and the next frame in which it lies
    // so starts the full time again.
    if (DoReset())
    {
        ResetEvent.Raise(ResetType::UpsideDown);
        SetUpsideDown(false, 0);
    }
    return true;
}
