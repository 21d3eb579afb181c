#pragma once
// Opens the pages of the settings (docs/settings.md).

class ContextOwner;

struct SettingsScreens
{
    static void HideStackAndShowMenu(ContextOwner& screens);
    static void HideStackAndShowSoundAndDisplay(ContextOwner& screens);
    static void HideStackAndShowControls(ContextOwner& screens, bool countdownOnEscape);       // true: back counts 3, 2, 1
    static void SubstituteTopByControls(ContextOwner& screens);                                // back counts, too
    static void ShowSteeringTypes(ContextOwner& screens);
};
