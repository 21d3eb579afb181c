#pragma once
// Sizes of widgets, and lists that scroll to one of their children. All lengths are units of the canvas.
#include "engine/Tween.h"
#include "engine/ui/controls/ScrollView.h"

struct RectTransformExtensions                         // the pivot stays where it is
{
    static void SetWidth(RectTransform& rect, float width) { rect.SetSize({width, rect.size().y}); }
    static void SetHeight(RectTransform& rect, float height) { rect.SetSize({rect.size().x, height}); }

    // Spare. Places are measured from the parent's pivot.
    static float GetWidth(const RectTransform& rect) { return rect.size().x; }
    static float GetHeight(const RectTransform& rect) { return rect.size().y; }
    static void SetDefaultScale(RectTransform& rect) { rect.transform().SetLocalScale({1, 1, 1}); }
    static void SetPositionOfPivot(RectTransform& rect, Vector2 place) { PlacePoint(rect, rect.pivot(), place); }
    static void SetLeftBottomPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {0, 0}, place); }
    static void SetLeftTopPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {0, 1}, place); }
    static void SetRightBottomPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {1, 0}, place); }
    static void SetRightTopPosition(RectTransform& rect, Vector2 place) { PlacePoint(rect, {1, 1}, place); }
    static void PlacePoint(RectTransform& rect, Vector2 point, Vector2 place);         // point: 0, 0 is its lower left corner
    static void SetPivotAndAnchors(RectTransform& rect, Vector2 point);
    static Rect GetScreenRect(const RectTransform& rect);      // pixels; the upright rectangle around it
};

struct UIScrollExtensions
{
    // Brings a child to the left or upper edge of the view, as far as the ends of the list allow, and gives it the focus.
    // `childScale` leaves room for one that is shown larger. Without a duration it is there at once and no tween runs.
    static Tween ScrollTo(ScrollView& view, SceneObject* child, float duration, float childScale = 1);

    // The same, but in a row the child comes to the middle.
    static Tween ScrollToCenter(ScrollView& view, SceneObject* child, float duration, float childScale = 1);

    static void SetAnchoredX(RectTransform& rect, float x) { rect.SetAnchoredPosition({x, rect.anchoredPosition().y}); }

    // Spare
    static Tween ScrollTo(ScrollView& view, int childIndex, float duration, float childScale = 1);
    static Tween ScrollToCenter(ScrollView& view, int childIndex, float duration, float childScale = 1);
    static float GetScrollOffset(float position, float anchor, float targetLength, float maskLength);  // 0 while an item lies
                                                       // well inside the part of a list that begins at `anchor`
    static void SetAnchoredY(RectTransform& rect, float y) { rect.SetAnchoredPosition({rect.anchoredPosition().x, y}); }
    static void PingFX(Graphic& image, Color pingColor, float pingTime);       // flashes twice and ends white
    static void ResetPingFX(Graphic& image);
};
