#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"

// The layout's images "fill" and "handle" below it follow the value from left to right.
class Slider : public Selectable, public IDraggable
{
public:
    std::vector<LayoutHandler> onChange;                   // from the layout
    Signal<float> changed;

    float value() const { return m_value; }
    float minValue() const { return m_min; }
    float maxValue() const { return m_max; }
    void SetValue(float value) { Set(value, true); }
    void SetValueQuietly(float value) { Set(value, false); }
    void SetRange(float min, float max);
    float normalizedValue() const { return InverseLerp(m_min, m_max, m_value); }

    Slider() { answersPress = false; }                     // a bar that shrinks under the finger is hard to hit
    void Awake() override { Show(); }
    void OnClick(const Touch& touch) override { Follow(touch); }
    bool TakesDrag(Vector2 way) const override { return std::abs(way.x) >= std::abs(way.y); }
    void OnBeginDrag(const Touch& touch) override { Follow(touch); }
    void OnDrag(const Touch& touch) override { Follow(touch); }
    bool OnMove(Vector2 way) override;
    bool TakesSides() const override { return true; }

private:
    DESCRIBED;
    void Set(float value, bool tell);
    void Follow(const Touch& touch);
    void Show();
    RectTransform& Track() const;                          // what the fill and the handle move on

    float m_min = 0, m_max = 1, m_value = 0;
    bool m_whole = false;
    Ref<Image> m_fill{this, "fill"}, m_handle{this, "handle"};
};
