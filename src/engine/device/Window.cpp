/*
 * Keeps the game's one SDL window with its OpenGL ES context, turns desktop events into signals
 * and calls on components, and paces the pictures. The state lies in the single Window that Get
 * returns, and OpenWindow resets it. In a frame ReadWindowEvents empties SDL's queue, then
 * ShowPicture swaps and waits, or AwaitScreen waits alone. A headless start makes no SDL window,
 * so what needs one returns early. Quitting is only a flag: RequestQuit sets it, and the main loop
 * has to ask QuitRequested.
 */
#include "engine/device/Window.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Desktop.h"
#include "engine/device/Resolution.h"
#include "engine/device/Restart.h"
#include "engine/input/WindowInput.h"
#include "engine/render/Texture.h"
#include <SDL.h>
#include <chrono>
#include <thread>

namespace
{
struct Window
{
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    Vector2 size;                       // pixels
    bool maySync = false;
    int refreshes = 1;                  // of the screen for each picture, at least
    int interval = 1;                   // the same, as it came out
    std::chrono::duration<double> nextPicture{};   // when the screen is ready for it
    int targetFrameRate = 0;            // 0: none
    bool hidden = false;                // minimised
    bool focused = true;
    bool quit = false;
    bool asksForPicture = true;
    bool fullscreenWasSwitched = false;
};

Window& Get()
{
    static Window window;
    return window;
}

void Explain(const char* problem, const char* advice)
{
    LogError(fmt::format("{} ({}). {}", problem, SDL_GetError(), advice));
}

// Has to run before StartVideo, since SDL reads the hint for the video driver when the subsystem
// starts.
void ChooseDriver(const WindowOptions& options)
{
    if (options.offscreen)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");   // until someone calls KeepScreenAwake
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // the game may ask first
    // A finger is no mouse and a mouse no finger: Input makes them alike itself.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
}

// Without a display SDL quietly takes a driver that shows nothing.
bool ShowsPictures()
{
    // Ask only while video runs: otherwise SDL gives null, and no string_view can be made of that.
    // Callers look for a window first, or have just started video.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "offscreen" && driver != "dummy" && driver != "evdev";
}

bool StartVideo(bool offscreen)
{
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0)
    {
        if (offscreen || ShowsPictures())
            return true;
        SDL_SetError("only the driver '%s' works", SDL_GetCurrentVideoDriver());
    }
    if (offscreen)
        Explain("Cannot draw without a display",
                "Install the packages libegl1 and libgl1-mesa-dri, or start with --headless to draw nothing.");
    else
        Explain("There is no display", "Start the game from a desktop session, or with --offscreen to draw without a display.");
    return false;
}

// The attributes count only for what is created after them, so they come before the window. When
// the context fails the window stays behind, and OpenWindow clears it away with CloseWindow.
bool MakeWindow(const WindowOptions& options)
{
    const uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                           (options.fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    Window& window = Get();
    constexpr int anywhere = SDL_WINDOWPOS_CENTERED;
    window.window = SDL_CreateWindow(options.title.c_str(), anywhere, anywhere, options.width, options.height, flags);
    if (window.window)
        window.context = SDL_GL_CreateContext(window.window);
    if (window.context)
        return true;
    Explain("The graphics driver offers no OpenGL ES 3.0",
            "Install your card's driver, or libgl1-mesa-dri, which draws with the processor.");
    return false;
}

void ShowIcon()
{
    std::optional<Picture> icon = DecodePicture(ReadResource("Art/program", {".png"}).value_or(""), 256);
    if (!icon)
        return;
    // Turns the picture over by swapping rows from both ends. With 5 rows, 0 changes with 4 and 1
    // with 3, while row 2 stays.
    for (int row = 0; row < icon->height / 2; ++row)           // SDL's begin at the top
        std::swap_ranges(&icon->pixels[size_t(row * icon->width)], &icon->pixels[size_t(row * icon->width)] + icon->width,
                         &icon->pixels[size_t((icon->height - 1 - row) * icon->width)]);
    // The surface borrows the pixels of `icon`, which has to outlive it. SDL makes its own copy
    // for the window, so both may go afterwards.
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon->pixels.data(), icon->width, icon->height, 32, icon->width * 4,
                                                              SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(Get().window, surface);
    SDL_FreeSurface(surface);
}

// Reads pixels, not window points, which differ on a dense screen. A size of 0 is passed over, so
// the last usable one stays, and only a real change raises WindowResized.
void ReadSize()
{
    Window& window = Get();
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window.window, &width, &height);
    const Vector2 size(width, height);
    if (size == window.size || width <= 0 || height <= 0)
        return;
    window.size = size;
    WindowResized().Raise();
}

// The list is fixed before the first call: components made by a callback are not told this time,
// and one that was destroyed or switched off meanwhile is skipped.
template<class... Params, class... Args>
void TellComponents(void (Component::*callback)(Params...), const char* name, Args... args)
{
    const std::vector<Ref<Component>> components = []
    {
        const std::vector<Component*> found = FindComponents<Component>();
        return std::vector<Ref<Component>>(found.begin(), found.end());   // one may destroy another
    }();
    for (const Ref<Component>& component : components)
        if (component && component->isActiveAndEnabled())
            Lifecycle::Call(*component, callback, name, args...);
}

