// Car dynamics: engine, driveline, suspension, tyres, brakes, air and steering of every physics car.
//
// The library is plain mathematics: it is told where the car's body is and what lies under its wheels, and answers
// with the impulses of the step. Metres, seconds, kilograms, newtons, radians unless a line says otherwise.
// Axes are left-handed: x right, y up, z forward; a positive turn about y goes right.
//
// A step of one car:
//   RZ_CarSetRigidBody, then for each wheel RZ_WheelGetRayTraceInfo, your ray cast, RZ_WheelSetRayTraceRes,
//   then RZ_ProcessCar (any thread, one thread per car), then RZ_CarGetTotals and the read-outs.
//
// Every call on a null handle does nothing and answers 0: cars made while the game quits have none.
#pragma once

#include <cstdint>

struct RezoManager;
struct RezoCar;
struct RezoWheel;      // eight to a car, owned by it
struct RezoMaterial;   // a kind of ground

struct RZ_Vec3
{
    float x = 0;
    float y = 0;
    float z = 0;
};

struct RZ_Quat
{
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;
};

struct RZ_Plane
{
    RZ_Vec3 normal;
    float   distance = 0;   // normal · point + distance = 0
};

struct Inertia
{
    float Ixx = 0;   // kg m², about the car's own axes through its centre of mass
    float Iyy = 0;
    float Izz = 0;
};

struct RigidBodyDesc
{
    float   mass = 0;
    Inertia inertia;
    float   localToWorldMatrix[16] = {};   // by columns; the last one is the position of the car's origin
    RZ_Vec3 localCenterMass;
    RZ_Vec3 velocity;                      // of the centre of mass, world axes
    RZ_Vec3 angularVelocity;               // world axes
};
static_assert(sizeof(RigidBodyDesc) == 116);

struct TrailerJoint
{
    RezoCar* trailer = nullptr;   // null: none
    RZ_Vec3  loc1;                // joint on this car
    RZ_Vec3  loc2;                // joint on the trailer
    float    spring = 0;          // N/m
    float    damper = 0;          // N s/m
    float    horAngLimit = 0;     // radians that the trailer may swing to each side,
    float    screwAngLimit = 0;   // roll
    float    hillAngLimit = 0;    // and pitch against the car
};
static_assert(sizeof(TrailerJoint) == 56);

struct RayTraceInfo
{
    RZ_Vec3       target;               // where the ray met the ground
    RZ_Vec3       normal;
    RezoMaterial* material = nullptr;   // null: plain asphalt
    void*         dummy = nullptr;
    int32_t       userdata = 0;         // handed back by RZ_WheelGetUserData
};
static_assert(sizeof(RayTraceInfo) == 48);

enum RZ_GearType          // driven axles
{
    RZ_GEAR_NONE = 0,
    RZ_GEAR_FRONT = 1,
    RZ_GEAR_REAR = 2,
    RZ_GEAR_FRONT_REAR = 3,
    RZ_GEAR_ALL = 4,      // every axle that the car has
    RZ_GEAR_FRONT_REAR1 = 5,
    RZ_GEAR_FRONT_REAR2 = 6,
    RZ_GEAR_FRONT_REAR_REAR1 = 7,
    RZ_GEAR_FRONT_REAR_REAR2 = 8,
    RZ_GEAR_EIGHT_WHEELS = 9,
};

enum RZ_GearShifting { RZ_SHIFT_AUTO = 0, RZ_SHIFT_MANUAL = 1 };

enum RZ_TyreType { RZ_TYRE_SPORT = 0, RZ_TYRE_RACING = 1, RZ_TYRE_ALL_SEASON = 2, RZ_TYRE_DRAG = 3, RZ_TYRE_SNOW = 4 };

enum RZ_SuspensionType { RZ_SUSP_MCFERSON = 0, RZ_SUSP_DEPENDENT = 1, RZ_SUSP_DOUBLE_WISHBONE = 2 };

// Ids of RZ_SetParamInt and RZ_SetParamFloat. All are kept and can be read back; those with a comment have an effect.
enum RZ_ParamInt
{
    RZ_PARAM_VERSION = 0,          // read only
    RZ_PARAM_DRIFT_4WD = 1,        // in drift mode, cars driven at both ends send most torque to the rear
    RZ_PARAM_SHARP_STEERING = 3,   // steering assistants: 1 makes half steering ask for more than half the grip
    RZ_PARAM_INT_COUNT = 32,
};

