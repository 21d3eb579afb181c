#include "flow/GameUI.h"
#include "foundation/Console.h"

void GameUI::SetLock(ContextOwner* screens, bool value, bool showUI)
{
    static Ref<UIScreenLock> shown;                    // it goes where it came, even if another state has begun
    if (value == isLocked)
        return;
    isLocked = value;
    if (!screens)
        return Console::LogError(fmt::format("GameUI -> SetLock Error: ContextOwner is null. Set LockState: {}", value ? "True" : "False"));
    if (value)
    {
        shown = screens->Push<UIScreenLock>();
        shown->SetShowUI(showUI);
    }
    else if (shown && shown->owner)
        shown->owner->UnsafeRemove<UIScreenLock>();
}
