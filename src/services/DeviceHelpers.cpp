#include "services/DeviceHelpers.h"
#include "core/SharedScheduler.h"
#include "engine/Resources.h"
#include "engine/device/Desktop.h"
#include <malloc.h>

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
