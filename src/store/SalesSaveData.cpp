/*
 * Keeps the shop's lasting memory: which packs of parts have expired for which car, which product
 * a running offer holds, and what has been bought, granted or started in the platform's store. The
 * field lists tie the records to their stored names. The methods that change a record also save
 * it, some of them only if something has really changed. SalesService works with the offers, while
 * ShopManager and PurchaseService use the purchases.
 */
#include "store/SalesSaveData.h"
#include "core/Service.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"
#include "store/Store.h"

DESCRIBE(SpecialOffersSaveData, STORED_AS("SaveData.SpecialOffersSaveData"), BASE(SaveDataBase), FIELD(actualOffersIds),
         FIELD(shownOffersIds));
DESCRIBE(SalesSaveData, STORED_AS("SaveData.SalesSaveData"), BASE(SaveDataBase), FIELD(expiredCarPartsPacks3),
         FIELD(expiredCarPartsPacks4), FIELD(expiredCarPartsPacks5), FIELD(offeredPacks));
DESCRIBE(IapStoreSaveData, STORED_AS("SaveData.IapStoreSaveData"), BASE(SaveDataBase), FIELD(oneTimerOffersBought),
         FIELD(possibleTransactions), FIELD(nextRewardAdsIndex), FIELD(cashForFreeHasBeenWatched), FIELD(realMoneySpendedTimes),
         FIELD(grantedTransactions), FIELD(startedMetaInfos));

// Null for a level without a list, so callers with a level from outside must check it.
std::vector<int>* SalesSaveData::ExpiredOf(int packLevel)
{
    return packLevel == 3 ? &expiredCarPartsPacks3 : packLevel == 4 ? &expiredCarPartsPacks4 : packLevel == 5 ? &expiredCarPartsPacks5 : nullptr;
}

bool SalesSaveData::IsCarPartsPackExpired(int carId, int packLevel)
{
    const std::vector<int>* cars = ExpiredOf(packLevel);
    return cars && std::ranges::count(*cars, carId) > 0;
}

void SalesSaveData::AddExpiredCarPartsPack(int carId, int packLevel)
{
    // A car already in the list causes no second save.
    if (std::vector<int>* cars = ExpiredOf(packLevel); cars && AddOnce(*cars, carId))
        Save();
}

void SalesSaveData::RemoveCarFromAllPacks(int carId)
{
    // These are just the levels that have a list, so the pointer needs no check here.
    for (const int packLevel : {3, 4, 5})
        std::erase(*ExpiredOf(packLevel), carId);
    Save();
}

std::string SalesSaveData::GetOfferedPack(const std::string& timer, const std::string& otherwise) const
{
    const auto found = offeredPacks.find(timer);
    return found == offeredPacks.end() ? otherwise : found->second;
}

void SalesSaveData::SetOfferedPack(const std::string& timer, const std::string& productId)
{
    // A timer without a product reads as empty here, so clearing what is not there, or setting the
    // same product again, costs no save.
    if (GetOfferedPack(timer, {}) == productId)
        return;
    if (productId.empty())
        offeredPacks.erase(timer);
    else
        offeredPacks[timer] = productId;
    Save();
}

int GetRealMoneyPurchasesCount()
{
    SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
    // Without save data there is nothing to count, and the answer is 0.
    return saves ? saves->Get<IapStoreSaveData>().realMoneySpendedTimes : 0;
}

void IapStoreSaveData::Save()
{
    // An id of 256 bytes stays and one of 257 goes. This runs before the write, so the list in
    // memory and the stored one agree.
    std::erase_if(grantedTransactions, [](const std::string& id) { return id.size() > longestTransactionId; });
    SaveDataBase::Save();
}

bool IapStoreSaveData::IsOneTimeOfferBought(const std::string& storeItemId) const
{
    return std::ranges::count(oneTimerOffersBought, storeItemId) > 0;
}

void IapStoreSaveData::SetOneTimeOfferBought(const std::string& storeItemId)
{
    if (AddOnce(oneTimerOffersBought, storeItemId))
        Save();
}

// With disableSave the id is only in memory until some later save of this record.
void IapStoreSaveData::SetPossableTransaction(const std::string& storeItemId, bool disableSave)
{
    AddOnce(possibleTransactions, storeItemId);
    if (!disableSave)
        Save();
}

void IapStoreSaveData::ClearPossableTransaction()
{
    possibleTransactions.clear();
    Save();
}

void IapStoreSaveData::OnBuyedForRealMoney()
{
    ++realMoneySpendedTimes;
    Save();
}

void IapStoreSaveData::SetNextRewardAdsIndex(int value)
{
    nextRewardAdsIndex = value;
    Save();
}

void IapStoreSaveData::SetCashForFreeVideoHasBeenWatched()
{
    // The old value comes back from the exchange, so only the first video saves.
    if (!std::exchange(cashForFreeHasBeenWatched, true))
        Save();
}

bool IapStoreSaveData::IsTransactionGranted(const std::string& transactionId) const
{
    return std::ranges::count(grantedTransactions, transactionId) > 0;
}

void IapStoreSaveData::SetTransactionGranted(const std::string& transactionId)
{
    constexpr size_t mostKept = 100;                   // one is needed only until the platform has closed its transaction
    grantedTransactions.push_back(transactionId);
    // New ids are added at the end, so the first is the oldest: the 101st pushes it out.
    if (grantedTransactions.size() > mostKept)
        grantedTransactions.erase(grantedTransactions.begin());
    Save();
}

void IapStoreSaveData::SetStartedMetaInfo(const std::string& productId, const std::string& metaInfo)
{
    // An empty text means that the product has no purchase to remember, so its entry goes instead
    // of staying blank.
    if (metaInfo.empty())
        startedMetaInfos.erase(productId);
    else
        startedMetaInfos[productId] = metaInfo;
    Save();
}

// With the marks gone, CheckCarPartsOffer may start a new timer for this car.
void OfferUpgradePacksAnew(int carId)
{
    Record<SalesSaveData>().RemoveCarFromAllPacks(carId);
}
