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
    m_saves = &Service<SaveDataProxy>().Get<ExperienceSaveData>();
    m_saves->SetExperience(ClampMaxXP(m_saves->exp));
}

void PlayerManager::AddExperience(int amount)
{
    const int levelBefore = GetCurrentLevel();
    m_saves->SetExperience(ClampMaxXP(AddAmounts(m_saves->exp, amount)));
    SafeCall([&] { PlayerExperienceChangedEvent.Raise(m_saves->exp); });
    const int level = GetCurrentLevel();
    if (level <= levelBefore)
        return;
    GameNotifyManager::Add<GameEvent_LevelUp>(level);
    SafeCall([&] { PlayerLevelChangedEvent.Raise(level); });
}

int PlayerManager::GetCurrentExperience() const
{
    return m_saves->exp;
}

float PlayerManager::GetRequiredExperience() const
{
    for (size_t i = 1; i < PlayerLevels().size(); ++i)
        if (PlayerLevels()[i].requiredExp > m_saves->exp)
            return float(PlayerLevels()[i].requiredExp);
    return 1;
}

float PlayerManager::GetPreviouslyRequiredExperience() const
{
    const std::vector<PlayerLevelMetaVask>& levels = PlayerLevels();
    for (size_t i = 1; i + 1 < levels.size(); ++i)
        if (levels[i].requiredExp <= m_saves->exp && m_saves->exp < levels[i + 1].requiredExp)
            return float(levels[i].requiredExp);
    return 1;
}

float PlayerManager::GetExperienceRatio() const
{
    const float from = GetPreviouslyRequiredExperience(), to = GetRequiredExperience();
    return IsMaxLevelReached() || to <= from ? 1 : std::max((float(m_saves->exp) - from) / (to - from), 0.f);
}

int PlayerManager::GetCurrentLevel(int xp)
{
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
    return PlayerLevels()[size_t(level - 1)].requiredExp;
}

int PlayerManager::GetMaxPlayerLevel()
{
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
    return std::clamp(value, 0, GetMaxExperience());
}
