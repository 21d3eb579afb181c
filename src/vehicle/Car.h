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

// What the driver does. Each row makes accelerate() and SetAccelerate(value).
// X(type, name, Name, name in the car dynamics)
#define CAR_CONTROLS(X)                                                                            \
    X(float, accelerate, Accelerate, Accel)                  /* pedals 0 to 1 */                   \
    X(float, brake, Brake, Brake)                                                                  \
    X(float, handbrake, Handbrake, HandBrake)                                                      \
    X(float, clutch, Clutch, Clutch)                                                               \
    X(bool, autoClutch, AutoClutch, AutoClutch)                                                    \
    X(int, gear, Gear, Gear)                                 /* -1 reverse, 0 neutral, 1..n */     \
    X(float, starter, Starter, Starter)                                                            \
    X(float, starterMaxRPM, StarterMaxRPM, StarterMaxRPM)                                          \
    X(bool, ignition, Ignition, Ignition)                                                          \
    X(bool, positionIntegration, PositionIntegration, PositionIntegration) /* the dynamics move the body */ \
    X(bool, useDispMap, UseDispMap, UseDispMap)                                                    \
    X(bool, autoGearboxDriftMode, AutoGearboxDriftMode, AutoGearboxDriftMode) /* no shift in a slide */

// Single values of the description. A write goes to the description and takes effect at once; a read tells what the
// dynamics work with, CarBoost included.
// X(type, name, Name, name in the car dynamics, field of CarDesc)
#define CAR_SETTINGS(X)                                                                                               \
    X(float, engineBrakeTorqueRatio, EngineBrakeTorqueRatio, EngineBrakeTorqueRatio, engine.brakeTorqueRatio)         \
    X(float, engineInertiaRatio, EngineInertiaRatio, EngineInertiaRatio, engine.inertiaRatio)                         \
    X(float, engineRevLimiter, EngineRevLimiter, EngineRevLimiter, engine.revLimiter)                                 \
    X(float, engineRevLimiterStep, EngineRevLimiterStep, EngineRevLimiterStep, engine.revLimiterStep)                 \
    X(float, engineIdleRPM, EngineIdleRPM, EngineIdleRPM, engine.idleRPM)                                             \
    X(float, engineCutRPM, EngineCutRPM, EngineCutRPM, engine.cutRPM)                                                 \
    X(bool, useTC, UseTC, TC, engine.useTC)                                                                           \
    X(GearType, gearType, GearType, GearType, transmission.gearType)                                                  \
    X(GearShiftType, gearShifting, GearShifting, GearShifting, transmission.gearShiftType)                            \
    X(float, gearBoxUpLimitRPM, GearBoxUpLimitRPM, GearBoxUpLimitRPM, gearBox.gearUpRPM)                              \
    X(float, gearBoxDownLimitRPM, GearBoxDownLimitRPM, GearBoxDownLimitRPM, gearBox.gearDownRPM)                      \
    X(float, gearShiftingDelay, GearShiftingDelay, GearShiftingDelay, gearBox.gearShiftingDelay)                      \
    X(float, standingStartRPMDown, StandingStartRPMDown, StandingStartRPMDown, gearBox.standingStartRPMDown)          \
    X(float, standingStartRPMUp, StandingStartRPMUp, StandingStartRPMUp, gearBox.standingStartRPMUp)                  \
    X(float, finaldrive, Finaldrive, Finaldrive, gearBox.finalDrive)                                                  \
    X(float, viscoDiffCoef, ViscoDiffCoef, ViscoDiffCoef, transmission.diffLockCoef)                                  \
    X(float, diffLossCoef, DiffLossCoef, DiffLoss, transmission.diffLossCoef)                                         \
    X(float, transmissionLossCoef, TransmissionLossCoef, TransmissionLoss, transmission.transmissionLossCoef)         \
    X(float, clutchMaxTorque, ClutchMaxTorque, ClutchMaxTorque, transmission.clutchMaxTorque)                         \
    X(float, brakeTorque, BrakeTorque, BrakeTorque, brakes.maxTorque)                                                 \
    X(bool, useABS, UseABS, ABS, brakes.useABS)                                                                       \
    X(float, aeroCx, AeroCx, AeroCx, aero.cx)                                                                         \
    X(float, aeroSx, AeroSx, AeroSx, aero.sx)                                                                         \
    X(float, aeroFrontDownforce, AeroFrontDownforce, AeroFrontDownforce, aero.frontDownforce)                         \
    X(float, aeroRearDownforce, AeroRearDownforce, AeroRearDownforce, aero.rearDownforce)

