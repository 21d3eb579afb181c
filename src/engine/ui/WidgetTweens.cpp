/*
 * Each function here wraps one property of a widget in a getter and a setter and hands both to
 * TweenValue with the end value and the seconds. No start value is passed; the getter is there to
 * read the current one. The lambdas hold a plain pointer to the widget, so they are good only
 * while it lives. The first argument is the widget itself or, for a RectTransform, its object().
 */
#include "engine/Tween.h"
#include "engine/ui/Image.h"

Tween TweenAlpha(Graphic& target, float to, float seconds)
{
    return TweenValue(target, [g = &target] { return g->color().a; }, [g = &target](float alpha) { g->SetAlpha(alpha); }, to, seconds);
}

Tween TweenAlpha(CanvasGroup& target, float to, float seconds)
{
    return TweenValue(target, [g = &target] { return g->alpha; }, [g = &target](float alpha) { g->alpha = alpha; }, to, seconds);
}

Tween TweenColor(Graphic& target, Color to, float seconds)
{
    return TweenValue(target, [g = &target] { return g->color(); }, [g = &target](Color color) { g->SetColor(color); }, to, seconds);
}

Tween TweenFill(Image& target, float to, float seconds)
{
    return TweenValue(target, [i = &target] { return i->fillAmount(); }, [i = &target](float fill) { i->SetFillAmount(fill); }, to, seconds);
}

Tween TweenAnchoredPosition(RectTransform& target, Vector2 to, float seconds)
{
    return TweenValue(target.object(), [r = &target] { return r->anchoredPosition(); },
                      [r = &target](Vector2 position) { r->SetAnchoredPosition(position); }, to, seconds);
}

// The setter reads y anew at each step, so this and a TweenAnchoredY can run on one widget without
// undoing each other.
Tween TweenAnchoredX(RectTransform& target, float to, float seconds)
{
    return TweenValue(target.object(), [r = &target] { return r->anchoredPosition().x; },
                      [r = &target](float x) { r->SetAnchoredPosition({x, r->anchoredPosition().y}); }, to, seconds);
}

Tween TweenAnchoredY(RectTransform& target, float to, float seconds)
{
    return TweenValue(target.object(), [r = &target] { return r->anchoredPosition().y; },
                      [r = &target](float y) { r->SetAnchoredPosition({r->anchoredPosition().x, y}); }, to, seconds);
}

Tween TweenWidth(RectTransform& target, float to, float seconds)
{
    return TweenValue(target.object(), [r = &target] { return r->sizeDelta().x; },
                      [r = &target](float width) { r->SetSizeDelta({width, r->sizeDelta().y}); }, to, seconds);
}
