#pragma once
#include "core/SaveData.h"
#include <set>

enum class RaceType : int;

// Which kinds of special races the player drove in this run of the game and in the one before.
struct LocalNotificationsSaveData : SaveDataBase
{
    std::vector<int> specialRacesPlayedLastSession;    // by the number of the RaceType
    std::vector<int> specialRacesPlayedPrevSession;

    void AddPlayedRaceType(RaceType raceType);
    void NewSession();

    // Spare: spare/Records.cpp
    std::set<RaceType> GetUniqueRacesPlayed() const;
};