// The same for each axle: frontTyreWidth() and SetFrontTyreWidth(value), and so on.
#define CAR_AXLES(X) X(front, Front) X(rear, Rear) X(rear1, Rear1) X(rear2, Rear2)

// What a driver reads off the dials. Between two steps the player's car blends them: see SetInterpolation.
// X(name, name in the car dynamics)
#define CAR_TELEMETRY(X)                                                 \
    X(rpm, RPM)                                                          \
    X(load, Load)                      /* 0 to 1 */                      \
    X(longAccel, LongAccel)            /* m/s² forward */                \
    X(sideAccel, SideAccel)            /* m/s² to the right */           \
    X(vertAccel, VertAccel)            /* m/s² up */                     \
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

struct DynoPoint
{
    float torque = 0, wheelTorque = 0;            // Nm
    float horsepower = 0, wheelHorsepower = 0;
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

    bool isCreated() const { return m_native != nullptr; }     // false for cars made while the game quits
    RezoCar* GetNative() const { return m_native; }
    RigidBody* getRigidbody() const { return m_body.get(); }
    void SetCarActive(bool active);                    // whether it is simulated; the component stays enabled
    bool GetCarActive() const { return m_isActive; }

    // Description

    const CarDesc& GetCarDesc() const { return m_carDesc; }
    void SetCarDesc(const CarDesc& desc, bool apply = true);
    void ApplyCarDesc();
    void SetBoost(const CarBoost& boost);              // lasts through all changes of the description

#define SETTING(type, name, Name, Native, field)      \
    type name() const;                                \
    void Set##Name(type value);
    CAR_SETTINGS(SETTING)
#undef SETTING
    float brakeFrontBalance() const { return m_carDesc.brakes.frontPercent; }      // percent
    void SetBrakeFrontBalance(float percent);
    float ackerman() const { return m_carDesc.frontSuspension.ackerman; }          // percent
    void SetAckerman(float percent);
    bool engineTurboCharged() const { return m_carDesc.engine.turboCharged; }
    void SetEngineTurboCharged(bool charged);
    float engineTurboPressure() const { return m_carDesc.engine.turboPressure; }
    void SetEngineTurboPressure(float pressure);                                   // without a turbo it changes nothing
    void SetEngineMaxTorque(float torque, float rpm);                              // Nm; a torque curve is scaled to it
    void SetGearRatio(int gear, float ratio);                                      // 0 is reverse; others change nothing
    float frontLongStabCoef() const { return m_carDesc.frontSuspension.longStab; } // kg m, against diving and rolling
    float frontLatStabCoef() const { return m_carDesc.frontSuspension.latStab; }
    float rearLongStabCoef() const { return m_carDesc.rearSuspension.longStab; }
    float rearLatStabCoef() const { return m_carDesc.rearSuspension.latStab; }
    void SetFrontLongStabCoef(float value);
    void SetFrontLatStabCoef(float value);
    void SetRearLongStabCoef(float value);
    void SetRearLatStabCoef(float value);

    // These go past the description: applying it again undoes them. A curve counts from its Finalize on.
    void SetNumGears(int count) { RZ_CarSetNumGears(m_native, count); }
    void SetEngineTorqueCurveNumSamples(int count) { RZ_CarSetEngineTorqueCurveNumSamples(m_native, count); }
    void SetEngineTorqueCurveSample(int i, float rpm, float torque) { RZ_CarSetEngineTorqueCurveSample(m_native, i, rpm, torque); }
    void SetEngineTorqueCurveFinalize();
    void SetClutchMapCurveNumSamples(int count) { RZ_CarSetClutchMapCurveNumSamples(m_native, count); }
    void SetClutchMapCurveSample(int i, float pedal, float remapped) { RZ_CarSetClutchMapCurveSample(m_native, i, pedal, remapped); }
    void SetClutchMapCurveFinalize() { RZ_CarSetClutchMapCurveFinalize(m_native); }
    float GetClutchMap(float pedal) const { return RZ_CarGetClutchMap(m_native, pedal); }

