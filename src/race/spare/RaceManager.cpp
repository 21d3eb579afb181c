/*
 * Gives access to the racers' records. An index out of range gives null, and ForEach leaves out
 * failed racers unless asked to include them.
 */
#include "race/RaceManager.h"

RacerCarRaceInfo* RaceManager::GetRaceInfoByIndex(int index) const
{
    return index >= 0 && index < racersCount() ? &GetAllRaceInfo()[size_t(index)] : nullptr;
}

void RaceManager::ForEach(const std::function<void(RacerCarRaceInfo&)>& action, bool includeFailed) const
{
    for (RacerCarRaceInfo& info : GetAllRaceInfo())
        if (includeFailed || !info.failed)
            action(info);
}
