#include "economy/player/ExperienceSaveData.h"
#include "foundation/Lists.h"

DESCRIBE(ExperienceSaveData, STORED_AS("SaveData.ExperienceSaveData"), BASE(SaveDataBase), FIELD(exp), FIELD(rewardedLevels));

void ExperienceSaveData::SetExperience(int value)
{
    exp = value;
    Save();
}

bool ExperienceSaveData::IsLevelRewarded(int level) const
{
    return std::ranges::count(rewardedLevels, level) > 0;
}

void ExperienceSaveData::SetLevelRewarded(int level)
{
    if (AddOnce(rewardedLevels, level))
        Save();
}
