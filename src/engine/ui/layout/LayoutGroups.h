#pragma once
// Groups that place their children by themselves. A group looks at its children once a frame and moves them only when
// their sizes, their order or its own size have changed, so a tween may move one meanwhile.
#include "engine/ui/RectTransform.h"
#include <array>

class LayoutGroup;
class Text;

// What a widget asks of the group above it. Without one a text takes the room that it needs, a group that of its
// children, and anything else keeps its size.
class LayoutElement : public Component
{
public:
    bool ignored = false;                                  // places itself
    Vector2 min{-1, -1}, preferred{-1, -1};                // units; below 0: not set
    Vector2 flexible;                                      // share of the room that is left
};

struct LayoutItem                                          // a child, as the group last saw it
{
    Ref<RectTransform> rect;
    Ref<LayoutElement> element;
    Ref<LayoutGroup> group;
    Ref<Text> text;
    size_t componentCount = 0;
    bool ignored = false;
    Vector2 min, preferred, flexible;
};

enum class LayoutAlign : uint8_t { Start, Middle, End };   // Start is left or top

struct LayoutStyle
{
    Vector4 padding;                                       // units: left, bottom, right, top
    Vector2 spacing;                                       // a row or a column uses the one along it
    LayoutAlign align = LayoutAlign::Start;                // of all children along the row or column
    LayoutAlign alignAcross = LayoutAlign::Middle;         // of each child
    bool stretchAcross = true;                             // children are as wide as the column or as high as the row

    bool operator==(const LayoutStyle&) const = default;
};

class LayoutGroup : public Component, public LayoutStyle
{
public:
    Vector2 PreferredSize() const { return m_preferred; }

    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual float Measure(int axis) const = 0;             // what it needs inside the padding; 0 is x, 1 is y
    virtual void Arrange(int axis) = 0;
    virtual bool LeavesSize(int) const { return false; }   // children keep their own size along that axis
    virtual bool HasNewSettings() { return false; }        // beyond the style

    const std::vector<LayoutItem>& Items() const { return m_items; }
    int ItemCount() const;                                 // without the ignored ones
    float Room(int axis) const;                            // inside the padding
    float PaddingBefore(int axis) const { return axis == 0 ? padding.x : padding.w; }
    float PaddingSum(int axis) const { return axis == 0 ? padding.x + padding.z : padding.y + padding.w; }
    void Place(const LayoutItem& item, int axis, float from, float size) const;   // from the left or the top

private:
    friend void UpdateLayouts();
    void LookAtChildren();
    void LookAtSizes(int axis);
    void ArrangeIfChanged(int axis);

    Fresh<std::vector<LayoutItem>> m_items;
    Vector2 m_preferred;
    Vector2 m_arrangedSize{-1, -1};
    LayoutStyle m_arrangedStyle;
    std::array<bool, 2> m_changed{true, true};             // by axis
};

class LinearLayout : public LayoutGroup
{
protected:
    explicit LinearLayout(int axis) : m_axis(axis) {}
    float Measure(int axis) const override;
    void Arrange(int axis) override;
    bool LeavesSize(int axis) const override { return axis == m_axis || !stretchAcross; }

private:
    void ArrangeAlong();
    void ArrangeAcross();
    int m_axis;
};

class HorizontalLayout : public LinearLayout
{
public:
    HorizontalLayout() : LinearLayout(0) {}
};

class VerticalLayout : public LinearLayout
{
public:
    VerticalLayout() : LinearLayout(1) {}
};

class GridLayout : public LayoutGroup
{
public:
    Vector2 cellSize{100, 100};
    int columns = 0;                                       // 0: as many as fit

protected:
    float Measure(int axis) const override;
    void Arrange(int axis) override;
    bool HasNewSettings() override;

private:
    int Columns() const;
    float Length(int cells, int axis) const;
    Vector2 m_arrangedCell;
    int m_arrangedColumns = 0;
};

// Makes the widget as large as its text or its group needs.
class SizeFitter : public Component
{
public:
    bool width = false, height = true;

    void OnEnable() override;
    void OnDisable() override;

private:
    friend void UpdateLayouts();
    void Fit(int axis);
};

void UpdateLayouts();                                      // for the frame loop; or at once, when code needs the sizes now
