/*
 * Finds the tricks a car does close to others and turns them, and its drifts, into nitro. Trigger
 * boxes around the car keep a list of near cars, each with a mask of the sides it touches, and
 * Watch tests these cars against the table of kinds once a frame. Short tricks complete when their
 * time is up and join a chain; long ones pay by the frame. Drifts are passed on from the
 * DriftController. CarNitroRecovery listens to the resulting events and fills the CarNitro.
 */
#include "driving/nitro/TrickDetector.h"
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/RacerCar.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include <ranges>

using CarSide = TrafficTrigger::CarSide;
using RezoAIApi::CarType;

// Kinds of tricks

// A trick that needs another car goes on as long as isOn says so, of a car that touches the sensors on these sides.
struct TrickKind
{
    TrickType type = TrickType::None;
    const char* title = nullptr;                       // its text
    bool isLong = false;
    GlobalParams::TrickInfo GlobalParams::TrickParams::*tuning = nullptr;      // null: it pays nothing by itself
    bool (*isOn)(CarType other, int sides, bool isDrifting) = nullptr;
};

static constexpr TrickKind trickKinds[] = {
    {TrickType::SlipStream, "#trick_slipstream", true, &GlobalParams::TrickParams::trickSlipStream,
     [](CarType other, int sides, bool) { return other != CarType::Traffic && sides & TrafficTrigger::AtFront; }},
    {TrickType::SideClose, "#trick_risk", false, &GlobalParams::TrickParams::trickSideClose,
     [](CarType other, int sides, bool isDrifting)
     {
         // A car at the left or right is enough; one only in front or behind counts just while
         // drifting. So a mask of 8 fails on a straight drive and passes in a drift.
         return (other == CarType::Traffic || other == CarType::Cop) && (sides & TrafficTrigger::AtSide || (sides && isDrifting));
     }},
    {TrickType::Drift, "#trick_drift", true},          // the DriftController tells when
};

static const TrickKind& KindOf(TrickType type)
{
    // Static, because a reference to it is returned for types that the table lacks.
    static constexpr TrickKind unknown;
    const auto found = std::ranges::find(trickKinds, type, &TrickKind::type);
    return found == std::end(trickKinds) ? unknown : *found;
}

static const GlobalParams::TrickInfo& ParamsOf(TrickType type)
{
    // All zero, so a drift, which has no tuning of its own, begins with a timer of 0.
    static const GlobalParams::TrickInfo others{.minTrickTimeSec = 0, .baseRewardNitro = 0, .comboRewardMult = 0, .comboRewardMaxMult = 0};
    const auto tuning = KindOf(type).tuning;
    return tuning ? GlobalParams::instance().tricks.*tuning : others;
}

const char* GetTrickTitle(TrickType type)
{
    return KindOf(type).title;
}

bool IsLongTrick(TrickType type)
{
    return KindOf(type).isLong;
}

// Sensors

BaseCar* TrafficTrigger::OtherCar(const Collider& collider) const
{
    BaseCar* car = collider.object().GetInParents<BaseCar>();
    // The boxes hang below their own car and would report it too. A collider without a car gives
    // null either way.
    return car == object().GetInParents<BaseCar>() ? nullptr : car;
}

void TrafficTrigger::OnTriggerEnter(Collider& collider)
{
    if (BaseCar* car = OtherCar(collider))
        OnCarEnter.Raise(*car, carSide);
}

void TrafficTrigger::OnTriggerExit(Collider& collider)
{
    if (BaseCar* car = OtherCar(collider))
        OnCarExit.Raise(*car, carSide);
}

TrickDetector& TrickDetector::AddTo(RacerCar& car)
{
    SceneObject& object = NewObject("Trick Detector", &car.object());
    // Set before Init, because AddSensor copies the layer to each box. The object then sleeps
    // until OnRaceStarted wakes it.
    object.SetLayer(LayerTrickSensors);
    object.SetActive(false);
    TrickDetector& detector = object.Add<TrickDetector>();
    detector.Init(car);
    return detector;
}

