// Wheels as objects: where they stand, and the scripts below them.
#include "TestCar.h"
#include "engine/Loop.h"
#include "vehicle/Skidmarks.h"
#include "vehicle/WheelMorphing.h"
#include <doctest/doctest.h>

namespace
{
// Clears the scenes after each test, so that FindComponent cannot meet a trail left by another
// one.
struct WheelsWorld
{
    ~WheelsWorld()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }
};
}

TEST_CASE_FIXTURE(WheelsWorld, "wheels stand on the road, steer and turn with the car, and calipers stay upright")
{
    MakeGround(100, 400, 20, {0, 0, 150});
    Car& car = MakeSleepingCar();
    for (int i = 0; i < 4; ++i)
    {
        // Added while the car sleeps, so that the scripts start together with it.
        car.GetWheelObject(i)->Add<WheelAccessor>();
        NewObject("caliper", car.GetWheelObject(i)).Add<REZOBrakeCaliper>();
    }
    car.object().SetActive(true);
    SetRolling(car, 5);
    for (int i = 0; i < 50; ++i)
    {
        car.SetSteer(0.5f, false, Time::FixedStep);
        StepCars();
    }
    // StepCars moves the simulated wheels; this carries their poses over to the objects that are
    // checked below.
    car.UpdateWheels();
    for (int i = 0; i < 4; ++i)
    {
        INFO(i);
        const Transform& wheel = car.GetWheelObject(i)->transform();
        CHECK(wheel.position().y == doctest::Approx(car.GetWheel(i).radius()).epsilon(0.05));
        // Seen from the car, and with the left wheels' half turn undone, so that all four can be
        // compared with the car's right.
        const Vector3 axle = car.transform().DirectionFromWorld(wheel.right()) * (WheelIndex::IsLeft(i) ? -1.0f : 1.0f);
        // Approx adds 1 to the compared size: the front wheels may be about 1.6 degrees off, the
        // rear ones about 0.1.
        CHECK(Angle(axle, Right) == doctest::Approx(WheelIndex::IsFront(i) ? 15 : 0).epsilon(0.1));
        // Angle has no sign, so this tells the side: on a turn to the left the right end of the
        // axle goes forward.
        CHECK(axle.z >= -0.01f);                                           // to the left
        CHECK(car.GetWheel(i).w() == doctest::Approx(car.GetWheel(i).w0()).epsilon(0.02));
        const SceneObject& caliper = *car.GetWheelObject(i)->children()[0];
        CHECK(Angle(caliper.transform().up(), Up) < 3);                    // degrees
    }
    const Quaternion before = car.GetWheelObject(2)->transform().localRotation();
    StepCars(0.04f);
    car.UpdateWheels();
    // Where the wheel's up has gone, seen from its earlier pose; its angle in the y-z plane is how
    // far the wheel has turned. At 5 m/s that is 0.2 m of tread, well short of the half turn at
    // which atan2 wraps. The sign is dropped because left wheels are mounted the other way round.
    const Vector3 rolled = Inverse(before) * (car.GetWheelObject(2)->transform().localRotation() * Up);
    CHECK(std::abs(std::atan2(rolled.z, rolled.y)) == doctest::Approx(0.04f * car.GetWheel(2).w()).epsilon(0.05));
}

TEST_CASE_FIXTURE(WheelsWorld, "a car takes wheels off and puts others on")
{
    MakeGround(50, 50, 5);
    Car& car = MakeCar();
    SceneObject& old = *car.GetWheelObject(WheelIndex::RearLeft);
    SceneObject& other = NewObject("other", &car.object());
    const WheelAccessor& first = old.Add<WheelAccessor>();
    const WheelAccessor& second = other.Add<WheelAccessor>();
    other.transform().SetLocalPosition({-0.8f, 0.43f, -1.6f});
    // The accessor came after the car had started, so the same wheel is set once more to tie the
    // two together.
    car.SetWheel(WheelIndex::RearLeft, &old);
    CHECK(first.wheel().GetNative() == car.GetWheel(WheelIndex::RearLeft).GetNative());
    // Read before the swap. The other wheel sits 0.3 m further back, at -1.6 instead of -1.3, and
    // has to draw the centre of mass backwards.
    const float center = car.getRigidbody()->CenterOfMass().z;

    car.SetWheel(WheelIndex::RearLeft, &other);
    // The wheel taken off has to let go of its index and its native wheel, or two accessors would
    // speak for one corner.
    CHECK(first.wheelIndex == WheelIndex::None);
    CHECK(!first.wheel().isValid());
    CHECK(second.wheelIndex == WheelIndex::RearLeft);
    CHECK(car.getRigidbody()->CenterOfMass().z < center);

    car.SetWheel(WheelIndex::RearLeft, nullptr);
    CHECK(!car.GetWheel(WheelIndex::RearLeft).enabled());
    StepCars(3);                                                           // it leans on its corner
    // It may sink on the empty corner but must not fall through the ground, and it has to come to
    // rest.
    CHECK(car.transform().position().y > -0.5f);
    CHECK(car.speedMPS() < 0.5f);
}

