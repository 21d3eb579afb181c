// The player's level, money and rewards.
#include "core/GameSpace.h"
#include "data/records/StageRecords.h"
#include "economy/RewardManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/money/MoneySaveData.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/player/PlayerManager.h"
#include <fmt/format.h>

// Chapters of other campaigns, and chapters without a reward row, add nothing, so an unknown
// campaign gives a default DropReward.
DropReward RewardManager::GetTimedEventReward(int campaignId)
{
    DropReward sum;
    for (const RaceChainMetaVask& chapter : BaseModel::QueryAll<RaceChainMetaVask>())
        if (const ChapterRewardMeta* row = GetChapterReward(chapter.id()); row && chapter.campaignId == campaignId)
            sum.Add(row->dropReward);
    return sum;
}

GameSpaceType IGameMoney::space() const
{
    // The space is told by address: the object that MoneyManager::main() returns is Main, and a
    // wallet at another address counts as TimedEvent.
    return this == &MoneyManager::main() ? GameSpaceType::Main : GameSpaceType::TimedEvent;
}

void ExperienceSaveData::Reset()
{
    rewardedLevels.clear();
    reachedLevel = 0;
    SetExperience(0);
}

void PlayerManager::ResetLevel()
{
    // The record is reset before the events go out, so a listener that reads it finds the cleared
    // values.
    m_saves->Reset();
    PlayerExperienceChangedEvent.Raise(0);
    PlayerLevelChangedEvent.Raise(1);
}

std::string MoneySaveData::ToString() const
{
    return fmt::format("[Main] Money: {}, Gold: {}", money, gold);
}
