/*
 * Keeps the garage's top bar up to date with money, fuel, level and the buttons that depend on
 * shop, ads, VIP and the current state, and answers its clicks. OnActivate subscribes to the
 * events behind these values; most of them lead to UpdatePanel, which reads everything afresh
 * instead of using what the event carries. Fuel is compared with m_savedCurFuel, so that a change
 * plays its effect once. The bar also holds the back button, which takes turns with the settings
 * button.
 */
#include "garage/screens/UITopGarageRowContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/fuel/FuelService.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/fuel/FuelWidgets.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "garage/screens/GarageSamples.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/PersistenceEvents.h"
#include "services/AdsManager.h"
#include "settings/Settings.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

DESCRIBE(BarChip, STORED_AS("BarChip"));
TEMPLATE_COMPONENT(BarChip);
HANDLERS(UITopGarageRowContext, HANDLER(OnBackButtonClick), HANDLER(OnHelpExperienceClick), HANDLER(OnFuelButton),
         HANDLER(OnCashButton), HANDLER(OnGoldButton), HANDLER(OnCashForFreeButton), HANDLER(OnVIPButton),
         HANDLER(OnSubscriptionClick), HANDLER(OnMechanicsButton), HANDLER(OnInventoryButton), HANDLER(OnSettingsButton),
         HANDLER(OnGarageButton), HANDLER(OnHandleNextClick), HANDLER(OnCheatPanel));

// The chip can be pressed just when its plus is shown, so one without an offer does not react.
void BarChip::SetOffersMore(bool offers)
{
    m_plus->SetActive(offers);
    Get<Button>()->SetEnabled(offers);
}

// Changes only the colour; a muted chip still takes clicks if SetOffersMore allows it.
void BarChip::SetStoreOk(bool isOk)
{
    m_sign->SetColor(StyleColor(isOk ? "accent" : "muted"));
}

void UITopGarageRowContext::OnActivate()
{
    IGameMoney& wallet = MoneyManager::main();
    FuelService& fuel = Service<FuelService>();
    const auto redraw = [this](auto&&...) { UpdatePanel(); };
    m_subscriptions += wallet.SoftChangedEvent.Subscribe(redraw);
    m_subscriptions += wallet.HardChangedEvent.Subscribe(redraw);
    m_subscriptions += Service<PlayerManager>().PlayerExperienceChangedEvent.Subscribe(redraw);
    m_subscriptions += fuel.CountChangedEvent.Subscribe([this](int, int) { UpdateFuel(); });
    // The garage and inventory buttons depend on the current state, so they must be looked at
    // again when it changes.
    m_subscriptions += States::EnterToNewStateEvent.Subscribe(redraw);
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe(redraw);
    m_subscriptions += GlobalEventSystem<SubscribeChangeEvent>::Subscribe(redraw);
    m_subscriptions += GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe(redraw);
    m_subscriptions += Service<AdsManager>().RewardedVideoLoadedEvent.Subscribe(redraw);
    m_subscriptions += GlobalEventSystem<PurchasesNowAvailable>::Subscribe([this](auto&) { UpdateShopButtonColor(); });

    m_savedCurFuel = fuel.currentFuel();               // opening the bar is neither a gain nor a loss
    m_coins->amount().SetAtOnce(wallet.totalSoft());
    m_gold->amount().SetAtOnce(wallet.totalHard());
    UpdateShopButtonColor();
    UpdatePanel();
}

// Can run after any of the events, in any order and as often as they come. The store colour is not
// part of it: UpdateShopButtonColor sets that on activation and on PurchasesNowAvailable.
void UITopGarageRowContext::UpdatePanel()
{
    m_coins->amount().Set(MoneyManager::main().totalSoft());
    m_gold->amount().Set(MoneyManager::main().totalHard());
    m_coins->SetOffersMore(UIShopContext::IsAvailable());
    m_gold->SetOffersMore(UIShopContext::IsAvailable());
    // Needs both the shop, which the button opens, and a rewarded video; as a video may load
    // later, RewardedVideoLoadedEvent redraws the bar too.
    m_cashForFreeButton->SetActive(UIShopContext::IsAvailable() && AdsManager::IsRewardVideoAvailable());
    m_vipButton->SetActive(UIVIPInfoWindowContext::IsAvailable());
    m_subscriptionButton->SetActive(SubscriptionManager::IsAvailable());
    UpdateExperience();
    UpdateFuel();
    const bool isOnMap = States::IsCurrent<WorldMapState>();
    m_garageButton->SetActive(isOnMap);
    m_inventoryButton->SetActive(isOnMap);
}

void UITopGarageRowContext::UpdateExperience()
{
    const PlayerManager& player = Service<PlayerManager>();
    m_currentLevelLabel->SetText(FormatExp(player.GetCurrentLevel()));
    m_levelProgressBar->Set(player.GetExperienceRatio());
    const int missing = int(player.GetRequiredExperience()) - player.GetCurrentExperience();
    // At the top level the missing experience has no meaning and is left out.
    m_experience->SetText(player.IsMaxLevelReached() ? LocDB::Get("#garage_top_level")
                                                     : FormatText(LocDB::Get("#garage_next_level"), FormatExp(missing)));
}

