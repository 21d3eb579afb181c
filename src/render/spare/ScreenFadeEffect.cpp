#include "render/ScreenFadeEffect.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"

DESCRIBE(ScreenFadeEffect, FIELD(fadeColor), FIELD(defaultFadeDuration));
TEMPLATE_COMPONENT(ScreenFadeEffect);

static std::vector<ScreenFadeEffect*>& liveFades = *new std::vector<ScreenFadeEffect*>;

void ScreenFadeEffect::OnEnable()
{
    liveFades.push_back(this);
}

void ScreenFadeEffect::OnDisable()
{
    std::erase(liveFades, this);
}

void ScreenFadeEffect::StartFade(float to, float duration, Callback onFinish)
{
    StopTasks();
    m_alpha = duration < 1e-6f ? to : 1 - to;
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
        m_alpha = MoveTowards(m_alpha, to, float(std::min(Time::RealTime() - before, longestStep)) / duration);
    }
    if (onFinish)
        onFinish();
}

bool ScreenFadeEffect::IsAnySeen()
{
    return std::ranges::any_of(liveFades, [](const ScreenFadeEffect* fade) { return fade->m_alpha > 0; });
}

void ScreenFadeEffect::DrawAll()
{
    for (const ScreenFadeEffect* fade : liveFades)
    {
        if (fade->m_alpha <= 0)
            continue;
        Color color = fade->fadeColor;
        color.a *= fade->m_alpha;
        const Vector2 size = WindowSize();
        const UiVertex corners[] = {{{0, 0}, {}, color}, {{0, size.y * 2}, {}, color}, {{size.x * 2, 0}, {}, color}};
        const uint32_t indices[] = {0, 1, 2};
        const UiBatch batch{.clip = {0, 0, size.x, size.y}, .indexCount = 3};
        DrawUi(corners, indices, {&batch, 1});
    }
}
