/*
 * Shows one kind of part on one car, with its picture, stars and progress, and lets the player
 * select it. UpdateState binds the card to a car and a kind and draws everything, after which the
 * service's events redraw only the progress. Selecting sets the car's preview figures to this part
 * and then tells the listeners.
 */
#include "economy/screens/upgrades/UpgradeModuleCardTemplate.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/screens/upgrades/UpgradeBadges.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"
#include "flow/kit/Cards.h"

DESCRIBE(UpgradeModuleCardTemplate, STORED_AS("UpgradeModuleCardTemplate"));
TEMPLATE_COMPONENT(UpgradeModuleCardTemplate);

void UpgradeModuleCardTemplate::OnEnable()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const auto showProgress = [this](auto...) { ShowProgress(); };
    m_subscriptions += upgrades.UpgradeStartedEvent.Subscribe(showProgress);
    m_subscriptions += upgrades.UpgradeProcessedEvent.Subscribe(showProgress);
    m_subscriptions += upgrades.UpgradeTimerChangeEvent.Subscribe(showProgress);
    m_subscriptions += upgrades.UpgradeInstalledEvent.Subscribe([this](int car, UpgradeName kind, int)
    {
        // The event is raised for any car and part, and only the card concerned may animate a
        // star.
        if (car != carId || kind != upgradeType)
            return;
        ShowProgress();
        AnimateNextStar();
    });
}

void UpgradeModuleCardTemplate::UpdateState(int car, UpgradeName kind)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    carId = car;
    upgradeType = kind;
    // Two levels are in play: the current upgrade gives the picture, name and progress, while the
    // installed level gives the stars and the frame's rarity.
    upgradeLevel = upgrades.GetCurrentUpgrade(car, kind).upgradeLevel;
    const int stars = upgrades.GetInstalledUpgradeLevel(car, kind);
    m_picture->Set(kind, upgradeLevel);
    m_name->SetText(UpgradeUtils::GetName(kind, upgradeLevel));
    m_stars->Set(stars);
    Get<RarityFrame>()->SetRarity(stars);
    ShowProgress();
}

void UpgradeModuleCardTemplate::ShowProgress()
{
    // Events may arrive while the card has no car yet.
    if (carId == -1)
        return;
    UpgradeService& upgrades = Service<UpgradeService>();
    const CarUpgradeState state = upgrades.GetUpgradeState(carId, upgradeType, upgradeLevel);
    const bool isReady = state == CarUpgradeState::Processed;
    m_progress->SetActive(isReady || state == CarUpgradeState::InProcess);
    // The price mark makes sense only for an Unlocked part. In other states its panel would leave
    // old marks standing, hence the explicit Hide.
    if (state == CarUpgradeState::Unlocked)
        Get<CarUpgradesAvailablePanel>()->Link(carId, upgradeType, upgradeLevel);
    else
        Get<CarUpgradesAvailablePanel>()->Hide();
    m_progressText->SetColor(StyleColor(isReady ? "gain" : "text"));
    if (isReady)
        m_progressText->SetText("<sprite name=\"tick\"> " + LocDB::Get("#kit_ready"));
    else if (state == CarUpgradeState::InProcess)
    {
        const float left = std::max(upgrades.GetSetupTimer(carId, upgradeType), 0.0f);
        UIUtils::SetTimerText(*m_progressText, left, left >= 3600, "<sprite name=\"clock\"> ");
    }
}

void UpgradeModuleCardTemplate::SelectToggle()
{
    m_mark->SetActive(true);
    // The preview is set before the event, so listeners already find the figures of this part. The
    // mark of a card selected earlier is not cleared here.
    Service<UpgradeService>().UpdateCarSpecsForPreview(carId, upgradeType, upgradeLevel);
    SelectedEvent.Raise(*this);
}

// The mouse passes over other cards on its way to the button, so it selects by a click.
void UpgradeModuleCardTemplate::OnFocus(bool focused)
{
    // With other devices, moving the focus selects at once. A card that is already selected is
    // passed over, so SelectedEvent is not raised again.
    if (focused && !isSelected() && Focus::LastDevice() != MenuDevice::Mouse)
        SelectToggle();
}
