// What the garage's seller has to offer. UISellerContext shows it.
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/Garage.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "store/PurchaseMetaInfo.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include <cmath>
#include <fmt/format.h>

namespace
{
constexpr int partsPackLevels[] = {3, 4, 5};

std::string PartsPackProduct(int packLevel)
{
    return fmt::format("racing.car_upgrades_pack_{}", packLevel);
}

// Several rows can belong to one level, as their ids only have to begin with the level's product
// id. None for an item that is no pack, or for a unit without an item.
std::optional<int> LevelOfPack(const PurchaseableStoreItem& pack)
{
    for (const int level : partsPackLevels)
        if (pack.storeItem && pack.storeItem->storeItemId.starts_with(PartsPackProduct(level)))
            return level;
    return {};
}

// What so many coins cost in the shop by its best packs, in the store's currency.
float PriceOfCoins(float coins)
{
    // Two steps lead from coins to money. If 100 gold cost 5.00, one piece costs 0.05; if 1000
    // coins cost 20 gold, one coin costs 0.02 gold. So 10000 coins are worth 10000 * 0.05 * 0.02 =
    // 10.00.
    float ofGold = INFINITY, inGold = INFINITY;        // for one piece, and for one coin
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
    {
        const float price = PurchaseService::GetLocalizedPrice(item.storeItemId);
        // Unknown products have the price -1, which would win each minimum if it were let in.
        if (item.itemType == StoreItemType::Hard && item.goldBonus > 0 && price > 0)
            ofGold = std::min(ofGold, price / float(item.goldBonus));
        if (item.itemType == StoreItemType::Soft && item.moneyBonus > 0 && item.costType == CostType::Gold)
            inGold = std::min(inGold, float(item.costValue) / float(item.moneyBonus));
    }
    return coins * ofGold * inGold;
}

float CostOfMissingParts(int carId, int packLevel)     // coins
{
    UpgradeService& upgrades = Service<UpgradeService>();
    float cost = 0;
    // Each kind counts from the level above the installed one: with level 2 installed and a pack
    // of level 4, the levels 3 and 4 are added. A part at the pack's level or higher adds nothing,
    // so a complete car costs exactly 0, which IsPackOfNoUse relies on.
    for (const UpgradeName kind : upgrades.currentlyAvailableUpgrades())
        for (int level = upgrades.GetInstalledUpgradeLevel(carId, kind) + 1; level <= packLevel; ++level)
            cost += float(upgrades.GetUpgradeCost(kind, level, carId));
    return cost;
}

// Its price follows what its parts cost: of the level's rows, which grow dearer, the last one that keeps the discount.
const StoreItemMetaVask* FindPartsPack(int carId, int packLevel)
{
    // Parts worth 10.00 at a discount of 30 give a limit of 7.00. Of rows at 3.99, 5.99 and 7.99
    // the one at 5.99 is then taken.
    const float most = PriceOfCoins(CostOfMissingParts(carId, packLevel)) *
                       float(100 - GlobalParams::instance().salesParams.carPartsPackDiscountPercent) / 100;
    const StoreItemMetaVask* pack = nullptr;
    // The level's first row is taken whatever it costs, so there is a pack even when all rows are
    // above the limit. Later rows replace it only within the limit, so the choice depends on the
    // order of the table.
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
        if (item.storeItemId.starts_with(PartsPackProduct(packLevel)) && (!pack || PurchaseService::GetLocalizedPrice(item.storeItemId) <= most))
            pack = &item;
    return pack;
}

int RatingGain(int carId)                              // by its parts
{
    return Service<UpgradeService>().GetOveralCarRating(carId) - UpgradeService::GetBaseCarRating(carId);
}

std::optional<int> PartsPackLevelFor(int ratingGain)
{
    const auto& sales = GlobalParams::instance().salesParams;
    const struct { int level, least, most; } ranges[] = {
        {3, sales.carPartsPack3RatingMin, sales.carPartsPack3RatingMax},
        {4, sales.carPartsPack4RatingMin, sales.carPartsPack4RatingMax},
        {5, sales.carPartsPack5RatingMin, sales.carPartsPack5RatingMax},
    };
    // Both ends belong to a range, and where ranges overlap the lower level wins. A gain outside
    // them all has no pack.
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
    // The timer goes so that UpdateTimers does not expire the pack again, and the product so that
    // no old price is kept. The mark of expiry then stops CheckCarPartsOffer from starting a new
    // timer.
    Service<TimeTracker>().RemoveTimer(SalesService::MakeTimerName(carId, packLevel));
    Record<SalesSaveData>().SetOfferedPack(SalesService::MakeTimerName(carId, packLevel), {});
    Record<SalesSaveData>().AddExpiredCarPartsPack(carId, packLevel);
}
}

std::string SalesService::MakeTimerName(int carId, int packLevel)
{
    // Car 17 and level 4 give "_sales_car_parts_pack_4_17". The name is also the key of the saved
    // offeredPacks, so another format would lose the products of running offers.
    return fmt::format("_sales_car_parts_pack_{}_{}", packLevel, carId);
}

int64_t SalesService::GetTimeLeft(const std::string& timerName)
{
    return Service<TimeTracker>().GetTimeLeft(timerName, GlobalParams::instance().salesParams.carPartsPackOfferTime);
}

