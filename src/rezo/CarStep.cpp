// The physics step of one car.
//
// Stiff springs and tyres need short steps, so the body moves as a private copy over several sub-steps; what all forces
// together did to it is the answer. All work is done in the car's own axes, about its centre of mass.
#include "rezo/RezoCar.h"

#include <algorithm>

// Metres that a tyre rolls until its side force has built up. It lets a standing tyre hold the ground like a spring.
static constexpr float relaxationLength = 0.25f;
// Seconds by which the tyre's damping leads that spring.
static constexpr float treadDamping = 0.04f;
// The tread is never pulled further than this many times the best slip.
static constexpr float mostBend = 3;
static constexpr float tyreStiffness = 250000;   // N/m, how far the ground presses a tyre in
static constexpr float engineInertia = 0.15f;    // kg m²
static constexpr float airDensityHalf = 0.6f;    // kg/m³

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
    float  slowness;        // m/s along the ground
    float  drift;           // m/s across, to the right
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
    float     throttle;
    float     clutchLimit;             // Nm
    float     launchSpeed;             // rad/s at which slip holds the engine, 0 when it does not
    bool      abs;
    Vec3      impulse;
    Vec3      angularImpulse;
};

// ---- Before the sub-steps -------------------------------------------------------------------------------------------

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
    w.steerSine = std::sin(wheel.steerAngle);
    w.steerCosine = std::cos(wheel.steerAngle);

    // A wheel pushes to the side that it leans to. How well a suspension keeps it upright is its kind's virtue.
    static constexpr float camberGain[] = {0.5f, 0.0f, 0.8f};   // share of body roll that it undoes
    const float rollNow = std::asin(Clamp(body.right.y, -1, 1)) * (1 - camberGain[std::clamp(axle.suspensionType, 0, 2)]);
    const float lean = side * (wheel.camber * degree - wheel.deformAngle) - (axle.suspensionType == RZ_SUSP_DEPENDENT ? 0 : rollNow);
    w.camberSlip = Clamp(lean, -0.3f, 0.3f) * 0.6f;

    w.groundNormal = wheel.groundNormal;
    w.groundOffset = Dot(wheel.groundNormal, wheel.groundPoint - body.position);
    // A slide that the driver wants is easier to keep with a lighter tail.
    w.grip = TyreGrip(car, wheel, *w.ground) * (axleIndex > 0 ? 1 - 0.1f * car.drifting : 1);
    w.roll = w.ground->rollFriction + wheel.addRollFriction;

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
    w.tipArm = 0.75f * std::fabs(w.top.x) / std::max(0.1f, w.grip);

    // Bumps go by distance, so the world may shift its origin.
    const float before = wheel.bump;
    wheel.bump = wheel.hasGround ? BumpUnder(wheel, *w.ground) : 0;
    w.bumpStep = (wheel.bump - before) / car.integrationSteps;
    wheel.bump = before;
}

static void PlaceWheels(CarStep& step)
{
    RezoCar&  car = step.car;
    const int driven = DrivenAxles(car);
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
        for (int n = 0; n < onAxle; ++n)
            step.wheels[step.count - 1 - n].driveShare = DriveShare(car, i, driven) / onAxle;
        if (onAxle == 2)
        {
            step.wheels[step.count - 2].partner = step.count - 1;
            step.wheels[step.count - 1].partner = step.count - 2;
        }
    }
}

static void BlowAir(CarStep& step, const Vec3& velocity)
{
    const RezoCar& car = step.car;
    const float    speed = Length(velocity);
    step.air = velocity * (-airDensityHalf * car.aeroCx * car.aeroSx * speed);
    const float front = Downforce(car.aeroFrontDownforce, velocity.z);
    const float rear = Downforce(car.aeroRearDownforce, velocity.z);
    step.air.y -= front + rear;
    const float frontArm = car.wheels[car.axles[0].left].topPosition.z - car.body.localCenter.z;
    const float rearArm = car.wheels[car.axles[1].left].topPosition.z - car.body.localCenter.z;
    step.airMoment = {front * frontArm + rear * rearArm, 0, 0};   // weight in front turns the nose down
}

