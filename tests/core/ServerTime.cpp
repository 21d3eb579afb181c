/*
 * Drives a TimeSyncer against a fake Protocol and watches how often the server is asked, which
 * sync results are raised, and whether the interface is locked. The fake keeps the callbacks of
 * the latest request, so a test decides when and how it is answered. Frames are run between the
 * steps because the syncer's work goes on over frames. The last test adds a real local web server,
 * to which the syncer turns when the request fails.
 */
#include "campaign/CampaignEvents.h"
#include "core/CoreEvents.h"
#include "core/TimeSyncer.h"
#include "engine/ui/controls/Touches.h"
#include "engine/web/Web.h"
#include "persistence/Protocol.h"
#include "store/StoreEvents.h"
#include "support/Profile.h"
#include "support/WebServer.h"
#include <doctest/doctest.h>
#include <unistd.h>

namespace
{
constexpr const char* someDate = "Thu, 04 Mar 2021 05:06:07 GMT";
const int64_t someSeconds = DateTime::From(2021, 3, 4, 5, 6, 7).ticks / DateTime::TicksPerSecond;

struct FakeServer : Protocol
{
    bool reachable = true, online = true;
    int asked = 0;
    std::function<void(const WebAnswer&)> onNext;
    std::function<void()> onError;

    FakeServer() { current = this; }
    ~FakeServer() { current = nullptr; }
    bool IsInternetReachable() override { return reachable; }
    bool IsOnline() const override { return online; }
    void GetTime(std::function<void(const WebAnswer&)> next, std::function<void()> error) override
    {
        ++asked;
        onNext = std::move(next);
        onError = std::move(error);
    }
};

struct ServerTime : TestProfile
{
    // Declared before the syncer, so the protocol is in place when the syncer is added.
    FakeServer server;
    TimeSyncer& syncer = NewObject("time").Add<TimeSyncer>();
    std::vector<TimeSyncCompleteEvent> results;
    // Declared after results, so it is destroyed before the vector its handler writes to.
    Subscription synced =
        GlobalEventSystem<TimeSyncCompleteEvent>::Subscribe([this](auto& result) { results.push_back(result); });

    ServerTime()                                       // the first try is over, the next one a whole period away
    {
        // Reply calls onNext, which is empty until the syncer has asked; these frames let the
        // first request happen.
        Run(2);
        Reply(someDate);
        Run(2);
        results.clear();
        server.asked = 0;
    }
    void Reply(const std::string& date) { server.onNext({.result = WebResult::Answered, .status = 200, .headers = {{"Date", date}}}); }
    void Focus() { static_cast<Component&>(syncer).OnApplicationFocus(true); }
};
}

TEST_CASE_FIXTURE(ServerTime, "the time in an answer")
{
    // -1 seconds marks a failure, which must come with an error text. The good answer spells its
    // header in lower case and the last test capitalises it, so the case of the name must not
    // matter.
    const struct { std::string name; WebAnswer answer; int64_t seconds; } cases[] = {
        {"good", {.result = WebResult::Answered, .status = 200, .headers = {{"date", someDate}}}, someSeconds},
        {"without a date", {.result = WebResult::Answered, .status = 200}, -1},
        {"not a date", {.result = WebResult::Answered, .status = 200, .headers = {{"Date", "yesterday"}}}, -1},
        {"of another zone", {.result = WebResult::Answered, .status = 200, .headers = {{"Date", "Thu, 04 Mar 2021 05:06:07 CET"}}}, -1},
        {"refused", {.result = WebResult::Answered, .status = 500, .headers = {{"Date", someDate}}}, -1},
        {"no answer", {.result = WebResult::TimedOut, .status = 0}, -1},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        results.clear();
        TimeSyncer::SyncTime(c.answer);
        REQUIRE(results.size() == 1);
        CHECK(results[0].success == (c.seconds > 0));
        CHECK(results[0].onlineSecondsUtc == c.seconds);
        CHECK(results[0].error.empty() == results[0].success);
    }
}

