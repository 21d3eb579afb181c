#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/Touches.h"

// Moves the layout's widget "content" below it under the fingers. Needs a RectMask beside it to cut off what is outside.
class ScrollView : public Component, public IDraggable, public IWheelable, public IPageTurner
{
public:
    bool horizontal = false, vertical = true;
    bool inertia = true;                                   // runs on when let go
    bool pages = false;                                    // comes to rest with a child of the content in its middle
    bool showsBar = true;                                  // while the content is too long; pages never do
    float barOffset = 16;                                  // units from the edge to the middle of the bar, outwards
    float focusMargin = 16;                                // units that stay free beside the focus when it is scrolled into sight

    RectTransform* content() const;

    Vector2 normalizedPosition() const;                    // 0, 0 is the lower left end; 1 when everything fits
    void SetNormalizedPosition(Vector2 position);
    Vector2 velocity() const { return m_velocity; }        // units a second
    void SetVelocity(Vector2 velocity);
    void StopMoving() { SetVelocity({}); }
    bool IsDragged() const { return m_dragged; }

    void ScrollTo(const RectTransform& child, float seconds = 0.25f);    // into the middle, as far as the ends allow
    void Show(const RectTransform& child, float seconds = 0.15f);        // just as far as needed
    bool ScrollBy(float views);                            // down or to the right, in lengths of the view; false at that end
    bool Overflows() const;

    int page() const;                                      // the child of the content that is nearest to the middle
    void SetPage(int index, float seconds = 0.25f);
    Signal<int> pageChanged;

    void TurnPage(int step) override;
    bool HasPages() const override { return pages; }
    void LateUpdate() override;
    bool TakesDrag(Vector2 way) const override;
    void OnBeginDrag(const Touch&) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch&) override;
    bool OnWheel(Vector2 steps) override;

private:
    DESCRIBED;
    struct Limits { Vector2 min, max; };                   // of the content's anchored position
    Limits GetLimits() const;
    Rect BoundsInView(const RectTransform& rect) const;
    void MoveTo(Vector2 position, float seconds);
    bool MoveBy(Vector2 way, float seconds);
    void Glide(float step);
    void UpdateAids();

    mutable Ref<RectTransform> m_content;
    Vector2 m_velocity, m_lastPosition;
    Vector2 m_dragStart, m_dragWay;                        // the content's position, and how far the finger has come since
    Fresh<bool> m_dragged;
    Ref<Graphic> m_bar;
    int m_page = 0;
    double m_pageTurned = -1;                              // unscaled time, by the wheel
};
