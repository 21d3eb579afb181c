// Engine, turbo, clutch and differentials.
#include "rezo/CarStep.h"

#include <algorithm>

static constexpr float clutchClosing = 0.25f;   // seconds in which the automatic clutch closes after a shift

// Revs that the automatic clutch holds the engine at. Those of a standing start are for getting away; soon afterwards slip would
// only waste power.
static float LaunchRpm(const RezoCar& car, float speed)
{
    const float throttle = Clamp01(car.accel);
    const float start = Mix(car.standingStartRPMDown, car.standingStartRPMUp, throttle);
    const float calm = car.idleRPM * 1.15f;
    const float wish = Clamp01(throttle * 2) * Clamp01((10 - std::fabs(speed)) / 6);
    const float most = std::max(calm, car.revLimiter - car.revLimiterStep * 1.5f);
    return std::min(Mix(calm, std::max(start, calm), std::abs(car.gear) == 1 ? wish : 0), most);
}

// Decides how hard the clutch may grip. With the automatic clutch the driver never stalls and always gets away well.
static void SetClutch(CarStep& step, float speed, float dt)
{
    const RezoCar& car = step.car;
    step.launchSpeed = 0;
    step.clutchLimit = car.clutchMaxTorque;
    step.torqueLimit = INFINITY;
    if (step.ratio == 0 || car.shiftLeft > 0)
        step.clutchLimit = 0;
    else if (!car.autoClutch)
        step.clutchLimit *= 1 - Clamp01(RZ_CarGetClutchMap(&car, car.clutch));
    else if (car.handBrake > 0.5f)
        step.clutchLimit = 0;
    else
    {
        // The engine is held back to what the clutch carries: a strong one passes all of it on before it is fully closed.
        step.clutchLimit *= std::min(1.f, (car.sinceShift - car.gearShiftingDelay + dt) / clutchClosing);
        step.torqueLimit = step.clutchLimit = std::max(step.clutchLimit, 0.1f * car.clutchMaxTorque);
        step.launchSpeed = LaunchRpm(car, speed) / rpmPerRadian;
    }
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

void PrepareDriveline(CarStep& step, float speed, float dt)
{
    RezoCar& car = step.car;
    UpdateGearbox(car, speed, dt);
    RunEngineState(car);
    step.ratio = TotalRatio(car, car.gear);
    step.efficiency = DrivelineEfficiency(car);
    step.throttle = car.shiftLeft > 0 ? 0 : Clamp01(car.accel);
    RunTurbo(car, step.throttle, dt);
    SetClutch(step, speed, dt);

    // While the box shifts, the engine is brought to the speed that the new gear wants, and after a crash to that of a start.
    if (car.shiftLeft > 0 && step.ratio != 0 && car.running)
    {
        const float wanted = std::max(LaunchRpm(car, speed) / rpmPerRadian, speed / DrivenRadius(car) * step.ratio);
        car.engineSpeed = Mix(car.engineSpeed, std::min(wanted, car.revLimiter / rpmPerRadian), std::min(1.f, dt * 12));
    }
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

    const float full = std::min(car.engine.Torque(rpm) * (1 + car.turboPressure), step.torqueLimit);
    const float throttle = car.revCut ? 0 : step.throttle * car.slipCut;
    const float idle = (car.idleRPM - rpm) * 0.004f;   // opens by itself as the revs fall below idling
    const float open = Clamp(std::max(throttle, idle), 0, 1);
    return open * full - (1 - open) * brake;
}

// The centre differential locks with the torque that goes through it, so the end that grips gets what the other cannot use.
// It is open for braking, and for a slide that the driver wants.
static void LockCentre(CarStep& step, float driveTorque)
{
    constexpr float mostMoved = 0.55f;     // share of the torque: all that the rear gets at first
    struct End { float spin = 0, response = 0, wheels = 0; } front, rear;
    for (int i = 0; i < step.count; ++i)
        if (const WheelStep& w = step.wheels[i]; w.driveShare > 0)
        {
            End& end = w.axle == 0 ? front : rear;
            end = {end.spin + w.freeSpin, end.response + w.response, end.wheels + 1};
        }
    const float apart = front.spin / front.wheels - rear.spin / rear.wheels;
    const float yield = front.response / (front.wheels * front.wheels) + rear.response / (rear.wheels * rear.wheels);
    const float most = mostMoved * std::fabs(driveTorque) * (1 - step.car.drifting);
    const float toRear = Clamp(apart / yield, -most, most);
    for (int i = 0; i < step.count; ++i)
        if (WheelStep& w = step.wheels[i]; w.driveShare > 0)
            w.freeSpin += w.response * (w.axle == 0 ? -toRear / front.wheels : toRear / rear.wheels);
}

// Engine, clutch and differentials. The clutch is solved for equal speeds on both sides within its limit, so a stiff
// driveline needs no shorter steps.
void DriveWheels(CarStep& step)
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
    if (step.drivesBothEnds && grip > 0)
        LockCentre(step, atWheels);
}
