// What the library keeps of a car. Plain data; the files beside this one work on it:
// CarStep.cpp (the physics step), Gearbox.cpp, Steering.cpp, Trailers.cpp, Calculators.cpp, Wheels.cpp, Properties.cpp.
#pragma once

#include "rezo/Engine.h"
#include "rezo/Tyre.h"

#include <memory>
#include <vector>

#define RZ_FIELD(type, name, field, initial) type field = initial;
#define RZ_READOUT_FIELD(type, name, field) type field = 0;

constexpr int wheelCount = 8;
constexpr int axleCount = 4;
constexpr int maxGears = 10;
constexpr int maxClutchSamples = 64;

struct RezoMaterial
{
    RZ_MATERIAL_PROPERTIES(RZ_FIELD)
    bool     alive = false;
    uint32_t life = 0;   // counts reuse of this record
};

struct RezoWheel
{
    RZ_WHEEL_PROPERTIES(RZ_FIELD)
    RZ_WHEEL_READOUTS(RZ_READOUT_FIELD)

    RezoCar* car = nullptr;
    int      slot = 0;
    bool     enabled = false;
    Vec3     topPosition;

    // Ground, as the last ray found it.
    bool          hasGround = false;
    Vec3          groundPoint;
    Vec3          groundNormal;
    RezoMaterial* material = nullptr;
    uint32_t      materialLife = 0;
    int           userData = 0;

    // Carried from step to step.
    float bendLong = 0;      // metres that the tread is pulled out of shape where it holds the ground
    float bendLat = 0;
    float extension = 0;     // metres of the wheel below its top position
    float travelled = 0;     // metres over ground, for bumps
    float bump = 0;          // metres

    // Read-outs of the last step.
    bool  hasPatch = false;
    bool  smokes = false;
    float steerAngle = 0;    // radians, positive left
    float slipTangent = 0;   // metres across for each metre along
    float load = 0;          // N
    float deflection = 0;    // metres that the ground presses the tyre in
    Vec3  patchCenter;       // world
    Vec3  patchNormal;
    Vec3  patchRight;
    Vec3  longForce;
    Vec3  latForce;
    Vec3  vertForce;
    Vec3  smokeVelocity;

    // The material under the wheel; plain asphalt once it was destroyed.
    const RezoMaterial& Ground() const;
};

struct RezoAxle
{
    int   left = 0;
    int   right = 0;
    int   tyreType = RZ_TYRE_SPORT;
    float tyreWidth = 225;      // mm
    float tyreProfile = 60;     // percent
    float sidewall = 135;       // mm; this and the next two follow from the two above
    float widthGrip = 1;
    float bestSlipAngle = 8 * degree;
    float stabilizer = 10000;   // N for each metre between left and right
    int   suspensionType = RZ_SUSP_MCFERSON;
    float longStab = 0;         // kg m
    float latStab = 0;
};

// The car's body about its centre of mass, world axes.
struct RezoBody
{
    Vec3    position;
    Vec3    right = {1, 0, 0};
    Vec3    up = {0, 1, 0};
    Vec3    front = {0, 0, 1};
    Vec3    velocity;
    Vec3    spin;
    Vec3    localCenter;
    float   mass = 1100;
    Inertia inertia = {2000, 2200, 500};

    Vec3 ToLocal(const Vec3& v) const { return {Dot(v, right), Dot(v, up), Dot(v, front)}; }
    Vec3 ToWorld(const Vec3& v) const { return right * v.x + up * v.y + front * v.z; }
    Vec3 LocalPointToWorld(const Vec3& point) const { return position + ToWorld(point - localCenter); }
};

struct RezoCar
{
    RZ_CAR_PROPERTIES(RZ_FIELD)
    RZ_CAR_READOUTS(RZ_READOUT_FIELD)

    RezoManager* manager = nullptr;
    bool         active = false;
    int          integrationSteps = 10;
    RezoWheel    wheels[wheelCount];
    RezoAxle     axles[axleCount];
    RezoBody     body;

