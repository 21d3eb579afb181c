/*
 * Tries two helpers without a race: a transform that is moved in fixed steps but shown at the time
 * of the frame, and a list of id pairs that is read from JSON and then asked as a map.
 */
#include "driving/spare/BodyHelpers.h"
#include "driving/spare/CarPairIDs.h"
#include "engine/PlainJson.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <doctest/doctest.h>

TEST_CASE("what moves in steps is shown moving evenly, however the frames fall")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    InterpolatedTransform& smooth = NewObject("mover").Add<InterpolatedTransform>();
    const auto frame = [&](double seconds)
    {
        clocks.Advance(seconds);
        Time::BeginFrame();
        for (; Time::BeginFixedStep(); Time::EndFixedStep())
        {
            // FixedUpdate comes before the step's move and Update after the last step, as in the
            // game's frame.
            smooth.FixedUpdate();
            smooth.transform().SetPosition(smooth.transform().position() + Forward * Time::FixedStep);     // 1 m/s
        }
        smooth.Update();
        return smooth.transform().position().z;
    };
    frame(0.05);
    float before = frame(0.05);
    for (const double seconds : {0.007, 0.007, 0.007, 0.045, 0.011})
    {
        const float now = frame(seconds);
        // At 1 m/s the shown z grows by the frame's own length: 0.045 m in the frame of 0.045 s.
        CHECK(std::abs(now - before - seconds) < 0.0005);
        before = now;
    }
    UnloadAllScenes();
    Time::UseClocks(nullptr);
}

TEST_CASE("pairs of car ids are a map once they are read")
{
    CarPairIDs ids;
    REQUIRE(FromPlainJson(R"({"pairs":[{"oldId":7,"id":1},{"oldId":9,"id":2}]})", ids));
    CHECK((ids.map() == std::map<int, int>{{7, 1}, {9, 2}}));
}
