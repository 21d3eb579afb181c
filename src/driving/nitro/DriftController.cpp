/*
 * Runs a small state machine once a frame that turns the car's slip angle into drifts and nitro.
 * No becomes Drift when the car goes forward fast enough and slips enough; Drift becomes Change
 * when it straightens; Change returns to Drift on a new slip, or to No after too long a wait.
 * Rewards add up while it slides, and End reports the sum once the state is No. A collision clears
 * everything through Forget instead, and watching resumes some time after the contact ends.
 */
#include "driving/nitro/DriftController.h"
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"

float SlipAngle(const BaseCar::State& state)
{
    if (state.speedMPS < 0.01f)
        return 0;
    const Vector3 course = state.velocity / state.speedMPS;
    // Sine and cosine of the angle go to atan2, so the sign tells the side and backwards gives up
    // to 180. With the nose along z, up along y and a course along x, the result is 90.
    return std::atan2(Dot(state.up, Cross(state.front, course)), Dot(state.front, course)) * RadToDeg;
}

float SlidesFrom(float speedKPH)
{
    // Halfway, at 75 km/h, it takes 15 degrees.
    return Lerp(20, 10, (speedKPH - 30) / 90);
}

void DriftController::Awake()
{
    m_car = Get<BaseCar>();
}

void DriftController::OnEnable()
{
    Forget();
    m_stopped = false;
}

void DriftController::Update()
{
    Watch(Time::Delta());
}

void DriftController::Watch(float delta)
{
    if (!m_driftEnabled)
        return;
    // Once the delay has run out it stays negative, and this test no longer counts.
    if (m_enableDelay >= 0 && (m_enableDelay -= delta) > 0)
        return;
    // DisableDrift sets the flag, and it waits here until drifting is enabled again and the delay
    // is over.
    if (std::exchange(m_stopped, false))
        return;

    const BaseCar::State& state = m_car->state;
    const float speed = m_car->curSpeedKPH(), slip = SlipAngle(state);
    const bool isForward = Dot(state.front, state.velocity) > 0;
    m_driftAng = std::abs(slip);
    m_combo = false;
    if (speed <= driftBeginVelocityLimit)
        m_driftState = DriftState::No;

    if (m_driftState == DriftState::No)
    {
        // Runs in each frame without a drift; as it clears the reward, a drift is reported just
        // once.
        End();
        if (speed > driftBeginVelocityLimit && isForward && m_driftAng > SlidesFrom(speed))
            Begin();
    }
    // Not an else of the block above: a drift that has just begun slides, and is paid, in the same
    // frame.
    if (m_driftState == DriftState::Drift)
        Slide(delta, slip, isForward);
    else if (m_driftState == DriftState::Change)
        WaitForOtherSide(delta, slip, isForward);

    m_drift = m_driftState != DriftState::No && m_driftTime > driftBeginPointsTimeLimit;
    UpdateDriftReward();
}

// Tells of the drift that is over before a new one may begin: who counts drifts would end the new one otherwise.
void DriftController::End()
{
    if (m_driftNitroReward > 0)
        DriftCompletedEvent.Raise(m_driftNitroReward, m_driftTimeSide);
    m_noDriftTime = m_prevSign = 0;
    m_driftTime = m_driftTimeSide = m_driftTimeSidePrev = m_driftNitroReward = 0;
    m_numCombo = 0;
}

void DriftController::Begin()
{
    m_driftState = DriftState::Drift;
    m_oneSideDriftAngleDeg = 0;
    m_prevHeading = Heading();
    DriftStartedEvent.Raise();
}

float DriftController::Heading() const
{
    return std::atan2(m_car->state.front.x, m_car->state.front.z) * RadToDeg;
}

