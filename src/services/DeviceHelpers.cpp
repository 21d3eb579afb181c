#include "services/DeviceHelpers.h"
#include "core/Waits.h"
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

void MemoryWarningReceiver::Awake()
{
    m_memoryRunsLow = MemoryRunsLow().Subscribe([this]
    {
        CoroutineUtilities::CallOnNextFrame(*this, MemoryUtils::ClearAll);             // then also what was only dropped in this one
    });
}
