#include "data/texts/LocDB.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/GuidanceSaveData.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/TimeTrackerSaveData.h"

void GeneralSaveData::Set(int newRating, std::optional<std::string> response)
{
    rating = newRating;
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
    std::set<RaceType> types;
    for (const std::vector<int>* session : {&specialRacesPlayedLastSession, &specialRacesPlayedPrevSession})
        for (const int type : *session)
            types.insert(RaceType(type));
    return types;
}

void TimeTrackerSaveData::FilterByName(const std::function<bool(const std::string& name)>& stays)
{
    if (Keep(stays))
        Save();
}

void TimeTrackerSaveData::AddTimerNode(const std::string& name, const TimeTrackerInfoNode& node)
{
    if (estimatedTimes.contains(name))
        throw std::logic_error("There is a timer of this name already: " + name);
    estimatedTimes[name] = node;
    Save();
}
