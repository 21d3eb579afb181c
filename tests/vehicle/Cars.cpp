// What the rest of the game does with a car besides driving it.
#include "TestCar.h"
#include "vehicle/spare/CarWorkbench.h"
#include <doctest/doctest.h>

namespace
{
// Cleans up after each test, also when a REQUIRE ends it early, so that no car or ground is left
// for the next one.
struct World
{
    ~World()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }
};
}

TEST_CASE_FIXTURE(World, "a description takes effect as a whole and leaves nothing of the one before")
{
    MakeGround(30, 30, 3);
    Car& car = MakeCar();
    CarDesc tuned = SportsCar();
    // Each sample is torque first, then engine speed: the peak is 500 at 4000 rpm.
    tuned.engine.torqueCurveSamples = {{200, 1000}, {500, 4000}, {300, 7000}};
    tuned.engine.turboCharged = true;
    tuned.engine.turboPressure = 0.8f;
    tuned.gearBox.gears = {3, 2, 1.5f};
    tuned.frontTyre = {.tyreType = TyreType::Drag, .width = 305, .profile = 30, .discDiam = 19, .mass = 12};
    tuned.brakes.frontPercent = 70;
    int applied = 0;
    const Subscription heard = car.OnApplyCarDescEvent.Subscribe([&applied](Car&) { ++applied; });
    car.SetCarDesc(tuned);
    // One event for the whole description, not one for each part that changed.
    CHECK(applied == 1);
    const RezoCar* native = car.GetNative();
    CHECK(car.engineMaxTorque() == doctest::Approx(500));
    CHECK(car.numGears() == 3);
    CHECK(RZ_CarGetGearType(native) == RZ_GEAR_REAR);
    CHECK(RZ_CarGetFrontTyreType(native) == RZ_TYRE_DRAG);
    CHECK(RZ_CarGetBrakeFrontBalance(native) == doctest::Approx(0.7f));
    // Half of a 19 inch disc is 0.2413 metres, and the tyre's side adds 30 % of its 305 mm width,
    // 0.0915.
    CHECK(car.GetWheel(WheelIndex::FrontLeft).radius() == doctest::Approx(0.2413f + 0.0915f));
    CHECK(car.GetWheel(WheelIndex::FrontLeft).mass() == 12);
    CHECK(car.getRigidbody()->mass == 1450);

    const CarWorkbench bench(car);
    car.SetBoost({.torque = 2});                             // nitro scales the whole curve
    // The curve has 300 at 7000 rpm, which the boost doubles to 600.
    CHECK(bench.GetDynoGraphAtRPM(7000).torque > 550);
    car.SetBoost({});
    CHECK(car.engineMaxTorque() == doctest::Approx(500));

    car.SetCarDesc(FamilyCar());
    CHECK(car.engineMaxTorque() == doctest::Approx(120));
    // Compared with a new car of the same description, so anything left of the tuned curve would
    // show.
    CHECK(bench.GetDynoGraphAtRPM(1000).torque == CarWorkbench(MakeCar({10, 0, 0})).GetDynoGraphAtRPM(1000).torque);
    CHECK(car.numGears() == 5);
    // Start at values other than the expected one, so that a 0 in most must come from the call.
    float pressure = 1, most = 1, blowOff = 0;
    car.GetEngineTurboParams(most, pressure, blowOff);
    CHECK(most == 0);
    CHECK(car.GetWheel(WheelIndex::FrontLeft).radius() == doctest::Approx(0.2032f + 0.135f));
}

TEST_CASE_FIXTURE(World, "copies of a car drive by themselves")
{
    MakeGround(100, 200, 20, {0, 0, 80});
    Car& first = MakeSleepingCar();
    // Copied while asleep and moved aside before either wakes, so the two cars never stand inside
    // each other.
    Car& second = Instantiate(first);
    second.transform().SetPosition({10, 0, 0});
    first.object().SetActive(true);
    second.object().SetActive(true);
    second.SetAccelerate(1);
    StepCars(4);
    Simulator::instance()->Update();
    CHECK(std::abs(first.transform().position().z) < 0.1f);
    CHECK(second.transform().position().z > 10);
    // The copy needs wheels of its own; if it kept pointing at those of the first car, they would
    // vanish with it below.
    CHECK(second.GetWheelObject(0)->parent() == &second.object());
    CHECK(second.GetWheelObject(0)->transform().position().y == doctest::Approx(0.338f).epsilon(0.05));

    // The second car must drive on, so it may not depend on anything that the first one owned.
    DestroyNow(first.object());
    const float before = second.transform().position().z;
    StepCars(1);
    CHECK(second.transform().position().z > before + 5);

    second.SetCarActive(false);                              // nobody moves it any more, not even gravity
    // Takes away the speed it still has, so that any movement after this would come from a force.
    second.getRigidbody()->SetVelocity({});
    const Vector3 place = second.transform().position();
    StepCars(1);
    CHECK(Distance(second.transform().position(), place) < 0.01f);
}

TEST_CASE_FIXTURE(World, "the dials move between two steps, and a new engine speed shows at once")
{
    MakeGround(30, 200, 20, {0, 0, 80});
    Car& car = MakeSleepingCar();
    car.SetInterpolation(true);
    CHECK(!car.interpolation());                             // its body jumps from step to step, so the dials do
    car.object().Get<RigidBody>()->interpolate = true;
    car.object().SetActive(true);
    // Asked for again, now that the body interpolates too; the first request was refused.
    car.SetInterpolation(true);
    StepCars(1);
    car.SetAccelerate(1);
    StepCars(0.5f);
    // 1 shows the newest step and smaller values blend back towards the one before. Both readings
    // use 1, so they are the speeds of two neighbouring steps.
    car.Interpolate(1);
    const float before = car.speedMPS();
    StepCars();
    car.Interpolate(1);
    const float after = car.speedMPS();
    REQUIRE(after > before);
    car.Interpolate(0.25f);
    CHECK(car.speedMPS() == doctest::Approx(before + (after - before) / 4));
    car.SetRpm(5000);
    CHECK(car.rpm() == 5000);
    car.Interpolate(0.5f);
    // Halfway between two steps there must be no trace of the old engine speed, so SetRpm has to
    // replace both values.
    CHECK(car.rpm() == 5000);
}

TEST_CASE("a car without a simulator answers nothing and harms nobody")
{
    // Set before the car is made, so that it gets no native counterpart. Every call below has to
    // cope with that.
    Simulator::isQuitting = true;
    Car& car = MakeCar();
    CHECK(!car.isCreated());
    car.SetAccelerate(1);
    car.SetSteer(1, true, 0.02f);
    car.SetCarDesc(SportsCar());
    car.SetWheel(0, nullptr);
    car.UpdateWheels();
    CHECK(car.speedKMH() == 0);
    CHECK(car.CalcTopSpeed() == 0);
    UnloadAllScenes();
    FreeDestroyed();
    // The flag is global: left on, it would keep cars in later tests from being created.
    Simulator::isQuitting = false;
}
