/*
 * Changes single values of a living car through a workbench and checks that they reach the
 * simulation, reading them back from the workbench, the car or the native car. The other tests
 * drive: two ways of moving the body side by side, a simulator stepped by hand, and a trailer on
 * its hitch. Each test clears its scenes at the end, but the simulator's own switches outlast the
 * car, so the test that turns them puts them back.
 */
#include "vehicle/TestCar.h"
#include "vehicle/spare/CarWorkbench.h"
#include <doctest/doctest.h>

namespace
{
struct Workshop
{
    ~Workshop()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }
};
}

TEST_CASE_FIXTURE(Workshop, "a car is changed value by value, and its boost lasts")
{
    CarDesc curved = FamilyCar();
    // Pairs of torque and rpm, given out of order. 3000 rpm is halfway between the two samples, so
    // the torque there is 200.
    curved.engine.torqueCurveSamples = {{300, 5000}, {100, 1000}};
    Car& car = MakeCar({}, curved);
    CarWorkbench bench(car);
    car.SetBoost({.torque = 2, .revLimiter = 1.1f});
    CHECK(bench.GetDynoGraphAtRPM(3000).torque == doctest::Approx(2 * 200));
    bench.SetEngineRevLimiter(7000);
    // The boost lies on top of what is set: 7000 * 1.1. The workbench goes on showing the value
    // without it.
    CHECK(car.engineRevLimiter() == doctest::Approx(7700));
    CHECK(bench.engineRevLimiter() == 7000);
    car.SetBoost({});
    CHECK(car.engineMaxTorque() == 300);
    car.SetEngineMaxTorque(600, 5000);
    // No boost any more: the peak went from 300 to 600 and took the whole curve with it, so 200 is
    // doubled again.
    CHECK(bench.GetDynoGraphAtRPM(3000).torque == doctest::Approx(2 * 200));

    bench.SetRearStabSpringCoef(25000);
    bench.SetRearSuspensionType(SuspensionType::Dependent);
    bench.SetFrontLongStabCoef(30);
    bench.SetFrontLatStabCoef(40);
    bench.SetGearRatio(2, 2.5f);
    bench.SetGearRatio(6, 0.5f);                             // it has five
    bench.SetEngineTurboPressure(1.2f);                      // and no turbo
    float longitudinal = 0, lateral = 0;
    RZ_CarGetFrontSuspStabPar(car.GetNative(), longitudinal, lateral);
    CHECK(std::pair(longitudinal, lateral) == std::pair(30.0f, 40.0f));
    CHECK(RZ_CarGetRearStabSpringCoef(car.GetNative()) == 25000);
    CHECK(RZ_CarGetRearSuspensionType(car.GetNative()) == RZ_SUSP_DEPENDENT);
    CHECK(bench.GetGearRatio(2) == 2.5f);
    // The ratio for a sixth gear must not add one.
    CHECK(car.numGears() == 5);
    CHECK(bench.engineTurboPressure() == 0);
}

TEST_CASE_FIXTURE(Workshop, "a body that follows the dynamics goes where a pushed one goes")
{
    MakeGround(60, 300, 30, {0, 0, 130});
    Car& pushed = MakeCar({-5, 0, 0});
    Car& moved = MakeCar({5, 0, 0});
    CarWorkbench(moved).SetPositionIntegration(true);
    for (Car* car : {&pushed, &moved})
        car->SetAccelerate(1);
    StepCars(5);
    // Two cars that stand still would agree as well, so they have to have driven off first.
    CHECK(pushed.transform().position().z > 15);
    CHECK(Distance(moved.transform().position(), pushed.transform().position() + Vector3{10, 0, 0}) < 0.5f);
}

TEST_CASE_FIXTURE(Workshop, "a simulator that is stepped by hand waits for it")
{
    const Car& car = MakeCar({0, 10, 0});
    Simulator::SetSelfFixedUpdate(false);
    StepCars(0.2f);
    // StepCars still calls the simulator, but it must not act. The car hangs in the air, as its
    // gravity comes from there too.
    CHECK(car.speedMPS() == 0);
    Simulator::UpdateSimulator();
    CHECK(car.speedMPS() == doctest::Approx(9.81f * Time::FixedStep).epsilon(0.001));
    Simulator::instance()->useJobs = false;
    // Without jobs a step has to give the same result: one more step's worth of fall.
    Simulator::UpdateSimulator();
    CHECK(car.speedMPS() == doctest::Approx(2 * 9.81f * Time::FixedStep).epsilon(0.001));
    Simulator::instance()->useJobs = true;
    Simulator::SetSelfFixedUpdate(true);
}

TEST_CASE_FIXTURE(Workshop, "a trailer follows on its hitch, within its angle, until one of the two is gone")
{
    MakeGround(400, 400, 8);
    CarDesc unpowered = FamilyCar();
    unpowered.transmission.gearType = GearType::GEAR_0WD;
    Car& car = MakeCar({}, SportsCar());
    // The hitch points meet from the start: -6 + 3.5 is the car's -2.5.
    Car& trailer = MakeCar({0, 0, -6}, unpowered);
    CarWorkbench(trailer).SetFrontTyreFrictionMultiplier(0.01f);       // its front wheels swivel, as it were
    const Vector3 onCar = {0, 0.45f, -2.5f}, onTrailer = {0, 0.45f, 3.5f};
    const float limit = 10 * DegToRad;
    CarWorkbench(car).SetTrailer(&trailer, onCar, onTrailer, 1e6f, 3e4f, limit, 0.3f, 0.3f);
    // The car already pulls this trailer. Had the call been taken, its limit of 1 radian would
    // stand against the 10 degrees checked below.
    CarWorkbench(trailer).SetTrailer(&car, {}, {}, 1e6f, 3e4f, 1, 1, 1);       // a ring is refused

    float gap = 0, swing = 0;
    car.SetAccelerate(0.5f);
    for (float time = 0; time < 9; time += Time::FixedStep)
    {
        // Four seconds straight to gain speed, then full lock, to swing the trailer against its
        // limit.
        car.SetSteer(time > 4 ? 1.0f : 0.0f, true, Time::FixedStep);
        StepCars();
        gap = std::max(gap, Distance(TransformPoint(car.transform().ToWorld(), onCar),
                                     TransformPoint(trailer.transform().ToWorld(), onTrailer)));
        swing = std::max(swing, Angle(car.transform().forward(), trailer.transform().forward()) * DegToRad);
    }
    CHECK(trailer.speedMPS() > 5);
    CHECK(gap < 0.06f);
    // With scale(0) the tolerance is 15 percent of the limit itself, about 0.026 radians. The
    // usual added 1 would make it 0.18 and let a swing of nothing pass.
    CHECK(swing == doctest::Approx(limit).scale(0).epsilon(0.15));

    Car* left = &trailer;
    // doctest runs the whole test again for each subcase. Its name tells who is destroyed, and the
    // pointer who is left.
    SUBCASE("the trailer") { left = &car; }
    SUBCASE("the car") {}
    DestroyNow((left == &car ? trailer : car).object());
    FreeDestroyed();
    left->SetAccelerate(0);
    left->SetBrake(1);
    // The one that is left has to be simulated on without its partner and brake to a stop.
    StepCars(8);
    CHECK(left->speedMPS() < 0.1f);
}
