/*
 * Draws turning beams of light and a burst of falling paper as plain coloured triangles. Nothing
 * is moved from frame to frame: each Draw works out all positions afresh from the unscaled clock,
 * so the frame rate does not alter the paths. The confetti keeps only the moment at which it was
 * enabled.
 */
#include "garage/screens/Celebration.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/LayoutFile.h"

DESCRIBE(LightRays, BASE(Graphic), FIELD(rays));
TEMPLATE_COMPONENT(LightRays);
DESCRIBE(Confetti, BASE(Graphic));
TEMPLATE_COMPONENT(Confetti);

static Vector2 TowardsAngle(float radians)
{
    return {std::cos(radians), std::sin(radians)};
}

void LightRays::Draw(Painter& painter)
{
    constexpr float turnSpeed = 0.12f;                 // radians a second
    constexpr int glowSides = 40;
    const Rect place = rectTransform().rect();
    const Vector2 reach(place.width / 2, place.height / 2);
    // The centre carries the colour and both rim corners the same colour with alpha 0, so the
    // blend across the triangle makes the fade. Multiplying by reach stretches the circle into an
    // ellipse that fits the rectangle.
    const auto wedge = [&](float from, float to, float length, float strength)
    {
        const Color lit(color().r, color().g, color().b, color().a * strength), dark(color().r, color().g, color().b, 0);
        const UiVertex corners[] = {{place.Center(), {}, lit},
                                    {place.Center() + TowardsAngle(from) * reach * length, {}, dark},
                                    {place.Center() + TowardsAngle(to) * reach * length, {}, dark}};
        painter.AddTriangles(nullptr, corners, std::array<uint32_t, 3>{0, 1, 2});
    };
    for (int i = 0; i < glowSides; ++i)
        wedge(2 * Pi * float(i) / glowSides, 2 * Pi * float(i + 1) / glowSides, rays > 0 ? 0.6f : 1, rays > 0 ? 0.6f : 1);

    // Each beam is three wedges, the narrower ones over the wider, which softens its edges.
    const float turned = float(std::fmod(Time::UnscaledNow() * turnSpeed, 2 * Pi));
    for (int i = 0; i < rays; ++i)
        for (const float width : {0.6f, 0.5f, 0.4f})
        {
            // With 14 rays the beams stand about 25.7 degrees apart, and the widest wedge covers
            // 0.6 of that, about 15.4 degrees. Without rays the loop does not run, so nothing is
            // divided by 0.
            const float middle = turned + 2 * Pi * float(i) / float(rays), half = Pi / float(rays) * width;
            wedge(middle - half, middle + half, i % 2 ? 0.8f : 1, 0.14f);
        }
}

void Confetti::OnEnable()
{
    m_start = Time::UnscaledNow();
}

void Confetti::Draw(Painter& painter)
{
    constexpr int pieces = 140;
    constexpr float drag = 2.4f, sinking = 330;        // of the speed a second; units a second once the shot is spent
    const Color colors[] = {StyleColor("accent"), StyleColor("gold"), StyleColor("text"),
                            StyleColor("freeRaces"), StyleColor("loss")};
    const Rect place = rectTransform().rect();
    RandomSequence random(7);                          // the same pieces in every frame
    const auto between = [&](float from, float to) { return Lerp(from, to, float(random.NextDouble())); };
    for (int i = 0; i < pieces; ++i)
    {
        // All five random numbers of a piece are drawn before the loop can skip it. Otherwise a
        // skipped piece would shift the sequence, and those after it would jump to other paths.
        const float side = i % 2 ? 1 : -1, age = float(Time::UnscaledNow() - m_start) - between(0, 0.25f);
        const float across = between(0.05f, 0.6f), up = between(0.5f, 1.3f), spin = between(-7, 7), flutter = between(5, 11);
        // Rises from 0 towards 1 and slows down on the way: after one second it is about 0.91.
        const float flown = 1 - std::exp(-drag * age);
        // Pieces start at the left and right corners in turn and fly inwards. With across at 0.6
        // one ends a tenth of the width beyond the middle, apart from its sway.
        const Vector2 middle(place.Center().x + side * place.width * (0.5f - across * flown) + 16 * std::sin(flutter * age / 2),
                             place.y + place.height * up * flown - sinking * age);
        if (age < 0 || middle.y < place.y)
            continue;
        const Vector2 along = TowardsAngle(spin * age) * 12.0f;
        // The cosine narrows the piece to a line and opens it again on the other side, which looks
        // like paper tumbling.
        const Vector2 aside = Vector2(-along.y, along.x) * (0.55f * std::cos(flutter * age));
        const Color paper = colors[size_t(i) % std::size(colors)];
        const UiVertex corners[] = {{middle - along - aside, {}, paper}, {middle + along - aside, {}, paper},
                                    {middle + along + aside, {}, paper}, {middle - along + aside, {}, paper}};
        painter.AddTriangles(nullptr, corners, std::array<uint32_t, 6>{0, 1, 2, 0, 2, 3});
    }
}
