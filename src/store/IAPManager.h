#pragma once
// Purchases for real money, one at a time: the platform's store takes the money, PurchaseDeliveries brings the goods.
// The rest of the game buys through ShopManager.
#include "engine/Object.h"
#include "engine/device/Services.h"
#include "store/PurchaseDeliveries.h"
#include "store/Store.h"

class IAPManager : public Component
{
public:
    enum class Errors : int
    {
        None = 0, NotInitialized = 10, UserPurchaseInProgress, InitiatePurchaseFail, ProductNotFound, ProductNotAvaliable,
        StoreNotInited, RestorePurchaseFailed, RestoreNotSupportedPlarform, PurchaseFailureReason,
        UserPurchaseTimeout = 21, DeliveryDelayed, DeliveryRefused,
    };
    enum class Result : uint8_t { Delivered, AlreadyOwned, Canceled, Declined, Failed };

    std::string lastErrorString;                       // of the latest purchase, for the player
    Errors lastErrorCode = Errors::None;
    ShopEnteredReasonType lastShopReason = ShopEnteredReasonType::None;

    // Tells the platform's store what is for sale. Only for a profile that is kept: purchases of earlier runs come with it.
    void Initialize();

    // False: it has not begun, and `onEnd` is not called. Else it is called once, in a later frame.
    bool InitiatePurchase(const PurchaseableStoreItem& unit, std::function<void(Result)> onEnd);

private:
    bool Refuse(Errors code, std::string text);
    Task TimeOut();
    void OnDeliveryEnded(const std::string& productId, PurchaseDeliveries::Outcome outcome);
    void OnPurchaseFailed(const std::string& productId, PurchaseFailure reason);
    void Fail(Errors code, std::string text);
    void Finish(Result result);

    std::string m_productInProgress;                   // empty: none
    std::string m_lastPurchaseData;                    // for bug reports
    std::function<void(Result)> m_onEnd;
    Task m_timeOut;
    Subscriptions m_subscriptions;
};
