#pragma once
// What a ScrollView adds to itself while its content is too long.
#include "engine/ui/controls/Selectable.h"

class ScrollView;

// Shows how much there is and where the view stands, and can be dragged. It runs along the right or the lower edge.
class ScrollBar : public Graphic, public IDraggable
{
public:
    static ScrollBar& AddTo(ScrollView& view);

    void Draw(Painter& painter) override;
    void OnBeginDrag(const Touch& touch) override { OnDrag(touch); }
    void OnDrag(const Touch& touch) override;

protected:
    bool HasChanged() override { return Thumb() != m_drawnThumb; }

private:
    Rect Track() const;
    Rect Thumb() const;

    Ref<ScrollView> m_view;
    Rect m_drawnThumb;
};

// A view without controls, such as a long text, takes the focus itself, and the arrows scroll it.
class ScrollStop : public Selectable
{
public:
    ScrollStop() { answersPress = false; }
    bool OnMove(Vector2 way) override;
    void OnPress(const Touch&) override {}
    void OnClick(const Touch&) override {}
    void OnHover(bool) override {}
};