    static constexpr int maxNumberOfWheels = WheelIndex::Count;
    static int maxNumberOfGears() { return RZ_GetMaxNumberOfGears(); }
    static int maxNumberOfTorqueCurveSamples() { return RZ_GetMaxNumberOfTorqueCurveSamples(); }
    static int maxNumberOfClutchCurveSamples() { return RZ_GetMaxNumberOfClutchCurveSamples(); }

#define AXLE(axle, Axle)                                                                                                 \
    TyreType axle##TyreType() const { return m_carDesc.axle##Tyre.tyreType; }                                            \
    float axle##TyreWidth() const { return m_carDesc.axle##Tyre.width; }                             /* mm */            \
    float axle##TyreProfile() const { return m_carDesc.axle##Tyre.profile; }                         /* percent */       \
    float axle##TyreDiscDiam() const { return m_carDesc.axle##Tyre.discDiam; }                       /* inches */        \
    float axle##TyreFrictionMultiplier() const { return m_carDesc.axle##Tyre.frictionMultiplier; }                       \
    float axle##StabSpringCoef() const { return m_carDesc.axle##Suspension.stabilizer; }             /* N/m */           \
    SuspensionType axle##SuspensionType() const { return m_carDesc.axle##Suspension.suspType; }                          \
    void Set##Axle##StabSpringCoef(float stiffness);                                                                     \
    void Set##Axle##SuspensionType(SuspensionType type);                                                                 \
    void Set##Axle##TyreType(TyreType type);                                                                             \
    void Set##Axle##TyreWidth(float width);                                                                              \
    void Set##Axle##TyreProfile(float profile);                                                                          \
    void Set##Axle##TyreDiscDiam(float diameter);                                                                        \
    void Set##Axle##TyreFrictionMultiplier(float multiplier);
    CAR_AXLES(AXLE)
#undef AXLE