// Decides how hard the clutch may grip. With the automatic clutch the driver never stalls and always gets away well.
static void SetClutch(CarStep& step, float speed)
{
    const RezoCar& car = step.car;
    step.launchSpeed = 0;
    step.clutchLimit = car.clutchMaxTorque;
    if (step.ratio == 0 || car.shiftLeft > 0)
        step.clutchLimit = 0;
    else if (!car.autoClutch)
        step.clutchLimit *= 1 - Clamp01(RZ_CarGetClutchMap(&car, car.clutch));
    else if (car.handBrake > 0.5f)
        step.clutchLimit = 0;
    else
    {
        const float throttle = Clamp01(car.accel);
        const float start = Mix(car.standingStartRPMDown, car.standingStartRPMUp, throttle);
        const float calm = car.idleRPM * 1.15f;
        // The revs of a standing start are for getting away; soon afterwards slip would only waste power.
        const float wish = Clamp01(throttle * 2) * Clamp01((10 - std::fabs(speed)) / 6);
        const float most = std::max(calm, car.revLimiter - car.revLimiterStep * 1.5f);
        step.launchSpeed = std::min(Mix(calm, std::max(start, calm), std::abs(car.gear) == 1 ? wish : 0), most) / rpmPerRadian;
    }
}

// ---- One sub-step ---------------------------------------------------------------------------------------------------

// Where the wheel meets the ground, and how far that presses its spring.
static void FindContact(WheelStep& w, const RezoBody& body, const Vec3& moved)
{
    RezoWheel& wheel = *w.wheel;
    w.touches = false;
    w.load = 0;
    w.compression = 0;
    if (!wheel.hasGround)
        return;
    wheel.bump += w.bumpStep;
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
    w.slowness = Dot(at, w.along);
    w.drift = Dot(at, w.across);
}

// The tyre's force at the wheel's present spin, and how it would change with that spin.
static void GripGround(const CarStep& step, WheelStep& w, float slide)
{
    const float h = step.h;
    RezoWheel&  wheel = *w.wheel;
    const float rolling = std::fabs(w.slowness);
    const float slidingLong = wheel.spin * wheel.radius - w.slowness;
    const float slidingLat = -w.drift;

    // The tread is pulled along by the sliding and comes back as the tyre rolls on.
    const float keep = relaxationLength / (relaxationLength + h * rolling);
    float bendLong = (wheel.bendLong + h * slidingLong) * keep;
    float bendLat = (wheel.bendLat + h * slidingLat) * keep;
    const float shareLong = bendLong * (1 / (relaxationLength * bestSlipRatio));
    const float shareLat = bendLat * (1 / (relaxationLength * bestSlipAngle));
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
    w.slipLat = (bendLat + treadDamping * slidingLat) * scale * (1 / bestSlipAngle) + w.camberSlip;
    w.slip = std::sqrt(w.slipLong * w.slipLong + w.slipLat * w.slipLat);

    const float most = w.load * w.grip * LoadSensitivity(w.load / step.staticLoad);
    const float force = most * ForceOverSlip(w.slip, slide);
    w.forceLong = force * w.slipLong * w.tyre->longGrip;
    w.forceLat = force * w.slipLat;
    w.bite = h * keep;
    w.holdLong = force * w.tyre->longGrip * (w.bite + treadDamping) * scale * (1 / bestSlipRatio) * wheel.radius;
}

static float EngineTorque(CarStep& step)
{
    RezoCar&    car = step.car;
    const float rpm = car.engineSpeed * rpmPerRadian;
    const float brake = car.engineBrakeTorqueRatio * car.engine.MaxTorque() * (rpm / car.engine.MaxTorqueRPM());
    if (!car.running)
    {
        const bool cranking = car.starter > 0 && rpm < car.starterMaxRPM;
        return cranking ? 60 * car.starter : -brake - 5;
    }
    if (rpm > car.revLimiter)
        car.revCut = true;
    else if (rpm < car.revLimiter - car.revLimiterStep)
        car.revCut = false;

    const float full = car.engine.Torque(rpm) * (1 + car.turboPressure);
    const float throttle = car.revCut ? 0 : step.throttle * car.slipCut;
    const float idle = (car.idleRPM - rpm) * 0.004f;   // opens by itself as the revs fall below idling
    const float open = Clamp(std::max(throttle, idle), 0, 1);
    return open * full - (1 - open) * brake;
}

