#pragma once
// The physics of one car: player's, rivals', traffic's, ghosts'. The Simulator steps it: it tells the car dynamics where
// its rigid body is, and pushes the body with what they answer, gravity included.
#include "engine/Describe.h"
#include "engine/Object.h"
#include "vehicle/CarDesc.h"
#include "vehicle/Wheel.h"

class IRayTracer;
class RigidBody;
class Simulator;

// What a driver reads off the dials. Between two steps the player's car blends them: see SetInterpolation.
// X(name, name in the car dynamics)
#define CAR_TELEMETRY(X)                                                 \
    X(rpm, RPM)                                                          \
    X(load, Load)                      /* 0 to 1 */                      \
    X(longAccel, LongAccel)            /* m/s² forward */                \
    X(sideAccel, SideAccel)            /* m/s² to the right */           \
    X(vertAccel, VertAccel)            /* m/s² up */                     \
    /* Spare */                                                          \
    X(angAccel, AngAccel)              /* rad/s² about the up axis */    \
    X(steerAlignMom, SteerAlignMom)    /* Nm that turn the wheels back */

struct CarTelemetry
{
#define VALUE(name, Name) float name = 0;
    CAR_TELEMETRY(VALUE)
#undef VALUE
    Vector3 velocity;                  // m/s, world
    Vector3 angularVelocity;           // rad/s, world
};

// Factors on the description, which itself stays as it was built.
struct CarBoost
{
    float torque = 1, torqueRPM = 1, revLimiter = 1, clutchMaxTorque = 1;
    float frontFriction = 1, rearFriction = 1;
    float gearShiftingDelay = 1;
};

struct EnginePeaks
{
    float horsepower = 0, horsepowerRPM = 0;
    float torque = 0, torqueRPM = 0;   // Nm
};

struct AccelLimits   // m/s²
{
    float dragAccelEngine = 0, dragAccelTyre = 0;      // what the engine could do, and what the tyres let it
    float brakeAccelBrake = 0, brakeAccelTyre = 0;
    float sideAccel = 0, sideAccelMax = 0;             // what the bend needs, and what the tyres can hold
    float extAccelFront = 0;                           // of slope and air, forward
    float vMax = 0;                                    // m/s, at which the tyres hold the bend
};

class Car : public Component
{
public:
    Signal<Car&> OnUpdateWheelsEvent;                  // each frame, after the wheels were posed
    Signal<Car&> OnApplyCarDescEvent;

    RezoCar* GetNative() const { return m_native; }    // null for cars made while the game quits
    RigidBody* getRigidbody() const { return m_body.get(); }
    void SetCarActive(bool active);                    // whether it is simulated; the component stays enabled

    // How it is built

    const CarDesc& GetCarDesc() const { return m_carDesc; }
    void SetCarDesc(const CarDesc& desc, bool apply = true);
    void ApplyCarDesc();
    void SetBoost(const CarBoost& boost);              // lasts through all changes of the description

    // These change the description too.
    void SetGearShifting(GearShiftType type);
    void SetStandingStartRPMDown(float rpm);
    void SetStandingStartRPMUp(float rpm);
    void SetUseTC(bool use);                           // traction control
    void SetUseABS(bool use);

    // Driving

    float accelerate() const { return RZ_CarGetAccel(m_native); }                  // pedals 0 to 1
    void SetAccelerate(float pedal) { RZ_CarSetAccel(m_native, pedal); }
    float brake() const { return RZ_CarGetBrake(m_native); }
    void SetBrake(float pedal) { RZ_CarSetBrake(m_native, pedal); }
    float handbrake() const { return RZ_CarGetHandBrake(m_native); }
    void SetHandbrake(float pull) { RZ_CarSetHandBrake(m_native, pull); }
    float starterMaxRPM() const { return RZ_CarGetStarterMaxRPM(m_native); }
    void SetStarterMaxRPM(float rpm) { RZ_CarSetStarterMaxRPM(m_native, rpm); }
    void ShutdownEngine() { RZ_CarShutdownEngine(m_native); }

    int numGears() const { return RZ_CarGetNumGears(m_native); }
    int gear() const { return RZ_CarGetGear(m_native); }                           // -1 reverse, 0 neutral, 1..n
    void SetGear(int gear) { RZ_CarSetGear(m_native, gear); }
    void GearUp() { RZ_CarGearUp(m_native); }
    void GearDown() { RZ_CarGearDown(m_native); }
    bool isShifting() const { return RZ_CarIsShifting(m_native); }
    GearShiftType gearShifting() const { return m_carDesc.transmission.gearShiftType; }

    // -1 to 1, positive to the left. With the assistant full steering asks for all the grip there is and no more;
    // without it the wheels turn to that share of the lock. Once a step; a step of no time changes nothing.
    void SetSteer(float steer, bool useAssistent, float deltaTime);
    void SetSteer(float steer, bool useAssistent);
    void SetSteer2(float steer, bool useAssistent, bool isBtn, float deltaTime);   // for the player: buttons need softer hands
    void SetSteer2(float steer, bool useAssistent, bool isBtn);
    float GetSteer() const;                                                        // where the wheels are, share of the lock

