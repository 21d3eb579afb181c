// How a description reaches the car dynamics and the rigid body.
#include "engine/physics/Physics.h"
#include "vehicle/Car.h"

// The dynamics number some kinds differently.
static int ToNative(GearType type)
{
    // Only the kinds named here are translated. The rest pass through with their enum number,
    // GEAR_AWD as 4 and GEAR_8WD as 9, so inserting a kind before them would change what the
    // dynamics receive.
    switch (type)
    {
    case GearType::GEAR_0WD: return RZ_GEAR_NONE;
    case GearType::GEAR_FWD: return RZ_GEAR_FRONT;
    case GearType::GEAR_RWD: return RZ_GEAR_REAR;
    case GearType::GEAR_4WD: return RZ_GEAR_FRONT_REAR;
    default: return int(type);
    }
}

static int ToNative(TyreType type)
{
    // Sport and Racing pass through as 0 and 1; the other three are translated by name.
    switch (type)
    {
    case TyreType::Drag: return RZ_TYRE_DRAG;
    case TyreType::Snow: return RZ_TYRE_SNOW;
    case TyreType::AllSeason: return RZ_TYRE_ALL_SEASON;
    default: return int(type);
    }
}

static void ApplyEngine(RezoCar* native, const CarDesc::Engine& engine)
{
    RZ_CarSetEngineBrakeTorqueRatio(native, engine.brakeTorqueRatio);
    RZ_CarSetEngineInertiaRatio(native, engine.inertiaRatio);
    // The plain limit from the description; ApplyBoost later replaces it with the boosted one.
    RZ_CarSetEngineRevLimiter(native, engine.revLimiter);
    RZ_CarSetEngineRevLimiterStep(native, engine.revLimiterStep);
    RZ_CarSetEngineIdleRPM(native, engine.idleRPM);
    RZ_CarSetEngineCutRPM(native, engine.cutRPM);
    RZ_CarSetTC(native, engine.useTC);
    // Without a turbo the pressure is sent as 0, whatever turboPressure holds, so a turbo set by
    // an earlier description goes away.
    RZ_CarSetEngineTurboParams(native, engine.turboCharged ? engine.turboPressure : 0);
}

static void ApplyTransmission(RezoCar* native, const CarDesc::Transmission& transmission)
{
    RZ_CarSetGearType(native, ToNative(transmission.gearType));
    RZ_CarSetGearShifting(native, int(transmission.gearShiftType));
    RZ_CarSetViscoDiffCoef(native, transmission.diffLockCoef);
    RZ_CarSetDiffLoss(native, transmission.diffLossCoef);
    RZ_CarSetTransmissionLoss(native, transmission.transmissionLossCoef);
    RZ_CarSetClutchMaxTorque(native, transmission.clutchMaxTorque);
    const std::vector<CarDesc::ClutchMapCurveSample>& samples = transmission.clutchMapCurveSamples;
    // The count goes first, then the samples by index, and the finalizing call closes the curve.
    // With no samples the loop is skipped, but the count of 0 and the finalizing call are still
    // sent.
    RZ_CarSetClutchMapCurveNumSamples(native, int(samples.size()));
    for (size_t i = 0; i < samples.size(); ++i)
        RZ_CarSetClutchMapCurveSample(native, int(i), samples[i].clutchPedal, samples[i].clutchPedalRemap);
    RZ_CarSetClutchMapCurveFinalize(native);
}

