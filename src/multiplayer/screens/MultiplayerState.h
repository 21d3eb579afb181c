#pragma once
#include "flow/States.h"

// The lobby and its screens, over the world map.
class MultiplayerState : public BaseState
{
    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
    void OnExit() override;
};
