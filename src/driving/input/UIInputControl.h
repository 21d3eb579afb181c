#pragma once
// The layer of driving controls over a race: a view for each steering type, and the one in use is shown.
#include "driving/input/ControlSchemes.h"

class UIInputControl : public Component
{
public:
    void LoadFromProfile(const InputControlProfile& profile);
    bool IsThrottleShown() const;                      // it takes the lower right corner; who drives with keys doesn't see it

    void Start() override;
    void Update() override;

private:
    Ref<SceneObject> m_tilt{this, "tilt"}, m_buttons{this, "buttons"}, m_gamepad{this, "gamepad"};
    Subscription m_profileChanged;
};
