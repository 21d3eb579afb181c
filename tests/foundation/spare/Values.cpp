/*
 * Checks small numeric helpers: ratios, a rotation, a fading value, bounded values and running
 * medians. The last three keep state, so their checks depend on the order of the calls.
 */
#include "foundation/spare/Values.h"
#include "engine/AnimationCurve.h"
#include <doctest/doctest.h>

TEST_CASE("small sums")
{
    CHECK(GreatestCommonDivisor({4, 6, 9}) == 1);
    CHECK(GreatestCommonDivisor({12, 18, 30}) == 6);
    CHECK(GetRatioByCurrentMinMax(15, 10, 20) == 0.5f);
    CHECK_THROWS(GetLastKeyTime({}));
}

TEST_CASE("a flat matrix turns clockwise")
{
    // Clockwise turns X to -Y; the usual mathematical matrix would give +Y.
    const Vector2 turned = Matrix2x2::GetRotationMatrix(90).Transform({1, 0});
    CHECK(Distance(turned, {0, -1}) < 1e-6f);
}

TEST_CASE("a value fades to its target and tells by how much it passed the end")
{
    EnvelopeF value(0);
    // The second number is a speed: 0.8 * 5 = 4. The remaining 6 take 1.2, so a step of 2 passes
    // the end by 0.8.
    value.Set(10, 5);
    CHECK(value.TimePass(0.8f));
    CHECK(value.Get() == doctest::Approx(4));
    CHECK_FALSE(value.TimePass(2));
    CHECK(value.Get() == 10);
    CHECK(value.GetOverFade() == doctest::Approx(0.8));
    CHECK(value.JustFinished());
    value.TimePass(1);
    CHECK_FALSE(value.JustFinished());
}

TEST_CASE("bounds and medians")
{
    WeakBoundedValue<int> weak(0, 10, 15);
    CHECK(weak.value() == 10);
    StrongBoundedValue<int> strong(0, 10, 5);
    // The strict kind throws and keeps its old value, where the weak one above clamps 15 to 10.
    CHECK_THROWS_WITH(strong.SetValue(15), "Value bounds [0, 10] exceeded!");
    CHECK(strong.value() == 5);

    // The window starts with zeros: 5 gives the median of {0, 0, 5}, which is 0, and 1 then gives
    // that of {0, 5, 1}.
    MedianFilter filter(3);
    CHECK(filter.Process(5) == 0);
    CHECK(filter.Process(1) == 1);
    CHECK(filter.Process(3) == 3);
    Mediator mediator(5);
    // An even count takes the mean of the middle two, as 1.5 for {1, 2}. From the sixth value on
    // the oldest drops out: {2, 3, 4, 5, 6} gives 4.
    const float medians[] = {1, 1.5f, 2, 2.5f, 3, 4, 5, 6};
    for (int i = 0; i < 8; ++i)
    {
        mediator.Insert(float(i + 1));
        CHECK(mediator.GetMedian() == medians[i]);
    }
}
