/*
 * Composes the entrances of a monologue's parts as tweens. Play is the one way in: the subclass's
 * Compose sets the starting shift and alpha and queues the moves home, and the finished sequence
 * is kept in m_sequence, which IsPlaying reads.
 */
#include "guidance/screens/MonologueAnimators.h"
#include "engine/Template.h"

DESCRIBE(TapToContinueBarAnimator, FIELD(delay), FIELD(duration));
TEMPLATE_COMPONENT(TapToContinueBarAnimator);
DESCRIBE(MonologueCharacterAnimator, FIELD(delay), FIELD(rightSlideDuration), FIELD(leftSlideDuration), FIELD(offsetDistance),
         FIELD(slideDistance));
TEMPLATE_COMPONENT(MonologueCharacterAnimator);
DESCRIBE(MonologueMessageAnimator, FIELD(tweenDuration));
TEMPLATE_COMPONENT(MonologueMessageAnimator);

void MonologuePartAnimator::Play()
{
    // Killed before Compose writes the starting pose, or the old tweens would go on moving it.
    m_sequence.Kill();
    TweenSequence sequence;
    Compose(sequence);
    m_sequence = sequence.Unscaled().BelongsTo(*this);
}

void MonologuePartAnimator::OnDisable()
{
    // A part disabled halfway goes back to its place, opaque, instead of keeping its offset.
    m_sequence.Kill();
    shift = {};
    alpha = 1;
}

Tween MonologuePartAnimator::MoveTo(Vector2 to, float seconds)
{
    return TweenValue(*this, [this] { return shift; }, [this](Vector2 value) { shift = value; }, to, seconds);
}

void TapToContinueBarAnimator::Compose(TweenSequence& sequence)
{
    shift = {0, -RectOf(*this).size().y};
    alpha = 0;
    sequence.Wait(delay).Append(MoveTo({}, duration).Ease(ease));
    sequence.Join(TweenValue(*this, [this] { return alpha; }, [this](float value) { alpha = value; }, 1, duration));
}

void MonologueCharacterAnimator::Compose(TweenSequence& sequence)
{
    // With the defaults the character goes from -320 to 25, then back to 0.
    shift = {offsetDistance, 0};
    sequence.Wait(delay).Append(MoveTo({slideDistance, 0}, rightSlideDuration).Ease(rightSlideEase));
    sequence.Append(MoveTo({}, leftSlideDuration).Ease(leftSlideEase));
}

void MonologueMessageAnimator::Compose(TweenSequence& sequence)
{
    constexpr float screensAbove = 3;
    // On a canvas 1000 units high the box starts at 3000.
    shift = {0, screensAbove * RectOf(*object().GetInParents<Canvas>()).size().y};
    m_highlightImage->SetAlpha(0);
    sequence.Append(MoveTo({}, tweenDuration).Ease(Ease::OutBack));
    sequence.Join(TweenAlpha(*m_highlightImage, 1, tweenDuration / 2).Delay(tweenDuration / 2).Loops(2, LoopKind::Yoyo));
}
