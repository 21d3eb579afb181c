// How long the store's items stay on sale. Without the timer service nothing runs out.
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"

void StoreItemMetaVask::StartTimeOutTimer() const
{
    if (HasTimeout() && TimeTracker::instance)
        TimeTracker::instance->SetupTimer(GetTimerName(), timeOutMinutes * TimeTracker::TIME_MINUTE);
}

void StoreItemMetaVask::TryAutoStartTimeOutTimer() const
{
    if (!timeOutManualControl)
        StartTimeOutTimer();
}

void StoreItemMetaVask::RemoveTimeOutTimer() const
{
    if (HasTimeout() && TimeTracker::instance)
        TimeTracker::instance->RemoveTimer(GetTimerName());
}

bool StoreItemMetaVask::DoesTimerExist() const
{
    return HasTimeout() && TimeTracker::instance && TimeTracker::instance->HasTimer(GetTimerName());
}

int64_t StoreItemMetaVask::GetTimeoutLeft() const
{
    return HasTimeout() && TimeTracker::instance ? TimeTracker::instance->GetTimeLeft(GetTimerName()) : 0;
}

bool StoreItemMetaVask::IsTimeOver() const
{
    return DoesTimerExist() && GetTimeoutLeft() < 1;
}
