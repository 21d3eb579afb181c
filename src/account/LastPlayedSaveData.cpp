#include "account/LastPlayedSaveData.h"
#include "engine/DateTime.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "foundation/CryptUtils.h"
#include <algorithm>

DESCRIBE(LastPlayedSaveData, STORED_AS("SaveData.LastPlayedSaveData"), BASE(SaveDataBase), FIELD(times), FIELD(isPlayedSince),
         FIELD(begunAt));

static int64_t Now()
{
    return Time::UtcTicks() / DateTime::TicksPerSecond;
}

bool LastPlayedSaveData::IsLaterThan(const LastPlayedSaveData& other) const
{
    return isPlayedSince || times.empty() || std::ranges::any_of(times, [&other](const auto& entry)
    {
        const auto known = other.times.find(entry.first);
        return known == other.times.end() || known->second < entry.second;
    });
}

bool LastPlayedSaveData::HasBeenSameAs(const LastPlayedSaveData& other) const
{
    return std::ranges::any_of(times, [&other](const auto& entry) { return other.times.contains(entry.first); });
}

void LastPlayedSaveData::NotePlay()
{
    if (!std::exchange(isPlayedSince, true))
        Save();
}

// Who copies his whole folder has two computers all the same, and who has begun anew plays another game.
void LastPlayedSaveData::SetTime()
{
    if (!std::exchange(isPlayedSince, false) && !times.empty())
        return;
    int64_t& time = times[CryptUtils::CalcMD5(fmt::format("{} {} {}", DeviceMark(), GetFolders().data.string(), begunAt))];
    time = std::max(time + 1, Now());
    Save();
}

void LastPlayedSaveData::TakePlaceOf(const LastPlayedSaveData& other)
{
    for (const auto& [computer, time] : other.times)
        if (time > times[computer])
        {
            times[computer] = time;
            isPlayedSince = true;                      // so it is later than either
            Save();
        }
}

// It has been the same as any copy of that one, but is later than none.
void LastPlayedSaveData::BeginAnewAfter(const LastPlayedSaveData& other)
{
    for (const auto& [computer, time] : other.times)
        times[computer] = 0;
    begunAt = Now();
    isPlayedSince = true;
}

void LastPlayedSaveData::Forget()
{
    times.clear();
    Save();
}
