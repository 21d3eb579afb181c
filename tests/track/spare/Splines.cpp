/*
 * Checks what splines do with their points when they are closed or edited, and how a piece of road
 * gets its widths from its borders. The tests build their objects in code and unload the scenes at
 * the end.
 */
#include "engine/Scene.h"
#include "track/road/TrackItem.h"
#include <doctest/doctest.h>

TEST_CASE("a loop closes a small gap, and is as round where it closes as elsewhere")
{
    for (const float gap : {0.5f, 1.5f})
    {
        std::vector<Vector3> circle;
        // 25 points in steps of 15 degrees: the last falls on the first again, apart from the
        // height given to it below.
        for (int i = 0; i <= 24; ++i)
            circle.push_back({100 * std::sin(float(i) * Pi / 12), 0, 100 * std::cos(float(i) * Pi / 12)});
        circle.back().y = gap;
        TrackSpline& spline = NewObject("loop").Add<TrackSpline>();
        spline.SetClosed(true);
        spline.SetLocalPoints(circle);
        // A gap of 0.5 is closed by moving the last point onto the first; one of 1.5 is left as it
        // is.
        CHECK(spline.GetLocalPoint(24).y == (gap < 1 ? 0 : gap));
        // The circle starts at its greatest z, where it runs along x, and the seam must not bend
        // that direction.
        CHECK(Distance(spline.GetWorldVelocity(0), Right) < 0.02f);
        if (gap < 1)
            CHECK(spline.GetWorldVelocity(24) == spline.GetWorldVelocity(0));
    }
    UnloadAllScenes();
}

TEST_CASE("commands for whoever draws a road")
{
    SceneObject& object = NewObject("line");
    object.transform().SetPosition({10, 2, 0});
    object.transform().SetLocalScale({1, 1, 2});
    TrackSpline& spline = object.Add<TrackSpline>();
    const std::vector<Vector3> points{{1, 0, 0}, {2, 0, 10}, {4, 0, 30}};
    using Points = std::vector<Vector3>;
    // Expected points are local. The object stands at height 2, so "no height" gives -2, and its z
    // scale of 2 turns 10 into 20 once the scale moves into the points.
    const struct { const char* name; void (*command)(TrackSpline&); Points local; } cases[] = {
        {"flip x",     [](TrackSpline& s) { s.FlipX(); },      {{-1, 0, 0}, {-2, 0, 10}, {-4, 0, 30}}},
        {"flip z",     [](TrackSpline& s) { s.FlipZ(30); },    {{1, 0, 30}, {2, 0, 20}, {4, 0, 0}}},
        {"shift left", [](TrackSpline& s) { s.ShiftLeft(); },  {{2, 0, 10}, {4, 0, 30}, {1, 0, 0}}},
        {"shift back", [](TrackSpline& s) { s.ShiftLeft(), s.ShiftRight(); }, points},
        {"first x",    [](TrackSpline& s) { s.AlignFirstX(); }, {{1, 0, 0}, {1, 0, 10}, {1, 0, 30}}},
        {"no height",  [](TrackSpline& s) { s.ResetY(); },     {{1, -2, 0}, {2, -2, 10}, {4, -2, 30}}},
        {"scale",      [](TrackSpline& s) { s.ResetScale(); }, {{1, 0, 0}, {2, 0, 20}, {4, 0, 60}}},
        {"transform",  [](TrackSpline& s) { s.ResetTransform(); }, {{11, 2, 0}, {12, 2, 20}, {14, 2, 60}}},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        // Set again for each case, since a command may change the transform as well as the points.
        object.transform().SetLocalScale({1, 1, 2});
        object.transform().SetPosition({10, 2, 0});
        spline.SetLocalPoints(points);
        c.command(spline);
        for (int i = 0; i < 3; ++i)
            CHECK(Distance(spline.GetLocalPoint(i), c.local[size_t(i)]) < 0.001f);
    }
    UnloadAllScenes();
}

TEST_CASE("the halves of a road")
{
    TrackItem& road = NewObject("piece").Add<TrackItem>();
    const auto border = [](float x)
    {
        TrackSpline& spline = NewObject("border").Add<TrackSpline>();
        spline.SetLocalPoints(std::vector<Vector3>{{x, 0, 0}, {x, 0, 9}});
        return Ref<TrackSpline>(spline);
    };
    // The left half reaches from -7 to -0.2, which makes it 6.8 wide with its centre at -3.6; the
    // right half mirrors it.
    road.invLeftBorder = border(-7), road.invRightBorder = border(-0.2f);
    road.fwdLeftBorder = border(0.2f), road.fwdRightBorder = border(7);
    float leftWidth, leftCenter, rightWidth, rightCenter;
    road.GetRoadWidth(leftWidth, leftCenter, rightWidth, rightCenter);
    CHECK(leftWidth == doctest::Approx(6.8));
    CHECK(leftCenter == doctest::Approx(-3.6));
    CHECK(rightWidth == doctest::Approx(6.8));
    CHECK(rightCenter == doctest::Approx(3.6));
    UnloadAllScenes();
}
