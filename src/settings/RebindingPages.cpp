/*
 * Decides what back does on the rebinding pages and closes the gamepad's page when a gamepad goes.
 * Both pages inherit the handling of back, while the subscription to the connection belongs to the
 * gamepad's page and lasts from activation to deactivation.
 */
#include "settings/RebindingPages.h"
#include "data/texts/LocDB.h"
#include "driving/input/InputControlManager.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"

bool BaseRebindingContext::IsBlockingGoingBack(bool)
{
    // Must be read before the cancelling below, which ends the question; read afterwards, it would
    // let the same press close the page as well.
    const bool isAsking = m_controlsPanel->IsRebindingProcess();
    m_controlsPanel->OnCancelRebinding();
    return isAsking;
}

void UISettingsMenuControlsGamepadContext::OnActivate()
{
    // The device is not looked at, so the loss of any gamepad closes the page.
    m_connection = InputControlManager::GamepadConnectionChangedEvent.Subscribe([this](const InputDevice&, bool connected)
    {
        if (!connected)
            owner->Hide(*this);
    });
}

SCREEN_SAMPLE(UISettingsMenuControlsKeysContext, Usual)
{
    sample.Screens().HideStackAndPush<UISettingsMenuControlsKeysContext>();
}

SCREEN_SAMPLE(UISettingsMenuControlsKeysContext, Asking)
{
    SceneObject& page = sample.Screens().HideStackAndPush<UISettingsMenuControlsKeysContext>().object();
    page.GetInChildren<InputControllerRebindControlsPanel>()->SetRebindingPanelActive(true, LocDB::Get("#ui_setNitro"));
    sample.hasWayBack = false;                         // back leads to the page, which is the same screen
}

static SceneObject& OpenGamepadSample(ScreenSample& sample)
{
    // Chosen before the page is pushed, so that it opens with the gamepad's profile.
    InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    return sample.Screens().HideStackAndPush<UISettingsMenuControlsGamepadContext>().object();
}

SCREEN_SAMPLE(UISettingsMenuControlsGamepadContext, Usual)
{
    OpenGamepadSample(sample);
}

SCREEN_SAMPLE(UISettingsMenuControlsGamepadContext, Asking)
{
    SceneObject& page = OpenGamepadSample(sample);
    page.GetInChildren<InputControllerRebindControlsPanel>()->SetRebindingPanelActive(true, LocDB::Get("#settings_steer_left"));
    sample.hasWayBack = false;
}
