#include "race/StandInDriver.h"
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "driving/RacerCar.h"
#include "engine/Time.h"
#include "race/RaceManager.h"
#include "race/RacePoints.h"
#include "race/modes/BaseRace.h"
#include "race/modes/FreeRideRace.h"
#include "track/Track.h"

void StandInDriver::Awake()
{
    m_car = Get<BaseCar>();
    m_points = RaceGameCtx::instance->raceManager->Get<RacePointsManager>();
    usesNitro = !m_points && !RaceContextData::IsStageType(StageType::CleanRide);
    m_hunts = RaceContextData::IsStageType(StageType::Police) || RaceContextData::IsStageType(StageType::Elimination);
    driftShare = !RaceContextData::IsStageType(StageType::Drift) ? 0 : isClumsy ? 0.8f : 1;
    m_racingLine = std::make_unique<RacingLineCarTarget>(*m_car);
    if (isClumsy)
        m_hands = std::make_unique<ClumsyHands>(*Get<PlayerCar>(), Random::RangeInt(0, INT_MAX));      // other slips at each attempt
}

void StandInDriver::OnEnable()
{
    m_car->aiAgent->SetTargetInputProvider(this);
}

void StandInDriver::OnDisable()
{
    if (!m_car)
        return;
    m_car->aiAgent->SetTargetInputProvider(nullptr);
    m_car->aiAgent->extSpeedLimitMPS = 0;
}

void StandInDriver::FixedUpdate()
{
    m_car->aiAgent->extSpeedLimitMPS = GetSpeedLimit();
    if (driftShare > 0 && RaceGameCtx::instance->isPlaying)
        Drift();
    if (m_hands && !m_swings && RaceGameCtx::instance->isPlaying)
        m_hands->Drive();
    CarNitro& nitro = *m_car->cachedRacerCar->nitro;
    if (m_car->car->brake() > 0)
        nitro.SetActivated(false);
    else if (usesNitro && m_car->car->accelerate() > 0.9f)
        nitro.SetActivated(true);
}

// Gathers speed, then swings from side to side until it is spent: a key held down, and a pull at the handbrake for each swing.
// A car with much grip soon rolls straight again: he pulls once more whenever the slide gives way, as long as he has speed to spare.
// He keeps to his side of the road, and drives on straight while a bend is too tight or somebody is in the way. A beginner
// takes the whole road, looks out for nobody and pulls once.
void StandInDriver::Drift()
{
    constexpr float widest = 4, narrowest = 1.6f, toEdge = 4.2f;    // metres of a swing, and what he leaves beside it
    constexpr float fastEnough = 140;                  // km/h, as the next two
    const float begins = m_hands ? 90 : 110, ends = m_hands ? 70 : 80;
    constexpr float pull = 0.35f;                      // seconds
    constexpr float leastSlide = 15;                   // degrees
    const TrackItem& road = *m_car->positionOnTrack->trackItem;
    const float middle = m_hands ? 0 : (road.fwdLeftBorder->GetLocalPoint(0).x + road.fwdRightBorder->GetLocalPoint(0).x) / 2;
    const float swing = m_hands ? widest : std::clamp(road.GetRoadWidth() / 2 - toEdge, narrowest, widest);
    const float soon = GetPlaceAcrossSoon() - middle;
    m_swingTime += Time::FixedStep;
    if (!m_swings || soon * m_swingSide < -swing)
    {
        m_swingSide = Sign(soon);
        m_swingTime = 0;
    }
    const float speed = m_car->curSpeedKPH();
    const bool maySwing = m_hands || (CarUtils::GetRoadSpeedLimit(*m_car) >= m_car->state.speedMPS && IsFreeAhead(middle, swing));
    m_swings = maySwing && speed > (m_swings ? ends : begins) && Repeat(m_car->positionOnTrack->distanceFromStart / 800, 1) < driftShare;
    m_car->aiAgent->SetEnabled(!m_swings && !m_hands);
    if (m_swings)
    {
        PlayerCar& player = *Get<PlayerCar>();
        const DriftController& drift = *player.driftController;
        const bool pullsAgain = !m_hands && speed > begins && drift.isDrift() && drift.driftAngle() < leastSlide;
        player.ApplyInputControl(m_swingSide, speed < fastEnough ? 1 : 0.5f, 0, m_swingTime < pull || pullsAgain, true, false, 0);
    }
    else
        m_car->car->SetHandbrake(0);
}

// Where he would be if he went on straight: in a bend that is further out than his speed across the road tells.
float StandInDriver::GetPlaceAcrossSoon() const
{
    constexpr float soon = 1;                          // seconds
    const PositionOnTrack& place = *m_car->positionOnTrack;
    TrackItem* item = place.trackItem.get();
    float along, across;
    const Vector3 there = m_car->state.position + m_car->state.velocity * soon;
    return BaseTrackExtensions::FindTrackItem(*CurrentTrack(), item, there, along, across) ? across : place.pos2dX;
}

