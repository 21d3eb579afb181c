// The physics step of one car.
//
// Stiff springs and tyres need short steps, so the body moves as a private copy over several sub-steps; what all forces
// together did to it is the answer. All work is done in the car's own axes, about its centre of mass.
#include "rezo/CarStep.h"

#include <algorithm>

// Metres that a tyre rolls until its side force has built up. It lets a standing tyre hold the ground like a spring.
static constexpr float relaxationLength = 0.25f;
// Seconds by which the tyre's damping leads that spring.
static constexpr float treadDamping = 0.04f;
// The tread is never pulled further than this many times the best slip.
static constexpr float mostBend = 1.2f;
// Beyond this many times the best slip, more spin takes little more from the side force.
static constexpr float spunOut = 2;

// Where the wheel meets the ground, and how far that presses its spring.
static void FindContact(WheelStep& w, const RezoBody& body, const Vec3& moved)
{
    RezoWheel& wheel = *w.wheel;
    w.touches = false;
    w.load = 0;
    w.compression = 0;
    wheel.bump += w.bumpStep;
    if (!wheel.hasGround)
        return;
    w.normal = body.ToLocal(w.groundNormal);
    if (w.normal.y < 0.3f)
        return;
    const float height = Dot(w.normal, w.top) - (w.groundOffset - Dot(w.groundNormal, moved));
    const float reach = height / w.normal.y;   // down the car's axis
    const float extension = reach - wheel.radius - wheel.bump;
    if (extension >= wheel.maxSpringLen || reach < -wheel.radius)
        return;
    w.touches = true;
    w.compression = wheel.maxSpringLen - std::max(extension, -wheel.radius);
    w.arm = {w.top.x, w.top.y - reach, w.top.z};
}

static float DamperForce(const WheelStep& w, float speed, bool plain)   // speed: positive when the spring is pressed
{
    const RezoWheel& wheel = *w.wheel;
    if (plain)
        return std::min(wheel.absorbCoef, w.mostDamping) * speed;
    const float size = std::fabs(speed);
    const float slow = speed > 0 ? wheel.slowBump : wheel.slowRebound;
    const float fast = speed > 0 ? wheel.fastBump : wheel.fastRebound;
    const float force = slow * std::min(size, 0.1f) + fast * std::max(size - 0.1f, 0.f);
    return std::copysign(std::min(force, w.mostDamping * size), speed);
}

static void PressSpring(WheelStep& w, const WheelStep* partner, const Vec3& velocity, const Vec3& spin, bool plain, float h)
{
    const RezoWheel& wheel = *w.wheel;
    const Vec3       at = velocity + Cross(spin, w.arm);
    const float      pressing = -Dot(at, w.normal) / w.normal.y + w.bumpStep / h;

    const float stiffness = std::min(wheel.springCoef, w.mostSpring);
    float force = stiffness * w.compression + DamperForce(w, pressing, plain);
    if (partner)
        force += w.stabilizer * (w.compression - partner->compression);

    // The last part of the travel is a rubber block that gives little of its energy back.
    const float block = w.compression - 0.85f * wheel.maxSpringLen;
    if (block > 0)
    {
        const float rubber = std::min(6 * stiffness, w.mostSpring) * block;
        force += rubber * Clamp(0.75f + 2 * pressing, 0.4f, 1.2f);
    }
    w.load = std::max(force, 0.f);

    // Directions of the tyre on the ground.
    const Vec3  ahead = {-w.steerSine, 0, w.steerCosine};
    const Vec3  flat = ahead - w.normal * Dot(ahead, w.normal);
    w.along = flat * (1 / std::sqrt(std::max(Dot(flat, flat), 1e-6f)));
    w.across = Cross(w.normal, w.along);
    w.speedAlong = Dot(at, w.along);
    w.speedAcross = Dot(at, w.across);
}

