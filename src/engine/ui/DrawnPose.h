#pragma once
#include "engine/Object.h"

// Moves, scales and fades how a subtree is drawn, and nothing else: layouts, touches and the focus find it in its place.
// So a panel can be pressed while it still slides in.
class DrawnPose : public Component
{
public:
    Vector2 shift;                                            // units
    float scale = 1;                                          // about its middle
    float alpha = 1;
};
