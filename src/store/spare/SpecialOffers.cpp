/*
 * Answers questions about single offers on top of SpecialOffersManager and the offer table. The
 * checks at the top take the ids of the store items on show from the caller. The predictor at the
 * end estimates how many seconds must pass before an item's turn comes.
 */
#include "store/spare/SpecialOffers.h"

bool CheckOfferAvailabilityInitialConditions(const StoreItemMetaVask& item, const SpecialOfferMeta& offer, int playerLevel)
{
    // Wraps the pair in a group of one, so that a single offer is judged by the same rules as a
    // group.
    return CheckOfferAvailabilityInitialConditions({.offerItems = {&offer}, .storeItems = {&item}}, playerLevel);
}

bool HasMoreActualSameCategoryOffers(const SpecialOfferMeta& offer, const std::vector<int>& shopItemIds)
{
    return BaseModel::Get<SpecialOfferMeta>([&](const SpecialOfferMeta& other)
    {
        // The offer does not count as its own rival, and a rival matters only if its item is in
        // the caller's list.
        return other.category == offer.category && other.shopItemId != offer.shopItemId &&
               std::ranges::count(shopItemIds, other.shopItemId) > 0;
    });
}

bool CheckSingletonOfferAvailabilityConditions(const SpecialOfferMeta& offer, const std::vector<int>& shopItemIds)
{
    return !offer.IsSingletonOffer() || !HasMoreActualSameCategoryOffers(offer, shopItemIds);
}

bool IsTimerOfferAndTimeNotOver(int shopItemId)
{
    const StoreItemMetaVask* item = SpecialOffersManager::FindStoreItem(shopItemId);
    return item && item->HasTimeout() && !SpecialOffersManager::IsBlockedByTimeOut(false, *item);
}

const StoreItemMetaVask* SpecialOffersManager::FindAvailableSpecialStoreItemByCar(int carId)
{
    for (const Group& group : availableGroupsAll())
        if (const auto item = std::ranges::find(group->storeItems, carId, &StoreItemMetaVask::carId); item != group->storeItems.end())
            return *item;
    return nullptr;
}

const StoreItemMetaVask* SpecialOfferGroupInfo::GetActiveStoreItem(int playerLevel) const
{
    // The order of offerItems decides: the first offer that has a store item and passes the
    // conditions wins.
    for (const SpecialOfferMeta* offer : offerItems)
        if (const auto* item = GetStoreItem(offer); item && CheckOfferAvailabilityInitialConditions(*item, *offer, playerLevel))
            return item;
    return nullptr;
}

std::optional<SpecialOfferEstimate> SpecialOffersPredictor::CalcOfferAvailabilityAccumulatedEstimate(const StoreItemMetaVask& item)
{
    if (SpecialOffersManager::IsOfferAvailable(item))
        return SpecialOfferEstimate{&item, 0};
    // Only singleton offers wait for one another, so for others there is nothing to add up.
    const SpecialOfferMeta* own = SpecialOffersManager::GetAssociatedOfferMeta(item);
    if (!own || !own->IsSingletonOffer())
        return {};
    std::optional<SpecialOfferEstimate> sum;           // from the first offer on that has a timer
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
    {
        if (&offer == own)
            break;
        const StoreItemMetaVask* earlier = SpecialOffersManager::FindStoreItem(offer.shopItemId);
        // Offers before the first one with a timer are passed over; from there on each of the
        // category counts.
        if (offer.category != own->category || !earlier || (!sum && !earlier->DoesTimerExist()))
            continue;
        // A running timer adds what is left of it, one not yet started its full length: 600
        // seconds left and then an offer of 30 minutes give 600 + 1800 = 2400.
        const int seconds = earlier->DoesTimerExist() ? int(earlier->GetTimeoutLeft()) : earlier->timeOutMinutes * 60;
        sum = SpecialOfferEstimate{&item, (sum ? sum->estimate : 0) + seconds};
    }
    return sum;
}
