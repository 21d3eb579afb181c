#include "vehicle/Car.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "vehicle/Simulator.h"

DESCRIBE(Car, FIELD(m_carDesc), FIELD(m_wheels), FIELD(m_simpleSimulation), FIELD(m_trafficMode), FIELD(m_integrationSteps));
TEMPLATE_COMPONENT(Car);

// Being simulated

void Car::Awake()
{
    m_body = object().Get<RigidBody>();
    if (!m_body)
        m_body = object().Add<RigidBody>();
    m_native = Simulator::AddCar(*this);
    RZ_CarSetIntegrationSteps(m_native, m_integrationSteps);
    RZ_CarSetSimModeSimple(m_native, m_simpleSimulation);
    RZ_CarSetSimModeTraffic(m_native, m_trafficMode);
    RZ_CarSetFront(m_native, WheelIndex::FrontLeft, WheelIndex::FrontRight);
    RZ_CarSetRear(m_native, WheelIndex::RearLeft, WheelIndex::RearRight);
    RZ_CarSetRear1(m_native, WheelIndex::Rear1Left, WheelIndex::Rear1Right);
    RZ_CarSetRear2(m_native, WheelIndex::Rear2Left, WheelIndex::Rear2Right);
    m_wheels.resize(WheelIndex::Count);
    for (int i = 0; i < WheelIndex::Count; ++i)
        BindWheel(i);
    ApplyCarDesc();
}

void Car::OnDestroy()
{
    Simulator::RemoveCar(*this);
    m_native = nullptr;
}

void Car::SetCarActive(bool active)
{
    m_isActive = active;
    RZ_CarSetActive(m_native, active);
}

RigidBodyDesc Car::BodyState() const
{
    RigidBodyDesc state;
    const Vector3 inertia = m_body->Inertia();
    state.mass = m_body->mass;
    state.inertia = {inertia.x, inertia.y, inertia.z};
    std::memcpy(state.localToWorldMatrix, &transform().ToWorld(), sizeof state.localToWorldMatrix);
    state.localCenterMass = ToRezo(m_body->CenterOfMass());
    state.velocity = ToRezo(m_body->velocity());
    state.angularVelocity = ToRezo(m_body->angularVelocity());
    return state;
}

void Car::PreSimulation()
{
    if (!positionIntegration())
        RZ_CarSetRigidBody(m_native, BodyState());
}

void Car::PostSimulation()
{
    if (positionIntegration())
        MoveWithDynamics();
    else
    {
        RZ_Vec3 impulse, angularImpulse;
        RZ_CarGetTotals(m_native, impulse, angularImpulse);
        m_body->AddAngularImpulse(FromRezo(angularImpulse));
        m_body->AddImpulse(FromRezo(impulse));
    }
    if (m_interpolation)
    {
        m_before = m_last;
        m_last = ReadTelemetry();
    }
}

void Car::MoveWithDynamics()
{
    RigidBodyDesc state;
    RZ_CarGetRigidBody(m_native, state);
    const auto column = [&](int i)
    {
        const float* start = state.localToWorldMatrix + 4 * i;
        return Vector3(start[0], start[1], start[2]);
    };
    m_body->SetVelocity(FromRezo(state.velocity));
    m_body->SetAngularVelocity(FromRezo(state.angularVelocity));
    m_body->MoveTo(column(3), LookRotation(column(2), column(1)));
}

// Description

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

// Driving

void Car::SetSteer(float steer, bool useAssistent, float deltaTime)
{
    if (deltaTime <= 0)
        return;
    const float lock = m_carDesc.frontSuspension.frontLock * DegToRad;
    if (useAssistent)
        RZ_CarSteerAssistent(m_native, steer, lock, deltaTime);
    else
        RZ_CarSteerAbsolute(m_native, steer, lock, deltaTime);
}

void Car::SetSteer(float steer, bool useAssistent)
{
    SetSteer(steer, useAssistent, Time::Delta());
}

void Car::SetSteer2(float steer, bool useAssistent, bool isBtn, float deltaTime)
{
    if (!useAssistent)
        return SetSteer(steer, false, deltaTime);
    if (deltaTime > 0)
        RZ_CarSteerAssistent2(m_native, steer, m_carDesc.frontSuspension.frontLock * DegToRad, deltaTime, isBtn);
}

void Car::SetSteer2(float steer, bool useAssistent, bool isBtn)
{
    SetSteer2(steer, useAssistent, isBtn, Time::Delta());
}

float Car::GetSteer() const
{
    return RZ_CarGetSteerAngle(m_native) * RadToDeg / m_carDesc.frontSuspension.frontLock;
}

void Car::SetIntegrationSteps(int steps)
{
    m_integrationSteps = std::clamp(steps, 1, 20);
    RZ_CarSetIntegrationSteps(m_native, m_integrationSteps);
}

void Car::SetSimpleSimulationMode(bool simple)
{
    m_simpleSimulation = simple;
    RZ_CarSetSimModeSimple(m_native, simple);
}

void Car::SetTrafficSimulationMode(bool traffic)
{
    m_trafficMode = traffic;
    RZ_CarSetSimModeTraffic(m_native, traffic);
}

// Dials

