#include "core/GameClock.h"
#include "engine/DateTime.h"
#include "engine/PlainJson.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"

struct KeptTime                                        // the last moment that is known of a run
{
    int64_t uptimeMs = 0, utcTicks = 0;                // as the game had them
    int64_t deviceUptimeMs = 0, deviceUtcTicks = 0;
    std::string bootId;
    std::vector<MissedTime> missed;
};

DESCRIBE(MissedTime, FIELD(uptime), FIELD(byDate), FIELD(most), FIELD(boot));
DESCRIBE(KeptTime, FIELD(uptimeMs), FIELD(utcTicks), FIELD(deviceUptimeMs), FIELD(deviceUtcTicks), FIELD(bootId), FIELD(missed));

static constexpr const char* keptTimeKey = "GameClock";
static constexpr int64_t ticksInMs = DateTime::TicksPerSecond / 1000;
static constexpr int64_t aDay = 24 * 3600 * DateTime::TicksPerSecond;

static std::optional<int64_t> MsSinceByUptime(const KeptTime& last)    // nothing after a boot
{
    Clocks& device = Time::Device();
    if (last.bootId.empty() || device.BootId() != last.bootId)
        return std::nullopt;
    return std::max<int64_t>(device.UptimeMs() - last.deviceUptimeMs, 0);
}

static int64_t MsSinceByDate(const KeptTime& last)
{
    return TicksPassedByDate({last.utcTicks}, {last.deviceUtcTicks}, {Time::Device().UtcTicks()}) / ticksInMs;
}

// A shared server will tell how long the game was closed. Until then no wait ends by the date alone. But the server's may be put
// right meanwhile, so the computer's own sets the limit, and where that makes no sense, a day.
void GameClock::GoOn(bool isServerShared)
{
    KeptTime last;
    if (FromPlainJson(SettingsStore().GetText(keptTimeKey), last))
    {
        const std::optional<int64_t> byUptime = MsSinceByUptime(last);
        const int64_t away = byUptime ? *byUptime : MsSinceByDate(last);
        Time::GoOnFrom(last.uptimeMs + (isServerShared ? byUptime.value_or(0) : away), last.utcTicks + away * ticksInMs);
        m_missed = last.missed;
        if (isServerShared && !byUptime)
            m_missed.push_back({last.uptimeMs / 1000, away / 1000, (away > 0 ? away : aDay / ticksInMs) / 1000, Time::Device().BootId()});
        constexpr size_t mostKept = 30;                // for a career that rests meanwhile
        if (m_missed.size() > mostKept)
            m_missed.erase(m_missed.begin());
    }
    else                                               // or a profile without its settings would take this uptime for its own
    {
        Time::GoOnFrom(0, Time::UtcTicks());
        m_isNew = true;
    }
    Keep();
}

void GameClock::BeginAt(int64_t utcSeconds)
{
    if (!m_isNew)
        return;
    Time::GoOnFrom(Time::UptimeMs(), utcSeconds * DateTime::TicksPerSecond);
    Keep();
}

std::vector<MissedTime> GameClock::TakeMissedTimes()
{
    constexpr const char* lastKey = "last missed time";
    const std::string last = ProfileStore().GetText(lastKey, "none");
    const auto toldBefore = std::ranges::find(m_missed.rbegin(), m_missed.rend(), last, &MissedTime::boot);
    const std::vector<MissedTime> missed(toldBefore.base(), m_missed.end());
    if (!missed.empty())
        ProfileStore().SetText(lastKey, missed.back().boot);
    return missed;
}

void GameClock::Update()
{
    constexpr double period = 30;                      // seconds that a crash can take from who also sets back the date
    if (Time::RealTime() >= m_keptAt + period)
        Keep();
}

void GameClock::Keep()
{
    m_keptAt = Time::RealTime();
    Clocks& device = Time::Device();
    const KeptTime now{Time::UptimeMs(), Time::UtcTicks(), device.UptimeMs(), device.UtcTicks(), device.BootId(), m_missed};
    SettingsStore().SetText(keptTimeKey, ToPlainJson(now));
    SettingsStore().Flush();
}
