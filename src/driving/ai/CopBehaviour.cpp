/*
 * Runs a police car's chase as a state machine and turns the current state into a driving target.
 * SetRacer starts a pursuit, and Update then moves between pursuit, attack and retreat by the
 * distances between the two cars and by timers. GetTargetInput reads the state together with the
 * side gap and the lead that were chosen when the state began. The distance helpers and
 * GetTargetInput read the racer without a test, so Update checks for one first and callers have
 * HasTargetInput for it.
 */
#include "driving/ai/CopBehaviour.h"
#include "driving/CopCar.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"

namespace CopBehaviour
{
constexpr float lookAhead = 0.5f;                      // seconds

static float SideOf(float x)
{
    return x < 0 ? -1.0f : 1.0f;
}

// From the front bumper of one car to the rear bumper of the other, if both keep their speed for
// predT seconds. Below 0 they overlap: origins 3 m apart with 2 m to each bumper give 3 - 2 - 2 =
// -1.
static float GapBetween(const BaseCar& behind, const BaseCar& ahead, float predT)
{
    const auto soon = [predT](const BaseCar& car) { return car.positionOnTrack->pos2dZ + car.positionOnTrack->speed2dZ * predT; };
    return soon(ahead) - ahead.lengthRear() - (soon(behind) + behind.lengthFront());
}

// Its states

void Machine::SetRacer(RacerCar* racer)
{
    // The same racer again must not restart the pursuit and its timers.
    if (m_racer == racer)
        return;
    // Set before the change of state, because EnterPursuit measures the new racer.
    m_racer = racer;
    if (racer)
        ChangeState(State::Pursuit);
}

// The old state is left before the new one is entered. When a pursuit restarts with another racer,
// the stored power-up setting is put back first, so EnterPursuit stores that one again and not
// what UpdatePursuit had switched.
void Machine::ChangeState(State state)
{
    if (m_state == State::Pursuit)
        m_cop.SetPowerupActive(m_powerupStored);
    if (m_state == State::Attack)
    {
        // Otherwise the full lock that GetTargetInput sets during the attack would stay on.
        m_cop.baseCar->aiAgent->forceSteer.reset();
        m_collision.End();
    }
    m_state = state;
    if (state == State::Pursuit)
        EnterPursuit();
    else if (state == State::Attack)
        EnterAttack();
    else
        m_targetIntervalX = Random::RangeFloat(2, 3);
}

void Machine::EnterPursuit()
{
    struct Temper
    {
        float leastWait, mostWait, leastGap, mostGap, attackChance;
    };
    constexpr Temper tempers[] = {{0, 0, 1.5f, 3, 0}, {1, 2, 0.5f, 1.5f, 0.5f}, {0.5f, 1, 0, 0, 1}};  // passive, normal, aggressive
    // A type beyond the table keeps the numbers it had.
    if (size_t(behaviourType) < std::size(tempers))
    {
        const Temper& temper = tempers[size_t(behaviourType)];
        m_timeToAttack = Random::RangeFloat(temper.leastWait, temper.mostWait);
        m_targetIntervalX = Random::RangeFloat(temper.leastGap, temper.mostGap);
        m_attackChance = temper.attackChance;
    }
    // Its rear stays beside the racer.
    m_desiredRacerToCopDistance = -m_cop.baseCar->lengthRear() - Random::RangeFloat(0, m_racer->baseCar->length());
    m_timeToAttackCounter = 0;
    m_firstAttack = true;
    m_powerupStored = m_cop.powerupActive();
}

void Machine::EnterAttack()
{
    // Holds the place along the road that it has now, so IsNeedBrake does not pull it out of the
    // attack.
    m_desiredRacerToCopDistance = GetRacerToCopDistance(0);
    // A police car 2 m to the right gives -1: it pushes left, and has crossed over once its own
    // side is -1 too.
    m_targetXSign = -SideOf(GetDeltaX());
    m_impactTimer = Random::RangeFloat(0.4f, 6);
    m_impactTimerStarted = false;
    m_collision = m_cop.baseCar->CollisionEnterEvent.Subscribe([this](const Collision& collision)
    {
        // Or-ed in, so that touching something else later does not clear the flag.
        m_impactTimerStarted |= m_racer && collision.object == &m_racer->object();
    });
}

void Machine::Update()
{
    if (!m_racer)
        return;
    if (m_state == State::Pursuit)
        UpdatePursuit();
    else if (m_state == State::Attack)
        UpdateAttack();
    else if (!IsCopInZone(0, 0, m_targetIntervalX))
        ChangeState(State::Pursuit);
}

void Machine::UpdatePursuit()
{
    const bool mayAttack = m_attackChance > 0 && IsInAttackZone();
    // Only unbroken time in the zone counts: one frame outside starts the wait again.
    m_timeToAttackCounter = mayAttack ? m_timeToAttackCounter + Time::Delta() : 0;
    // A failed draw also uses up the first attack. With a chance of 0.5 and a wait of 1.5 s, it
    // draws on entering the zone and then every 1.5 s while it stays there.
    if (mayAttack && (m_firstAttack || m_timeToAttackCounter >= m_timeToAttack))
    {
        m_timeToAttackCounter = 0;
        m_firstAttack = false;
        if (Random::RangeFloat(0, 1) <= m_attackChance)
            ChangeState(State::Attack);
    }
    // Nitro shakes off a police car that is close behind.
    const bool needsPower = !m_racer->nitro->activated() || GetCopToRacerDistance(lookAhead) > 5;
    if (needsPower != m_cop.powerupActive())
        m_cop.SetPowerupActive(needsPower);
}

void Machine::UpdateAttack()
{
    if (m_impactTimerStarted)
        m_impactTimer -= Time::Delta();
    // The timer stands still until the first contact, so an attack that never touches ends only by
    // crossing over or leaving the zone.
    if (SideOf(GetDeltaX()) == m_targetXSign || !IsInAttackZone() || m_impactTimer <= 0)
        ChangeState(State::Retreat);
}

// Where it drives

RezoAIApi::CarTargetInput Machine::GetTargetInput()
{
    constexpr float keepsLine = 1000, noLimit = 1000;
    BaseCar& car = *m_cop.baseCar;
    const BaseCar& racer = *m_racer->baseCar;
    RezoAIApi::CarTargetInput input{.uid = car.aiAgent->uid, .targetUid = racer.aiAgent->uid, .targetX = car.positionOnTrack->pos2dX,
                                    .targetT = keepsLine, .targetV = noLimit};
    if (m_state == State::Retreat)
    {
        AimAt(input, true);
        return input;
    }
    // Full lock towards the racer, in place of the AI's steering; positive steer turns left, hence
    // the minus.
    if (m_state == State::Attack)
        car.aiAgent->forceSteer = -m_targetXSign;
    else if (GetCopToRacerDistance(lookAhead) < 1 || car.positionOnTrack->isInOppositeWay() != racer.positionOnTrack->isInOppositeWay())
        AimAt(input, GetRacerToCopDistance(lookAhead) < 0);    // wholly ahead it blocks him
    input.extraBrake = IsNeedBrake() ? 1 : 0;
    return input;
}

void Machine::AimAt(RezoAIApi::CarTargetInput& input, bool besideRacer) const
{
    constexpr float spareTime = 3;                     // seconds
    const BaseCar &car = *m_cop.baseCar, &racer = *m_racer->baseCar;
    input.targetX = racer.positionOnTrack->pos2dX;
    if (besideRacer)
        input.targetX += (racer.widthHalf() + car.widthHalf() + m_targetIntervalX) * SideOf(GetDeltaX());
    // The time to slide over at full side speed, plus a reserve: 4 m at 4 m/s gives 1 + 3 = 4 s.
    input.targetT = std::abs(car.positionOnTrack->pos2dX - input.targetX) / car.aiAgent->maxSideVel() + spareTime;
}

// It is further ahead than it wants to be, and does not yet fall back fast enough. Who can't get past it slows down as well, so
// at the pace of the traffic it drives on, or both would stand, and the whole field behind them.
bool Machine::IsNeedBrake() const
{
    constexpr float slowestBlock = 20;                 // m/s
    const float speed = m_cop.baseCar->positionOnTrack->speed2dZ;
    if (GetRacerToCopDistance(0) > 0 && speed < slowestBlock)
        return false;
    const float excess = GetRacerToCopDistance(lookAhead) - m_desiredRacerToCopDistance;
    const float faster = speed - m_racer->baseCar->positionOnTrack->speed2dZ;
    // The signed square keeps the direction of the speed difference. With 10 m too much the bound
    // is -10 * 0.2 = -2, so it brakes until it is about 1.4 m/s slower than the racer; with 2 m,
    // 0.45 m/s is enough.
    return excess > 0 && faster * std::abs(faster) > -excess * std::max(0.1f, 0.02f * excess);
}

// How the two cars stand

float Machine::GetRacerToCopDistance(float predT) const
{
    return GapBetween(*m_racer->baseCar, *m_cop.baseCar, predT);
}

float Machine::GetCopToRacerDistance(float predT) const
{
    return GapBetween(*m_cop.baseCar, *m_racer->baseCar, predT);
}

float Machine::GetDeltaX() const
{
    return m_cop.baseCar->positionOnTrack->pos2dX - m_racer->baseCar->positionOnTrack->pos2dX;
}

// Both distances look 0.3 s ahead, the side gap is the present one. A limit of 0 along the road
// asks that the cars overlap, a negative one that they overlap by at least that much.
bool Machine::IsCopInZone(float copToRacerDistanceMax, float racerToCopDistanceMax, float xIntervalMax) const
{
    constexpr float predT = 0.3f;                      // seconds
    return GetCopToRacerDistance(predT) <= copToRacerDistanceMax && GetRacerToCopDistance(predT) <= racerToCopDistanceMax &&
           std::abs(GetDeltaX()) - m_cop.baseCar->widthHalf() - m_racer->baseCar->widthHalf() <= xIntervalMax;
}

bool Machine::IsInAttackZone() const
{
    const BaseCar& racer = *m_racer->baseCar;
    // With 2 m from origin to each bumper, the police car's front must be past a point 1 m behind
    // the racer's origin, and its rear must not be.
    return IsCopInZone(-0.5f * racer.lengthRear(), -(racer.lengthRear() + 0.5f * racer.lengthFront()), 3);
}
}
