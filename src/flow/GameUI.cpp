#include "flow/GameUI.h"

void GameUI::UpdateWaitingSign(ContextOwner& screens)
{
    const bool shown = InterfaceLock::ShowsSign() && screens.IsValid();
    if (shown)
    {
        screens.Preload<UIScreenLock>();
        screens.Get<UIScreenLock>()->BringForwardByDepth();
    }
    screens.UnsafeSetActive<UIScreenLock>(shown);
}
