/*
 * Shows the waiting sign while the lock asks for it, without touching the stack.
 */
#include "flow/GameUI.h"
#include "flow/ScreenSample.h"

void GameUI::UpdateWaitingSign(ContextOwner& screens)
{
    const bool shown = InterfaceLock::ShowsSign() && screens.IsValid();
    if (shown)
    {
        // Get gives null for a screen that was never made, so this comes first.
        screens.Preload<UIScreenLock>();
        screens.Get<UIScreenLock>()->BringForwardByDepth();
    }
    screens.UnsafeSetActive<UIScreenLock>(shown);
}

static Task HoldSampleLock(TaskOwner&)
{
    const InterfaceLock lock = GameUI::LockWithUI();
    co_await RealSeconds(3);
}

SCREEN_SAMPLE(UIScreenLock, Waiting)
{
    HoldSampleLock(sample);
}
