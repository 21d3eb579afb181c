// From the driver's wish to the angle of the front wheels.
#include "rezo/RezoCar.h"

#include <algorithm>

static constexpr float handsSpeed = 6;   // rad/s, the fastest that front wheels are turned

void RZ_CarSteerAbsolute(RezoCar* car, float steer, float lock, float dt)
{
    if (!car || !(dt > 0))
        return;
    steer = Clamp(steer, -1, 1);
    car->steerWish = steer;
    car->drifting = 0;
    car->steerAngle = Approach(car->steerAngle, steer * lock, handsSpeed * dt);
}

// How the car moves over the road, in its own axes.
struct Course
{
    float forward;       // m/s
    float yawRate;       // rad/s, positive to the right
    float frontCourse;   // radians to the left of the nose, where the front axle goes
    float rearSlip;      // radians, positive when the rear tyres push to the left
    float nose;          // radians that the nose points left of the car's way
};

static Course CourseOf(const RezoCar& car)
{
    const RezoBody& body = car.body;
    const Vec3      velocity = body.ToLocal(body.velocity);
    const float     yawRate = Dot(body.spin, body.up);
    const float     forward = std::max(velocity.z, 1.f);
    const float     frontArm = car.wheels[car.axles[0].left].topPosition.z - body.localCenter.z;
    const float     rearArm = car.wheels[car.axles[1].left].topPosition.z - body.localCenter.z;
    return {velocity.z, yawRate, -std::atan2(velocity.x + yawRate * frontArm, forward),
            std::atan2(velocity.x + yawRate * rearArm, forward), std::atan2(velocity.x, forward)};
}

// Slip that the front tyres need for the wished cornering force, in shares of the best slip.
static float GripSlip(const RezoCar& car, const Course& course, float wish)
{
    // Equal steps of the wish are equal steps of force. The last bit of grip would cost too much slip.
    const float wished = 0.96f * wish;
    float slip = wished;
    if (!ParamIntOf(car, RZ_PARAM_SHARP_STEERING))
        slip = wished / (1 + std::sqrt(1 - wished * wished));

    // Turn in willingly and come out without swinging: hold the yaw rate that belongs to the wish.
    const RezoWheel& front = car.wheels[car.axles[0].left];
    const float      mostAccel = 9 * std::max(0.1f, TyreGrip(car, front, front.Ground()));
    slip += ParamFloatOf(car, RZ_PARAM_TURN_HOLD) * (wished + course.yawRate * course.forward / mostAccel);
    return Clamp(slip, -1, 1);
}

// What the front gives back when the tail has no more to give.
static float TailCare(const RezoCar& car, const Course& course)
{
    const float excess = course.rearSlip / car.axles[1].bestSlipAngle;
    const float over = excess - Clamp(excess, -0.9f, 0.9f);
    const float limit = std::max(0.f, ParamFloatOf(car, RZ_PARAM_TAIL_CARE_LIMIT));
    return Clamp(over * ParamFloatOf(car, RZ_PARAM_TAIL_CARE), -limit, limit);
}

// In a slide that the driver asked for, the wish is the angle at which the car stands to its course.
static float DriftSlip(const RezoCar& car, const Course& course, float wish)
{
    const float growing = -course.yawRate + car.sideAccel / std::max(course.forward, 5.f);   // rad/s of that angle
    const float wanted = wish * ParamFloatOf(car, RZ_PARAM_DRIFT_ANGLE) * degree;
    const float turn = Clamp(3 * (wanted - course.nose), -1, 1);
    return Clamp(0.5f * wish + 2 * (turn - growing), -2, 1);
}

// Front tyres make their force by the angle between where they point and where they go. The assistants add the wanted
// slip to the direction in which the front axle really moves: that can never ask for more than the tyres have, and it
// steers into a slide by itself, as a good driver's hands do.
static float AssistedAngle(const RezoCar& car, float wish, float lock)
{
    const Course course = CourseOf(car);
    if (course.forward < 1)
        return wish * lock;

    const float care = TailCare(car, course);
    const float slip = Mix(GripSlip(car, course, wish) - care, DriftSlip(car, course, wish), car.drifting);
    const float angle = course.frontCourse + slip * car.axles[0].bestSlipAngle;

    // In slow bends the lock is the limit, not the grip; catching a slide may use all of it.
    const float spare = Clamp01((course.forward - 8) / 8) + std::fabs(care) + car.drifting;
    const float left = std::min(1.f, std::max(wish, 0.f) + spare) * lock;
    const float right = std::max(-1.f, std::min(wish, 0.f) - spare) * lock;
    return Mix(wish * lock, Clamp(angle, right, left), Clamp01((course.forward - 3) / 6));
}

// A slide begins with the hand brake or with wheels that spin, and lasts while the driver stays on the throttle and
// keeps steering into the bend.
static void NoticeDrift(RezoCar& car, float dt)
{
    const Course course = CourseOf(car);
    const bool  fast = course.forward > 6 && std::fabs(car.steerWish) > 0.3f;
    const bool  spinning = !car.tractionControl && car.accel > 0.7f && car.wheels[car.axles[1].left].slipRatioVolume > 2.5f;
    const bool  begins = car.handBrake > 0.3f || spinning;
    const bool  lasts = car.drifting > 0 && car.accel > 0.3f && car.steerWish * course.nose > 2 * degree;
    car.drifting = Approach(car.drifting, fast && (begins || lasts) ? 1 : 0, dt * (begins ? 8 : 2.5f));
}

static void SteerAssisted(RezoCar& car, float steer, float lock, float dt, bool buttons)
{
    steer = Clamp(steer, -1, 1);
    const float speed = Length(car.body.velocity);
    float       seconds = ParamFloatOf(car, RZ_PARAM_STICK_STEER_TIME);
    if (buttons)
    {
        const float fast = Clamp01(speed * 3.6f / 200);
        seconds = Mix(ParamFloatOf(car, RZ_PARAM_BUTTON_STEER_TIME), ParamFloatOf(car, RZ_PARAM_BUTTON_STEER_TIME_AT_200), fast);
        const bool returning = std::fabs(steer) < std::fabs(car.steerWish) || steer * car.steerWish < 0;
        if (returning)
            seconds /= std::max(0.1f, ParamFloatOf(car, RZ_PARAM_BUTTON_RETURN_SPEED));
    }
    car.steerWish = Approach(car.steerWish, steer, dt / std::max(seconds, 0.001f));
    NoticeDrift(car, dt);
    car.steerAngle = Approach(car.steerAngle, AssistedAngle(car, car.steerWish, lock), handsSpeed * dt);
}

void RZ_CarSteerAssistent(RezoCar* car, float steer, float lock, float dt)
{
    if (car && dt > 0)
        SteerAssisted(*car, steer, lock, dt, false);
}

void RZ_CarSteerAssistent2(RezoCar* car, float steer, float lock, float dt, bool buttons)
{
    if (car && dt > 0)
        SteerAssisted(*car, steer, lock, dt, buttons);
}

float RZ_CarGetSteerAngle(const RezoCar* car)
{
    return car ? car->steerAngle : 0;
}
