/*
 * Stores experience, the levels already rewarded and the highest level reached. SetExperience and
 * OnLoad both end by noting the level, which can only rise.
 */
#include "economy/player/ExperienceSaveData.h"
#include "data/records/RewardRecords.h"
#include "foundation/Lists.h"

DESCRIBE(ExperienceSaveData, STORED_AS("SaveData.ExperienceSaveData"), BASE(SaveDataBase), FIELD(exp), FIELD(rewardedLevels), FIELD(reachedLevel));

void ExperienceSaveData::SetExperience(int value)
{
    exp = value;
    NoteLevel();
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

// Who has reached a level keeps it when a new version asks more for it.
void ExperienceSaveData::OnLoad(SaveDataManager&)
{
    // If level 5 was reached with 700 and now asks 900, the experience is lifted to 900. NoteLevel
    // comes after, to catch levels that have become cheaper.
    for (const PlayerLevelMetaVask& level : BaseModel::QueryAll<PlayerLevelMetaVask>())
        if (level.id() <= reachedLevel)
            exp = std::max(exp, level.requiredExp);
    NoteLevel();
}

void ExperienceSaveData::NoteLevel()
{
    for (const PlayerLevelMetaVask& level : BaseModel::QueryAll<PlayerLevelMetaVask>())
        if (level.requiredExp <= exp)
            reachedLevel = std::max(reachedLevel, level.id());
}