void DriftController::Slide(float delta, float slip, bool isForward)
{
    m_driftTime += delta;
    m_driftTimeSide += delta;
    const float heading = Heading();
    const float turned = DeltaAngle(m_prevHeading, heading);
    m_prevHeading = heading;
    // After a turn of 90 degrees or more, or while sliding backwards, a small slip does not end
    // the slide; a spin passes through such angles.
    if (isForward && std::abs(slip) < SlidesFrom(m_car->curSpeedKPH()) && std::abs(m_oneSideDriftAngleDeg) < 90)
    {
        m_driftState = DriftState::Change;
        m_noDriftTime = m_oneSideDriftAngleDeg = 0;
        return;
    }
    m_prevSign = Sign(slip);
    m_oneSideDriftAngleDeg += turned;
    if (std::abs(m_oneSideDriftAngleDeg) <= 360)
        return;
    // Keeps the rest: 365 degrees become 5, and the next circle goes on from there.
    m_oneSideDriftAngleDeg -= 360 * Sign(m_oneSideDriftAngleDeg);
    Turn360CompletedEvent.Raise();
}

void DriftController::WaitForOtherSide(float delta, float slip, bool isForward)
{
    // m_driftTimeSide stands still here, so waiting earns nothing.
    m_noDriftTime += delta;
    m_driftTime += delta;
    if (m_noDriftTime > driftNoDriftTimeLimit)
    {
        m_driftState = DriftState::No;
        return;
    }
    if (!isForward || std::abs(slip) <= SlidesFrom(m_car->curSpeedKPH()))
        return;
    m_driftState = DriftState::Drift;
    // Sliding back to the same side goes on with the drift but sets the count of combos to 0.
    m_combo = Sign(slip) != m_prevSign && m_driftTimeSide > comboReadyTimeLimit;
    m_numCombo = m_combo ? m_numCombo + 1 : 0;
}

void DriftController::UpdateDriftReward()
{
    if (m_driftState != DriftState::Drift || m_driftTimeSide <= 0)
        return;
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player)
    {
        m_driftState = DriftState::No;
        return;
    }
    const GlobalParams::NitroParams& params = GlobalParams::instance().nitroParams;
    // Only sliding not yet paid. The frame in which the car straightened is paid when it slides
    // again.
    const float time = m_driftTimeSide - m_driftTimeSidePrev;
    const float lane = player->baseCar->positionOnTrack->isInOppositeWay() ? params.oppositeDriftK : 1;
    const int seconds = std::clamp(int(m_driftTimeSide), 0, params.maxComboCount);
    // With a base of 2, a limit of 5 and 3.4 s of sliding the rate is 6; a frame of 0.02 s then
    // pays 0.12, times the factor for the opposite lane.
    const float rate = params.baseDriftRewardNitro * (m_driftTimeSide > 1 ? float(seconds) : 1);
    const float reward = time * lane * rate;
    m_driftTimeSidePrev = m_driftTimeSide;
    m_driftNitroReward += reward;
    currentFrameNitroBonus += reward;
    DriftProgressEvent.Raise({.totalPoints = m_driftNitroReward, .currentFramePoints = reward, .currentFrameDriftTime = time});
}

// Collisions and other ends

void DriftController::Forget()
{
    m_driftState = DriftState::No;
    m_drift = m_combo = false;
    m_driftAng = m_noDriftTime = m_driftTime = m_driftTimeSide = m_driftTimeSidePrev = 0;
    m_driftNitroReward = m_oneSideDriftAngleDeg = m_prevSign = 0;
    m_numCombo = 0;
}

void DriftController::DriftFail(const Collision* collision)
{
    // Before the event, so that the next End finds no reward and completes nothing.
    Forget();
    const bool isCar = collision && collision->layer == LayerTraffic;
    DriftFailedEvent.Raise(isCar ? DriftFailCause::HitCar : collision ? DriftFailCause::HitFence : DriftFailCause::Other);
}

void DriftController::EnableDrift(float enableDelay)
{
    m_driftEnabled = true;
    m_enableDelay = enableDelay;
}

void DriftController::DisableDrift(const Collision* collision)
{
    if (m_driftState != DriftState::No)
        DriftFail(collision);
    m_stopped = true;
    m_driftEnabled = false;
}

void DriftController::OnCollisionEnter(const Collision& collision)
{
    DisableDrift(&collision);
}

void DriftController::OnCollisionExit(const Collision&)
{
    EnableDrift(GlobalParams::instance().timeParams.collisionNoTricksTime);
}
