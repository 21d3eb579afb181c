// Drives a car over a proving ground and prints what its driver would feel, as tables for a plot:
//   bench_drive [sport] [acceleration | circle | slalom | buttons | drift] [km/h]
// Without a name it prints the figures of a road test.
#include "../../tests/rezo/TrialCar.h"

#include <cstdio>
#include <cstring>
#include <string>

// Filled by main from the arguments before a test starts. Each test builds its own TrialCar from
// it, so none inherits the state that another one left behind.
static TrialSetup setup;

// Prints one line of the table. The order of the values must match the names in Head, as nothing
// else ties the two together.
static void Row(const TrialCar& trial, float time)
{
    const Vec3  at = trial.Position();
    const float yaw = Dot(trial.body.angularVelocity, trial.Axis(1)) / degree;
    std::printf("%.2f,%.2f,%.2f,%.2f,", time, at.x, at.z, trial.Speed() * 3.6f);
    std::printf("%.3f,%.3f,", RZ_CarGetLongAccel(trial.car) / 9.81f, RZ_CarGetSideAccel(trial.car) / 9.81f);
    std::printf("%.2f,%.2f,%.2f,", RZ_CarGetSteerAngle(trial.car) / degree, trial.BodySlip(), yaw);
    std::printf("%.0f,%d,", RZ_CarGetRPM(trial.car), RZ_CarGetGear(trial.car));
    // The axes have length 1, so the height of an axis' tip is the sine of its angle: 0.5 makes 30
    // degrees. Pitch counts as positive while axis 2 points down.
    std::printf("%.2f,%.2f\n", std::asin(trial.Axis(0).y) / degree, std::asin(-trial.Axis(2).y) / degree);
}

static void Head()
{
    std::puts("time,x,z,kmh,long_g,side_g,steer_deg,body_slip_deg,yaw_deg_s,rpm,gear,roll_deg,pitch_deg");
}

static void Acceleration()
{
    TrialCar trial(setup);
    trial.Run(2);
    Head();
    for (float time = 0; time < 60; time += trial.step)
    {
        RZ_CarSetAccel(trial.car, time < 45 ? 1 : 0);
        RZ_CarSetBrake(trial.car, time < 45 ? 0 : 1);
        trial.Step();
        Row(trial, time);
    }
}

// Ever faster round a circle, until the car runs wide.
static float Circle(float radius, bool print)
{
    TrialCar trial(setup);
    trial.Roll(10);
    // He starts on the circle, along its tangent and at the 10 m/s with which the wanted speed
    // begins, so the first steps have little to correct.
    trial.Place({-radius, 0, 0});
    trial.body.velocity = {0, 0, 10};
    if (print)
        Head();
    float best = 0;
    float patience = 0;
    for (float time = 0; time < 90; time += trial.step)
    {
        // The wanted speed rises to 28 m/s in 90 s. At a radius of 60 m that asks for 13 m/s², or
        // 1.33 g.
        const float speed = 10 + time * 0.2f;
        const Vec3  out = Normalized(trial.Position(), {1, 0, 0});
        const float off = Length({trial.Position().x, 0, trial.Position().z}) - radius;
        if (off > 2)
            break;
        // Sums up the error over the steps, so that a lasting drift outwards is steered away,
        // which the terms in proportion to it would leave standing.
        patience += off * 0.01f;
        // What the bend itself needs, 6.7 m/s² at 20 m/s and 60 m, plus a pull back to the line
        // and a damping of the speed away from the centre.
        const float accel = speed * speed / radius + 1.5f * off + 2 * Dot(trial.body.velocity, out) + patience;
        RZ_CarSteerAssistent(trial.car, -accel / (9 * setup.friction), trial.lock, trial.step);
        RZ_CarSetAccel(trial.car, Clamp((speed - trial.Speed()) * 0.5f, 0, 1));
        trial.Step();
        best = std::max(best, trial.Speed() * trial.Speed() / radius / 9.81f);
        if (print)
            Row(trial, time);
    }
    return best;
}

