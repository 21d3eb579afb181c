/*
 * Takes one purchase at a time from the checks to its result. InitiatePurchase notes the product
 * and asks the store; a payment then goes to PurchaseDeliveries, whose `attemptEnded` ends the
 * purchase, while a failure or the time-out ends it without a delivery. Every end passes through
 * Finish, which frees the place and calls the buyer back. Signals about a product other than the
 * one in progress do not end it. Initialize has to come first, for it connects these signals.
 */
#include "store/IAPManager.h"
#include "account/Account.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "persistence/Persistence.h"
#include "services/BugReports.h"
#include "services/PlatformServices.h"
#include "services/ServicesEvents.h"
#include "services/Statistics.h"
#include "store/SalesSaveData.h"
#include "store/StoreEvents.h"
#include <fmt/format.h>

// The stand-in store has no price list of its own: it takes `costValue` as cents.
static StoreProduct ProductOf(const StoreItemMetaVask& item)
{
    // 499 becomes 4.99; dividing by 100.0 keeps the cents of a whole number.
    return {.id = item.storeItemId, .type = ProductKind(item.productType()), .price = item.costValue / 100.0,
            .title = item.name, .days = SubscriptionManager::GetSubscriptionDays(item)};
}

void IAPManager::Initialize()
{
    IStore& store = *PlatformServices::Get().store;
    PurchaseDeliveries& deliveries = Service<PurchaseDeliveries>();
    // All handlers are connected before Start, so nothing that the store reports while starting is
    // lost.
    m_subscriptions += store.started.Subscribe([this] { GlobalEventSystem<PurchasesNowAvailable>::Raise({}); });
    m_subscriptions += store.failed.Subscribe(Bind<&IAPManager::OnPurchaseFailed>(this));
    m_subscriptions += deliveries.attemptEnded.Subscribe(Bind<&IAPManager::OnDeliveryEnded>(this));
    m_subscriptions += store.purchased.Subscribe([this](const StorePurchase& purchase)
    {
        m_lastPurchaseData = purchase.transaction;
        // Awaited only if it is the product being bought now. Purchases of earlier runs, or paid
        // after the time-out, arrive as not awaited.
        Service<PurchaseDeliveries>().Deliver(purchase, purchase.product == m_productInProgress);
    });
    m_subscriptions += GlobalEventSystem<BugReportGatheredEvent>::Subscribe([this](const BugReportGatheredEvent& event)
    {
        // Without an error, or before any transaction was seen, a report gets no attachment.
        if (lastErrorCode != Errors::None && !m_lastPurchaseData.empty())
            event.report->attachments.emplace_back(fmt::format("Blob_code_{}", int(lastErrorCode)), m_lastPurchaseData);
    });

    std::vector<StoreProduct> products;
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
        if (!item.innerProduct)
            products.push_back(ProductOf(item));
    store.Start(std::move(products));
    // After Start, because the restore asks the store which transactions are open.
    deliveries.RestoreUnconfirmedPurchases();
}

// Returns false so that a check can refuse in one line. It notes the error and ends nothing: a
// second purchase refused during a first leaves the first and its callback alone.
bool IAPManager::Refuse(Errors code, std::string text)
{
    LogWarning(fmt::format("[IAP] Error: {} [{}]", text, int(code)));
    lastErrorCode = code;
    lastErrorString = std::move(text);
    return false;
}

bool IAPManager::InitiatePurchase(const PurchaseableStoreItem& unit, std::function<void(Result)> onEnd)
{
    IStore& store = *PlatformServices::Get().store;
    const std::string& id = unit.storeItem->storeItemId;
    // The first check that fails gives the error. Until all have passed, nothing but the last
    // error changes.
    if (!store.IsStarted())
        return Refuse(Errors::NotInitialized, "");
    if (!m_productInProgress.empty())
        return Refuse(Errors::UserPurchaseInProgress, "Purchase is already in progress: " + m_productInProgress);
    if (!store.Find(id))
        return Refuse(Errors::ProductNotFound, "Product not found: " + (id.empty() ? "null or empty" : id));
    if (!PurchaseDeliveries::IsServerAtHand())         // no money is taken for what cannot be delivered
        return Refuse(Errors::ProductNotAvaliable, "Product not available for purchase: " + id);
    if (ProfileSync::currentSyncState() == SyncState::Conflict)        // it might go with the progress that he gives up
        return Refuse(Errors::InitiatePurchaseFail, LocDB::Get("#sync_choose_first"));
    if (Service<PurchaseDeliveries>().IsOwed(id))      // the player would pay twice for what he wanted once
        return Refuse(Errors::DeliveryDelayed, LocDB::Get("#shop_delivery_delayed"));

    LogInfo("[IAP] Initiate purchase for " + id);
    lastErrorCode = Errors::None;
    lastErrorString.clear();
    // Kept in the profile before the payment, since the delivery reads it by product and may come
    // in a later run.
    Record<IapStoreSaveData>().SetStartedMetaInfo(id, unit.metaInfo);
    // Set before Buy, because the store's signals are matched against it.
    m_productInProgress = id;
    m_onEnd = std::move(onEnd);
    m_timeOut = TimeOut();
    store.Buy(id);
    return true;
}

