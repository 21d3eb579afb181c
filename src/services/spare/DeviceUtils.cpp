/*
 * Sorts the device into a level by its measured performance, and passes on the uptime.
 */
#include "services/spare/DeviceUtils.h"
#include "engine/Time.h"
#include "render/QualityManager.h"

DeviceLevel DeviceUtils::GetDeviceLevel()
{
    return LevelOf(QualityManager::GetDevicePerformanceLevel());
}

DeviceLevel DeviceUtils::LevelOf(float performance)
{
    if (performance >= DEVICE_LEVEL_HIGH_MIN && performance <= DEVICE_LEVEL_HIGH_MAX)
        return DeviceLevel::High;
    // 0.335 lies between two ranges, yet comes out as Middle because neither test matches.
    return performance >= DEVICE_LEVEL_LOW_MIN && performance <= DEVICE_LEVEL_LOW_MAX ? DeviceLevel::Low : DeviceLevel::Middle;
}

uint64_t DeviceUptime::GetDeviceUptime()
{
    return uint64_t(Time::UptimeMs());
}
