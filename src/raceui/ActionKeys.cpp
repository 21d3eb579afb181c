/*
 * Shows which keys or buttons perform an action. Fill looks up the action, turns its bindings or
 * its buttons on the screen into caps, and puts each cap into a child slot, copying the first
 * child when slots run short. It runs again when the input scheme changes or steering by mouse is
 * switched. The banner uses the same scheme event to show or hide its part about gears.
 */
#include "raceui/ActionKeys.h"
#include "data/texts/LocDB.h"
#include "driving/DrivingEvents.h"
#include "driving/input/GamepadIcons.h"
#include "driving/input/InputControlManager.h"
#include "engine/Template.h"
#include "engine/Utf8.h"
#include "engine/ui/Image.h"
#include "foundation/Lists.h"
#include "foundation/ResourcesUtils.h"
#include "persistence/UserSettings.h"

DESCRIBE(ActionKeys, FIELD(action), FIELD(opposite));
TEMPLATE_COMPONENT(ActionKeys);
DESCRIBE(ControlsBanner, STORED_AS("ControlsBanner"));
TEMPLATE_COMPONENT(ControlsBanner);

namespace
{
struct Cap
{
    std::string text;
    SpriteRef icon;                                    // in place of the text

    // Lets AddOnce recognise two bindings that would look the same.
    bool operator==(const Cap&) const = default;
};

// Chooses between icon and name. Only arrows, pad buttons and the directional pad may use their
// icon; without one they fall back to the name, as everything else does. The control must have a
// binding.
Cap CapOf(const InputActionInfo& control)
{
    const std::string& path = control.binding->EffectivePath();
    if (path.find("Stick/") != path.npos)              // the icons of sticks and triggers are too much alike at this size
        return {LocDB::Get(path.find("leftStick") != path.npos ? "#ui_key_left_stick" : "#ui_key_right_stick")};
    const bool hasClearIcon = path.ends_with("Arrow") || path.find("/button") != path.npos || path.find("/dpad") != path.npos;
    return control.icon && hasClearIcon ? Cap{.icon = control.icon} : Cap{control.name};
}

// What the mouse or a finger presses for it; empty when only keys do it.
std::vector<Cap> ScreenButtonsOf(std::string_view action)
{
    using enum FlexibleInputControlTag;
    // An action may have several rows: steering gives two caps. Tag None means that the button
    // needs no check. When a button is not active, its row gives the text in the last column, or
    // no cap if that is null.
    static constexpr struct { std::string_view action; FlexibleInputControlTag tag; const char *icon, *withoutButton; } buttons[] = {
        {"Car/Steering", SteeringLeft, "Icons/back", nullptr},
        {"Car/Steering", SteeringRight, "Icons/arrow", nullptr},
        {"Car/Throttle", Throttle, "Icons/throttle", "#settings_automatic"},
        {"Car/Brake", Brake, "Icons/brake", "#ui_key_lower_right"},
        {"Car/Nitro", Nitro, "Icons/nitro", nullptr},
        {"Car/Handbrake", Handbrake, "Icons/handbrake", nullptr},
        {"Car/Camera", None, "Icons/camera", nullptr},
        {"Car/GearUp", GearUp, "Icons/plus", nullptr},
        {"Car/GearDown", GearDown, "Icons/minus", nullptr},
    };
    std::vector<Cap> caps;
    for (const auto& button : buttons)
        if (button.action != action)
            continue;
        else if (button.tag == None || InputControlManager::IsControlActive(button.tag))
            caps.push_back({.icon = ResourcesUtils::LoadSprite(button.icon)});
        else if (button.withoutButton)
            caps.push_back({LocDB::Get(button.withoutButton)});
    return caps;
}

std::vector<Cap> CapsOf(const InputAction& action)
{
    std::vector<Cap> caps;
    // An action without a button on the screen leaves the list empty and goes on to its keys.
    if (InputControlManager::currentSteeringType() == SteeringType::Buttons && UserSettings::steersByMouse)
        caps = ScreenButtonsOf(action.FullName());
    if (!caps.empty())
        return caps;
    const auto isShift = [](const InputBinding& binding) { return binding.EffectivePath().ends_with("Shift"); };
    // With both Shift keys bound, each gives the plain name and so an equal cap. An action that
    // takes just one of them keeps that key's full name, since the side matters.
    const bool takesEitherShift = std::ranges::count_if(action.Bindings(), isShift) > 1;
    for (const InputBinding& binding : action.Bindings())
        if (!binding.IsIn(InputControlManager::GetInputControllerGroup()))
            continue;
        else if (takesEitherShift && isShift(binding))
            AddOnce(caps, {"Shift"});
        else
            AddOnce(caps, CapOf(InputControlManager::GetBindingInfo(action, binding)));
    // Icons go first; within icons and within texts the order of the bindings stays.
    std::ranges::stable_partition(caps, [](const Cap& cap) { return cap.icon != nullptr; });
    return caps;
}

// The shortest name: "E" says it better than "Keypad +".
Cap BriefestCapOf(const InputAction& action)
{
    const std::vector<Cap> caps = CapsOf(action);
    // An icon counts as length 0 and so beats any text. Characters are counted rather than bytes,
    // or names in other alphabets would seem longer. Of equals the first wins.
    const auto length = [](const Cap& cap) { return cap.icon ? 0 : CountCharacters(cap.text); };
    return caps.empty() ? Cap{"-"} : *std::ranges::min_element(caps, {}, length);
}
}

void ActionKeys::OnEnable()
{
    m_schemeChanged = GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([this](const InputSchemeChangeEvent&) { Fill(); });
    Fill();
}

void ActionKeys::Update()
{
    // The scheme event is not relied on for this setting, so it is compared each frame.
    if (m_namesButtons != UserSettings::steersByMouse)
        Fill();
}

void ActionKeys::Fill()
{
    m_namesButtons = UserSettings::steersByMouse;
    const InputAction* found = InputControlManager::FindAction(action);
    const InputAction* other = opposite.empty() ? nullptr : InputControlManager::FindAction(opposite);
    // If the opposite action is not found, all caps of the first are shown; if the first is not
    // found, there are none and every slot is hidden.
    const std::vector<Cap> caps = found && other ? std::vector{BriefestCapOf(*found), BriefestCapOf(*other)}
                                : found          ? CapsOf(*found)
                                                 : std::vector<Cap>();
    // A reference to the live list of children: the loop below ends because each copy joins it. At
    // least one child must exist before any cap can be shown.
    const std::vector<SceneObject*>& slots = object().children();
    while (slots.size() < caps.size())
        Instantiate(*slots.at(0), &object());
    for (size_t i = 0; i < slots.size(); ++i)
    {
        // Spare slots are hidden and not destroyed, ready for an action with more keys.
        slots[i]->SetActive(i < caps.size());
        if (i >= caps.size())
            continue;
        SceneObject &icon = *slots[i]->Find("icon"), &label = *slots[i]->Find("label");
        icon.SetActive(caps[i].icon != nullptr);
        icon.Get<Image>()->sprite = caps[i].icon;
        label.SetActive(!caps[i].icon);
        label.Get<Text>()->SetText(caps[i].text);
    }
}

void ControlsBanner::OnEnable()
{
    const auto update = [this] { m_gears->SetActive(InputControlManager::GetCurrentProfile().transmissionType == TransmissionType::Manual); };
    m_schemeChanged = GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([update](const InputSchemeChangeEvent&) { update(); });
    update();
}
