#include "driving/RacerCar.h"
#include "carmodel/CarModel.h"
#include "data/records/RivalRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "driving/ai/RacingLineCarTarget.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "foundation/ObjectExtensions.h"
#include "foundation/SafeCall.h"
#include "race/Race.h"

DESCRIBE(RacerCar, STORED_AS("RacerCar"));
TEMPLATE_COMPONENT(RacerCar);
DESCRIBE(RivalCar, STORED_AS("RivalCar"));
TEMPLATE_COMPONENT(RivalCar);

// Racers

void RacerCar::Awake()
{
    baseCar = Get<BaseCar>();
    if (!baseCar)
        throw std::logic_error("A RacerCar needs a BaseCar that was added to its object before it");
    perks = GetOrAddComponent<CarPerks>(object());
    nitro = GetOrAddComponent<CarNitro>(object());
    m_newDesc = baseCar->SetBaseDescEvent.Subscribe([](BaseCar& car)
    {
        const float limiter = car.car->GetCarDesc().engine.revLimiter;
        car.car->SetStandingStartRPMDown(limiter * GlobalParams::instance().car.standingStartRPMDownScale);
        car.car->SetStandingStartRPMUp(limiter);
    });
}

void RacerCar::StartIntro()
{
    SetPopExhaustEnable(false);
    CarUtils::SetControlForIntro(*baseCar);
    m_intro = baseCar->PostUpdateEvent.Subscribe([this] { ForceStartSpeed(); });
    raceStarted = false;
    SafeCall([&] { StartIntroEvent.Raise(); });
}

void RacerCar::ForceStartSpeed()
{
    baseCar->state.velocity = Normalize(baseCar->state.velocity) * m_startSpeedMPS;
    baseCar->cachedRigidbody->SetVelocity(baseCar->state.velocity);
}

void RacerCar::StartRace()
{
    SetPopExhaustEnable(true);
    m_intro.End();
    if (RaceGameCtx::IsPlayerCar(*this))
        CarUtils::SetControlAsPlayer(*baseCar);
    else
        CarUtils::SetControlAsRival(*baseCar);
    raceStarted = true;
    SafeCall([&] { StartRaceEvent.Raise(); });
}

void RacerCar::SetPopExhaustEnable(bool enable)
{
    for (CarPopExhaust* exhaust : object().GetAllInChildren<CarPopExhaust>(true))
        exhaust->SetEnabled(enable);
}

void RacerCar::CopyBasePowerFrom(const RacerCar& other)
{
    if (&other == this)
        return;
    CarDesc own = baseCar->car->GetCarDesc();
    const CarDesc& from = other.baseCar->car->GetCarDesc();
    own.engine = from.engine;
    own.gearBox = from.gearBox;
    own.transmission = from.transmission;
    own.aero = from.aero;
    own.engine.useTC = true;
    own.transmission.gearShiftType = GearShiftType::Auto;
    baseCar->car->SetStarterMaxRPM(other.baseCar->car->starterMaxRPM());
    const auto wheelRadius = [](const RacerCar& racer) { return racer.baseCar->car->GetWheel(WheelIndex::FrontLeft).radius(); };
    own.gearBox.finalDrive *= wheelRadius(*this) / wheelRadius(other);     // as fast at the same rpm
    own.weight.mass = from.weight.mass;
    own.frontTyre.tyreType = from.frontTyre.tyreType;
    own.rearTyre.tyreType = from.rearTyre.tyreType;
    baseCar->SetBaseDesc(baseCar->GetBaseDesc(own));
}

// Rivals

void RivalCar::Awake()
{
    baseCar = Get<BaseCar>();
    racerCar = Get<RacerCar>();
    if (!baseCar || !racerCar)
        throw std::logic_error("A RivalCar needs a BaseCar and a RacerCar that were added to its object before it");
    m_rubberBanding = std::make_shared<IRubberBanding>();
    m_racingLineTarget = std::make_shared<RacingLineCarTarget>(*baseCar);
}

// Who has arrived makes room for those behind him before he waits for anybody.
static bool LeavesFinish(const RacerCar& racer)
{
    constexpr float room = 150;                        // metres
    return RaceGameCtx::IsCarFinished(racer) &&
           racer.baseCar->positionOnTrack->distanceFromStart < RaceGameCtx::instance->finishDistance + room;
}

void RivalCar::OnEnable()
{
    m_update = baseCar->PostFixedUpdateEvent.Subscribe([this]
    {
        if (!m_rubberBandingActive || !racerCar->raceStarted)
            return;
        if (!LeavesFinish(*racerCar))
            return m_rubberBanding->Update();
        baseCar->aiAgent->SetExtBrake(0);
        baseCar->aiAgent->maxThrottle = 1;
    });
}

void RivalCar::InitBehaviourModel(const RivalsBehaviourModelMeta* model, int ratingDelta)
{
    m_rubberBanding = GetRubberBanding(model, *racerCar, ratingDelta);
    baseCar->aiAgent->SetSkill(model ? model->skill : 1);
}

void RivalCar::OnSpawn()
{
    CarUtils::SetControlAsRival(*baseCar);
    baseCar->aiAgent->SetTargetInputProvider(m_racingLineTarget.get());
    if (const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar())
        racerCar->CopyBasePowerFrom(*player->racerCar);
    ApplyCopyRatio();
    m_rubberBanding->OnSpawn();
}

void RivalCar::ApplyCopyRatio()
{
    using Param = CarPerks::Param;
    constexpr auto perk = CarPerks::Perk::RivalParamsCopyRatio;
    constexpr float leastFriction = 1.6f;              // weak rivals hold the road, too
    CarPerks& perks = *racerCar->perks;
    const float friction = std::max(leastFriction, m_copyRatio);
    perks.SetPerkParamValue(perk, Param::Torque, m_copyRatio);
    perks.SetPerkParamValue(perk, Param::MaxClutchTorque, m_copyRatio);
    perks.SetPerkParamValue(perk, Param::FrictionMultiplierFront, friction);
    perks.SetPerkParamValue(perk, Param::FrictionMultiplierRear, friction);
    perks.Apply(true);
}
