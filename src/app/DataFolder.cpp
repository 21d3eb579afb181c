#include "app/DataFolder.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/stores/Preferences.h"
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

void TellGameIsRunning()
{
    LogError(fmt::format("The game is already running on {}: close that one first", GetFolders().data.string()));
    ShowMessageBox(DeviceLanguage() == "Russian" ? "Игра уже запущена. Перейдите в её окно или сначала закройте её."
                                                 : "The game is already running. Switch to its window, or close it first.");
}
