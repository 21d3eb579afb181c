#include "account/LastPlayedSaveData.h"
#include "engine/DateTime.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "foundation/Texts.h"
#include "persistence/Career.h"
#include "persistence/Protocol.h"
#include <algorithm>
#include <sys/stat.h>

DESCRIBE(LastPlayedSaveData, STORED_AS("SaveData.LastPlayedSaveData"), BASE(SaveDataBase), FIELD(times), FIELD(givenUp));

// What this computer knows of itself lies in the settings, which stay when the profile is put back from a backup. Where the whole folder
// was put back or copied it knows nothing: the system notes when a file came there, and which it is.
static std::string KeyOnThisComputer(const char* what)
{
    struct stat key = {}, settings = {};
    stat((GetFolders().data / "preferences.key").c_str(), &key);       // never changes
    stat((GetFolders().data / "settings.db").c_str(), &settings);      // always does, so no program leaves it as it is
    return fmt::format("{} in {}, {}.{} {}", what, Career::Folder().filename().string(),
                       key.st_ctim.tv_sec, key.st_ctim.tv_nsec, settings.st_ino);
}

static int64_t LastCopyFromHere()
{
    return ParseNumber<int64_t>(SettingsStore().GetText(KeyOnThisComputer("last copy"))).value_or(0);
}

int64_t LastPlayedSaveData::TimeOn(const std::string& computer) const
{
    int64_t latest = 0;
    for (const auto* known : {&times, &givenUp})
        if (const auto found = known->find(computer); found != known->end())
            latest = std::max(latest, found->second);
    return latest;
}

bool LastPlayedSaveData::IsLaterThan(const LastPlayedSaveData& other) const
{
    return times.empty() ||
           std::ranges::any_of(times, [&other](const auto& entry) { return entry.second > other.TimeOn(entry.first); });
}

bool LastPlayedSaveData::HasBeenSameAs(const LastPlayedSaveData& other) const
{
    return std::ranges::any_of(times, [&other](const auto& entry) { return other.times.contains(entry.first); });
}

bool LastPlayedSaveData::HasBegunAnewAfter(const LastPlayedSaveData& other) const
{
    return std::ranges::any_of(times, [&other](const auto& entry) { return entry.second == 0 && other.TimeOn(entry.first) > 0; });
}

// A profile that is older than the last copy from here was put back. What he plays now has not grown from that copy, so from now on this
// counts as another computer.
void LastPlayedSaveData::NotePlay()
{
    const std::string nameKey = KeyOnThisComputer("plays as");
    std::string computer = SettingsStore().GetText(nameKey);
    const int64_t lastCopy = LastCopyFromHere();
    if (computer.empty() || TimeOn(computer) < lastCopy)
        SettingsStore().SetText(nameKey, computer = RandomId());
    times[computer] = std::max({TimeOn(computer) + 1, lastCopy + 1, Time::UtcTicks() / DateTime::TicksPerSecond});
    Save();
}

void LastPlayedSaveData::NoteCopy()
{
    if (times.empty())
        NotePlay();
    const int64_t time = TimeOn(SettingsStore().GetText(KeyOnThisComputer("plays as")));
    SettingsStore().SetText(KeyOnThisComputer("last copy"), std::to_string(std::max(time, LastCopyFromHere())));
    SettingsStore().Flush();
}

void LastPlayedSaveData::TakePlaceOf(const LastPlayedSaveData& other)
{
    bool isOlder = false;
    for (const auto& [computer, time] : other.times)
        if (time > TimeOn(computer))
        {
            times[computer] = time;
            isOlder = true;
        }
    if (isOlder)
        NotePlay();                                    // so it is later than either
    NoteGivenUp(other);
}

void LastPlayedSaveData::NoteGivenUp(const LastPlayedSaveData& other)
{
    for (const auto* known : {&other.times, &other.givenUp})
        for (const auto& [computer, time] : *known)
            if (time > TimeOn(computer))
            {
                givenUp[computer] = time;
                Save();
            }
}

// It has been the same as any copy of that one, but is later than none.
void LastPlayedSaveData::BeginAnewAfter(const LastPlayedSaveData& other)
{
    givenUp = other.givenUp;
    for (const auto& [computer, time] : other.times)
        times[computer] = 0;
    NotePlay();
}

void LastPlayedSaveData::Forget()
{
    times.clear();
    Save();
}
