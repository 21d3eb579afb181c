#include "race/Race.h"
#include "data/records/StageRecords.h"

bool RaceContextData::IsLastRaceCarHardcoded() { return RaceTypeTraits::IsRaceCarHardcoded(lastRaceType); }
bool RaceContextData::IsLastRaceBoundToLinearCampaign() { return RaceTypeTraits::IsRaceBoundToLinearCampaign(lastRaceType); }

bool RaceTypeTraits::IsRaceBoundToLinearCampaign(RaceType type)
{
    return type == RaceType::Race || IsRaceCarHardcoded(type);
}
