/*
 * Registers the saved VIP entries and banks time for levels under the current one:
 * GetOrCreateVIPLevel finds the entry, AddTimeDuration adds to it.
 */
#include "store/VIPStateSaveData.h"
#include <algorithm>

DESCRIBE(VIPLevelState, STORED_AS("SaveData.VIPLevelState"), FIELD(level), FIELD(isPermanent), FIELD(savedTimerEstimate),
         FIELD(savedTimerDuration));
DESCRIBE(VIPStateSaveData, STORED_AS("SaveData.VIPStateSaveData"), BASE(SaveDataBase), FIELD(vipScore), FIELD(vipStatuses));

void VIPLevelState::SaveTimer(int64_t duration, int64_t estimate)
{
    savedTimerDuration = duration;
    savedTimerEstimate = estimate;
}

// Permanence is never taken back here, and a permanent entry ignores added time. Otherwise whole
// and remaining grow alike: 100 and 40 plus 50 become 150 and 90.
void VIPLevelState::AddTimeDuration(bool permanent, int64_t duration)
{
    isPermanent |= permanent;
    if (!isPermanent)
        SaveTimer(savedTimerDuration + duration, savedTimerEstimate + duration);
}

VIPLevelState& VIPStateSaveData::GetOrCreateVIPLevel(int level)
{
    if (std::ranges::count(vipStatuses, level, &VIPLevelState::level) == 0)
    {
        AddVIPLevel(level);
        // Keeps the highest level last, where currentVIPLevel reads it. Sorting moves entries,
        // hence the search afterwards.
        std::ranges::stable_sort(vipStatuses, {}, &VIPLevelState::level);
    }
    return *std::ranges::find(vipStatuses, level, &VIPLevelState::level);
}
