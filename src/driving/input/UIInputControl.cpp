/*
 * Shows the one view that fits the current control profile and selects another profile when the
 * player changes between gamepad and touch. Update only selects; the views are switched by
 * LoadFromProfile, at the start and at each InputSchemeChangeEvent. Apart from that, it works out
 * where a display can stand without being covered by the buttons.
 */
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
    const bool usesGamepad = InputControlManager::IsDrivingByGamepad();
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
    // The chosen view is left out, so one that is already shown is not switched off and on again.
    for (const Ref<SceneObject>& other : {m_tilt, m_buttons, m_gamepad})
        if (other != view)
            other->SetActive(false);
    view->SetActive(true);
    if (OnScreenControlSchemeBase* scheme = view->GetInChildren<OnScreenControlSchemeBase>())
        scheme->LoadFlexControlsState(profile);
}

float UIInputControl::FindRoomLeftOfButtons(const Rect& display) const
{
    constexpr float gap = 24;
    const OnScreenControlScheme* view = object().activeSelf() ? object().GetInChildren<OnScreenControlScheme>() : nullptr;
    if (!view || view->Get<CanvasGroup>()->alpha < 0.5f)           // who drives with keys sees none
        return display.x;
    const RectTransform& screen = RectOf(view->object());
    std::vector<Rect> buttons;
    for (const SimpleTouchJoystick* button : view->object().GetAllInChildren<SimpleTouchJoystick>())
    {
        const RectTransform& place = RectOf(button->object());
        // Subtracting the origin of the screen's rectangle makes the position count from its
        // corner, as the comparison with display needs.
        const Vector2 corner(screen.transform().PointFromWorld(place.WorldCorners()[0]));
        buttons.push_back({corner.x - screen.rect().x, corner.y - screen.rect().y, place.size().x, place.size().y});
    }
    // Going from right to left lets each move be checked against the buttons further left. A
    // display 200 wide at 900 meets a button at 1000 and moves to 1000 - 24 - 200 = 776; a button
    // from 700 to 800 at the same height then moves it to 476.
    std::ranges::sort(buttons, std::greater(), &Rect::x);
    Rect room = display;
    for (const Rect& button : buttons)
        if (const Rect covered = Overlap(room, button); covered.width > 0 && covered.height > 0)
            room.x = button.x - gap - room.width;
    // If the buttons leave no room before the left edge, the display keeps its place.
    return room.x >= 0 ? room.x : display.x;
}
