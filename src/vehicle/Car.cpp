/*
 * Joins a rigid body to a car in the native dynamics and keeps the two in step. Awake obtains
 * both, binds the wheels and applies the description; the other methods that touch the native car
 * rely on that handle. Around a physics step PreSimulation hands the body's state over and
 * PostSimulation brings back the impulses. With interpolation on, PostSimulation also keeps the
 * last two telemetry readings, and Interpolate mixes them into the one that the dials return.
 */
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
    // The body has to exist before ApplyCarDesc, which writes mass, centre of mass and inertia
    // into it.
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
    // Comes after the wheels are bound, because the centre of mass can be worked out from where
    // they stand.
    ApplyCarDesc();
}

void Car::OnDestroy()
{
    Simulator::RemoveCar(*this);
    // With the handle null, ApplyCarDesc returns at once and SetWheel stops after storing the
    // object.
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
    // Copies raw bytes, so both matrices must agree in element order and element type.
    std::memcpy(state.localToWorldMatrix, &transform().ToWorld(), sizeof state.localToWorldMatrix);
    state.localCenterMass = ToRezo(m_body->CenterOfMass());
    state.velocity = ToRezo(m_body->velocity());
    state.angularVelocity = ToRezo(m_body->angularVelocity());
    return state;
}

void Car::PreSimulation()
{
    // While the dynamics integrate the position themselves, they own the pose and PostSimulation
    // moves the body to it, so the body's state is not sent.
    if (!RZ_CarGetPositionIntegration(m_native))
        RZ_CarSetRigidBody(m_native, BodyState());
}

void Car::OnPlaced()
{
    PreSimulation();
    // Passing the current flag back in refills all three telemetry snapshots, so no blend runs
    // from the old place to the new one. It follows PreSimulation so that the reading is taken
    // after the new state was sent.
    SetInterpolation(m_interpolation);
    UpdateWheels();
}

void Car::PostSimulation()
{
    if (RZ_CarGetPositionIntegration(m_native))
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
        // The shift must come before the new reading, or both snapshots would hold the same step.
        m_before = m_last;
        m_last = ReadTelemetry();
    }
}

// Driving

void Car::SetSteer(float steer, bool useAssistent, float deltaTime)
{
    if (deltaTime <= 0)
        return;
    // The description has the lock in degrees and the dynamics take radians: 30 becomes about
    // 0.524.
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
    // Without the assistant this is plain SetSteer, and isBtn has no effect.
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
    // Undoes the scaling of SetSteer: 0.262 rad is about 15 degrees, which with a lock of 30 gives
    // 0.5. A lock of 0 would divide by zero.
    return RZ_CarGetSteerAngle(m_native) * RadToDeg / m_carDesc.frontSuspension.frontLock;
}

// How exactly it is simulated

void Car::SetIntegrationSteps(int steps)
{
    // Out-of-range requests are pulled to the nearest end, so 0 is stored as 1 and 50 as 20.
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
// Expands once for each entry of CAR_TELEMETRY; the first becomes now.rpm =
// RZ_CarGetRPM(m_native). A new entry is therefore read here and blended in Interpolate without
// further code, while the two vectors are handled by hand in both places.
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
    // All three snapshots take the value, otherwise the next blend would slide from the old rpm to
    // the new.
    m_before.rpm = m_last.rpm = m_shown.rpm = rpm;
}

void Car::SetInterpolation(bool on)
{
    // A request for a body that does not interpolate is dropped, not remembered; once the body
    // does, this has to be called again.
    m_interpolation = on && m_body && m_body->interpolate;
    m_before = m_last = m_shown = ReadTelemetry();
}

void Car::Interpolate(float t)
{
    if (!m_interpolation)
        return;
// The blend is not clamped: from 3000 to 3200 rpm, t = 0.5 shows 3100 and t = 1.25 runs on to
// 3250.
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
    // Releases the wheel that held the slot before it is overwritten, so its accessor no longer
    // refers to this car. A bad index throws here, before a wheel is stored.
    BindAccessor(m_wheels.at(size_t(index)).get(), nullptr, WheelIndex::None);
    m_wheels[size_t(index)] = wheel;
    // Before Awake only the slot is filled; Awake binds it later.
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
    // A wheel whose right axis points against the car's is left-handed: turned half round the up
    // axis, the product is -1. Exactly 0 counts as left-handed too.
    wheel.SetLeftHanded(Dot(object->transform().right(), transform().right()) <= 0);
    // Taken when the wheel is bound, because UpdateWheels later overwrites this local position
    // with the moving one.
    wheel.SetTopPos(object->transform().localPosition());
    BindAccessor(object, this, index);
}

void Car::SetWheelActive(int index, bool active)
{
    // Slot 2 has bit 4: switching it off turns a mask of 15 into 11 and leaves the other slots
    // alone.
    const int bit = 1 << index;
    m_wheelActiveMask = active ? m_wheelActiveMask | bit : m_wheelActiveMask & ~bit;
}

void Car::UpdateWheels()
{
    for (int i = 0; i < WheelIndex::Count; ++i)
    {
        // Inactive and empty slots are skipped, so an inactive wheel's object keeps its last pose.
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
