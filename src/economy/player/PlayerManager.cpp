/*
 * Adds experience and derives the level and the progress bar from it and the level table.
 * AddExperience saves first, then raises the experience event, queues a notice per new level and
 * raises the level event last. The table must be in ascending order, because the searches stop at
 * the first level that asks too much.
 */
#include "economy/player/PlayerManager.h"
#include "core/Service.h"
#include "data/records/RewardRecords.h"
#include "economy/Amounts.h"
#include "economy/player/ExperienceSaveData.h"
#include "foundation/SafeCall.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"

static const std::vector<PlayerLevelMetaVask>& PlayerLevels()          // ascending
{
    return BaseModel::QueryAll<PlayerLevelMetaVask>();
}

void PlayerManager::Awake()
{
    m_saves = &Record<ExperienceSaveData>();
}

// Another server's table may end below what the player has earned. That stays his.
void PlayerManager::AddExperience(int amount)
{
    // If the table ends at 1000 and 1200 is already earned, the limit is 1200: nothing is lost,
    // but nothing more is added.
    const int levelBefore = GetCurrentLevel(), most = std::max(GetMaxExperience(), m_saves->exp);
    m_saves->SetExperience(std::min(AddAmounts(m_saves->exp, amount), most));
    SafeCall([&] { PlayerExperienceChangedEvent.Raise(GetCurrentExperience()); });
    const int level = GetCurrentLevel();
    if (level <= levelBefore)
        return;
    // Going from level 3 to 5 queues notices for 4 and 5.
    for (int reached = levelBefore + 1; reached <= level; ++reached)   // a chapter may bring two, and each pays
        GameNotifyManager::Add<GameEvent_LevelUp>(reached);
    SafeCall([&] { PlayerLevelChangedEvent.Raise(level); });
}

int PlayerManager::GetCurrentExperience() const
{
    return ClampMaxXP(m_saves->exp);
}

float PlayerManager::GetRequiredExperience() const
{
    const int earned = GetCurrentExperience();
    for (size_t i = 1; i < PlayerLevels().size(); ++i)
        if (PlayerLevels()[i].requiredExp > earned)
            return float(PlayerLevels()[i].requiredExp);
    return 1;
}

float PlayerManager::GetPreviouslyRequiredExperience() const
{
    const std::vector<PlayerLevelMetaVask>& levels = PlayerLevels();
    const int earned = GetCurrentExperience();
    // The first level is never matched, so the bar starts at 1 there. The last is left out too,
    // having no next level to compare with.
    for (size_t i = 1; i + 1 < levels.size(); ++i)
        if (levels[i].requiredExp <= earned && earned < levels[i + 1].requiredExp)
            return float(levels[i].requiredExp);
    return 1;
}

float PlayerManager::GetExperienceRatio() const
{
    const float from = GetPreviouslyRequiredExperience(), to = GetRequiredExperience();
    // With levels at 0, 100 and 300, 150 earned gives (150 - 100) / (300 - 100) = 0.25. At 0
    // earned the start of 1 would make the ratio negative, hence the lower limit.
    return IsMaxLevelReached() || to <= from ? 1 : std::max((float(GetCurrentExperience()) - from) / (to - from), 0.f);
}

int PlayerManager::GetCurrentLevel(int xp)
{
    // Level 1 is the answer even for an empty table.
    int reached = 1;
    for (const PlayerLevelMetaVask& level : PlayerLevels())
    {
        if (level.requiredExp > xp)
            break;
        reached = level.id();
    }
    return reached;
}

std::optional<int> PlayerManager::GetRequiredExperienceForLevel(int level)
{
    if (level < 1 || level > int(PlayerLevels().size()))
        return {};
    // Takes the level as a position, so ids must run from 1 without gaps.
    return PlayerLevels()[size_t(level - 1)].requiredExp;
}

int PlayerManager::GetMaxPlayerLevel()
{
    // The maximum of an empty range is undefined, so that case is answered first.
    return PlayerLevels().empty() ? -1 : std::ranges::max(PlayerLevels(), {}, &PlayerLevelMetaVask::id).id();
}

int PlayerManager::GetMaxExperience()
{
    int most = 0;
    for (const PlayerLevelMetaVask& level : PlayerLevels())
        most = std::max(most, level.requiredExp);
    return most;
}

int PlayerManager::ClampMaxXP(int value)
{
    // GetMaxExperience starts from 0, so the upper bound is never below the lower one, as clamp
    // requires.
    return std::clamp(value, 0, GetMaxExperience());
}