void Hide(bool hidden)
{
    // Restored and maximised also come for a window that was not minimised, so components hear
    // only of a change.
    if (std::exchange(Get().hidden, hidden) != hidden)
        TellComponents(&Component::OnApplicationPause, "OnApplicationPause", hidden);
}

void SetFocused(bool focused)
{
    Get().focused = focused;
    TellComponents(&Component::OnApplicationFocus, "OnApplicationFocus", focused);
}

void QuitSince(const char* reason)
{
    if (!QuitRequested())
        LogInfo(fmt::format("The game ends, since {}", reason));
    RequestQuit();
}

void Close()
{
    bool ends = true;
    WindowCloses().Raise(ends);
    if (ends)
        QuitSince("its window was closed");
}

void HandleWindowEvent(const SDL_WindowEvent& event)
{
    switch (event.event)
    {
    case SDL_WINDOWEVENT_SIZE_CHANGED: ReadSize(); break;
    case SDL_WINDOWEVENT_MINIMIZED: Hide(true); break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED: Hide(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: SetFocused(true); break;
    case SDL_WINDOWEVENT_FOCUS_LOST: SetFocused(false); break;
    case SDL_WINDOWEVENT_CLOSE: Close(); break;
    }
}

// Of the screen that the window is on, a little more than it has: 119.88 Hz is told as 119.
int RefreshRate()
{
    SDL_DisplayMode screen;
    SDL_Window* window = Get().window;
    const bool isKnown = window && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &screen) == 0 && screen.refresh_rate > 0;
    // The added 1 makes up for rounding down, as SetVerticalSync divides in whole numbers: 119
    // becomes 120, and 120 / 60 gives 2 refreshes for a picture, where 119 / 60 would give 1. An
    // unknown screen counts as 60 Hz, thus 61.
    return isKnown ? screen.refresh_rate + 1 : 61;
}

float PixelsPerPoint()
{
    int width = 0, height = 0;
    SDL_GetWindowSize(Get().window, &width, &height);
    return width > 0 ? Get().size.x / float(width) : 1;
}

// Repeats are left out, or holding the keys would switch back and forth.
bool AsksForFullscreen(const SDL_KeyboardEvent& key)
{
    return key.repeat == 0 && key.keysym.sym == SDLK_RETURN && key.keysym.mod & KMOD_ALT;
}

// A screen may have no room for it and its title bar.
void FitIntoScreen()
{
    SDL_Window* window = Get().window;
    SDL_Rect room;
    if (IsFullscreen() || SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &room) != 0)
        return;
    SDL_PumpEvents();                                          // one of them tells how wide the borders are
    int top = 0, left = 0, bottom = 0, right = 0, width = 0, height = 0;
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    SDL_GetWindowSize(window, &width, &height);
    // With 1280 x 680 usable and a title bar of 30, a window of 1280 x 720 becomes 1280 x 650.
    // SDL's size and position leave out the borders, hence the shift by `left` and `top`.
    const int widest = room.w - left - right, highest = room.h - top - bottom;
    if (width <= widest && height <= highest)
        return;
    SDL_SetWindowSize(window, std::min(width, widest), std::min(height, highest));
    SDL_SetWindowPosition(window, room.x + left, room.y + top);
}
}

bool OpenWindow(const WindowOptions& options)
{
    // The old window has to go before the state is reset, or its handles would be lost. The reset
    // also clears the quit request and the target frame rate.
    CloseWindow();
    Window& window = Get();
    window = {};
    window.size = Vector2(options.width, options.height);
    if (options.headless)
        return true;
    ChooseDriver(options);
    if (!StartVideo(options.offscreen) || !MakeWindow(options))
    {
        CloseWindow();
        return false;
    }
    if (!options.offscreen)
    {
        ShowIcon();
        FitIntoScreen();
    }
    StartGamepads();
    // Has to be set before SetVerticalSync, which reads it. Offscreen the interval becomes 0, so
    // ShowPicture does not wait there.
    window.maySync = options.verticalSync && !options.offscreen;
    SetVerticalSync(1);
    ReadSize();
    return true;
}

