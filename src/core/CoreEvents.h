#pragma once
// News of the clocks, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <cstdint>
#include <string>

struct TimeSyncCompleteEvent
{
    bool success = false;
    std::string error;
    int64_t errorResponseCode = -1;
    int64_t onlineSecondsUtc = -1;         // since 0001-01-01 00:00
    std::string server;                    // whose time it is; empty when unknown
};
