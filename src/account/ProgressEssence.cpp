#include "account/ProgressEssence.h"
#include "core/DependencyInjector.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneySaveData.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "store/VIPStateSaveData.h"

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

std::string ProgressEssence::ToString() const
{
    return fmt::format("Level:{} XP:{} Gold:{} Money:{} Cars:{} CarsRaiting:{} VIPLevel:{}", level, xp, gold, money, cars, carsRaiting,
                       vipLevel);
}
