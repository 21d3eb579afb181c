/*
 * Checks curves by values worked out by hand, then plays a camera track beside a car on fake
 * clocks. Film sets up a camera, a car and a player; a test loads a track, calls Play and lets
 * frames pass. Key positions are relative to the car, which faces along the world's x, so a key's
 * z turns up as x in the checks.
 */
#include "engine/AnimationCurve.h"
#include "engine/Loop.h"
#include "engine/PlainJson.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/cameratracks/CameraTrack.h"
#include "engine/render/Camera.h"
#include <doctest/doctest.h>

TEST_CASE("curves are smooth between keys, wrap at their ends and keep their stored form")
{
    AnimationCurve curve;
    REQUIRE(FromPlainJson(R"({"keys":[{"time":1,"value":2,"outTangent":0},{"time":3,"value":6,"inTangent":0}],
                         "preWrap":"PingPong","postWrap":"Loop"})", curve));
    // At 1.5, a quarter of the way, the curve has done 3/16 - 2/64 = 0.15625 of its rise of 4,
    // which gives 2.625. 5.5 is two lengths of 2 after that, and -1.5 is mirrored at 1 to 3.5,
    // then at 3 to 2.5, which gives 5.375.
    const struct { float time, value; } cases[] = {
        {1, 2}, {2, 4}, {3, 6}, {1.5f, 2.625f},   // flat at both keys
        {3.5f, 2.625f}, {5.5f, 2.625f},           // begins again
        {0.5f, 2.625f}, {-1.5f, 5.375f},          // there and back
    };
    for (const auto& c : cases)
    {
        INFO(c.time);
        CHECK(curve.Evaluate(c.time) == doctest::Approx(c.value));
    }
    AnimationCurve copy;
    REQUIRE(FromPlainJson(ToPlainJson(curve), copy));
    CHECK(ToPlainJson(copy) == ToPlainJson(curve));

    const AnimationCurve line = AnimationCurve::Linear(10, 1, 20, 3);
    CHECK(line.Evaluate(12.5f) == doctest::Approx(1.5f));
    CHECK(line.Evaluate(99) == 3);
    CHECK(line.LastTime() == 20);
    CHECK(AnimationCurve().Evaluate(1) == 0);
}

namespace
{
struct Film
{
    FakeClocks clocks;
    Camera* camera;
    SceneObject* car;
    CameraTrackPlayer* player;
    int stops = 0;
    Subscription stopped;

    Film()
    {
        Time::UseClocks(&clocks);
        camera = &NewObject("camera").Add<Camera>();
        car = &NewObject("car");
        car->transform().SetPose({100, 0, 0}, Euler(0, 90, 0));
        player = &NewObject("film").Add<CameraTrackPlayer>();
        player->target = car;
        stopped = player->stopped.Subscribe([this] { ++stops; });
    }
    ~Film()
    {
        UnloadAllScenes();
        Time::UseClocks(nullptr);
    }
    // Two keys share time 1: the first ends a shot and the second begins the next, so the camera
    // jumps there.
    void Load(const char* wrap)
    {
        auto track = std::make_shared<CameraTrack>();
        REQUIRE(FromPlainJson(R"({"keys":[
            {"time":0,"position":{"x":0,"y":1,"z":10},"fieldOfView":40},
            {"time":1,"position":{"x":0,"y":1,"z":8},"fieldOfView":50},
            {"time":1,"position":{"x":5,"y":1,"z":0},"fieldOfView":60},
            {"time":2,"position":{"x":3,"y":1,"z":0},"fieldOfView":60}],"wrap":")" + std::string(wrap) + "\"}", *track));
        player->track = track;
    }
    void Run(float seconds)
    {
        // Adding 0.5 rounds to whole frames, for a product such as 0.48f * 50 may come out just
        // below 24.
        for (int i = 0; i < int(seconds * 50 + 0.5f); ++i)
        {
            clocks.Advance(0.02);
            RunFrame();
        }
    }
};
}

TEST_CASE_FIXTURE(Film, "a film flies along its shots beside a car, and tells when it is over")
{
    CHECK(!player->Play());
    Load("None");
    REQUIRE(player->Play());
    Run(0.5f);
    // Halfway between z = 10 and 8 the camera is 9 ahead of the car at 100, so x is 109.
    CHECK(Distance(camera->transform().position(), {109, 1, 0}) < 0.01f);        // ahead of the car, which looks right
    CHECK(Dot(camera->transform().forward(), -Right) > 0.99f);
    CHECK(camera->fieldOfView == doctest::Approx(45));
    Run(0.48f);
    CHECK(camera->transform().position().x == doctest::Approx(108.04f));
    Run(0.04f);
    // 0.02 s into the second shot its x is 5 - 0.04 = 4.96, and the car's right is -z in the
    // world.
    CHECK(camera->transform().position().z == doctest::Approx(-4.96f));          // the next shot, without a flight there
    CHECK(stops == 0);
    Run(1.1f);
    CHECK(stops == 1);
    CHECK(player->IsDone());
    camera->transform().SetPosition({});
    Run(0.1f);
    CHECK(camera->transform().position() == Vector3{});                          // let go
}

TEST_CASE_FIXTURE(Film, "held and looped")
{
    Load("Hold");
    player->Play();
    Run(3);
    CHECK(player->IsDone());
    CHECK(player->IsPlaying());
    car->transform().SetPosition({0, 0, 50});
    Run(0.02f);
    // The last key's 3 to the right is 3 less in z: 50 - 3 = 47.
    CHECK(Distance(camera->transform().position(), {0, 1, 47}) < 0.01f);         // still beside the car
    player->Stop();
    CHECK(stops == 1);

    Load("Loop");
    player->Play();
    Run(4.5f);
    CHECK(!player->IsDone());
    // 4.5 s in a track of 2 s is 0.5 s into its third round.
    CHECK(player->time() == doctest::Approx(0.5f).epsilon(0.05));
}