// The tyre's force at the wheel's present spin, and how it would change with that spin.
static void GripGround(const CarStep& step, WheelStep& w, float slide)
{
    const float h = step.h;
    RezoWheel&  wheel = *w.wheel;
    const float rolling = std::fabs(w.speedAlong);
    const float slidingLong = wheel.spin * wheel.radius - w.speedAlong;
    const float slidingLat = -w.speedAcross;

    // The tread is pulled along by the sliding and comes back as the tyre rolls on.
    const float keep = relaxationLength / (relaxationLength + h * rolling);
    float bendLong = (wheel.bendLong + h * slidingLong) * keep;
    float bendLat = (wheel.bendLat + h * slidingLat) * keep;
    const float shareLong = bendLong * (1 / (relaxationLength * bestSlipRatio));
    const float shareLat = bendLat * (1 / relaxationLength) * w.perBestAngle;
    const float bend = shareLong * shareLong + shareLat * shareLat;
    if (bend > mostBend * mostBend)
    {
        const float back = mostBend / std::sqrt(bend);
        bendLong *= back;
        bendLat *= back;
    }
    wheel.bendLong = bendLong;
    wheel.bendLat = bendLat;

    const float scale = 1 / (relaxationLength + treadDamping * rolling);
    w.slipLong = (bendLong + treadDamping * slidingLong) * scale * (1 / bestSlipRatio);
    w.slipLat = (bendLat + treadDamping * slidingLat) * scale * w.perBestAngle + w.camberSlip;
    w.slip = std::sqrt(w.slipLong * w.slipLong + w.slipLat * w.slipLat);

    const float most = w.load * w.grip * LoadSensitivity(w.load / step.staticLoad);
    float       force = most * ForceOverSlip(w.slip, slide);
    w.forceLat = force * w.slipLat;
    if (std::fabs(w.slipLong) > spunOut)
    {
        // Wheels that spin or lock keep some hold to the side, so a slide stays in the driver's hands. They pay for it
        // lengthwise: the force is turned, and stays as large as it was.
        const float across = w.slipLat * w.slip / std::sqrt(spunOut * spunOut + w.slipLat * w.slipLat);
        force *= w.slip / std::sqrt(w.slipLong * w.slipLong + across * across);
        w.forceLat = force * across;
    }
    w.forceLong = force * w.slipLong * w.tyre->longGrip;
    w.bite = h * keep;
    w.holdLong = force * w.tyre->longGrip * (w.bite + treadDamping) * scale * (1 / bestSlipRatio) * wheel.radius;
}

static void BrakeWheel(const CarStep& step, WheelStep& w)
{
    RezoWheel& wheel = *w.wheel;
    float      brake = w.brakeTorque;
    if (step.car.abs && brake > 0 && std::fabs(w.speedAlong) > 2)
    {
        // As much as the ground takes now, and more only while the tyre is below its best slip.
        const float reserve = w.load * w.grip * (1 - w.slip) * 1.5f;
        brake = std::min(brake, std::max(0.f, std::fabs(w.forceLong) + reserve) * wheel.radius);
    }
    const float stop = (brake + w.handTorque + w.roll * w.load * wheel.radius) * w.response;
    const float before = wheel.spin;
    wheel.spin = Clamp(Approach(w.freeSpin, 0, stop), -1000, 1000);

    if (w.touches)
    {
        // The force that belongs to the new spin.
        const float most = w.load * w.grip * w.tyre->longGrip;
        w.forceLong = Clamp(w.forceLong + w.holdLong * (wheel.spin - before), -most, most);
        wheel.bendLong += w.bite * wheel.radius * (wheel.spin - before);
    }
    else
        wheel.bendLong = wheel.bendLat = 0;
}

static void MoveBody(CarStep& step, const Vec3& force, const Vec3& moment)
{
    RezoBody&   body = step.car.body;
    const float h = step.h;
    const Vec3  pull = body.ToWorld(force) + GravityOf(step.car) * body.mass;
    const Vec3  turn = body.ToWorld(moment);
    step.impulse += pull * h;
    step.angularImpulse += turn * h;

    const Vec3 gain = {moment.x * step.inverseInertia.x, moment.y * step.inverseInertia.y, moment.z * step.inverseInertia.z};
    body.velocity += pull * (h / body.mass);
    body.spin += body.ToWorld(gain) * h;
    body.position += body.velocity * h;

    const Vec3 angle = body.spin * h;
    body.front = Normalized(body.front + Cross(angle, body.front), {0, 0, 1});
    body.up = body.up + Cross(angle, body.up);
    body.right = Normalized(Cross(body.up, body.front), {1, 0, 0});
    body.up = Cross(body.front, body.right);
}