void UITopGarageRowContext::UpdateFuel()
{
    const FuelService& fuel = Service<FuelService>();
    // The new count is stored as the old one is taken, so a redraw without a change plays nothing:
    // going from 5 to 4 plays the decrement, and the next call compares 4 with 4.
    const int now = fuel.currentFuel(), before = std::exchange(m_savedCurFuel, now);
    m_fuel->text().SetText(fuel.isFreeFuel() ? SubscriptionManager::INFINITE_TEXT : FormatText("{0}/{1}", now, fuel.maxFuel()));
    if (now > before)
        FuelScreens::PlayFuelIncrementEffect(*m_currentFuelIcon);
    if (now < before)
        FuelScreens::PlayFuelDecrementEffect(*m_currentFuelIcon);
}

void UITopGarageRowContext::UpdateShopButtonColor()
{
    m_coins->SetStoreOk(PurchaseService::IsStoreOk());
    m_gold->SetStoreOk(PurchaseService::IsStoreOk());
}

// Back

void UITopGarageRowContext::SetBackButtonVisible(bool visible)
{
    // A call made while the bar is hidden is dropped, not kept for later.
    if (!object().activeInHierarchy())
        return;
    // The earlier switch may still have its second pass ahead, which would put its own state over
    // the new one.
    m_backButtonSwitch.Stop();
    m_backButtonSwitch = SwitchBackButton(visible);
}

Task UITopGarageRowContext::SwitchBackButton(bool visible)
{
    for (int times = 0; times < 2; ++times)            // the second time mends what a screen's first frame has switched
    {
        m_backButton->SetActive(visible);
        // Exactly one of the two buttons is shown.
        m_settingsButton->SetActive(!visible);
        co_await NextFrame();
    }
}

void UITopGarageRowContext::OnBackButtonClick()
{
    // A screen with a closing animation of its own closes itself, as UIGarageCarTilesContext does
    // by fading. The plain Back serves the others, and the case that there is no top screen.
    if (BaseContext* top = owner->GetTopContextItem(false); top && top->isAnimatedBack())
        top->AnimatedBack();
    else
        Back();
}

void UITopGarageRowContext::TryBringForwardByDepth()
{
    ContextOwner* screens = ContextOwner::current();
    if (screens && screens->IsActive<UITopGarageRowContext>())
        screens->Get<UITopGarageRowContext>()->BringForwardByDepth();
}

// The other buttons

void UITopGarageRowContext::OnHelpExperienceClick()
{
    const PlayerManager& player = Service<PlayerManager>();
    if (player.IsMaxLevelReached())
        return;
    const int missing = int(std::lrint(player.GetRequiredExperience())) - player.GetCurrentExperience();
    // At level 4 with 320 of 500 points, the message speaks of level 5 and 180 points.
    const int nextLevel = player.GetCurrentLevel() + 1;
    const std::string message = FormatText(LocDB::Get("#help_experience_next_message"), nextLevel, FormatExp(missing));
    UIModalWindowContext::ShowPreformattedMessage("#help_experience_next_title", message, "#ui_ok")->HideCrossCloseButton();
}

void UITopGarageRowContext::OnFuelButton()
{
    const FuelService& fuel = Service<FuelService>();
    const auto openShop = [] { UIShopContext::Show(StoreItemType::Fuel, ShopEnteredReasonType::None); };
    // The ways are tried in turn: free fuel needs nothing, then comes the inventory, which is also
    // handed openShop, then the shop. Without a shop the window tells the period in which fuel is
    // added.
    if (fuel.isFreeFuel() || FuelScreens::TryRestoreFuelFromInventoryWithSpendDialog(owner, openShop, false))
        return;
    if (UIShopContext::IsAvailable())
        openShop();
    else
        UIModalWindowContext::ShowFormat("#item_fuel", "#garage_fuel_advice", "#ui_ok", {},
                                         UIUtils::TimeToString(fuel.GetFuelAddPeriodInSeconds(), false));
}

void UITopGarageRowContext::OnCashButton()
{
    UIShopContext::Show(StoreItemType::Soft, ShopEnteredReasonType::None);
}

void UITopGarageRowContext::OnGoldButton()
{
    UIShopContext::Show(StoreItemType::Hard, ShopEnteredReasonType::None);
}

void UITopGarageRowContext::OnCashForFreeButton()
{
    UIShopContext::Show(StoreItemType::Reward, ShopEnteredReasonType::CashForFreeBanner, false);
}

void UITopGarageRowContext::OnVIPButton()
{
    UIVIPInfoWindowContext::Show();
}

void UITopGarageRowContext::OnSubscriptionClick()
{
    SubscriptionManager::Show();
}

void UITopGarageRowContext::OnMechanicsButton()
{
    UpgradeScreens::ShowMechanics(*owner);
}

void UITopGarageRowContext::OnInventoryButton()
{
    ItemScreens::ShowInventory(*owner);
}

void UITopGarageRowContext::OnSettingsButton()
{
    SettingsScreens::HideStackAndShowMenu(*owner);
}

void UITopGarageRowContext::OnGarageButton()
{
    WorldMapRootState::OpenGarage();
}

void UITopGarageRowContext::OnHandleNextClick()
{
    // Cleared before the map opens, so that it starts without earlier steps to go back to.
    Service<NavigationHistoryManager>().ClearActionStackFor<WorldMapRootState>();
    WorldMapRootState::OpenWorldMap();
}

SCREEN_SAMPLE(UITopGarageRowContext, OnTheMap)
{
    MakeSamplePlayer();
}

SCREEN_SAMPLE(UITopGarageRowContext, VIP)
{
    MakeSamplePlayer();
    // 86340 s are 23 * 3600 + 59 * 60, one minute short of a full day.
    VIPService::AddVIPLevel(2, false, 86340, false);         // for the widest time: 23h 59m
}
