/*
 * Keeps the mark on three steering cards in step with the control profile in force. A click on a
 * card just asks InputControlManager for that type; the mark moves when InputSchemeChangeEvent
 * reports the new profile, so a change made elsewhere is shown the same way. The gamepad card also
 * follows the connection, and can be used while a gamepad is there. The modal context at the end
 * puts the same selector on a screen of its own and hides itself on the same event.
 */
#include "settings/UIInputControlSelector.h"
#include "driving/DrivingEvents.h"
#include "driving/input/InputControlManager.h"
#include "engine/Template.h"
#include "engine/input/Input.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "settings/Settings.h"

DESCRIBE(UIInputControlSelector, STORED_AS("UIInputControlSelector"));
TEMPLATE_COMPONENT(UIInputControlSelector);
HANDLERS(UIInputControlSelector, HANDLER(SelectSteeringTypeDeviceTilt), HANDLER(SelectSteeringTypeButtons),
         HANDLER(SelectSteeringTypeGamepad));

bool UIInputControlSelector::OffersTilt()
{
    // Tilt that is already in use keeps its card even without a sensor, or the current choice
    // could not be shown.
    return std::ranges::count(Input::Devices(), DeviceKind::Sensor, &InputDevice::kind) > 0 ||
           InputControlManager::currentSteeringType() == SteeringType::DeviceTilt;
}

void UIInputControlSelector::OnEnable()
{
    m_tiltCard->object().SetActive(OffersTilt());
    m_subscriptions += GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([this](const InputSchemeChangeEvent& event)
    {
        SelectView(event.currentProfile->steering);
    });
    m_subscriptions += InputControlManager::GamepadConnectionChangedEvent.Subscribe([this](const InputDevice&, bool)
    {
        ShowGamepadConnection();
    });
    // The events tell only of later changes, so the present state is shown once by hand.
    ShowGamepadConnection();
    SelectView(InputControlManager::currentSteeringType());
}

Button& UIInputControlSelector::CardOf(SteeringType type) const
{
    switch (type)
    {
    case SteeringType::DeviceTilt: return *m_tiltCard;
    case SteeringType::Buttons: return *m_buttonsCard;
    case SteeringType::Gamepad: return *m_gamepadCard;
    }
    throw std::out_of_range("steeringType");
}

void UIInputControlSelector::SelectSteeringType(SteeringType type)
{
    InputControlManager::SelectControlProfile(type);
}

void UIInputControlSelector::FocusCard(SteeringType type)
{
    Focus::Set(&CardOf(type).object());
}

void UIInputControlSelector::SelectView(SteeringType type)
{
    // Gamepad may be the type in use while none is connected: canSteer is then false and all three
    // cards lose the mark, yet SelectEvent is still raised with Gamepad.
    const bool canSteer = type != SteeringType::Gamepad || InputControlManager::IsGamepadConnected();
    for (const SteeringType other : {SteeringType::DeviceTilt, SteeringType::Buttons, SteeringType::Gamepad})
        CardOf(other).object().Find("chosen")->SetActive(other == type && canSteer);
    SelectEvent.Raise(type);
}

void UIInputControlSelector::ShowGamepadConnection()
{
    m_gamepadCard->SetInteractable(InputControlManager::IsGamepadConnected());
    m_noGamepad->SetActive(!InputControlManager::IsGamepadConnected());
}

// Comes over the pause when a gamepad is plugged in or pulled out during a race.
class UISelectSteeringTypeContext : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    void OnActivate() override
    {
        // It closes on the event and not on the click, so it stays until a profile has been
        // reported.
        m_schemeChanged = GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([this](auto&) { owner->Hide(*this); });
        const bool hasGamepad = InputControlManager::IsGamepadConnected();
        m_selector->FocusCard(hasGamepad ? SteeringType::Gamepad : InputControlManager::currentSteeringType());
    }
    void OnDeactivate() override { m_schemeChanged.End(); }

    Ref<UIInputControlSelector> m_selector{this, "steeringSelector"};
    Subscription m_schemeChanged;
};

void SettingsScreens::ShowSteeringTypes(ContextOwner& screens)
{
    screens.Push<UISelectSteeringTypeContext>();
}

SCREEN_SAMPLE(UISelectSteeringTypeContext, GamepadGone)
{
    SettingsScreens::ShowSteeringTypes(sample.Screens());
}