    // Driving

#define CONTROL(type, name, Name, Native)                           \
    type name() const { return RZ_CarGet##Native(m_native); }       \
    void Set##Name(type value) { RZ_CarSet##Native(m_native, value); }
    CAR_CONTROLS(CONTROL)
#undef CONTROL
    void GearUp() { RZ_CarGearUp(m_native); }
    void GearDown() { RZ_CarGearDown(m_native); }
    bool isShifting() const { return RZ_CarIsShifting(m_native); }
    void ResetTransmission() { RZ_CarResetTransmission(m_native); }                // first gear, at once
    void ShutdownEngine() { RZ_CarShutdownEngine(m_native); }
    int numGears() const { return RZ_CarGetNumGears(m_native); }
    float GetGearRatio(int gear) const { return RZ_CarGetGearRatio(m_native, gear); }

    // -1 to 1, positive to the left. With the assistant full steering asks for all the grip there is and no more;
    // without it the wheels turn to that share of the lock. Once a step; a step of no time changes nothing.
    void SetSteer(float steer, bool useAssistent, float deltaTime);
    void SetSteer(float steer, bool useAssistent);
    void SetSteer2(float steer, bool useAssistent, bool isBtn, float deltaTime);   // for the player: buttons need softer hands
    void SetSteer2(float steer, bool useAssistent, bool isBtn);
    float GetSteer() const;                                                        // where the wheels are, share of the lock

    // The joint's place on this car and on the trailer; N/m, N s/m; radians to each side. Null lets the trailer go.
    void SetTrailer(const Car* trailer, Vector3 onCar, Vector3 onTrailer, float spring, float damper, float horAngLimit,
                    float screwAngLimit, float hillAngLimit);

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
    bool isEngineWorks() const { return RZ_CarIsEngineWorks(m_native); }
    bool isRevCut() const { return RZ_CarIsRevCut(m_native) != 0; }
    float engineCurTorque() const { return RZ_CarGetEngineCurTorque(m_native); }   // Nm
    float engineCurPower() const { return RZ_CarGetEngineCurPower(m_native); }     // hp
    float engineCurWHP() const { return RZ_CarGetEngineCurWHP(m_native); }         // hp at the wheels
    float engineMaxTorque() const { return RZ_CarGetEngineMaxTorque(m_native); }
    float engineRPMAtMaxTorque() const { return RZ_CarGetEngineRPMAtMaxTorque(m_native); }
    void GetEngineTurboParams(float& maxPressure, float& pressure, float& blowOff) const;

    // Blends the dials between steps; only for cars whose body is interpolated as well.
    void SetInterpolation(bool on);
    bool interpolation() const { return m_interpolation; }
    void Interpolate(float interpolationT);            // 0: as before the last step, 1: as after it

    // Wheels

    Wheel GetWheel(int index) const { return Wheel(RZ_CarGetWheel(m_native, index)); }
    RezoWheel* GetWheelNative(int index) const { return GetWheel(index).GetNative(); }
    SceneObject* GetWheelObject(int index) const;      // null: that slot has no wheel
    void SetWheel(int index, SceneObject* wheel);      // a child of the car, its centre where the wheel is at full bump
    bool IsWheelActive(int index) const { return m_wheelActiveMask & (1 << index); }
    void SetWheelActive(int index, bool active);       // whether its object is posed; it drives on
    void UpdateWheels();

    // The ground it drives on
    void SetRayTracer(IRayTracer* tracer) { m_rayTracer = tracer; }                // null: the one all cars share
    IRayTracer* GetRayTracer() const { return m_rayTracer; }
    uint32_t rayTracerMask() const { return m_rayTracerMask; }                     // layers
    void SetRayTracerMask(uint32_t layers) { m_rayTracerMask = layers; }

    // How exactly it is simulated

    int integrationSteps() const { return m_integrationSteps; }                    // in each physics step
    void SetIntegrationSteps(int steps);                                           // 1 to 20
    bool simpleSimulationMode() const { return m_simpleSimulation; }
    void SetSimpleSimulationMode(bool simple);
    bool trafficSimulationMode() const { return m_trafficMode; }                   // the cheapest
    void SetTrafficSimulationMode(bool traffic);

    // The dynamics only keep these
    void SetIntegrationParams(bool wheelsSteerNoInput) { RZ_CarSetIntegrationParams(m_native, wheelsSteerNoInput); }
    void GetIntegrationParams(bool& wheelsSteerNoInput) const;
    void SetSteerRackParams(bool realMovement, bool realForce, float forcePar);
    void GetSteerRackParams(bool& realMovement, bool& realForce, float& forcePar) const;
    void SetAlignPlane(Vector3 normal, float distance, bool use) { RZ_CarSetAlignPlane(m_native, {ToRezo(normal), distance}, use); }

    // Calculators: they read the set-up and change nothing

    float CalcTopSpeed() const { return RZ_CarCalcTopSpeed(m_native); }                                      // m/s
    float CalcAccelTime(float from, float to) const { return RZ_CarCalcAccelTime(m_native, from, to); }      // m/s; seconds
    EnginePeaks CalcMaxPowerMaxTorque() const;
    DynoPoint GetDynoGraphAtRPM(float rpm) const;
    // The curvature points to the middle of the bend, 1/m; zero on a straight.
    AccelLimits CalcMaxAccel(int gear, float speed, Vector3 front, Vector3 right, Vector3 curvature) const;
    int GetOptimalGear(float speed, float margin, int currentGear, bool simulation) const;
    Vector3 CalcCenterMassLocalSpace(float rightPercent, bool rightFromWheels, float frontPercent, bool frontFromWheels,
                                     float upPercent, const Bounds& bounds) const;
    Vector3 CalcInertia(float mass, float width, float height, float length) const;                          // kg m²

    static constexpr float ConvertNMtoLbFt(float nm) { return nm / 1.35582f; }
    static constexpr float ConvertLbFttoNM(float lbft) { return lbft * 1.35582f; }
    static constexpr float ConvertHPtoKW(float hp) { return hp * 0.7354987f; }

    void Awake() override;
    void OnEnable() override { SetCarActive(true); }
    void OnDisable() override { SetCarActive(false); }
    void OnDestroy() override;

private:
    DESCRIBED;
    friend class Simulator;
    void PreSimulation();
    void PostSimulation();
    void MoveWithDynamics();                           // the body follows them, not the other way round
    RigidBodyDesc BodyState() const;
    CarTelemetry ReadTelemetry() const;

    void SetUpBody();
    void ApplySuspensions();
    void ApplyTyres();
    void ApplyTorque();
    void ApplyClutchMap();
    void ApplyGears();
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

using REZOCar = Car;
