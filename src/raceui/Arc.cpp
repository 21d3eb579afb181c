/*
 * Draws a part of a ring as a line through points on a circle. The fill amount sets how far it
 * sweeps, and nothing is drawn for a sweep of zero or less.
 */
#include "raceui/Arc.h"
#include "engine/Template.h"
#include "engine/ui/Outline.h"

DESCRIBE(Arc, BASE(Image), FIELD(width));
TEMPLATE_COMPONENT(Arc);

void Arc::Draw(Painter& painter)
{
    constexpr float step = 6;                          // degrees; finer than an eye sees at this size
    const float sweep = fillSpan * fillAmount();
    if (sweep <= 0)
        return;
    const Rect place = rectTransform().rect();
    // Half the width is taken off so that the outer edge of the stroke touches the rectangle: a
    // side of 100 and width 8 give radius 46.
    const float radius = std::min(place.width, place.height) / 2 - width / 2;
    // A sweep of 90 degrees makes 15 pieces and 16 points, a full ring 60 and 61. The array must
    // be enlarged if the step gets finer.
    const int pieces = int(std::ceil(sweep / step));
    std::array<Vector2, 62> points;                    // a whole ring, and some rounding
    for (int i = 0; i <= pieces; ++i)
    {
        const float angle = glm::radians(fillStart + sweep * float(i) / float(pieces));
        points[size_t(i)] = place.Center() + Vector2(std::sin(angle), std::cos(angle)) * radius;
    }
    DrawLine(painter, std::span(points).first(size_t(pieces) + 1), width, color());
}
