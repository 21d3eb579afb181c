/*
 * Lays an image over the screen on a canvas of its own and moves its alpha between 0 and 1.
 * StartFade jumps to the opposite end, then Fade steps towards the goal once a frame and calls
 * back. m_alpha outlives the image, so enabling again restores the cover.
 */
#include "render/spare/ScreenFadeEffect.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/Image.h"

DESCRIBE(ScreenFadeEffect, FIELD(fadeColor), FIELD(defaultFadeDuration));
TEMPLATE_COMPONENT(ScreenFadeEffect);

void ScreenFadeEffect::OnEnable()
{
    SceneObject& canvas = NewObject("screen fade");
    canvas.Add<Canvas>().order = 3000;             // in front of all others
    m_cover = canvas.Add<Image>();
    m_cover->takesTouches = false;
    Show(m_alpha);
}

void ScreenFadeEffect::OnDisable()
{
    if (m_cover)
        Destroy(m_cover->object());
}

void ScreenFadeEffect::Show(float alpha)
{
    m_alpha = alpha;
    if (m_cover)
        m_cover->SetColor({fadeColor.r, fadeColor.g, fadeColor.b, fadeColor.a * alpha});
}

void ScreenFadeEffect::StartFade(float to, float duration, Callback onFinish)
{
    // Otherwise two fades could pull m_alpha in opposite directions.
    StopTasks();
    // A duration near 0 goes straight to the goal, so Fade never divides by it.
    Show(duration < 1e-6f ? to : 1 - to);
    if (m_alpha != to)
        Fade(to, duration, std::move(onFinish));
    else if (onFinish)
        onFinish();
}

Task ScreenFadeEffect::Fade(float to, float duration, Callback onFinish)
{
    constexpr double longestStep = 0.05;           // seconds, or one long frame would skip the fade
    while (m_alpha != to)
    {
        const double before = Time::RealTime();
        co_await NextFrame();
        // MoveTowards lands exactly on the goal, which ends the loop. With a duration of 1, a
        // frame of 0.2 s counts as 0.05 and moves alpha by 0.05.
        Show(MoveTowards(m_alpha, to, float(std::min(Time::RealTime() - before, longestStep)) / duration));
    }
    if (onFinish)
        onFinish();
}
