#include "race/RubberBanding.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarHealth.h"
#include "driving/CarResetToTrack.h"
#include "driving/CarUtils.h"
#include "driving/CollisionResponses.h"
#include "driving/PlayerCar.h"
#include "driving/ai/QueueSpeed.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/RaceManager.h"
#include "race/modes/BaseRace.h"

static const GlobalParams::RubberBandingParams& Tuning()
{
    return GlobalParams::instance().rubberBandingParams;
}

std::unique_ptr<IRubberBanding> GetRubberBanding(const RivalsBehaviourModelMeta* model, RacerCar& racer, int ratingDelta)
{
    if (model && model->rubberBanding == RubberBandingType::CurveBased)
        return std::make_unique<CurveBasedRubberBandingNeo>(racer, RatingUtility::GetTunedRubberTargetCurve(*model, ratingDelta));
    if (model && model->rubberBanding == RubberBandingType::TableBased)
        return std::make_unique<TableBasedRubberBanding>(racer, model->table, ratingDelta);
    return std::make_unique<IRubberBanding>();
}

// By a curve

CurveBasedRubberBandingNeo::CurveBasedRubberBandingNeo(RacerCar& car, AnimationCurve targetCurve)
    : m_car(car), m_targetCurve(std::move(targetCurve))
{
    DrawNitroThresholds();
}

static constexpr float leastEffort = 0.65f;            // of his throttle: nobody waits for a player who does not use more

// Or else the car only runs along the rails, with automatic acceleration.
static bool IsAtTheWheel(const BaseCar& player)
{
    constexpr float longestRest = 5;                   // seconds
    return CarUtils::IsControlledByAI(player) || RaceGameCtx::instance->raceManager->currentRace()->GetHandsRest() < longestRest;
}

void CurveBasedRubberBandingNeo::OnSpawn()
{
    constexpr float weakest = 0.6f;                    // of the power that the stage gives it: it lets the player go
    constexpr float costly = 8;                        // m/s that a crash takes: who is forgiven a mere touch would touch on purpose
    m_car.baseCar->aiAgent->maxThrottle = 1;
    m_car.nitro->SetActivated(false);
    m_skill = m_car.baseCar->aiAgent->skill();
    m_grit = InverseLerp(weakest, 1, GetPower() / (RaceContextData::lastStage ? RaceContextData::lastStage->aiCopyRatio : 1));
    if (const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar(); player && Info(RaceContextData::lastStageType()).isWonByPlace)
        m_playerHit = player->baseCar->CollisionEnterEvent.Subscribe([this, &car = *player->baseCar](const Collision& hit)
        {
            const bool isCostly = !IsGround(hit) && Length(hit.impulse) > costly * car.cachedRigidbody->mass;
            if (isCostly && m_effort > leastEffort && IsAtTheWheel(car))
            {
                m_waits = true;
                m_crashTime = Time::Now();
            }
        });
}

void CurveBasedRubberBandingNeo::Update()
{
    constexpr float fairPlan = 25;                     // metres ahead; more is planned only against a car that is too weak
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player || !RaceGameCtx::instance->raceManager)
        return;
    const auto predictedFront = [](const BaseCar& car)
    {
        return car.positionOnTrack->pos2dZ + car.lengthFront() + car.positionOnTrack->speed2dZ * Tuning().prediction;
    };
    const BaseCar& own = *m_car.baseCar;
    const bool isWonByPlace = Info(RaceContextData::lastStageType()).isWonByPlace, isHunted = m_car.Get<CarHealth>() != nullptr;
    if (isWonByPlace || isHunted)
        WatchEffort(*player->baseCar);
    const float progress = RaceGameCtx::instance->raceManager->GetRaceProgress(m_car);
    const float lead = predictedFront(own) - predictedFront(*player->baseCar);
    const float faster = own.positionOnTrack->speed2dZ - player->baseCar->positionOnTrack->speed2dZ;
    const float planned = m_targetCurve.Evaluate(progress * m_targetCurve.LastTime()) - GetForgiven() + GetWasted();
    if (isWonByPlace)
        WatchChances(lead);
    const float behindPlan = GetBehindPlan(planned, lead, faster, isHunted);

    if (Tuning().throttleCorrectionEnabled)
        CorrectThrottle(behindPlan, progress);
    if (Tuning().brakeControlEnabled)
        ControlBrake(*player->baseCar);
    if (Tuning().nitroControlEnabled)
        ControlNitro(behindPlan);
    if (isWonByPlace)
        m_waits ? WaitFor(lead) : CatchUp(behindPlan, lead - std::max(planned - fairPlan, 0.0f));
    else if (isHunted)
        LetHunterCome(lead);
    if (!Plotted.HasSubscribers())
        return;
    Plotted.Raise(fmt::format("CBRB_DiffToCurve{}", m_debugGraphIndex), behindPlan);
    Plotted.Raise(fmt::format("CBRB_Throttle{}", m_debugGraphIndex), own.aiAgent->maxThrottle);
}

