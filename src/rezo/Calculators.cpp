// What a car can do, worked out from its set-up with the same tyres and the same engine that the race uses.
#include "rezo/CarStep.h"

#include <algorithm>

static constexpr float surePart = 0.925f;   // of the grip, the part that a driver can count on
static constexpr float aidedPart = 0.97f;   // and the part that ABS and traction control find by themselves
static constexpr int   allAxles = 15;       // a bit for each
static constexpr float noLimit = 1e6f;      // m/s, the answer on a straight

int CountWheels(const RezoCar& car)
{
    return static_cast<int>(std::count_if(car.wheels, car.wheels + wheelCount, [](auto& wheel) { return wheel.enabled; }));
}

int DrivenAxles(const RezoCar& car)
{
    static constexpr int axles[] = {0, 1, 2, 3, allAxles, 5, 9, 7, 11, allAxles};    // by RZ_GearType
    if (car.gearType < 0 || car.gearType > RZ_GEAR_EIGHT_WHEELS)
        return 0;
    int driven = 0;
    for (int i = 0; i < axleCount; ++i)
        if (car.wheels[car.axles[i].left].enabled || car.wheels[car.axles[i].right].enabled)
            driven |= 1 << i;
    return driven & axles[car.gearType];
}

float DriveShare(const RezoCar& car, int axle, int drivenAxles)
{
    if (!(drivenAxles & 1 << axle))
        return 0;
    const int  behind = __builtin_popcount(drivenAxles & ~1);
    const bool bothEnds = (drivenAxles & 1) && behind > 0;
    if (!bothEnds)
        return 1.f / __builtin_popcount(drivenAxles);
    const float front = DriftModeOf(car) && ParamIntOf(car, RZ_PARAM_DRIFT_4WD) ? 0.25f : 0.45f;
    return axle == 0 ? front : (1 - front) / behind;
}

float TotalRatio(const RezoCar& car, int gear)
{
    if (gear == 0)
        return 0;
    return gear < 0 ? -car.finalDrive * car.gearRatios[0] : car.finalDrive * car.gearRatios[std::min(gear, maxGears)];
}

float DrivelineEfficiency(const RezoCar& car)
{
    return Clamp01(1 - car.transmissionLoss) * Clamp01(1 - car.diffLoss);
}

static const RezoTyreKind& TyreKind(const RezoAxle& axle)
{
    return rezoTyreKinds[std::clamp(axle.tyreType, 0, rezoTyreKindCount - 1)];
}

float TyreGrip(const RezoCar& car, const RezoWheel& wheel, const RezoMaterial& ground)
{
    const RezoAxle& axle = car.axles[wheel.slot / 2];
    // The tail holds on a little longer than the nose: at the limit a car runs wide instead of spinning.
    const float balance = wheel.slot < 2 ? 1.02f : 1.08f;
    return balance * TyreKind(axle).grip * axle.widthGrip * PressureGrip(wheel.tyrePressure) *
           std::max(0.f, wheel.frictionMultiplier) * std::max(0.f, ground.friction);
}

float WheelLean(const RezoWheel& wheel, const RezoAxle& axle, float side, float roll, float steerAngle)
{
    // By suspension type, the share of the body's roll that the wheel follows. Caster leans a steered wheel into its bend.
    static constexpr float follows[] = {0.8f, 0.1f, 0.55f};
    const float lean = side * (wheel.camber * degree - wheel.deformAngle) + roll * follows[std::clamp(axle.suspensionType, 0, 2)];
    return Clamp(lean - wheel.caster * degree * steerAngle, -0.2f, 0.2f);
}

float Wheelbase(const RezoCar& car)
{
    float front = -1e9f;
    float rear = 1e9f;
    for (const RezoWheel& wheel : car.wheels)
        if (wheel.enabled)
        {
            front = std::max(front, wheel.topPosition.z);
            rear = std::min(rear, wheel.topPosition.z);
        }
    return Clamp(front - rear, 0.5f, 30);
}

float DrivenRadius(const RezoCar& car)
{
    const int driven = DrivenAxles(car);
    for (int i = 0; i < axleCount; ++i)
        if (driven & 1 << i)
            return std::max(0.05f, car.wheels[car.axles[i].left].radius);
    return std::max(0.05f, car.wheels[0].radius);
}

float Downforce(float kilograms, float speed)
{
    const float share = speed * 3.6f / 100;
    return kilograms * 9.81f * share * share;
}

float Resistance(const RezoCar& car, float speed)
{
    const float weight = car.body.mass * 9.81f + Downforce(car.aeroFrontDownforce + car.aeroRearDownforce, speed);
    return 0.6f * car.aeroCx * car.aeroSx * speed * speed + RezoMaterial().rollFriction * weight;
}

