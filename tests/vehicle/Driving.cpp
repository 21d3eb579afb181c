// Whole cars: dynamics, rigid body and rays together.
#include "TestCar.h"
#include "engine/Random.h"
#include "engine/jobs/Jobs.h"
#include <doctest/doctest.h>

namespace
{
// The tests share one physical world, so each has to leave it empty.
struct DrivingWorld
{
    ~DrivingWorld()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }
};

// Leaves the accelerator pressed. The limit of 60 seconds ends the loop for a car that never gets
// there, and the caller's bounds then fail.
float TimeTo(Car& car, float speed)
{
    car.SetAccelerate(1);
    float time = 0;
    for (; car.speedMPS() < speed && time < 60; time += Time::FixedStep)
        StepCars();
    return time;
}
}

TEST_CASE_FIXTURE(DrivingWorld, "a road test agrees with the calculators")
{
    // The bounds are seconds to 100 km/h and metres to stop from there.
    const struct { const char* name; CarDesc desc; float to100Least, to100Most, stopLeast, stopMost; } cases[] = {
        {"family car", FamilyCar(), 11, 17, 37, 45},
        {"sports car", SportsCar(), 4, 6.5f, 33, 41},
    };
    MakeGround(30, 6000, 300, {0, 0, 2900});
    for (const auto& c : cases)
    {
        INFO(c.name);
        Car& car = MakeCar({}, c.desc);
        // Lets the car settle on its wheels before anything is calculated or timed.
        StepCars(1);
        const float promisedTime = car.CalcAccelTime(0, 100 / 3.6f);
        const float brakeAccel = car.CalcMaxAccel(4, 100 / 3.6f, Forward, Right, {}).brakeAccelTyre;
        const float time = TimeTo(car, 100 / 3.6f);
        CHECK(time > c.to100Least);
        CHECK(time < c.to100Most);
        CHECK(promisedTime == doctest::Approx(time).epsilon(0.15));

        const float from = car.transform().position().z;
        car.SetAccelerate(0);
        car.SetBrake(1);
        StepCars(8);
        const float stop = car.transform().position().z - from;
        CHECK(stop > c.stopLeast);
        CHECK(stop < c.stopMost);
        // Stopping distance is v² / 2a: 100 km/h is 27.8 m/s, so a deceleration of 10 m/s² would
        // give about 38.6 metres.
        CHECK(stop == doctest::Approx(Square(100 / 3.6f) / 2 / brakeAccel).epsilon(0.15));
        CHECK(car.speedMPS() < 0.002f);
        car.SetBrake(0);

        const float top = car.CalcTopSpeed();
        // Starting at nine tenths of the top speed leaves only the last, slow part to climb in the
        // 50 seconds.
        SetRolling(car, top * 0.9f);
        car.SetAccelerate(1);
        StepCars(50);
        CHECK(car.speedMPS() == doctest::Approx(top).epsilon(0.03));
        CHECK(std::abs(car.transform().position().x) < 0.5f);      // straight on, hands off
        // The next car starts from the same place, so this one has to be gone.
        DestroyNow(car.object());
    }
}

TEST_CASE_FIXTURE(DrivingWorld, "a car holds a bend just below its calculated speed and leaves it well above")
{
    const float radius = 60;
    MakeGround(300, 300, 30);
    // Drives a circle around the origin at a share of the calculated limit, and returns how far
    // the car strayed from it. It starts at x = -60 heading along z, so the centre is on its
    // right.
    const auto strayAt = [&](float share)
    {
        Car& car = MakeCar({-radius, 0, 0}, SportsCar());
        const float speed = share * car.CalcMaxAccel(3, 22, Forward, Right, Right / radius).vMax;
        SetRolling(car, speed);
        car.transform().SetPose({-radius, car.transform().position().y, 0}, {});
        float worst = 0, patience = 0;
        for (float time = 0; time < 14; time += Time::FixedStep)
        {
            const Vector3 place = car.transform().position();
            // Positive outside the circle, negative inside; drift is the speed away from the
            // centre.
            const float off = Length(Vector2{place.x, place.z}) - radius;
            const float drift = Dot(car.velocity(), Normalize(Vector3{place.x, 0, place.z}));
            patience += off * 0.01f;
            // Negative steers right, towards the centre. The first term is the sideways
            // acceleration the bend needs, at 20 m/s 400 / 60 or 6.7, which gives -0.74. The
            // others correct the error, its rate and, through patience, what remains of it over
            // time.
            car.SetSteer(-(speed * speed / radius + 1.5f * off + 2 * drift + patience) / 9, true, Time::FixedStep);
            // Full throttle when 1 m/s or more too slow, none when too fast.
            car.SetAccelerate(Clamp01(speed - car.speedMPS()));
            StepCars();
            // The first seven seconds are for finding the line and do not count.
            if (time > 7)
                worst = std::max(worst, std::abs(off));
        }
        DestroyNow(car.object());
        return worst;
    };
    CHECK(strayAt(0.95f) < 2);
    CHECK(strayAt(1.2f) > 4);
}