// Nobody waits for a player who does not try: half a throttle costs little where bends and traffic hold everybody up, and
// whoever is put back on the road each time need not drive at all.
void CurveBasedRubberBandingNeo::WatchEffort(BaseCar& player)
{
    constexpr float free = 0.75f;                      // of the speed that bends and traffic allow him: below it he could be faster
    constexpr float forgets = 1, minds = 8;            // seconds
    constexpr float eager = 0.9f;                      // of his throttle
    const float pedal = player.car->accelerate();
    const float speed = player.state.speedMPS;
    if (speed < free * CarUtils::GetRoadSpeedLimit(player) && speed < free * GetQueueSpeed(player))
        m_effort = Lerp(m_effort, pedal, Time::FixedStep / (pedal > m_effort ? forgets : minds));
    const CarResetToTrack* reset = player.Get<CarResetToTrack>();
    m_letsDrive = reset && reset->IsPutBackOften() && !m_car.Get<CarHealth>();     // who hunts still has to hit somebody
    m_patience = m_letsDrive ? 0 : InverseLerp(leastEffort, eager, m_effort);
    m_wastedTime += m_patience > 0 ? 0 : Time::FixedStep;
}

// Who stays far behind has lost, and so has who does not drive. He sees them go at their own pace, until he is back.
void CurveBasedRubberBandingNeo::WatchChances(float lead)
{
    constexpr float back = 12, behind = 50, outOfSight = 150;  // metres
    constexpr float longest = 20;                      // seconds out of his sight; nearer to him more
    m_waitedTime = lead > back ? m_waitedTime + InverseLerp(behind, outOfSight, lead) * Time::FixedStep : 0;
    if (m_waitedTime < longest && !m_letsDrive)
        return;
    m_patience = 0;
    m_waits = false;
    m_car.baseCar->aiAgent->extSpeedLimitMPS = 0;
}

float GetBehindPlan(float planned, float lead, float faster, bool isHunted)
{
    constexpr float danger = 50;                       // metres
    const float behindPlan = planned - lead;
    if (lead <= 0 || faster >= 0 || behindPlan >= 0)
        return behindPlan;
    const float eased = behindPlan + 2 * faster * faster;      // the player closes in anyway
    return isHunted && lead < danger ? eased : std::min(eased, 0.0f);      // with more than 0 it burns nitro and gets away
}

float ThrottleCorrection(float behindPlan, float progress)
{
    const auto& tuning = Tuning();
    if (behindPlan >= 0 || progress >= tuning.throttleMaxProgress)
        return 0;
    return tuning.throttleScale * Clamp01((-behindPlan - tuning.throttleNearDistance) / (tuning.throttleFarDistance - tuning.throttleNearDistance));
}

void CurveBasedRubberBandingNeo::CorrectThrottle(float behindPlan, float progress)
{
    constexpr float slowest = 10, unhurried = 16;      // m/s
    float eased = m_car.nitro->activated() ? 0 : m_patience * ThrottleCorrection(behindPlan, progress);
    if (m_car.Get<CarHealth>())                        // uphill it would come to a stand, and who is hunted must not do that by himself
        eased *= InverseLerp(slowest, unhurried, m_car.baseCar->state.speedMPS);
    m_car.baseCar->aiAgent->maxThrottle = 1 - eased;
}

