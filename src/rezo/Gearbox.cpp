// Which gear is in, and when the automatic box changes it.
#include "rezo/RezoCar.h"

#include <algorithm>

static float RpmInGear(const RezoCar& car, int gear, float speed)
{
    return speed / DrivenRadius(car) * TotalRatio(car, gear) * rpmPerRadian;
}

void StartShift(RezoCar& car, int gear)
{
    gear = std::clamp(gear, -1, car.gearCount);
    if (gear == car.gear)
        return;
    car.gear = gear;
    car.shiftLeft = car.gearShiftingDelay;
    car.sinceShift = 0;
}

// N that the gear has left at this speed to go faster.
static float Spare(const RezoCar& car, int gear, float speed)
{
    return DriveForce(car, gear, speed) - Resistance(car, speed);
}

// The gear that the automatic box wants at this speed with the throttle open so far.
static int WantedGear(const RezoCar& car, int gear, float speed, float throttle)
{
    const bool  flatOut = throttle > 0.8f;
    const float rpm = RpmInGear(car, gear, speed);
    // Flat out, a gear is worth holding longer, and a higher one that could not even hold the speed is no use.
    const float upRpm = std::min(car.gearUpRPM * (flatOut ? 1.2f : 1), car.revLimiter * latestShift);
    if (gear < car.gearCount && rpm > upRpm)
        if (!flatOut || rpm > car.revLimiter * latestShift || Spare(car, gear + 1, speed) > 0.05f * car.body.mass)
            return gear + 1;
    if (gear <= 1)
        return gear;

    // Several at once when a hit has taken most of the speed: each one would cost half a second.
    const auto stepDown = [&car](int from) { return TotalRatio(car, from - 1) / TotalRatio(car, from); };
    int fitting = gear;
    while (fitting > 1 && RpmInGear(car, fitting, speed) < std::min(car.gearDownRPM, car.gearUpRPM * 0.95f / stepDown(fitting)))
        --fitting;
    if (fitting < gear)
        return fitting;
    const float lower = stepDown(gear);
    // Kick-down: flat out and no faster, while the lower gear still has something to give.
    if (flatOut && rpm * lower < car.revLimiter * 0.95f && Spare(car, gear, speed) < 0.02f * car.body.mass &&
        Spare(car, gear - 1, speed) > 0.08f * car.body.mass)
        return gear - 1;
    return gear;
}

void UpdateGearbox(RezoCar& car, float speed, float dt)
{
    car.shiftLeft = std::max(0.f, car.shiftLeft - dt);
    car.sinceShift += dt;
    car.limiterTime = car.revCut && car.handBrake < 0.5f ? car.limiterTime + dt : std::max(0.f, car.limiterTime - dt / 4);
    const bool stalls = car.gear > 1 && RpmInGear(car, car.gear, speed) < car.idleRPM;       // after a crash: the box does not wait
    if (car.gearShifting != RZ_SHIFT_AUTO || car.gear < 1 || car.shiftLeft > 0 || (car.sinceShift < 0.3f + car.gearShiftingDelay && !stalls))
        return;

    // In a slide the driver needs the gear that he is in.
    const RezoAxle& rear = car.axles[1];
    const float     tail = std::max(car.wheels[rear.left].slipAngleVolume, car.wheels[rear.right].slipAngleVolume);
    const bool      sliding = tail > 1.3f && speed > 5 && (car.autoGearboxDriftMode || DriftModeOf(car) || car.accel > 0.5f);

    // Driven wheels turn a little faster than the road goes by, and the engine with them.
    const float byEngine = car.engineSpeed / std::max(1.f, TotalRatio(car, car.gear)) * DrivenRadius(car);
    const float rolling = std::max(speed, 0.f);
    const float seen = Clamp(byEngine, rolling, 1.1f * rolling);
    if (car.limiterTime > 0.3f && RpmInGear(car, car.gear, speed) > car.revLimiter * (sliding ? 0.6f : 0.85f))
        StartShift(car, car.gear + 1);
    else if (!sliding)
        StartShift(car, WantedGear(car, car.gear, seen, car.accel));
}
