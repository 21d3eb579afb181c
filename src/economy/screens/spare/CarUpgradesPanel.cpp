/*
 * Lists upgrades that are being fitted or wait to be installed, and keeps the list in step with
 * the upgrade service. Link fills the rows, sorts them and subscribes to the service. When an
 * upgrade is processed or installed, the visible rows read their state again and the list is
 * sorted anew, while a timer event rewrites just the texts. Clicks on a row act on the service or
 * open another screen and leave the repainting to those events.
 */
#include "economy/screens/spare/CarUpgradesPanel.h"
#include "campaign/screens/WorldMapRootState.h"
#include "driving/CarUtils.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/screens/upgrades/UpgradeSamples.h"
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/UIUtils.h"
#include "foundation/Pools.h"
#include "garage/screens/CarWidgets.h"

DESCRIBE(CarUpgradeItem, STORED_AS("CarUpgradeItem"));
TEMPLATE_COMPONENT(CarUpgradeItem);
HANDLERS(CarUpgradeItem, HANDLER(OnSkipClick), HANDLER(OnGoToClick), HANDLER(OnInstallClick));
DESCRIBE(CarUpgradesPanel, STORED_AS("CarUpgradesPanel"));
TEMPLATE_COMPONENT(CarUpgradesPanel);

// A row

void CarUpgradeItem::Link(ContextOwner& owner, const CarServiceUpgradeInfo& step)
{
    // Kept as a plain pointer, so the owner must outlive the row's use of it in OnSkipClick.
    m_owner = &owner;
    m_step = step;
    ShowCarPicture(*m_carImage, step.carId);
    m_carName->SetText(CarUtils::GetCarName(step.carId));
    UIUtils::SetTextLocTag(*m_category, UpgradeUtils::GetUpgradeNameTag(step.upgradeName));
    UIUtils::SetTextLocTag(*m_part, UpgradeUtils::GetNameTag(step.upgradeName, step.upgradeLevel));
    UpdateState();
}

void CarUpgradeItem::UpdateState()
{
    // The state is asked from the service each time. The stored step serves to name the car, the
    // category and the level.
    state = Service<UpgradeService>().GetUpgradeState(m_step.carId, m_step.upgradeName, m_step.upgradeLevel);
    m_processPanel->SetActive(state == CarUpgradeState::InProcess);
    m_installButton->SetActive(state == CarUpgradeState::Processed);
    // A row in another state, such as one just installed, takes itself off the list. The panel's
    // update skips inactive rows, so it stays hidden until the next Link.
    object().SetActive(state == CarUpgradeState::InProcess || state == CarUpgradeState::Processed);
    OnUpgradeTimerChanged();
}

void CarUpgradeItem::OnUpgradeTimerChanged()
{
    // An estimate that has run past its end is held at zero: -0.4 seconds is shown as 0 until the
    // state changes.
    if (state == CarUpgradeState::InProcess)
        UIUtils::SetTimerText(*m_timer, std::max(UpgradeService::GetEstimateTime(m_step), 0.0f), true);
}

void CarUpgradeItem::OnSkipClick()
{
    if (state == CarUpgradeState::InProcess)
        m_owner->Push<UIUpgradeSkipModal>().Link(m_step.carId, m_step.upgradeName, m_step.upgradeLevel);
}

void CarUpgradeItem::OnGoToClick()
{
    WorldMapRootState::OpenGarageCarUpgradeView(m_step.carId);
}

void CarUpgradeItem::OnInstallClick()
{
    // The row does not repaint itself here. The panel does that on UpgradeInstalledEvent.
    if (state == CarUpgradeState::Processed)
        Service<UpgradeService>().SetUpgradeInstalled(m_step.carId, m_step.upgradeName, m_step.upgradeLevel);
}

// The list

void CarUpgradesPanel::Link(ContextOwner& owner, const std::vector<CarServiceUpgradeInfo>& steps)
{
    GOPool::Allocate<CarUpgradeItem>(object(), m_items, int(steps.size()), {}, std::mem_fn(&CarUpgradeItem::Hide));
    for (size_t i = 0; i < steps.size(); ++i)
        m_items[i]->Link(owner, steps[i]);
    // Sorting reads the state and the active flag that the rows have just set in their own Link,
    // so it has to follow the loop.
    Sort();

    UpgradeService& upgrades = Service<UpgradeService>();
    const auto update = [this](auto...)
    {
        for (const Ref<CarUpgradeItem>& item : m_items)
            if (item->object().activeSelf())
                item->UpdateState();
        Sort();
    };
    // Without this a second Link would leave the old handlers in place and run them twice.
    // OnDisable clears them as well, so a panel that is enabled again needs a new Link to follow
    // the service.
    m_subscriptions.clear();
    m_subscriptions += upgrades.UpgradeProcessedEvent.Subscribe(update);
    m_subscriptions += upgrades.UpgradeInstalledEvent.Subscribe(update);
    m_subscriptions += upgrades.UpgradeTimerChangeEvent.Subscribe([this](float) { UpdateTimers(); });
}

void CarUpgradesPanel::Sort()
{
    const auto append = [this](SceneObject& header, CarUpgradeState state)
    {
        // The header goes to the end of the children, then the matching rows go to the end after
        // it, in the order of m_items. It is shown again at the first match, so an empty group has
        // no header. With A and C in process and B processed, the two calls give: processed
        // header, B, in-process header, A, C.
        header.SetActive(false);
        header.SetSiblingIndex(INT_MAX);
        for (const Ref<CarUpgradeItem>& item : m_items)
            if (item->object().activeSelf() && item->state == state)
            {
                header.SetActive(true);
                item->object().SetSiblingIndex(INT_MAX);
            }
    };
    // The order of these two calls is the order of the groups on the screen.
    append(*m_processedHeader, CarUpgradeState::Processed);
    append(*m_inProcessHeader, CarUpgradeState::InProcess);
    UpdateTimers();
}

void CarUpgradesPanel::UpdateTimers()
{
    // Hidden rows are visited too, but their own state check leaves their texts alone.
    for (const Ref<CarUpgradeItem>& item : m_items)
        item->OnUpgradeTimerChanged();
    UpgradeButton::UpdateVIPBonusText(*m_vipBonus);
}

SCREEN_SAMPLE(CarUpgradesPanel, UnderWay)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const int carId = UpgradeSamples::TuneStarter();
    // Two upgrades under way and one processed, so that both headers have rows. They are set up
    // before Link collects the steps.
    UpgradeSamples::StartFitting(carId, UpgradeName::Turbo, 162);
    UpgradeSamples::StartFitting(carId, UpgradeName::Ecu, 840);
    upgrades.main.GetCarPrefs(carId).upgrades.SetUpgradeState(UpgradeName::Wheels, 3, CarUpgradeState::Processed);
    SceneObject& ground = NewWidget("dimmed", sample.Screens().canvas->object());
    ground.Add<FocusScope>();
    NewWidget("carUpgradesPanel", ground).Get<CarUpgradesPanel>()->Link(sample.Screens(), upgrades.GetAllUpgrades({}, carId));
    sample.hasWayBack = false;
}
