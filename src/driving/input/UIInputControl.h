#pragma once
// The layer of driving controls over a race: a view for each steering type, and the one in use is shown.
#include "driving/input/ControlSchemes.h"

class UIInputControl : public Component
{
public:
    void LoadFromProfile(const InputControlProfile& profile);
    // Where a display covers no button that is shown: its own x, or one further left. In units, from the lower left corner.
    float FindRoomLeftOfButtons(const Rect& display) const;

    void Start() override;
    void Update() override;

private:
    Ref<SceneObject> m_tilt{this, "tilt"}, m_buttons{this, "buttons"}, m_gamepad{this, "gamepad"};
    Subscription m_profileChanged;
};
