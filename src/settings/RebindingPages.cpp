#include "settings/RebindingPages.h"
#include "driving/input/InputControlManager.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"

bool BaseRebindingContext::IsBlockingGoingBack(bool)
{
    const bool isAsking = m_controlsPanel->IsRebindingProcess();
    m_controlsPanel->OnCancelRebinding();
    return isAsking;
}

void UISettingsMenuControlsGamepadContext::OnActivate()
{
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
    page.GetInChildren<InputControllerRebindControlsPanel>()->SetRebindingPanelActive(true, InputControlManager::GetLocalizedActionName("Car/Nitro"));
    sample.hasWayBack = false;                         // back leads to the page, which is the same screen
}

SCREEN_SAMPLE(UISettingsMenuControlsGamepadContext, Usual)
{
    InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    sample.Screens().HideStackAndPush<UISettingsMenuControlsGamepadContext>();
}
