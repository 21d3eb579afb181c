#pragma once
// What passes between the game and the desktop around its window.
#include "engine/Signal.h"
#include <string>
#include <vector>

struct Notification;

// As one of the desktop's own notifications, by libnotify's notify-send. It does not wait; without that program nothing is shown.
void ShowOnDesktop(const std::string& title, const std::string& body);

// Notifications for when the game has ended. They wait in timers of the player's systemd: at most 16, until he logs out, and
// for nobody once the game's folder is gone. Neither function waits.
bool DesktopHasTimers();
void LeaveToDesktop(std::vector<Notification> notifications);
void TakeBackFromDesktop();                                            // whichever run has left them

Signal<>& MemoryRunsLow();
Signal<bool&>& WindowCloses();         // by its cross. Whoever asks the player first sets this to false: the game goes on until RequestQuit

// Something happened to the window in this frame, so it may have lost its picture.
bool WindowAsksForPicture();
bool WindowIsHidden();                 // minimised, or on another desktop: nobody sees a picture
bool FullscreenWasSwitched();          // in this frame, by Alt+Enter
