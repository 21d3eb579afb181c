/*
 * Draws a picture filled up to a slanted edge, and colours rows of segments by a value.
 * ImageCustomFill builds its own triangles, while the two bars recolour images.
 * DiscreteProgressBar takes its images from the layout; DiscreteProgressBarExt collects them in
 * Awake or builds them in UpdateSegments, and must have them before a value can show. Ratios
 * become whole segments in SegmentsFor for both bars.
 */
#include "flow/spare/Gauges.h"
#include "engine/Template.h"
#include "engine/ui/Mask.h"
#include "engine/ui/layout/LayoutGroups.h"

DESCRIBE(ImageCustomFill, BASE(Graphic), FIELD(yOffset), FIELD(sprite), PROPERTY("fillAmount", fillAmount, SetFillAmount));
TEMPLATE_COMPONENT(ImageCustomFill);
DESCRIBE(UIMaskEffect, FIELD(maskRectTransform), FIELD(maskTexture));
TEMPLATE_COMPONENT(UIMaskEffect);
DESCRIBE(DiscreteProgressBar, FIELD(foregroundBars), FIELD(setToColor));
TEMPLATE_COMPONENT(DiscreteProgressBar);
DESCRIBE(DiscreteProgressBarExt, FIELD(segmentsCount), FIELD(segmentWidth), FIELD(barContainer), FIELD(mainValue),
         FIELD(secondaryValue), FIELD(fillWhenFull), FIELD(lastSegmentFill), FIELD(progressInactive), FIELD(progressActive),
         FIELD(progressSecondaryActive), FIELD(progressSecondaryNoGoodActive), FIELD(progressFull), FIELD(colorInactive),
         FIELD(colorActive), FIELD(colorFull), FIELD(colorSecondaryGood), FIELD(colorSecondaryBad));
TEMPLATE_COMPONENT(DiscreteProgressBarExt);

static int SegmentsFor(float ratio, size_t count)      // halves go to the even neighbour
{
    // Five segments at 0.5 make 2.5 and give 2, three make 1.5 and give 2 as well. The ratio is
    // not clamped, so a result may lie outside the row.
    return int(std::lrint(float(count) * ratio));
}

void ImageCustomFill::SetFillAmount(float amount)
{
    if (std::exchange(m_fillAmount, amount) != amount)
        Changed();
}

void ImageCustomFill::SetNativeSize()
{
    if (!sprite)
        return;
    RectTransform& rect = rectTransform();
    // With both anchors on one point the size delta is the size itself and no longer depends on
    // the parent's size.
    rect.SetAnchors(rect.anchorMin(), rect.anchorMin());
    rect.SetSizeDelta({sprite->part.width, sprite->part.height});
}

Rect ImageCustomFill::DrawingRect() const
{
    const RectTransform& rect = rectTransform();
    const Vector2 picture(sprite->part.width, sprite->part.height);
    // The smaller of the two scales keeps the proportions: a picture of 200 x 100 in a square of
    // 100 is drawn as 100 x 50. Needs a sprite, which Draw checks before it calls this.
    const Vector2 size = picture * std::min(rect.size().x / picture.x, rect.size().y / picture.y);
    return {-rect.pivot().x * size.x, -rect.pivot().y * size.y, size.x, size.y};
}

void ImageCustomFill::Draw(Painter& painter)
{
    m_drawnSprite = sprite;
    m_drawnOffset = yOffset;
    // Without a picture the whole rectangle is painted in the plain colour, whatever the fill
    // amount.
    if (!sprite || !sprite->texture)
        return painter.AddQuad(nullptr, rectTransform().rect(), {}, color());
    if (m_fillAmount < 0.001f)
        return;
    const Rect place = DrawingRect(), uv = UvOf(*sprite->texture, sprite->part);
    // Place and texture use the same shares, so the picture is cut off at the edge and not
    // squeezed.
    const auto at = [&](float x, float y)              // shares of the picture
    {
        return UiVertex{{place.x + place.width * x, place.y + place.height * y}, {uv.x + uv.width * x, uv.y + uv.height * y}, color()};
    };
    const float bottom = std::min(m_fillAmount, 1.0f);
    // The lower edge follows the amount, and the upper one moves faster around the middle, where
    // both meet. With a height of 100 and an offset of 50 the lever is 3: an amount of 0.6 puts
    // the upper end at 0.8, one of 0.4 at 0.2. A full picture, or an offset of 0 or less, gets a
    // straight edge.
    const float lever = yOffset > 0 && bottom < 1 ? (place.height + yOffset) / yOffset : 1;
    const float top = 0.5f + (bottom - 0.5f) * lever;

    // A rectangle up to the end of the edge that lags behind, and a wedge from there to the one that leads.
    const float whole = std::min(top, bottom);
    // With 0.6 below and 0.8 above, the rectangle ends at 0.6 and the tip of the wedge lies at 0.8
    // on the upper side. When both are equal the wedge has no area.
    const UiVertex corners[] = {at(0, 0), at(0, 1), at(whole, 1), at(whole, 0), top > bottom ? at(top, 1) : at(bottom, 0)};
    constexpr uint32_t indices[] = {0, 1, 2, 2, 3, 0, 2, 3, 4};
    painter.AddTriangles(sprite->texture.get(), corners, indices);
}

