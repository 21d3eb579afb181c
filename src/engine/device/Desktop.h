#pragma once
// What passes between the game and the desktop around its window.
#include "engine/Signal.h"
#include <string>

// As one of the desktop's own notifications, by libnotify's notify-send. It does not wait; without that program nothing is shown.
void ShowOnDesktop(const std::string& title, const std::string& body);

Signal<>& MemoryRunsLow();

// Something happened to the window in this frame, so it may have lost its picture.
bool WindowAsksForPicture();
bool WindowIsHidden();                 // minimised, or on another desktop: nobody sees a picture
bool FullscreenWasSwitched();          // in this frame, by Alt+Enter
