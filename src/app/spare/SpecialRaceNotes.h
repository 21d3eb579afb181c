#pragma once
// What a reminder of special races would say.
#include "app/PushNotes.h"

struct PushNotificationContent
{
    static std::string MakeSpecialRaceTitle(RaceType raceType);
    static std::string MakeSpecialRaceMessage(RaceType raceType);
};