// Far ahead a rival leaves the road that is alive with traffic, so it goes there only when it no longer waits for the player.
void CurveBasedRubberBandingNeo::ControlBrake(const BaseCar& player)
{
    const auto& tuning = Tuning();
    const float end = GlobalParams::instance().trafficSpawnParams.frontSpawnDistance;
    const float ahead = m_car.baseCar->positionOnTrack->distanceFromStart - player.positionOnTrack->distanceFromStart;
    const float share = InverseLerp(tuning.brakeStartDistance, end, ahead);
    const bool isHunted = m_car.Get<CarHealth>() != nullptr;       // it would be caught
    const bool waits = ahead >= tuning.brakeStartDistance && m_patience > 0 && !isHunted;
    m_car.baseCar->aiAgent->SetExtBrake(waits ? Lerp(tuning.brakeStartValue, tuning.brakeEndValue, share) : 0);
}

void CurveBasedRubberBandingNeo::ControlNitro(float behindPlan)
{
    CarNitro& nitro = *m_car.nitro;
    nitro.recoveryFillRate = 1 + 0.1f * Clamp01(behindPlan / 30);
    if (!nitro.IsReadyToActivate() || behindPlan < m_distanceThreshold || nitro.nitroRatio() < m_ratioThreshold)
        return;
    nitro.SetActivated(true);
    DrawNitroThresholds();
}

float CatchUpPower(float behindPlan)
{
    constexpr float farDistance = 110, most = 2;       // metres; times its own
    return Lerp(1, most, Clamp01(behindPlan / farDistance));
}

// Without it nobody would see a good driver again: a bend that was taken too slowly costs more than nitro brings back. It is
// weak near the plan, so that who drives better gets further ahead. What parts cars for good is traffic, where power helps
// nobody: who is behind brakes late for it, and who is far ahead lets the player come back from it.
void CurveBasedRubberBandingNeo::CatchUp(float behindPlan, float lead)
{
    constexpr float strongest = 1.2f;                  // of the player's power
    constexpr float hurry = 50;                        // metres behind the plan from which it takes bends as well as anybody
    constexpr float easesFrom = 8, easesUntil = 45;    // metres ahead of the player
    constexpr float powerLost = 0.45f, skillLost = 0.6f;       // there
    constexpr float hastensFrom = 20, hastensUntil = 50;       // metres behind him
    const float ease = m_patience * InverseLerp(easesFrom, easesUntil, lead);
    const float power = std::min(Lerp(1, CatchUpPower(behindPlan), m_grit), std::max(strongest / GetPower(), 1.0f));
    SetPower(power * (1 - powerLost * ease));
    m_car.baseCar->aiAgent->SetSkill(Lerp(m_skill, 1, m_grit * Clamp01(behindPlan / hurry)) * (1 - skillLost * ease));
    m_car.baseCar->cachedRivalCar->haste = m_grit * InverseLerp(hastensFrom, hastensUntil, -lead - GetForgiven());
}

// Who strolls and then races has to win back what he gave away, or he would win as often as who tries all the way.
float CurveBasedRubberBandingNeo::GetWasted() const
{
    constexpr float overlooked = 2.5f;                 // seconds
    constexpr float each = 4, most = 60;               // metres for each further second
    return m_grit * std::clamp(each * (m_wastedTime - overlooked), 0.0f, most);
}

// Who crashes again and again is a beginner. One crash of a good driver is soon forgotten, or he would win by far.
float CurveBasedRubberBandingNeo::GetForgiven() const
{
    constexpr double remembered = 75;                  // seconds
    return Time::Now() - m_crashTime < remembered && !m_letsDrive ? 140 : 0;
}

// For a player who has crashed, until he is back. Out of his sight it drives as if traffic held it up, before his eyes at its leisure.
void CurveBasedRubberBandingNeo::WaitFor(float lead)
{
    constexpr float near = 12, outOfSight = 80;        // metres
    constexpr double atLeast = 8;                      // seconds, since who was behind him passes him first
    constexpr float heldUp = 18, leisurely = 0.3f;     // m/s; of its power
    m_car.baseCar->cachedRivalCar->haste = 0;
    m_waits = lead > near || Time::Now() - m_crashTime < atLeast;
    m_car.baseCar->aiAgent->extSpeedLimitMPS = lead > outOfSight ? SlowDownTo(heldUp) : 0;
    SetPower(lead > near ? leisurely : 1);
}

// Out of sight it crawls along with the traffic, so that a hunter who has crashed is back soon. From who does not try it flees.
void CurveBasedRubberBandingNeo::LetHunterCome(float lead)
{
    constexpr float outOfSight = 150;                  // metres
    constexpr float heldUp = 16;                       // m/s
    constexpr float fleeing = 2.5f;                    // times its power
    m_car.baseCar->aiAgent->extSpeedLimitMPS = lead > outOfSight && m_patience > 0 ? SlowDownTo(heldUp) : 0;
    SetPower(m_patience > 0 ? 1 : fleeing);
}

