/*
 * Spins one front wheel of a car that is held in place, and checks that smoke appears at that
 * wheel and not at a rear one that has a burnout too.
 */
#include "carmodel/SkidPad.h"
#include "carmodel/spare/WheelBurnout.h"
#include <doctest/doctest.h>

TEST_CASE_FIXTURE(SkidPad, "a burnout wraps the tyre that spins on the spot in smoke, and no other")
{
    Pave("asphalt");
    Car& car = PutOnRoad(0);
    REZOWheelsBurnoutData data;
    data.particles = LoadResource<SceneObject>("Prefabs/Cars/Effects/WheelSmoke");
    const auto fit = [&](int wheel) -> WheelBurnout&
    {
        WheelBurnout& burnout = NewObject("burnout", &car.object()).Add<WheelBurnout>();
        burnout.Init(data, *car.GetWheelObject(wheel)->Get<WheelAccessor>());
        return burnout;
    };
    const WheelBurnout &driven = fit(WheelIndex::FrontLeft), &idle = fit(WheelIndex::RearLeft);
    // Height stays free, so the car can still rest on its wheels while it cannot drive off.
    car.getRigidbody()->freezePosition = {true, false, true};
    car.SetUseTC(false);
    car.SetAccelerate(1);
    // The low grip is set again before each of the 100 frames, so the wheel keeps spinning.
    for (int frame = 0; frame < 100; ++frame, Frames(1))
        car.GetWheel(WheelIndex::FrontLeft).SetFrictionMultiplier(0.1f);
    const std::vector<Particle> smoke = ParticlesOf(driven, "tyre smoke");
    // Must hold before the last particle is read, as an empty list has none.
    REQUIRE(smoke.size() > 10);
    CHECK(Distance(smoke.back().position, car.GetWheelObject(WheelIndex::FrontLeft)->transform().position()) < 0.4f);
    CHECK(ParticlesOf(idle, "tyre smoke").empty());
}
