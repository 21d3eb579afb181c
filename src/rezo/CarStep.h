// The working set of a car's physics step. It lives on the stack for as long as the step lasts.
// StepSetup.cpp fills it, CarStep.cpp and Driveline.cpp run the sub-steps, ReadOuts.cpp tells the game what came out.
#pragma once

#include "rezo/RezoCar.h"

// A wheel during the step: what stays the same, then what changes from sub-step to sub-step.
struct WheelStep
{
    RezoWheel*          wheel;
    const RezoMaterial* ground;
    const RezoTyreKind* tyre;
    int    axle;
    int    partner;         // index of the other wheel of the axle, or -1
    Vec3   top;             // from the centre of mass
    float  steerSine;
    float  steerCosine;
    float  camberSlip;      // share of the best slip that the lean adds, to the right
    float  perBestAngle;    // 1 over the slip angle that grips best
    Vec3   groundNormal;    // world
    float  groundOffset;    // groundNormal · ground point
    float  grip;            // best force for each newton of load, at the standing load
    float  roll;            // share of the load
    float  brakeTorque;
    float  handTorque;
    float  inertia;
    float  driveShare;
    float  mostDamping;     // N s/m, more would shake at this step
    float  mostSpring;      // N/m
    float  stabilizer;
    float  longLift;        // metres by which the forces act higher than the road
    float  latLift;
    float  tipArm;          // metres below the centre of mass where side forces could tip the car over
    float  bumpStep;        // metres for each sub-step

    Vec3   arm;             // contact point from the centre of mass
    Vec3   normal;
    Vec3   along;
    Vec3   across;
    float  compression;
    float  load;
    float  speedAlong;      // m/s over the ground, forward
    float  speedAcross;     // m/s, to the right
    float  slipLong;        // shares of the best slip
    float  slipLat;
    float  slip;
    float  forceLong;
    float  forceLat;
    float  holdLong;        // N that the long force grows for each rad/s of the wheel
    float  bite;            // metres that the tread follows for each m/s
    float  response;        // rad/s for each Nm in this sub-step
    float  freeSpin;        // rad/s after ground and engine, before the brakes
    bool   touches;
};

struct CarStep
{
    RezoCar&  car;
    float     h;                       // seconds of a sub-step
    float     wheelbase;
    float     staticLoad;              // N on each wheel of the standing car
    int       count = 0;
    WheelStep wheels[wheelCount];
    Vec3      inverseInertia;
    Vec3      air;                     // N, car axes
    Vec3      airMoment;
    float     ratio;
    float     efficiency;
    bool      drivesBothEnds;
    float     throttle;
    float     clutchLimit;             // Nm
    float     torqueLimit;             // Nm that the engine may give
    float     launchSpeed;             // rad/s at which slip holds the engine, 0 when it does not
    Vec3      impulse;
    Vec3      angularImpulse;
};

// Before the sub-steps.
void PlaceWheels(CarStep& step);
void BlowAir(CarStep& step, const Vec3& velocity);             // velocity in the car's axes
void PrepareDriveline(CarStep& step, float speed, float dt);

// In each sub-step, between the grip of the tyres and the brakes.
void DriveWheels(CarStep& step);

// After the sub-steps.
void ReadCar(CarStep& step, float dt, float rcpDt);