enum RZ_ParamFloat
{
    RZ_PARAM_BUTTON_STEER_TIME = 0,          // seconds from straight to full steering with buttons, at standstill
    RZ_PARAM_BUTTON_STEER_TIME_AT_200 = 1,   // the same at 200 km/h
    RZ_PARAM_BUTTON_RETURN_SPEED = 2,        // how much faster than that buttons return to straight
    RZ_PARAM_STICK_STEER_TIME = 3,           // seconds from straight to full steering with stick, tilt or AI
    RZ_PARAM_TAIL_CARE = 4,                  // how firmly the assistants steer against a sliding tail; 0 leaves it to the driver
    RZ_PARAM_TAIL_CARE_LIMIT = 5,            // share of full steering that they may use for it
    RZ_PARAM_TURN_HOLD = 7,                  // how firmly they hold the turn that the driver asks for
    RZ_PARAM_DRIFT_ANGLE = 9,                // degrees between nose and course that full steering holds in a wanted slide
    RZ_PARAM_FLOAT_COUNT = 32,
};

// ---- Set and get pairs ----------------------------------------------------------------------------------------------
// Each row declares RZ_CarGet<name>(car) and RZ_CarSet<name>(car, value), the field that keeps the value, and its default.
// X(type, name, field, default)

#define RZ_CAR_PROPERTIES(X)                                                                                           \
    /* driver */                                                                                                       \
    X(float, Accel, accel, 0)                                   /* pedals 0..1 */                                      \
    X(float, Brake, brake, 0)                                                                                          \
    X(float, HandBrake, handBrake, 0)                                                                                  \
    X(float, Clutch, clutch, 0)                                 /* 1 is pressed; only without autoClutch */            \
    X(bool, AutoClutch, autoClutch, true)                                                                              \
    X(float, Starter, starter, 0)                                                                                      \
    X(float, StarterMaxRPM, starterMaxRPM, 500)                                                                        \
    X(bool, Ignition, ignition, true)                                                                                  \
    /* engine */                                                                                                       \
    X(float, EngineBrakeTorqueRatio, engineBrakeTorqueRatio, 0.07f)                                                    \
    X(float, EngineInertiaRatio, engineInertiaRatio, 1)         /* 1 is 0.15 kg m² */                                  \
    X(float, EngineRevLimiter, revLimiter, 8000)                /* rpm */                                              \
    X(float, EngineRevLimiterStep, revLimiterStep, 300)         /* rpm below the limiter where it fires again */       \
    X(float, EngineIdleRPM, idleRPM, 1000)                                                                             \
    X(float, EngineCutRPM, cutRPM, 300)                         /* stalls below */                                     \
    X(bool, TC, tractionControl, false)                                                                                \
    /* gearbox and driveline */                                                                                        \
    X(int, GearType, gearType, RZ_GEAR_FRONT)                                                                          \
    X(int, GearShifting, gearShifting, RZ_SHIFT_AUTO)                                                                  \
    X(float, GearBoxUpLimitRPM, gearUpRPM, 3800)                                                                       \
    X(float, GearBoxDownLimitRPM, gearDownRPM, 2300)                                                                   \
    X(float, GearShiftingDelay, gearShiftingDelay, 0.25f)                                                              \
    X(float, StandingStartRPMDown, standingStartRPMDown, 2200)                                                         \
    X(float, StandingStartRPMUp, standingStartRPMUp, 2900)                                                             \
    X(float, ViscoDiffCoef, viscoDiffCoef, 10)                  /* Nm for each rad/s between two wheels */             \
    X(float, DiffLoss, diffLoss, 0)                             /* share of torque lost */                             \
    X(float, TransmissionLoss, transmissionLoss, 0.1f)          /* share of torque lost */                             \
    X(float, ClutchMaxTorque, clutchMaxTorque, 500)                                                                    \
    X(float, Finaldrive, finalDrive, 3.9f)                                                                             \
    X(bool, AutoGearboxDriftMode, autoGearboxDriftMode, false)  /* no shift while the tail slides */                   \
    /* brakes */                                                                                                       \
    X(float, BrakeFrontBalance, brakeFrontBalance, 0.6f)        /* share of the front wheels */                        \
    X(float, BrakeTorque, brakeTorque, 2000)                    /* a wheel gets this times its axle's share */         \
    X(bool, ABS, abs, true)                                                                                            \
    /* steering and air */                                                                                             \
    X(float, Ackerman, ackerman, 0)                             /* 0 parallel wheels .. 1 true circle */               \
    X(float, AeroCx, aeroCx, 0.35f)                                                                                    \
    X(float, AeroSx, aeroSx, 2.2f)                              /* frontal area, m² */                                 \
    X(float, AeroFrontDownforce, aeroFrontDownforce, 10)        /* kilograms of weight at 100 km/h */                  \
    X(float, AeroRearDownforce, aeroRearDownforce, 10)                                                                 \
    /* simulation */                                                                                                   \
    X(bool, SimModeSimple, simModeSimple, false)                                                                       \
    X(bool, SimModeTraffic, simModeTraffic, false)                                                                     \
    X(bool, PositionIntegration, positionIntegration, false)    /* the library moves the body itself */

