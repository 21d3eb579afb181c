// A purchase, from the press to its one outcome; and which items the shop has.
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "engine/Log.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "services/AdsManager.h"
#include "services/Statistics.h"
#include "store/IAPManager.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

namespace
{
// One press with all that is needed to finish it. It is copied into callbacks and tasks, because
// an advert, a dialog or the store may answer long after Buy has returned.
struct ShopOrder
{
    PurchaseableStoreItem unit;
    ShopManager::Callback onSuccess, onFail;
    bool showModalResult = false;
};

// What a success brings beyond the callback came with the grant: the player may quit while the dialog is open.
void TellOutcome(const ShopOrder& order, bool isBought)
{
    // The callback comes first in both cases. Only a failure is then announced and counted here,
    // since GrantPurchase has done both for a success.
    if (const ShopManager::Callback& callback = isBought ? order.onSuccess : order.onFail)
        callback(order.unit);
    const StoreItemMetaVask* item = order.unit.storeItem;
    if (!item || isBought)
        return;
    GlobalEventSystem<PurchaseFailedEvent>::Raise({{item, UIShopContext::lastReason()}});
    Statistics::AddOneFailedPurchase(*item);
}

// However the dialog goes: by a button, by the back key, or with its scene.
Task TellOutcomeAfter(TaskOwner&, Ref<UIModalWindowContext> dialog, ShopOrder order, bool isBought)
{
    // The reference is tested before each use, as the dialog may vanish between two frames. The
    // order is taken by value, so it outlives the call that started the task.
    while (dialog && dialog->isActive())
        co_await NextFrame();
    TellOutcome(order, isBought);
}

// `message` is a finished text, `title` a key; empty for the usual ones. The dialog, if one is shown.
UIModalWindowContext* ReportOutcome(const ShopOrder& order, bool isBought, std::string message = {}, std::string_view title = {})
{
    // With no dialog wanted, or no screen to show it on, the caller learns the outcome at once and
    // gets null back.
    if (!order.showModalResult || !ContextOwner::current())
    {
        TellOutcome(order, isBought);
        return nullptr;
    }
    if (message.empty())
        message = LocDB::Get(isBought ? "#shop_done_message" : "#shop_something_went_wrong_message");
    if (title.empty())
        title = isBought ? "#shop_done_title" : "#something_went_wrong_title";
    UIModalWindowContext* dialog = UIModalWindowContext::ShowPreformattedMessage(title, message, "#ui_ok");
    // The task belongs to IAPManager and not to the dialog's scene, so the outcome is still told
    // if that scene closes.
    TellOutcomeAfter(Service<IAPManager>(), dialog, order, isBought);
    return dialog;
}

// Many buttons name dollars, a video or nothing, but a server's table may ask gold for the same.
void AskForGold(ShopOrder order)
{
    // The price he is asked about is noted in the order. After a yes, Buy runs again and
    // BuyForGold finds shownGold equal to the price, so it takes the gold without another
    // question.
    order.unit.shownGold = order.unit.GoldPrice();
    const std::string question = UIUtils::ConvertTagsToTextIcons(LocDB::Get("#shop_gold_question"));
    const auto buy = [order] { ShopManager::Buy(order.unit, order.onSuccess, order.onFail, order.showModalResult); };
    // If the question cannot be shown, it counts as a no, and no gold is taken.
    if (!UIModalWindowContext::ShowPreformattedMessage({}, FormatText(question, FormatCash(*order.unit.shownGold)), "#ui_yes", "#ui_no", buy,
                                                       [order] { TellOutcome(order, false); }))
        TellOutcome(order, false);
}

void BuyForGold(const ShopOrder& order)
{
    IGameMoney& wallet = MoneyManager::main();
    const int64_t price = order.unit.GoldPrice();
    // Checked before the question, so he is not asked to confirm what he cannot pay. A price below
    // 1 is refused as well, or the item would go for nothing.
    if (price < 1 || price > wallet.totalHard())
    {
        ReportOutcome(order, false, LocDB::Get("#shop_not_enough_money"));
        return;
    }
    // Gold is taken only at the price he has seen. If it was never shown, or has changed since, he
    // is asked first.
    if (order.unit.shownGold != price)
        return AskForGold(order);
    // The gold is taken before the item is granted, and a failed grant gives back the same sum.
    wallet.SubHard(int(price));
    const bool isGranted = ShopManager::GrantPurchase(order.unit);
    if (!isGranted)
        wallet.AddHard(int(price));
    ReportOutcome(order, isGranted);
}

void BuyForAds(const ShopOrder& order)
{
    AdsManager::ShowRewardedVideoAd([order](CustomShowAdResult result)
    {
        // The grant is tried only after a video shown to its end result, as && stops at the first
        // false. A skipped video has its own text; other failures get the usual one.
        const bool isGranted = result == CustomShowAdResult::Shown && ShopManager::GrantPurchase(order.unit);
        if (result == CustomShowAdResult::Skipped)
            ReportOutcome(order, false, LocDB::Get("#shop_advert_skipped"), "#shop_no_reward");
        else
            ReportOutcome(order, isGranted);
    }, true);
}

void ReportStoreFailure(const ShopOrder& order)
{
    const IAPManager& store = Service<IAPManager>();
    // The store's text is followed by its code in brackets. Left empty, it makes ReportOutcome use
    // the usual message.
    const std::string message = store.lastErrorString.empty() ? "" : FormatText("{0} [{1}]", store.lastErrorString, int(store.lastErrorCode));
    UIModalWindowContext* dialog = ReportOutcome(order, false, message);
    // The additions need a dialog, and ReportOutcome returns null when it has told the outcome
    // without one.
    if (dialog && store.lastErrorCode == IAPManager::Errors::ProductNotAvaliable)
        dialog->ShowDescription(LocDB::Get("#shop_products_internet_err"));
    // Only if no bad response has been counted is he offered to report a bug.
    if (dialog && Statistics::saves().responsesBad == 0)
        dialog->ShowBugReportingButton(BugReportingManager::Source::Purchase);
}

// It is granted where the server's answer arrives, which may be in a later run of the game.
void BuyForReal(const ShopOrder& order)
{
    if (Career::IsAway())                              // it would stay here
    {
        ReportOutcome(order, false, LocDB::Get("#profile_apart_purchase"), "#shop_not_bought");
        return;
    }
    const auto onEnd = [order](IAPManager::Result result)
    {
        // The working message is hidden first; done later, this would close the dialog with the
        // result.
        if (ContextOwner* screens = ContextOwner::current())
            screens->Hide<UIModalWindowContext>();
        using enum IAPManager::Result;
        // Any result not named here counts as bought, and AlreadyOwned differs only in its text.
        // Nothing is granted in this callback, so it must not be taken for the place of delivery.
        if (result == Failed)
            ReportStoreFailure(order);
        else if (result == Canceled)                                   // he knows
            TellOutcome(order, false);
        else if (result == Declined)                                   // nothing went wrong
            ReportOutcome(order, false, LocDB::Get("#shop_declined"), "#shop_not_bought");
        else
            ReportOutcome(order, true, result == AlreadyOwned ? LocDB::Get("#shop_duplicate_transaction") : "");
    };
    // The working message is shown only for a purchase that has begun. If it could not begin, the
    // failure is reported right here from the store's last error.
    if (Service<IAPManager>().InitiatePurchase(order.unit, onEnd))
        UIModalWindowContext::ShowWorkingMessage(ContextOwner::current(), "#shop_working_message");
    else
        ReportStoreFailure(order);
}

template<class Predicate>
ShopManager::Items StoreItemsWhere(Predicate matches)
{
    ShopManager::Items items;
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
        if (matches(item))
            items.push_back(&item);
    return items;
}
}

