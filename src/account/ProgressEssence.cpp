#include "account/ProgressEssence.h"
#include "core/DependencyInjector.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/items/InventorySaveData.h"
#include "economy/money/MoneySaveData.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "foundation/Numbers.h"
#include "services/StatisticsSaveData.h"
#include "store/VIPStateSaveData.h"

namespace
{
struct Possession
{
    int ProgressEssence::*amount;
    int few;                                           // who has less than that would not miss it
    const char* text;
};

constexpr Possession possessions[] = {
    {&ProgressEssence::level,       5,      "#sync_lost_levels"}, {&ProgressEssence::xp,    2'000, "#sync_lost_xp"},
    {&ProgressEssence::money,       200'000, "#sync_lost_coins"},  {&ProgressEssence::gold,  50,    "#sync_lost_gold"},
    {&ProgressEssence::cars,        1,      "#ui_sync_compare_cars"}, {&ProgressEssence::carsRaiting, 500, "#ui_sync_compare_ratings"},
    {&ProgressEssence::stagesWon,   5,      "#sync_compare_wins"}, {&ProgressEssence::items, 10,   "#sync_compare_items"},
    {&ProgressEssence::vipLevel,    1,      "#sync_lost_vip"},
};
}

template<class T>
static const T* RecordAmong(const SaveRecords& records)
{
    const auto* record = records.Find(TypeOf<T>()->name);
    return record ? dynamic_cast<const T*>(record->get()) : nullptr;
}

std::optional<ProgressEssence> ProgressEssence::Extract(const SaveRecords& records)
try
{
    ProgressEssence progress;
    if (const auto* experience = RecordAmong<ExperienceSaveData>(records))
    {
        progress.xp = experience->exp;
        progress.level = PlayerManager::GetCurrentLevel(experience->exp);
    }
    if (const auto* wallet = RecordAmong<MoneySaveData>(records))
    {
        progress.money = wallet->money;
        progress.gold = wallet->gold;
    }
    if (const auto* cars = RecordAmong<PlayerCarsSaveData>(records))
    {
        progress.cars = cars->GetNumberOfPurchasedCars();
        if (UpgradeService* upgrades = DependencyInjector::Resolve<UpgradeService>())
            progress.carsRaiting = upgrades->GetOverallOwnedCarsRatingFromSave(*cars);
    }
    if (const auto* vip = RecordAmong<VIPStateSaveData>(records))
        progress.vipLevel = vip->currentVIPLevel();
    if (const auto* stages = RecordAmong<StageStatisticsSaveData>(records))
        progress.stagesWon = int(std::ranges::count_if(stages->stageStats, [](const auto& stage)
        {
            return stage.second.Get(StageStatsType::TriesSuccess) > 0;
        }));
    if (const auto* inventory = RecordAmong<InventorySaveData>(records))
        for (const InventoryItemPtr& item : inventory->items)
            progress.items = AddAmounts(progress.items, item ? item->count : 0);
    return progress;
}
catch (const std::exception& error)
{
    LogWarning(fmt::format("Cannot extract profile Essence: {}", error.what()));
    return std::nullopt;
}

bool ProgressEssence::IsLinearGrowFrom(const ProgressEssence& other) const
{
    return xp >= other.xp && level >= other.level && cars >= other.cars && carsRaiting >= other.carsRaiting;
}

bool ProgressEssence::operator>(const ProgressEssence& other) const
{
    return !other.IsLinearGrowFrom(*this) || vipLevel > other.vipLevel;
}

float ProgressEssence::LossAgainst(const ProgressEssence& kept) const
{
    float loss = 0;
    for (const Possession& kind : possessions)
        loss += std::max(float(this->*kind.amount) - float(kept.*kind.amount), 0.f) / float(std::max(this->*kind.amount, kind.few));
    return loss;
}

// Playing brings what operator> looks at. Where neither is ahead, or each in something, all that he has decides.
bool ProgressEssence::IsRicherThan(const ProgressEssence& other) const
{
    const bool isAhead = *this > other;
    return isAhead != (other > *this) ? isAhead : LossAgainst(other) > other.LossAgainst(*this);
}

std::string ProgressEssence::TextOfLoss(const ProgressEssence& kept) const
{
    std::vector<std::string> losses;
    for (const Possession& kind : possessions)
        if (this->*kind.amount > kept.*kind.amount)
            losses.push_back(FormatText(LocDB::Get(kind.text), FormatCash(ClampAmount(int64_t(this->*kind.amount) - kept.*kind.amount))));
    return fmt::format("{}", fmt::join(losses, ", "));
}

std::string ProgressEssence::ToString() const
{
    return fmt::format("Level:{} XP:{} Gold:{} Money:{} Cars:{} CarsRaiting:{} VIPLevel:{}", level, xp, gold, money, cars, carsRaiting,
                       vipLevel);
}