    // Dials

#define VALUE(name, Name) \
    float name() const { return m_interpolation ? m_shown.name : RZ_CarGet##Name(m_native); }
    CAR_TELEMETRY(VALUE)
#undef VALUE
    void SetRpm(float rpm);                            // at once
    Vector3 velocity() const;                          // m/s, world
    Vector3 angularVelocity() const;                   // rad/s, world
    float speedMPS() const { return Length(velocity()); }
    float speedKMH() const { return speedMPS() * 3.6f; }
    float speedMPH() const { return speedMPS() * 2.237f; }

    // Blends the dials between steps; only for cars whose body is interpolated as well.
    void SetInterpolation(bool on);
    void Interpolate(float interpolationT);            // 0: as before the last step, 1: as after it

    // The engine as it is now, boost included
    bool isEngineWorks() const { return RZ_CarIsEngineWorks(m_native); }
    float engineIdleRPM() const { return RZ_CarGetEngineIdleRPM(m_native); }
    float engineRevLimiter() const { return RZ_CarGetEngineRevLimiter(m_native); }             // rpm
    float engineRevLimiterStep() const { return RZ_CarGetEngineRevLimiterStep(m_native); }     // rpm below it where it fires again
    float engineCurPower() const { return RZ_CarGetEngineCurPower(m_native); }                 // hp
    float engineMaxTorque() const { return RZ_CarGetEngineMaxTorque(m_native); }               // Nm
    float engineRPMAtMaxTorque() const { return RZ_CarGetEngineRPMAtMaxTorque(m_native); }
    bool engineTurboCharged() const { return m_carDesc.engine.turboCharged; }
    void GetEngineTurboParams(float& maxPressure, float& pressure, float& blowOff) const;

    // Wheels

    static constexpr int maxNumberOfWheels = WheelIndex::Count;
    Wheel GetWheel(int index) const { return Wheel(RZ_CarGetWheel(m_native, index)); }
    SceneObject* GetWheelObject(int index) const;      // null: that slot has no wheel
    void SetWheel(int index, SceneObject* wheel);      // a child of the car, its centre where the wheel is at full bump
    bool IsWheelActive(int index) const { return m_wheelActiveMask & (1 << index); }
    void SetWheelActive(int index, bool active);       // whether its object is posed; it drives on
    void UpdateWheels();
    void OnPlaced();                                   // its body was put somewhere: nothing of how it moved before is left

    // The ground it drives on
    void SetRayTracer(IRayTracer* tracer) { m_rayTracer = tracer; }                // null: the one all cars share
    IRayTracer* GetRayTracer() const { return m_rayTracer; }
    uint32_t rayTracerMask() const { return m_rayTracerMask; }                     // layers

    // How exactly it is simulated

    void SetIntegrationSteps(int steps);                                           // in each physics step, 1 to 20
    bool simpleSimulationMode() const { return m_simpleSimulation; }
    void SetSimpleSimulationMode(bool simple);
    bool trafficSimulationMode() const { return m_trafficMode; }                   // the cheapest
    void SetTrafficSimulationMode(bool traffic);

    // Calculators: they read the set-up and change nothing

    float CalcTopSpeed() const { return RZ_CarCalcTopSpeed(m_native); }                                      // m/s
    float CalcAccelTime(float from, float to) const { return RZ_CarCalcAccelTime(m_native, from, to); }      // m/s; seconds
    EnginePeaks CalcMaxPowerMaxTorque() const;
    // The curvature points to the middle of the bend, 1/m; zero on a straight.
    AccelLimits CalcMaxAccel(int gear, float speed, Vector3 front, Vector3 right, Vector3 curvature) const;
    int GetOptimalGear(float speed, float margin, int currentGear, bool simulation) const;

    void Awake() override;
    void OnEnable() override { SetCarActive(true); }
    void OnDisable() override { SetCarActive(false); }
    void OnDestroy() override;

    // Spare: single values and rare calls are in spare/CarWorkbench.h.

    bool isCreated() const { return m_native != nullptr; }
    bool GetCarActive() const { return m_isActive; }
    bool interpolation() const { return m_interpolation; }
    int integrationSteps() const { return m_integrationSteps; }
    void SetRayTracerMask(uint32_t layers) { m_rayTracerMask = layers; }
    void SetEngineMaxTorque(float torque, float rpm);  // Nm; a torque curve is scaled to it

private:
    DESCRIBED;
    friend class Simulator;
    void PreSimulation();
    void PostSimulation();
    void MoveWithDynamics();                           // spare: the body follows them, not the other way round
    RigidBodyDesc BodyState() const;
    CarTelemetry ReadTelemetry() const;

    void SetUpBody();
    void ApplySuspensions();
    void ApplyTyres();
    void ApplyTorque();
    void ApplyBoost();
    void BindWheel(int index);

    CarDesc m_carDesc;
    CarBoost m_boost;
    float m_peakTorque = 0, m_peakTorqueRPM = 0;       // without the boost; of the torque curve where there is one
    std::vector<Ref<SceneObject>> m_wheels;            // by slot
    bool m_simpleSimulation = false, m_trafficMode = false;
    int m_integrationSteps = 10;
    uint32_t m_rayTracerMask = ~(1u << 8 | 1u << 17);  // everything but cars

    Ref<RigidBody> m_body;
    Ref<Simulator> m_simulator;
    Fresh<RezoCar*> m_native;                          // belongs to the simulator
    Fresh<IRayTracer*> m_rayTracer;
    Fresh<bool> m_isActive;
    Fresh<int> m_wheelActiveMask;                      // a bit for each slot
    Fresh<bool> m_interpolation;
    CarTelemetry m_before, m_last, m_shown;            // the last two steps, and between them
};