// On an open road a stab at the brake would look silly.
float CurveBasedRubberBandingNeo::SlowDownTo(float speed) const
{
    constexpr float gently = 2.5f;                     // m/s above its limit, for a quarter of its brakes
    return std::max(speed, m_car.baseCar->state.speedMPS - gently);
}

float CurveBasedRubberBandingNeo::GetPower() const
{
    return m_car.perks->GetPerkParamValue(CarPerks::Perk::RivalParamsCopyRatio, CarPerks::Param::Torque);
}

void CurveBasedRubberBandingNeo::SetPower(float share)
{
    CarPerks& perks = *m_car.perks;
    perks.SetPerkParamValue(CarPerks::Perk::Booster, CarPerks::Param::Torque, share);
    perks.SetPerkParamValue(CarPerks::Perk::Booster, CarPerks::Param::MaxClutchTorque, share);
    perks.Apply(false);
}

void CurveBasedRubberBandingNeo::DrawNitroThresholds()
{
    m_distanceThreshold = Tuning().GetNitroDistanceRange().GetRandom();
    m_ratioThreshold = Tuning().GetNitroRatioRange().GetRandom();
}

// By a table

TableBasedRubberBanding::TableBasedRubberBanding(RacerCar& car, std::vector<RubberBandingTableData> table, int ratingDelta)
    : m_car(car), m_table(std::move(table))
{
    const GlobalParams::RatingParams& rating = GlobalParams::instance().rating;
    m_safeDelta = 10 + std::clamp(rating.rubberTableSafeDeltaModStep * float(-ratingDelta), 0.0f, rating.rubberTableSafeDeltaMaxMod);
}

void TableBasedRubberBanding::OnSpawn()
{
    m_useNitroRatio = Random::RangeFloat(0.1f, 0.3f);
}

float TableBasedRubberBanding::CalculatePlayerRelativeTimeDelta(const BaseCar& player) const
{
    const auto soon = [](const BaseCar& car) { return car.state.speedMPS + 0.5f * car.state.longAccel; };
    const auto place = [&](const BaseCar& car) { return 0.5f * soon(car) + car.positionOnTrack->distanceFromStart; };
    const BaseCar& own = *m_car.baseCar;
    return (place(own) - place(player)) / std::max(std::abs(soon(own) - soon(player)), m_safeDelta);
}

std::optional<RubberBandingTableData> TableBasedRubberBanding::GetCurrentData(const std::vector<RubberBandingTableData>& table, float lead,
                                                                              float progress)
{
    const auto applies = [&](const RubberBandingTableData& row) { return lead >= row.fromSeconds && progress >= row.fromPercent; };
    const auto last = std::find_if(table.rbegin(), table.rend(), applies);
    if (last == table.rend())
        return {};
    RubberBandingTableData data = *last;
    if (last == table.rbegin())
        return data;
    const RubberBandingTableData& next = *std::prev(last);
    if (lead < next.fromSeconds && progress >= next.fromPercent)
    {
        const float share = InverseLerp(data.fromSeconds, next.fromSeconds, lead);
        data.maxThrottle = Lerp(data.maxThrottle, next.maxThrottle, share);
        data.nitroFillrate = Lerp(data.nitroFillrate, next.nitroFillrate, share);
        data.useNitro = share < 0.5f ? data.useNitro : next.useNitro;
    }
    return data;
}

void TableBasedRubberBanding::Update()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player || !RaceGameCtx::instance->raceManager)
        return;
    const float progress = RaceGameCtx::instance->raceManager->GetRaceProgress(m_car);
    const auto data = GetCurrentData(m_table, CalculatePlayerRelativeTimeDelta(*player->baseCar), progress);
    if (!data)
        return;
    CarNitro& nitro = *m_car.nitro;
    nitro.recoveryFillRate = data->nitroFillrate;
    m_car.baseCar->aiAgent->maxThrottle = data->maxThrottle;
    if (!data->useNitro || !nitro.IsReadyToActivate() || nitro.nitroRatio() < m_useNitroRatio)
        return;
    nitro.SetActivated(true);
    OnSpawn();                                         // another share for the next time
}
