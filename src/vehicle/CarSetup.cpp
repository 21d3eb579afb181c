// How a description reaches the car dynamics and the rigid body.
#include "engine/physics/Physics.h"
#include "vehicle/Car.h"

static float ToNative(float value) { return value; }
static bool ToNative(bool value) { return value; }
static int ToNative(GearShiftType type) { return int(type); }

static int ToNative(GearType type)
{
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
    switch (type)
    {
    case TyreType::Drag: return RZ_TYRE_DRAG;
    case TyreType::Snow: return RZ_TYRE_SNOW;
    case TyreType::AllSeason: return RZ_TYRE_ALL_SEASON;
    default: return int(type);
    }
}

// Kinds are numbered differently in the dynamics, and no boost changes them.
template<class Value, class Native>
static Value Reported(Value described, Native native)
{
    if constexpr (std::is_enum_v<Value>)
        return described;
    else
        return native;
}

void Car::SetCarDesc(const CarDesc& desc, bool apply)
{
    m_carDesc = desc;
    if (apply)
        ApplyCarDesc();
}

void Car::ApplyCarDesc()
{
    if (!m_native)
        return;
    SetUpBody();
#define APPLY(type, name, Name, Native, field) RZ_CarSet##Native(m_native, ToNative(m_carDesc.field));
    CAR_SETTINGS(APPLY)
#undef APPLY
    SetBrakeFrontBalance(m_carDesc.brakes.frontPercent);
    SetAckerman(m_carDesc.frontSuspension.ackerman);
    ApplySuspensions();
    ApplyTyres();
    ApplyTorque();
    ApplyClutchMap();
    ApplyGears();
    ApplyBoost();
    OnApplyCarDescEvent.Raise(*this);
}

// The dynamics bring gravity and air themselves.
void Car::SetUpBody()
{
    const CarDesc::Weight& weight = m_carDesc.weight;
    m_body->useGravity = false;
    m_body->drag = m_body->angularDrag = 0;
    m_body->maxAngularVelocity = 60;
    m_body->mass = weight.mass;
    m_body->SetCenterOfMass(CalcCenterMassLocalSpace(weight.rightPercent, weight.calcRightCenterMassFromWheels, weight.frontPercent,
                                                     weight.calcFrontCenterMassFromWheels, weight.upPercent, weight.bounds));
    const Vector3 size = weight.bounds.extents * 2.0f;
    m_body->SetInertia(CalcInertia(weight.mass, size.x, size.y, size.z));
    RZ_CarSetRigidBody(m_native, BodyState());
}

void Car::SetBoost(const CarBoost& boost)
{
    m_boost = boost;
    ApplyBoost();
}

