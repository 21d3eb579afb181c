/*
 * Checks track splines on shapes whose answers follow from geometry: straight lines, arcs of a
 * circle and a crest. Helpers put a spline into the scene from a list of points; the tests sample
 * it by distance, project points back onto it, or ask for its bend radius and speed. A spline
 * belongs to the scene, so its reference is good until the UnloadAllScenes that ends the test.
 */
#include "engine/Scene.h"
#include "track/road/TrackSpline.h"
#include <doctest/doctest.h>

namespace
{
TrackSpline& Spline(std::vector<Vector3> points)
{
    TrackSpline& spline = NewObject("spline").Add<TrackSpline>();
    spline.SetLocalPoints(points);
    return spline;
}

// Starts at the origin heading along z, with the centre at x = radius, or -radius for a left turn.
// The first and last points are the ends of the arc, so `points` must be at least 2: 60 m over 180
// degrees ends at x = 120, z = 0.
std::vector<Vector3> Circle(float radius, int points, float degrees, bool right)
{
    std::vector<Vector3> result;
    for (int i = 0; i < points; ++i)
    {
        const float angle = float(i) / float(points - 1) * degrees * DegToRad;
        const float x = radius * (1 - std::cos(angle));
        result.push_back({right ? x : -x, 0, radius * std::sin(angle)});
    }
    return result;
}
using Projection = TrackSpline::Projection;
}

TEST_CASE("a straight line samples and projects by metres")
{
    const TrackSpline& line = Spline({{0, 0, 0}, {0, 0, 5}, {0, 0, 10}});
    CHECK(line.length() == 10);
    for (const float distance : {-2.0f, 0.0f, 2.5f, 5.0f, 9.0f, 12.0f})
        CHECK(Distance(line.SamplePoint(distance), {0, 0, distance}) < 1e-5f);

    const struct { Vector3 point; Projection projection; float along, across; } cases[] = {
        {{3, 0, 5}, Projection::Inside, 5, 3},
        {{-3, 0, 7}, Projection::Inside, 7, -3},
        {{0, 0, -4}, Projection::Before, 0, 4},
        {{0, 0, 13}, Projection::After, 10, 3},
    };
    for (const auto& c : cases)
    {
        const TrackSpline::ProjectedPoint point = line.ProjectPoint(c.point);
        INFO(c.along);
        CHECK(point.projection == c.projection);
        CHECK(point.along == doctest::Approx(c.along));
        CHECK(std::abs(point.across) == doctest::Approx(std::abs(c.across)));
        // The size was compared without its sign, so the side is checked here: right is positive.
        CHECK(point.across * c.across > 0);
    }
    // The point is past the first leg, which ends at x = 10, and still short of the second, which
    // starts at z = 0. Outside a corner the answer is Before, though this is not the start of the
    // line.
    CHECK(Spline({{0, 0, 0}, {10, 0, 0}, {10, 0, 10}}).ProjectPoint({11, 0, -1}).projection == Projection::Before);
    UnloadAllScenes();
}

TEST_CASE("the quick projection finds the same place as the thorough one, also in a sharp bend")
{
    for (const float degrees : {2.0f, 25.0f, 90.0f, 170.0f})
    {
        // The radius is chosen so that the arc is 100 m long at any angle: 25 degrees give 229 m,
        // 170 give 34 m.
        const TrackSpline& line = Spline(Circle(100 / (degrees * DegToRad), 21, degrees, degrees != 90));
        for (float along = -8.3f; along < 109; along += 0.7f)
            for (const float across : {-15.0f, -2.0f, 0.1f, 15.0f})
            {
                TrackSpline::SampleCache cache;
                Vector3 ahead;
                Vector3 point = line.SamplePoint(along, cache, ahead);
                point += Cross(Up, Normalize(ahead)) * across;
                const TrackSpline::ProjectedPoint quick = line.ProjectPointOnArc(point), thorough = line.ProjectPoint(point);
                INFO(degrees, " degrees, at ", along, ", ", across);
                REQUIRE(std::abs(quick.along - thorough.along) < 0.02f);
                REQUIRE(std::abs(quick.across - thorough.across) < 0.001f);
                if (along < -3 || along > 103)
                    REQUIRE(quick.projection == (along < 0 ? Projection::Before : Projection::After));
                else if (along > 3 && along < 97)
                    REQUIRE(quick.projection == Projection::Inside);
            }
    }
    UnloadAllScenes();
}

TEST_CASE("a sample cache never shows an old line")
{
    TrackSpline& line = Spline({{0, 0, 0}, {0, 0, 10}});
    TrackSpline::SampleCache cache;
    CHECK(line.SamplePoint(5, cache).x == 0);
    line.SetLocalPoints(std::vector<Vector3>{{4, 0, 0}, {4, 0, 10}});
    // The cache was filled at this same distance, so a stale one would still give 0.
    CHECK(line.SamplePoint(5, cache).x == 4);
    line.OnChangeWorldOrigin({1, 0, 0});
    CHECK(line.SamplePoint(5, cache).x == 3);
    UnloadAllScenes();
}

TEST_CASE("bends have their radius, and a speed to match")
{
    for (const bool right : {true, false})
    {
        const TrackSpline& bend = Spline(Circle(60, 40, 180, right));
        TrackSpline::SampleCache cache;
        Vector3 vel, acc;
        for (const float share : {0.0f, 0.02f, 0.5f, 0.97f, 1.0f})             // also where the next piece goes on
        {
            bend.SamplePoint(bend.length() * share, cache, vel, acc);
            CHECK(TrackSpline::CalcCurvature(vel, acc) == doctest::Approx(right ? 60 : -60).epsilon(0.05));
        }
        const float speed = bend.GetMaxSpeed(10, 40, 9, 9, 2);     // at 9 m/s² a circle of 60 m is taken at 23 m/s
        INFO(speed);
        CHECK(speed > 22);
        CHECK(speed < 27);
    }
    // A signed radius, not its inverse: 10³ / (10 · 5) = 20, negative since z is to the left of
    // someone heading along x.
    CHECK(TrackSpline::CalcCurvature({10, 0, 0}, {0, 0, 5}) == -20);
    const TrackSpline& straight = Spline({{0, 0, 0}, {0, 0, 500}, {0, 0, 1000}});
    CHECK(straight.GetMaxSpeed(0, 0, 9, 9, 2) == 1000);
    CHECK(straight.GetMaxSpeed(0, 50, 9, 9, 2) > 1000);

    std::vector<Vector3> points;
    for (float z = -50; z <= 50; z += 5)               // steeper than any road
        points.push_back({0, -0.005f * z * z, z});
    const TrackSpline& crest = Spline(points);
    // The top of the crest has a radius of 100 m, which taken as a bend would allow about 30 m/s;
    // bending up or down must not count.
    CHECK(crest.GetMaxSpeed(10, 40, 9, 9, 2) > 200);
    UnloadAllScenes();
}
