#pragma once
// What the game may know of the machine it runs on. The player's folder is GetFolders().data, quitting is RequestQuit().
#include "engine/Math.h"
#include <string>

std::string DeviceLanguage();          // in English: "English", "Russian"; "Unknown" when the system does not say
std::string PlatformName();            // "Linux"
std::string DeviceName();              // what its owner calls this machine: often by his own name
std::string MarkOfDevice(std::string_view name);       // stands for a name where others read along. That of a mark is the same mark
std::string VersionText();             // "1.66.1"

Vector2 ScreenSize();                  // pixels of the whole screen; of the window without a screen
float ScreenDensity();                 // dots per inch, 0 when unknown
std::string GpuName();                 // empty when nothing is drawn

bool OpenLink(const std::string& link);   // http, https or mailto, in the player's own browser; false for all others
void KeepScreenAwake(bool awake);
