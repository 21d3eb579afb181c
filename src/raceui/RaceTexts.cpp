#include "raceui/RaceTexts.h"
#include "campaign/StageUtils.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "race/modes/BaseRace.h"

std::string RaceName()
{
    const std::string key = fmt::format("#stage_name_{}", RaceContextData::lastStageId());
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
    switch (RaceContextData::lastStageType())
    {
    case StageType::Knockout: return LocDB::Get("#ui_race_lost_knockout");
    case StageType::CleanRide: return LocDB::Get("#ui_race_lost_cleanride");
    case StageType::Drift: return LocDB::Get("#ui_race_lost_drift");
    case StageType::Points: return LocDB::Get("#ui_race_lost_points");
    case StageType::Race:
    case StageType::Duel: return FormatText(LocDB::Get("#ui_race_lost_place"), player->position);
    default: return {};
    }
}
