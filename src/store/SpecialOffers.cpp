/*
 * Answers questions about one offer group, draws the next Always offer, works out discounts and
 * lists the offers that have timers. A group goes from its active offer through `shopItemId` to
 * the store item it sells. Discounts weigh a car offer's contents, valued through the first coin
 * and gold packs, against its real price. Only the draw changes state here, that of its generator;
 * the rest is computed afresh from records, prices and the manager's lists.
 */
#include "store/SpecialOffers.h"
#include "data/texts/LocDB.h"
#include "economy/upgrades/UpgradeService.h"
#include <fmt/format.h>

// A group

bool SpecialOfferGroupInfo::IsInternetNeeded() const
{
    return std::ranges::count(storeItems, CostType::RealMoney, &StoreItemMetaVask::costType) > 0;
}

const SpecialOfferMeta* SpecialOfferGroupInfo::GetActiveOfferItem() const
{
    const auto offer = std::ranges::find_if(offerItems, &SpecialOfferMeta::IsActive);
    return offer == offerItems.end() ? nullptr : *offer;
}

const StoreItemMetaVask* SpecialOfferGroupInfo::GetStoreItem(const SpecialOfferMeta* offer) const
{
    // A null offer and an id that the group lacks both end at end(), so GetActiveStoreItem can
    // pass on whatever GetActiveOfferItem returned.
    const auto item = offer ? std::ranges::find(storeItems, offer->shopItemId, &StoreItemMetaVask::id) : storeItems.end();
    return item == storeItems.end() ? nullptr : *item;
}

std::string SpecialOfferGroupInfo::ToString() const
{
    std::string text = fmt::format("SpecialOfferGroup: groupId: {}, category: {}, offerItems({}): ", groupId, ::ToString(category),
                                   offerItems.size());
    for (const SpecialOfferMeta* offer : offerItems)
        text += fmt::format("[{}]{}, ", offer->shopItemId, offer->name);
    return text;
}

const SpecialOfferMeta* SpecialOfferGenerator::GetRandomOffer()
{
    if (IsEmpty())
        return nullptr;
    std::vector<GenItem> chances;
    for (const SpecialOfferMeta* offer : m_offerItems)
        chances.push_back({offer->name, offer->chanceInCategory});
    // `chances` is filled in the order of m_offerItems, so the index drawn below fits both lists.
    m_alwaysGenerator.ActualizeOrInit(chances);
    const int index = m_alwaysGenerator.GenerateNext();
    return index < 0 ? nullptr : m_offerItems.at(size_t(index));
}

// The discount

// Real money for one coin or one piece of gold, by the first pack of them; 0 when that is not known.
static float CostFactorOf(StoreItemType currency)
{
    const auto* pack = BaseModel::Get<StoreItemMetaVask>([currency](const auto& item) { return item.itemType == currency; });
    const int amount = !pack ? 0 : currency == StoreItemType::Soft ? pack->moneyBonus : pack->goldBonus;
    if (amount < 1)
        return 0;
    const bool costsGold = currency == StoreItemType::Soft && pack->costType == CostType::Gold;
    // Coins sold for gold are priced through gold, and the recursion stops there, as only Soft
    // takes this branch. If 100 gold cost 5.00, one piece is worth 0.05, and 1000 coins for 20
    // gold come to 0.001 each.
    const float price = costsGold ? float(pack->costValue) * CostFactorOf(StoreItemType::Hard)
                                  : PurchaseService::GetLocalizedPrice(pack->storeItemId);
    // The -1 of a store that has not answered becomes 0, which callers take as unknown.
    return std::max(price, 0.0f) / float(amount);
}

int SpecialOffersManager::CalcDiscountPercent(const StoreItemMetaVask& item)
{
    if (const auto* car = item.IsSpecialOfferCar() ? BaseModel::GetById<PlayerCarMetaVask>(item.carId) : nullptr)
    {
        const float soft = CostFactorOf(StoreItemType::Soft), hard = CostFactorOf(StoreItemType::Hard);
        const float value = soft * float(car->creditsCost + item.moneyBonus) + hard * float(car->goldCost + item.goldBonus);
        const float price = PurchaseService::GetLocalizedPrice(item.storeItemId);
        // A value of 10 at a price of 4 gives 60, at 12 it gives -20. When a factor or the price
        // is unknown, the fixed percentages below are used.
        if (soft > 0 && hard > 0 && value > 0 && price > 0)
            return int(std::lrint((1 - price / value) * 100));
    }
    const CarMechanicMetaVask* mechanic = item.IsSpecialOfferMechanic() ? UpgradeService::FindMechanicFromStoreItem(item) : nullptr;
    return mechanic ? mechanic->specialDiscount : item.bonusPercent;
}

// What is to come

std::string SpecialOfferEstimate::GetPushNotifyName() const
{
    // A result equal to the key counts as a missing text.
    const std::string name = LocDB::Get(item->name);
    return name != item->name ? name : LocDB::Get(item->description);
}

std::vector<SpecialOfferEstimate> SpecialOffersPredictor::PredictFutureOffers()
{
    std::vector<SpecialOfferEstimate> estimates;
    for (const SpecialOffersManager::Group& group : SpecialOffersManager::availableGroupsAll())
        for (const StoreItemMetaVask* item : group->storeItems)
            if (item->DoesTimerExist())
                estimates.push_back({item, item->timeOutMinutes * 60});
    return estimates;
}
