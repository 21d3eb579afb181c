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

    RZ_Vec3 center;
    RZ_CarCalcCenterMassLocalSpace(m_native, weight.rightPercent, weight.calcRightCenterMassFromWheels, weight.frontPercent,
                                   weight.calcFrontCenterMassFromWheels, weight.upPercent, ToRezo(weight.bounds.Min()),
                                   ToRezo(weight.bounds.Max()), center);
    m_body->SetCenterOfMass(FromRezo(center));

    Inertia inertia;
    const Vector3 size = weight.bounds.extents * 2.0f;
    RZ_CarCalcInertia(m_native, weight.mass, size.x, size.y, size.z, inertia);
    m_body->SetInertia({inertia.Ixx, inertia.Iyy, inertia.Izz});
    RZ_CarSetRigidBody(m_native, BodyState());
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
    RZ_CarSetEngineTorqueCurveNumSamples(m_native, int(samples.size()));
    for (size_t i = 0; i < samples.size(); ++i)
        RZ_CarSetEngineTorqueCurveSample(m_native, int(i), samples[i].rpm, samples[i].torque);
    RZ_CarSetEngineTorqueCurveFinalize(m_native);
    if (samples.empty())
        RZ_CarSetEngineMaxTorque(m_native, engine.maxTorque, engine.maxTorqueRPM);
    RZ_CarSetEngineTurboParams(m_native, engine.turboCharged ? engine.turboPressure : 0);
}

void Car::ApplyClutchMap()
{
    const std::vector<CarDesc::ClutchMapCurveSample>& samples = m_carDesc.transmission.clutchMapCurveSamples;
    RZ_CarSetClutchMapCurveNumSamples(m_native, int(samples.size()));
    for (size_t i = 0; i < samples.size(); ++i)
        RZ_CarSetClutchMapCurveSample(m_native, int(i), samples[i].clutchPedal, samples[i].clutchPedalRemap);
    RZ_CarSetClutchMapCurveFinalize(m_native);
}

void Car::ApplyGears()
{
    const CarDesc::GearBox& box = m_carDesc.gearBox;
    RZ_CarSetNumGears(m_native, int(box.gears.size()));
    RZ_CarSetGearRatio(m_native, 0, box.gearR);
    for (size_t i = 0; i < box.gears.size(); ++i)
        RZ_CarSetGearRatio(m_native, int(i) + 1, box.gears[i]);
}

#define SETTING(type, name, Name, Native, field)         \
    void Car::Set##Name(type value)                      \
    {                                                    \
        m_carDesc.field = value;                         \
        RZ_CarSet##Native(m_native, ToNative(value));    \
    }
CAR_SETTINGS(SETTING)
#undef SETTING

#define TYRE_VALUE(type, axle, Axle, Name, field)        \
    void Car::Set##Axle##Tyre##Name(type value)          \
    {                                                    \
        m_carDesc.axle##Tyre.field = value;              \
        ApplyTyres();                                    \
    }
#define AXLE(axle, Axle)                                                            \
    TYRE_VALUE(TyreType, axle, Axle, Type, tyreType)                                \
    TYRE_VALUE(float, axle, Axle, Width, width)                                     \
    TYRE_VALUE(float, axle, Axle, Profile, profile)                                 \
    TYRE_VALUE(float, axle, Axle, DiscDiam, discDiam)                               \
    TYRE_VALUE(float, axle, Axle, FrictionMultiplier, frictionMultiplier)
CAR_AXLES(AXLE)
#undef AXLE
#undef TYRE_VALUE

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
    m_carDesc.engine.maxTorque = torque;
    m_carDesc.engine.maxTorqueRPM = rpm;
    RZ_CarSetEngineMaxTorque(m_native, torque, rpm);
}

void Car::SetGearRatio(int gear, float ratio)
{
    std::vector<float>& gears = m_carDesc.gearBox.gears;
    if (gear < 0 || gear > int(gears.size()))
        return;
    (gear == 0 ? m_carDesc.gearBox.gearR : gears[size_t(gear) - 1]) = ratio;
    RZ_CarSetGearRatio(m_native, gear, ratio);
}