float DriveForce(const RezoCar& car, int gear, float speed)
{
    const float radius = DrivenRadius(car);
    const float ratio = TotalRatio(car, gear);
    if (DrivenAxles(car) == 0)
        return 0;
    // Below the speed that the clutch can hold the engine at, it slips.
    const float rpm = std::max(speed / radius * ratio * rpmPerRadian, car.idleRPM * 1.15f);
    if (rpm > car.revLimiter)
        return 0;
    const float torque = std::min(car.engine.FullTorque(rpm), car.clutchMaxTorque);
    return torque * ratio * DrivelineEfficiency(car) / radius;
}

namespace
{
// How a car stands on the road.
struct Stance
{
    struct Axle
    {
        const RezoAxle*  axle;
        const RezoWheel* wheel;     // the left one speaks for both
        int   index;
        float share;                // of the car's weight
        float load;                 // N, with the push of the air
        float track;                // metres
        float grip;
    };
    Axle  axles[axleCount];
    int   count = 0;
    float height = 0;               // metres of the centre of mass above the road
    float staticLoad = 0;           // N on each wheel of the standing car

    // N that one tyre of the axle holds under this load.
    float Hold(const Axle& axle, float load) const { return load * axle.grip * LoadSensitivity(load / staticLoad); }
    const Axle* begin() const { return axles; }
    const Axle* end() const { return axles + count; }
};
}

// weight: N, without the air.
static Stance StanceOf(const RezoCar& car, float weight, float speed)
{
    Stance stance;
    stance.staticLoad = std::max(1.f, car.body.mass * 9.81f / std::max(1, CountWheels(car)));
    float rearZ = 0;
    int   behind = 0;
    for (int i = 0; i < axleCount; ++i)
    {
        const RezoWheel& left = car.wheels[car.axles[i].left];
        if (!left.enabled)
            continue;
        const float track = std::max(0.5f, std::fabs(car.wheels[car.axles[i].right].topPosition.x - left.topPosition.x));
        stance.axles[stance.count++] = {&car.axles[i], &left, i, 0, 0, track, TyreGrip(car, left, RezoMaterial())};
        behind += i > 0;
        rearZ += i > 0 ? left.topPosition.z : 0;
    }
    rearZ /= std::max(1, behind);
    const float frontZ = car.wheels[car.axles[0].left].topPosition.z;
    const float front = Clamp((car.body.localCenter.z - rearZ) / std::max(0.5f, frontZ - rearZ), 0.05f, 0.95f);
    for (int i = 0; i < stance.count; ++i)
    {
        Stance::Axle&    axle = stance.axles[i];
        const RezoWheel& wheel = *axle.wheel;
        axle.share = axle.index == 0 ? front : (1 - front) / behind;
        const float air = Downforce(axle.index == 0 ? car.aeroFrontDownforce : car.aeroRearDownforce / behind, speed);
        axle.load = std::max(0.f, weight * axle.share + air);
        const float extension = std::max(0.f, wheel.maxSpringLen - axle.load / 2 / std::max(1.f, wheel.springCoef));
        stance.height += axle.share * (car.body.localCenter.y - wheel.topPosition.y + extension + wheel.radius);
    }
    return stance;
}

// m/s² that the tyres of these axles can drive (sense 1) or brake (sense -1) with. Weight moves against that sense.
static float LongGrip(const RezoCar& car, const Stance& stance, int axles, float sense)
{
    const float movedPerAccel = sense * car.body.mass * stance.height / Wheelbase(car);
    float accel = 0;
    for (int round = 0; round < 3; ++round)
    {
        float force = 0;
        for (const Stance::Axle& axle : stance)
        {
            const float moved = accel * movedPerAccel * (axle.index == 0 ? -1.f : 1.f / std::max(1, stance.count - 1));
            if (axles & 1 << axle.index)
                force += 2 * stance.Hold(axle, Clamp(axle.load + moved, 0, 2 * axle.load) / 2) * TyreKind(*axle.axle).longGrip;
        }
        accel = force / car.body.mass;
    }
    return accel;
}

// Nm for each radian of the body's roll.
static float RollStiffness(const Stance::Axle& axle)
{
    return std::max(1.f, (axle.wheel->springCoef / 2 + axle.axle->stabilizer) * axle.track * axle.track);
}