CarTelemetry Car::ReadTelemetry() const
{
    CarTelemetry now;
#define READ(name, Name) now.name = RZ_CarGet##Name(m_native);
    CAR_TELEMETRY(READ)
#undef READ
    RZ_Vec3 velocity, angularVelocity;
    RZ_CarGetVelocity(m_native, velocity);
    RZ_CarGetAngularVelocity(m_native, angularVelocity);
    now.velocity = FromRezo(velocity);
    now.angularVelocity = FromRezo(angularVelocity);
    return now;
}

Vector3 Car::velocity() const
{
    RZ_Vec3 velocity;
    RZ_CarGetVelocity(m_native, velocity);
    return m_interpolation ? m_shown.velocity : FromRezo(velocity);
}

Vector3 Car::angularVelocity() const
{
    RZ_Vec3 velocity;
    RZ_CarGetAngularVelocity(m_native, velocity);
    return m_interpolation ? m_shown.angularVelocity : FromRezo(velocity);
}

void Car::SetRpm(float rpm)
{
    RZ_CarSetRPM(m_native, rpm);
    m_before.rpm = m_last.rpm = m_shown.rpm = rpm;
}

void Car::SetInterpolation(bool on)
{
    m_interpolation = on && m_body && m_body->interpolate;
    m_before = m_last = m_shown = ReadTelemetry();
}

void Car::Interpolate(float t)
{
    if (!m_interpolation)
        return;
#define BLEND(name, Name) m_shown.name = LerpUnclamped(m_before.name, m_last.name, t);
    CAR_TELEMETRY(BLEND)
#undef BLEND
    m_shown.velocity = LerpUnclamped(m_before.velocity, m_last.velocity, t);
    m_shown.angularVelocity = LerpUnclamped(m_before.angularVelocity, m_last.angularVelocity, t);
}

void Car::GetEngineTurboParams(float& maxPressure, float& pressure, float& blowOff) const
{
    RZ_CarGetEngineTurboParams(m_native, maxPressure, pressure, blowOff);
}

// Wheels

SceneObject* Car::GetWheelObject(int index) const
{
    return index >= 0 && index < int(m_wheels.size()) ? m_wheels[size_t(index)].get() : nullptr;
}

static void BindAccessor(SceneObject* wheel, Car* car, int index)
{
    if (WheelAccessor* accessor = wheel ? wheel->GetInChildren<WheelAccessor>(true) : nullptr)
        accessor->Init(car, index);
}

void Car::SetWheel(int index, SceneObject* wheel)
{
    m_wheels.resize(WheelIndex::Count);
    BindAccessor(m_wheels.at(size_t(index)).get(), nullptr, WheelIndex::None);
    m_wheels[size_t(index)] = wheel;
    if (!m_native)
        return;
    BindWheel(index);
    SetUpBody();                             // the centre of mass may lie between the wheels
}

void Car::BindWheel(int index)
{
    SceneObject* object = m_wheels[size_t(index)].get();
    const Wheel wheel = GetWheel(index);
    wheel.SetEnabled(object != nullptr);
    SetWheelActive(index, object != nullptr);
    if (!object)
        return;
    wheel.SetLeftHanded(Dot(object->transform().right(), transform().right()) <= 0);
    wheel.SetTopPos(object->transform().localPosition());
    BindAccessor(object, this, index);
}

void Car::SetWheelActive(int index, bool active)
{
    const int bit = 1 << index;
    m_wheelActiveMask = active ? m_wheelActiveMask | bit : m_wheelActiveMask & ~bit;
}

void Car::UpdateWheels()
{
    RZ_CarUpdateWheels(m_native, nullptr);
    for (int i = 0; i < WheelIndex::Count; ++i)
    {
        SceneObject* wheel = IsWheelActive(i) ? m_wheels[size_t(i)].get() : nullptr;
        if (!wheel)
            continue;
        RZ_Vec3 position;
        RZ_Quat rotation;
        RZ_WheelGetLocalPositionAndRotation(GetWheel(i).GetNative(), position, rotation);
        wheel->transform().SetLocalPose(FromRezo(position), {rotation.w, rotation.x, rotation.y, rotation.z});
    }
    OnUpdateWheelsEvent.Raise(*this);
}

// Calculators

EnginePeaks Car::CalcMaxPowerMaxTorque() const
{
    EnginePeaks peaks;
    RZ_CarCalcMaxPowerMaxTorque(m_native, peaks.horsepower, peaks.horsepowerRPM, peaks.torque, peaks.torqueRPM);
    return peaks;
}

DynoPoint Car::GetDynoGraphAtRPM(float rpm) const
{
    DynoPoint point;
    RZ_CarGetDynoGraphAtRPM(m_native, rpm, point.torque, point.wheelTorque, point.horsepower, point.wheelHorsepower);
    return point;
}

AccelLimits Car::CalcMaxAccel(int gear, float speed, Vector3 front, Vector3 right, Vector3 curvature) const
{
    AccelLimits limits;
    RZ_CarCalcMaxAccel(m_native, gear, speed, ToRezo(front), ToRezo(right), ToRezo(curvature), limits.dragAccelEngine,
                       limits.dragAccelTyre, limits.brakeAccelBrake, limits.brakeAccelTyre, limits.sideAccel, limits.sideAccelMax,
                       limits.extAccelFront, limits.vMax);
    return limits;
}

int Car::GetOptimalGear(float speed, float margin, int currentGear, bool simulation) const
{
    return RZ_CarGetOptimalGear(m_native, speed, margin, currentGear, simulation);
}
