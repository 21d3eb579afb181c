#pragma once
// How a speaker, his words and the answer come in. They move only what is drawn, and run on in a pause.
#include "engine/Tween.h"
#include "engine/ui/DrawnPose.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"

class MonologuePartAnimator : public DrawnPose
{
public:
    void Play();
    bool IsPlaying() const { return m_sequence.IsRunning(); }

    void OnDisable() override;

protected:
    virtual void Compose(TweenSequence& sequence) = 0;                 // and puts the part where it starts
    Tween MoveTo(Vector2 to, float seconds);

private:
    Fresh<Tween> m_sequence;
};

class TapToContinueBarAnimator : public MonologuePartAnimator          // rises when there has been time to read
{
public:
    float delay = 1.5f, duration = 0.3f;               // seconds
    Ease ease = Ease::OutBack;

private:
    void Compose(TweenSequence& sequence) override;
};

class MonologueCharacterAnimator : public MonologuePartAnimator        // steps in, a little too far, and settles
{
public:
    float delay = 0.1f, rightSlideDuration = 0.1f, leftSlideDuration = 5;      // seconds
    float offsetDistance = -320, slideDistance = 25;                           // units from its place
    Ease rightSlideEase = Ease::Linear, leftSlideEase = Ease::Linear;

private:
    void Compose(TweenSequence& sequence) override;
};

class MonologueMessageAnimator : public MonologuePartAnimator          // drops from above, and flashes once
{
public:
    float tweenDuration = 0.5f;                        // seconds

private:
    void Compose(TweenSequence& sequence) override;

    Ref<Image> m_highlightImage{this, "highlightImage"};
};