// Engine, clutch and differentials. The clutch is solved for equal speeds on both sides within its limit, so a stiff
// driveline needs no shorter steps.
static void DriveWheels(CarStep& step)
{
    RezoCar&    car = step.car;
    const float h = step.h;
    float shaft = 0;        // rad/s of the driven wheels, by their share
    float yield = 0;        // how easily they follow
    for (int i = 0; i < step.count; ++i)
    {
        WheelStep& w = step.wheels[i];
        w.response = h / (w.inertia + h * w.wheel->radius * w.holdLong);
        w.freeSpin = w.wheel->spin - w.response * w.wheel->radius * w.forceLong;
        if (w.driveShare > 0 && w.partner > i)
            continue;       // together with its partner
        if (w.driveShare > 0 && w.partner >= 0)
        {
            WheelStep&  left = step.wheels[w.partner];
            const float lock = std::max(0.f, car.viscoDiffCoef);
            const float torque = lock * (left.freeSpin - w.freeSpin) / (1 + lock * (left.response + w.response));
            left.freeSpin -= torque * left.response;
            w.freeSpin += torque * w.response;
            shaft += left.freeSpin * left.driveShare;
            yield += left.response * left.driveShare * left.driveShare;
        }
        shaft += w.freeSpin * w.driveShare;
        yield += w.response * w.driveShare * w.driveShare;
    }

    const float inertia = engineInertia * std::max(0.05f, car.engineInertiaRatio);
    const float torque = EngineTorque(step);
    const float engineFree = car.engineSpeed + h * torque / inertia;
    const float shaftSpeed = shaft * step.ratio;
    float grip = 0;
    if (step.clutchLimit > 0 && yield > 0)
    {
        grip = (engineFree - shaftSpeed) / (h / inertia + yield * step.ratio * step.ratio);
        float most = step.clutchLimit;
        float least = -step.clutchLimit;
        if (step.launchSpeed > 0)
        {
            // Slip holds the engine near the launch speed; on a closed throttle the clutch lets go before it stalls.
            most = Clamp(torque + inertia * (car.engineSpeed - step.launchSpeed) * 12, 0, most);
            least *= Clamp01((shaftSpeed * rpmPerRadian / car.idleRPM - 1) * 4);
        }
        grip = Clamp(grip, least, most);
    }
    car.engineSpeed = std::max(0.f, engineFree - h * grip / inertia);
    car.engineCurTorque = torque;

    const float atWheels = grip * step.ratio * (grip > 0 ? step.efficiency : 1);
    for (int i = 0; i < step.count; ++i)
        step.wheels[i].freeSpin += atWheels * step.wheels[i].driveShare * step.wheels[i].response;
}

static void BrakeWheel(CarStep& step, WheelStep& w)
{
    RezoWheel& wheel = *w.wheel;
    float      brake = w.brakeTorque;
    if (step.abs && brake > 0 && std::fabs(w.slowness) > 2)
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
        w.forceLong = w.forceLat = w.holdLong = w.slip = w.slipLong = w.slipLat = w.slowness = 0;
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
        moment.x += std::min(w.longLift, low) * tyre.z;
        moment.z -= std::min(std::max(w.latLift, low - w.tipArm), low) * tyre.x;
    }
    MoveBody(step, force, moment);
}

// ---- After the sub-steps --------------------------------------------------------------------------------------------

static void ReadWheel(const CarStep& step, const WheelStep& w, float dt)
{
    RezoWheel&      wheel = *w.wheel;
    const RezoBody& body = step.car.body;

    // A left-handed wheel turns about an axle that points the other way.
    wheel.rollAngle += (wheel.leftHanded ? -1 : 1) * wheel.spin * dt;
    wheel.rollAngle = std::fmod(wheel.rollAngle, 2 * pi);
    wheel.hasPatch = w.touches;
    wheel.load = w.load;
    wheel.deflection = w.load / tyreStiffness;
    const float extension = w.touches ? std::max(0.f, wheel.maxSpringLen - w.compression) : wheel.maxSpringLen;
    wheel.extension = w.touches ? extension : Approach(wheel.extension, extension, 1.5f * dt);   // it drops, it doesn't jump
    if (!w.touches)
    {
        wheel.freeSpin = wheel.spin;
        wheel.slipAngle = wheel.slipRatio = wheel.slipAngleVolume = wheel.slipRatioVolume = wheel.skidVolume = 0;
        wheel.alignMoment = 0;
        wheel.smokes = false;
        wheel.longForce = wheel.latForce = wheel.vertForce = wheel.smokeVelocity = {};
        return;
    }

    const float sliding = wheel.spin * wheel.radius - w.slowness;
    const float rolling = std::fabs(w.slowness);
    wheel.travelled += rolling * dt;
    wheel.freeSpin = w.slowness / wheel.radius;
    wheel.slipRatio = sliding / std::max(rolling, 0.1f);
    wheel.slipAngle = std::atan2(w.drift, std::max(rolling, 0.5f)) / degree;
    // Slow wheels make no noise and leave no marks.
    wheel.slipRatioVolume = std::fabs(sliding) / std::max(rolling, 3.f) / bestSlipRatio;
    wheel.slipAngleVolume = std::fabs(w.drift) / std::max(rolling, 3.f) / bestSlipAngle;
    wheel.skidVolume = Clamp01((w.slip - 1) * 0.6f) * Clamp01((std::fabs(sliding) + std::fabs(w.drift)) / 3);
    wheel.smokes = wheel.skidVolume > 0.35f && w.load > 0.2f * step.staticLoad;

    // The side force acts behind the middle of the patch, less so as the tyre slides; caster adds its own arm.
    const float trail = 0.03f * std::max(0.f, 1 - w.slip) + wheel.radius * std::sin(wheel.caster * degree);
    wheel.alignMoment = w.forceLat * trail;

    wheel.patchCenter = body.position + body.ToWorld(w.arm);
    wheel.patchNormal = w.groundNormal;
    wheel.patchRight = body.ToWorld(w.across);
    wheel.longForce = body.ToWorld(w.along * w.forceLong);
    wheel.latForce = body.ToWorld(w.across * w.forceLat);
    wheel.vertForce = w.groundNormal * w.load;
    wheel.smokeVelocity = body.ToWorld(w.along * -sliding + w.across * w.drift);
}

