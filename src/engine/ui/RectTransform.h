#pragma once
#include "engine/Object.h"

// A widget's rectangle, by anchors in its parent's one. x right, y up. All values stay in step, whichever is written:
//   size             = sizeDelta + (anchorMax - anchorMin) x parent size
//   anchoredPosition = pivot point minus the parent's point at lerp(anchorMin, anchorMax, pivot)
//   offsetMin        = anchoredPosition - sizeDelta x pivot
//   offsetMax        = anchoredPosition + sizeDelta x (1 - pivot)
// The transform's local position is that of the pivot, relative to the parent's pivot; rotation and scale turn about it.
class RectTransform : public Component
{
public:
    Vector2 anchorMin() const { return m_anchorMin; }
    Vector2 anchorMax() const { return m_anchorMax; }
    Vector2 pivot() const { return m_pivot; }
    Vector2 sizeDelta() const { return m_sizeDelta; }
    Vector2 anchoredPosition() const;
    Vector2 offsetMin() const { return anchoredPosition() - m_sizeDelta * m_pivot; }
    Vector2 offsetMax() const { return anchoredPosition() + m_sizeDelta * (Vector2(1, 1) - m_pivot); }
    Vector2 size() const { return m_size; }
    Rect rect() const { return {-m_pivot.x * m_size.x, -m_pivot.y * m_size.y, m_size.x, m_size.y}; }

    void SetAnchors(Vector2 min, Vector2 max);           // keeps anchoredPosition and sizeDelta
    void SetPivot(Vector2 pivot);                        // keeps anchoredPosition
    void SetSizeDelta(Vector2 sizeDelta);
    void SetAnchoredPosition(Vector2 position);
    void SetOffsets(Vector2 min, Vector2 max);
    void SetSize(Vector2 size) { SetSizeDelta(size - (m_anchorMax - m_anchorMin) * m_parentSize); }
    void Fill();                                         // the whole parent

    std::array<Vector3, 4> WorldCorners() const;         // lower left, upper left, upper right, lower right
    bool ContainsWorldPoint(Vector2 point) const;

    void Awake() override { UpdateFromParent(); }
    void OnParentChanged() override { UpdateFromParent(); }
    void UpdateFromParent();                             // after the parent's rectangle changed

private:
    Vector2 AnchorPoint() const;                         // relative to the parent's pivot
    void Changed(Vector2 anchoredPosition);

    Vector2 m_anchorMin{0.5f, 0.5f}, m_anchorMax{0.5f, 0.5f}, m_pivot{0.5f, 0.5f};
    Vector2 m_sizeDelta{100, 100}, m_size{100, 100};
    Vector2 m_parentSize, m_parentPivot{0.5f, 0.5f};     // as they were when last looked at
};

// Every widget has one: this finds it or adds it.
RectTransform& RectOf(SceneObject& object);
inline RectTransform& RectOf(Component& component) { return RectOf(component.object()); }
