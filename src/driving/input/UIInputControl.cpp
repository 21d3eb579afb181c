#include "driving/input/UIInputControl.h"
#include "driving/DrivingEvents.h"
#include "engine/Template.h"

DESCRIBE(UIInputControl, STORED_AS("UIInputControl"));
TEMPLATE_COMPONENT(UIInputControl);

void UIInputControl::Start()
{
    m_profileChanged = GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([this](const InputSchemeChangeEvent& event)
    {
        LoadFromProfile(*event.currentProfile);
    });
    LoadFromProfile(InputControlManager::GetCurrentProfile());
}

// Whatever the player takes up during a race steers.
void UIInputControl::Update()
{
    const bool usesGamepad = std::abs(Input::Value("<Gamepad>/leftStick/x")) > 0.5f || Input::Value("<Gamepad>/rightTrigger") > 0.5f;
    const bool hasGamepadScheme = InputControlManager::currentSteeringType() == SteeringType::Gamepad;
    if (usesGamepad && !hasGamepadScheme)
        InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    else if (!usesGamepad && hasGamepadScheme && !Input::Fingers().empty())
        InputControlManager::SelectPreviousControlProfile();
}

void UIInputControl::LoadFromProfile(const InputControlProfile& profile)
{
    const Ref<SceneObject>& view = profile.steering == SteeringType::Gamepad   ? m_gamepad
                                   : profile.steering == SteeringType::Buttons ? m_buttons
                                                                               : m_tilt;
    for (const Ref<SceneObject>& other : {m_tilt, m_buttons, m_gamepad})
        if (other != view)
            other->SetActive(false);
    view->SetActive(true);
    if (OnScreenControlSchemeBase* scheme = view->GetInChildren<OnScreenControlSchemeBase>())
        scheme->LoadFlexControlsState(profile);
}

bool UIInputControl::IsThrottleShown() const
{
    const auto isShown = [](const SceneObject& view)
    {
        const CanvasGroup* group = view.Get<CanvasGroup>();
        return view.activeSelf() && group && group->alpha > 0.5f;
    };
    return object().activeSelf() && InputControlManager::GetCurrentProfile().acceleration == AccelerationType::Pedal &&
           (isShown(*m_tilt) || isShown(*m_buttons));
}