static void ReadCar(CarStep& step, float dt, float rcpDt)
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

static void RunTurbo(RezoCar& car, float throttle, float dt)
{
    if (car.engine.MaxPressure() <= 0)
    {
        car.turboPressure = car.blowOff = 0;
        return;
    }
    const float wish = throttle * car.engine.SteadyPressure(car.engineSpeed * rpmPerRadian);
    const float before = car.turboPressure;
    car.turboPressure = Mix(before, wish, std::min(1.f, dt * (wish > before ? 2.5f : 10.f)));
    // A closing throttle lets the pressure out, 0..1.
    const float loss = Clamp01((before - wish) / car.engine.MaxPressure());
    car.blowOff = std::max(throttle < 0.3f ? loss : 0, car.blowOff - 3 * dt);
}

static void RunEngineState(RezoCar& car)
{
    const float rpm = car.engineSpeed * rpmPerRadian;
    if (!car.ignition || rpm < car.cutRPM)
        car.running = false;
    else if (car.starter > 0)
        car.running = true;
}

static bool IsSound(const RezoCar& car)
{
    return IsFinite(car.impulse) && IsFinite(car.angularImpulse) && std::isfinite(car.engineSpeed);
}

// A body that arrives broken leaves without a push, and the car starts afresh.
static void Recover(RezoCar& car)
{
    car.impulse = car.angularImpulse = {};
    car.engineSpeed = car.idleRPM / rpmPerRadian;
    car.turboPressure = car.blowOff = 0;
    car.longAccel = car.sideAccel = car.vertAccel = car.angAccel = car.steerAlignMom = 0;
    car.steerAngle = car.steerWish = car.drifting = 0;
    for (RezoWheel& wheel : car.wheels)
    {
        wheel.spin = wheel.bendLong = wheel.bendLat = wheel.rollAngle = wheel.travelled = wheel.bump = 0;
        wheel.hasPatch = wheel.smokes = false;
    }
}

void RZ_ProcessCar(RezoCar* handle, float dt, float rcpDt)
{
    if (!handle || !(dt > 0))
        return;
    RezoCar&       car = *handle;
    const RezoBody before = car.body;
    const Vec3     velocity = before.ToLocal(before.velocity);

    CarStep step = {.car = car, .h = dt / car.integrationSteps};
    const auto inverse = [](float inertia) { return inertia > 1e-3f ? 1 / inertia : 0; };
    step.inverseInertia = {inverse(before.inertia.Ixx), inverse(before.inertia.Iyy), inverse(before.inertia.Izz)};

    UpdateGearbox(car, velocity.z, dt);
    RunEngineState(car);
    step.ratio = TotalRatio(car, car.gear);
    step.efficiency = DrivelineEfficiency(car);
    step.throttle = car.shiftLeft > 0 ? 0 : Clamp01(car.accel);
    step.abs = car.abs;
    RunTurbo(car, step.throttle, dt);
    SetClutch(step, velocity.z);
    PlaceWheels(step);
    BlowAir(step, velocity);

    // While the box shifts, the engine is brought to the speed that the new gear wants.
    if (car.shiftLeft > 0 && step.ratio != 0 && car.running)
    {
        const float wanted = std::max(car.idleRPM / rpmPerRadian, velocity.z / DrivenRadius(car) * step.ratio);
        car.engineSpeed = Mix(car.engineSpeed, std::min(wanted, car.revLimiter / rpmPerRadian), std::min(1.f, dt * 12));
    }

    for (int i = 0; i < car.integrationSteps; ++i)
        SubStep(step, before.position);

    ReadCar(step, dt, rcpDt);
    if (!IsSound(car))
    {
        car.body = before;
        Recover(car);
    }
}
