// How cars drive: what a road tester would measure, and what a player would feel.
#include "TrialCar.h"
#include "rezo/spare/Rezo.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <string>

// What the library foretells for a speed and a bend, in the order of its output parameters. The
// tests use brakeByTyres as m/s² and maxSpeed as m/s.
struct Limits
{
    float driveByEngine, driveByTyres, brakeByBrakes, brakeByTyres, sideNeeded, sideMost, outsideForward, maxSpeed;
};

// The curvature points to the middle of the bend and is 1 / radius long; zero means a straight
// road.
static Limits LimitsAt(const TrialCar& trial, float speed, const Vec3& curvature)
{
    Limits l;
    RZ_CarCalcMaxAccel(trial.car, 4, speed, {0, 0, 1}, {1, 0, 0}, curvature, l.driveByEngine, l.driveByTyres, l.brakeByBrakes,
                       l.brakeByTyres, l.sideNeeded, l.sideMost, l.outsideForward, l.maxSpeed);
    return l;
}

// Simulated seconds at full throttle until the speed is reached. A car that never gets there ends
// the loop at about 60 s, so that the caller's limit fails instead of the test hanging. The
// throttle stays open afterwards.
static float TimeTo(TrialCar& trial, float speed)
{
    RZ_CarSetAccel(trial.car, 1);
    float time = 0;
    for (; trial.Speed() < speed && time < 60; time += trial.step)
        trial.Step();
    return time;
}

// Measures along z alone, so the car has to be heading that way. The brake is still on when it
// returns, and a caller who wants to drive on must release it.
static float BrakingDistance(TrialCar& trial)
{
    RZ_CarSetAccel(trial.car, 0);
    RZ_CarSetBrake(trial.car, 1);
    const float from = trial.Position().z;
    for (int i = 0; i < 1000 && trial.Speed() > 0.05f; ++i)
        trial.Step();
    return trial.Position().z - from;
}

// Metres that the car strays from a circle to the right, once a driver has had time to settle on it.
static float StrayFromCircle(const TrialSetup& setup, float radius, float speed)
{
    TrialCar trial(setup);
    trial.Roll(speed);
    // The circle lies around the origin. From its left edge, heading along +z, the car has the
    // centre on its right.
    trial.Place({-radius, 0, 0});
    trial.body.velocity = {0, 0, speed};
    float patience = 0;
    float worst = 0;
    for (float time = 0; time < 16; time += trial.step)
    {
        const Vec3  out = Normalized(trial.Position(), {1, 0, 0});
        const float off = Length({trial.Position().x, 0, trial.Position().z}) - radius;
        // Adds up the error step by step, so that a small constant offset, which the other terms
        // would tolerate, is steered away in time.
        patience += off * 0.01f;
        // Acceleration wanted towards the centre: what the circle itself needs, more when the car
        // is outside, more when it is moving outwards. At 15 m/s on 30 m the first term is 7.5
        // m/s², and one metre outside adds 1.5.
        const float accel = speed * speed / radius + 1.5f * off + 2 * Dot(trial.body.velocity, out) + patience;
        // Negative steers to the right. With a friction of 1, a wish for 9 m/s² gives -1.
        RZ_CarSteerAssistent(trial.car, -accel / (9 * setup.friction), trial.lock, trial.step);
        RZ_CarSetAccel(trial.car, Clamp(speed - trial.Speed(), 0, 1));
        trial.Step();
        // The first 8 s are for settling; the worst error counts from the second 8 s.
        if (time > 8)
            worst = std::max(worst, std::fabs(off));
    }
    return worst;
}