// Each row declares RZ_WheelGet<name>(wheel) and RZ_WheelSet<name>(wheel, value).
#define RZ_WHEEL_PROPERTIES(X)                                                                                         \
    X(bool, LeftHanded, leftHanded, false)                      /* its model looks the other way */                    \
    X(float, MaxSpringLen, maxSpringLen, 0.15f)                                                                        \
    X(float, SpringCoef, springCoef, 45000)                     /* N/m */                                              \
    X(float, AbsorbCoef, absorbCoef, 4000)                      /* N s/m, in simple and traffic mode */                \
    X(float, SlowBump, slowBump, 4000)                          /* N s/m below 0.1 m/s */                              \
    X(float, FastBump, fastBump, 2000)                          /* N s/m above */                                      \
    X(float, SlowRebound, slowRebound, 5000)                                                                           \
    X(float, FastRebound, fastRebound, 4000)                                                                           \
    X(float, Camber, camber, 0)                                 /* degrees, negative leans in at the top */            \
    X(float, ToeIn, toeIn, 0)                                   /* degrees */                                          \
    X(float, Caster, caster, 4)                                 /* degrees */                                          \
    X(float, Radius, radius, 0.338f)                                                                                   \
    X(float, Mass, mass, 25.7f)                                                                                        \
    X(float, TyrePressure, tyrePressure, 200000)                /* Pa; grips best at 200000 */                         \
    X(float, FrictionMultiplier, frictionMultiplier, 1)                                                                \
    X(float, AddRollFriction, additionalRollingFriction, 0)     /* share of the wheel's load */                        \
    X(float, AddSteerAngle, addSteerAngle, 0)                   /* radians, positive left */                           \
    X(float, DeformOffset, deformOffset, 0)                     /* metres that a bent wheel sits further in */         \
    X(float, DeformAngle, deformAngle, 0)                       /* radians that it leans in and toes out */            \
    X(float, RollAngle, rollAngle, 0)                           /* radians about its own axle */

// Read-outs of the last step: RZ_CarGet<name>(car).
#define RZ_CAR_READOUTS(X)                                                                                             \
    X(float, Load, load)                                        /* 0..1, how hard the engine works */                  \
    X(float, LongAccel, longAccel)                              /* m/s², forward */                                    \
    X(float, SideAccel, sideAccel)                              /* m/s², to the right */                               \
    X(float, VertAccel, vertAccel)                              /* m/s², up */                                         \
    X(float, AngAccel, angAccel)                                /* rad/s², about the car's up axis */                  \
    X(float, SteerAlignMom, steerAlignMom)                      /* Nm that turn the steering back */                   \
    X(float, EngineCurTorque, engineCurTorque)                  /* Nm */                                               \
    X(float, EngineCurPower, engineCurPower)                    /* horsepower */                                       \
    X(float, EngineCurWHP, engineCurWHP)                        /* horsepower at the wheels */

// RZ_WheelGet<name>(wheel).
#define RZ_WHEEL_READOUTS(X)                                                                                           \
    X(float, Width, width)                                      /* metres, from the axle's tyre size */                \
    X(float, W, spin)                                           /* rad/s, positive rolls forward */                    \
    X(float, W0, freeSpin)                                      /* rad/s of a wheel that rolls without slip */         \
    X(float, SR, slipRatio)                                     /* 0.1 turns a tenth too fast, -1 is locked */         \
    X(float, SAVol, slipAngleVolume)                            /* slip over best slip */                              \
    X(float, SRVol, slipRatioVolume)                                                                                   \
    X(float, SkidVolume, skidVolume)                            /* 0..1 */                                             \
    X(float, AlignMom, alignMoment)                             /* Nm */

