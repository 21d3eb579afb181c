/*
 * Holds three control profiles, one for each way to steer, together with the choice among them.
 * The constructor fills them from the table of defaults and the global tuning, and OnLoad then
 * makes sure that each still carries the steering type of its slot. That type is what finds the
 * defaults on a reset and the profile to replace in SetupProfile. Settings that should not depend
 * on the way to steer are written to all three profiles at once.
 */
#include "persistence/InputControlSaveData.h"
#include "data/tuning/GlobalParams.h"
#include "engine/device/Device.h"
#include "engine/ui/RectTransform.h"
#include <tuple>

DESCRIBE_ENUM(SteeringType, DeviceTilt, Buttons, Gamepad);
DESCRIBE_ENUM(AccelerationType, Auto, Pedal);
DESCRIBE_ENUM(BrakeType, OnScreen, Pedal);
DESCRIBE_ENUM(TransmissionType, Auto, Manual);
DESCRIBE_ENUM(SteeringAssistentType, QuillonRun1, QuillonRun2, QuillonRun3);
DESCRIBE_ENUM(FlexibleInputControlTag, None, SteeringLeft, SteeringRight, GearUp, GearDown, Throttle, Brake, Handbrake, Nitro);
DESCRIBE(FlexControlStateData, FIELD(anchorMin), FIELD(anchorMax), FIELD(anchoredPosition));
DESCRIBE(InputControlProfile, STORED_AS("SaveData.InputControlProfile"), FIELD(deviceName), FIELD(isUsingCustomFlexControls),
         FIELD(acceleration), FIELD(brake), FIELD(handbrakeOn), FIELD(transmissionType), FIELD(steering),
         FIELD(steeringAssistentType), FIELD(steeringLinearity), FIELD(steeringSensitivity), FIELD(nitroActive), FIELD(rebinding),
         FIELD(flexControlStates));
DESCRIBE(InputControlSaveData, STORED_AS("SaveData.InputControlSaveData"), BASE(SaveDataBase), FIELD(selectedInputControlType),
         FIELD(selectedInputControlTypePrev), FIELD(profileTilt), FIELD(profileButtons), FIELD(profileGamepad), FIELD(autoBrake),
         FIELD(tractionControl), FIELD(bindingOverrides));

namespace
{
struct ProfileDefaults
{
    SteeringType steering;
    AccelerationType acceleration;
    bool handbrakeOn;
};

constexpr ProfileDefaults profileDefaults[] = {
    {SteeringType::DeviceTilt, AccelerationType::Auto, true},
    {SteeringType::Buttons, AccelerationType::Auto, false},
    {SteeringType::Gamepad, AccelerationType::Pedal, true},
};

// Each steering type needs a row in the table above: a value without one throws, and so would Init
// and ResetToDefaults.
const ProfileDefaults& DefaultsOf(SteeringType steering)
{
    for (const ProfileDefaults& defaults : profileDefaults)
        if (defaults.steering == steering)
            return defaults;
    throw std::invalid_argument("There are no controls for the steering type " + ToString(steering));
}

SteeringAssistentType SteeringAssistent()
{
    // The tuning is a plain number, so it is checked before the cast: 0 to 2 are taken as they
    // are, while -1 or 3 gives QuillonRun2.
    const int tuned = GlobalParams::instance().general.steeringAssistentType;
    const bool isKnown = tuned >= 0 && tuned < int(std::size(Fields<SteeringAssistentType>::values));
    return isKnown ? SteeringAssistentType(tuned) : SteeringAssistentType::QuillonRun2;
}
}

// One profile

void InputControlProfile::Init(SteeringType steeringType, SteeringAssistentType assistent)
{
    // Must come before ResetToDefaults, which looks up its row and the sensitivity by this field.
    steering = steeringType;
    steeringAssistentType = assistent;
    deviceName = DeviceMark();
    isUsingCustomFlexControls = false;
    ResetToDefaults();
}

void InputControlProfile::ResetToDefaults()
{
    const ProfileDefaults& defaults = DefaultsOf(steering);
    Set(defaults.acceleration, BrakeType::OnScreen, defaults.handbrakeOn, TransmissionType::Auto);
    steeringLinearity = GlobalParams::instance().input.defaultSteeringLinearity;
    steeringSensitivity = GlobalParams::instance().input.GetDefaultSteeringSensitivity(steering);
    nitroActive = true;
    rebinding.clear();
}

void InputControlProfile::Set(AccelerationType newAcceleration, BrakeType newBrake)
{
    acceleration = newAcceleration;
    brake = newBrake;
}

