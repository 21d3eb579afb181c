// Grip of a tyre, for the race and for the calculators alike.
//
// Slip is measured in shares of the slip that grips best, along and across together: below 1 the tyre answers
// almost in proportion, at 1 it gives all it has, beyond it slides and keeps a good part of it.
#pragma once

#include "rezo/RezoMath.h"

constexpr float bestSlipRatio = 0.1f;
constexpr float hardCornering = 8;   // m/s², from where on the lean of a tyre counts in full

struct RezoTyreKind
{
    float grip;       // best force for each newton of load
    float longGrip;   // times this for driving and braking
    float slide;      // share of the grip that is left when it slides far
};

// By tyre type: sport, racing, all season, drag, snow.
constexpr RezoTyreKind rezoTyreKinds[] = {
    {1.00f, 1.00f, 0.82f},
    {1.12f, 1.00f, 0.78f},
    {0.90f, 1.00f, 0.86f},
    {1.00f, 1.25f, 0.80f},
    {0.75f, 1.00f, 0.90f},
};
constexpr int rezoTyreKindCount = sizeof(rezoTyreKinds) / sizeof(rezoTyreKinds[0]);

// Share of the best force at a slip, divided by that slip (so that it has a value at 0).
static inline float ForceOverSlip(float slip, float slide)
{
    const float curve = 2 / (1 + slip * slip);
    return slip <= 1 ? curve : (1 - slide) * curve + slide / slip;
}

// Grip for each newton falls a little as the load grows beyond the tyre's share of the car.
static inline float LoadSensitivity(float loadOverStatic)
{
    return Clamp(1.08f - 0.08f * loadOverStatic, 0.8f, 1.06f);
}

// A tyre that is too soft or too hard has a smaller patch that works.
static inline float PressureGrip(float pressure)
{
    const float off = pressure / 200000 - 1;
    return Clamp(1 - 0.25f * off * off, 0.8f, 1);
}

// A wider tyre spreads the same load over more rubber.
static inline float WidthGrip(float millimetres)
{
    return Clamp(0.85f + 0.15f * millimetres / 225, 0.9f, 1.1f);
}

// Radians. A low sidewall on a large rim is stiff, so the tyre answers to less steering.
static inline float BestSlipAngle(float sidewallMillimetres)
{
    return Clamp(6 + 2 * sidewallMillimetres / 135, 6.5f, 9) * degree;
}

// In a bend a tyre grips best when it leans into it; one that leans out, or folds over its sidewall, stands on its edge.
// lean: radians to the right. cornering: -1 to 1, how hard the car turns to the right.
static inline float LeanGrip(float lean, float cornering, float sidewallMillimetres)
{
    const float fold = sidewallMillimetres * (0.006f * degree) * cornering;
    return 1 + 1.1f * (lean - fold) * cornering - 3 * lean * lean;
}

// Metres below the centre of mass from where on the side forces of such tyres could tip a car over.
static inline float TipArm(float halfTrack, float grip)
{
    return 0.75f * halfTrack / (grip > 0.1f ? grip : 0.1f);
}
