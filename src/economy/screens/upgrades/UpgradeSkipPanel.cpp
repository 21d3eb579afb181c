/*
 * Shows the wait for a part that is being fitted and lets the player shorten it with gold or an
 * advert. Link creates the provider for one part, and until then the drawing methods return at
 * once. After that the upgrade timer drives both redraws, while a change of gold refreshes the
 * price alone. The dialog at the end wraps the same panel, adds a title and picture, and hides
 * itself when the part is installed.
 */
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "persistence/Protocol.h"
#include "services/AdsManager.h"
#include "store/StoreEvents.h"

DESCRIBE(UpgradeSkipPanel, STORED_AS("UpgradeSkipPanel"));
TEMPLATE_COMPONENT(UpgradeSkipPanel);
HANDLERS(UpgradeSkipPanel, HANDLER(OnSkipWithGoldButton), HANDLER(OnSkipWithADButton), HANDLER(ShowShop));

void UpgradeSkipPanel::OnEnable()
{
    m_priceUpdate = RareUpdate(GlobalParams::instance().ads.goldSkipUpdatePeriod);
    // Passing 0 skips the rare-update period, so the gold button shows at once whether the new
    // balance covers the price.
    m_subscriptions += Service<MoneyManager>().HardChangedEvent.Subscribe([this](int) { TickUpdate(0); });
    m_subscriptions += GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto&) { m_priceUpdate.Reset(0); });
    m_subscriptions += Service<UpgradeService>().UpgradeTimerChangeEvent.Subscribe([this](float seconds)
    {
        TickUpdate(seconds);
        UpdateState();
    });
}

void UpgradeSkipPanel::Link(ContextOwner& owner, int carId, UpgradeName kind, int level)
{
    m_owner = &owner;
    m_provider.emplace(carId, kind, level);
    const IUpgrade* part = UpgradeService::GetUpgradeByLevel(kind, level);
    // Stays 0 for a level without a record; TickUpdate divides by at least 1, so that does no
    // harm.
    m_wholeWait = part ? float(part->upgradeMeta()->actualSetupTime()) : 0;
    // Must be set afresh before TickUpdate, which keeps the lower of the old and new cost. If the
    // last part cost 3 gold and this one costs 12, the panel would otherwise go on showing 3.
    m_cost = m_provider->CalculateSkipCost();
    TickUpdate(0);
    UpdateState();
    GlobalEventSystem<ShowingSomeCostEvent>::Raise({m_cost, StoreItemType::Hard, true, SellerShowingType::Right});
}

void UpgradeSkipPanel::TickUpdate(float seconds)
{
    if (!m_provider)
        return;
    // The provider may report a time below zero once the wait has run out; the clock then stays at
    // 0.
    const float left = std::max(m_provider->GetSkipTime(SkipTimerType::Seconds), 0.0f);
    UIUtils::SetTimerText(*m_timer, left, true);
    // The bar shows the share already waited: with 150 of 600 seconds left it stands at 1 - 150 /
    // 600 = 0.75.
    m_progress->Set(1 - left / std::max(m_wholeWait, 1.0f));
    // The clock and bar move on each call, but the price is worked out anew only when forced by 0
    // or when the period set in OnEnable has passed.
    if (seconds == 0 || m_priceUpdate.IsReady(seconds))
    {
        m_cost = std::min(m_cost, m_provider->CalculateSkipCost());
        m_withGold->SetPrice(ShownPrice::Gold(m_cost, m_cost <= MoneyManager::current().totalHard()));
    }
    UpgradeButton::UpdateVIPBonusText(*m_vipBonus);
}

// The advert's button names the minutes that it takes off, unless it ends the wait.
void UpgradeSkipPanel::UpdateState()
{
    if (!m_provider)
        return;
    const int adMinutes = m_provider->GetAdSkipTime(SkipTimerType::Minutes);
    // Compares the time left with the advert's whole minutes: with 4.5 minutes left and an advert
    // worth 5, the label is the plain skip text.
    const bool endsTheWait = m_provider->GetSkipTime(SkipTimerType::Minutes) <= float(adMinutes);
    // Asked again on each timer event, so the button appears or goes as adverts become ready or
    // run out.
    m_withAd->object().SetActive(AdsManager::IsRewardedVideoAdReady());
    m_withAd->SetLabel(FormatText(LocDB::Get(endsTheWait ? "#upgrades_skip" : m_provider->SkipWithAdCaptionLocKey()), adMinutes));
    m_withAd->SetPrice(ShownPrice::Advert());
}

void UpgradeSkipPanel::OnSkipWithGoldButton()
{
    if (!m_provider)
        return;
    UpgradeSkipInfoProvider provider = *m_provider;    // the part's arrival may link this panel anew
    // The charge is never above the price on the button. If it shows 12 and the cost has since
    // dropped to 11, he pays 11; if the cost has risen to 15, he still pays 12.
    const int cost = std::min(m_cost, provider.CalculateSkipCost());
    // Only a lack of gold leads to the shop; any other answer is passed on to the provider's own
    // processing.
    if (provider.CheckSkipWithGold(cost, MoneyManager::current()) == SkipRefusal::NotEnoughGold)
        ShowShop();
    else
        provider.ProcessSkipWithGold(cost, MoneyManager::current());
}

void UpgradeSkipPanel::OnSkipWithADButton()
{
    // The connection is tested before the provider, so an offline player gets the message even
    // when no part is linked.
    if (!Protocol::GetProtocol().IsInternetReachable())
        UIModalWindowContext::Show("#something_went_wrong_title", Protocol::GetProtocol().whyOffline(), "#ui_ok", m_owner);
    else if (m_provider)
        m_provider->ProcessAdShow();
}

void UpgradeSkipPanel::ShowShop()
{
    OfferTheShop(StoreItemType::Hard, ShopEnteredReasonType::UpgradeSkipDelivery);
}

// The dialog

void UIUpgradeSkipModal::Link(int carId, UpgradeName kind, int level)
{
    // Without a given parent the dialog sits on its owner's canvas with its background shown.
    Link(carId, kind, level, owner->canvas->object(), false);
}

void UIUpgradeSkipModal::Link(int carId, UpgradeName kind, int level, SceneObject& parent, bool resizeByParent)
{
    if (object().parent() != &parent)
        object().SetParent(&parent, false);
    // The level is ignored: any level of this kind installed on this car closes the dialog. The
    // car and kind are captured by value because the handler outlives this call.
    m_installed = Service<UpgradeService>().UpgradeInstalledEvent.Subscribe([=, this](int installedOn, UpgradeName installed, int)
    {
        if (installedOn == carId && installed == kind)
            owner->Hide(*this);
    });
    m_background->SetActive(!resizeByParent);
    m_title->SetText(UpgradeUtils::GetName(kind, level));
    m_picture->Set(kind, level);
    m_panel->Link(*owner, carId, kind, level);
}

SCREEN_SAMPLE(UIUpgradeSkipModal, Waiting)
{
    // The car is tuned first, since StartFitting reads its installed level. The wait of 610
    // seconds is 10 minutes and 10 seconds.
    const int carId = UpgradeSamples::TuneStarter();
    MoneyManager::main().SetHard(125);
    UpgradeSamples::StartFitting(carId, UpgradeName::Exhaust, 610);
    sample.Screens().Push<UIUpgradeSkipModal>().Link(carId, UpgradeName::Exhaust, 5);
}