void TrickDetector::Init(RacerCar& racer)
{
    m_racerCar = racer;
    m_driftController = racer.Get<DriftController>();
    m_nearCars.reserve(8);
    m_currentTricks.reserve(8);
    m_comboTricks.reserve(8);

    BaseCar& car = *racer.baseCar;
    const GlobalParams::TrickParams& params = GlobalParams::instance().tricks;
    const Vector3 center = car.bounds.center, size = car.bounds.extents * 2.0f;
    // Half the car plus half the sensor puts the box right against the car: with a car 2 m wide
    // and a sensor of 1 m, its centre is 1.5 m out and it reaches from 1 to 2 m.
    const Vector3 side{(size.x + params.sideSensorWidth) / 2, 0, 0};
    const Vector3 front{0, 0, (size.z + params.fwdSensorLength) / 2}, back{0, 0, (size.z + params.backSensorLength) / 2};
    AddSensor("leftTrigger", TrafficTrigger::AtLeftSide, center - side, {params.sideSensorWidth, 1, params.sideSensorLength});
    AddSensor("rightTrigger", TrafficTrigger::AtRightSide, center + side, {params.sideSensorWidth, 1, params.sideSensorLength});
    AddSensor("frontTrigger", TrafficTrigger::AtFront, center + front, {params.fwdSensorWidth, 1, params.fwdSensorLength});
    AddSensor("backTrigger", TrafficTrigger::AtRear, center - back, {params.backSensorWidth, 1, params.backSensorLength});

    m_collisionEnter = car.CollisionEnterEvent.Subscribe([this](const Collision&) { OnCollision(); });
    m_collisionExit = car.CollisionExitEvent.Subscribe([this](const Collision&) { OnCollisionEnded(); });
    m_update = car.PostUpdateEvent.Subscribe([this] { Watch(Time::Delta()); });
    m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](const RaceStartedEvent&) { OnRaceStarted(); });
    if (RaceGameCtx::instance && RaceGameCtx::instance->isPlaying)     // a rival who joins on the way
        OnRaceStarted();
}

void TrickDetector::AddSensor(const char* name, CarSide side, Vector3 center, Vector3 size)
{
    SceneObject& sensor = NewObject(name, &object());
    sensor.SetLayer(object().layer());
    BoxCollider& box = sensor.Add<BoxCollider>();
    box.isTrigger = true;
    box.center = center;
    box.size = size;
    TrafficTrigger& trigger = sensor.Add<TrafficTrigger>();
    trigger.carSide = side;
    trigger.OnCarEnter.Add([this](BaseCar& car, CarSide at) { DoOnCarAdded(car, at); });
    trigger.OnCarExit.Add([this](BaseCar& car, CarSide at) { DoOnCarRemoved(car, at); });
}

void TrickDetector::DoOnCarAdded(BaseCar& car, CarSide side)
{
    // One entry for each car, whatever the number of boxes it touches: left and front make 1 | 4 =
    // 5.
    NearCar* near = Find(car);
    if (!near)
    {
        near = &m_nearCars.emplace_back();
        near->car = car;
        near->despawn = car.DespawnEvent.Subscribe([this](BaseCar& gone) { Forget(gone); });
    }
    near->carSide |= side;
}

void TrickDetector::DoOnCarRemoved(BaseCar& car, CarSide side)
{
    // The entry stays even when no side is left, because it remembers which tricks with this car
    // are completed. Forget removes it.
    if (NearCar* near = Find(car))
        near->carSide &= ~side;
}

// Cars are used again. A trick beside this one still pays, but lets go of it, or it would count for the next.
void TrickDetector::Forget(const BaseCar& car)
{
    for (int type = 0; type < int(TrickType::Count); ++type)
        if (IsLongTrick(TrickType(type)))
            Cancel(TrickType(type), &car);
    for (TrickInfo& trick : m_currentTricks)
        if (trick.car == &car)
            trick.car = nullptr;
    // With the entry gone, Check can no longer cancel a short trick begun with this car, so its
    // timer runs to the end.
    std::erase_if(m_nearCars, [&car](const NearCar& near) { return near.car == &car; });
}

// The race

void TrickDetector::OnRaceStarted()
{
    // One start is enough: a second one would replace the subscriptions below.
    m_raceStarted.End();
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { OnRaceEnded(); });
    object().SetActive(true);
    if (!m_driftController)
        return;
    m_driftStarted = m_driftController->DriftStartedEvent.Subscribe([this] { Begin(TrickType::Drift, nullptr); });
    m_driftProgress = m_driftController->DriftProgressEvent.Subscribe([this](const DriftData& data)
    {
        // If CancelAll has dropped the trick, for instance at low speed, the rest of this drift is
        // not passed on and pays nothing here.
        if (const TrickInfo* trick = Find(TrickType::Drift, nullptr))
            DriftTrickEvent.Raise(*trick, data);
    });
    m_driftFailed = m_driftController->DriftFailedEvent.Subscribe([this](auto) { Cancel(TrickType::Drift, nullptr); });
    // Nothing is paid at the end, as each frame of the drift has already been.
    m_driftCompleted = m_driftController->DriftCompletedEvent.Subscribe([this](float, float) { Cancel(TrickType::Drift, nullptr); });
}

