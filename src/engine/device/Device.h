#pragma once
// What the game may know of the machine it runs on. The player's folder is GetFolders().data, quitting is RequestQuit().
#include "engine/Math.h"
#include <string>

std::string DeviceLanguage();          // in English: "English", "Russian"; "Unknown" when the system does not say
std::string PlatformName();            // "Linux"
std::string DeviceMark();              // tells this machine from others, but not its name, which is often a person's
std::string VersionText();             // "1.66.1"

Vector2 ScreenSize();                  // pixels of the whole screen; of the window without a screen
float ScreenDensity();                 // dots per inch, 0 when unknown
std::string GpuName();                 // empty when nothing is drawn

bool OpenLink(const std::string& link);   // http, https or mailto, in the player's own browser; false for all others
void KeepScreenAwake(bool awake);
