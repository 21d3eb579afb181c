/*
 * Settles each paid transaction in a task of its own, which asks the server, grants the goods and
 * tries again while the outcome is Delayed. Transactions come in from the store through Deliver
 * and from the server through AskForUnconfirmed; their Origin decides whether to wait for a good
 * moment and how the player is told. `m_owed` keeps one transaction from being settled twice at
 * once, and the mark in the profile keeps a later run from granting it again. A store transaction
 * is closed only after the goods have been written.
 */
#include "store/PurchaseDeliveries.h"
#include "account/Account.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Log.h"
#include "flow/Flow.h"
#include "flow/GameUI.h"
#include "guidance/Guidance.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "services/PlatformServices.h"
#include "store/RestPurchase.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "store/StoreNotifications.h"

DESCRIBE(RestPurchase, FIELD(id), FIELD(transactionId), FIELD(purchaseId), FIELD(metaInfo));
DESCRIBE(RestSubscription, FIELD(isKnown), FIELD(secondsLeft));

constexpr double deliveryRetrySeconds = 30;

bool PurchaseDeliveries::IsServerAtHand()
{
    return Protocol::GetProtocol().IsOnline() && ProfileSync::currentSyncState() != SyncState::Offline;
}

// Not into a profile that is about to be replaced, and not during a race, when nothing is saved.
bool PurchaseDeliveries::IsGoodMoment()
{
    return IsServerAtHand() && ProfileSync::currentSyncState() != SyncState::Conflict && !ProfileSync::IsStartingUp() && IsOnWorldMap();
}

bool PurchaseDeliveries::IsOwed(const std::string& productId) const
{
    // By product and not by transaction: while one is unsettled, the same product cannot be bought
    // again.
    return std::ranges::count(m_owed, productId, &StorePurchase::product) > 0;
}

void PurchaseDeliveries::Deliver(const StorePurchase& purchase, bool isAwaited)
{
    if (!Career::IsAway())                             // there it waits for him at home, where he has paid for it
        Settle(purchase, isAwaited ? Origin::Awaited : Origin::Store);
}

// The goods reach the disk first, or a kill could take both them and the receipt.
static void CloseOnceSaved(const std::string& transaction)
{
    // If the writing fails, the transaction stays open and is reported again. If the goods were
    // saved but the closing was missed, the next report finds the mark in the profile and just
    // closes it.
    Service<SaveDataProxy>().AfterWriting([transaction](bool isWritten)
    {
        if (isWritten)
            PlatformServices::Get().store->Close(transaction);
    });
}

static void TellOfRefund(const std::string& product)
{
    const StoreItemMetaVask* item = PurchaseService::FindStoreItem(product);
    if (!item)
        return;
    GameNotifyManager::Add<GameEvent_PurchaseRefunded>(item->id());
    GlobalEventSystem<PurchaseFailedEvent>::Raise({{item, UIShopContext::lastReason()}});              // it may have been a subscription
}

// Takes the purchase by value, because the task outlives the caller's reference.
Task PurchaseDeliveries::Settle(StorePurchase purchase, Origin origin)
{
    // The store and the server may both bring the same transaction.
    if (std::ranges::count(m_owed, purchase.transaction, &StorePurchase::transaction) > 0)
        co_return;
    m_owed.push_back(purchase);
    for (;;)
    {
        // The awaited one goes straight on, since InitiatePurchase has just checked the server and
        // the conflict. Its later attempts wait like the others.
        while (origin != Origin::Awaited && !IsGoodMoment())
            co_await NextFrame();
        ++m_unanswered;
        const AwaitedAnswer answer;
        // Success and failure go to the same receiver; TakeAnswer tells them apart by the body.
        Protocol::GetProtocol().Send(Requests::PURCHASES_CONFIRM_RECEIVE, {FormField("transactionId", purchase.transaction)},
                                     answer.Receiver(), answer.Receiver());
        co_await answer.Arrival();
        --m_unanswered;

        const Outcome outcome = TakeAnswer(purchase, answer->body, origin);
        // The last open request sends the message for all. If three are restored together, the
        // first two answers only add to `m_arrived`, and the third names all that came.
        if (m_unanswered == 0 && !m_arrived.empty())
            GameNotifyManager::Add<GameEvent_ShowPurchaseConfirm>(std::exchange(m_arrived, {}));
        // The refund is asked for whatever the origin. An awaited buyer gets no notice here, as he
        // learns the outcome from `attemptEnded`.
        if (outcome == Outcome::Refused && PlatformServices::Get().store->Refund(purchase.transaction) && origin != Origin::Awaited)
            TellOfRefund(purchase.product);
        if (origin == Origin::Awaited)
        {
            // The buyer is told once, of the first attempt. If that was a delay, later attempts
            // run as Late, and their success comes as a message.
            origin = Origin::Late;
            attemptEnded.Raise(purchase.product, outcome);
        }
        if (outcome == Outcome::Delivered)
            CloseOnceSaved(purchase.transaction);
        if (outcome != Outcome::Delayed)
            break;
        LogWarning("[IAP] ! Do not give the client a purchased product: " + purchase.product);
        co_await RealSeconds(deliveryRetrySeconds);
    }
    // Reached only when it is delivered or refused; during the retries it stays owed.
    std::erase_if(m_owed, [&purchase](const StorePurchase& owed) { return owed.transaction == purchase.transaction; });
}

