#pragma once
#include "engine/Math.h"
#include "engine/Signal.h"
#include <string>

struct WindowOptions
{
    std::string title = "Racing";
    int width = 1280, height = 720;
    bool offscreen = false;            // a real OpenGL context without a display
    bool headless = false;             // no window, no picture, no sound card
    bool fullscreen = false;
    bool verticalSync = true;
};

bool OpenWindow(const WindowOptions& options);   // false, and logged with what to do, when there is no display or no driver
void CloseWindow();
void ReadWindowEvents();               // for the frame loop: feeds Input, tells components of focus and pause
void ShowPicture();                    // swaps buffers, and waits for the screen, whether the driver does so or not
void AwaitScreen();                    // the same wait alone, for a frame that shows nothing new
void SetVerticalSync(int refreshes);   // of the screen for each picture, 0: none; unless the window was opened without
void SetTargetFrameRate(int frames);   // a second; a synchronised screen twice as fast shows each picture twice
Vector2 WindowSize();                  // pixels
Rect SafeArea();                       // pixels from the lower left, free of notches
Signal<>& WindowResized();
bool WindowHasFocus();                 // the player is here, not in another window
void ShowMessageBox(const std::string& text);    // the desktop's own, for when the game cannot draw; waits for the player
bool IsFullscreen();                   // Alt+Enter changes it
void SetFullscreen(bool fullscreen);
bool QuitRequested();                  // the main loop ends then
void RequestQuit();                    // tells components, once
