// What the game sees, hears and feels of a step.
#include "rezo/CarStep.h"

#include <algorithm>

static constexpr float tyreStiffness = 250000;   // N/m, how far the ground presses a tyre in

static void ReadWheel(const CarStep& step, const WheelStep& w, float dt)
{
    RezoWheel&      wheel = *w.wheel;
    const RezoBody& body = step.car.body;

    // A left-handed wheel turns about an axle that points the other way.
    wheel.rollAngle += (wheel.leftHanded ? -1 : 1) * wheel.spin * dt;
    wheel.rollAngle -= 2 * pi * static_cast<int>(wheel.rollAngle / (2 * pi));
    wheel.hasPatch = w.touches;
    wheel.load = w.load;
    wheel.deflection = w.load / tyreStiffness;
    const float extension = w.touches ? std::max(0.f, wheel.maxSpringLen - w.compression) : wheel.maxSpringLen;
    wheel.extension = w.touches ? extension : Approach(wheel.extension, extension, 1.5f * dt);   // it drops, it doesn't jump
    if (!w.touches)
    {
        wheel.freeSpin = wheel.spin;
        wheel.slipTangent = wheel.slipRatio = wheel.slipAngleVolume = wheel.slipRatioVolume = wheel.skidVolume = 0;
        wheel.alignMoment = 0;
        wheel.smokes = false;
        wheel.longForce = wheel.latForce = wheel.vertForce = wheel.smokeVelocity = {};
        return;
    }

    const float sliding = wheel.spin * wheel.radius - w.speedAlong;
    const float rolling = std::fabs(w.speedAlong);
    wheel.travelled += rolling * dt;
    wheel.freeSpin = w.speedAlong / wheel.radius;
    wheel.slipRatio = sliding / std::max(rolling, 0.1f);
    wheel.slipTangent = w.speedAcross / std::max(rolling, 0.5f);
    // Slow wheels make no noise and leave no marks.
    wheel.slipRatioVolume = std::fabs(sliding) / std::max(rolling, 3.f) / bestSlipRatio;
    wheel.slipAngleVolume = std::fabs(w.speedAcross) / std::max(rolling, 3.f) * w.perBestAngle;
    wheel.skidVolume = Clamp01((w.slip - 1) * 0.6f) * Clamp01((std::fabs(sliding) + std::fabs(w.speedAcross)) / 3);
    wheel.smokes = wheel.skidVolume > 0.35f && w.load > 0.2f * step.staticLoad;

    // The side force acts behind the middle of the patch, less so as the tyre slides; caster adds its own arm.
    const float trail = 0.03f * std::max(0.f, 1 - w.slip) + wheel.radius * wheel.caster * degree;
    wheel.alignMoment = w.forceLat * trail;

    wheel.patchCenter = body.position + body.ToWorld(w.arm);
    wheel.patchNormal = w.groundNormal;
    wheel.patchRight = body.ToWorld(w.across);
    wheel.longForce = body.ToWorld(w.along * w.forceLong);
    wheel.latForce = body.ToWorld(w.across * w.forceLat);
    wheel.vertForce = w.groundNormal * w.load;
    wheel.smokeVelocity = body.ToWorld(w.along * -sliding + w.across * w.speedAcross);
}

void ReadCar(CarStep& step, float dt, float rcpDt)
{
    RezoCar&        car = step.car;
    const RezoBody& body = car.body;
    car.impulse = step.impulse;
    car.angularImpulse = step.angularImpulse;

    const Vec3  accel = body.ToLocal(step.impulse * (rcpDt / body.mass));
    const Vec3  turn = body.ToLocal(step.angularImpulse * rcpDt);
    const float fresh = std::min(1.f, dt * 12);   // lightly smoothed, for dials and sound
    car.sideAccel = Mix(car.sideAccel, accel.x, fresh);
    car.vertAccel = Mix(car.vertAccel, accel.y, fresh);
    car.longAccel = Mix(car.longAccel, accel.z, fresh);
    car.angAccel = Mix(car.angAccel, turn.y * step.inverseInertia.y, fresh);

    float align = 0;
    float driven = 1;
    for (int i = 0; i < step.count; ++i)
    {
        const WheelStep& w = step.wheels[i];
        ReadWheel(step, w, dt);
        if (w.axle == 0)
            align += w.wheel->alignMoment;
        if (w.driveShare > 0 && w.touches)
            driven = std::max(driven, std::fabs(w.slipLong));
    }
    car.steerAlignMom = align;

    // Traction control takes away what the tyres cannot use.
    const float cut = car.tractionControl && car.accel > 0 && car.drifting < 0.5f ? Clamp(1 - (driven - 1) * 0.8f, 0.15f, 1) : 1;
    car.slipCut = Mix(car.slipCut, cut, std::min(1.f, dt * 25));

    const float most = car.engine.FullTorque(car.engineSpeed * rpmPerRadian);
    const float load = car.running && most > 0 ? Clamp01(car.engineCurTorque / most) : 0;
    car.load = Mix(car.load, load, fresh);
    car.engineCurPower = car.engineCurTorque * car.engineSpeed / wattsPerHorsepower;
    car.engineCurWHP = car.engineCurPower * step.efficiency;
}
