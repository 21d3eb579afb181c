// What the rest of the game does with a car besides driving it.
#include "TestCar.h"
#include <doctest/doctest.h>

namespace
{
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
    tuned.engine.torqueCurveSamples = {{200, 1000}, {500, 4000}, {300, 7000}};
    tuned.engine.turboCharged = true;
    tuned.engine.turboPressure = 0.8f;
    tuned.gearBox.gears = {3, 2, 1.5f};
    tuned.frontTyre = {.tyreType = TyreType::Drag, .width = 305, .profile = 30, .discDiam = 19, .mass = 12};
    tuned.brakes.frontPercent = 70;
    int applied = 0;
    const Subscription heard = car.OnApplyCarDescEvent.Subscribe([&applied](Car&) { ++applied; });
    car.SetCarDesc(tuned);
    CHECK(applied == 1);
    const RezoCar* native = car.GetNative();
    CHECK(car.engineMaxTorque() == doctest::Approx(500));
    CHECK(car.numGears() == 3);
    CHECK(RZ_CarGetGearType(native) == RZ_GEAR_REAR);
    CHECK(RZ_CarGetFrontTyreType(native) == RZ_TYRE_DRAG);
    CHECK(RZ_CarGetBrakeFrontBalance(native) == doctest::Approx(0.7f));
    CHECK(car.GetWheel(WheelIndex::FrontLeft).radius() == doctest::Approx(0.2413f + 0.0915f));
    CHECK(car.GetWheel(WheelIndex::FrontLeft).mass() == 12);
    CHECK(car.getRigidbody()->mass == 1450);

    car.SetEngineMaxTorque(1000, 4000);                      // nitro scales the whole curve
    CHECK(car.GetDynoGraphAtRPM(7000).torque > 550);

    car.SetCarDesc(FamilyCar());
    CHECK(car.engineMaxTorque() == doctest::Approx(120));
    CHECK(car.GetDynoGraphAtRPM(1000).torque == MakeCar({10, 0, 0}).GetDynoGraphAtRPM(1000).torque);
    CHECK(car.numGears() == 5);
    float pressure = 1, most = 1, blowOff = 0;
    car.GetEngineTurboParams(most, pressure, blowOff);
    CHECK(most == 0);
    car.SetEngineTurboPressure(1.2f);                        // it has no turbo
    CHECK(car.engineTurboPressure() == 0);
    CHECK(car.GetWheel(WheelIndex::FrontLeft).radius() == doctest::Approx(0.2032f + 0.135f));
}

TEST_CASE_FIXTURE(World, "copies of a car drive by themselves")
{
    MakeGround(100, 200, 20, {0, 0, 80});
    Car& first = MakeSleepingCar();
    Car& second = Instantiate(first);
    second.transform().SetPosition({10, 0, 0});
    first.object().SetActive(true);
    second.object().SetActive(true);
    second.SetAccelerate(1);
    StepCars(4);
    Simulator::instance()->Update();
    CHECK(std::abs(first.transform().position().z) < 0.1f);
    CHECK(second.transform().position().z > 10);
    CHECK(second.GetWheelObject(0)->parent() == &second.object());
    CHECK(second.GetWheelObject(0)->transform().position().y == doctest::Approx(0.338f).epsilon(0.05));

    DestroyNow(first.object());
    const float before = second.transform().position().z;
    StepCars(1);
    CHECK(second.transform().position().z > before + 5);

    second.SetCarActive(false);                              // nobody moves it any more, not even gravity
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
    car.SetInterpolation(true);
    StepCars(1);
    car.SetAccelerate(1);
    StepCars(0.5f);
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
    CHECK(car.rpm() == 5000);
}

TEST_CASE_FIXTURE(World, "a body that follows the dynamics goes where a pushed one goes")
{
    MakeGround(60, 300, 30, {0, 0, 130});
    Car& pushed = MakeCar({-5, 0, 0});
    Car& moved = MakeCar({5, 0, 0});
    moved.SetPositionIntegration(true);
    for (Car* car : {&pushed, &moved})
        car->SetAccelerate(1);
    StepCars(5);
    CHECK(pushed.transform().position().z > 15);
    CHECK(Distance(moved.transform().position(), pushed.transform().position() + Vector3{10, 0, 0}) < 0.5f);
}