// RZ_MaterialGet<name>(material) and RZ_MaterialSet<name>(material, value). Changes count from the next step on.
#define RZ_MATERIAL_PROPERTIES(X)                                                                                      \
    X(int, Type, type, 0)                                       /* surface type, 0 is asphalt */                       \
    X(float, FrictionMultiplier, friction, 1)                                                                          \
    X(float, WheelRollFric, rollFriction, 0.007f)               /* share of the wheel's load */                        \
    X(float, Drag, drag, 0)                                     /* of each wheel in it: N for each (m/s)² */           \
    X(float, BumpMin, bumpMin, 0)                               /* metres */                                           \
    X(float, BumpMax, bumpMax, 0)                                                                                      \
    X(float, BumpScale, bumpScale, 30)                          /* metres from bump to bump */

#define RZ_DECLARE_CAR_PAIR(type, name, field, initial) \
    type RZ_CarGet##name(const RezoCar* car);           \
    void RZ_CarSet##name(RezoCar* car, type value);
#define RZ_DECLARE_WHEEL_PAIR(type, name, field, initial) \
    type RZ_WheelGet##name(const RezoWheel* wheel);       \
    void RZ_WheelSet##name(RezoWheel* wheel, type value);
#define RZ_DECLARE_MATERIAL_PAIR(type, name, field, initial)  \
    type RZ_MaterialGet##name(const RezoMaterial* material);  \
    void RZ_MaterialSet##name(RezoMaterial* material, type value);
#define RZ_DECLARE_CAR_READOUT(type, name, field) type RZ_CarGet##name(const RezoCar* car);
#define RZ_DECLARE_WHEEL_READOUT(type, name, field) type RZ_WheelGet##name(const RezoWheel* wheel);

RZ_CAR_PROPERTIES(RZ_DECLARE_CAR_PAIR)
RZ_WHEEL_PROPERTIES(RZ_DECLARE_WHEEL_PAIR)
RZ_MATERIAL_PROPERTIES(RZ_DECLARE_MATERIAL_PAIR)
RZ_CAR_READOUTS(RZ_DECLARE_CAR_READOUT)
RZ_WHEEL_READOUTS(RZ_DECLARE_WHEEL_READOUT)

// ---- Axles: Front, Rear, Rear1, Rear2 -------------------------------------------------------------------------------
// RZ_CarSetFront(car, left, right) names the wheels of the axle. The tyre type call also sets both wheels' width
// (millimetres in, metres at the wheel) and leaves radius, mass, pressure and friction as they are.
#define RZ_AXLES(X) X(Front, 0) X(Rear, 1) X(Rear1, 2) X(Rear2, 3)

#define RZ_DECLARE_AXLE(Axle, index)                                                                 \
    void  RZ_CarSet##Axle(RezoCar* car, int left, int right);                                        \
    void  RZ_CarSet##Axle##TyreType(RezoCar* car, int type, float widthMm, float profilePercent);    \
    void  RZ_CarSet##Axle##StabSpringCoef(RezoCar* car, float newtonsPerMetre);                      \
    void  RZ_CarSet##Axle##SuspensionType(RezoCar* car, int type);

RZ_AXLES(RZ_DECLARE_AXLE)

// Car mass times the metres by which braking (longitudinal) and cornering (lateral) act higher than the road:
// 0 lets the car dive and roll freely.
void RZ_CarSetFrontSuspStabPar(RezoCar* car, float longitudinal, float lateral);
void RZ_CarSetRearSuspStabPar(RezoCar* car, float longitudinal, float lateral);

// ---- The whole simulation -------------------------------------------------------------------------------------------
RezoManager* RZ_CreateManager();
void         RZ_DestroyManager(RezoManager* manager);               // takes its cars along
RezoCar*     RZ_CreateCar(RezoManager* manager);
void         RZ_DestroyCar(RezoManager* manager, RezoCar* car);
RezoMaterial* RZ_CreateMaterial();
void         RZ_SetGravity(RezoManager* manager, const RZ_Vec3& gravity);
bool         RZ_SetParamInt(RezoManager* manager, int id, int value);         // false: no such parameter, or read only
bool         RZ_GetParamInt(const RezoManager* manager, int id, int& value);  // false leaves value alone
bool         RZ_SetParamFloat(RezoManager* manager, int id, float value);
int          RZ_GetThreadsNum(const RezoManager* manager);
void         RZ_SetThreadsNum(RezoManager* manager, int threads);   // kept; RZ_Update uses the calling thread

