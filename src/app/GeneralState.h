#pragma once
// Entered once, when the profile is there: leads a new player to his lessons and everybody else to the map.
#include "flow/States.h"

class GeneralState : public BaseState
{
public:
    void OnEnter() override { Begin(); }

private:
    Task Begin();
};
