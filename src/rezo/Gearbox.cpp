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

int WantedGear(const RezoCar& car, int gear, float speed, float throttle)
{
    const float rpm = RpmInGear(car, gear, speed);
    // Flat out, a gear is worth holding longer.
    const float upRpm = std::min(car.gearUpRPM * (throttle > 0.8f ? 1.2f : 1), car.revLimiter * 0.97f);
    const float resistance = Resistance(car, speed);
    const float held = throttle > 0.8f ? DriveForce(car, gear, speed) - resistance : 0;   // N left to accelerate

    if (gear < car.gearCount)
    {
        // A higher gear that could not even hold the speed is no use to a driver who wants to go faster.
        const float next = DriveForce(car, gear + 1, speed) - resistance;
        const bool  worthIt = throttle < 0.8f || next > 0.05f * car.body.mass;
        if (rpm > upRpm && (worthIt || rpm > car.revLimiter * 0.97f))
            return gear + 1;
    }
    if (gear > 1)
    {
        const float lowerRpm = RpmInGear(car, gear - 1, speed);
        const float downRpm = std::min(car.gearDownRPM, car.gearUpRPM * 0.95f * TotalRatio(car, gear) / TotalRatio(car, gear - 1));
        if (rpm < downRpm)
            return gear - 1;
        // Kick-down: flat out and no faster, while the lower gear still has something to give.
        const bool stuck = throttle > 0.8f && held < 0.02f * car.body.mass && lowerRpm < car.revLimiter * 0.95f;
        if (stuck && DriveForce(car, gear - 1, speed) - resistance > 0.08f * car.body.mass)
            return gear - 1;
    }
    return gear;
}

void UpdateGearbox(RezoCar& car, float speed, float dt)
{
    car.shiftLeft = std::max(0.f, car.shiftLeft - dt);
    car.sinceShift += dt;
    car.limiterTime = car.revCut ? car.limiterTime + dt : std::max(0.f, car.limiterTime - dt / 4);
    if (car.gearShifting != RZ_SHIFT_AUTO || car.gear < 1 || car.shiftLeft > 0 || car.sinceShift < 0.3f + car.gearShiftingDelay)
        return;

    // In a slide the driver needs the gear that he is in.
    const RezoAxle& rear = car.axles[1];
    const float     tail = std::max(car.wheels[rear.left].slipAngleVolume, car.wheels[rear.right].slipAngleVolume);
    const bool      sliding = tail > 1.3f && speed > 5 && (car.autoGearboxDriftMode || DriftModeOf(car) || car.accel > 0.5f);

    // Wheels that spin reach the limiter before the car does.
    if (car.limiterTime > 0.3f && RpmInGear(car, car.gear, speed) > car.revLimiter * (sliding ? 0.6f : 0.85f))
        StartShift(car, car.gear + 1);
    else if (!sliding)
        StartShift(car, WantedGear(car, car.gear, std::max(speed, 0.f), car.accel));
}
