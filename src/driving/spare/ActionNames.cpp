/*
 * Turns the name of an input action into text for the player. A fixed table gives the text key,
 * and LocDB gives the text for that key.
 */
#include "data/texts/LocDB.h"
#include "driving/input/InputControlManager.h"

const char* InputControlManager::GetLocalizedActionNameTag(std::string_view actionName)
{
    static constexpr struct { std::string_view action; const char* key; } texts[] = {
        {"Car/Steering", "#ui_steering"}, {"Car/Throttle", "#ui_setAcceleration"}, {"Car/Brake", "#ui_setBrake"},
        {"Car/GearUp", "#ui_gearUp"}, {"Car/GearDown", "#ui_gearDown"}, {"Car/Handbrake", "#ui_setHandbrake"},
        {"Car/Nitro", "#ui_setNitro"}, {"Car/Pause", "#ui_pause"}, {"Car/Camera", "#ui_cameraChange"},
        {"Car/ResetPosition", "#ui_resetPositionToTrack"},
    };
    // The whole name must match, case included: "Car/Nitro" is found, "Nitro" is not.
    for (const auto& text : texts)
        if (text.action == actionName)
            return text.key;
    return nullptr;
}

std::string InputControlManager::GetLocalizedActionName(std::string_view actionName)
{
    const char* key = GetLocalizedActionNameTag(actionName);
    // An action outside the table has a null key, which becomes an empty text here and never
    // reaches LocDB.
    return key ? LocDB::Get(key) : "";
}