static void SubStep(CarStep& step, const Vec3& start)
{
    RezoCar&   car = step.car;
    RezoBody&  body = car.body;
    const Vec3 velocity = body.ToLocal(body.velocity);
    const Vec3 spin = body.ToLocal(body.spin);
    const Vec3 moved = body.position - start;
    const bool plain = car.simModeSimple || car.simModeTraffic;
    const bool drifting = DriftModeOf(car);

    for (int i = 0; i < step.count; ++i)
        FindContact(step.wheels[i], body, moved);
    for (int i = 0; i < step.count; ++i)
    {
        WheelStep& w = step.wheels[i];
        w.forceLong = w.forceLat = w.holdLong = w.slip = w.slipLong = w.slipLat = w.speedAlong = 0;
        if (!w.touches)
            continue;
        PressSpring(w, w.partner >= 0 ? &step.wheels[w.partner] : nullptr, velocity, spin, plain, step.h);
        GripGround(step, w, drifting && w.axle > 0 ? 0.95f : w.tyre->slide);
    }
    DriveWheels(step);

    Vec3 force = step.air;
    Vec3 moment = step.airMoment;
    for (int i = 0; i < step.count; ++i)
    {
        WheelStep& w = step.wheels[i];
        BrakeWheel(step, w);
        if (!w.touches)
            continue;
        const Vec3 tyre = w.along * w.forceLong + w.across * w.forceLat;
        const Vec3 push = w.normal * w.load;
        force += tyre + push;
        moment += Cross(w.arm, tyre + push);
        // Acting higher, the same force pitches and rolls the body less. Grip alone never tips a car over, however much
        // of it perks and rivals get.
        const float low = std::max(0.f, -w.arm.y);
        const float tipArm = w.tipArm * Clamp01(1.3f - 3 * std::fabs(w.normal.x));
        moment.x += std::min(w.longLift, low) * tyre.z;
        moment.z -= std::min(std::max(w.latLift, low - tipArm), low) * tyre.x;
    }
    MoveBody(step, force, moment);
}

static bool IsSound(const RezoCar& car)
{
    return IsFinite(car.impulse) && IsFinite(car.angularImpulse) && std::isfinite(car.engineSpeed);
}

void StartAfresh(RezoCar& car)
{
    car.impulse = car.angularImpulse = {};
    car.engineSpeed = car.idleRPM / rpmPerRadian;
    car.turboPressure = car.blowOff = 0;
    car.slipCut = 1;
    car.longAccel = car.sideAccel = car.vertAccel = car.angAccel = car.steerAlignMom = 0;
    car.steerAngle = car.steerWish = car.drifting = 0;
    for (RezoWheel& wheel : car.wheels)
    {
        wheel.spin = wheel.bendLong = wheel.bendLat = wheel.rollAngle = wheel.travelled = wheel.bump = 0;
        wheel.slipAngleVolume = 0;
        wheel.hasPatch = wheel.smokes = false;
    }
}

void StepAlone(RezoCar& car, float dt, float rcpDt)
{
    const RezoBody before = car.body;
    const Vec3     velocity = before.ToLocal(before.velocity);

    CarStep step = {.car = car, .h = dt / car.integrationSteps};
    const auto inverse = [](float inertia) { return inertia > 1e-3f ? 1 / inertia : 0; };
    step.inverseInertia = {inverse(before.inertia.Ixx), inverse(before.inertia.Iyy), inverse(before.inertia.Izz)};

    PrepareDriveline(step, velocity.z, dt);
    PlaceWheels(step);
    BlowAir(step, velocity);
    for (int i = 0; i < car.integrationSteps; ++i)
        SubStep(step, before.position);

    ReadCar(step, dt, rcpDt);
    if (!IsSound(car))
    {
        car.body = before;     // a body that arrives broken leaves without a push
        StartAfresh(car);
    }
}

void RZ_ProcessCar(RezoCar* car, float dt, float rcpDt)
{
    if (car && dt > 0)
        StepWithTrailers(*car, dt, rcpDt);
}
