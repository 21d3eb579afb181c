/*
 * Lays a one-piece road that drifts to the right, sinks and then climbs, and checks the map made
 * of its first 600 m: where it finishes, how its line fits a rectangle and how heights turn into
 * colours.
 */
#include "TestRoad.h"
#include "track/road/TrackMinimap.h"
#include <doctest/doctest.h>

static TrackItem& MakeHill(float length)       // to the right, down and up
{
    return TestRoad::MakePiece(length, [](float x, float along)
    {
        return Vector3(x + along / 2, along < 500 ? -along / 125 : (along - 500) / 62.5f, along);
    });
}

TEST_CASE("a road on the map")
{
    TestRoad road(1, 1000, MakeHill);
    TrackMinimapBuilder map(road, 600);
    CHECK(map.startPointIndex == 0);
    // x gains half a metre for each metre of z, so a metre of z takes sqrt(1.25) = 1.118 m of road
    // and 600 m end near z = 537.
    CHECK(map.trackScheme[size_t(map.finishPointIndex)].z == doctest::Approx(600 / std::sqrt(1.25f)).epsilon(0.02));
    CHECK(map.minHeight == doctest::Approx(-4).epsilon(0.02));
    CHECK(map.maxHeight == doctest::Approx(8));

    const std::vector<Vector3> line = map.Build({0, 0, 300, 220}, 10);
    CHECK(Distance(line.front(), {100, 0, 10}) < 0.01f);
    CHECK(Distance(line.back(), {200, 1, 210}) < 0.01f);
    CHECK(TrackMinimapBuilder(TestRoad(), 300).Build({0, 0, 300, 220}, 10).empty());

    const Color half = map.HeightColor(0.125f);                    // between white and green
    CHECK(half.r == doctest::Approx(0.5));
    CHECK(half.g == 1);
    CHECK(map.HeightColor(0.625f).b == doctest::Approx(0.5));
    CHECK(map.HeightColor(-1).r == 1);
    map.SetHeightColorChangeBorder(1);
    CHECK(map.heightColorChangeBorder() == 0.95f);
    UnloadAllScenes();
}