// m/s² at which the first axle lets go in a steady bend to the right: the body rolls, and the outer tyres take the load.
static float SideGrip(const RezoCar& car, const Stance& stance)
{
    const float mass = car.body.mass;
    float stiffness = 0;
    float arm = 0;      // metres by which the side forces act below the centre of mass
    for (const Stance::Axle& axle : stance)
    {
        stiffness += RollStiffness(axle);
        arm += axle.share * Clamp(stance.height - axle.axle->latStab / mass, 0, TipArm(axle.track / 2, axle.grip));
    }
    float accel = 0;
    for (int round = 0; round < 3 && stance.count > 0; ++round)
    {
        const float roll = mass * accel * arm / stiffness;
        const float cornering = std::min(1.f, accel / hardCornering);
        accel = INFINITY;
        for (const Stance::Axle& axle : stance)
        {
            const float moved = std::min(RollStiffness(axle) * roll / axle.track, axle.load / 2);
            float force = 0;
            for (const float side : {-1.f, 1.f})
                force += stance.Hold(axle, axle.load / 2 - side * moved) *
                         LeanGrip(WheelLean(*axle.wheel, *axle.axle, side, -roll, 0), cornering, axle.axle->sidewall);
            accel = std::min(accel, force / (mass * axle.share));
        }
    }
    return accel;
}

float RZ_CarCalcTopSpeed(const RezoCar* car)
{
    if (!car)
        return 0;
    float top = 0;
    for (int gear = 1; gear <= car->gearCount; ++gear)
    {
        const float ratio = TotalRatio(*car, gear);
        if (ratio <= 0)
            continue;
        // From the limiter downwards: the first speed that this gear can hold.
        const bool  shiftsUp = car->gearShifting == RZ_SHIFT_AUTO && gear < car->gearCount;
        const float limiter = car->revLimiter * (shiftsUp ? latestShift : 1) / rpmPerRadian / ratio * DrivenRadius(*car);
        float speed = std::min(limiter, 200.f);
        while (speed > top && DriveForce(*car, gear, speed) < Resistance(*car, speed))
            speed -= 0.1f;
        top = std::max(top, speed);
    }
    return top;
}

// The gear that pulls best; the present one stays unless another gives more by the margin, in Nm at the wheels.
static int BestGear(const RezoCar& car, float speed, float margin, int currentGear)
{
    const float radius = DrivenRadius(car);
    int   best = std::clamp(currentGear, 1, car.gearCount);
    float torque = DriveForce(car, best, speed) * radius + margin;
    for (int gear = 1; gear <= car.gearCount; ++gear)
    {
        const float other = DriveForce(car, gear, speed) * radius;
        if (other > torque)
        {
            best = gear;
            torque = other;
        }
    }
    // Beyond the limiter in every gear only the highest will do.
    return torque > margin ? best : car.gearCount;
}

// A driver who gets away as well as the car can: it takes all that the engine gives, but never so much that the tyres spin. If
// they did, more power would cost time. Clutch, turbo and shifts are the race's own.
float RZ_CarCalcAccelTime(const RezoCar* car, float fromSpeed, float toSpeed)
{
    constexpr float step = 0.001f;
    constexpr float patience = 120;    // seconds
    constexpr float never = 999;
    if (!car || toSpeed <= std::max(fromSpeed, 0.f))
        return 0;
    if (toSpeed >= RZ_CarCalcTopSpeed(car))
        return never;

    RezoCar copy = *car;
    float   speed = std::max(fromSpeed, 0.f);
    StartAfresh(copy);                 // nothing of the race is left in it
    RZ_CarResetTransmission(&copy);
    copy.gear = speed > 0 ? BestGear(copy, speed, 0, 1) : 1;
    copy.gearShifting = RZ_SHIFT_AUTO;
    copy.autoClutch = copy.ignition = copy.running = true;
    copy.revCut = false;
    copy.handBrake = 0;
    copy.accel = 1;

    const int   driven = DrivenAxles(copy);
    const float mass = copy.body.mass, radius = DrivenRadius(copy), engine = engineInertia * std::max(0.05f, copy.engineInertiaRatio);
    const auto  gripAt = [&](float at) { return aidedPart * LongGrip(copy, StanceOf(copy, mass * 9.81f, at), driven, 1); };
    const float standingGrip = gripAt(0), gripOfAir = (gripAt(toSpeed) - standingGrip) / (toSpeed * toSpeed);
    constexpr float spinning = 1.05f;  // by which the wheels, which have to turn, make the car seem heavier

    CarStep line = {.car = copy, .h = step};
    for (float time = 0; time < patience; time += step)
    {
        PrepareDriveline(line, speed, step);
        const float rolling = speed / radius * line.ratio;
        const float rpm = copy.engineSpeed * rpmPerRadian;
        copy.revCut = rpm > copy.revLimiter;
        float torque = copy.revCut ? 0 : std::min(copy.engine.Torque(rpm) * (1 + copy.turboPressure), line.clutchLimit);
        float moved = spinning * mass;
        if (copy.shiftLeft == 0 && rolling < line.launchSpeed)
        {
            // The clutch slips, and at first the engine keeps some torque to rev up.
            torque = std::max(0.f, torque - engine * std::max(0.f, line.launchSpeed - copy.engineSpeed) * 12);
            copy.engineSpeed = Mix(copy.engineSpeed, line.launchSpeed, 12 * step);
        }
        else if (copy.shiftLeft == 0)
        {
            copy.engineSpeed = rolling;
            moved += engine * line.ratio * line.ratio / (radius * radius);
        }
        const float byEngine = torque * line.ratio * line.efficiency / radius / moved;
        const float byTyres = standingGrip + gripOfAir * speed * speed;
        const float before = speed;
        speed += step * (std::min(byEngine, byTyres) - Resistance(copy, speed) / mass);
        if (speed >= toSpeed)
            return time + step * (toSpeed - before) / (speed - before);
    }
    return never;
}

