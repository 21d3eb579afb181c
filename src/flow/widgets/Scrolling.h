#pragma once
// Sizes and corners of widgets, and lists that scroll by themselves. All lengths are units of the canvas.
#include "engine/Tween.h"
#include "engine/ui/controls/ScrollView.h"

struct RectTransformExtensions
{
    static Vector2 GetSize(const RectTransform& rect) { return rect.size(); }
    static float GetWidth(const RectTransform& rect) { return rect.size().x; }
    static float GetHeight(const RectTransform& rect) { return rect.size().y; }
    static void SetSize(RectTransform& rect, Vector2 size) { rect.SetSize(size); }     // the pivot stays where it is
    static void SetWidth(RectTransform& rect, float width) { rect.SetSize({width, rect.size().y}); }
    static void SetHeight(RectTransform& rect, float height) { rect.SetSize({rect.size().x, height}); }
    static void SetDefaultScale(RectTransform& rect) { rect.transform().SetLocalScale({1, 1, 1}); }
    static void SetPivotAndAnchors(RectTransform& rect, Vector2 point);

    // Places are measured from the parent's pivot.
    static void SetPositionOfPivot(RectTransform& rect, Vector2 place) { PlacePoint(rect, rect.pivot(), place); }
    static void SetLeftBottomPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {0, 0}, place); }
    static void SetLeftTopPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {0, 1}, place); }
    static void SetRightBottomPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {1, 0}, place); }
    static void SetRightTopPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {1, 1}, place); }

    static Rect GetScreenRect(const RectTransform& rect);      // pixels; the upright rectangle around it

private:
    static void PlacePoint(RectTransform& rect, Vector2 point, Vector2 place);         // point: 0, 0 is its lower left corner
};

struct UIScrollExtensions
{
    // Brings a child to the left or upper edge of the view, as far as the ends of the list allow, and gives it the focus.
    // `childScale` leaves room for one that is shown larger. Without a duration it is there at once and no tween runs.
    static Tween ScrollTo(ScrollView& view, SceneObject* child, float duration, float childScale = 1);
    static Tween ScrollTo(ScrollView& view, int childIndex, float duration, float childScale = 1);

    // The same, but in a row the child comes to the middle.
    static Tween ScrollToCenter(ScrollView& view, SceneObject* child, float duration, float childScale = 1);
    static Tween ScrollToCenter(ScrollView& view, int childIndex, float duration, float childScale = 1);

    // 0 while an item at `position` lies well inside the part of a list that begins at `anchor`.
    static float GetScrollOffset(float position, float anchor, float targetLength, float maskLength);

    static void SetAnchoredX(RectTransform& rect, float x) { rect.SetAnchoredPosition({x, rect.anchoredPosition().y}); }
    static void SetAnchoredY(RectTransform& rect, float y) { rect.SetAnchoredPosition({rect.anchoredPosition().x, y}); }

    static void PingFX(Graphic& image, Color pingColor, float pingTime);       // flashes twice and ends white
    static void ResetPingFX(Graphic& image);
};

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
