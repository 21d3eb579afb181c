/*
 * Switches a car between driving as traffic and chasing a racer. After each update of the car it
 * picks or keeps a target, compares the distance along the road with two limits and then runs the
 * behaviour machine, which gets its racer from here. A target is told which cops are after it, so
 * taking and releasing one must stay paired. Awake has to come first, as everything else uses the
 * two components found there, and the machine exists only from the spawn on.
 */
#include "driving/CopCar.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/ai/CopBehaviour.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "race/Race.h"

DESCRIBE(CopCar, STORED_AS("CopCar"));
TEMPLATE_COMPONENT(CopCar);

void CopCar::Awake()
{
    baseCar = Get<BaseCar>();
    racerCar = Get<RacerCar>();
    if (!baseCar || !racerCar)
        throw std::logic_error("A CopCar needs a BaseCar and a RacerCar that were added to its object before it");

    using Param = CarPerks::Param;
    constexpr auto perk = CarPerks::Perk::CopPowerUp;
    const GlobalParams::CopsParams& params = GlobalParams::instance().copsParams;
    CarPerks& perks = *racerCar->perks;
    // The values are stored once; from then on the perk is only switched on and off.
    perks.SetPerkParamValue(perk, Param::Torque, params.powerUpMaxTorque);
    perks.SetPerkParamValue(perk, Param::TorqueRPM, params.powerUpMaxTorqueRPM);
    perks.SetPerkParamValue(perk, Param::MaxClutchTorque, params.powerUpMaxClutchTorque);
    perks.SetPerkParamValue(perk, Param::RevLimiter, params.powerUpRevLimiter);
    perks.SetPerkParamValue(perk, Param::FrictionMultiplierFront, params.powerUpFrictionMultiplier);
    perks.SetPerkParamValue(perk, Param::FrictionMultiplierRear, params.powerUpFrictionMultiplier);
    SetPowerupActive(false);
}

void CopCar::OnEnable()
{
    m_update = baseCar->PostUpdateEvent.Subscribe([this] { UpdateChase(); });
}

void CopCar::OnDisable()
{
    // Not forced: a cop that was not chasing raises no event and does not lower the count of
    // chases.
    SetPursuitState(false, false, true);
    // A cop in traffic may hold a target too, and the call above then returns early without
    // releasing it.
    ReleaseTarget();
    m_update.End();
}

void CopCar::OnSpawn()
{
    m_behaviourMachine = std::make_shared<CopBehaviour::Machine>(*this);
    // The agent is handed a bare pointer, so the machine kept in this class has to outlive its use
    // there.
    baseCar->aiAgent->SetTargetInputProvider(m_behaviourMachine.get());
    GetTarget();                                       // the engine copied from him stays
    // Forced, because the state is already false and the call would otherwise do nothing, leaving
    // the car without its traffic driver. Without events, since no chase has ended.
    SetPursuitState(false, true, false);
}

void CopCar::SetBehaviourType(CopBehaviourType type)
{
    if (m_behaviourMachine)
        m_behaviourMachine->behaviourType = type;
}

void CopCar::SetPowerupActive(bool active)
{
    racerCar->perks->SetPerkActive(CarPerks::Perk::CopPowerUp, active);
    racerCar->perks->Apply(false);
}

float CopCar::DistanceTo(const RacerCar& racer) const
{
    // Sideways distance is not included, and both cars need a valid place on the track for the
    // result to mean anything.
    return std::abs(racer.baseCar->positionOnTrack->pos2dZ - baseCar->positionOnTrack->pos2dZ);
}

void CopCar::UpdateChase()
{
    if (!baseCar->positionOnTrack->valid)
        return;
    const RacerCar* target = GetTarget();
    const GlobalParams::CopsParams& params = GlobalParams::instance().copsParams;
    // Between the two limits the state stays as it is. With 100 m to start and 300 m to stop, a
    // racer at 200 m is neither newly chased nor given up. The stop limit must be the larger one,
    // or the cop would switch back and forth.
    const bool isFar = !target || DistanceTo(*target) > params.pursuitDeactivateDistance;
    if (m_pursuitActive && isFar)
        SetPursuitState(false, false, true);
    else if (!m_pursuitActive && target && DistanceTo(*target) < params.pursuitActivateDistance)
        SetPursuitState(true, false, true);
    if (m_behaviourMachine)
        m_behaviourMachine->Update();
}

