/*
 * Plays tweens against a fake clock and checks the numbers they leave in a test component. Clock
 * and frames advance together, and the tests read the value at each tenth of a second, the letters
 * that handlers appended, or the object's scale. The ease curves are sampled directly, without
 * frames. Clocks, time scale, scenes and running tweens outlive a single test, so the fixture puts
 * them back when it is destroyed.
 */
#include "engine/Tween.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <doctest/doctest.h>

namespace
{
struct Meter : Component
{
    float value = 0;
    std::string happened;

    // The start is read through the getter and not handed over. A sequence relies on that: after a
    // part that ends at 2, a part to 10 stands at 6 halfway, although both were made while value
    // was 0.
    Tween To(float to, float seconds)
    {
        return TweenValue(*this, [this] { return value; }, [this](float v) { value = v; }, to, seconds);
    }
    Handler<> Note(char letter)
    {
        return [this, letter] { happened += letter; };
    }
    Task Waits()
    {
        happened += 'a';
        co_await To(1, 0.2f).Ease(Ease::OutQuad);
        happened += 'b';
    }
};

struct Fixture
{
    FakeClocks clocks;
    Meter& meter = NewObject("meter").Add<Meter>();

    Fixture()
    {
        Time::UseClocks(&clocks);
        Frame(0);
    }
    ~Fixture()
    {
        // Objects go first, so that RunTweens finds their targets gone and those tweens end before
        // the next test.
        UnloadAllScenes();
        RunTweens();
        Time::SetTimeScale(1);
        // The clocks are a member of this fixture, so Time has to drop the pointer before they are
        // destroyed.
        Time::UseClocks(nullptr);
    }
    void Frame(double seconds)
    {
        clocks.Advance(seconds);
        RunFrame();
    }
    // The value after each tenth of a second, rounded to tenths; a tween begins in the frame after it was made.
    std::string Values(int count)
    {
        std::string values;
        for (int i = 0; i < count; ++i)
        {
            // Four steps of 0.025 make one tenth. The rounding below hides what float sums leave
            // over: 1.0000001 becomes 10, then 1.
            for (int n = 0; n < 4; ++n)
                Frame(0.025);
            values += fmt::format("{:g} ", std::nearbyint(meter.value * 10) / 10);
        }
        return values;
    }
};
}

TEST_CASE_FIXTURE(Fixture, "tweens run by their loops, delays and paths")
{
    // With 0.2 seconds the first reading is halfway: 2 of 4, or 1 with InQuad, since 0.5 squared
    // is 0.25. A reading on the border of two loops already shows the next loop, hence the 0 in
    // "again".
    const struct { const char* name; Tween (*start)(Meter&); const char* values; } cases[] = {
        {"there", [](Meter& m) { return m.To(2, 0.2f); }, "1 2 2 2 2 2 "},
        {"after a delay", [](Meter& m) { return m.To(2, 0.2f).Delay(0.2f); }, "0 0 1 2 2 2 "},
        {"again", [](Meter& m) { return m.To(4, 0.2f).Loops(2); }, "2 0 2 4 4 4 "},
        {"there and back", [](Meter& m) { return m.To(4, 0.2f).Loops(2, LoopKind::Yoyo); }, "2 4 2 0 0 0 "},
        {"further each time", [](Meter& m) { return m.To(4, 0.2f).Loops(2, LoopKind::Increment); }, "2 4 6 8 8 8 "},
        {"eased", [](Meter& m) { return m.To(4, 0.2f).Ease(Ease::InQuad); }, "1 4 4 4 4 4 "},
        {"at once", [](Meter& m) { return m.To(4, 0); }, "4 4 4 4 4 4 "},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        meter.value = 0;
        c.start(meter);
        RunTweens();                                     // the frame in which it was made
        CHECK(Values(6) == c.values);
    }
}

TEST_CASE_FIXTURE(Fixture, "every ease begins at 0, ends at 1 and has no jump")
{
    // InOutBounce has to be the last ease, or those behind it go unchecked. Samples lie a
    // thousandth apart, so 0.05 permits a slope of up to 50.
    for (int ease = 0; ease <= int(Ease::InOutBounce); ++ease)
    {
        INFO(ease);
        CHECK(ApplyEase(Ease(ease), 0) == 0);
        CHECK(ApplyEase(Ease(ease), 1) == 1);
        for (int i = 0; i < 1000; ++i)
            REQUIRE(std::abs(ApplyEase(Ease(ease), float(i + 1) / 1000) - ApplyEase(Ease(ease), float(i) / 1000)) < 0.05f);
    }
}

