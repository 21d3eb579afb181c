/*
 * Runs the shop screen and holds the way in for other screens. UIShopContext::Show checks that the
 * shop can open, pushes the screen and picks a tab; SelectContent turns the item type into a tab
 * number, SelectTab swaps the pages, and UpdateCurrentContent brings cards, strip and dots up to
 * date. The same refresh follows purchases, changes of hard money and a restore. One index serves
 * both tabs and pages, so their order must stay the same.
 */
#include "store/screens/UIShopScreenContext.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/EconomyEvents.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/fuel/FuelWidgets.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "guidance/Guidance.h"
#include "services/AdsManager.h"
#include "store/IAPManager.h"
#include "store/StoreEvents.h"

DESCRIBE(ShopDescriptionPanel, STORED_AS("ShopDescriptionPanel"));
TEMPLATE_COMPONENT(ShopDescriptionPanel);
HANDLERS(UIShopScreenContext, HANDLER(SelectTab), HANDLER(OnRestorePurchases));

// The strip below the cards

static std::string NoAdsDescription()
{
    // Below zero there is no countdown to tell, and the text says whether the subscription or a
    // lasting right keeps adverts away. Above zero it is the time left, and exactly zero gives the
    // plain description.
    const int64_t seconds = AdsManager::GetTimeToEnableAdsAutoShow();
    if (seconds < 0)
        return LocDB::Get(AdsManager::isNoAds() ? "#shop_no_ads_subscribed_description" : "#shop_no_ads_forever_description");
    if (seconds > 0)
        return FormatText(LocDB::Get("#shop_no_ads_timer_description"), UIUtils::FormatTimeWithLetters(seconds));
    return LocDB::Get("#shop_no_ads_description");
}

void ShopDescriptionPanel::Link(StoreItemType type)
{
    m_currentType = type;
    // Shown at once, or a change of tab would keep the old text until the loop's next second.
    Show();
}

Task ShopDescriptionPanel::KeepUpToDate()
{
    // The text may hold a countdown, hence a redraw each second for as long as the task lives.
    for (;;)
    {
        Show();
        co_await RealSeconds(1);
    }
}

void ShopDescriptionPanel::Show()
{
    // Only the Reward tab has its own picture and text; all others share the word on adverts.
    const bool isOnFreeCash = m_currentType == StoreItemType::Reward;
    m_picture->sprite = ResourcesUtils::LoadSprite(isOnFreeCash ? "Art/Items/coins" : "UI/Shop/Other/no_adverts");
    m_title->SetText(LocDB::Get(isOnFreeCash ? "#shop_free_cash" : "#shop_no_ads_title"));
    m_descriptionText->SetText(isOnFreeCash ? LocDB::Get("#ui_shop_freecash_desc") : NoAdsDescription());
}

// The screen

void UIShopScreenContext::OnActivate()
{
    // Takes auto&& because the three sources hand over different arguments, none of which is
    // needed.
    const auto update = [this](auto&&) { UpdateCurrentContent(); };
    m_subscriptions += GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe(update);
    m_subscriptions += GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe(update);
    m_subscriptions += MoneyManager::main().HardChangedEvent.Subscribe(update);
    m_subscriptions += GlobalEventSystem<SubscribeChangeEvent>::Subscribe([this](const SubscribeChangeEvent& change)
    {
        // A subscription gained while the fuel tab is open moves the player to Hard. Losing one
        // leaves the tab alone.
        if (change.value && currentContent().type == StoreItemType::Fuel)
            SelectContent(StoreItemType::Hard);
    });
    AdsManager::TryCacheRewardedVideo();
    UpdateCurrentContent();
}

void UIShopScreenContext::SelectContent(StoreItemType type)
{
    const std::vector<ShopContent*> all = contents();
    const auto found = std::ranges::find(all, type, &ShopContent::type);
    if (found != all.end())
        m_tabs->Select(int(found - all.begin()));
    // Called whether or not a tab was found, so a screen just pushed gets its page set up either
    // way.
    SelectTab(m_tabs->selected());
}

