// What stays the same during a car's physics step: its wheels as they stand and steer, the ground, the air.
#include "rezo/CarStep.h"

#include <algorithm>

static constexpr float airDensityHalf = 0.6f;    // kg/m³

static float BumpHeight(float place, int slot)
{
    const float cell = std::floor(place);
    const float between = place - cell;
    const auto  height = [slot](float n)
    {
        uint32_t bits = static_cast<uint32_t>(static_cast<int64_t>(n) * 8 + slot) * 2654435761u;
        bits = (bits ^ (bits >> 15)) * 2246822519u;
        return static_cast<float>(bits >> 8) / 16777216.f;
    };
    return Mix(height(cell), height(cell + 1), between * between * (3 - 2 * between));
}

// Metres that the surface lifts the wheel by now.
static float BumpUnder(const RezoWheel& wheel, const RezoMaterial& ground)
{
    if (ground.bumpMax <= ground.bumpMin || !(ground.bumpScale > 0.01f))
        return 0;
    return Mix(ground.bumpMin, ground.bumpMax, BumpHeight(wheel.travelled / ground.bumpScale, wheel.slot));
}

static void PlaceWheel(CarStep& step, WheelStep& w, RezoWheel& wheel, int axleIndex)
{
    const RezoCar&  car = step.car;
    const RezoAxle& axle = car.axles[axleIndex];
    const RezoBody& body = car.body;
    const float     side = wheel.topPosition.x < body.localCenter.x ? -1 : 1;

    w.wheel = &wheel;
    w.ground = &wheel.Ground();
    w.tyre = &rezoTyreKinds[std::clamp(axle.tyreType, 0, rezoTyreKindCount - 1)];
    w.axle = axleIndex;
    w.partner = -1;
    w.top = wheel.topPosition - body.localCenter;
    w.top.x -= side * wheel.deformOffset;

    float angle = wheel.toeIn * degree * side - wheel.deformAngle * side + wheel.addSteerAngle;
    if (axleIndex == 0)
    {
        // The inner wheel follows the smaller circle.
        const float track = std::fabs(car.wheels[axle.right].topPosition.x - car.wheels[axle.left].topPosition.x);
        const float inner = -side * car.steerAngle;   // positive when this wheel is the inner one
        angle += car.steerAngle * (1 + Clamp01(car.ackerman) * inner * track / (2 * step.wheelbase));
    }
    wheel.steerAngle = Clamp(angle, -1.4f, 1.4f);
    w.steerSine = angle == 0 ? 0 : std::sin(wheel.steerAngle);
    w.steerCosine = angle == 0 ? 1 : std::cos(wheel.steerAngle);

    // A wheel pushes to the side that it leans to.
    const float lean = WheelLean(wheel, axle, side, -Dot(body.right, wheel.groundNormal), wheel.steerAngle);
    w.camberSlip = lean * 0.6f;
    w.perBestAngle = 1 / axle.bestSlipAngle;

    w.groundNormal = wheel.groundNormal;
    w.groundOffset = Dot(wheel.groundNormal, wheel.groundPoint - body.position);
    // A slide that the driver wants is easier to keep with a lighter tail.
    w.grip = TyreGrip(car, wheel, *w.ground) * (axleIndex > 0 ? 1 - 0.1f * car.drifting : 1);
    w.grip *= LeanGrip(lean, Clamp(car.sideAccel * (1 / hardCornering), -1, 1), axle.sidewall);
    // Deep ground slows a car down but never traps it: two driven wheels can still pull it out.
    w.roll = Clamp(w.ground->rollFriction + wheel.additionalRollingFriction, 0, 0.3f * w.grip);

    const bool  front = axleIndex == 0;
    const float share = front ? car.brakeFrontBalance : 1 - car.brakeFrontBalance;
    w.brakeTorque = car.brakeTorque * Clamp01(share) * Clamp01(car.brake);
    // The hand brake always locks: twice what the tyre can hold.
    w.handTorque = front ? 0 : Clamp01(car.handBrake) * 2 * step.staticLoad * std::max(1.f, w.grip) * wheel.radius;
    w.inertia = std::max(0.05f, 0.6f * wheel.mass * wheel.radius * wheel.radius);
    w.driveShare = 0;

    // How much body a force at this corner has to move bounds what a spring or damper may do in one sub-step.
    const Vec3  turn = {-w.top.z, 0, w.top.x};
    const float inverseMass = 1 / body.mass + turn.x * turn.x * step.inverseInertia.x + turn.z * turn.z * step.inverseInertia.z;
    w.mostDamping = 0.4f / (inverseMass * step.h);
    w.mostSpring = 0.2f / (inverseMass * step.h * step.h);
    w.stabilizer = std::min(axle.stabilizer, w.mostSpring);
    w.longLift = axle.longStab / body.mass;
    w.latLift = axle.latStab / body.mass;
    w.tipArm = TipArm(std::fabs(w.top.x), w.grip);

    // Bumps go by distance, so the world may shift its origin.
    const float bump = wheel.hasGround ? BumpUnder(wheel, *w.ground) : 0;
    w.bumpStep = (bump - wheel.bump) / car.integrationSteps;
}

void PlaceWheels(CarStep& step)
{
    RezoCar&  car = step.car;
    const int driven = DrivenAxles(car);
    step.drivesBothEnds = (driven & 1) && (driven & ~1);
    step.wheelbase = Wheelbase(car);
    step.staticLoad = std::max(1.f, car.body.mass * 9.81f / std::max(1, CountWheels(car)));
    for (int i = 0; i < axleCount; ++i)
    {
        const RezoAxle& axle = car.axles[i];
        int onAxle = 0;
        for (int slot : {axle.left, axle.right})
        {
            RezoWheel& wheel = car.wheels[slot];
            if (!wheel.enabled || step.count == wheelCount)
                continue;
            PlaceWheel(step, step.wheels[step.count++], wheel, i);
            ++onAxle;
        }
        const float share = onAxle > 0 ? DriveShare(car, i, driven) / onAxle : 0;
        for (int n = 0; n < onAxle; ++n)
            step.wheels[step.count - 1 - n].driveShare = share;
        if (onAxle == 2)
        {
            step.wheels[step.count - 2].partner = step.count - 1;
            step.wheels[step.count - 1].partner = step.count - 2;
        }
    }
}

void BlowAir(CarStep& step, const Vec3& velocity)
{
    const RezoCar& car = step.car;
    const float    speed = Length(velocity);
    float          drag = airDensityHalf * car.aeroCx * car.aeroSx;
    for (int i = 0; i < step.count; ++i)
        if (step.wheels[i].wheel->hasPatch)
            drag += step.wheels[i].ground->drag;
    step.air = velocity * (-drag * speed);
    const float front = Downforce(car.aeroFrontDownforce, velocity.z);
    const float rear = Downforce(car.aeroRearDownforce, velocity.z);
    step.air.y -= front + rear;
    const float frontArm = car.wheels[car.axles[0].left].topPosition.z - car.body.localCenter.z;
    const float rearArm = car.wheels[car.axles[1].left].topPosition.z - car.body.localCenter.z;
    step.airMoment = {front * frontArm + rear * rearArm, 0, 0};   // weight in front turns the nose down
}