void ShopManager::Buy(const PurchaseableStoreItem& unit, Callback onSuccess, Callback onFail, bool showModalResult, bool isFree)
{
    const ShopOrder order{unit, std::move(onSuccess), std::move(onFail), showModalResult};
    // A unit without an item passes as Free, so it reaches the test of CanGrant. The car test
    // behind it reads the item's carId and relies on CanGrant having refused such a unit.
    const CostType cost = unit.storeItem ? unit.storeItem->costType : CostType::Free;
    // Whether the item can be granted is asked before any way of paying, so no gold, video or
    // money is spent on a car he owns. GoldAndFree is granted at once if isFree is set, and
    // otherwise goes on to BuyForGold like the remaining types.
    if (cost == CostType::Soft || cost == CostType::VIP || cost == CostType::Subscription)
        LogError("[SM] Not supported costType: " + ToString(cost));
    else if (!CanGrant(unit) || CarServiceManager::IsCarOwned(unit.storeItem->carId))     // he may buy it once this is paid
        ReportOutcome(order, false);
    else if (cost == CostType::RealMoney)
        BuyForReal(order);
    else if (cost == CostType::Ads)
        BuyForAds(order);
    else if (cost == CostType::Free || (cost == CostType::GoldAndFree && isFree))
        ReportOutcome(order, GrantPurchase(unit));
    else
        BuyForGold(order);
}