// Of a store that does not answer: at its window he may look for as long as he likes. What is paid later is still delivered;
// only nobody waits for it any more.
Task IAPManager::TimeOut()
{
    // Only seconds without the store's window count: with a limit of 30 and a window open for 50,
    // it gives up after about 80.
    for (int waited = 0; waited < GlobalParams::instance().general.purchaseTimeout;)
    {
        co_await RealSeconds(1);
        waited += PlatformServices::Get().store->IsAskingPlayer() ? 0 : 1;
    }
    Fail(Errors::UserPurchaseTimeout, "Purchase timeout");
    // The payment may have reached the server although no answer came here.
    Service<PurchaseDeliveries>().RestoreUnconfirmedPurchases();
}

static void CountResponse(PurchaseDeliveries::Outcome outcome)
{
    // A delay is neither a yes nor a no, so it is counted apart.
    if (outcome == PurchaseDeliveries::Outcome::Delayed)
        Statistics::OnIAPException();
    else
        Statistics::OnIAPResponse(outcome == PurchaseDeliveries::Outcome::Delivered);
}

void IAPManager::OnDeliveryEnded(const std::string& productId, PurchaseDeliveries::Outcome outcome)
{
    // Counted before the product is compared: after a time-out nobody waits, but the answer still
    // belongs in the statistics.
    CountResponse(outcome);
    if (productId != m_productInProgress)
        return;
    if (outcome == PurchaseDeliveries::Outcome::Delivered)
        Finish(Result::Delivered);
    else if (outcome == PurchaseDeliveries::Outcome::Delayed)
        Fail(Errors::DeliveryDelayed, LocDB::Get("#shop_delivery_delayed"));
    else
        Fail(Errors::DeliveryRefused, LocDB::Get("#shop_delivery_refused"));
}

void IAPManager::OnPurchaseFailed(const std::string& productId, PurchaseFailure reason)
{
    if (productId != m_productInProgress)
        return;
    const StoreItemMetaVask* item = PurchaseService::FindStoreItem(productId);
    // For a one-time offer, owning it already is a good end: no error is noted and no failure
    // counted.
    if (reason == PurchaseFailure::AlreadyOwned && item->isOneTimerOffer)
    {
        if (!ShopManager::IsAlreadyBought(*item))      // it was bought for a profile that is gone
            ShopManager::GrantPurchase({item});
        return Finish(Result::AlreadyOwned);
    }
    Statistics::OnIAPFail();
    // Each PurchaseFailure needs a row here, for the result of the search is used unchecked.
    // AlreadyOwned gets this far only for what is not a one-time offer.
    const struct { PurchaseFailure reason; const char* detail; Result result; } failures[] = {
        {PurchaseFailure::Canceled,     "#shop_failure_canceled",    Result::Canceled},
        {PurchaseFailure::Declined,     "#shop_failure_declined",    Result::Declined},
        {PurchaseFailure::AlreadyOwned, "#shop_failure_owned",       Result::Failed},
        {PurchaseFailure::Unavailable,  "#shop_failure_unavailable", Result::Failed},
    };
    const auto& failure = *std::ranges::find(failures, reason, [](const auto& row) { return row.reason; });
    Refuse(Errors::PurchaseFailureReason, LocDB::Get("#error_purchase_failed") + LocDB::Get(failure.detail));
    Finish(failure.result);
}

void IAPManager::Fail(Errors code, std::string text)
{
    // The error is noted first, so that the callback can read it.
    Refuse(code, std::move(text));
    Finish(Result::Failed);
}

void IAPManager::Finish(Result result)
{
    // The place is freed and the clock stopped before the callback, which may begin the next
    // purchase. The exchange empties `m_onEnd` before the call, so a callback set by that new
    // purchase is not wiped out.
    m_productInProgress.clear();
    m_timeOut.Stop();
    std::exchange(m_onEnd, {})(result);
}
