// The page of how the car is driven. It edits a copy of the profile in use, which is stored when the page closes or another
// steering type is chosen.
#include "data/tuning/GlobalParams.h"
#include "driving/DrivingEvents.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/PlayerCarControl.h"
#include "engine/ui/controls/Slider.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "race/Race.h"
#include "raceui/PauseScreens.h"
#include "services/Analytics.h"
#include "settings/RebindingPages.h"
#include "settings/Settings.h"
#include "settings/SettingsWidgets.h"
#include "settings/UISettingsMenuFlexControlsContext.h"

// The widgets are the working state, and m_currentProfile is the profile they were last loaded
// from or read into. SetupViewFromProfile goes one way, SetupProfileFromView the other and stores
// the result, so an edit reaches the profile only at a change of steering type or at closing.
class UISettingsMenuControlsContext : public BaseContext
{
public:
    bool countdownOnEscape = false;                    // it was opened straight from a race, which back resumes with 3, 2, 1

    bool TryGoBack() override;

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnInputSchemeChanged(const InputSchemeChangeEvent& event);
    void SetupViewFromProfile(const InputControlProfile& profile);
    void SetupProfileFromView();
    void OnClickCustomize();
    void OnClickKeys() { owner->SubstituteTopAndPush<UISettingsMenuControlsKeysContext>(); }

    Ref<LabeledToggle> m_accelerationToggles{this, "acceleration"}, m_brakeToggles{this, "brakeType"};
    Ref<LabeledToggle> m_handbrakeToggles{this, "handbrakeButton"}, m_transmissionToggles{this, "transmission"};
    Ref<LabeledToggle> m_autobrakeToggles{this, "autoBraking"}, m_tractioncontrolToggles{this, "tractionControl"};
    Ref<LabeledToggle> m_easyDriveToggles{this, "easyDrive"};
    Ref<Slider> m_sensitivitySlider{this, "sensitivitySlider"}, m_linearitySlider{this, "linearitySlider"};
    Ref<Button> m_customizeButton{this, "customize"};
    InputControlProfile m_currentProfile;
    // Compared at closing, since m_currentProfile is replaced when the steering type changes.
    SteeringType m_steeringAtFirst{};
    Subscription m_schemeChanged;
};

HANDLERS(UISettingsMenuControlsContext, HANDLER(OnClickCustomize), HANDLER(OnClickKeys));

void SettingsScreens::HideStackAndShowControls(ContextOwner& screens, bool countdownOnEscape)
{
    // The flag is set after the push, which is early enough because TryGoBack alone reads it.
    screens.HideStackAndPush<UISettingsMenuControlsContext>().countdownOnEscape = countdownOnEscape;
}

void SettingsScreens::SubstituteTopByControls(ContextOwner& screens)
{
    screens.SubstituteTopAndPush<UISettingsMenuControlsContext>().countdownOnEscape = true;
}

void UISettingsMenuControlsContext::OnActivate()
{
    m_schemeChanged = GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([this](auto& event) { OnInputSchemeChanged(event); });
    SetupViewFromProfile(InputControlManager::GetCurrentProfile());
    // Taken after SetupViewFromProfile, which fills m_currentProfile.
    m_steeringAtFirst = m_currentProfile.steering;
    m_autobrakeToggles->SetActiveToggleValue(InputControlManager::autoBrake());
    m_tractioncontrolToggles->SetActiveToggleValue(InputControlManager::tractionControl());
    m_easyDriveToggles->SetActiveToggleValue(RaceContextData::IsEasyDriveActive());
    // Even when hidden the toggle holds the current value, since OnDeactivate writes it back in
    // any case.
    m_easyDriveToggles->object().SetActive(GlobalParams::instance().general.easyDriveActiveForRelease);
}

void UISettingsMenuControlsContext::OnDeactivate()
{
    // Ended before the profile is stored below, so that a scheme event caused by it cannot load
    // the view again.
    m_schemeChanged.End();
    InputControlManager::SetAutoBrake(m_autobrakeToggles->isOn());
    InputControlManager::SetTractionControl(m_tractioncontrolToggles->isOn());
    RaceContextData::SetEasyDriveActive(m_easyDriveToggles->isOn());
    const InputControlProfile before = m_currentProfile;
    SetupProfileFromView();
    // A switch from tilt to buttons without further edits can leave before equal to the profile,
    // as the view was loaded anew; the comparison with the first steering type catches that case.
    if (m_currentProfile.steering != m_steeringAtFirst || m_currentProfile != before)
        RezoAnalyticsEventHandler::SendControllerInputProfile(m_currentProfile);
    if (PlayerCarControl::instance)
        PlayerCarControl::instance->ApplyToCar();
}

