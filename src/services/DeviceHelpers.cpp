#include "services/DeviceHelpers.h"
#include "core/SharedScheduler.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Desktop.h"
#include "render/QualityManager.h"
#include <malloc.h>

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
    return uint64_t(Time::Device().UptimeMs());
}

bool ContentCheck::IsContentAvailable()
{
    return FindResource("DB/GlobalParams", {".xml"}) && FindResource("Art/Map/world", {".png"});
}

void MemoryUtils::ClearAll()
{
    ForgetUnusedResources();
    malloc_trim(0);                                    // the program otherwise keeps what it has freed
}

void MemoryUtils::Clear(bool waitForNextFrame)
{
    Utils::TimeController* scheduler = waitForNextFrame ? Utils::TimeController::instance() : nullptr;
    if (!scheduler)
        return ClearAll();
    scheduler->RunCoroutine([](TaskOwner& owner) { return CoroutineUtilities::CallOnNextFrame(owner, ClearAll); });
}

void MemoryWarningReceiver::Awake()
{
    m_memoryRunsLow = MemoryRunsLow().Subscribe([] { MemoryUtils::Clear(true); });
}
