#pragma once
// Covers the whole screen, interface and all, with a colour that comes and goes in real time.
#include "engine/Object.h"
#include <functional>

class Image;

class ScreenFadeEffect : public Component
{
public:
    using Callback = std::function<void()>;

    Color fadeColor{0, 0, 0, 1};
    float defaultFadeDuration = 1;                 // seconds

    // Out: the cover goes. In: it comes. A fade that is still running ends without a word.
    void StartFadeOut(Callback onFinish = {}) { StartFadeOut(defaultFadeDuration, std::move(onFinish)); }
    void StartFadeIn(Callback onFinish = {}) { StartFadeIn(defaultFadeDuration, std::move(onFinish)); }
    void StartFadeOut(float duration, Callback onFinish) { StartFade(0, duration, std::move(onFinish)); }
    void StartFadeIn(float duration, Callback onFinish) { StartFade(1, duration, std::move(onFinish)); }
    float alpha() const { return m_alpha; }

    void OnEnable() override;
    void OnDisable() override;

private:
    void StartFade(float to, float duration, Callback onFinish);
    Task Fade(float to, float duration, Callback onFinish);
    void Show(float alpha);

    float m_alpha = 0;
    Ref<Image> m_cover;
};
