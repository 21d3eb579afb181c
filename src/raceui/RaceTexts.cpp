#include "raceui/RaceTexts.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/texts/LocDB.h"
#include "race/modes/BaseRace.h"

std::string RaceName()
{
    if (const FreeRideInfo* road = RaceContextData::freeRideInfo())
        return LocDB::Get("#ui_freeRide_" + road->stringId);
    const char* prefix = RaceContextData::IsMultiplayer() ? "#ui_mp_track_name_" : "#stage_name_";
    const std::string key = prefix + std::to_string(RaceContextData::lastStageId());
    if (const FreeRaceInfo* race = RaceContextData::freeRaceInfo())
        return race->GetName();
    return LocDB::HasKey(key) ? LocDB::Get(key) : StageUtils::GetStageCaption(RaceContextData::lastStageType());
}

std::string WhyRaceIsLost()
{
    const RaceManager* race = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
    const RacerCarRaceInfo* player = race ? race->GetPlayerCarRaceInfo() : nullptr;
    if (!player)
        return {};
    const auto* timed = dynamic_cast<const TimeLimitedRace*>(race->currentRace());
    if (timed && timed->isTimeOver())
        return LocDB::Get("#ui_race_lost_time");
    const StageKind& kind = Info(RaceContextData::lastStageType());
    if (kind.isPursuit)
    {
        const auto gotAway = [race, player](const RacerCarRaceInfo& racer)
        { return &racer != player && !racer.failed && race->HasCrossedFinish(racer); };
        return LocDB::Get(std::ranges::any_of(race->GetAllRaceInfo(), gotAway) ? "#ui_race_lost_escaped" : "#ui_race_lost_roof");
    }
    const char* why = kind.whyLost;
    return why ? FormatText(LocDB::Get(why), player->position) : "";
}
