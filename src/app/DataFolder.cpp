#include "app/DataFolder.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/device/LastWords.h"
#include "engine/stores/Preferences.h"

// While the game runs, its lock has a byte. One that is left over tells of a run that had no time for last words.
class RunMark
{
public:
    RunMark()
    {
        std::error_code error;
        if (const auto size = std::filesystem::file_size(m_lock, error); !error && size > 0)
            LogWarning("The last run was cut off. If the log does not say why, the game was killed, or memory or power ran out");
        std::filesystem::resize_file(m_lock, 1, error);
    }

    ~RunMark()
    {
        std::error_code error;
        std::filesystem::resize_file(m_lock, 0, error);
    }

private:
    const std::filesystem::path m_lock = GetFolders().data / "running.lock";
};

bool OpenDataFolder()
{
    if (!ClaimStores(GetFolders().data))
        return false;
    const std::filesystem::path log = GetFolders().data / "racing.log";
    LogToFile(log.string());
    LastWords::WriteTo(log);
    static const RunMark mark;
    OpenStores(GetFolders().data);
    return true;
}
