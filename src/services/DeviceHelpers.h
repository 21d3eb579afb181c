#pragma once
// Small things around the machine and the installation.
#include "engine/Object.h"

enum class DeviceLevel : int { Low, Middle, High };

struct DeviceUtils
{
    static DeviceLevel GetDeviceLevel();
    static DeviceLevel LevelOf(float performance);     // 0 to 1; all that is neither low nor high is the middle
    static bool IsDeviceLevel(DeviceLevel level) { return level == GetDeviceLevel(); }
};

struct DeviceUptime                                    // milliseconds since the machine was switched on, sleep counted
{
    static uint64_t GetDeviceUptime();
    static uint64_t GetSystemUptime() { return GetDeviceUptime(); }
};

struct ContentCheck
{
    static bool IsContentAvailable();                  // the game's own files, and those that the build makes from them
};

// Gives back the memory of assets that nobody holds.
struct MemoryUtils
{
    static void ClearAll();
    static void Clear(bool waitForNextFrame);          // then also what was only dropped in this frame
};

// Does so when the system runs out of memory.
class MemoryWarningReceiver : public Component
{
    void Awake() override;

    Subscription m_memoryRunsLow;
};

// Stands where a viewer of the log would be made, and makes none.
class ReporterSpawner : public Component
{
public:
    void Awake() override { Destroy(object()); }
};
