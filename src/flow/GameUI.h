#pragma once
// While the game waits for the server or a purchase, nothing can be pressed and back does nothing.
//
//     const InterfaceLock lock = GameUI::LockWithUI();     // in a task: ends however the task ends
//     m_lock = GameUI::Lock();                             // an optional member; m_lock.reset() unlocks
#include "engine/ui/controls/Touches.h"
#include "flow/ContextOwner.h"

struct GameUI
{
    [[nodiscard]] static InterfaceLock Lock() { return InterfaceLock(); }              // unseen
    [[nodiscard]] static InterfaceLock LockWithUI() { return InterfaceLock(InterfaceLock::Sign::Waiting); }
    static bool IsLocked() { return InterfaceLock::IsLocked(); }

    static void UpdateWaitingSign(ContextOwner& screens);          // once a frame
};

// The waiting sign. It is never on the stack, so screens come and go under it as usual.
class UIScreenLock : public BaseContext
{
};
