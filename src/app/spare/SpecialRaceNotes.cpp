/*
 * Chooses the id, title and message of a special race reminder by race type, with a general
 * fallback for types that have none of their own.
 */
#include "app/spare/SpecialRaceNotes.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "race/Race.h"

int PushNotificationIds::MakeSpecialRaceId(RaceType raceType)
{
    // A special type adds its enum value, which keeps the ids apart; any other type gets plain
    // SPECIAL_RACE.
    return SPECIAL_RACE + (RaceTypeTraits::IsRaceSpecial(raceType) ? int(raceType) : 0);
}

std::string PushNotificationContent::MakeSpecialRaceTitle(RaceType type)
{
    using enum RaceType;
    return LocDB::Get(type == XRace        ? "#locnot_special_xrace_title"
                      : type == MonoRace   ? "#locnot_special_monorace_title"
                      : type == RandomRace ? "#locnot_special_randomrace_title"
                                           : "#locnot_special_race_title");
}

std::string PushNotificationContent::MakeSpecialRaceMessage(RaceType type)
{
    using enum RaceType;
    // Null for other types, whose message then gets the word Error in place of a name.
    const char* key = type == XRace ? "#xrace" : type == MonoRace ? "#mono_race" : type == RandomRace ? "#random_race" : nullptr;
    return FormatText(LocDB::Get("#locnot_special_race_message"), key ? LocDB::Get(key) : "Error");
}