// Also clears up after a start that failed halfway, and may be called twice, as each handle is
// nulled when it goes. The context goes before its window.
void CloseWindow()
{
    Window& window = Get();
    StopGamepads();
    if (window.context)
        SDL_GL_DeleteContext(std::exchange(window.context, nullptr));
    if (window.window)
        SDL_DestroyWindow(std::exchange(window.window, nullptr));
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// The computer has slept, or the whole game stood still. Whoever comes back finds it as after a look at another window: a race waits.
static void NoticeSleep()
{
    // A frame of 4 seconds with the focus here tells components of a loss and a return. Without
    // the focus they have heard of the loss already.
    constexpr float asleep = 3;                    // seconds
    if (Time::UnscaledDelta() < asleep || !Get().focused)
        return;
    SetFocused(false);
    SetFocused(true);
}

void ReadWindowEvents()
{
    NoticeSleep();
    if (!Get().window)
        return;
    Get().asksForPicture = Get().fullscreenWasSwitched = false;
    SDL_Event event;
    while (SDL_PollEvent(&event))
    {
        Get().asksForPicture |= event.type == SDL_WINDOWEVENT;
        if (event.type == SDL_QUIT)
            QuitSince("it was told to, by a signal or the desktop");
        else if (event.type == SDL_APP_LOWMEMORY)
            MemoryRunsLow().Raise();
        else if (event.type == SDL_WINDOWEVENT)
            HandleWindowEvent(event.window);
        else if (event.type == SDL_KEYDOWN && AsksForFullscreen(event.key))
        {
            SetFullscreen(!IsFullscreen());
            Get().fullscreenWasSwitched = true;
        }
        else
            FeedWindowInput(event, Get().size, PixelsPerPoint());
    }
}

void SetVerticalSync(int refreshes)
{
    Window& window = Get();
    // The wish is kept as given, even without a context, so that SetTargetFrameRate can start from
    // it again.
    window.refreshes = refreshes;
    if (!window.context)
        return;
    // The larger of the two wins. A 144 Hz screen counts as 145, so a target of 60 gives 145 / 60
    // = 2 refreshes, which is 72 pictures a second. With 0 refreshes the target is not looked at.
    if (refreshes > 0 && window.targetFrameRate > 0)
        refreshes = std::max(refreshes, RefreshRate() / window.targetFrameRate);
    window.interval = window.maySync ? std::max(refreshes, 0) : 0;
    SDL_GL_SetSwapInterval(window.interval);       // some drivers refuse, others agree and do not wait: AwaitScreen does
}

void SetTargetFrameRate(int frames)
{
    Get().targetFrameRate = frames;
    SetVerticalSync(Get().refreshes);
}

void ShowPicture()
{
    if (!Get().window)
        return;
    SDL_GL_SwapWindow(Get().window);
    if (Get().interval > 0)
        AwaitScreen();
}

// By a plan, so that a late frame makes the next one no later. A driver that waits by itself is always behind it.
void AwaitScreen()
{
    using Seconds = std::chrono::duration<double>;
    constexpr Seconds whileHidden(0.05);
    Window& window = Get();
    const Seconds now = std::chrono::steady_clock::now().time_since_epoch();
    // An interval of 0 counts as 1, for callers that only wait. A minimised window gets 20 frames
    // a second.
    const Seconds frame = window.hidden ? whileHidden : Seconds(std::max(window.interval, 1)) / RefreshRate();
    // At 61 Hz a frame is 16.4 ms. Planned for 100 and called at 104, the next is at 116.4, a
    // sleep of 12.4. Called at 130, the plan moves up to 121.8: no sleep, and no rush to catch up
    // on lost frames. The upper bound keeps the wait to one frame, also after frames have become
    // shorter.
    window.nextPicture = std::clamp(window.nextPicture + frame, now - frame / 2, now + frame);
    std::this_thread::sleep_for(window.nextPicture - now);
}

bool WindowAsksForPicture()
{
    return Get().asksForPicture;
}

bool WindowIsHidden()
{
    return Get().hidden;
}

bool FullscreenWasSwitched()
{
    return Get().fullscreenWasSwitched;
}

Vector2 WindowSize()
{
    return Get().size;
}

Rect SafeArea()
{
    return {0, 0, Get().size.x, Get().size.y};   // desktops have no notches
}

Signal<>& WindowResized()
{
    static Signal<> signal;
    return signal;
}

bool WindowHasFocus()
{
    return Get().focused && !Get().hidden;
}

void ShowMessageBox(const std::string& text)
{
    if (SDL_Window* window = Get().window; window && ShowsPictures())
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, SDL_GetWindowTitle(window), text.c_str(), window);
}

bool IsFullscreen()
{
    return Get().window && SDL_GetWindowFlags(Get().window) & SDL_WINDOW_FULLSCREEN;
}

void SetFullscreen(bool fullscreen)
{
    if (Get().window && ShowsPictures())
        SDL_SetWindowFullscreen(Get().window, fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void SetScreenResolution(int width, int height, int refreshRate)
{
    SDL_Window* window = Get().window;
    const SDL_DisplayMode wanted{.w = width, .h = height, .refresh_rate = refreshRate};
    SDL_DisplayMode nearest;
    // SDL gives null when no mode is large enough, and then everything stays as it was. Otherwise
    // the mode is set first, as the switch to fullscreen uses it.
    if (!window || !ShowsPictures() || !SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window), &wanted, &nearest))
        return;
    SDL_SetWindowDisplayMode(window, &nearest);
    SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN);
}

bool QuitRequested()
{
    return Get().quit;
}

void RequestQuit()
{
    // The flag is set before components are told, so one that calls RequestQuit in turn starts no
    // second round.
    if (!std::exchange(Get().quit, true))
        TellComponents(&Component::OnApplicationQuit, "OnApplicationQuit");
}

void ForgetQuit()
{
    Get().quit = false;
}
