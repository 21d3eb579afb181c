#pragma once
#include "engine/Object.h"

// A service: while the game is paused nothing is heard, not even the buttons of the pause menu.
class PauseSilence : public Component
{
    void Awake() override;
    void OnDestroy() override;

    Subscription m_paused;
};
