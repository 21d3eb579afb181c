#pragma once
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

// Stands where a viewer of the log would be made, and makes none.
class ReporterSpawner : public Component
{
public:
    void Awake() override { Destroy(object()); }
};
