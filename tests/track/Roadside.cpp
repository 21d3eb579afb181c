#include "track/scenery/Roadside.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "track/scenery/Environment.h"
#include <doctest/doctest.h>

TEST_CASE("what turns to an angle stops right there and tells it once")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    ttRotate& gate = NewObject("gate").Add<ttRotate>();
    gate.speed = 100;
    gate.totalAngle = 90;
    int ended = 0;
    gate.OnEnd = [&ended](ttRotate&) { ++ended; };
    for (int i = 0; i < 20; ++i)
    {
        clocks.Advance(0.02);
        RunFrame();
    }
    CHECK(ended == 1);
    CHECK(Distance(gate.transform().up(), -Right) < 0.001f);
    UnloadAllScenes();
    Time::UseClocks(nullptr);
}

TEST_CASE("what swings goes as far as it may to both sides, and no further")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    Swinging& sign = NewObject("sign").Add<Swinging>();
    sign.speed = 50;
    sign.reach = 20;
    float left = 0, right = 0;
    for (int i = 0; i < 120; ++i)
    {
        clocks.Advance(0.02);
        RunFrame();
        const float lean = std::asin(sign.transform().up().x) * RadToDeg;
        left = std::min(left, lean);
        right = std::max(right, lean);
    }
    CHECK(left == doctest::Approx(-20).epsilon(0.05));
    CHECK(right == doctest::Approx(20).epsilon(0.05));
    UnloadAllScenes();
    Time::UseClocks(nullptr);
}

TEST_CASE("the sun of shadows never stands lower than 33 degrees")
{
    Environment& environment = NewObject("environment").Add<Environment>();
    CHECK(Environment::instance() == &environment);
    for (const float height : {20.0f, 50.0f})
    {
        environment.sun = {height, 70, 0};
        CHECK(environment.SunDirection().y == doctest::Approx(-std::sin(height * DegToRad)));
        CHECK(environment.LimitedSunDirection().y == doctest::Approx(-std::sin(std::max(height, 33.0f) * DegToRad)));
    }
    UnloadAllScenes();
}