// No traffic where he would swing in the next second.
bool StandInDriver::IsFreeAhead(float middle, float swing) const
{
    constexpr float behind = 5, ahead = 10, beside = 3;        // metres that he keeps free
    const PositionOnTrack& place = *m_car->positionOnTrack;
    return std::ranges::none_of(RaceGameCtx::instance->carsManager->trafficCars, [&](const Ref<BaseCar>& car)
    {
        const PositionOnTrack& other = *car->positionOnTrack;
        const float gap = other.distanceFromStart - place.distanceFromStart;
        const bool isNear = other.valid && gap > -behind && gap < ahead + place.speed2dZ - other.speed2dZ;
        return isNear && std::abs(other.pos2dX - middle) < swing + beside;
    });
}

const RacePoint* StandInDriver::NextPoint() const
{
    return m_points ? m_points->FindNearestRacePoint(m_car->positionOnTrack->distanceFromStart) : nullptr;
}

// Slow enough to get across to the next point before it comes, and to stay behind traffic that would be there at the same time.
float StandInDriver::GetSpeedLimit() const
{
    constexpr float nearEnough = 1.5f, passesUntil = 100;              // metres
    constexpr float sideSpeed = 1, slowest = 14, fastest = 40;     // m/s
    constexpr float margin = 1;                        // seconds
    const PositionOnTrack& place = *m_car->positionOnTrack;
    if (const BaseCar* prey = Prey())
        return GetRammingSpeed(*prey->positionOnTrack);
    if (const FreeRideRace* ride = FreeRideRace::instance())
        return ride->GetSpeedForChallenge();
    if (RaceContextData::IsStageType(StageType::CleanRide))
        return GetPatientSpeed();
    const RacePoint* point = NextPoint();
    if (!point)
        return 0;
    const float way = point->location.distance - place.distanceFromStart;
    const float aside = std::abs(point->across - place.pos2dX) - nearEnough;
    float seconds = aside > 0 ? 1.5f + aside / sideSpeed : 0;
    for (const Ref<BaseCar>& car : RaceGameCtx::instance->carsManager->trafficCars)
    {
        const PositionOnTrack& other = *car->positionOnTrack;
        const bool isInLine = std::abs(other.pos2dX - point->across) < 2.5f && other.distanceFromStart > place.distanceFromStart;
        if (!isInLine || other.speed2dZ < 5 || way > passesUntil)
            continue;
        const float isThereIn = (point->location.distance - other.distanceFromStart) / other.speed2dZ;
        if (std::abs(isThereIn - way / std::max(place.speed2dZ, slowest)) < 2 * margin)
            seconds = std::max(seconds, isThereIn + margin);
    }
    const float unhurried = m_hands ? std::min(fastest, GetPatientSpeed()) : fastest;
    return seconds > 0 ? std::clamp(way / seconds, slowest, unhurried) : unhurried;
}

// Where one slip ends the race he is as slow as the clock allows, and arrives a few seconds early.
float StandInDriver::GetPatientSpeed() const
{
    constexpr float haste = 1.15f, slowest = 20;       // the first makes up for bends; m/s
    constexpr float early = 4;                         // seconds
    const auto* race = dynamic_cast<const TimeLimitedRace*>(RaceGameCtx::instance->raceManager->currentRace());
    if (!race)
        return 0;
    const float way = RaceGameCtx::instance->finishDistance - m_car->positionOnTrack->distanceFromStart;
    return std::max(haste * way / std::max(race->GetPlayerTime() - early, 1.0f), slowest);
}

// The nearest rival ahead that still drives; when all are behind, the first of them.
const BaseCar* StandInDriver::Prey() const
{
    if (!m_hunts)
        return nullptr;
    const BaseCar* prey = nullptr;
    for (const RacerCarRaceInfo& racer : RaceGameCtx::instance->racers)    // the first in front
        if (!racer.finished() && racer.racerCar != m_car->cachedRacerCar)
            if (!prey || racer.distanceFromStart() > m_car->positionOnTrack->distanceFromStart - 5)
                prey = &racer.baseCar();
    return prey;
}

// Hard enough to hurt, not so hard that he flies; who has overshot lets it pass again.
float StandInDriver::GetRammingSpeed(const PositionOnTrack& prey) const
{
    constexpr float faster = 12, slower = 10, slowest = 14;    // m/s; with less, both would crawl on together
    const float ahead = prey.distanceFromStart - m_car->positionOnTrack->distanceFromStart;
    if (ahead > 40)
        return 0;
    return std::max(prey.speed2dZ + (ahead > 3 ? faster : -slower), slowest);
}

RezoAIApi::CarTargetInput StandInDriver::GetTargetInput()
{
    constexpr float carLength = 6, anyEdge = 100;      // metres; the AI stays on the road
    RezoAIApi::CarTargetInput target = m_racingLine->GetTargetInput();
    if (const RacePoint* point = NextPoint())
    {
        target.targetX = point->across;
        target.targetT = 0;
    }
    if (const BaseCar* prey = Prey())
    {
        target.targetUid = prey->aiAgent->uid;
        target.targetX = prey->positionOnTrack->pos2dX;
        const float behind = m_car->positionOnTrack->distanceFromStart - prey->positionOnTrack->distanceFromStart;
        if (behind > carLength)                        // who is in its way would never meet it again
        {
            target.targetUid = -1;
            target.targetX = target.targetX > 0 ? -anyEdge : anyEdge;
        }
        target.targetT = 0;
    }
    return target;
}