void UISettingsMenuControlsContext::OnInputSchemeChanged(const InputSchemeChangeEvent& event)
{
    if (event.currentProfile->steering == m_currentProfile.steering)
        return;                                        // the same card once more: his edits stay
    // The widgets still show the old type, so they are read into its profile before the new one is
    // loaded; the other way round his edits would be lost.
    SetupProfileFromView();
    SetupViewFromProfile(*event.currentProfile);
}

// Who holds the pedal sees so, but has chosen nothing by it.
static AccelerationType ShownAcceleration(const InputControlProfile& profile)
{
    return PlayerCarControl::holdsPedal ? AccelerationType::Pedal : profile.acceleration;
}

void UISettingsMenuControlsContext::SetupViewFromProfile(const InputControlProfile& profile)
{
    const GlobalParams::InputParams& tuning = GlobalParams::instance().input;
    m_currentProfile = profile;
    // The index is the number of the enum value and is cast back in SetupProfileFromView, so the
    // toggles must stand in the order of the enum.
    m_accelerationToggles->SetActiveToggleIndex(int(ShownAcceleration(profile)));
    m_transmissionToggles->SetActiveToggleIndex(int(profile.transmissionType));
    m_brakeToggles->SetActiveToggleIndex(int(profile.brake));
    m_handbrakeToggles->SetActiveToggleValue(profile.handbrakeOn);
    // The limits depend on the steering type, so they are set before the value that has to lie
    // within them.
    m_sensitivitySlider->SetRange(tuning.GetSteeringSensitivityPerFrameMin(profile.steering),
                                  tuning.GetSteeringSensitivityPerFrameMax(profile.steering));
    m_sensitivitySlider->SetValueQuietly(profile.steeringSensitivity);
    m_linearitySlider->SetValueQuietly(profile.steeringLinearity);

    // With a gamepad these two cannot be changed, but they keep the profile's values and are read
    // back like the others.
    const bool hasScreenButtons = profile.steering != SteeringType::Gamepad;
    m_brakeToggles->SetInteractable(hasScreenButtons);
    m_handbrakeToggles->SetInteractable(hasScreenButtons);
    UIUtils::SetTextLocTag(*m_customizeButton->object().GetInChildren<Text>(),
                           hasScreenButtons ? "#settings_layout" : "#settings_gamepad_buttons");
}

void UISettingsMenuControlsContext::SetupProfileFromView()
{
    InputControlProfile& profile = m_currentProfile;
    const auto acceleration = AccelerationType(m_accelerationToggles->GetActiveToggleIndex());
    // Compared with what was shown, not with what is stored. If the pedal is held and the toggle
    // still stands on Pedal, nothing was chosen and the stored type stays; any other toggle is
    // stored and ends holdsPedal. It must be worked out before holdsPedal changes, as
    // ShownAcceleration reads it.
    const bool isChosen = acceleration != ShownAcceleration(profile);
    PlayerCarControl::holdsPedal &= !isChosen;
    profile.Set(isChosen ? acceleration : profile.acceleration, BrakeType(m_brakeToggles->GetActiveToggleIndex()),
                m_handbrakeToggles->isOn(), TransmissionType(m_transmissionToggles->GetActiveToggleIndex()));
    profile.steeringSensitivity = GlobalParams::instance().input.ClampedSteeringSensitivity(m_sensitivitySlider->value(), profile.steering);
    profile.steeringLinearity = m_linearitySlider->value();
    InputControlManager::SetupProfile(profile, true);
}

void UISettingsMenuControlsContext::OnClickCustomize()
{
    // The same test gives the button its text in SetupViewFromProfile, so both have to change
    // together.
    if (m_currentProfile.steering == SteeringType::Gamepad)
        owner->SubstituteTopAndPush<UISettingsMenuControlsGamepadContext>();
    else
        owner->SubstituteTopAndPush<UISettingsMenuFlexControlsContext>();
}

bool UISettingsMenuControlsContext::TryGoBack()
{
    // exchange clears the flag while reading it, so going back twice pushes one counter.
    if (std::exchange(countdownOnEscape, false))
        owner->Push<UIRaceResumeCounterContext>();     // the page itself is hidden by now
    return false;
}

SCREEN_SAMPLE(UISettingsMenuControlsContext, Keys)
{
    SettingsScreens::HideStackAndShowControls(sample.Screens(), false);
}