PurchaseDeliveries::Outcome PurchaseDeliveries::TakeAnswer(const StorePurchase& purchase, std::string_view answer, Origin origin)
{
    if (const std::optional<RestPurchase> record = GameErrors::ReadResult<RestPurchase>(answer))
    {
        // An answer about another transaction or product grants nothing, and the question is asked
        // again.
        const bool isIt = record->transactionId == purchase.transaction && record->purchaseId == purchase.product;
        return isIt ? Grant(*record, origin) : Outcome::Delayed;
    }
    // Only a clear refusal is final. A lost connection or any other error counts as a delay.
    if (!GameErrors::GetExceptionFromServerData(answer).Is(RestPurchase::REFUSED))
        return Outcome::Delayed;
    const bool hasIt = Record<IapStoreSaveData>().IsTransactionGranted(purchase.transaction);
    return hasIt ? Outcome::Delivered : Outcome::Refused;              // a kill may have come before the store was told
}

// Delivered also means that there is nothing left to give, so that the transaction gets closed and
// is not asked about for ever.
PurchaseDeliveries::Outcome PurchaseDeliveries::Grant(const RestPurchase& record, Origin origin)
{
    auto& saves = Record<IapStoreSaveData>();
    // A present is what a server other than the player's own lists without a payment known to the
    // store.
    const bool isVisiting = !Protocol::GetProtocol().isOwnServer, isPresent = isVisiting && origin == Origin::Server;
    const StoreItemMetaVask* item = PurchaseService::FindStoreItem(record.purchaseId);
    if (saves.IsTransactionGranted(record.transactionId))
        return Outcome::Delivered;
    if (origin == Origin::Server && item && item->IsSubscription())
    {
        LogWarning("[IAP] ! Only the platform's store makes a subscriber, not the server: " + record.purchaseId);
        return Outcome::Delivered;
    }
    std::string about = record.metaInfo;
    if (about.empty() || origin != Origin::Server)     // no server says for which car he has paid
    {
        const auto started = saves.startedMetaInfos.find(record.purchaseId);
        about = started != saves.startedMetaInfos.end() ? started->second : "";
    }
    // A present of a car that he already has is settled without giving anything.
    if (isPresent && item && CarServiceManager::IsCarOwned(item->carId))
        return Outcome::Delivered;
    const PurchaseableStoreItem unit{.storeItem = item, .metaInfo = about, .isPresent = isPresent, .transaction = record.transactionId};
    // When nothing was granted, the reason decides: a present or something already bought is done
    // with, a pack of no use is refused and so goes to the refund, and the rest is tried again.
    if (!(isPresent ? ShopManager::OnBoughtItem(unit) : ShopManager::GrantPurchase(unit)))
        return isPresent || (item && ShopManager::IsAlreadyBought(*item)) ? Outcome::Delivered :
               SalesService::IsPackOfNoUse(unit) ? Outcome::Refused : Outcome::Delayed;

    LogInfo("[IAP] ! Give bought product to client: " + record.purchaseId);
    // Marked only after the grant succeeded; a mark set earlier would turn a failed grant into a
    // delivered one at the next attempt.
    saves.SetTransactionGranted(record.transactionId);
    // An awaited buyer is told through `attemptEnded`, so he is left out of the message.
    if (origin != Origin::Awaited)
        m_arrived.push_back(record.purchaseId);
    return Outcome::Delivered;
}

void PurchaseDeliveries::RestoreUnconfirmedPurchases()
{
    // A call during a running restore is dropped, so the list is not asked for twice at once.
    if (!m_restore.IsRunning())
        m_restore = AskForUnconfirmed();
}

Task PurchaseDeliveries::AskForUnconfirmed()
{
    std::optional<InterfaceLock> lock;                 // none for a server that turns up while the player is busy
    // With the server at hand the interface stays locked until this task ends; otherwise it waits
    // unlocked for a good moment.
    if (IsServerAtHand())
        lock = GameUI::LockWithUI();
    else
        co_await Until([] { return IsGoodMoment(); });
    const AwaitedAnswer answer;
    Protocol::GetProtocol().Send(Requests::PURCHASES_GET_NOT_RECEIVED, {}, answer.Receiver(), answer.Receiver());
    co_await answer.Arrival();

    // A failed or unreadable answer counts as an empty list.
    const auto records = GameErrors::ReadResult<std::vector<RestPurchase>>(answer->body).value_or(std::vector<RestPurchase>());
    // Each Settle runs on by itself, so the requests overlap and can share one message.
    for (const RestPurchase& record : records)
        if (record.transactionId.size() <= IapStoreSaveData::longestTransactionId &&   // no honest server sends longer ones
            !PlatformServices::Get().store->IsOpen(record.transactionId))              // the store reports it itself, and knows its worth
            Settle({record.purchaseId, record.transactionId}, Origin::Server);
    if (!records.empty())
        ProfileSync::Request();
}
