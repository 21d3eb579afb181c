/*
 * Small operations on several saved records. The plain setters write their record out at once, so
 * a caller need not save after them.
 */
#include "data/GameVersion.h"
#include "data/texts/LocDB.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/GuidanceSaveData.h"
#include "persistence/InputControlSaveData.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/TimeTrackerSaveData.h"

void GeneralSaveData::Set(int newRating, std::optional<std::string> response)
{
    rating = newRating;
    // Replaces the former response in any case: a call without one wipes it.
    userResponse = std::move(response);
    Save();
}

void ShownTutorialsSaveData::SetShowForOldPlayers()
{
    shownForOldPlayers = true;
    Save();
}

void ViewedMonologuesSaveData::ClearMonologueData()
{
    viewedMonologues.clear();
    Save();
}

bool LanguageSaveData::IsLanguage(std::string_view systemLanguage) const
{
    return savedLanguage == LocDB::GetLangId(systemLanguage);
}

std::set<RaceType> LocalNotificationsSaveData::GetUniqueRacesPlayed() const
{
    // The set drops repeats within and across the two sessions: {1, 2, 2} and {2, 3} give {1, 2,
    // 3}.
    std::set<RaceType> types;
    for (const std::vector<int>* session : {&specialRacesPlayedLastSession, &specialRacesPlayedPrevSession})
        for (const int type : *session)
            types.insert(RaceType(type));
    return types;
}

void TimeTrackerSaveData::FilterByName(const std::function<bool(const std::string& name)>& stays)
{
    // Keep's result decides about the writing: on false nothing is saved.
    if (Keep(stays))
        Save();
}

void TimeTrackerSaveData::AddTimerNode(const std::string& name, const TimeTrackerInfoNode& node)
{
    // Checked before the map is touched, so the timer that is already there keeps its data when
    // this throws.
    if (estimatedTimes.contains(name))
        throw std::logic_error("There is a timer of this name already: " + name);
    estimatedTimes[name] = node;
    Save();
}

// Up to 1.64.0 the game resets the controls of the first version once; later games leave them as the player set them.
void InputControlSaveData::MigrateFor(int gameVersion)
{
    // Both conditions must hold for a reset: a record still at version 1 and a game older than
    // LINEAR_1_64_1.
    if (version != 1 || gameVersion >= GameVersion::LINEAR_1_64_1)
        return;
    version = 2;
    ResetToDefaults(true);
}