static void ApplyGearBox(RezoCar* native, const CarDesc::GearBox& box)
{
    RZ_CarSetGearBoxUpLimitRPM(native, box.gearUpRPM);
    RZ_CarSetGearBoxDownLimitRPM(native, box.gearDownRPM);
    RZ_CarSetGearShiftingDelay(native, box.gearShiftingDelay);
    RZ_CarSetStandingStartRPMDown(native, box.standingStartRPMDown);
    RZ_CarSetStandingStartRPMUp(native, box.standingStartRPMUp);
    RZ_CarSetFinaldrive(native, box.finalDrive);
    // The count covers forward gears only; reverse is not part of it.
    RZ_CarSetNumGears(native, int(box.gears.size()));
    // Slot 0 is reverse, so forward gears move up by one: with the default box gears[0], 3.63,
    // goes to slot 1 and gears[4], 0.78, to slot 5.
    RZ_CarSetGearRatio(native, 0, box.gearR);
    for (size_t i = 0; i < box.gears.size(); ++i)
        RZ_CarSetGearRatio(native, int(i) + 1, box.gears[i]);
}

static void ApplyBrakes(RezoCar* native, const CarDesc::Brakes& brakes)
{
    RZ_CarSetBrakeTorque(native, brakes.maxTorque);
    // Percent becomes a share: 60 is sent as 0.6.
    RZ_CarSetBrakeFrontBalance(native, brakes.frontPercent * 0.01f);
    RZ_CarSetABS(native, brakes.useABS);
}

static void ApplyAero(RezoCar* native, const CarDesc::Aero& aero)
{
    RZ_CarSetAeroCx(native, aero.cx);
    RZ_CarSetAeroSx(native, aero.sx);
    RZ_CarSetAeroFrontDownforce(native, aero.frontDownforce);
    RZ_CarSetAeroRearDownforce(native, aero.rearDownforce);
}

void Car::SetCarDesc(const CarDesc& desc, bool apply)
{
    m_carDesc = desc;
    // Without apply the description is only stored, and the dynamics keep the old set-up until
    // ApplyCarDesc runs. A SetBoost in between already takes its base values for limiter, clutch,
    // shifting delay and friction from the new description.
    if (apply)
        ApplyCarDesc();
}

void Car::ApplyCarDesc()
{
    // A description set before Awake waits here, since Awake calls this again once the native car
    // exists.
    if (!m_native)
        return;
    SetUpBody();
    ApplyEngine(m_native, m_carDesc.engine);
    ApplyTransmission(m_native, m_carDesc.transmission);
    ApplyGearBox(m_native, m_carDesc.gearBox);
    ApplyBrakes(m_native, m_carDesc.brakes);
    ApplyAero(m_native, m_carDesc.aero);
    ApplySuspensions();
    ApplyTyres();
    // ApplyTorque measures the peak that ApplyBoost multiplies, so it must run first. ApplyBoost
    // comes last because it overwrites the limiter, clutch torque, shifting delay and tyre
    // friction that the steps above sent without boost.
    ApplyTorque();
    ApplyBoost();
    OnApplyCarDescEvent.Raise(*this);
}

// The dynamics bring gravity and air themselves.
void Car::SetUpBody()
{
    const CarDesc::Weight& weight = m_carDesc.weight;
    // With the engine's own gravity left on, the car would be pulled down twice.
    m_body->useGravity = false;
    m_body->drag = m_body->angularDrag = 0;
    m_body->maxAngularVelocity = 60;
    m_body->mass = weight.mass;
    RZ_Vec3 center;
    // The percentages place the centre inside the box from Min to Max; the two flags choose the
    // wheels as the measure instead, which is why SetWheel calls this method again.
    RZ_CarCalcCenterMassLocalSpace(m_native, weight.rightPercent, weight.calcRightCenterMassFromWheels, weight.frontPercent,
                                   weight.calcFrontCenterMassFromWheels, weight.upPercent, ToRezo(weight.bounds.Min()),
                                   ToRezo(weight.bounds.Max()), center);
    m_body->SetCenterOfMass(FromRezo(center));
    // Extents are half sizes: the default 0.5 on each axis gives a box of 1 by 1 by 1 metre.
    const Vector3 size = weight.bounds.extents * 2.0f;
    Inertia inertia;
    RZ_CarCalcInertia(m_native, weight.mass, size.x, size.y, size.z, inertia);
    m_body->SetInertia({inertia.Ixx, inertia.Iyy, inertia.Izz});
    // BodyState reads mass, centre and inertia back from the body, so this has to follow all the
    // changes above.
    RZ_CarSetRigidBody(m_native, BodyState());
}

