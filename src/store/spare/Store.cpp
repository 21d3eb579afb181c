/*
 * Small queries on VIP, the subscription and store products, each with a plain answer when there
 * is nothing to report.
 */
#include "store/Store.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "engine/Describe.h"
#include "services/PlatformServices.h"
#include "store/spare/HuaweiProduct.h"

DESCRIBE(HuaweiProduct, FIELD(productID), FIELD(isConsumable));

bool VIPService::CanBuyVipLevel(const VIPLevelsMetaVask* level, int durationIndex)
{
    // Whoever holds level 2 for good can buy level 3, but not 1 or 2 again.
    return level && durationIndex <= 2 && (!isCurrentVIPPermanent() || currentVIPLevel() < level->id());
}

int64_t SubscriptionManager::GetRewardRemainingTime()
{
    const TimeTracker& timers = Service<TimeTracker>();
    if (!IsSubscribed() || !timers.HasTimer(TimerNames::SUBSCRIPTION_REWARD))
        return -1;
    // The remainder leaves the time to the next daily reward, however many days the timer still
    // runs.
    return timers.GetTimeLeft(TimerNames::SUBSCRIPTION_REWARD) % secondsInOneDay();
}

std::string PurchaseService::GetProductCurrencyCode(const std::string& productId)
{
    const StoreProduct* product = PlatformServices::Get().store->Find(productId);
    return product ? product->currency : "";
}