TEST_CASE("road test of two cars")
{
    const struct
    {
        std::string name;
        TrialSetup  setup;
        float to100Least, to100Most, topLeast, topMost;   // s, km/h
        float stopLeast, stopMost;                        // m from 100 km/h
    } cases[] = {
        {"family car", {}, 11, 17, 150, 180, 37, 45},
        {"sports car", SportsCar(), 4, 6.5f, 260, 300, 33, 41},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        TrialCar trial(c.setup);
        trial.Run(1);
        // Asked before the car moves off, and then compared with the time that the simulation
        // really takes.
        const float calculated = RZ_CarCalcAccelTime(trial.car, 0, 100 / 3.6f);
        const float time = TimeTo(trial, 100 / 3.6f);
        CHECK(time > c.to100Least);
        CHECK(time < c.to100Most);
        CHECK(calculated == doctest::Approx(time).epsilon(0.15));

        // Braking distance is v² / 2a, and 771.6 is the square of 100 km/h in m/s. At 10 m/s² that
        // promises 38.6 m.
        const float promised = 0.5f * 771.6f / LimitsAt(trial, 100 / 3.6f, {}).brakeByTyres;
        const float stop = BrakingDistance(trial);
        CHECK(stop > c.stopLeast);
        CHECK(stop < c.stopMost);
        CHECK(stop == doctest::Approx(promised).epsilon(0.15));

        // BrakingDistance has left the brake on and the throttle shut.
        RZ_CarSetBrake(trial.car, 0);
        RZ_CarSetAccel(trial.car, 1);
        trial.Run(150);
        CHECK(trial.Speed() * 3.6f > c.topLeast);
        CHECK(trial.Speed() * 3.6f < c.topMost);
        CHECK(trial.Speed() == doctest::Approx(RZ_CarCalcTopSpeed(trial.car)).epsilon(0.03));
    }
}

TEST_CASE("a car holds a bend just below its calculated speed and leaves it well above")
{
    TrialSetup rival = SportsCar();   // rivals drive with more grip than there is
    rival.friction = 1.6f;
    const struct { std::string name; TrialSetup setup; float radius; } cases[] = {
        {"family car, hairpin", {}, 30},
        {"family car, bend", {}, 60},
        {"sports car, fast bend", SportsCar(), 150},
        {"rival, fast bend", rival, 150},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        TrialCar    trial(c.setup);
        // The limit is asked for at a given speed, so each answer goes in as the next question.
        // Three rounds from 30 m/s bring the two together.
        float speed = 30;
        for (int i = 0; i < 3; ++i)
            speed = LimitsAt(trial, speed, {1 / c.radius, 0, 0}).maxSpeed;
        // The need for grip grows with the square of speed: 0.95 asks for about 0.9 of the limit,
        // 1.2 for 1.44. Both calls build a car of their own, so the first run leaves nothing to
        // the second.
        CHECK(StrayFromCircle(c.setup, c.radius, 0.95f * speed) < 2);
        CHECK(StrayFromCircle(c.setup, c.radius, 1.2f * speed) > 4);
    }
}

TEST_CASE("a braked car stands on a slope")
{
    const float tilt = 5 * degree;
    // The road rises along +z. The two directions are at right angles, as Place gets one as the
    // car's heading and the other as its up.
    const Vec3  up = {0, std::cos(tilt), -std::sin(tilt)};
    const Vec3  uphill = {0, std::sin(tilt), std::cos(tilt)};
    const struct { std::string name; float brake, hand; bool across; } cases[] = {
        {"foot brake", 1, 0, false}, {"hand brake", 0, 1, false}, {"across the slope", 1, 0, true}};
    for (const auto& c : cases)
    {
        INFO(c.name);
        TrialCar trial({}, Plane(up));
        trial.Place({}, c.across ? Vec3{1, 0, 0} : uphill, up);
        RZ_CarSetBrake(trial.car, c.brake);
        RZ_CarSetHandBrake(trial.car, c.hand);
        trial.Run(2);
        // Taken after 2 s, so that sinking into the springs does not count as creeping.
        const Vec3 before = trial.Position();
        trial.Run(20);
        // One centimetre in 20 s also catches a creep too slow for the check of the velocity.
        CHECK(Length(trial.Position() - before) < 0.01f);
        CHECK(Length(trial.body.velocity) < 0.002f);
    }
}