void Car::SetBoost(const CarBoost& boost)
{
    m_boost = boost;
    ApplyBoost();
}

void Car::ApplyBoost()
{
    // Factors multiply the unboosted peak, not what the dynamics hold now, so repeated calls do
    // not pile up: with a peak of 120 Nm, a boost of 1.2 gives 144, and a later 1.5 gives 180, not
    // 216.
    RZ_CarSetEngineMaxTorque(m_native, m_peakTorque * m_boost.torque, m_peakTorqueRPM * m_boost.torqueRPM);
    RZ_CarSetEngineRevLimiter(m_native, m_carDesc.engine.revLimiter * m_boost.revLimiter);
    RZ_CarSetClutchMaxTorque(m_native, m_carDesc.transmission.clutchMaxTorque * m_boost.clutchMaxTorque);
    RZ_CarSetGearShiftingDelay(m_native, m_carDesc.gearBox.gearShiftingDelay * m_boost.gearShiftingDelay);
    // Only the front and rear axles are boosted; the wheels of rear1 and rear2 keep the friction
    // that ApplyTyre gave them.
    for (const int wheel : {WheelIndex::FrontLeft, WheelIndex::FrontRight})
        GetWheel(wheel).SetFrictionMultiplier(m_carDesc.frontTyre.frictionMultiplier * m_boost.frontFriction);
    for (const int wheel : {WheelIndex::RearLeft, WheelIndex::RearRight})
        GetWheel(wheel).SetFrictionMultiplier(m_carDesc.rearTyre.frictionMultiplier * m_boost.rearFriction);
}

static void ApplySuspension(const Wheel& wheel, const CarDesc::Suspension& suspension)
{
    wheel.SetMaxSpringLen(suspension.springLength);
    wheel.SetSpringCoef(suspension.stiffness);
    wheel.SetAbsorbCoef(suspension.absorbCoef);
    wheel.SetFastBump(suspension.fastBump);
    wheel.SetSlowBump(suspension.slowBump);
    wheel.SetFastRebound(suspension.fastRebound);
    wheel.SetSlowRebound(suspension.slowRebound);
    wheel.SetCamber(suspension.camber);
    wheel.SetToeIn(suspension.toeIn);
}

// Runs a macro once for each axle. The lower-case name picks the description's field, such as
// frontSuspension, and the capitalized one builds the native call, such as RZ_CarSetFrontTyreType.
// The order counts, because the users below number the wheels as they go through it.
#define CAR_AXLES(X) X(front, Front) X(rear, Rear) X(rear1, Rear1) X(rear2, Rear2)