// Hands out the active cars in runs. Start with a null cursor and go on until null comes back.
// Cars of one run may be processed side by side. jointCars names trailers: they are processed with the car that tows them.
void* RZ_GetProcessLists(RezoManager* manager, void* cursor, RezoCar** cars, RezoCar** jointCars, int maxCars,
                         int maxJointCars, int& carCount, int& jointCarCount);
void  RZ_ProcessCar(RezoCar* car, float dt, float rcpDt);
void  RZ_Update(RezoManager* manager, float dt);                    // processes every active car

// ---- Car: set-up ----------------------------------------------------------------------------------------------------
RezoWheel* RZ_CarGetWheel(RezoCar* car, int slot);                  // 0 to 7
void  RZ_CarSetActive(RezoCar* car, bool active);
void  RZ_CarSetIntegrationSteps(RezoCar* car, int steps);           // at least 1
void  RZ_CarCalcCenterMassLocalSpace(const RezoCar* car, float rightPercent, bool rightFromWheels, float frontPercent,
                                     bool frontFromWheels, float upPercent, const RZ_Vec3& boxMin, const RZ_Vec3& boxMax,
                                     RZ_Vec3& center);
void  RZ_CarCalcInertia(const RezoCar* car, float mass, float width, float height, float length, Inertia& inertia);

// With a curve in place the whole curve is scaled to the new peak.
void  RZ_CarSetEngineMaxTorque(RezoCar* car, float torque, float rpm);
float RZ_CarGetEngineMaxTorque(const RezoCar* car);
float RZ_CarGetEngineRPMAtMaxTorque(const RezoCar* car);
// A curve takes effect with the finalize call; the samples may come in any order. Without any the plain curve is back.
void  RZ_CarSetEngineTorqueCurveNumSamples(RezoCar* car, int count);
void  RZ_CarSetEngineTorqueCurveSample(RezoCar* car, int index, float rpm, float torque);
void  RZ_CarSetEngineTorqueCurveFinalize(RezoCar* car);
void  RZ_CarSetEngineTurboParams(RezoCar* car, float maxPressure);  // 0: no turbo; 0.5 adds half the torque
void  RZ_CarGetEngineTurboParams(const RezoCar* car, float& maxPressure, float& pressure, float& blowOff);
void  RZ_CarSetClutchMapCurveNumSamples(RezoCar* car, int count);
void  RZ_CarSetClutchMapCurveSample(RezoCar* car, int index, float pedal, float remapped);
void  RZ_CarSetClutchMapCurveFinalize(RezoCar* car);
float RZ_CarGetClutchMap(const RezoCar* car, float pedal);
void  RZ_CarSetNumGears(RezoCar* car, int count);
int   RZ_CarGetNumGears(const RezoCar* car);
void  RZ_CarSetGearRatio(RezoCar* car, int index, float ratio);     // 0 is reverse

// A trailer is a car of its own and has one towing car, the last that asked. A ring of cars is refused.
void  RZ_CarSetTrailerJoint(RezoCar* car, const TrailerJoint& joint);

// ---- Car: driving ---------------------------------------------------------------------------------------------------
// Steering runs from -1 to 1, positive left; lock is the wheels' greatest angle.
void  RZ_CarSteerAbsolute(RezoCar* car, float steer, float lock, float dt);     // wheel angle = steer x lock
// Full steering asks for all the grip there is at this speed and no more; a sliding tail is caught.
void  RZ_CarSteerAssistent(RezoCar* car, float steer, float lock, float dt);
void  RZ_CarSteerAssistent2(RezoCar* car, float steer, float lock, float dt, bool buttons);
float RZ_CarGetSteerAngle(const RezoCar* car);                      // mean of the front wheels, radians

int   RZ_CarGetGear(const RezoCar* car);                            // -1 reverse, 0 neutral, 1..n
void  RZ_CarSetGear(RezoCar* car, int gear);                        // the present gear changes nothing
void  RZ_CarGearUp(RezoCar* car);
void  RZ_CarGearDown(RezoCar* car);
bool  RZ_CarIsShifting(const RezoCar* car);
void  RZ_CarResetTransmission(RezoCar* car);                        // first gear, at once
void  RZ_CarShutdownEngine(RezoCar* car);
bool  RZ_CarIsEngineWorks(const RezoCar* car);
float RZ_CarGetRPM(const RezoCar* car);
void  RZ_CarSetRPM(RezoCar* car, float rpm);                        // above cutRPM a stalled engine runs again

