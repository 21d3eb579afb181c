// How long the store's items stay on sale. Without the timer service nothing runs out.
#include "core/DependencyInjector.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"

// Null for an item that stays on sale.
static TimeTracker* TimersOf(const StoreItemMetaVask& item)
{
    return item.HasTimeout() ? DependencyInjector::Resolve<TimeTracker>() : nullptr;
}

// The full span in the tracker's own unit, which the other calls below pass on or compare with.
static int64_t TimeOnSale(const StoreItemMetaVask& item)
{
    return item.timeOutMinutes * TimeTracker::TIME_MINUTE;
}

void StoreItemMetaVask::StartTimeOutTimer() const
{
    if (TimeTracker* timers = TimersOf(*this))
        timers->SetupTimer(GetTimerName(), TimeOnSale(*this));
}

// An item under manual control waits until something calls StartTimeOutTimer directly.
void StoreItemMetaVask::TryAutoStartTimeOutTimer() const
{
    if (!timeOutManualControl)
        StartTimeOutTimer();
}

void StoreItemMetaVask::RemoveTimeOutTimer() const
{
    if (TimeTracker* timers = TimersOf(*this))
        timers->RemoveTimer(GetTimerName());
}

bool StoreItemMetaVask::DoesTimerExist() const
{
    TimeTracker* timers = TimersOf(*this);
    return timers && timers->HasTimer(GetTimerName());
}

// Also 0 when the item has no timeout or there is no service, so 0 alone doesn't mean that the
// sale is over.
int64_t StoreItemMetaVask::GetTimeoutLeft() const
{
    TimeTracker* timers = TimersOf(*this);
    return timers ? timers->GetTimeLeft(GetTimerName(), TimeOnSale(*this)) : 0;
}

int64_t StoreItemMetaVask::GetTimeSinceEnd() const
{
    TimeTracker* timers = TimersOf(*this);
    // The shorter of the span at setup and the present one counts. Set up for 60 minutes, now 30,
    // with 40 elapsed, the item is 10 past its end. The result is negative before the end.
    return timers ? timers->GetElapsedTime(GetTimerName()) - std::min(timers->GetTimeSetupDuration(GetTimerName()), TimeOnSale(*this)) : 0;
}

bool StoreItemMetaVask::IsTimeOver() const
{
    // The timer must exist first, because an item without a timeout also has 0 left.
    return DoesTimerExist() && GetTimeoutLeft() < 1;
}
