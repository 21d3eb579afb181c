#include "store/PurchaseDeliveries.h"
#include "account/Account.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "engine/Log.h"
#include "flow/Flow.h"
#include "flow/GameUI.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "services/PlatformServices.h"
#include "store/RestPurchase.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "store/StoreNotifications.h"

DESCRIBE(RestPurchase, FIELD(id), FIELD(transactionId), FIELD(purchaseId), FIELD(metaInfo));

constexpr double deliveryRetrySeconds = 30;

bool PurchaseDeliveries::IsServerAtHand()
{
    return Protocol::GetProtocol().IsOnline() && ProfileSync::currentSyncState() != SyncState::Offline;
}

// Not into a profile that is about to be replaced, and not during a race, when nothing is saved.
bool PurchaseDeliveries::IsGoodMoment()
{
    return IsServerAtHand() && !ProfileSync::IsStartingUp() && IsOnWorldMap();
}

bool PurchaseDeliveries::IsOwed(const std::string& productId) const
{
    return std::ranges::count(m_owed, productId, &StorePurchase::product) > 0;
}

void PurchaseDeliveries::Deliver(const StorePurchase& purchase, bool isAwaited)
{
    Settle(purchase, isAwaited, !isAwaited);
}

// The goods reach the disk first, or a kill could take both them and the receipt.
static void CloseOnceSaved(const std::string& transaction)
{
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

Task PurchaseDeliveries::Settle(StorePurchase purchase, bool isAwaited, bool needsMessage)
{
    if (std::ranges::count(m_owed, purchase.transaction, &StorePurchase::transaction) > 0)
        co_return;
    m_owed.push_back(purchase);
    for (;;)
    {
        while (!isAwaited && !IsGoodMoment())
            co_await NextFrame();
        const AwaitedAnswer answer;
        Protocol::GetProtocol().Send(Requests::PURCHASES_CONFIRM_RECEIVE, {FormField("transactionId", purchase.transaction)},
                                     answer.Receiver(), answer.Receiver());
        co_await answer.Arrival();

        const Outcome outcome = TakeAnswer(purchase.transaction, answer->body, needsMessage);
        if (outcome == Outcome::Refused && PlatformServices::Get().store->Refund(purchase.transaction) && !isAwaited)
            TellOfRefund(purchase.product);
        if (std::exchange(isAwaited, false))
            attemptEnded.Raise(purchase.product, outcome);
        if (outcome == Outcome::Delivered)
            CloseOnceSaved(purchase.transaction);
        if (outcome != Outcome::Delayed)
            break;
        LogWarning("[IAP] ! Do not give the client a purchased product: " + purchase.product);
        needsMessage = true;
        co_await RealSeconds(deliveryRetrySeconds);
    }
    std::erase_if(m_owed, [&purchase](const StorePurchase& owed) { return owed.transaction == purchase.transaction; });
}

PurchaseDeliveries::Outcome PurchaseDeliveries::TakeAnswer(const std::string& transaction, std::string_view answer, bool needsMessage)
{
    if (const std::optional<RestPurchase> record = GameErrors::ReadResult<RestPurchase>(answer))
        return record->transactionId == transaction ? Grant(*record, needsMessage) : Outcome::Delayed;
    if (!GameErrors::GetExceptionFromServerData(answer).Is(RestPurchase::REFUSED))
        return Outcome::Delayed;
    const bool hasIt = Service<SaveDataProxy>().Get<IapStoreSaveData>().IsTransactionGranted(transaction);
    return hasIt ? Outcome::Delivered : Outcome::Refused;              // a kill may have come before the store was told
}

PurchaseDeliveries::Outcome PurchaseDeliveries::Grant(const RestPurchase& record, bool needsMessage)
{
    auto& saves = Service<SaveDataProxy>().Get<IapStoreSaveData>();
    const StoreItemMetaVask* item = PurchaseService::FindStoreItem(record.purchaseId);
    if (saves.IsTransactionGranted(record.transactionId))
        return Outcome::Delivered;
    const auto started = saves.startedMetaInfos.find(record.purchaseId);
    const bool usesOwn = record.metaInfo.empty() && started != saves.startedMetaInfos.end();
    if (!ShopManager::GrantPurchase({item, usesOwn ? started->second : record.metaInfo}))
        return item && ShopManager::IsSpecialAllreadyBought(*item) ? Outcome::Delivered : Outcome::Delayed;

    LogInfo("[IAP] ! Give bought product to client: " + record.purchaseId);
    saves.SetTransactionGranted(record.transactionId);
    if (needsMessage)
        GameNotifyManager::Add<GameEvent_ShowPurchaseConfirm>(std::vector{record.purchaseId});
    return Outcome::Delivered;
}

void PurchaseDeliveries::RestoreUnconfirmedPurchases()
{
    if (!m_restore.IsRunning())
        m_restore = AskForUnconfirmed();
}

Task PurchaseDeliveries::AskForUnconfirmed()
{
    std::optional<InterfaceLock> lock;                 // none for a server that turns up while the player is busy
    if (IsServerAtHand())
        lock = GameUI::LockWithUI();
    else
        co_await Until([] { return IsGoodMoment(); });
    const AwaitedAnswer answer;
    Protocol::GetProtocol().Send(Requests::PURCHASES_GET_NOT_RECEIVED, {}, answer.Receiver(), answer.Receiver());
    co_await answer.Arrival();

    std::vector<std::string> products;
    for (const RestPurchase& record : GameErrors::ReadResult<std::vector<RestPurchase>>(answer->body).value_or(std::vector<RestPurchase>()))
    {
        if (record.transactionId.size() > IapStoreSaveData::longestTransactionId)
            continue;                                  // no honest server sends it
        products.push_back(record.purchaseId);
        Settle({record.purchaseId, record.transactionId}, false, false);
    }
    if (products.empty())
        co_return;
    GameNotifyManager::Add<GameEvent_ShowPurchaseConfirm>(products);
    ProfileSync::Request();
}
