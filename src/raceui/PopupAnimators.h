#pragma once
// How what is called out in a race moves. Each plays from its beginning, also when it is still there.
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include <functional>

// Slides in, blinks three times, and slides out again. A pause holds it where it is.
class SlidingMessage : public Component
{
public:
    float fadeDuration = 0.25f;                        // seconds

    void PlaySequence();
    void Kill() { object().SetActive(false); }

    void Update() override;

protected:
    virtual void AfterBlinking(float time);            // seconds since then; called each frame

private:
    void Show(float x, float alpha);

    Ref<RectTransform> m_mainTransform{this, "mainTransform"};
    Ref<CanvasGroup> m_alphaFader{this, "alphaFader"};
    float m_time = 0;
};

class RivalDroppedOutAnimator : public SlidingMessage
{
};

class CheckPointReachedAnimator : public SlidingMessage
{
public:
    using SlidingMessage::PlaySequence;
    void PlaySequence(std::string_view message);

private:
    Ref<Text> m_messageText{this, "messageText"};
};

// This one stays until it is killed.
class RaceStartingAnimator : public SlidingMessage
{
public:
    void PlaySequence(std::function<void()> onComplete = {});
    float duration() const { return fadeDuration + 2.3f; }

protected:
    void AfterBlinking(float) override;

private:
    Fresh<std::function<void()>> m_onComplete;
};

// Springs up and stays, restless, until the race is left.
class RaceBanner : public Component
{
public:
    float bgFadeTime = 0.3f;                           // seconds

    void SetDetail(std::string_view text);             // a line below it; empty: none
    void Kill();

protected:
    void Appear(float springTime);

    Ref<CanvasGroup> m_doubleBg{this, "doubleBg"};
    Ref<SceneObject> m_mainContents{this, "mainContents"};

private:
    Task Highlight();

    Ref<Image> m_highlight{this, "highlight"};
    Ref<Text> m_detail{this, "detail?"};
};

class FinishMessageAnimator : public RaceBanner
{
public:
    float jitterStrength = 5;                          // units

    void PlaySequence();

private:
    Task Jitter();
};

class FailedMessageAnimator : public RaceBanner
{
public:
    void PlaySequence();                               // unless it plays
    bool isPlaying() const { return m_jumping.IsRunning(); }

private:
    Task Jump();

    Fresh<Task> m_jumping;
};