TEST_CASE_FIXTURE(ServerTime, "when the server is asked")
{
    const auto enterMap = [](ServerTime&) { GlobalEventSystem<EnterToWorldMapRootEvent>::Raise({}); };
    const auto openShop = [](ServerTime&) { GlobalEventSystem<PurchasesNowAvailable>::Raise({}); };
    const auto focus = [](ServerTime& game) { game.Focus(); };
    // 66 seconds in small steps, long enough for one regular request and too short for two.
    const auto wait = [](ServerTime& game) { game.Run(660, 0.1); };
    const struct { std::string name; void (*happens)(ServerTime&); bool inRace, reachable; int asked; } cases[] = {
        {"regularly", wait, false, true, 1},
        {"not in a race", wait, true, true, 0},
        {"nor without a connection", wait, false, false, 0},
        {"on the world map", enterMap, false, true, 1},
        {"not there without a connection", enterMap, false, false, 0},
        {"when the player comes back", focus, false, true, 1},
        {"also without a connection", focus, false, false, 1},
        {"not when coming back to a race", focus, true, true, 0},
        {"when the shop opens, anywhere", openShop, true, true, 1},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        server.asked = 0;
        server.reachable = c.reachable;
        States::current = c.inRace ? &race : &worldMap;
        c.happens(*this);
        Run(3);
        Run(40, 0.3);
        CHECK(server.asked == c.asked);
        // Ends a request that is still open, so that the next case does not begin in the middle of
        // a try.
        Reply(someDate);
    }
}

TEST_CASE_FIXTURE(ServerTime, "the interface is locked no longer than a try lasts")
{
    // While offline the try waits with the interface locked, and the server comes back before the
    // subcases part. Each subcase is a fresh run of the whole test, and all of them must pass the
    // last check with the lock gone.
    server.online = false;
    syncer.SyncTime(true);
    Run(2);
    CHECK(InterfaceLock::IsLocked());
    server.online = true;
    Run(2, 1);
    SUBCASE("the time has come")
    {
        Reply(someDate);
        Run(2);
    }
    SUBCASE("another try without a lock takes its place")
    {
        syncer.SyncTime(false);
        CHECK(server.asked == 1);
    }
    SUBCASE("an answer without a time")
    {
        Reply("");
        Run(2);
        CHECK(results.size() == 1);
        // The failed result has been raised, but the lock stays until the try's time is up, here
        // within 31 seconds.
        CHECK(InterfaceLock::IsLocked());
        Run(1, 31);
    }
    SUBCASE("no answer at all")
    {
        Run(1, 31);
        CHECK(results.empty());
    }
    SUBCASE("the game is left")
    {
        // The fake still holds the callbacks of the dead syncer, so a late answer must do no harm,
        // and the lock must not outlive the syncer.
        DestroyNow(syncer.object());
        Reply(someDate);                               // too late for anyone
    }
    CHECK_FALSE(InterfaceLock::IsLocked());
}

TEST_CASE_FIXTURE(ServerTime, "a server that hangs locks the menus once, for a moment")
{
    Focus();
    Run(2);
    CHECK(InterfaceLock::IsLocked());
    Run(4, 1);
    CHECK_FALSE(InterfaceLock::IsLocked());
    server.onError();
    Run(2);
    REQUIRE(results.size() == 1);                      // nobody else is asked: the timers go by the uptime from here on
    CHECK_FALSE(results[0].success);

    // After a failure the next return to the game does not lock; one good answer makes the return
    // after it lock again.
    Focus();
    Run(2);
    CHECK_FALSE(InterfaceLock::IsLocked());
    Reply(someDate);
    Run(2);
    Focus();
    Run(2);
    CHECK(InterfaceLock::IsLocked());
}

TEST_CASE_FIXTURE(ServerTime, "when the request for the time fails, the headers of the tuned address will do")
{
    std::string method;
    const WebServer web([&](const WebServer::Request& request)
    {
        method = request.method;
        return WebServer::Page("", "200 OK", std::string("Date: ") + someDate + "\r\n");
    });
    syncer.params.timeRequestUrl = web.Url("/");
    SUBCASE("it is offline")
    {
        server.online = false;
        syncer.params.focusWaitInternetSecondsMax = 0;
        syncer.SyncTime(false);
    }
    SUBCASE("it fails")
    {
        syncer.SyncTime(false);
        Run(2);
        server.onError();
    }
    // The local server answers in real time, so the loop sleeps a millisecond per turn, for 5000
    // turns at most, and the game's clocks do not move.
    for (int i = 0; i < 5000 && results.empty(); ++i)
    {
        Run(1, 0);
        usleep(1000);
    }
    REQUIRE(results.size() == 1);
    CHECK(results[0].onlineSecondsUtc == someSeconds);
    CHECK(method == "HEAD");
}
