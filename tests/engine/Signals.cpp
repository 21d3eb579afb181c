/*
 * Checks whom a signal calls when its list changes in the middle of a raise, when a listener is
 * destroyed, and when the signal itself goes first. The listeners of the first test append letters
 * to one shared string, so its order is the order of the calls.
 */
#include "engine/Object.h"
#include <doctest/doctest.h>

namespace
{
struct Listener
{
    std::string* log;
    char name;
    Subscription subscription;
    void Hear(int) { *log += name; }
};
}

TEST_CASE("a raise goes by the list as it was at its start")
{
    std::string log;
    Signal<int> signal;
    Listener p{&log, 'P', {}}, q{&log, 'Q', {}}, r{&log, 'R', {}};
    struct Context { Signal<int>& signal; Listener& r; Listener late; int mode; } context{signal, r, {&log, 'L', {}}, 0};
    signal.Add(Bind<&Listener::Hear>(&p));
    signal.Add([&context](int)
    {
        // The mode is set back to 0 before it is acted on, so the raise inside a raise of mode 3
        // finds 0 and does not go on without end.
        const int mode = std::exchange(context.mode, 0);
        if (mode == 1)
            context.r.subscription.End();
        if (mode == 2)
            context.signal.Add(Bind<&Listener::Hear>(&context.late));
        if (mode == 3)
            context.signal.Raise(0);
    });
    q.subscription = signal.Subscribe(Bind<&Listener::Hear>(&q));
    r.subscription = signal.Subscribe(Bind<&Listener::Hear>(&r));
    const auto raise = [&](int mode)
    {
        context.mode = mode;
        log.clear();
        signal.Raise(0);
        return log;
    };

    CHECK(raise(0) == "PQR");
    CHECK(raise(1) == "PQR");          // R left during the raise: still called
    CHECK(raise(0) == "PQ");
    CHECK(raise(2) == "PQ");           // L joined during the raise: from the next one on
    CHECK(raise(0) == "PQL");
    CHECK(signal.Remove(Bind<&Listener::Hear>(&context.late)));
    // P, then the inner raise gives P and Q, then the outer one goes on with Q.
    CHECK(raise(3) == "PPQQ");         // a raise inside a raise ends first
    signal.Add(Bind<&Listener::Hear>(&p));
    signal.Add(Bind<&Listener::Hear>(&p));
    // The list is P, the lambda, Q, P, P here; taking out the first P instead would give QPP.
    signal.Remove(Bind<&Listener::Hear>(&p));
    CHECK(raise(0) == "PQP");          // the last equal one is gone
}

TEST_CASE("who is gone is not called any more")
{
    class Panel : public Component
    {
    public:
        Subscription subscription;
        int heard = 0;
    };
    Signal<int> signal;
    Panel* panel = &NewObject("panel").Add<Panel>();
    // Added before the panel's own listener, so the panel is already destroyed when that one's
    // turn comes in the same raise.
    signal.Add([panel](int) { DestroyNow(panel->object()); });
    panel->subscription = signal.Subscribe([panel](int) { ++panel->heard; });
    signal.Raise(1);
    CHECK(panel->heard == 0);          // its memory stays until the frame ends
    FreeDestroyed();

    Signal<int> other;
    auto holder = std::make_unique<Subscription>();
    auto* pointer = &holder;
    int heard = 0;
    // Destroying a subscription silences it at once, unlike End in the first test, after which R
    // was still called in that raise.
    other.Add([pointer](int) { pointer->reset(); });
    *holder = other.Subscribe([&heard](int) { ++heard; });
    other.Raise(1);
    CHECK(heard == 0);
}

TEST_CASE("a subscription may outlive its signal")
{
    Subscription subscription;
    {
        Signal<> signal;
        subscription = signal.Subscribe([] {});
    }
    subscription.End();
    CHECK_FALSE(subscription);
}
