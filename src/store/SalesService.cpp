// What the garage's seller has to offer. UISellerContext shows it.
#include "campaign/StageUtils.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "store/PurchaseMetaInfo.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include <fmt/format.h>

namespace
{
constexpr int partsPackLevels[] = {3, 4, 5};

SalesSaveData& SalesRecord()
{
    return Service<SaveDataProxy>().Get<SalesSaveData>();
}

std::string PartsPackProduct(int packLevel)
{
    return fmt::format("racing.car_upgrades_pack_{}", packLevel);
}

std::optional<int> PartsPackLevelFor(int ratingGain)
{
    const auto& sales = GlobalParams::instance().salesParams;
    const struct { int level, least, most; } ranges[] = {
        {3, sales.carPartsPack3RatingMin, sales.carPartsPack3RatingMax},
        {4, sales.carPartsPack4RatingMin, sales.carPartsPack4RatingMax},
        {5, sales.carPartsPack5RatingMin, sales.carPartsPack5RatingMax},
    };
    for (const auto& range : ranges)
        if (ratingGain >= range.least && ratingGain <= range.most)
            return range.level;
    return {};
}

int GetMoneyCount(StoreItemType type)                  // gold for Hard, else coins
{
    const IGameMoney& wallet = MoneyManager::main();
    return type == StoreItemType::Hard ? wallet.totalHard() : wallet.totalSoft();
}

void ExpirePartsPack(int carId, int packLevel)
{
    Service<TimeTracker>().RemoveTimer(SalesService::MakeTimerName(carId, packLevel));
    SalesRecord().AddExpiredCarPartsPack(carId, packLevel);
}
}

std::string SalesService::MakeTimerName(int carId, int packLevel)
{
    return fmt::format("_sales_car_parts_pack_{}_{}", packLevel, carId);
}

int64_t SalesService::GetTimeLeft(const std::string& timerName)
{
    return Service<TimeTracker>().GetTimeLeft(timerName, GlobalParams::instance().salesParams.carPartsPackOfferTime);
}

bool SalesService::IsTooEarlyToSell()
{
    const int firstAfter = GlobalParams::instance().specOffers.bannerFullscreenShowMinStageId;
    return firstAfter >= 0 && !StageUtils::IsStageCompleted(firstAfter);
}

void SalesService::Start()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const auto keep = [this](Subscription subscription) { m_subscriptions.push_back(std::move(subscription)); };
    const auto checkCar = [this](int carId, auto...) { CheckCarPartsOffer(carId); };
    keep(upgrades.UpgradeInstalledEvent.Subscribe(checkCar));
    keep(upgrades.PresetsInstalledEvent.Subscribe(checkCar));
    keep(GlobalEventSystem<ShowingCarUpgradesEvent>::Subscribe([this](auto& shown) { CheckCarPartsOffer(shown.carId); }));
    keep(GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { UpdateTimers(); }));
    keep(GlobalEventSystem<ShowingSomeCostEvent>::Subscribe([this](const ShowingSomeCostEvent& cost)
    {
        const int missing = cost.costValue - GetMoneyCount(cost.storeItemType);
        if (makesOffers && cost.availableForSale && missing > 0)
            if (const StoreItemMetaVask* pack = ShopManager::GetFirstSuitableStoreItem(cost.storeItemType, missing))
                CashOfferFoundEvent.Raise(*pack, cost.showingType);
    }));
    UpdateTimers();
    KeepTimersUpdated();
}

Task SalesService::KeepTimersUpdated()
{
    for (;;)
    {
        co_await RealSeconds(1);
        if (Garage::IsOpen())
            UpdateTimers();
    }
}

void SalesService::UpdateTimers()
{
    const TimeTracker& timers = Service<TimeTracker>();
    for (const int carId : CarServiceManager::allVisibleCarsIds())
        for (const int level : partsPackLevels)
            if (const std::string timer = MakeTimerName(carId, level); timers.HasTimer(timer) && timers.GetTimeLeft(timer) < 1)
                ExpirePartsPack(carId, level);
    TimersUpdatedEvent.Raise();
}

void SalesService::CheckCarPartsOffer(int carId)
{
    if (!makesOffers || IsTooEarlyToSell() || !PurchaseService::IsStoreOk() || !Garage::IsOpen() || !CarSelection::Get().IsCurrentCar(carId))
        return;
    UpdateTimers();                                    // one may have run out while he was elsewhere
    const int gain = Service<UpgradeService>().GetOveralCarRating(carId) - UpgradeService::GetBaseCarRating(carId);
    const std::optional<int> level = PartsPackLevelFor(gain);
    const StoreItemMetaVask* pack = level ? PurchaseService::FindStoreItem(PartsPackProduct(*level)) : nullptr;
    if (!pack || SalesRecord().IsCarPartsPackExpired(carId, *level))
        return;

    const auto& sales = GlobalParams::instance().salesParams;
    const std::string price = PurchaseService::GetLocalizedPriceString(pack->storeItemId), timer = MakeTimerName(carId, *level);
    if (TimeTracker& timers = Service<TimeTracker>(); !timers.HasTimer(timer))
        timers.SetupTimer(timer, sales.carPartsPackOfferTime);
    if (GetTimeLeft(timer) < 1)                        // it may have been longer when the offer came
        return;
    const int discount = sales.carPartsPackDiscountPercent;
    CarPartsPackOfferFoundEvent.Raise({{pack, PurchaseMetaInfo::Create(carId)}, carId, *level, discount, price,
                                       PurchaseService::CreateOldPriceFrom(price, discount), timer});
}

bool SalesService::IsCarOfPackGone(const PurchaseableStoreItem& unit)
{
    const std::optional<PurchaseMetaInfo> about = PurchaseMetaInfo::Parse(unit.metaInfo);
    return unit.storeItem && unit.storeItem->itemType == StoreItemType::CarUpgradesPack && about && !CarServiceManager::IsCarOwned(about->carId);
}

bool SalesService::CarUpgradesPackPurchased(const PurchaseableStoreItem& pack)
{
    const std::optional<PurchaseMetaInfo> about = PurchaseMetaInfo::Parse(pack.metaInfo);
    if (!pack.storeItem || !about || about->carId < 1 || !CarServiceManager::IsCarOwned(about->carId))
        return false;
    const int* level = std::ranges::find(partsPackLevels, pack.storeItem->storeItemId, PartsPackProduct);
    if (level == std::end(partsPackLevels))
        return false;
    ExpirePartsPack(about->carId, *level);             // first, or the news of the parts would offer it again
    Service<UpgradeService>().SetupPreset(about->carId, fmt::format("sales_pack_{}", *level), true, true);
    return true;
}
