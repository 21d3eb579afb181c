/*
 * Each task waits once, for a frame or for real seconds, then makes its call unless the callback
 * is empty.
 */
#include "core/Waits.h"

Task CoroutineUtilities::CallOnNextFrame(TaskOwner&, std::function<void()> callback)
{
    co_await NextFrame();
    if (callback)
        callback();
}

Task CoroutineUtilities::CallAfterSecondsRealtime(TaskOwner&, float seconds, std::function<void()> callback)
{
    co_await RealSeconds(seconds);
    if (callback)
        callback();
}