void SalesService::Start()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    // The two events bring different further arguments; only the car matters here, and the rest is
    // swallowed.
    const auto checkCar = [this](int carId, auto...) { CheckCarPartsOffer(carId); };
    m_subscriptions += upgrades.UpgradeInstalledEvent.Subscribe(checkCar);
    m_subscriptions += upgrades.PresetsInstalledEvent.Subscribe(checkCar);
    m_subscriptions += GlobalEventSystem<ShowingCarUpgradesEvent>::Subscribe([this](auto& shown) { CheckCarPartsOffer(shown.carId); });
    // The data from the server may bring timers that have already run out.
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { UpdateTimers(); });
    m_subscriptions += GlobalEventSystem<ShowingSomeCostEvent>::Subscribe([this](const ShowingSomeCostEvent& cost)
    {
        // With a cost of 500 and 320 in the wallet, 180 are missing, and a pack must bring at
        // least that many.
        const int missing = cost.costValue - GetMoneyCount(cost.storeItemType);
        // A pack for real money is not suggested while Career::IsAway, because BuyForReal would
        // refuse it.
        if (interrupts && cost.availableForSale && missing > 0)
            if (const StoreItemMetaVask* pack = ShopManager::GetFirstSuitableStoreItem(cost.storeItemType, missing);
                pack && !(pack->costType == CostType::RealMoney && Career::IsAway()))
                CashOfferFoundEvent.Raise(*pack, cost.showingType);
    });
    // Timers that ran out while the game was closed are dealt with at once; the loop waits a
    // second before its first look.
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
    // A missing timer must not count as one that has run out, or packs that were never offered
    // would expire.
    for (const int carId : CarServiceManager::allVisibleCarsIds())
        for (const int level : partsPackLevels)
            if (const std::string timer = MakeTimerName(carId, level); timers.HasTimer(timer) && timers.GetTimeLeft(timer) < 1)
                ExpirePartsPack(carId, level);
    // Raised on each call, even if nothing has expired, so listeners get it about once a second
    // while the garage is open.
    TimersUpdatedEvent.Raise();
}

void SalesService::CheckCarPartsOffer(int carId)
{
    // An offer needs a store that can tell prices, and it is made only for the car now selected in
    // the open garage.
    if (!interrupts || !PurchaseService::IsStoreOk() || Career::IsAway() || !Garage::IsOpen() || !CarSelection::Get().IsCurrentCar(carId))
        return;
    UpdateTimers();                                    // one may have run out while he was elsewhere
    // The rating chooses the level, and the cost of the missing parts then chooses the row within
    // it.
    const std::optional<int> level = PartsPackLevelFor(RatingGain(carId));
    const StoreItemMetaVask* pack = level ? FindPartsPack(carId, *level) : nullptr;
    if (!pack || Record<SalesSaveData>().IsCarPartsPackExpired(carId, *level))
        return;

    const auto& sales = GlobalParams::instance().salesParams;
    const std::string timer = MakeTimerName(carId, *level);
    // The first check starts the timer, and later ones compare prices with the product held so
    // far. A held pack at 4.99 stays when the choice is now 5.99, but gives way to one at 3.99. If
    // no product was noted for the timer, the level's plain product id stands in.
    if (TimeTracker& timers = Service<TimeTracker>(); !timers.HasTimer(timer))
        timers.SetupTimer(timer, sales.carPartsPackOfferTime);
    else if (const StoreItemMetaVask* shown = PurchaseService::FindStoreItem(Record<SalesSaveData>().GetOfferedPack(timer, PartsPackProduct(*level)));
             shown && PurchaseService::GetLocalizedPrice(shown->storeItemId) < PurchaseService::GetLocalizedPrice(pack->storeItemId))
        pack = shown;                                  // an offer grows no dearer while it runs
    // Noted for the next check to compare with; an unchanged product causes no save.
    Record<SalesSaveData>().SetOfferedPack(timer, pack->storeItemId);
    if (GetTimeLeft(timer) < 1)                        // it may have been longer when the offer came
        return;
    const int discount = sales.carPartsPackDiscountPercent;
    const std::string price = PurchaseService::GetLocalizedPriceString(pack->storeItemId);
    // The car's id travels with the pack as text, because the product id names only the level.
    // CarUpgradesPackPurchased reads it back from there.
    CarPartsPackOfferFoundEvent.Raise({{pack, PurchaseMetaInfo::Create(carId)}, carId, *level, discount, price,
                                       PurchaseService::CreateOldPriceFrom(price, discount), timer});
}

bool SalesService::IsOpen(const CarPartsPackOffer& offer)
{
    // When parts have changed the rating so that it fits another level or none, the offer is
    // closed; an empty level equals no number.
    return PartsPackLevelFor(RatingGain(offer.carId)) == offer.packLevel;
}

bool SalesService::IsPackOfNoUse(const PurchaseableStoreItem& unit)
{
    // Without a readable text or a pack's level the answer is false, so false does not mean that
    // the unit is a usable pack.
    const std::optional<PurchaseMetaInfo> about = PurchaseMetaInfo::Parse(unit.metaInfo);
    const std::optional<int> level = LevelOfPack(unit);
    return about && level && (!CarServiceManager::IsCarOwned(about->carId) || CostOfMissingParts(about->carId, *level) == 0);
}

bool SalesService::CarUpgradesPackPurchased(const PurchaseableStoreItem& pack)
{
    const std::optional<PurchaseMetaInfo> about = PurchaseMetaInfo::Parse(pack.metaInfo);
    const std::optional<int> level = LevelOfPack(pack);
    // Level and text are tested here as well, since IsPackOfNoUse answers false without them. A
    // text that names no car leaves carId at 0.
    if (!level || !about || about->carId < 1 || IsPackOfNoUse(pack))
        return false;
    ExpirePartsPack(about->carId, *level);             // first, or the news of the parts would offer it again
    Service<UpgradeService>().SetupPreset(about->carId, fmt::format("sales_pack_{}", *level), true, true);
    return true;
}