void TrickDetector::OnRaceEnded()
{
    for (Subscription* subscription : {&m_raceEnded, &m_driftStarted, &m_driftProgress, &m_driftFailed, &m_driftCompleted})
        subscription->End();
}

void TrickDetector::OnCollision()
{
    // Blocks MayDetect for as long as the contact lasts; the timeout only starts in
    // OnCollisionEnded. Until then -1 keeps both timers idle.
    m_hasCollision = true;
    m_collisionTimeout = m_trickComboTimer = -1;
    TrickFailedEvent.Raise();
    CancelAll();
}

void TrickDetector::OnCollisionEnded()
{
    m_hasCollision = false;
    m_collisionTimeout = GlobalParams::instance().timeParams.collisionNoTricksTime;
}

// Each frame

static bool RunsOut(float& timer, float delta)
{
    // True only in the frame in which the timer runs out. From 0.03 with steps of 0.02 it goes to
    // 0.01, then below 0, and rests at -1, which MayDetect takes as no timeout.
    if (timer <= 0 || (timer -= delta) > 0)
        return false;
    timer = -1;
    return true;
}

void TrickDetector::Watch(float delta)
{
    if (RaceGameCtx::IsCarFinished(*m_racerCar))
        return;
    RunsOut(m_collisionTimeout, delta);
    if (RunsOut(m_trickComboTimer, delta))
        m_comboTricks.clear();
    // Must come before the checks, which read the car of each entry.
    std::erase_if(m_nearCars, [](const NearCar& near) { return !near.car; });
    if (MayDetect())
        for (NearCar& near : m_nearCars)
            for (const TrickKind& kind : trickKinds)
                if (kind.isOn)
                    Check(kind, near, delta);

    for (size_t i = 0; i < m_currentTricks.size();)
    {
        TrickInfo& trick = m_currentTricks[i];
        // The timer of a long trick is counted in PayWhileItLasts; counting it here too would run
        // it at double speed.
        if (IsLongTrick(trick.type) || (trick.timer -= delta) > 0)
        {
            ++i;
            continue;
        }
        // Taken out before the erase, which leaves the reference pointing at another trick or past
        // the end. The index stays, since the next trick moves into this place.
        TrickInfo completed = std::move(trick);
        m_currentTricks.erase(m_currentTricks.begin() + ptrdiff_t(i));
        Complete(std::move(completed));
    }
}

bool TrickDetector::MayDetect()
{
    if (m_hasCollision || m_collisionTimeout >= 0)
        return false;
    if (m_racerCar->baseCar->curSpeedKPH() >= GlobalParams::instance().tricks.minSpeedKPH)
        return true;
    // Too slow also ends the running tricks and the chain, not just the search for new ones.
    CancelAll();
    return false;
}

bool TrickDetector::isDrifting() const
{
    return m_driftController && m_driftController->isDrift();
}

void TrickDetector::Check(const TrickKind& kind, NearCar& near, float delta)
{
    const bool isOn = kind.isOn(near.car->carType, near.carSide, isDrifting());
    // A completed trick matches none of the branches, so the same car cannot pay for it twice
    // while its entry lives.
    const TrickState state = near[kind.type];
    if (state == TrickState::None && isOn)
        Begin(kind.type, &near);
    else if (state == TrickState::InProgress && !isOn)
        Cancel(kind.type, near.car.get());
    else if (state == TrickState::InProgress && kind.isLong)
        PayWhileItLasts(*Find(kind.type, near.car.get()), delta);
}

void TrickDetector::PayWhileItLasts(TrickInfo& trick, float delta)
{
    const GlobalParams::TrickInfo& params = ParamsOf(trick.type);
    trick.timer -= delta;
    // The timer starts at the minimum time, and nothing is paid until it drops below 0.
    if (trick.timer >= 0)
        return;
    const float seconds = std::floor(-trick.timer - params.minTrickTimeSec);
    // With a minimum of 1 s and 4.5 s gone, the timer is -3.5 and seconds is 2; a multiplier of
    // 0.75 then gives a factor of 1.5. Early on, the lower bound keeps it at 1. The upper bound
    // must not be below 1, as std::clamp requires.
    const float factor = std::clamp(params.comboRewardMult * seconds, 1.0f, params.comboRewardMaxMult);
    const float reward = factor * delta * params.baseRewardNitro;
    trick.totalComboRewardNitro += reward;
    SlipStreamTrickEvent.Raise(trick, reward);
}

// Tricks

void TrickDetector::Begin(TrickType type, NearCar* near)
{
    m_currentTricks.push_back({.id = m_globalTrickId++, .type = type, .timer = ParamsOf(type).minTrickTimeSec});
    // A drift has no other car. Its trick keeps an empty one, and is found again by passing null.
    if (!near)
        return;
    m_currentTricks.back().car = near->car;
    (*near)[type] = TrickState::InProgress;
}