TEST_CASE("a car without a simulator answers nothing and harms nobody")
{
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
    Simulator::isQuitting = false;
}

TEST_CASE_FIXTURE(World, "a curve and a suspension are changed value by value")
{
    Car& car = MakeCar();
    car.SetBoost({.torque = 2});
    car.SetEngineTorqueCurveNumSamples(2);
    car.SetEngineTorqueCurveSample(0, 5000, 300);
    car.SetEngineTorqueCurveSample(1, 1000, 100);
    car.SetEngineTorqueCurveFinalize();
    CHECK(car.GetDynoGraphAtRPM(3000).torque == doctest::Approx(2 * 200));
    car.SetBoost({});
    CHECK(car.engineMaxTorque() == 300);

    car.SetRearStabSpringCoef(25000);
    car.SetRearSuspensionType(SuspensionType::Dependent);
    car.SetFrontLongStabCoef(30);
    car.SetFrontLatStabCoef(40);
    float longitudinal = 0, lateral = 0;
    RZ_CarGetFrontSuspStabPar(car.GetNative(), longitudinal, lateral);
    CHECK(std::pair(longitudinal, lateral) == std::pair(30.0f, 40.0f));
    CHECK(RZ_CarGetRearStabSpringCoef(car.GetNative()) == 25000);
    CHECK(RZ_CarGetRearSuspensionType(car.GetNative()) == RZ_SUSP_DEPENDENT);
}

TEST_CASE_FIXTURE(World, "a simulator that is stepped by hand waits for it")
{
    const Car& car = MakeCar({0, 10, 0});
    Simulator::SetSelfFixedUpdate(false);
    StepCars(0.2f);
    CHECK(car.speedMPS() == 0);
    Simulator::UpdateSimulator();
    CHECK(car.speedMPS() == doctest::Approx(9.81f * Time::FixedStep).epsilon(0.001));
    Simulator::instance()->useJobs = false;
    Simulator::UpdateSimulator();
    CHECK(car.speedMPS() == doctest::Approx(2 * 9.81f * Time::FixedStep).epsilon(0.001));
    Simulator::instance()->useJobs = true;
    Simulator::SetSelfFixedUpdate(true);
}

TEST_CASE_FIXTURE(World, "a trailer follows on its hitch, within its angle, until one of the two is gone")
{
    MakeGround(400, 400, 8);
    CarDesc unpowered = FamilyCar();
    unpowered.transmission.gearType = GearType::GEAR_0WD;
    Car& car = MakeCar({}, SportsCar());
    Car& trailer = MakeCar({0, 0, -6}, unpowered);
    trailer.SetFrontTyreFrictionMultiplier(0.01f);           // its front wheels swivel, as it were
    const Vector3 onCar = {0, 0.45f, -2.5f}, onTrailer = {0, 0.45f, 3.5f};
    const float limit = 10 * DegToRad;
    car.SetTrailer(&trailer, onCar, onTrailer, 1e6f, 3e4f, limit, 0.3f, 0.3f);
    trailer.SetTrailer(&car, {}, {}, 1e6f, 3e4f, 1, 1, 1);   // a ring is refused

    float gap = 0, swing = 0;
    car.SetAccelerate(0.5f);
    for (float time = 0; time < 9; time += Time::FixedStep)
    {
        car.SetSteer(time > 4 ? 1.0f : 0.0f, true, Time::FixedStep);
        StepCars();
        gap = std::max(gap, Distance(TransformPoint(car.transform().ToWorld(), onCar),
                                     TransformPoint(trailer.transform().ToWorld(), onTrailer)));
        swing = std::max(swing, std::abs(SignedAngle(car.transform().forward(), trailer.transform().forward(), Up)) * DegToRad);
    }
    CHECK(trailer.speedMPS() > 5);
    CHECK(gap < 0.06f);
    CHECK(swing == doctest::Approx(limit).scale(0).epsilon(0.15));

    Car* left = &trailer;
    SUBCASE("the trailer") { left = &car; }
    SUBCASE("the car") {}
    DestroyNow((left == &car ? trailer : car).object());
    FreeDestroyed();
    left->SetAccelerate(0);
    left->SetBrake(1);
    StepCars(8);
    CHECK(left->speedMPS() < 0.1f);
}