// A negative throttle means that kmh is to be held. The handbrake is pulled from 0.4 s until
// handBrakeUntil, so the default of 0 leaves it alone. The caller prints the head.
static void Steered(float kmh, float seconds, float (*steer)(float), float throttle, bool buttons, float handBrakeUntil = 0)
{
    TrialCar trial(setup);
    trial.Roll(kmh / 3.6f);
    for (float time = 0; time < seconds; time += trial.step)
    {
        // Full throttle from 2 m/s below the wanted speed, none at or above it; the brake is not
        // used.
        RZ_CarSetAccel(trial.car, throttle >= 0 ? throttle : Clamp((kmh / 3.6f - trial.Speed()) * 0.5f, 0, 1));
        RZ_CarSetHandBrake(trial.car, time > 0.4f && time < handBrakeUntil ? 1 : 0);
        RZ_CarSteerAssistent2(trial.car, steer(time), trial.lock, trial.step, buttons);
        trial.Step();
        Row(trial, time);
    }
}

static float Buttons(float time) { return time < 1 ? 0 : time < 2.5f ? 1 : time < 4 ? 0 : time < 5.5f ? -1 : 0; }
static float Slalom(float time) { return std::sin(time * 3); }
static float LeftThenHold(float time) { return time < 0.2f ? 0 : time < 5 ? 1 : 0; }

// Starts from the speed the car has and leaves the throttle open. A result of about 60 means that
// it gave up.
static float TimeTo(TrialCar& trial, float kmh)
{
    RZ_CarSetAccel(trial.car, 1);
    float time = 0;
    for (; trial.Speed() < kmh / 3.6f && time < 60; time += trial.step)
        trial.Step();
    return time;
}

// One car goes through everything in turn, so the order counts: it brakes from the speed that
// TimeTo left it with, and then accelerates from a standstill for the top speed.
static void RoadTest()
{
    TrialCar trial(setup);
    trial.Run(3);
    const float rest = Length(trial.body.velocity);
    const float calculated = RZ_CarCalcAccelTime(trial.car, 0, 100 / 3.6f);
    const float to100 = TimeTo(trial, 100);
    std::printf("0-100 km/h        %5.1f s   (calculator %.1f)\n", to100, calculated);
    RZ_CarSetAccel(trial.car, 0);
    RZ_CarSetBrake(trial.car, 1);
    const float from = trial.Position().z;
    while (trial.Speed() > 0.1f)
        trial.Step();
    std::printf("100-0 km/h        %5.1f m\n", trial.Position().z - from);
    RZ_CarSetBrake(trial.car, 0);
    RZ_CarSetAccel(trial.car, 1);
    trial.Run(150);
    std::printf("top speed         %5.1f km/h (calculator %.1f), gear %d\n", trial.Speed() * 3.6f,
                RZ_CarCalcTopSpeed(trial.car) * 3.6f, RZ_CarGetGear(trial.car));
    float e, t, bb, bt, sn, sm, of, vm;
    RZ_CarCalcMaxAccel(trial.car, 4, 27.78f, {0, 0, 1}, {1, 0, 0}, {1 / 60.f, 0, 0}, e, t, bb, bt, sn, sm, of, vm);
    std::printf("60 m circle       %5.2f g   (calculator %.2f, up to %.1f km/h)\n", Circle(60, false), sm / 9.81f, vm * 3.6f);
    std::printf("still at rest     %g m/s\n", rest);
}

int main(int count, char** arguments)
{
    std::string what;
    float       kmh = 100;
    // Arguments may come in any order. What is neither "sport" nor a positive number is taken as
    // the name of the test, and the last name wins.
    for (int i = 1; i < count; ++i)
        if (!std::strcmp(arguments[i], "sport"))
            setup = SportsCar();
        else if (std::atof(arguments[i]) > 0)
            kmh = static_cast<float>(std::atof(arguments[i]));
        else
            what = arguments[i];

    if (what.empty())
        RoadTest();
    else if (what == "acceleration")
        Acceleration();
    else if (what == "circle")
        Circle(60, true);
    else
    {
        Head();
        if (what == "slalom")
            Steered(kmh, 10, Slalom, -1, false);
        else if (what == "buttons")
            Steered(kmh, 7, Buttons, -1, true);
        else if (what == "drift")
            Steered(kmh, 8, LeftThenHold, 0.8f, true, 1.1f);
        else
            return std::fprintf(stderr, "Unknown test: %s\n", what.c_str()), 1;
    }
    return 0;
}
