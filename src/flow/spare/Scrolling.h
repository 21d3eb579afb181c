#pragma once
// A list that drifts by itself, and where to scroll one of equal rows.
#include "engine/ui/controls/ScrollView.h"

struct ScrollingUtils
{
    // The normalised position (1 is the top) at which row n of several equal ones is seen.
    static float NthItemVScrollFactor(int n, int numItems, float itemHeight, float viewportHeight);
};

// Lets the scroll view on or below its object drift, like credits, while nobody drags it.
class ScrollRectMove : public Component
{
public:
    Vector2 speed{0, 0};                               // of the whole way a second; a list runs down with a negative y
    float itemSpeedCorrection = 0;                     // on top of it for each child of the content

    void Awake() override { m_scrollView = object().GetInChildren<ScrollView>(true); }
    void Update() override;

private:
    Ref<ScrollView> m_scrollView;
};
