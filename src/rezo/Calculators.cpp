// What a car can do, worked out from its set-up with the same tyres and the same engine that the race uses.
#include "rezo/RezoCar.h"

#include <algorithm>

static constexpr float surePart = 0.9f;     // of the grip, the part that a driver can count on
static constexpr int   allAxles = 15;
static constexpr float noLimit = 1e6f;      // m/s, the answer on a straight

int CountWheels(const RezoCar& car)
{
    return static_cast<int>(std::count_if(car.wheels, car.wheels + wheelCount, [](auto& wheel) { return wheel.enabled; }));
}

int DrivenAxles(const RezoCar& car)
{
    static constexpr int axles[] = {0, 1, 2, 3, 15, 5, 9, 7, 11, 15};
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

float TyreGrip(const RezoCar& car, const RezoWheel& wheel, const RezoMaterial& ground)
{
    const int type = std::clamp(car.axles[wheel.slot / 2].tyreType, 0, rezoTyreKindCount - 1);
    // The tail holds on a little longer than the nose: at the limit a car runs wide instead of spinning.
    const float balance = wheel.slot < 2 ? 0.98f : 1.04f;
    return balance * rezoTyreKinds[type].grip * std::max(0.f, wheel.frictionMultiplier) * std::max(0.f, ground.friction) *
           PressureGrip(wheel.tyrePressure);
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

// N that the tyres of these axles can hold with this weight on the road.
static float TyreForce(const RezoCar& car, float weight, int axles, bool lengthwise)
{
    const int   wheels = std::max(1, CountWheels(car));
    const float sensitivity = LoadSensitivity(weight / (car.body.mass * 9.81f));
    float force = 0;
    for (int i = 0; i < axleCount; ++i)
        for (int slot : {car.axles[i].left, car.axles[i].right})
            if (car.wheels[slot].enabled && axles & 1 << i)
            {
                const int type = std::clamp(car.axles[i].tyreType, 0, rezoTyreKindCount - 1);
                force += weight / wheels * sensitivity * TyreGrip(car, car.wheels[slot], RezoMaterial()) *
                         (lengthwise ? rezoTyreKinds[type].longGrip : 1);
            }
    return force;
}

// The same for the driven wheels when the car pulls away: weight moves to the rear.
static float Traction(const RezoCar& car, float weight)
{
    const int   driven = DrivenAxles(car);
    const float force = TyreForce(car, weight, driven, true);
    if (driven == 0 || (driven & 1 && driven & ~1))
        return force;
    const RezoWheel& wheel = car.wheels[0];
    const float height = car.body.localCenter.y - wheel.topPosition.y + wheel.radius + wheel.maxSpringLen / 2;
    const float moved = Clamp(force / std::max(1.f, weight) * 2 * height / Wheelbase(car), 0, 0.5f);
    return driven & 1 ? force / (1 + moved) : force / (1 - moved);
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
        const float limiter = car->revLimiter / rpmPerRadian / ratio * DrivenRadius(*car);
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

float RZ_CarCalcAccelTime(const RezoCar* car, float fromSpeed, float toSpeed)
{
    if (!car)
        return 0;
    constexpr float step = 0.02f;
    constexpr float longest = 999;
    const float     traction = Traction(*car, car->body.mass * 9.81f);
    int   gear = BestGear(*car, fromSpeed, 0, 1);
    float speed = std::max(fromSpeed, 0.f);
    float shift = 0;
    float time = 0;
    for (; speed < toSpeed; time += step)
    {
        const bool automatic = car->gearShifting == RZ_SHIFT_AUTO;
        const int  wanted = automatic ? WantedGear(*car, gear, speed, 1) : BestGear(*car, speed, 0, gear);
        if (shift <= 0 && wanted != gear)
        {
            gear = wanted;
            shift = car->gearShiftingDelay;
        }
        shift -= step;
        // Engine and wheels have to be spun up as well.
        const float ratio = TotalRatio(*car, gear) / DrivenRadius(*car);
        const float spinning = engineInertia * car->engineInertiaRatio * ratio * ratio + 60;
        const float drive = shift > 0 ? 0 : std::min(DriveForce(*car, gear, speed), traction);
        const float gain = (drive - Resistance(*car, speed)) / (car->body.mass + spinning) * step;
        if ((gain <= 1e-5f && shift <= 0) || time > longest)
            return longest;
        speed = std::max(speed + gain, 0.f);
    }
    return time;
}

void RZ_CarCalcMaxPowerMaxTorque(const RezoCar* car, float& horsepower, float& horsepowerRPM, float& torque, float& torqueRPM)
{
    horsepower = horsepowerRPM = torque = torqueRPM = 0;
    if (!car)
        return;
    for (float rpm = car->idleRPM; rpm <= car->revLimiter; rpm += 50)
    {
        const float now = car->engine.FullTorque(rpm);
        const float power = now * rpm / rpmPerRadian / wattsPerHorsepower;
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

void RZ_CarGetDynoGraphAtRPM(const RezoCar* car, float rpm, float& torque, float& wheelTorque, float& horsepower,
                             float& wheelHorsepower)
{
    torque = car ? car->engine.FullTorque(rpm) : 0;
    wheelTorque = car ? torque * DrivelineEfficiency(*car) : 0;
    horsepower = torque * rpm / rpmPerRadian / wattsPerHorsepower;
    wheelHorsepower = wheelTorque * rpm / rpmPerRadian / wattsPerHorsepower;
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
    const float weight = std::max(0.f, mass * (speed * speed * Dot(curvature, up) - Dot(gravity, up)) +
                                           Downforce(car->aeroFrontDownforce + car->aeroRearDownforce, speed));

    driveByEngine = DriveForce(*car, gear, speed) / mass;
    driveByTyres = surePart * Traction(*car, weight) / mass;
    brakeByTyres = surePart * TyreForce(*car, weight, allAxles, true) / mass;
    sideMost = surePart * TyreForce(*car, weight, allAxles, false) / mass;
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
