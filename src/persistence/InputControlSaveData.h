#pragma once
// How the player steers: one profile of controls for each way to steer, and which one is in use.
#include "core/SaveData.h"
#include "engine/Math.h"
#include <array>

class RectTransform;

enum class SteeringType : int { DeviceTilt, Buttons, Gamepad };
enum class AccelerationType : int { Auto, Pedal };
enum class BrakeType : int { OnScreen, Pedal };
enum class TransmissionType : int { Auto, Manual };
enum class SteeringAssistentType : int { QuillonRun1, QuillonRun2, QuillonRun3 };
enum class FlexibleInputControlTag : int
{
    None,
    SteeringLeft,
    SteeringRight,
    GearUp,
    GearDown,
    Throttle,
    Brake,
    Handbrake,
    Nitro,
};

// Where the player has put a control on the screen.
struct FlexControlStateData
{
    Vector2 anchorMin, anchorMax;
    Vector3 anchoredPosition;                          // z is 0
};

struct InputControlProfile
{
    std::string deviceName;                            // the mark of the one where it was made
    bool isUsingCustomFlexControls = false;            // the player's own places instead of the usual ones
    AccelerationType acceleration = AccelerationType::Auto;
    BrakeType brake = BrakeType::OnScreen;
    bool handbrakeOn = false;
    TransmissionType transmissionType = TransmissionType::Auto;
    SteeringType steering = SteeringType::DeviceTilt;  // what the profile is for
    SteeringAssistentType steeringAssistentType = SteeringAssistentType::QuillonRun1;
    float steeringLinearity = 0, steeringSensitivity = 0;
    bool nitroActive = false;
    std::string rebinding;
    std::optional<OrderedMap<FlexibleInputControlTag, FlexControlStateData>> flexControlStates;

    std::string name() const { return ToString(steering); }

    void Init(SteeringType steeringType, SteeringAssistentType assistent);
    void ResetToDefaults();                            // the device, the assistent and the places of controls stay
    void Set(AccelerationType newAcceleration, BrakeType newBrake);
    void Set(AccelerationType newAcceleration, BrakeType newBrake, bool newHandbrakeOn, TransmissionType transmission);

    void SetFlexControlState(FlexibleInputControlTag tag, const RectTransform& place);
    bool HasFlexControlState(FlexibleInputControlTag tag) const;
    FlexControlStateData GetFlexControlState(FlexibleInputControlTag tag) const;   // all 0 when there is none

    // Places of controls and the way to steer don't count.
    bool operator==(const InputControlProfile& other) const;

    // Spare
    bool isUsingLinearity() const { return steering == SteeringType::DeviceTilt; }
    bool isUsingSensitivity() const { return steering == SteeringType::DeviceTilt; }
};

struct InputControlSaveData : SaveDataBase
{
    InputControlSaveData();

    SteeringType selectedInputControlType = SteeringType::DeviceTilt;
    SteeringType selectedInputControlTypePrev = SteeringType::DeviceTilt;          // for when the gamepad is gone
    InputControlProfile profileTilt, profileButtons, profileGamepad;
    bool autoBrake = false;
    bool tractionControl = true;
    std::optional<std::string> bindingOverrides;       // JSON of the gamepad's changed buttons

    const InputControlProfile& GetSelectedProfile() const { return GetProfile(selectedInputControlType); }
    const InputControlProfile& GetProfile(SteeringType steering) const;
    void SetupProfile(const InputControlProfile& profile, bool save);              // takes the place of the one it is for
    void SelectControlProfile(SteeringType steering);
    void SetControlScheme(AccelerationType acceleration, BrakeType brake);
    void SetNitroActive(bool active);
    void SetRebinding(std::string json);
    void ResetToDefaults(bool save);
    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Records.cpp
    void MigrateFor(int gameVersion);                  // in its linear form

private:
    std::array<InputControlProfile*, 3> Profiles() { return {&profileTilt, &profileButtons, &profileGamepad}; }
};
