/*
 * Checks two ways of finding a component: the injector, which remembers what it found, and a
 * singleton that makes its own object. Both keep static state, so each test unloads the scenes
 * before it is over. Lookups come in pairs around a change, such as a destroyed object or a
 * forgotten cache, to show when the remembered answer is replaced.
 */
#include "core/DependencyInjector.h"
#include "core/Singletons.h"
#include "engine/Loop.h"
#include <doctest/doctest.h>

namespace
{
class Money : public Component {};
class Race : public Component, public ITransientDependency {};

class Clock : public ComponentSingleton<Clock>
{
public:
    static inline int started = 0, ended = 0;

private:
    // Counts before it throws, so started shows the attempt.
    void Initialization() override { ++started; throw std::runtime_error("expected"); }
    void Finalization() override { ++ended; }
};
}

TEST_CASE("a service is found once, and again when it is gone")
{
    CHECK(DependencyInjector::Resolve<Money>() == nullptr);
    Money& first = NewObject("first").Add<Money>();
    CHECK(DependencyInjector::Resolve<Money>() == &first);
    Money& second = NewObject("second").Add<Money>();
    CHECK(DependencyInjector::Resolve<Money>() == &first);
    DestroyNow(first.object());
    // The destroyed service is not handed out again; the search finds the other one.
    CHECK(DependencyInjector::Resolve<Money>() == &second);

    Ref<Race> race = NewObject("stale").Add<Race>();
    Ref<Money> money;
    DependencyInjector::MakeDependenciesInjected(money, race);
    CHECK(money.get() == &second);
    UnloadAllScenes();
    DependencyInjector::MakeDependenciesInjected(money, race);
    CHECK_FALSE(money);
    CHECK_FALSE(race);
}

TEST_CASE("services of the race are forgotten when the game's state changes")
{
    Race& old = NewObject("old").Add<Race>();
    Money& money = NewObject("money").Add<Money>();
    CHECK(DependencyInjector::Resolve<Race>() == &old);
    CHECK(DependencyInjector::Resolve<Money>() == &money);
    old.object().SetActive(false);             // still alive, but the next race has its own
    money.object().SetActive(false);
    Race& next = NewObject("next").Add<Race>();
    // The old one is inactive but still remembered. Forgetting drops just the transient kind, so
    // the inactive Money stays the answer below.
    CHECK(DependencyInjector::Resolve<Race>() == &old);
    DependencyInjector::ForgetTransientEntities();
    CHECK(DependencyInjector::Resolve<Race>() == &next);
    CHECK(DependencyInjector::Resolve<Money>() == &money);
    UnloadAllScenes();
}

TEST_CASE("a component singleton makes itself, stays alone, and starts anew after its end")
{
    Clock* clock = Clock::instance();
    REQUIRE(clock);
    CHECK(clock->object().name.ends_with("Clock"));
    CHECK(Clock::started == 1);                // its exception was logged
    SceneObject& second = NewObject("second");
    second.Add<Clock>();
    // The surplus component takes its whole object with it, once the destroyed objects are freed.
    FreeDestroyed();
    CHECK(FindObject("second") == nullptr);
    CHECK(Clock::instance() == clock);
    UnloadAllScenes();
    // One end for two Clock components: the surplus one neither started nor ended as the
    // singleton.
    CHECK(Clock::ended == 1);
    CHECK_FALSE(Clock::hasInstance());
    CHECK(Clock::instance());
    CHECK(Clock::started == 2);
    UnloadAllScenes();
}
