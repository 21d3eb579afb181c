#pragma once
#include "engine/ui/layout/Binding.h"

class ContextOwner;

// Beside a Toggle: dresses the car on the floor as a police car. It is locked until the story reaches its first police race.
class PoliceModeToggle : public Component
{
public:
    void Link(ContextOwner& owner);                    // hides it without such a race in the story, and while he has no car
    void TogglePoliceMode(bool value);
    void OnChange();

private:
    Ref<SceneObject> m_lock{this, "policeLock"};
    ContextOwner* m_owner = nullptr;                   // of the screen that it stands on
    bool m_isPoliceModeUnlocked = false;
};