void Car::ApplySuspensions()
{
    const CarDesc& desc = m_carDesc;
    RZ_CarSetFrontSuspStabPar(m_native, desc.frontSuspension.longStab, desc.frontSuspension.latStab);
    RZ_CarSetRearSuspStabPar(m_native, desc.rearSuspension.longStab, desc.rearSuspension.latStab);
    RZ_CarSetAckerman(m_native, desc.frontSuspension.ackerman * 0.01f);
    // Counts through the wheel slots, two for each axle: 0 and 1 front, 2 and 3 rear, 4 and 5
    // rear1, 6 and 7 rear2. WheelIndex has to number the slots in the same order.
    int wheel = 0;
#define APPLY(axle, Axle)                                                                     \
    RZ_CarSet##Axle##StabSpringCoef(m_native, desc.axle##Suspension.stabilizer);              \
    RZ_CarSet##Axle##SuspensionType(m_native, int(desc.axle##Suspension.suspType));           \
    ApplySuspension(GetWheel(wheel++), desc.axle##Suspension);                                \
    ApplySuspension(GetWheel(wheel++), desc.axle##Suspension);
    CAR_AXLES(APPLY)
#undef APPLY
    GetWheel(WheelIndex::FrontLeft).SetCaster(desc.frontSuspension.caster);
    GetWheel(WheelIndex::FrontRight).SetCaster(desc.frontSuspension.caster);
}

static void ApplyTyre(const Wheel& wheel, const CarDesc::Tyre& tyre)
{
    constexpr float inch = 0.0254f;
    // Half the rim plus the height of the side wall. For 225/60 R16 and a width of 0.225 m that is
    // 0.2032 + 0.135 = 0.3382 m.
    const float radius = tyre.discDiam * 0.5f * inch + wheel.width() * tyre.profile * 0.01f;
    wheel.SetRadius(radius);
    // Without a given mass the wheel is estimated from its size: 0.3382 squared times 1000 times
    // 0.225 is about 25.7 kg. The small threshold stands in for a comparison with 0, and negative
    // masses are estimated as well.
    wheel.SetMass(tyre.mass > 1e-6f ? tyre.mass : radius * radius * 1000 * wheel.width());
    wheel.SetFrictionMultiplier(tyre.frictionMultiplier);
    wheel.SetTyrePressure(tyre.pressure);
}

void Car::ApplyTyres()
{
    int wheel = 0;
#define APPLY(axle, Axle)                                                                                   \
    {                                                                                                       \
        const CarDesc::Tyre& tyre = m_carDesc.axle##Tyre;                                                   \
        RZ_CarSet##Axle##TyreType(m_native, ToNative(tyre.tyreType), tyre.width, tyre.profile); /* first: makes the width */ \
        ApplyTyre(GetWheel(wheel++), tyre);                                                                 \
        ApplyTyre(GetWheel(wheel++), tyre);                                                                 \
    }
    CAR_AXLES(APPLY)
#undef APPLY
}

// A curve without samples takes away the one before.
void Car::ApplyTorque()
{
    const CarDesc::Engine& engine = m_carDesc.engine;
    const std::vector<CarDesc::TorqueCurveSample>& samples = engine.torqueCurveSamples;
    RZ_CarSetEngineTorqueCurveNumSamples(m_native, int(samples.size()));
    // The native call takes rpm before torque, the reverse of the order in the struct.
    for (size_t i = 0; i < samples.size(); ++i)
        RZ_CarSetEngineTorqueCurveSample(m_native, int(i), samples[i].rpm, samples[i].torque);
    RZ_CarSetEngineMaxTorque(m_native, engine.maxTorque, engine.maxTorqueRPM);     // stays where the curve has no peak of its own
    RZ_CarSetEngineTorqueCurveFinalize(m_native);
    // Read back from the dynamics instead of the description, because a curve can have a peak of
    // its own. The call above has just replaced any boosted value, so the boost is not counted in.
    m_peakTorque = engineMaxTorque();
    m_peakTorqueRPM = engineRPMAtMaxTorque();
}

// Single values

void Car::SetGearShifting(GearShiftType type)
{
    // The single setters write the description too; otherwise the next ApplyCarDesc would bring
    // the old value back.
    m_carDesc.transmission.gearShiftType = type;
    RZ_CarSetGearShifting(m_native, int(type));
}

void Car::SetStandingStartRPMDown(float rpm)
{
    m_carDesc.gearBox.standingStartRPMDown = rpm;
    RZ_CarSetStandingStartRPMDown(m_native, rpm);
}

void Car::SetStandingStartRPMUp(float rpm)
{
    m_carDesc.gearBox.standingStartRPMUp = rpm;
    RZ_CarSetStandingStartRPMUp(m_native, rpm);
}

void Car::SetUseTC(bool use)
{
    m_carDesc.engine.useTC = use;
    RZ_CarSetTC(m_native, use);
}

// The choice lasts because ApplyBrakes sends the stored flag again with the rest of the
// description.
void Car::SetUseABS(bool use)
{
    m_carDesc.brakes.useABS = use;
    RZ_CarSetABS(m_native, use);
}
