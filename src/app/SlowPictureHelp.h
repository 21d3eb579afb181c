#pragma once
// Whoever sees fewer than 25 frames a second in a race gets the quality level below, unless he has chosen one himself.
#include "engine/Object.h"

class SlowPictureHelp : public Component
{
    void Awake() override;
    Task Watch();
};