// What reaches the wheels: a better gearbox counts like a better engine.
void RZ_CarCalcMaxPowerMaxTorque(const RezoCar* car, float& horsepower, float& horsepowerRPM, float& torque, float& torqueRPM)
{
    horsepower = horsepowerRPM = torque = torqueRPM = 0;
    if (!car)
        return;
    constexpr float mostRPM = 50'000;                  // parts from a downloaded table may allow any, and far out 50 adds nothing
    for (float rpm = std::max(car->idleRPM, 0.0f); rpm <= std::min(car->revLimiter, mostRPM); rpm += 50)
    {
        const float now = car->engine.FullTorque(rpm);
        const float power = now * rpm / rpmPerRadian / wattsPerHorsepower * DrivelineEfficiency(*car);
        if (now > torque)
        {
            torque = now;
            torqueRPM = rpm;
        }
        if (power > horsepower)
        {
            horsepower = power;
            horsepowerRPM = rpm;
        }
    }
}

void RZ_CarCalcMaxAccel(const RezoCar* car, int gear, float speed, const RZ_Vec3& front, const RZ_Vec3& right,
                        const RZ_Vec3& curvature, float& driveByEngine, float& driveByTyres, float& brakeByBrakes,
                        float& brakeByTyres, float& sideNeeded, float& sideMost, float& outsideForward, float& maxSpeed)
{
    driveByEngine = driveByTyres = brakeByBrakes = brakeByTyres = sideNeeded = sideMost = outsideForward = 0;
    maxSpeed = noLimit;
    if (!car)
        return;
    const float mass = car->body.mass;
    const Vec3& gravity = GravityOf(*car);
    const Vec3  up = Cross(front, right);
    const float bend = Dot(curvature, right);
    // A crest takes weight off the tyres, a dip adds some.
    const Stance stance = StanceOf(*car, mass * (speed * speed * Dot(curvature, up) - Dot(gravity, up)), speed);

    driveByEngine = DriveForce(*car, gear, speed) / mass;
    driveByTyres = surePart * LongGrip(*car, stance, DrivenAxles(*car), 1);
    brakeByTyres = aidedPart * LongGrip(*car, stance, allAxles, -1);
    sideMost = surePart * SideGrip(*car, stance);
    sideNeeded = speed * speed * bend;
    outsideForward = Dot(gravity, front) - Resistance(*car, speed) / mass;

    for (int i = 0; i < axleCount; ++i)
        for (int slot : {car->axles[i].left, car->axles[i].right})
            if (car->wheels[slot].enabled)
                brakeByBrakes += car->brakeTorque * (i == 0 ? car->brakeFrontBalance : 1 - car->brakeFrontBalance) /
                                 std::max(0.05f, car->wheels[slot].radius) / mass;

    // The road's bank helps on the way into the bend, or pulls out of it.
    const float bank = bend > 0 ? Dot(gravity, right) : -Dot(gravity, right);
    if (std::fabs(bend) > 1e-6f)
        maxSpeed = std::min(noLimit, std::sqrt(std::max(0.f, sideMost + bank) / std::fabs(bend)));
}

int RZ_CarGetOptimalGear(RezoCar* car, float speed, float margin, int currentGear, bool simulation)
{
    if (!car)
        return 0;
    const int best = BestGear(*car, speed, margin, currentGear);
    if (!simulation)
        StartShift(*car, best);
    return best;
}