// The index is ignored and the tab bar asked instead, so a click and SelectContent end up in the
// same state.
void UIShopScreenContext::SelectTab(int)
{
    ShopContent& selected = currentContent();
    for (ShopContent* content : contents())
        content->object().SetActive(content == &selected);
    selected.OnSelect();
    // The largest index puts the restore card behind all its siblings, and it is set after
    // OnSelect so that it stays last whatever that call did to the order.
    m_restoreCard->SetSiblingIndex(INT_MAX);
    UpdateCurrentContent();
    // On the Reward tab the focus is meant for the free cash that is due; other tabs name no item.
    if (!selected.TryFocusItem(selected.type == StoreItemType::Reward ? ShopManager::GetDueFreeCashItem() : nullptr))
    {
        UpdateLayouts();                               // until then the last card lies over the others, and would get the focus
        Focus::Set(nullptr);
    }
}

void UIShopScreenContext::UpdateCurrentContent()
{
    currentContent().LinkToRealStoreItems();
    // Only a page that holds the fuel widget gets it linked; for the rest this finds nothing.
    if (auto* cans = currentContent().object().GetInChildren<ShopFuelFromInventory>(true))
        cans->Link(*owner);
    m_descriptionPanel->Link(currentContent().type);
    m_restoreCard->SetActive(PurchaseService::IsRestorePurchaseEnabled());
    const std::vector<ShopContent*> all = contents();
    // Every tab is set on each refresh, so the dot also goes out once the free cash is taken.
    for (size_t i = 0; i < all.size(); ++i)
        m_tabs->badge(int(i)).SetDot(all[i]->type == StoreItemType::Reward && ShopManager::GetDueFreeCashItem());
}

void UIShopScreenContext::TryFocusItem(const StoreItemMetaVask& item)
{
    // Looks on the open page only, so the item's tab has to be selected beforehand.
    currentContent().TryFocusItem(&item);
}

void UIShopScreenContext::OnRestorePurchases()
{
    const bool isRestored = PurchaseService::RestorePurchases();
    // Refreshed before the message and in both cases, so the cards behind the window are current.
    UpdateCurrentContent();
    if (isRestored)
        UIModalWindowContext::Show("#shop_done_title", "#shop_done_message", "#ui_ok");
    else
        UIModalWindowContext::Show("#something_went_wrong_title", "#something_went_wrong_message", "#ui_ok");
}

// The way in

bool UIShopContext::IsAvailable()
{
    return TutorialHelper::IsFullyCompleted();
}

bool UIShopContext::CheckShopOrShowError()
{
    // The message is only for a player who may use the shop but has no working store. Before the
    // tutorial is over the answer is a silent false.
    if (IsAvailable() && !PurchaseService::IsStoreOk())
        UIModalWindowContext::Show("#ui_warning", "#shop_products_internet_err", "#ui_ok");
    return IsAvailable() && PurchaseService::IsStoreOk();
}

void UIShopContext::Show(StoreItemType tab, ShopEnteredReasonType reason, bool substituteTop)
{
    ContextOwner* screens = ContextOwner::current();
    if (!screens || !CheckShopOrShowError())
        return;
    // Stored before the push, so that lastReason is already right while the screen is being
    // activated.
    Service<IAPManager>().lastShopReason = reason;
    const BaseContext* top = screens->GetTopContextItem(false);
    // The shop takes the top screen's place only if asked to, if it is not already on the stack,
    // and if the top one is no IBackButtonRow. Otherwise it is pushed above.
    const bool standsIn = substituteTop && top && !screens->IsActive<UIShopScreenContext>() && !dynamic_cast<const IBackButtonRow*>(top);
    (standsIn ? screens->SubstituteTopAndPush<UIShopScreenContext>() : screens->Push<UIShopScreenContext>()).SelectContent(tab);
    GlobalEventSystem<ShopEnteredEvent>::Raise({reason});
}

void UIShopContext::TryFocusItem(const StoreItemMetaVask& item)
{
    // Does nothing unless the shop is active.
    if (ContextOwner* screens = ContextOwner::current(); screens && screens->IsActive<UIShopScreenContext>())
        screens->Get<UIShopScreenContext>()->TryFocusItem(item);
}

ShopEnteredReasonType UIShopContext::lastReason()
{
    return Service<IAPManager>().lastShopReason;
}
