#pragma once
// The pages on which the player chooses his own keys, and his own buttons of the gamepad.
#include "driving/input/InputControllerBadges.h"
#include "flow/BaseContext.h"

class BaseRebindingContext : public BaseContext
{
public:
    bool IsBlockingGoingBack(bool) override;           // while it asks for a button, back only takes the question away

private:
    Ref<InputControllerRebindControlsPanel> m_controlsPanel{this, "controlsPanel"};
};

class UISettingsMenuControlsKeysContext : public BaseRebindingContext {};

// It closes when the gamepad goes.
class UISettingsMenuControlsGamepadContext : public BaseRebindingContext
{
    void OnActivate() override;
    void OnDeactivate() override { m_connection.End(); }

    Subscription m_connection;
};