TEST_CASE("a dropped car lands and gains no energy")
{
    TrialCar trial;
    trial.Place({0, 0.5f, 0});
    const float start = trial.Position().y;
    float lowest = start;
    float bounce = 0;
    for (int i = 0; i < 400; ++i)
    {
        trial.Step();
        lowest = std::min(lowest, trial.Position().y);
        // Rebound counts once the car has been below 0.1 m, measured from its lowest point so far;
        // otherwise the height of the drop would count as well.
        if (lowest < 0.1f)
            bounce = std::max(bounce, trial.Position().y - lowest);
        // Energy per kilogram, from height and speed. What springs and spin hold is left out, so
        // the sum may dip, but it must not rise above the start. The 0.1 is worth about 1 cm of
        // height.
        const float energy = 9.81f * trial.Position().y + Dot(trial.body.velocity, trial.body.velocity) / 2;
        REQUIRE(energy < 9.81f * start + 0.1f);
    }
    CHECK(lowest > -0.15f);      // the floor stays off the road
    CHECK(bounce < 0.25f);
    CHECK(Length(trial.body.velocity) < 0.001f);
}

TEST_CASE("buttons steer hard without a spin, and the car comes out straight")
{
    const struct { std::string name; TrialSetup setup; float kmh; } cases[] = {
        {"family car at 60", {}, 60},
        {"family car at 120", {}, 120},
        {"sports car at 120", SportsCar(), 120},
        {"sports car at 200", SportsCar(), 200},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        TrialCar trial(c.setup);
        trial.Roll(c.kmh / 3.6f);
        float slip = 0;
        float left = 0;
        float right = 0;
        for (float time = 0; time < 6; time += trial.step)
        {
            // Left for 1.5 s, half a second free, right for 1.5 s, then 2.5 s free in which the
            // car has to straighten.
            const float steer = time < 1.5f ? 1 : time < 2 ? 0 : time < 3.5f ? -1 : 0;
            RZ_CarSetAccel(trial.car, Clamp(c.kmh / 3.6f - trial.Speed(), 0, 1));
            RZ_CarSteerAssistent2(trial.car, steer, trial.lock, trial.step, true);
            trial.Step();
            slip = std::max(slip, std::fabs(trial.BodySlip()));
            left = std::min(left, RZ_CarGetSideAccel(trial.car));
            right = std::max(right, RZ_CarGetSideAccel(trial.car));
        }
        CHECK(slip < 9);
        CHECK(left < -8);        // all the grip there is, m/s²
        CHECK(right > 8);
        CHECK(Length(trial.body.angularVelocity) < 0.01f);
    }
}

TEST_CASE("the hand brake starts a drift that steering and throttle hold, and letting go ends it")
{
    for (float kmh : {60.f, 100.f, 150.f})
    {
        INFO(kmh);
        TrialCar trial(SportsCar());
        trial.Roll(kmh / 3.6f);
        // Both start beyond what is expected, so the first measured value replaces them.
        float least = 90;
        float most = 0;
        for (float time = 0; time < 7; time += trial.step)
        {
            RZ_CarSetAccel(trial.car, 0.8f);
            // The hand brake is pulled from 0.3 to 1 s only. The least slip is taken between 3 and
            // 5 s, when steering and throttle alone have to keep the drift going.
            RZ_CarSetHandBrake(trial.car, time > 0.3f && time < 1);
            RZ_CarSteerAssistent2(trial.car, time < 5 ? 1 : 0, trial.lock, trial.step, true);
            trial.Step();
            // The sign is kept: a car that slides the other way must not pass for a drift.
            most = std::max(most, trial.BodySlip());
            if (time > 3 && time < 5)
                least = std::min(least, trial.BodySlip());
        }
        CHECK(least > 12);
        CHECK(most < 45);
        CHECK(std::fabs(trial.BodySlip()) < 2);
    }
}

