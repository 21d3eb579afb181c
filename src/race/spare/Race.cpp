/*
 * Answers questions about race types and derives a race's options from its stage. The questions
 * about the last race pass its type on to RaceTypeTraits.
 */
#include "race/Race.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "race/modes/BaseRace.h"
#include "race/spare/RaceOptions.h"

bool RaceContextData::IsLastRaceCarHardcoded() { return RaceTypeTraits::IsRaceCarHardcoded(lastRaceType); }
bool RaceContextData::IsLastRaceBoundToLinearCampaign() { return RaceTypeTraits::IsRaceBoundToLinearCampaign(lastRaceType); }

bool RaceTypeTraits::IsRaceBoundToLinearCampaign(RaceType type)
{
    return type == RaceType::Race || IsRaceCarHardcoded(type);
}

RaceOptions BaseRace::GetRaceOptions() const
{
    return RaceOptions(stage());
}

RaceOptions::RaceOptions(const StageMetaVask& stage)
{
    SetFlag(PoliceMode, Info(stage.stageType).isPolice);
    // This bit lies above those in All, so it is off unless set here; PoliceMode is in All and
    // must be cleared for other stages.
    SetFlag(Multiplayer, stage.stageType == StageType::Multiplayer);
}
