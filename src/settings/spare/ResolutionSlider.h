#pragma once
#include "engine/ui/text/Text.h"

// Gives the whole screen fewer pixels than it has, or more again, a step at a time.
class ResolutionSlider : public Component
{
public:
    void SliderValueChanged(float relativeValue);

private:
    Ref<Text> m_factorValue{this, "factorValue"};
    std::optional<Vector2> m_nativeResolution;         // pixels, before the first change
    float m_currentRatio = 1;
};
