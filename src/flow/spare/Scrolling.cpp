/*
 * Places and measures rectangles, works out scroll positions, flashes images and moves a list by
 * itself. The index versions of the scroll calls only look up the child and pass it to the
 * versions that take an object. The drifting component works on the normalised position, so its
 * speed does not depend on the length of the content in units.
 */
#include "flow/spare/Scrolling.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/Lists.h"
#include "foundation/TransformUtils.h"

DESCRIBE(ScrollRectMove, FIELD(speed), FIELD(itemSpeedCorrection));
TEMPLATE_COMPONENT(ScrollRectMove);

static SceneObject* ContentChild(const ScrollView& view, int index)
{
    return view.content() ? SafeAt(view.content()->object().children(), index) : nullptr;
}

void RectTransformExtensions::SetPivotAndAnchors(RectTransform& rect, Vector2 point)
{
    rect.SetPivot(point);
    rect.SetAnchors(point, point);
}

void RectTransformExtensions::PlacePoint(RectTransform& rect, Vector2 point, Vector2 place)
{
    // The local position is that of the pivot, so the distance from the point to the pivot is
    // added. With a centred pivot, a size of 200 by 100 and the point (0, 1), this adds (100,
    // -50), and the upper left corner lands on the place.
    rect.transform().SetLocalPosition({place + (rect.pivot() - point) * rect.size(), rect.transform().localPosition().z});
}

Rect RectTransformExtensions::GetScreenRect(const RectTransform& rect)
{
    const Canvas* canvas = rect.object().GetInParents<Canvas>();
    // Starting from infinities, the first corner sets both limits. Taking all corners gives the
    // enclosing box even for a rotated rectangle.
    Vector2 low(INFINITY), high(-INFINITY);
    for (const Vector3& corner : rect.WorldCorners())
    {
        const Vector2 pixel = canvas ? canvas->ToPixels(corner) : Vector2(corner);
        low = glm::min(low, pixel);
        high = glm::max(high, pixel);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Tween UIScrollExtensions::ScrollTo(ScrollView& view, int childIndex, float duration, float childScale)
{
    return ScrollTo(view, ContentChild(view, childIndex), duration, childScale);
}

Tween UIScrollExtensions::ScrollToCenter(ScrollView& view, int childIndex, float duration, float childScale)
{
    return ScrollToCenter(view, ContentChild(view, childIndex), duration, childScale);
}

float UIScrollExtensions::GetScrollOffset(float position, float anchor, float targetLength, float maskLength)
{
    const float end = anchor + maskLength;
    if (position < anchor + targetLength / 2)
        return end - (position - targetLength);
    // With the anchor at 0 and a mask of 500, a target of 100 at 450 ends at 550 and gives -50;
    // one that ends before 500 gives 0.
    return std::min(end - (position + targetLength), 0.0f);
}

void UIScrollExtensions::PingFX(Graphic& image, Color pingColor, float pingTime)
{
    // The reset comes first, so that a repeated ping starts from white and not from a half mixed
    // colour. It leaves the image white, whatever colour it had before.
    ResetPingFX(image);
    TweenColor(image, pingColor, pingTime).Loops(4, LoopKind::Yoyo);
}

void UIScrollExtensions::ResetPingFX(Graphic& image)
{
    KillTweens(image);
    image.SetColor({1, 1, 1, 1});
}

float ScrollingUtils::NthItemVScrollFactor(int n, int numItems, float itemHeight, float viewportHeight)
{
    if (numItems < 1)
        return 0;
    // The last argument is half the number of rows that fit: a viewport of 600 with rows of 100
    // gives 3.
    return 1 - Clamp01(LinearTransformUtils::ToScaledNegSpace(float(n), float(numItems), viewportHeight / (2 * itemHeight)));
}

void ScrollRectMove::Update()
{
    if (!m_scrollView || !m_scrollView->content() || m_scrollView->IsDragged() || speed == Vector2(0, 0))
        return;
    // The correction is added to both axes. With a speed of -0.1, a correction of 0.002 and 20
    // children it is 0.04, so the list drifts at -0.06. A speed of zero on both axes turns off the
    // drift, correction included.
    const float correction = itemSpeedCorrection * float(m_scrollView->content()->object().children().size());
    const Vector2 position = m_scrollView->normalizedPosition() + (speed + correction) * Time::UnscaledDelta();
    m_scrollView->SetNormalizedPosition(glm::clamp(position, 0.0f, 1.0f));
}
