#pragma once
#include "engine/Object.h"

enum class DeviceLevel : int { Low, Middle, High };

struct DeviceUtils
{
    static constexpr float DEVICE_LEVEL_LOW_MIN = 0, DEVICE_LEVEL_LOW_MAX = 0.33f, DEVICE_LEVEL_MIDDLE_MIN = 0.34f,
                           DEVICE_LEVEL_MIDDLE_MAX = 0.66f, DEVICE_LEVEL_HIGH_MIN = 0.67f, DEVICE_LEVEL_HIGH_MAX = 1;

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