TEST_CASE_FIXTURE(WheelsWorld, "sliding wheels leave marks")
{
    MakeGround(50, 400, 20, {0, 0, 150});
    Car& car = MakeSleepingCar();
    car.GetWheelObject(WheelIndex::RearLeft)->Add<WheelAccessor>();
    car.GetWheelObject(WheelIndex::RearLeft)->Add<REZOWheelSkidmark>();
    car.object().SetActive(true);
    // Nobody here adds a trail: it has to come with the skidmark script once the car wakes.
    SkidmarkTrail* trail = FindComponent<SkidmarkTrail>();
    REQUIRE(trail);
    SetRolling(car, 20);
    const auto drive = [&](float seconds)
    {
        for (float time = 0; time < seconds; time += Time::FixedStep)
        {
            StepCars();
            car.UpdateWheels();
        }
    };
    drive(1);
    // Wheels that roll without sliding leave nothing, so the marks found later come from the
    // handbrake.
    CHECK(trail->mesh().positions.empty());
    const float from = car.transform().position().z;
    car.SetHandbrake(1);
    drive(1);
    REQUIRE(!trail->mesh().positions.empty());
    const Bounds& marks = trail->mesh().bounds();
    // The rear wheel runs 1.3 m behind the car's origin, so its marks may begin a little before
    // this point, but not 3 m.
    CHECK(marks.Min().z > from - 3);
    // Extents are half sizes: more than 10 m of marks.
    CHECK(marks.extents.z > 5);
    CHECK(marks.center.y == doctest::Approx(0.01f).epsilon(0.01));
    car.object().SetActive(false);
    // The trail goes with the car that is switched off, but is not gone until this call. The
    // pointer and the bounds taken above are dead from here on.
    FreeDestroyed();
    CHECK(!FindComponent<SkidmarkTrail>());
}

TEST_CASE_FIXTURE(WheelsWorld, "tyres grip better once sliding has warmed them, and cool down again")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    // The same order as in StepCars, but run by whole frames, so that the warmup script gets its
    // updates too.
    SetLoop({FixedUpdatesOf<Simulator>("cars"), {"bodies", StepPhysics}}, {{"steps", RunFixedSteps}, OtherUpdates()});
    const auto run = [&clocks](float seconds)
    {
        for (float time = 0; time < seconds; time += Time::FixedStep)
        {
            // The clock moves one fixed step for each frame, so the result does not hang on the
            // speed of the machine.
            clocks.Advance(Time::FixedStep);
            RunFrame();
        }
    };
    MakeGround(50, 800, 40, {0, 0, 350});
    Car& car = MakeSleepingCar();
    car.GetWheelObject(WheelIndex::RearLeft)->Add<WheelAccessor>();
    REZOWheelWarmup& warmup = car.GetWheelObject(WheelIndex::RearLeft)->Add<REZOWheelWarmup>();
    warmup.warmupSpeed = 0.5f;
    // Asked for 2, it stops at the highest friction, so that the range cannot turn over.
    warmup.SetMinFriction(2);                                              // not above the highest
    CHECK(warmup.minFriction() == warmup.maxFriction());
    warmup.SetMinFriction(0.9f);
    car.object().SetActive(true);
    // A handle: copied once, it still shows the friction of later steps.
    const Wheel tyre = car.GetWheel(WheelIndex::RearLeft);
    // Steps the cars without frames, so the tyre has not been warmed when the handbrake is pulled.
    SetRolling(car, 30);
    car.SetHandbrake(1);
    run(1);
    CHECK(tyre.frictionMultiplier() == doctest::Approx(warmup.maxFriction()));
    run(3);                                                                // it stands by now
    const float warm = tyre.frictionMultiplier();
    run(2);
    CHECK(tyre.frictionMultiplier() < warm);
    run(20);
    CHECK(tyre.frictionMultiplier() == doctest::Approx(warmup.minFriction()));
    // Loop and clock are global, and the fake clocks end with this test: nothing may point to them
    // afterwards.
    SetLoop({}, {});
    Time::UseClocks(nullptr);
}

TEST_CASE("a wheel mesh takes the shape of the car's tyre")
{
    // Radius, width and rim radius, in metres.
    const TyreShape made{0.25f, 0.2f, 0.2f};
    // Width scales x: half of 0.2 becomes half of 0.3, so 0.1 goes to 0.15. Between rim and tread
    // a point keeps its share of the way: 0.225 is halfway from 0.2 to 0.25, and halfway from a
    // rim of 0.225 to 0.25 is 0.2375.
    const struct { const char* name; TyreShape wanted; Vector3 from, to; } cases[] = {
        {"the same tyre", made, {0.1f, 0.25f, 0}, {0.1f, 0.25f, 0}},
        {"wider", {0.25f, 0.3f, 0.2f}, {0.1f, 0, 0.25f}, {0.15f, 0, 0.25f}},
        {"larger rim, its edge", {0.25f, 0.2f, 0.225f}, {0, 0.2f, 0}, {0, 0.225f, 0}},
        {"larger rim, the tread", {0.25f, 0.2f, 0.225f}, {0, 0, -0.25f}, {0, 0, -0.25f}},
        {"larger rim, the sidewall", {0.25f, 0.2f, 0.225f}, {0, 0.225f, 0}, {0, 0.2375f, 0}},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        CHECK(Distance(MorphVertex(c.from, made, c.wanted), c.to) < 1e-5f);
    }
    // 1 cm pressed in: the tread below lies on the ground, the one above and the rim stay.
    const WheelDeform pressed{{0, -0.24f, 0}, {}, {}, Up, 0.24f};
    CHECK(DeformVertex({0, -0.25f, 0}, made, pressed).y == doctest::Approx(-0.24f));
    // The sidewall has to go somewhere when it is pressed, so it bulges outwards.
    CHECK(DeformVertex({0.1f, -0.24f, 0}, made, pressed).x > 0.1f);
    CHECK(DeformVertex({0, 0.25f, 0}, made, pressed) == Vector3{0, 0.25f, 0});
    CHECK(DeformVertex({0, -0.2f, 0}, made, pressed) == Vector3{0, -0.2f, 0});
}
