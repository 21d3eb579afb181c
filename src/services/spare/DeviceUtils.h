#pragma once

enum class DeviceLevel : int { Low, Middle, High };

struct DeviceUtils
{
    static DeviceLevel GetDeviceLevel();
    static DeviceLevel LevelOf(float performance);     // 0 to 1; all that is neither low nor high is the middle
    static bool IsDeviceLevel(DeviceLevel level) { return level == GetDeviceLevel(); }
};
