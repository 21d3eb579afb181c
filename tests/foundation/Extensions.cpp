/*
 * Checks that failing callbacks end in the log and not in the caller, and that moving a curve
 * levels it at its keys.
 */
#include "engine/AnimationCurve.h"
#include "foundation/MathHelpers.h"
#include "foundation/SafeCall.h"
#include <doctest/doctest.h>
#include <functional>

TEST_CASE("a callback that fails is logged, one that is missing is not")
{
    std::vector<std::string> lines;
    const Subscription hears = Logged().Subscribe([&lines](LogLevel, std::string_view line) { lines.emplace_back(line); });
    const auto fail = [](const char* why) { throw std::runtime_error(why); };
    const std::function<void()> missing;
    SafeCall(missing);
    TryCatchCall(missing);
    SafeCall(fail, "flat tyre");
    TryCatchCall(fail, "no fuel");
    // Two lines for four calls: the missing callbacks left none, and only TryCatchCall names the
    // type of the exception.
    CHECK(lines == std::vector<std::string>{"Exception in callback: flat tyre", "std.runtime_error: no fuel"});
}

TEST_CASE("a moved curve is flat at its keys")
{
    const AnimationCurve moved = CurveExtensions::MoveValues(AnimationCurve::Linear(0, 0, 4, 32), 10);
    // A quarter of the way a flat-ended curve has done 0.15625 of its rise: 32 * 0.15625 + 10 =
    // 15. A straight line would give 18.
    CHECK(moved.Evaluate(1) == doctest::Approx(15));
    CHECK(moved.LastTime() == 4);
}
