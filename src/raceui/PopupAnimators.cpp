/*
 * Animates the short messages and the large banners of a race. Messages slide in, blink and leave,
 * with position and alpha worked out afresh each frame from one clock, so a restart only sets that
 * clock to zero. Banners combine tweens with endless tasks that add random movement, and these run
 * until Kill stops them and hides the banner.
 */
#include "raceui/PopupAnimators.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"

DESCRIBE(RivalDroppedOutAnimator, FIELD(fadeDuration));
DESCRIBE(CheckPointReachedAnimator, FIELD(fadeDuration));
DESCRIBE(RaceStartingAnimator, FIELD(fadeDuration));
DESCRIBE(FinishMessageAnimator, FIELD(bgFadeTime), FIELD(jitterStrength));
DESCRIBE(FailedMessageAnimator, FIELD(bgFadeTime));
TEMPLATE_COMPONENT(RivalDroppedOutAnimator);
TEMPLATE_COMPONENT(CheckPointReachedAnimator);
TEMPLATE_COMPONENT(RaceStartingAnimator);
TEMPLATE_COMPONENT(FinishMessageAnimator);
TEMPLATE_COMPONENT(FailedMessageAnimator);

namespace
{
constexpr float slideWay = 400;                        // units

float Between(float least, float most)
{
    static RandomSequence random(1);                   // the race goes on the same, whatever is shown
    return Lerp(least, most, float(random.NextDouble()));
}
}

// Messages

void SlidingMessage::PlaySequence()
{
    m_time = 0;
    object().SetActive(true);
    Show(-slideWay, 0);
}

void SlidingMessage::Show(float x, float alpha)
{
    m_mainTransform->SetAnchoredPosition({x, m_mainTransform->anchoredPosition().y});
    m_alphaFader->alpha = alpha;
}

void SlidingMessage::Update()
{
    constexpr float blinks[] = {0.5f, 0.85f, 1.2f}, dark = 0.1f, blinkingTime = 1.3f;      // seconds after it has come
    m_time += Time::Delta();
    // The clock has two parts: coming in takes fadeDuration, which must be above 0, and the blinks
    // are timed from its end.
    const float come = Clamp01(m_time / fadeDuration), since = m_time - fadeDuration;
    const bool isDark = std::ranges::any_of(blinks, [since](float blink) { return since >= blink && since < blink + dark; });
    // The ease runs from 0 to 1, so x goes from -400 to 0, a little past it on the way. The last
    // dark spell ends at 1.3, just as the blinking does.
    Show(slideWay * (ApplyEase(Ease::OutBack, come) - 1), isDark ? 0 : come);
    if (since >= blinkingTime)
        AfterBlinking(since - blinkingTime);
}

// Counted in fadeDurations: it rests for one, slides out to the right during the second, and fades
// from 1.5 to 2.5. With 0.4 seconds it is gone after 1 second. What is shown here replaces what
// Update has set in the same frame.
void SlidingMessage::AfterBlinking(float time)
{
    const float fades = time / fadeDuration;
    Show(slideWay * ApplyEase(Ease::InBack, Clamp01(fades - 1)), 1 - Clamp01(fades - 1.5f));
    if (fades >= 2.5f)
        Kill();
}

void CheckPointReachedAnimator::PlaySequence(std::string_view message)
{
    m_messageText->SetText(message);
    PlaySequence();
}

void RaceStartingAnimator::PlaySequence(std::function<void()> onComplete)
{
    m_onComplete = std::move(onComplete);
    SlidingMessage::PlaySequence();
}

void RaceStartingAnimator::AfterBlinking(float)
{
    // This is called in every frame after the blinking, so the callback is taken out before it
    // runs and runs once. It may start a new sequence with a callback of its own, which is not
    // wiped afterwards. The message does not slide out here.
    if (const auto onComplete = std::exchange<std::function<void()>>(m_onComplete, nullptr))
        onComplete();
}

// Banners

void RaceBanner::SetDetail(std::string_view text)
{
    m_detail->SetText(text);
    m_detail->object().SetActive(!text.empty());
}

void RaceBanner::Appear(float springTime)
{
    // Ends what is left of an earlier showing. It also hides the banner, so it must come before
    // SetActive.
    Kill();
    object().SetActive(true);
    m_highlight->SetColor({1, 1, 1, 0});
    m_doubleBg->alpha = 0;
    m_mainContents->transform().SetLocalScale({0, 0, 1});
    // Two passes there and back: from 0 to 0.15 and to 0 again, over twice bgFadeTime.
    TweenAlpha(*m_doubleBg, 0.15f, bgFadeTime).Loops(2, LoopKind::Yoyo);
    TweenScale(*m_mainContents, 1, springTime).Delay(0.5f * bgFadeTime).Ease(Ease::OutElastic);
    Highlight();
}

void RaceBanner::Kill()
{
    // Tasks go first, as their loops keep starting new tweens.
    StopTasks();
    KillTweens(*m_doubleBg);
    KillTweens(m_doubleBg->object());
    KillTweens(*m_mainContents);
    KillTweens(*m_highlight);
    object().SetActive(false);
}

Task RaceBanner::Highlight()
{
    while (true)
    {
        co_await Seconds(Between(0.5f, 2));
        co_await TweenAlpha(*m_highlight, 1, 0.7f * bgFadeTime).Loops(2, LoopKind::Yoyo);
    }
}

void FinishMessageAnimator::PlaySequence()
{
    Appear(2 * bgFadeTime);
    Jitter();
}

Task FinishMessageAnimator::Jitter()
{
    // The contents wait 0.5 and spring for 2 times bgFadeTime, so the jitter starts just as they
    // come to rest.
    co_await Seconds(2.5f * bgFadeTime);
    while (true)
    {
        // Each target is measured from the anchor, not from the last place, so the contents never
        // wander off.
        const Vector2 stray = Vector2(Between(-1, 1), Between(-1, 1)) * jitterStrength;
        // The tween works on the rectangle but is tied to the contents, so that Kill finds it with
        // their other tweens.
        co_await TweenAnchoredPosition(RectOf(*m_mainContents), stray, bgFadeTime * Between(0.4f, 1))
            .Ease(Ease::InOutCubic).BelongsTo(*m_mainContents);
    }
}

void FailedMessageAnimator::PlaySequence()
{
    // A repeated call leaves the running banner as it is instead of springing it in again.
    if (isPlaying())
        return;
    Appear(1.7f * bgFadeTime);
    m_jumping = Jump();
}

Task FailedMessageAnimator::Jump()
{
    // By now the background's first flash, twice bgFadeTime long, is over, and the two do not pull
    // at the same alpha.
    co_await Seconds(2 * bgFadeTime);
    while (true)
    {
        co_await Seconds(Between(1, 3));
        const float time = Between(0.1f, 0.3f);
        m_doubleBg->transform().SetLocalScale({1.3f, 1.3f, 1});
        // Not awaited: it grows while the alpha below rises in the same time, and then the
        // background fades at full size.
        TweenScale(*m_doubleBg, 1.7f, time).Ease(Ease::InOutCubic);
        co_await TweenAlpha(*m_doubleBg, 0.25f, time).Ease(Ease::InOutCubic);
        co_await TweenAlpha(*m_doubleBg, 0, bgFadeTime).Ease(Ease::InOutCubic);
    }
}
