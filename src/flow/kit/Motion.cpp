/*
 * Animates widgets that appear, numbers that change and a waiting ring. Entrance starts over each
 * time it is enabled and writes the alpha, shift and scale of its pose. CountingText tweens a
 * share from 0 to 1 and remembers the number on show, so a new value carries on from there.
 * LoadingRing stores nothing and takes its angle from the clock at each draw.
 */
#include "flow/kit/Motion.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/Outline.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "foundation/Numbers.h"

DESCRIBE(Entrance, FIELD(from), FIELD(delay), FIELD(stagger), FIELD(pops));
TEMPLATE_COMPONENT(Entrance);
DESCRIBE(CountingText, FIELD(format));
TEMPLATE_COMPONENT(CountingText);
DESCRIBE(LoadingRing, BASE(Graphic));
TEMPLATE_COMPONENT(LoadingRing);

static int ShownSiblingsBefore(const SceneObject& object)
{
    if (!object.parent())
        return 0;
    const std::vector<SceneObject*>& siblings = object.parent()->children();
    // Counts only what stands before the object, and skips hidden siblings so that they leave no
    // gap in the sequence.
    return int(std::count_if(siblings.begin(), std::ranges::find(siblings, &object), std::mem_fn(&SceneObject::activeSelf)));
}

void Entrance::OnEnable()
{
    constexpr float longestWait = 0.6f;                // seconds: the end of a long list comes all together
    KillTweens(*this);
    // Hides it at once; otherwise it would stand there in full until its wait is over.
    Show(0);
    // With a stagger of 0.05, four shown siblings before it make 0.2 seconds, while nineteen would
    // make 0.95 and are held to 0.6. The delay is added outside that limit.
    const float wait = delay + std::min(stagger * float(ShownSiblingsBefore(object())), longestWait);
    TweenValue(*this, [] { return 0.0f; }, [this](float progress) { Show(progress); }, 1, 0.2f).Delay(wait).Unscaled();
}

void Entrance::Show(float progress)
{
    // The curves are applied here and not on the tween, because the fade and the pop use different
    // ones.
    alpha = ApplyEase(Ease::OutCubic, progress);
    shift = pops ? Vector2() : from * (1 - alpha);
    // Grows from half size, a little past full size and back. At the end the scale is set to
    // exactly 1.
    scale = pops && progress < 1 ? 0.5f + 0.5f * ApplyEase(Ease::OutBack, progress) : 1;
}

void CountingText::Set(int value)
{
    KillTweens(*this);
    // Interrupted at 150 on its way to 200, a count to 80 runs from 150.
    m_from = m_shown;
    m_to = value;
    Show(m_from);
    // By shares, since a float has too few digits for a fortune.
    const auto show = [this](float share) { Show(int(std::llround(std::lerp(double(m_from), double(m_to), double(share))))); };
    TweenValue(*this, [] { return 0.0f; }, show, 1, countingTime).Ease(Ease::OutCubic).Unscaled();
}

void CountingText::SetAtOnce(int value)
{
    // A count still running would overwrite the value at its next step.
    KillTweens(*this);
    Show(value);
}

void CountingText::Show(int value)
{
    m_shown = value;
    if (Text* text = Get<Text>())
        text->SetText(FormatText(format, FormatCash(value)));
}

void LoadingRing::Draw(Painter& painter)
{
    constexpr int steps = 48;                          // of the whole ring
    const Rect place = rectTransform().rect();
    // The line lies half inside and half outside the radius, so its outer edge meets the sides: a
    // width of 90 gives a line of 10, a radius of 40 and an outer edge at 45.
    const float width = place.width / 9, radius = (place.width - width) / 2;
    const float start = float(std::fmod(Time::UnscaledNow(), 1.0));      // turns
    std::array<Vector2, steps> ring;
    for (size_t i = 0; i < ring.size(); ++i)
    {
        const float angle = 2 * Pi * (start + float(i) / steps);
        ring[i] = place.Center() + Vector2(std::sin(angle), std::cos(angle)) * radius;
    }
    DrawLine(painter, ring, width, StyleColor("line"), true);
    // 13 points make 12 pieces of the 48, a quarter of the ring. It moves because the first point
    // turns with start.
    DrawLine(painter, std::span(ring).first(steps / 4 + 1), width, color());
}
