// Grip of a tyre, for the race and for the calculators alike.
//
// Slip is measured in shares of the slip that grips best, along and across together: below 1 the tyre answers
// almost in proportion, at 1 it gives all it has, beyond it slides and keeps a good part of it.
#pragma once

#include "rezo/RezoMath.h"

constexpr float bestSlipAngle = 8 * degree;
constexpr float bestSlipRatio = 0.1f;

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
    return Clamp(1.06f - 0.06f * loadOverStatic, 0.8f, 1.05f);
}

// A tyre that is too soft or too hard has a smaller patch that works.
static inline float PressureGrip(float pressure)
{
    const float off = pressure / 200000 - 1;
    return Clamp(1 - 0.25f * off * off, 0.8f, 1);
}