// ---- Car: exchange with the body ------------------------------------------------------------------------------------
void  RZ_CarSetRigidBody(RezoCar* car, const RigidBodyDesc& body);
void  RZ_CarGetRigidBody(const RezoCar* car, RigidBodyDesc& body);
void  RZ_CarGetTotals(const RezoCar* car, RZ_Vec3& impulse, RZ_Vec3& angularImpulse);   // world axes, gravity included
void  RZ_CarGetVelocity(const RezoCar* car, RZ_Vec3& velocity);
void  RZ_CarGetAngularVelocity(const RezoCar* car, RZ_Vec3& angularVelocity);

// ---- Car: calculators. They read the set-up, never the race, and change nothing. -----------------------------------
float RZ_CarCalcTopSpeed(const RezoCar* car);                                     // m/s
float RZ_CarCalcAccelTime(const RezoCar* car, float fromSpeed, float toSpeed);    // seconds; large when out of reach
void  RZ_CarCalcMaxPowerMaxTorque(const RezoCar* car, float& horsepower, float& horsepowerRPM, float& torque, float& torqueRPM);
// curvature points to the centre of the bend, 1/m. All results m/s² but the last.
void  RZ_CarCalcMaxAccel(const RezoCar* car, int gear, float speed, const RZ_Vec3& front, const RZ_Vec3& right,
                         const RZ_Vec3& curvature, float& driveByEngine, float& driveByTyres, float& brakeByBrakes,
                         float& brakeByTyres, float& sideNeeded, float& sideMost, float& outsideForward, float& maxSpeed);
// Leaves currentGear only for one with more than margin Nm more at the wheels. simulation true: the car's gear stays.
int   RZ_CarGetOptimalGear(RezoCar* car, float speed, float margin, int currentGear, bool simulation);

// ---- Wheel ----------------------------------------------------------------------------------------------------------
bool  RZ_WheelIsEnabled(const RezoWheel* wheel);
void  RZ_WheelSetEnable(RezoWheel* wheel, bool enabled);
void  RZ_WheelGetTopPos(const RezoWheel* wheel, RZ_Vec3& position);            // wheel centre at full bump, car axes
void  RZ_WheelSetTopPos(RezoWheel* wheel, const RZ_Vec3& position);

bool  RZ_WheelGetRayTraceInfo(const RezoWheel* wheel, RZ_Vec3& origin, RZ_Vec3& direction, float& distance);
void  RZ_WheelSetRayTraceRes(RezoWheel* wheel, bool missed, const RayTraceInfo& info);

bool  RZ_WheelHasPatch(const RezoWheel* wheel);                                // touches the ground
// World position of the tyre's edges and middle on the ground, and the ground's normal; false in the air.
bool  RZ_WheelGetPatch(const RezoWheel* wheel, RZ_Vec3& left, RZ_Vec3& right, RZ_Vec3& center, RZ_Vec3& normal);
// How the ground squashes the tyre, in the axes of the turning wheel; false in the air.
bool  RZ_WheelGetDeform(const RezoWheel* wheel, RZ_Vec3& patchCenter, RZ_Vec3& lateral, RZ_Vec3& longitudinal, RZ_Plane& ground);
bool  RZ_WheelGetUserData(const RezoWheel* wheel, int& userData);              // of the ground; false in the air
int   RZ_WheelGetSurfaceType(const RezoWheel* wheel);
RezoMaterial* RZ_WheelGetPatchMaterial(const RezoWheel* wheel);                // null: plain asphalt
bool  RZ_WheelGetSmoke(const RezoWheel* wheel);
void  RZ_WheelGetSmokeVel(const RezoWheel* wheel, RZ_Vec3& velocity);          // of the tread over the ground
void  RZ_WheelGetLongForce(const RezoWheel* wheel, RZ_Vec3& force);            // of the ground on the wheel, world axes
void  RZ_WheelGetLatForce(const RezoWheel* wheel, RZ_Vec3& force);
void  RZ_WheelGetVertForce(const RezoWheel* wheel, RZ_Vec3& force);
float RZ_WheelGetSA(const RezoWheel* wheel);                                   // slip angle, degrees
void  RZ_WheelGetLocalPositionAndRotation(const RezoWheel* wheel, RZ_Vec3& position, RZ_Quat& rotation);
