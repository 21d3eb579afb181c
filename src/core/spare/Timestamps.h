#pragma once
#include "engine/DateTime.h"
#include "engine/Time.h"

struct ITimestampProvider
{
    virtual ~ITimestampProvider() = default;
    virtual double Timestamp() = 0;                    // seconds since 0001-01-01 00:00 UTC
};

// By the date of the device, which its owner may change.
struct BasicTimestampProvider : ITimestampProvider
{
    double Timestamp() override { return double(Time::UtcTicks()) / double(DateTime::TicksPerSecond); }
};
