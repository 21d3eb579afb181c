/*
 * Asks for the time online and raises what each answer gives, good or bad, as a
 * TimeSyncCompleteEvent. Entering the world map, available purchases, regained focus and a
 * periodic check all lead to SyncTime, which replaces the running try. A try waits for a
 * connection, asks the game server, and turns to timeRequestUrl when m_hasServerTime comes out
 * false. Both answers pass through Sync.
 */
#include "core/TimeSyncer.h"
#include "campaign/CampaignEvents.h"
#include "core/CoreEvents.h"
#include "core/DependencyInjector.h"
#include "engine/DateTime.h"
#include "engine/Time.h"
#include "engine/ui/controls/Touches.h"
#include "engine/web/Web.h"
#include "flow/Flow.h"
#include "persistence/Protocol.h"
#include "store/StoreEvents.h"
#include <ctime>

namespace
{
// "Sun, 06 Nov 1994 08:49:37 GMT", in seconds since the year 1.
std::optional<int64_t> ReadWebDate(const std::string& text)
{
    std::tm date{};
    const char* end = strptime(text.c_str(), "%a, %d %b %Y %H:%M:%S GMT", &date);
    // Text left over after the pattern makes the date unreadable too.
    if (!end || *end)
        return std::nullopt;
    // timegm takes the fields as UTC and counts from 1970, so the seconds from year 1 to 1970 are
    // added.
    return DateTime::From(1970, 1, 1).ticks / DateTime::TicksPerSecond + timegm(&date);
}

TimeSyncCompleteEvent ReadOnlineTime(const WebAnswer& answer)
{
    if (!answer.Succeeded())
        return {.error = answer.error.empty() ? "The server refused" : answer.error, .errorResponseCode = answer.status};
    const std::optional<int64_t> seconds = ReadWebDate(answer.Header("Date"));
    if (!seconds)
        return {.error = "The answer has no readable date", .errorResponseCode = answer.status};
    return {.success = true, .onlineSecondsUtc = *seconds, .server = Protocol::GetProtocol().ServerId()};
}

bool IsConnected()
{
    return Protocol::GetProtocol().IsInternetReachable() && Protocol::GetProtocol().IsOnline();
}
}

void TimeSyncer::Awake()
{
    m_worldMapEntered = GlobalEventSystem<EnterToWorldMapRootEvent>::Subscribe([this](auto&) { UpdateState(true, false); });
    m_purchasesAvailable = GlobalEventSystem<PurchasesNowAvailable>::Subscribe([this](auto&) { UpdateState(false, true); });
}

void TimeSyncer::Update()
{
    if (m_rareUpdate.IsReady(Time::Delta()))
        UpdateState(false, false);
}

void TimeSyncer::OnApplicationFocus(bool focused)
{
    // Reachability is not asked here, since the try itself waits for a connection.
    if (focused && syncAllowed())
        SyncTime(true);
}

bool TimeSyncer::syncAllowed()
{
    return IsOnWorldMap();
}

void TimeSyncer::UpdateState(bool withUI, bool force)
{
    if (Protocol::GetProtocol().IsInternetReachable() && (syncAllowed() || force))
        SyncTime(withUI);
}

void TimeSyncer::SyncTime(bool withUI)
{
    m_try.Stop();
    m_watchdog.Stop();
    m_lock.Stop();
    m_try = Try(withUI);
}

// Only for a moment: the player must not be kept out of the menus by a server that hangs.
Task TimeSyncer::LockMenus()
{
    constexpr double mostSeconds = 3;
    const InterfaceLock lock(InterfaceLock::Sign::Waiting);
    co_await Until([this, end = Time::RealTime() + mostSeconds] { return !m_try.IsRunning() || Time::RealTime() >= end; });
}

Task TimeSyncer::Try(bool withUI)
{
    co_await EndOfFrame();
    // Menus are locked only if a request has succeeded since the last try began, so a silent
    // server does not hold the player up again. The flag is used up even without UI.
    if (std::exchange(m_isAnswered, false) && withUI && Protocol::GetProtocol().IsInternetReachable())
        m_lock = LockMenus();
    for (int second = 0; second < params.focusWaitInternetSecondsMax && !IsConnected(); ++second)
        co_await RealSeconds(1);
    // Started after the wait for a connection, which therefore does not count towards the limit.
    m_watchdog = EndTryInTime();

    AskGameServer();
    // Empty means still waiting, true that Sync got a time, false that the other address is to be
    // asked.
    co_await Until([this] { return m_hasServerTime.has_value(); });
    if (*m_hasServerTime)
        co_return;
    if (params.timeRequestUrl.empty())
    {
        // Goes through Sync so that subscribers hear of the failure as well.
        Sync({.result = WebResult::ConnectionFailed, .error = "The server does not tell the time"});
        co_return;
    }
    const AwaitedAnswer answer;
    Protocol::GetProtocol().SendOnce({.url = params.timeRequestUrl, .method = WebMethod::Head}, answer.Receiver());
    co_await answer.Arrival();
    Sync(*answer);
}

Task TimeSyncer::EndTryInTime()
{
    co_await RealSeconds(params.requestDateWaitTimeSeconds);
    m_try.Stop();
}

// An answer without a readable time is a result too: then nobody else is asked, and the watchdog ends the try.
void TimeSyncer::AskGameServer()
{
    m_hasServerTime.reset();
    if (!Protocol::GetProtocol().IsOnline())
    {
        m_hasServerTime = false;
        return;
    }
    // Each request keeps its own number: once request 6 is out, a late answer to 5 is dropped.
    // Stopping the try does not change the number, so an answer after the watchdog still counts.
    const auto isStillAwaited = [self = Ref<TimeSyncer>(this), number = ++m_tries] { return self && self->m_tries == number; };
    Protocol::GetProtocol().GetTime(
        [this, isStillAwaited](const WebAnswer& answer)
        {
            if (isStillAwaited() && Sync(answer))
                m_hasServerTime = true;
        },
        [this, isStillAwaited]
        {
            if (isStillAwaited())
                m_hasServerTime = false;
        });
}

void TimeSyncer::SyncTime(const WebAnswer& answer)
{
    if (TimeSyncer* syncer = DependencyInjector::Resolve<TimeSyncer>())
        syncer->Sync(answer);
}

bool TimeSyncer::Sync(const WebAnswer& answer)
{
    // An answer without a readable date counts here too, as the server did respond.
    m_isAnswered |= answer.Succeeded();
    // Any answer, even a failed one, puts the next periodic check off by a full period.
    m_rareUpdate.Reset(float(params.updateStateRequestPeriodSeconds));
    const TimeSyncCompleteEvent result = ReadOnlineTime(answer);
    GlobalEventSystem<TimeSyncCompleteEvent>::Raise(result);
    return result.success;
}
