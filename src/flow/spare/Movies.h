#pragma once
// For films that a ClipPlayer plays.
#include "engine/ui/ClipPlayer.h"

class MovieUIController : public Component
{
public:
    Ref<ClipPlayer> moviePlayer;

    void Skip();
};

// Sets the speed of the clips beside it.
class AnimationSpeedController : public Component
{
public:
    float speed = 1;

    void Start() override;
};