TEST_CASE_FIXTURE(Fixture, "a sequence plays its parts one after the other, and again in each loop")
{
    // One loop takes 0.4 seconds: 0.2 for the first part, 0.1 of waiting and 0.1 of delay before a
    // jump without duration. OnLoop also runs after the last loop, ahead of OnEnd.
    TweenSequence()
        .Append(meter.To(2, 0.2f).OnEnd(meter.Note('a')))
        .Wait(0.1f)
        .Append(meter.To(8, 0).Delay(0.1f).OnEnd(meter.Note('b')))
        .Loops(2)
        .OnLoop(meter.Note('|'))
        .OnEnd(meter.Note('.'));
    RunTweens();
    CHECK(Values(10) == "1 2 2 0 1 2 2 8 8 8 ");         // the fourth is the start of the second loop
    CHECK(meter.happened == "ab|ab|.");
}

TEST_CASE_FIXTURE(Fixture, "a sequence that yoyos takes its parts back")
{
    TweenSequence().Append(meter.To(2, 0.2f)).Append(meter.To(10, 0.2f)).Loops(2, LoopKind::Yoyo);
    RunTweens();
    CHECK(Values(8) == "1 2 6 10 6 2 1 0 ");
}

TEST_CASE_FIXTURE(Fixture, "a tween ends without a word when its target is gone")
{
    Meter& other = NewObject("other").Add<Meter>();
    // The second tween changes meter but is bound to other, so it has to go as well. The notes go
    // to meter, which survives and could still record them.
    const Tween tweens[] = {
        other.To(1, 0.1f).OnEnd(meter.Note('!')),
        meter.To(1, 0.1f).BelongsTo(other).OnEnd(meter.Note('!')),
        TweenSequence().Append(other.To(1, 0.1f)).OnEnd(meter.Note('!')),
        TweenScale(other, 2, 0.1f).OnEnd(meter.Note('!')),
    };
    Frame(0.01);
    DestroyNow(other.object());
    Values(2);
    CHECK(meter.happened == "");
    for (const Tween tween : tweens)
        CHECK(!tween.IsRunning());
}

TEST_CASE_FIXTURE(Fixture, "kill and complete by target")
{
    meter.To(5, 1).OnEnd(meter.Note('a'));
    TweenScale(meter, 3, 1).OnEnd(meter.Note('b'));
    KillTweens(meter);                                   // the scale belongs to the object
    CompleteTweens(meter.object());
    CHECK(meter.value == 0);
    CHECK(meter.transform().localScale() == Vector3(3));
    CHECK(meter.happened == "b");
}

TEST_CASE_FIXTURE(Fixture, "a pause stops scaled tweens only")
{
    Time::SetTimeScale(0);
    meter.To(1, 0.1f);
    TweenScale(meter, 3, 0.1f).Unscaled();
    Values(2);
    CHECK(meter.value == 0);
    CHECK(meter.transform().localScale() == Vector3(3));
}

TEST_CASE_FIXTURE(Fixture, "handlers may kill and start tweens")
{
    static Tween chained;                                // its slot is used again at once
    // The loop handler runs before the end handler and kills the very tween that called it, so the
    // note 1 must not appear. Being static, chained needs no capture.
    chained = meter.To(1, 0.1f).OnLoop([&m = meter]
    {
        chained.Kill();
        chained = m.To(5, 0.1f).OnEnd(m.Note('2'));
    }).OnEnd(meter.Note('1'));
    Values(3);
    CHECK(meter.happened == "2");
    CHECK(meter.value == 5);
}

TEST_CASE_FIXTURE(Fixture, "a task waits for a tween, and a punch comes back")
{
    meter.Waits();
    TweenPunchScale(meter, {1, 1, 0}, 0.2f);
    Values(1);
    CHECK(meter.happened == "a");
    CHECK(meter.transform().localScale() != Vector3(1));
    Values(2);
    CHECK(meter.happened == "ab");
    CHECK(meter.transform().localScale() == Vector3(1));
}
