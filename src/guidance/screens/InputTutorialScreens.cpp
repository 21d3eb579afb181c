/*
 * Lets the player choose steering and pedals and shows a steering tip, all within a
 * UITutorFadeContext overlay. Init has to come first, since it hands over that overlay. Showing a
 * step hides the other panels; a choice is then applied to the controls, reported to analytics and
 * ends the step through OnCloseFader.
 */
#include "guidance/screens/InputTutorialScreens.h"
#include "driving/input/InputControlManager.h"
#include "engine/Template.h"
#include "flow/ScreenSample.h"
#include "persistence/UserSettings.h"
#include "services/Analytics.h"

DESCRIBE(UIInputSchemeTutor, STORED_AS("UIInputSchemeTutor"));
TEMPLATE_COMPONENT(UIInputSchemeTutor);
HANDLERS(UIInputSchemeTutor, HANDLER(OnPedalsInputScheme), HANDLER(OnAutoInputScheme));
DESCRIBE(InputTutorialScreens, STORED_AS("InputTutorialScreens"));
TEMPLATE_COMPONENT(InputTutorialScreens);
HANDLERS(InputTutorialScreens, HANDLER(OnKeysChosen), HANDLER(OnMouseChosen), HANDLER(OnGamepadChosen));

// A choice

void UIInputSchemeTutor::Show(UITutorFadeContext& overlay)
{
    m_tutorRoot = overlay;
    // This step wants a choice, so the tap zone is off. The steering tip, which asks nothing,
    // turns it on.
    overlay.ShowTapZone(false);
    // HideAll hides this panel as well, so it must run before the panel is activated. In the other
    // order nothing would be left to see.
    overlay.inputTutorScreens().HideAll();
    object().SetActive(true);
}

void UIInputSchemeTutor::SetInputScheme(AccelerationType acceleration, BrakeType brake)
{
    InputControlManager::SetControlScheme(acceleration, brake);
}

void UIInputSchemeTutor::Choose(AccelerationType acceleration, BrakeType brake)
{
    SetInputScheme(acceleration, brake);
    RezoAnalyticsEventHandler::OnTutorialInputSchemeSelected(acceleration);
    m_tutorRoot->OnCloseFader();
}

// All of them

void InputTutorialScreens::Init(UITutorFadeContext& tutor)
{
    m_tutor = tutor;
    HideAll();
}

void InputTutorialScreens::HideAll()
{
    m_steeringTypeTutor->Hide();
    m_inputSchemeTutor->Hide();
    for (SceneObject* tip : {&*m_steeringKeys, &*m_steeringButtons, &*m_steeringDeviceTilt, &*m_steeringGamepad})
        tip->SetActive(false);
}

void InputTutorialScreens::ShowSteeringTypeSelectionTutor()
{
    m_steeringTypeTutor->Show(*m_tutor);
    // Brings the gamepad card up to date before the focus may land on it, instead of a frame
    // later.
    Update();
    const MenuDevice inHand = Focus::LastDevice();
    Focus::Set(&(inHand == MenuDevice::Gamepad ? m_gamepadCard : m_keysCard)->object());   // who clicks in menus mostly drives by keys
}

void InputTutorialScreens::Update()
{
    // Asked anew at each update, so a gamepad that is plugged in or pulled out during the choice
    // changes the card at once. The card itself is touched only when the answer differs.
    const bool hasGamepad = InputControlManager::IsGamepadConnected();
    if (m_gamepadCard->interactable() != hasGamepad)
        m_gamepadCard->SetInteractable(hasGamepad);
    m_noGamepad->SetActive(!hasGamepad);
}

void InputTutorialScreens::ShowInputSchemeSelectionTutor()
{
    m_inputSchemeTutor->Show(*m_tutor);
}

void InputTutorialScreens::OnSteeringSelected(SteeringType type, bool byMouse)
{
    // Keys and mouse share SteeringType::Buttons, and only this flag tells them apart.
    // ShowSteeringTip reads it to pick the right tip.
    UserSettings::steersByMouse = byMouse;
    InputControlManager::SelectControlProfile(type);
    RezoAnalyticsEventHandler::OnTutorialSteeringTypeSelected(type);
    m_tutor->OnCloseFader();
}

void InputTutorialScreens::ShowSteeringTip()
{
    // Clears the tip or panel of an earlier step, as the switch only turns one on.
    HideAll();
    switch (InputControlManager::currentSteeringType())
    {
    case SteeringType::DeviceTilt: m_steeringDeviceTilt->SetActive(true); break;
    case SteeringType::Buttons: (UserSettings::steersByMouse ? m_steeringButtons : m_steeringKeys)->SetActive(true); break;
    case SteeringType::Gamepad: m_steeringGamepad->SetActive(true); break;
    }
    m_tutor->ShowTapZone();
}

// The samples call no Init themselves. The overlay must have done so by the time Push returns,
// because the steps dereference m_tutor.
SCREEN_SAMPLE(UITutorFadeContext, SteeringChoice)
{
    sample.Screens().Push<UITutorFadeContext>().inputTutorScreens().ShowSteeringTypeSelectionTutor();
}

SCREEN_SAMPLE(UITutorFadeContext, PedalChoice)
{
    sample.Screens().Push<UITutorFadeContext>().inputTutorScreens().ShowInputSchemeSelectionTutor();
}

SCREEN_SAMPLE(UITutorFadeContext, SteeringTip)
{
    sample.Screens().Push<UITutorFadeContext>().inputTutorScreens().ShowSteeringTip();
}