void Car::ApplyBoost()
{
    RZ_CarSetEngineMaxTorque(m_native, m_peakTorque * m_boost.torque, m_peakTorqueRPM * m_boost.torqueRPM);
    RZ_CarSetEngineRevLimiter(m_native, m_carDesc.engine.revLimiter * m_boost.revLimiter);
    RZ_CarSetClutchMaxTorque(m_native, m_carDesc.transmission.clutchMaxTorque * m_boost.clutchMaxTorque);
    RZ_CarSetGearShiftingDelay(m_native, m_carDesc.gearBox.gearShiftingDelay * m_boost.gearShiftingDelay);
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

void Car::ApplySuspensions()
{
    const CarDesc& desc = m_carDesc;
    RZ_CarSetFrontSuspStabPar(m_native, desc.frontSuspension.longStab, desc.frontSuspension.latStab);
    RZ_CarSetRearSuspStabPar(m_native, desc.rearSuspension.longStab, desc.rearSuspension.latStab);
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
    const float radius = tyre.discDiam * 0.5f * inch + wheel.width() * tyre.profile * 0.01f;
    wheel.SetRadius(radius);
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
    SetEngineTorqueCurveNumSamples(int(samples.size()));
    for (size_t i = 0; i < samples.size(); ++i)
        SetEngineTorqueCurveSample(int(i), samples[i].rpm, samples[i].torque);
    m_peakTorque = engine.maxTorque;
    m_peakTorqueRPM = engine.maxTorqueRPM;
    SetEngineTorqueCurveFinalize();
    RZ_CarSetEngineTurboParams(m_native, engine.turboCharged ? engine.turboPressure : 0);
}

void Car::SetEngineTorqueCurveFinalize()
{
    RZ_CarSetEngineMaxTorque(m_native, m_peakTorque, m_peakTorqueRPM);     // stays where the curve has no peak of its own
    RZ_CarSetEngineTorqueCurveFinalize(m_native);
    m_peakTorque = engineMaxTorque();
    m_peakTorqueRPM = engineRPMAtMaxTorque();
    ApplyBoost();
}

void Car::ApplyClutchMap()
{
    const std::vector<CarDesc::ClutchMapCurveSample>& samples = m_carDesc.transmission.clutchMapCurveSamples;
    SetClutchMapCurveNumSamples(int(samples.size()));
    for (size_t i = 0; i < samples.size(); ++i)
        SetClutchMapCurveSample(int(i), samples[i].clutchPedal, samples[i].clutchPedalRemap);
    SetClutchMapCurveFinalize();
}

void Car::ApplyGears()
{
    const CarDesc::GearBox& box = m_carDesc.gearBox;
    RZ_CarSetNumGears(m_native, int(box.gears.size()));
    RZ_CarSetGearRatio(m_native, 0, box.gearR);
    for (size_t i = 0; i < box.gears.size(); ++i)
        RZ_CarSetGearRatio(m_native, int(i) + 1, box.gears[i]);
}

#define SETTING(type, name, Name, Native, field)                                                 \
    type Car::name() const { return Reported(m_carDesc.field, RZ_CarGet##Native(m_native)); }    \
    void Car::Set##Name(type value)                                                              \
    {                                                                                            \
        m_carDesc.field = value;                                                                 \
        RZ_CarSet##Native(m_native, ToNative(value));                                            \
        ApplyBoost();                                                                            \
    }
CAR_SETTINGS(SETTING)
#undef SETTING

// A value that reaches the dynamics together with the others of its group.
#define GROUPED(type, Name, field, Group)    \
    void Car::Set##Name(type value)          \
    {                                        \
        m_carDesc.field = value;             \
        Apply##Group();                      \
        ApplyBoost();                        \
    }
#define AXLE(axle, Axle)                                                                        \
    GROUPED(TyreType, Axle##TyreType, axle##Tyre.tyreType, Tyres)                               \
    GROUPED(float, Axle##TyreWidth, axle##Tyre.width, Tyres)                                    \
    GROUPED(float, Axle##TyreProfile, axle##Tyre.profile, Tyres)                                \
    GROUPED(float, Axle##TyreDiscDiam, axle##Tyre.discDiam, Tyres)                              \
    GROUPED(float, Axle##TyreFrictionMultiplier, axle##Tyre.frictionMultiplier, Tyres)          \
    GROUPED(float, Axle##StabSpringCoef, axle##Suspension.stabilizer, Suspensions)              \
    GROUPED(SuspensionType, Axle##SuspensionType, axle##Suspension.suspType, Suspensions)
CAR_AXLES(AXLE)
GROUPED(float, FrontLongStabCoef, frontSuspension.longStab, Suspensions)
GROUPED(float, FrontLatStabCoef, frontSuspension.latStab, Suspensions)
GROUPED(float, RearLongStabCoef, rearSuspension.longStab, Suspensions)
GROUPED(float, RearLatStabCoef, rearSuspension.latStab, Suspensions)
#undef AXLE
#undef GROUPED

void Car::SetBrakeFrontBalance(float percent)
{
    m_carDesc.brakes.frontPercent = percent;
    RZ_CarSetBrakeFrontBalance(m_native, percent * 0.01f);
}

void Car::SetAckerman(float percent)
{
    m_carDesc.frontSuspension.ackerman = percent;
    RZ_CarSetAckerman(m_native, percent * 0.01f);
}

void Car::SetEngineTurboCharged(bool charged)
{
    m_carDesc.engine.turboCharged = charged;
    RZ_CarSetEngineTurboParams(m_native, charged ? m_carDesc.engine.turboPressure : 0);
}

void Car::SetEngineTurboPressure(float pressure)
{
    if (!m_carDesc.engine.turboCharged)
        return;
    m_carDesc.engine.turboPressure = pressure;
    RZ_CarSetEngineTurboParams(m_native, pressure);
}

void Car::SetEngineMaxTorque(float torque, float rpm)
{
    m_peakTorque = m_carDesc.engine.maxTorque = torque;
    m_peakTorqueRPM = m_carDesc.engine.maxTorqueRPM = rpm;
    ApplyBoost();
}

void Car::SetGearRatio(int gear, float ratio)
{
    std::vector<float>& gears = m_carDesc.gearBox.gears;
    if (gear < 0 || gear > int(gears.size()))
        return;
    (gear == 0 ? m_carDesc.gearBox.gearR : gears[size_t(gear) - 1]) = ratio;
    RZ_CarSetGearRatio(m_native, gear, ratio);
}
