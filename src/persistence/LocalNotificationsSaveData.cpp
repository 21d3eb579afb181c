/*
 * Gathers the race kinds of the current session without repeats and hands them on when a new one
 * begins.
 */
#include "persistence/LocalNotificationsSaveData.h"

DESCRIBE(LocalNotificationsSaveData, STORED_AS("SaveData.LocalNotificationsSaveData"), BASE(SaveDataBase),
         FIELD(specialRacesPlayedLastSession), FIELD(specialRacesPlayedPrevSession));

void LocalNotificationsSaveData::AddPlayedRaceType(RaceType raceType)
{
    if (std::ranges::find(specialRacesPlayedLastSession, int(raceType)) != specialRacesPlayedLastSession.end())
        return;
    specialRacesPlayedLastSession.push_back(int(raceType));
    Save();
}

void LocalNotificationsSaveData::NewSession()
{
    // With {3, 7} now and {1} before, this leaves {} and {3, 7}.
    specialRacesPlayedPrevSession = std::exchange(specialRacesPlayedLastSession, {});
    Save();
}
