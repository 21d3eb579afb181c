#pragma once
// While the game waits for the server or a purchase, nothing can be pressed and back does nothing.
#include "flow/ContextOwner.h"

struct GameUI
{
    static inline bool isLocked = false;

    static void Lock(ContextOwner* screens) { SetLock(screens, true, false); }         // unseen
    static void LockWithUI(ContextOwner* screens = ContextOwner::current()) { SetLock(screens, true, true); }
    static void Unlock(ContextOwner* screens = ContextOwner::current()) { SetLock(screens, false, false); }
    static void SetLock(ContextOwner* screens, bool value, bool showUI);
};

class UIScreenLock : public BaseContext
{
public:
    void SetShowUI(bool value) { m_lockPanel->SetActive(value); }
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool IsBlockingGoingBack(bool isPhysicalKey) override { return isPhysicalKey; }

protected:
    void OnActivate() override { SetShowUI(false); }

private:
    Ref<SceneObject> m_lockPanel{this, "lockPanel"};
};
