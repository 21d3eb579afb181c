/*
 * Runs the badge shows as coroutines that start tweens on unscaled time. A tween that is not
 * awaited goes on without its coroutine, so stopping a show means stopping the task and killing
 * the tweens as well. The boss show plays once and ends in the state that Release sets directly,
 * the chevrons repeat until Release, and the race type badge slides in, widens and leaves.
 */
#include "campaign/screens/BadgeAnimations.h"
#include "campaign/StageUtils.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "race/Race.h"

DESCRIBE(BossAnimation, BASE(Component));
TEMPLATE_COMPONENT(BossAnimation);
DESCRIBE(ChevronAnimation, BASE(Component));
TEMPLATE_COMPONENT(ChevronAnimation);
DESCRIBE(RaceTypeBadgeAnimator, BASE(Component));
TEMPLATE_COMPONENT(RaceTypeBadgeAnimator);

// The boss

void BossAnimation::Prepare(int chapterId)
{
    // Must come first, or tweens still running would overwrite the start values set below.
    Stop();
    const RaceChainMetaVask* chapter = BaseModel::GetById<RaceChainMetaVask>(chapterId);
    m_bossIcon->SetAvatar(chapter ? chapter->bossId : -1);
    m_bossIcon->image()->SetColor({1, 1, 1, 0});
    m_bossIcon->transform().SetLocalScale({0.5f, 0.5f, 0.5f});
    m_cross->SetAlpha(0);
}

void BossAnimation::Animate(float timeScale, int chapterId)
{
    Prepare(chapterId);
    m_sequence = Appear(timeScale);
}

Task BossAnimation::Appear(float timeScale)
{
    const float seconds = 0.6f * timeScale;
    // Not awaited, so the fade runs alongside the scaling, whose equal length times both. With a
    // timeScale of 2 each half takes 1.2 seconds.
    TweenAlpha(*m_bossIcon->image(), 1, seconds).Unscaled();
    co_await TweenScale(*m_bossIcon, 1, seconds).Unscaled();
    co_await NextFrame();
    // The task ends while these two still run, which is why Stop kills tweens too.
    TweenAlpha(*m_cross, 1, seconds).Unscaled();
    TweenColor(*m_bossIcon->image(), CrossedBossColor, seconds).Unscaled();
}

void BossAnimation::Stop()
{
    m_sequence.Stop();
    KillTweens(*m_cross);
    KillTweens(*m_bossIcon->image());
    KillTweens(m_bossIcon->object());
}

void BossAnimation::Release()
{
    Stop();
    m_cross->SetAlpha(1);
    m_bossIcon->image()->SetColor(CrossedBossColor);
    m_bossIcon->transform().SetLocalScale({1, 1, 1});
}

// The chevrons

void ChevronAnimation::Prepare(int)
{
    // Puts an interrupted badge back before its position is read; otherwise a half-risen place
    // would become the new origin.
    Release();
    m_origin = RectOf(*this).anchoredPosition();
    object().SetActive(true);
    for (Image* part : Parts())
        part->SetAlpha(0);
}

void ChevronAnimation::Animate(float timeScale, int)
{
    Prepare(0);
    m_loop = Loop(timeScale);
}

Task ChevronAnimation::Loop(float timeScale)
{
    constexpr float rise = 25, partFade = 0.05f;       // units, seconds
    const std::vector<Image*> parts = Parts();
    for (;;)
    {
        // Runs from the last child to the first. Testing before the decrement lets the unsigned
        // index end at 0 without wrapping.
        for (size_t i = parts.size(); i-- > 0;)
            co_await TweenAlpha(*parts[i], 1, partFade * timeScale).Unscaled();
        co_await RealSeconds(timeScale);
        TweenAnchoredY(RectOf(*this), m_origin->y + rise, 0.6f * timeScale).Ease(Ease::InBack).Unscaled();
        co_await RealSeconds(0.3f * timeScale);
        for (size_t i = parts.size(); i-- > 0;)
            co_await TweenAlpha(*parts[i], 0, partFade * timeScale).Unscaled();
        // The rise takes 0.6 and was not awaited. The 0.3 before the fade and this 0.5 outlast it,
        // so it no longer moves the badge when the position is reset.
        co_await RealSeconds(0.5f * timeScale);
        RectOf(*this).SetAnchoredPosition(*m_origin);
    }
}

void ChevronAnimation::Release()
{
    m_loop.Stop();
    KillTweens(object());
    for (Image* part : Parts())
        KillTweens(*part);
    if (m_origin)
        RectOf(*this).SetAnchoredPosition(*m_origin);
}

// The kind of race

void RaceTypeBadgeAnimator::Animate()
{
    m_sequence.Stop();
    KillTweens(object());
    m_caption->SetText(StageUtils::GetStageCaption(RaceContextData::lastStageType()));
    // Invisible while Slide waits for the layout to settle its width.
    Get<CanvasGroup>()->alpha = 0;
    m_sequence = Slide();
}

Task RaceTypeBadgeAnimator::Slide()
{
    RectTransform& badge = RectOf(*this);
    co_await RealSeconds(0.5f);                        // by now it is as wide as its texts
    // A badge 200 wide starts at x = 100, slides to 0 and finally leaves to -200.
    badge.SetAnchoredPosition({badge.size().x / 2, badge.anchoredPosition().y});
    TweenAlpha(*Get<CanvasGroup>(), 1, 0.6f).Ease(Ease::InExpo).Unscaled();
    co_await TweenAnchoredX(badge, 0, 0.6f).Unscaled();
    co_await TweenWidth(RectOf(*m_badgeBg), RectOf(*m_badgeFront).size().x + 3, 1.5f).Unscaled();
    TweenAnchoredX(badge, -badge.size().x, 0.4f).Ease(Ease::InBack).Unscaled();
}
