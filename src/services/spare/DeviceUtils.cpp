#include "services/spare/DeviceUtils.h"
#include "engine/Time.h"
#include "render/QualityManager.h"

DeviceLevel DeviceUtils::GetDeviceLevel()
{
    return LevelOf(QualityManager::GetDevicePerformanceLevel());
}

DeviceLevel DeviceUtils::LevelOf(float performance)
{
    if (performance >= 0.67f && performance <= 1)
        return DeviceLevel::High;
    return performance >= 0 && performance <= 0.33f ? DeviceLevel::Low : DeviceLevel::Middle;
}

uint64_t DeviceUptime::GetDeviceUptime()
{
    return uint64_t(Time::UptimeMs());
}