void DiscreteProgressBar::SetValue(int filledSegments)
{
    m_value = filledSegments;
    // Segments beyond the value turn transparent but stay active, so the row keeps its layout.
    for (size_t i = 0; i < foregroundBars.size(); ++i)
        if (foregroundBars[i])
            foregroundBars[i]->SetColor(int(i) < m_value ? setToColor : Color{0, 0, 0, 0});
}

void DiscreteProgressBar::SetValueByRatio(float ratio)
{
    if (!foregroundBars.empty())
        SetValue(SegmentsFor(ratio, foregroundBars.size()));
}

void DiscreteProgressBarExt::Awake()
{
    const SceneObject* row = object().Find("segments");
    if (!row)
        return;
    m_barSegments.clear();
    // A child without an image still takes a place, so that indices match the row; the loops over
    // the segments skip it.
    for (const SceneObject* child : row->children())
        m_barSegments.push_back(child->Get<Image>());
}

void DiscreteProgressBarExt::UpdateSegments()
{
    // Rebuilds the row from segmentsCount with all segments in the inactive colour. UpdateValue
    // has to follow for the values to show again.
    m_segments = segmentsCount;
    if (!barContainer)
        return;
    for (const Ref<Image>& segment : std::exchange(m_barSegments, {}))
        if (segment)
            DestroyNow(segment->object());
    // Goes through a copy, because destroying a child changes the list of children.
    for (SceneObject* child : std::vector(barContainer->children()))
        DestroyNow(*child);
    for (int i = 1; i <= m_segments; ++i)
    {
        SceneObject& segment = NewObject("segment_[" + std::to_string(i) + "]", barContainer.get());
        RectOf(segment);
        LayoutElement& room = segment.Add<LayoutElement>();
        room.min.x = room.preferred.x = segmentWidth;
        m_barSegments.emplace_back(segment.Add<Image>())->SetColor(colorInactive);
    }
}

// The order of the tests decides: a full bar comes first, then the main value, then the secondary
// one. With 10 segments, a main value of 4 and a secondary of 6, segments 0 to 3 are active, 4 and
// 5 take the secondary colour and the rest are inactive.
Color DiscreteProgressBarExt::ColorOf(int segment) const
{
    if (mainValue >= int(m_barSegments.size()) && fillWhenFull && progressFull)
        return colorFull;
    if (segment < mainValue)
        return colorActive;
    if (segment >= secondaryValue)
        return colorInactive;
    // The bad colour needs both the caller's flag and progressSecondaryNoGoodActive; otherwise the
    // good one is used.
    return m_redbar && progressSecondaryNoGoodActive ? colorSecondaryBad : colorSecondaryGood;
}

void DiscreteProgressBarExt::UpdateValue()
{
    if (m_barSegments.empty())
        return;
    m_value = mainValue;
    m_secValue = secondaryValue;
    for (size_t i = 0; i < m_barSegments.size(); ++i)
        if (m_barSegments[i])
            m_barSegments[i]->SetColor(ColorOf(int(i)));
}

void DiscreteProgressBarExt::SetValueByRatio(float ratio)
{
    if (m_barSegments.empty())
        return;
    mainValue = SegmentsFor(ratio, m_barSegments.size());
    UpdateValue();
}

void DiscreteProgressBarExt::SetSecValueByRatio(float ratio, bool nogood)
{
    if (m_barSegments.empty())
        return;
    m_redbar = nogood;
    // Counted from the start of the row and not from the main value, so it shows only where it is
    // the larger.
    secondaryValue = SegmentsFor(ratio, m_barSegments.size());
    UpdateValue();
}

void DiscreteProgressBarExt::SetValueByRatioLastFilled(float ratio, bool nogood)
{
    if (m_barSegments.empty())
        return;
    m_redbar = nogood;
    mainValue = SegmentsFor(ratio, m_barSegments.size());
    // The last filled segment moves from the main value to the secondary one. Five segments at 0.6
    // give 3, so the secondary value becomes 3 and the main one 2, and the third segment stands
    // out in the secondary colour.
    if (mainValue > 0)
        secondaryValue = mainValue--;
    UpdateValue();
}