TEST_CASE_FIXTURE(DrivingWorld, "a braked car stands on a slope, and a dropped one settles without new energy")
{
    const Quaternion uphill = Euler(-5, 0, 0);
    MakeGround(40, 40, 4, {}, uphill);
    Car& parked = MakeCar({}, FamilyCar(), uphill);
    parked.SetHandbrake(1);
    // Two seconds to sink onto the springs; only after that must the car stay where it is.
    StepCars(2);
    const Vector3 before = parked.transform().position();
    StepCars(20);
    CHECK(Distance(parked.transform().position(), before) < 0.01f);

    MakeGround(20, 20, 2, {100, 0, 0});
    Car& dropped = MakeCar({100, 0.5f, 0});
    const float start = dropped.transform().position().y;
    float lowest = start, bounce = 0;
    for (int i = 0; i < 400; ++i)
    {
        StepCars();
        const float height = dropped.transform().position().y;
        // The lowest point is updated first, so bounce is the rise above the lowest point so far
        // and cannot be negative.
        lowest = std::min(lowest, height);
        bounce = std::max(bounce, height - lowest);
        // Energy per kilogram, height and speed together. The car starts at rest, so it may never
        // have more than its starting height gave it; the 0.1 allows about one centimetre.
        REQUIRE(9.81f * height + Square(dropped.speedMPS()) / 2 < 9.81f * start + 0.1f);
    }
    CHECK(bounce < 0.25f);
    CHECK(dropped.speedMPS() < 0.001f);
}

TEST_CASE_FIXTURE(DrivingWorld, "the same race runs the same with one thread and with eight")
{
    const auto race = [](int threads)
    {
        SetJobThreads(threads);
        SceneObject& ground = MakeGround(400, 400, 40);    // an empty world forgets what was before
        std::vector<Car*> cars;
        for (int i = 0; i < 144; ++i)                  // enough for several threads
            cars.push_back(&MakeCar({float(i % 12) * 2.2f, 0, float(i / 12) * 5}, i % 2 ? SportsCar() : FamilyCar()));
        for (int step = 0; step < 300; ++step)
        {
            for (size_t i = 0; i < cars.size(); ++i)
            {
                cars[i]->SetAccelerate(1);
                // The car's number shifts the phase, so neighbours steer differently and run into
                // each other.
                cars[i]->SetSteer(std::sin(float(step) * 0.02f + float(i)), true, Time::FixedStep);   // some of them touch
            }
            StepCars();
        }
        std::vector<Vector3> places;
        for (Car* car : cars)
        {
            // Two entries for each car, place and then velocity, so the first entry is the place
            // of the first car.
            places.push_back(car->transform().position());
            places.push_back(car->velocity());
            DestroyNow(car->object());
        }
        DestroyNow(ground);
        return places;
    };
    const std::vector<Vector3> alone = race(1);
    // Repeating with one thread first shows that a rerun matches at all. The comparison is exact,
    // because any difference in order would show in the last digits.
    CHECK(race(1) == alone);
    CHECK(race(8) == alone);
    // The first car starts at the origin; this makes sure that the runs did not agree merely
    // because nothing moved.
    CHECK(Distance(alone[0], {}) > 20);
}

// Any car, thrown onto the road in any way that a crash could throw it.
TEST_CASE_FIXTURE(DrivingWorld, "a thousand cars land and none falls through, explodes or jitters")
{
    MakeGround(2000, 2000, 100);
    // Cars are strewn at random and may overlap, so they must not push each other. The setting is
    // global and is switched back at the end.
    SetLayersCollide(8, 8, false);
    // A fixed seed, so a failure can be repeated.
    RandomSequence dice(7);
    const auto between = [&](float from, float to) { return LerpUnclamped(from, to, float(dice.NextDouble())); };
    std::vector<Car*> cars;
    for (int i = 0; i < 1000; ++i)
    {
        CarDesc desc = i % 2 ? FamilyCar() : SportsCar();
        desc.weight.mass = between(600, 4000);
        desc.weight.upPercent = between(10, 60);
        desc.frontSuspension.stiffness = between(20000, 200000);
        desc.rearSuspension.stiffness = between(20000, 200000);
        desc.frontTyre.frictionMultiplier = desc.rearTyre.frictionMultiplier = between(0.7f, 2);
        // Every fourth car may land on its roof or side; the others are tilted by 25 degrees at
        // most.
        const bool tumbles = i % 4 == 0;
        const Quaternion turned = tumbles ? Euler(between(0, 360), between(0, 360), between(0, 360)) : Euler(between(-25, 25), between(0, 360), between(-25, 25));
        Car& car = MakeCar({between(-300, 300), between(1.5f, 6), between(-300, 300)}, desc, turned);
        car.SetTrafficSimulationMode(i % 3 == 0);
        car.SetIntegrationSteps(i % 3 == 0 ? 3 : 6);
        car.SetBrake(i % 5 == 0 ? 1.0f : 0.0f);
        car.getRigidbody()->SetVelocity({between(-40, 40), between(-10, 2), between(-40, 40)});
        cars.push_back(&car);
    }
    int fallen = 0, wild = 0, restless = 0;
    for (int step = 0; step < 500; ++step)
    {
        StepCars();
        for (const Car* car : cars)
        {
            const Vector3 place = car->transform().position();
            // Written as "not above" so that a place that is not a number counts too, as any
            // comparison with it is false. The next line does the same. Both count once per car
            // and step.
            fallen += !(place.y > -0.5f);
            wild += !(car->speedMPS() < 70 && place.y < 15 && Length(car->angularVelocity()) < 40);
        }
    }
    for (Car* car : cars)
    {
        car->SetBrake(1);
        RZ_CarSetIgnition(car->GetNative(), false);
    }
    // Time to come to rest, with brakes on and engines off; after it, more than a centimetre of
    // movement in half a second counts as jitter.
    StepCars(15);
    std::vector<Vector3> places;
    for (const Car* car : cars)
        places.push_back(car->transform().position());
    StepCars(0.5f);
    for (size_t i = 0; i < cars.size(); ++i)
        restless += Distance(cars[i]->transform().position(), places[i]) > 0.01f;
    CHECK(fallen == 0);
    CHECK(wild == 0);
    CHECK(restless == 0);
    SetLayersCollide(8, 8, true);
}