void TrickDetector::Cancel(TrickType type, const BaseCar* car)
{
    const TrickInfo* trick = Find(type, car);
    // Nothing to do for a trick that is already gone, so a drift may fail or complete after
    // CancelAll.
    if (!trick)
        return;
    if (NearCar* near = car ? Find(*car) : nullptr)
        (*near)[type] = TrickState::None;
    m_currentTricks.erase(m_currentTricks.begin() + (trick - m_currentTricks.data()));
}

void TrickDetector::CancelAll()
{
    // Completed stays as it is, or a car already passed would pay again after a collision.
    for (NearCar& near : m_nearCars)
        std::ranges::replace(near.tricks, TrickState::InProgress, TrickState::None);
    m_currentTricks.clear();
    m_comboTricks.clear();
}

void TrickDetector::Complete(TrickInfo trick)
{
    trick.isDrift = isDrifting();
    trick.isOpposite = m_racerCar->baseCar->positionOnTrack->isInOppositeWay();
    trick.nitroBooster = m_racerCar->nitro->booster;
    // Goes in before the reward is worked out, since ChainReward adds up the list with this trick
    // in it; the entry is overwritten below with the final count and reward.
    m_comboTricks.push_back(trick);
    // Starts anew with each completed trick, so a chain lives as long as the pauses are short
    // enough.
    m_trickComboTimer = GlobalParams::instance().tricks.trickComboTime;
    trick.comboCount = int(m_comboTricks.size());
    trick.totalComboRewardNitro = ChainReward(trick.type);
    m_comboTricks.back() = trick;
    if (NearCar* near = trick.car ? Find(*trick.car) : nullptr)
        (*near)[trick.type] = TrickState::Completed;
    TrickComboEvent.Raise(trick);
    TrickCompletedEvent.Raise(trick);
}

// Each trick of the chain counts more than the one before, up to a number of steps.
float TrickDetector::ChainReward(TrickType type) const
{
    const GlobalParams::TrickParams& params = GlobalParams::instance().tricks;
    float reward = 0, next = ParamsOf(type).baseRewardNitro;
    for (const TrickInfo& trick : m_comboTricks | std::views::take(std::max(params.trickSideClose.comboStepsMax, 0)))
    {
        // With a base of 10 and a multiplier of 1.5, three plain tricks pay 10, then 25, then
        // 47.5: each completion pays the sum over the chain so far. With at most 2 steps the third
        // pays 25 again.
        reward += next * (trick.isOpposite ? params.oppositeTrickK : 1) * (trick.isDrift ? params.withDriftTrickK : 1);
        next *= ParamsOf(trick.type).comboRewardMult;
    }
    return reward;
}

TrickInfo* TrickDetector::Find(TrickType type, const BaseCar* car)
{
    // A null car finds the drift, but also a short trick whose car has been let go; the type keeps
    // them apart.
    const auto found = std::ranges::find_if(m_currentTricks, [&](const TrickInfo& trick) { return trick.type == type && trick.car == car; });
    return found == m_currentTricks.end() ? nullptr : &*found;
}

TrickDetector::NearCar* TrickDetector::Find(const BaseCar& car)
{
    const auto found = std::ranges::find_if(m_nearCars, [&](const NearCar& near) { return near.car == &car; });
    return found == m_nearCars.end() ? nullptr : &*found;
}

// Nitro

void CarNitroRecovery::OnSpawn()
{
    TrickDetector* tricks = object().GetInChildren<TrickDetector>(true);
    // The detector must have been added before the car spawns, or its tricks fill nothing.
    if (!tricks)
        return;
    // Each kind of trick pays through one of these three events, so no nitro is counted twice:
    // short tricks when completed, drifts and slipstreams by the frame. Passing false lets the
    // nitro burn on while it fills, and AddNitro applies the booster, which the rewards do not
    // contain.
    m_completed = tricks->TrickCompletedEvent.Subscribe([this](const TrickInfo& trick) { Get<CarNitro>()->AddNitro(trick.totalComboRewardNitro, false); });
    m_drift = tricks->DriftTrickEvent.Subscribe([this](const TrickInfo&, const DriftData& data) { Get<CarNitro>()->AddNitro(data.currentFramePoints, false); });
    m_slipStream = tricks->SlipStreamTrickEvent.Subscribe([this](const TrickInfo&, float nitro) { Get<CarNitro>()->AddNitro(nitro, false); });
}

void CarNitroRecovery::OnDespawn()
{
    // OnSpawn subscribes afresh when the car is used again.
    m_completed.End();
    m_drift.End();
    m_slipStream.End();
}
