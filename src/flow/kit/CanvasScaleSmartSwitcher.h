#pragma once
#include "engine/Object.h"

// Beside a canvas: whatever the window's shape, there is at least the reference size to lay out in. A narrow window
// gets more room above and below, a wide one at the sides.
class CanvasScaleSmartSwitcher : public Component
{
public:
    void OnEnable() override { Update(); }
    void Update() override;
};