// Drivers of the race aim at a point of their line and steer by the angle to it.
TEST_CASE("a rival holds its line at 250 km/h")
{
    TrialSetup setup = SportsCar();
    setup.friction = 1.6f;
    TrialCar trial(setup);
    trial.Roll(250 / 3.6f);
    trial.Place({3, 0, 0});                          // a lane off at first
    trial.body.velocity = {0, 0, 250 / 3.6f};
    // The sharpest bend is 25 / 160², which at 69.4 m/s makes 4.7 m/s².
    const auto line = [](float z) { return 25 * std::sin(z / 160); };   // up to 0.5 g
    float worst = 0;
    float swing = 0;
    for (float time = 0; time < 25; time += trial.step)
    {
        const Vec3  at = trial.Position();
        // Aims 0.6 s ahead, which is about 42 m at full speed.
        const float far = at.z + 0.6f * trial.Speed();
        const Vec3  aim = Normalized({line(far) - at.x, 0, far - at.z}, {0, 0, 1});
        // Turns the direction of travel on by what the present yaw rate adds in 0.1 s. The driver
        // so eases off before he points at his aim, and does not swing past it.
        const float ahead = trial.body.angularVelocity.y * 0.1f;
        const Vec3  way = Normalized(trial.body.velocity, {0, 0, 1});
        const Vec3  heading = way * std::cos(ahead) + Cross({0, 1, 0}, way) * std::sin(ahead);
        // The bracket is the sine of the angle between heading and aim, negative when the aim is
        // to the right. Its factor is about 10.8, so an angle of some 5 degrees already gives full
        // steering.
        const float steer = Clamp((heading.x * aim.z - heading.z * aim.x) * 6.5f * 50 / 30, -1, 1);
        RZ_CarSetAccel(trial.car, Clamp(250 / 3.6f - trial.Speed(), 0, 1));
        RZ_CarSteerAssistent(trial.car, steer, trial.lock, trial.step);
        trial.Step();
        // The first 4 s are for coming back from the lane that the car starts off its line.
        if (time > 4)
        {
            worst = std::max(worst, std::fabs(trial.Position().x - line(trial.Position().z)));
            swing = std::max(swing, std::fabs(trial.BodySlip()));
        }
    }
    CHECK(worst < 2.5f);
    CHECK(swing < 5);
}

TEST_CASE("locked tyres hold no more when they slide at an angle")
{
    const auto slowing = [](float degrees)
    {
        TrialCar trial;
        trial.Roll(30);
        RZ_CarSetABS(trial.car, false);
        RZ_CarSetBrakeTorque(trial.car, 20000);
        RZ_CarSetBrake(trial.car, 1);
        // Only the velocity is turned. The car still faces +z, so it slides at this angle with the
        // same 30 m/s in every case.
        trial.body.velocity = Vec3{std::sin(degrees * degree), 0, std::cos(degrees * degree)} * 30;
        trial.Run(0.4f);
        // The first 0.4 s give the wheels time to lock; the loss is measured over the next 0.4 s.
        // The difference is taken as a vector, so that sideways slowing counts too.
        const Vec3 before = trial.body.velocity;
        trial.Run(0.4f);
        return Length(trial.body.velocity - before);
    };
    for (const float degrees : {10.f, 25.f, 60.f})
        CHECK(slowing(degrees) < 1.02f * slowing(0));
}

TEST_CASE("four-wheel drive gets away with either end on ice")
{
    RezoMaterial* ice = RZ_CreateMaterial();
    RZ_MaterialSetFrictionMultiplier(ice, 0.05f);
    for (const float end : {1.f, -1.f})
    {
        INFO(end);
        TrialSetup setup = SportsCar();
        setup.gearType = RZ_GEAR_FRONT_REAR;
        TrialCar trial(setup);
        trial.ground = [&](const Vec3& origin, const Vec3& direction)
        {
            // Rays that start ahead of the car's position meet ice when end is 1, those behind it
            // when end is -1. The position is read anew for each ray, so the ice travels with the
            // car.
            return Plane({0, 1, 0}, (origin.z - trial.Position().z) * end > 0 ? ice : nullptr)(origin, direction);
        };
        CHECK(TimeTo(trial, 10) < 4);
    }
    // The cars of the loop are gone by now, so nothing still drives on this material.
    RZ_DestroyMaterial(ice);
}
