#include "app/DataFolder.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include <csignal>

// A terminal that is closed ends the game in good order, with everything saved, unless it was started to outlive it.
static void SaveOnHangUp()
{
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN);
}

bool OpenDataFolder()
{
    if (!ClaimStores(GetFolders().data))
        return false;
    LogToFile((GetFolders().data / "racing.log").string());
    OpenStores(GetFolders().data);
    SaveOnHangUp();
    return true;
}

// Drawn by the game itself, since not every desktop has a message box for it.
class GameIsRunningNotice : public Component
{
    DESCRIBED;
    void Quit() { RequestQuit(); }

    void Update() override
    {
        if (Input::BackPressed())
            Quit();
    }
};

HANDLERS(GameIsRunningNotice, HANDLER(Quit));

void TellGameIsRunning(const ProgramOptions&)
{
    LogError(fmt::format("The game is already running on {}: close that one first", GetFolders().data.string()));
    NewScreen<GameIsRunningNotice>(NewRootCanvas().object());
}

SCREEN_SAMPLE(GameIsRunningNotice, Alone)
{
    NewScreen<GameIsRunningNotice>(RootCanvas::instance->object());
    sample.hasWayBack = false;
}
