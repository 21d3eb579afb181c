#pragma once
#include "engine/Object.h"

// Slides between two places, for instance along with the fill of the nitro button.
class NormalizedPositionSetter : public Component
{
public:
    Vector3 minPosition, maxPosition;
    void SetNormalizedPosition(float position);        // 0 to 1
};
