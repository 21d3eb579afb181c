#pragma once
// How far something has come: rows of segments, rows of stars.
#include "engine/ui/Image.h"

// The first segments have a colour, the others are clear.
class DiscreteProgressBar : public Component
{
public:
    std::vector<Ref<Image>> foregroundBars;            // left to right
    Color setToColor;

    int value() const { return m_value; }
    void SetValue(int filledSegments);

    // Spare: Gauges.cpp
    void SetValueByRatio(float ratio);

private:
    int m_value = 0;
};

class StarsBar : public Component
{
public:
    std::vector<Ref<SceneObject>> stars;               // left to right

    void Set(int count);
    void AnimateNext();                                // one more star drops into its place
};