void InputControlProfile::Set(AccelerationType newAcceleration, BrakeType newBrake, bool newHandbrakeOn,
                              TransmissionType transmission)
{
    Set(newAcceleration, newBrake);
    handbrakeOn = newHandbrakeOn;
    transmissionType = transmission;
}

void InputControlProfile::SetFlexControlState(FlexibleInputControlTag tag, const RectTransform& place)
{
    // The map is made when the first control is placed; until then the profile has none. Placing
    // the same control again replaces its entry.
    if (!flexControlStates)
        flexControlStates.emplace();
    (*flexControlStates)[tag] = {place.anchorMin(), place.anchorMax(), Vector3(place.anchoredPosition(), 0)};
}

bool InputControlProfile::HasFlexControlState(FlexibleInputControlTag tag) const
{
    return flexControlStates && flexControlStates->contains(tag);
}

FlexControlStateData InputControlProfile::GetFlexControlState(FlexibleInputControlTag tag) const
{
    // The check comes first because neither the map nor the entry needs to exist.
    return HasFlexControlState(tag) ? *flexControlStates->Find(tag) : FlexControlStateData();
}

bool InputControlProfile::operator==(const InputControlProfile& other) const
{
    const auto compared = [](const InputControlProfile& p)
    {
        // The tuple holds references into the profile, so comparing copies no strings. A field
        // added to the profile is ignored here until it is listed.
        return std::tie(p.acceleration, p.brake, p.handbrakeOn, p.transmissionType, p.steeringSensitivity, p.steeringLinearity,
                        p.isUsingCustomFlexControls, p.deviceName, p.steeringAssistentType, p.nitroActive, p.rebinding);
    };
    return compared(*this) == compared(other);
}

// All of them

InputControlSaveData::InputControlSaveData()
{
    // Done before anything is loaded, so a record without stored values already has three usable
    // profiles.
    profileTilt.Init(SteeringType::DeviceTilt, SteeringAssistent());
    profileButtons.Init(SteeringType::Buttons, SteeringAssistent());
    profileGamepad.Init(SteeringType::Gamepad, SteeringAssistent());
}

void InputControlSaveData::OnLoad(SaveDataManager&)
{
    // A wrong type here would make SetupProfile replace the wrong profile, or a reset take another
    // one's defaults.
    profileTilt.steering = SteeringType::DeviceTilt;   // whatever the text said
    profileButtons.steering = SteeringType::Buttons;
    profileGamepad.steering = SteeringType::Gamepad;
}

const InputControlProfile& InputControlSaveData::GetProfile(SteeringType steering) const
{
    switch (steering)
    {
    case SteeringType::Gamepad: return profileGamepad;
    case SteeringType::Buttons: return profileButtons;
    // Tilt also serves any value outside the enum, so the caller always gets a valid reference.
    default: return profileTilt;
    }
}

void InputControlSaveData::SetupProfile(const InputControlProfile& profile, bool save)
{
    // The copy is complete, with device name and places of controls. A profile whose steering type
    // matches none of the three changes nothing.
    for (InputControlProfile* own : Profiles())
        if (own->steering == profile.steering)
            *own = profile;
    if (save)
        Save();
}

void InputControlSaveData::SelectControlProfile(SteeringType steering)
{
    // The gamepad is never remembered as the previous choice. Buttons, then Gamepad, then Gamepad
    // again leaves Buttons here, and so does going from Gamepad back to Buttons.
    if (selectedInputControlType != SteeringType::Gamepad)
        selectedInputControlTypePrev = selectedInputControlType;
    selectedInputControlType = steering;
    Save();
}

void InputControlSaveData::SetControlScheme(AccelerationType acceleration, BrakeType brake)
{
    // The short Set leaves handbrake and transmission of each profile as they were.
    for (InputControlProfile* profile : Profiles())
        profile->Set(acceleration, brake);
    Save();
}

void InputControlSaveData::SetNitroActive(bool active)
{
    // Written to all three, so changing the way to steer doesn't change nitro.
    for (InputControlProfile* profile : Profiles())
        profile->nitroActive = active;
    Save();
}

void InputControlSaveData::SetRebinding(std::string json)
{
    bindingOverrides = std::move(json);
    Save();
}

void InputControlSaveData::ResetToDefaults(bool save)
{
    // The previous choice is reset too, or a way to steer from before the reset would remain in
    // it.
    selectedInputControlType = selectedInputControlTypePrev = SteeringType::DeviceTilt;
    bindingOverrides.reset();
    autoBrake = false;
    tractionControl = true;
    // Each profile clears its own rebinding here; the shared overrides were dropped above.
    for (InputControlProfile* profile : Profiles())
        profile->ResetToDefaults();
    if (save)
        Save();
}
