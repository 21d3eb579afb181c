/*
 * Puts the remembered race and its outcome into localized text. The name and target are read from
 * RaceContextData, the reason for a loss and the closing remark from RaceSummary::current.
 * RaceResultRemark needs that summary to exist and builds on WhyRaceIsLost, which also answers
 * without one. An empty string means that there is nothing to tell.
 */
#include "raceui/RaceTexts.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/texts/LocDB.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "multiplayer/Multiplayer.h"
#include "race/Race.h"
#include "race/RaceSummary.h"
#include <fmt/format.h>

std::string RaceName()
{
    if (const FreeRideInfo* road = RaceContextData::freeRideInfo())
        return LocDB::Get("#ui_freeRide_" + road->stringId);
    // The order decides: a free ride wins, then a free race with its own name, then the text under
    // this key, and last the caption of the stage's kind.
    const char* prefix = RaceContextData::IsMultiplayer() ? "#ui_mp_track_name_" : "#stage_name_";
    const std::string key = prefix + std::to_string(RaceContextData::lastStageId());
    if (const FreeRaceInfo* race = RaceContextData::freeRaceInfo())
        return race->GetName();
    return LocDB::HasKey(key) ? LocDB::Get(key) : StageUtils::GetStageCaption(RaceContextData::lastStageType());
}

std::string RaceTarget()
{
    const StageType type = RaceContextData::lastStageType();
    // A multiplayer battle with no racer or just one counts as a qualification; from two on the
    // usual target is shown.
    const bool isAlone = type == StageType::Multiplayer && MultiplayerBattle::GetRacers().size() < 2;
    return isAlone ? LocDB::Get("#ui_race_target_qualification") : StageUtils::GetStageTarget(type);
}

std::string WhyRaceIsLost()
{
    const RaceSummary* race = RaceSummary::current.get();
    if (!race || race->forceExit || !race->whyLost)    // who leaves knows why
        return {};
    return FormatText(LocDB::Get(race->whyLost), race->finishRank, FormatCash(race->driftPoints), FormatCash(race->driftPointsWanted));
}

std::string RaceResultRemark()
{
    const RaceSummary& race = *RaceSummary::current;
    const bool isWonByPlace = Info(RaceContextData::lastStageType()).isWonByPlace;
    // A time of zero or less becomes an empty string, which the branches below take as no time.
    const std::string time = race.timeSpent > 0 ? UIUtils::FormatTime(race.timeSpent) : "";
    if (!race.isCompletionSuccessful)
    {
        const std::string why = WhyRaceIsLost();
        if (const FreeRaceInfo* road = RaceContextData::freeRaceInfo())
            return FormatText(LocDB::Get("#race_result_came"), why, FreeRaceInfo::FormatDistance(race.distance, ".0"),
                              road->finishDistanceAsString(), FreeRaceInfo::DistanceUnit());
        // The time follows the reason only where place decides the race and both texts exist;
        // otherwise the reason stands alone, even if empty.
        const bool hasTime = isWonByPlace && !time.empty() && !why.empty();
        return hasTime ? why + ". " + FormatText(LocDB::Get("#race_result_time"), time) : why;
    }
    if (time.empty())
        return {};
    // A rank below 1 is no place, so then only the time is told.
    return isWonByPlace && race.finishRank >= 1 ? FormatText(LocDB::Get("#race_result_place_and_time"), race.finishRank, time)
                                                : FormatText(LocDB::Get("#race_result_time"), time);
}

std::string MaxCarClassText(int carClass)
{
    return fmt::format("{} - {}", LocDB::Get("#mp_max_car_class"), carClass);
}
