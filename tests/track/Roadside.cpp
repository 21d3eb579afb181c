/*
 * Moves the things beside the road through time and looks at how they end up. The cases with
 * movement put FakeClocks in place of the real ones and advance them by 0.02 s before each
 * RunFrame, so the outcome does not hang on the speed of the machine. The clocks are local to the
 * case, so they are taken out of Time again before it ends. The last case needs no time and
 * compares the sun's two directions.
 */
#include "track/scenery/Roadside.h"
#include "TestRoad.h"
#include "core/Layers.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Voices.h"
#include "track/scenery/Environment.h"
#include "track/scenery/GivesWay.h"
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
    // A quarter turn brings up round to -Right. The tolerance of 0.001 is about 0.06 degrees, so a
    // last step that went too far would be noticed.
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
        // For a thing leaning by 20 degrees up.x is sin 20° = 0.34, and its sign tells the side.
        const float lean = std::asin(sign.transform().up().x) * RadToDeg;
        left = std::min(left, lean);
        right = std::max(right, lean);
    }
    CHECK(left == doctest::Approx(-20).epsilon(0.05));
    // Approx scales its tolerance by 1 + 20, so 0.05 allows about one degree.
    CHECK(right == doctest::Approx(20).epsilon(0.05));
    UnloadAllScenes();
    Time::UseClocks(nullptr);
}

TEST_CASE("a car off the road lays a post flat and puts a cow to flight, and both are back once they were out of sight")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    TrackItem& piece = TestRoad::MakePiece(100);
    SceneObject& land = NewObject("land", &piece.object());
    land.SetLayer(LayerRoad);
    land.Add<BoxCollider>().size = {200, 0.1f, 200};
    const auto stand = [&](float across, bool runs) -> GivesWay&
    {
        GivesWay& thing = NewObject("thing", &piece.object()).Add<GivesWay>();
        thing.runs = runs;
        thing.transform().SetLocalPosition({across, 0.05f, 14});
        return thing;
    };
    // After 0.7 s the car passes them at z = 14, with x = 20 + 2 * 0.7 = 21.4. The post is 0.4 m
    // from there and the further one 2.6 m, which is enough to be left standing.
    const GivesWay &post = stand(21, false), &cow = stand(20.5f, true), &further = stand(24, false);
    GivesWay &sign = stand(23, false), &fence = stand(20.8f, false);
    // The sign's legs are at 23 - 2.5 = 20.5 and 25.5, so its middle is missed but one leg is not.
    // The fence runs along the road from z = 10 to 18.
    sign.foot.extents = {2.5f, 0, 0.1f};
    fence.foot.extents = {0.1f, 0, 4};
    CarState car{.position = {20, 0.5f, 0}, .velocity = {2, 0, 20}};
    size_t thuds = 0;
    for (int i = 0; i < 100; ++i)
    {
        clocks.Advance(0.02);
        car.position += car.velocity * 0.02f;
        // The car has moved already and the cow has not, so this looks at them at their closest
        // within the step.
        const Vector3 toCow = cow.transform().position() - car.position;
        CHECK((std::abs(toCow.x) > 1 || std::abs(toCow.z) > 2.2f));
        GivesWay::Touch(piece, car, {});
        RunFrame();
        thuds = std::max(thuds, AllVoices().size());
    }
    CHECK(thuds == 3);                                         // of the three that fall
    CHECK(post.transform().up().z > 0.95f);                    // the way that the car drove
    CHECK(sign.transform().up().z > 0.95f);                    // one of its legs was in the way
    CHECK(fence.transform().up().x > 0.9f);                    // over its long side
    CHECK(further.transform().up().y > 0.99f);

    // Switching the piece off and on stands for its going out of sight and coming back.
    piece.object().SetActive(false);
    piece.object().SetActive(true);
    CHECK(post.transform().up().y > 0.99f);
    CHECK(cow.transform().position().x == doctest::Approx(20.5f));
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
        // At 20 degrees the limit applies and gives -sin 33° = -0.54; at 50 both directions are
        // the same.
        CHECK(environment.LimitedSunDirection().y == doctest::Approx(-std::sin(std::max(height, 33.0f) * DegToRad)));
    }
    UnloadAllScenes();
}
