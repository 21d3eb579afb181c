/*
 * Checks how a slope moves a point and its normal, and how small functions nest.
 */
#include "track/spare/SlopeTransform.h"
#include <doctest/doctest.h>

TEST_CASE("a slope lifts a piece from its start to its end")
{
    // Halfway along the 100 metres the point rises by 2, from 1 to 3.
    Vector3 point{0, 1, 50}, normal = Up;
    LimitedTrack::SlopeTransform{8}.Transform(100, point, normal);
    CHECK(point.y == doctest::Approx(3));
    CHECK(normal.z == doctest::Approx(-0.125).epsilon(0.01));
}

TEST_CASE("functions are built from simple ones")
{
    using F = LimitedTrack::BasicFunctions;
    // The inner function runs first: 2 becomes 6, then 36.
    CHECK(F::Square(F::Scale(3))(2) == 36);
    CHECK(F::Negate(F::Cube(F::Identity))(2) == -8);
    CHECK(F::Pow(0.5f, F::Identity)(16) == 4);
}
