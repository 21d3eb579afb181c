/*
 * Checks colour conversions and small formulas against values worked out by hand. Colours go to
 * hue, saturation and brightness and back, so an error in either direction shows.
 */
#include "foundation/Colors.h"
#include "foundation/MathHelpers.h"
#include <doctest/doctest.h>

TEST_CASE("colours go there and back")
{
    // Hue is a fraction of the full circle. For {0.2, 0.4, 0.1} the spread is 0.3, so s = 0.3 /
    // 0.4 = 0.75 and h = (2 + (0.1 - 0.2) / 0.3) / 6 = 0.2778.
    const struct { Color color; float h, s, b; } cases[] = {
        {{1, 0, 0, 1}, 0, 1, 1},       {{0, 0, 1, 0.5f}, 0.6666667f, 1, 1}, {{0.5f, 0.5f, 0.5f, 1}, 0, 0, 0.5f},
        {{0, 1, 1, 1}, 0.5f, 1, 1},    {{0.2f, 0.4f, 0.1f, 1}, 0.2777778f, 0.75f, 0.4f}, {{1, 0, 0.5f, 1}, 0.9166667f, 1, 1},
    };
    for (const auto& c : cases)
    {
        const HSBColor hsb(c.color);
        INFO(hsb.h, " ", hsb.s, " ", hsb.b);
        CHECK(hsb == HSBColor(c.h, c.s, c.b, c.color.a));
        const Color back = hsb.ToColor();
        CHECK(std::abs(back.r - c.color.r) + std::abs(back.g - c.color.g) + std::abs(back.b - c.color.b) < 1e-5f);
    }
    // Hue takes the shorter way round: from 0, which is also 1, back to 0.6667, with 0.8333
    // halfway.
    CHECK(HSBColor::Lerp({0, 1, 1}, {0.6667f, 1, 1}, 0.5f).h == doctest::Approx(0.8333f).epsilon(0.001));
    // The first colour is black and its hue means nothing, so the other hue is taken whole.
    CHECK(HSBColor::Lerp({0.3f, 1, 0}, {0.6f, 1, 1}, 0.1f).h == 0.6f);
    CHECK(ToHexString({1, 1, 1, 1}, true) == "#FFFFFFFF");
    CHECK(StringColorFormatter::GetColored("7", "FF0000FF") == "<color=#FF0000FF>7</color>");
    XmlColor half({0.5f, 0, 0, 0});
    // 0.5 * 255 = 127.5 is cut, not rounded.
    CHECK(half.r() == 127);
}

TEST_CASE("small formulas")
{
    CHECK(CeilingToNearestX(7, 5) == 10);
    CHECK(CeilingToNearestX(10, 5) == 10);
    CHECK(CeilingToNearestX(-7, 5) == 0);
    CHECK(ConvertToMphIfNeeded(100, true) == doctest::Approx(62.13712));
    // The two functions draw a circle of radius 10, whose curvature is 1 / 10 at any t.
    const SmoothFunction x = [](float t) { return 10 * std::cos(t); }, z = [](float t) { return 10 * std::sin(t); };
    CHECK(FiniteCurvature::CurvatureXZ(x, z, 0.5f, 0.05f) == doctest::Approx(0.1).epsilon(0.01));
    CHECK(FiniteCurvature::UnitLengthXZ(x, z, 0.01f, 0.01f) == doctest::Approx(10.1).epsilon(0.01));
}