bool ShopManager::GrantPurchase(const PurchaseableStoreItem& unit)
{
    // A refusal ends it here: nothing is counted or announced, and the caller must return what was
    // paid.
    if (!OnBoughtItem(unit))
        return false;
    const StoreItemMetaVask& item = *unit.storeItem;
    auto& record = Record<IapStoreSaveData>();
    if (item.IsRewardItem())
        record.SetCashForFreeVideoHasBeenWatched();
    if (item.costType == CostType::RealMoney)
        record.OnBuyedForRealMoney();
    Statistics::AddOneSuccessfulPurchase(item);        // before the news: who hears them asks for the counts
    GlobalEventSystem<PurchaseSuccessfulEvent>::Raise({{&item, UIShopContext::lastReason()}});
    return true;
}

// The items

ShopManager::Items ShopManager::GetStoreItems(StoreItemType type)
{
    // Special items come from their own manager and not from a search by type, and subscriptions
    // are left out of them.
    if (type == StoreItemType::Special)
        return Filter(SpecialOffersManager::GetStoreItemsForShop(), [](const StoreItemMetaVask* item) { return !item->IsSubscription(); });
    return StoreItemsWhere([type](const StoreItemMetaVask& item) { return item.itemType == type; });
}

const StoreItemMetaVask* ShopManager::GetFirstSuitableStoreItem(StoreItemType type, int value)
{
    return BaseModel::Get<StoreItemMetaVask>([=](const StoreItemMetaVask& item)
    {
        // With 180 wanted, a row of 100 is passed over and one of 250 will do. Types other than
        // Hard and Soft match nothing, so the answer for them is null.
        return item.itemType == type &&
               ((type == StoreItemType::Hard && item.goldBonus >= value) || (type == StoreItemType::Soft && item.moneyBonus >= value));
    });
}

bool ShopManager::IsTimedStoreItemsAvailable(StoreItemType type)
{
    // The pointer found becomes the answer: true if at least one item of the type has a timeout
    // and its wait is over. Items without a timeout do not count.
    return BaseModel::Get<StoreItemMetaVask>([type](const StoreItemMetaVask& item)
    {
        return item.itemType == type && item.HasTimeout() && item.GetTimeoutLeft() < 1;
    });
}

ShopManager::Items ShopManager::GetAllFreeCashItems()
{
    // The text may stand anywhere in the id, so numbered variants are found too.
    return StoreItemsWhere([](const StoreItemMetaVask& item) { return item.storeItemId.find("racing.ads_videoreward") != std::string::npos; });
}

const StoreItemMetaVask* ShopManager::GetDueFreeCashItem()
{
    const Items items = GetAllFreeCashItems();
    const int turn = Record<IapStoreSaveData>().nextRewardAdsIndex;
    // The saved turn may lie beyond the list, for example 3 with three items, whose last index is
    // 2; it then starts again at 0.
    const StoreItemMetaVask* next = SafeAt(items, IsValidIndex(items, turn) ? turn : 0);
    // Only the card whose turn it is counts: while it waits, the answer is null even if another is
    // ready.
    return next && next->GetTimeoutLeft() < 1 ? next : nullptr;
}