    RezoEngine engine;
    bool       running = true;
    bool       revCut = false;
    float      engineSpeed = 1000 / rpmPerRadian;   // rad/s
    float      turboPressure = 0;
    float      blowOff = 0;
    float      slipCut = 1;                         // share of torque that traction control lets through

    int   gear = 1;
    int   gearCount = 5;
    float gearRatios[maxGears + 1] = {3.5f, 3.63f, 1.95f, 1.36f, 0.94f, 0.78f};   // 0 is reverse
    float shiftLeft = 0;                            // seconds until the shift is done
    float sinceShift = 1;                           // seconds since the last shift began
    float limiterTime = 0;                          // seconds on the rev limiter

    int        pendingClutchSamples = 0;
    int        clutchSampleCount = 0;
    RezoSample pendingClutch[maxClutchSamples];
    RezoSample clutchMap[maxClutchSamples];

    float steerAngle = 0;      // radians, positive left
    float steerWish = 0;       // -1..1, the driver's smoothed wish
    float drifting = 0;        // 0..1, the driver wants the slide

    Vec3 impulse;              // of the last step, world axes
    Vec3 angularImpulse;

    TrailerJoint hitch;        // to the car behind this one
    RezoCar*     towedBy = nullptr;
};

// All cars, and the settings that they share.
struct RezoManager
{
    std::vector<std::unique_ptr<RezoCar>> cars;
    Vec3  gravity = {0, -9.81f, 0};
    bool  driftMode = false;
    int   threads = 1;
    int   jointIterations = 4;
    int   ints[RZ_PARAM_INT_COUNT] = {};
    float floats[RZ_PARAM_FLOAT_COUNT] = {};
};

const Vec3& GravityOf(const RezoCar& car);
bool        DriftModeOf(const RezoCar& car);
int         JointIterationsOf(const RezoCar& car);
int         ParamIntOf(const RezoCar& car, int id);
float       ParamFloatOf(const RezoCar& car, int id);

// ---- Set-up that the step and the calculators share ----

// Which axles the engine drives, as bits.
int DrivenAxles(const RezoCar& car);
// Share of the engine's torque that the axle gets; 0 when it is not driven.
float DriveShare(const RezoCar& car, int axle, int drivenAxles);
// Engine turns for each turn of the wheels; negative in reverse, 0 in neutral.
float TotalRatio(const RezoCar& car, int gear);
float DrivelineEfficiency(const RezoCar& car);
// Best tyre force for each newton of load, at the load it carries when the car stands.
float TyreGrip(const RezoCar& car, const RezoWheel& wheel, const RezoMaterial& ground);
// Radians that a wheel's top leans to the right against the road. roll: the same of the body. side: -1 left, 1 right.
float WheelLean(const RezoWheel& wheel, const RezoAxle& axle, float side, float roll, float steerAngle);
int   CountWheels(const RezoCar& car);
float Wheelbase(const RezoCar& car);
float DrivenRadius(const RezoCar& car);
// N at a speed: air, and rolling on plain asphalt.
float Resistance(const RezoCar& car, float speed);
float Downforce(float kilograms, float speed);
// N at the wheels with the throttle open, clutch closed.
float DriveForce(const RezoCar& car, int gear, float speed);

// ---- CarStep.cpp ----
// One step of the car without its trailer.
void StepAlone(RezoCar& car, float dt, float rcpDt);
// Forgets all that it carries from step to step but the body and the gear.
void StartAfresh(RezoCar& car);

// ---- Trailers.cpp ----
// A towed car is stepped with the one that tows it.
inline bool IsTowed(const RezoCar& car) { return car.towedBy && car.towedBy->active; }
void StepWithTrailers(RezoCar& car, float dt, float rcpDt);
void Unhitch(RezoCar& car);   // at both ends

// ---- Gearbox.cpp ----
constexpr float latestShift = 0.97f;   // share of the rev limiter at which the automatic box shifts up at the latest
void StartShift(RezoCar& car, int gear);
void UpdateGearbox(RezoCar& car, float speed, float dt);