// Whom it chases

RacerCar* CopCar::GetTarget()
{
    // The time runs from the last change of target; choosing the same racer again does not restart
    // it. During an attack the target is kept even when the time is over.
    const bool isHeld = Time::Now() - m_updateTargetLast <= m_updateTargetTime;
    if (m_target && (isHeld || (m_behaviourMachine && m_behaviourMachine->InAttack())))
        return m_target.get();
    m_updateTargetTime = Random::RangeFloat(3, 5);
    UpdateTarget();
    return m_target.get();
}

void CopCar::UpdateTarget()
{
    RacerCar* best = m_target.get();
    // Without a target, the nearest permitted racer comes first, whatever cops he has.
    if (!best)
        for (int i = 0; i < RaceGameCtx::racerCarsCount(); ++i)
            best = GetBestTarget(best, RaceGameCtx::GetRacerCar(i), false, 1);
    // Then another may take over if he has fewer cops or is clearly nearer: against a target 100 m
    // away he must be within 80 m. The margin prevents switching between two racers who are almost
    // level.
    for (int i = 0; i < RaceGameCtx::racerCarsCount(); ++i)
        best = GetBestTarget(best, RaceGameCtx::GetRacerCar(i), true, 0.8f);
    if (m_target == best)
        return;
    // The old target must drop this cop before the new one is stored, or his count of cops would
    // stay too high.
    ReleaseTarget();
    m_target = best;
    if (m_behaviourMachine)
        m_behaviourMachine->SetRacer(best);
    if (best)
    {
        racerCar->CopyBasePowerFrom(*best);
        best->AddCop(*this);
    }
    m_updateTargetLast = Time::Now();
}

RacerCar* CopCar::GetBestTarget(RacerCar* best, RacerCar* candidate, bool fewerCopsFirst, float nearer) const
{
    if (!candidate || candidate == best)
        return best;
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    const bool isPlayer = RaceGameCtx::IsPlayerCar(*candidate);
    // Racers more than 1 m behind the player are left alone. Without a player the value is 0 and
    // excludes nobody.
    const float behindPlayer = player ? player->baseCar->positionOnTrack->pos2dZ - candidate->baseCar->positionOnTrack->pos2dZ : 0;
    if (behindPlayer > 1 || (isPlayer && RaceGameCtx::IsPoliceMode()))
        return best;
    const RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(*candidate);
    // This spares only a leading rival; a player in first place can still be chased.
    if (!GlobalParams::instance().copsParams.allowFirstRivalAttack && !isPlayer && info && info->position == 1)
        return best;
    // The test for no target has to stand first, since the others read from it.
    const bool isBetter = !best || (fewerCopsFirst && candidate->copsCount() < best->copsCount()) ||
                          DistanceTo(*candidate) < nearer * DistanceTo(*best);
    return isBetter ? candidate : best;
}

void CopCar::ReleaseTarget()
{
    if (!m_target)
        return;
    m_target->RemoveCop(*this);
    m_target = nullptr;
    // The machine must not go on steering after a racer who has been let go.
    if (m_behaviourMachine)
        m_behaviourMachine->SetRacer(nullptr);
}

// The chase

void CopCar::SetPursuitState(bool active, bool force, bool fireEvents)
{
    // Repeated calls end here, so each chase is counted once when it starts and once when it ends.
    if (active == m_pursuitActive && !force)
        return;
    m_pursuitActive = active;
    SetPowerupActive(active);
    if (active)
        CarUtils::SetControlAsCop(*baseCar);
    else
    {
        CarUtils::SetControlAsTraffic(*baseCar);
        ReleaseTarget();
    }
    if (!fireEvents)
        return;
    OnPursuitStateChagnedEvent.Raise(*this);
    int unused = 0;
    // Outside a race the count starts from 0 each time, so any cop that stops then also reports
    // that all have stopped.
    int& chases = RaceGameCtx::instance ? RaceGameCtx::instance->numberOfCopsActivated : unused;
    // Counted before the global events go out. If two cops chase, the first to stop leaves 1, and
    // only the second brings 0 and the final event.
    chases = std::max(0, chases + (active ? 1 : -1));
    GlobalEventSystem<CopActivatedEvent>::Raise({.isActivated = active, .copCar = this});
    if (!active && chases == 0)
        GlobalEventSystem<AllCopsDeactivatedEvent>::Raise({});
}
