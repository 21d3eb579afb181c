/*
 * Reveals a reward step by step and can jump to the finished picture. Begin settles whatever ran
 * before, hides the parts and starts Sequence, a coroutine that nobody awaits. Skip and Release
 * both go through FinishAnimations, which stops that coroutine and sets the parts to their final
 * look; Release also lets go of the extra animation of the badge, which Skip keeps.
 */
#include "raceui/results/RewardsAnimation.h"
#include "data/records/StageRecords.h"
#include "engine/Template.h"
#include "engine/ui/controls/Focus.h"
#include "flow/kit/Motion.h"

DESCRIBE(RewardsAnimation, STORED_AS("RewardsAnimation"));
TEMPLATE_COMPONENT(RewardsAnimation);

static void RestAtScale(TweenedObject part, float scale)
{
    KillTweens(part.object);
    part.object.transform().SetLocalScale({scale, scale, 1});
}

void RewardsAnimation::AnimateLevelUp(ItemsViewer& itemsViewer, SoundFxType audioClip)
{
    Begin(m_chevron.get(), itemsViewer, audioClip);
}

void RewardsAnimation::AnimateChapterReward(int chapterId, ItemsViewer& itemsViewer, SoundFxType audioClip)
{
    const RaceChainMetaVask* chapter = BaseModel::GetById<RaceChainMetaVask>(chapterId);
    m_chapterId = chapterId;
    // A chapter without a boss, or one not found, gets no extra animation, and Begin then hides
    // both.
    Begin(chapter && chapter->bossId >= 1 ? m_bossAnimation.get() : nullptr, itemsViewer, audioClip);
}

void RewardsAnimation::AnimateGameStoryReward()
{
    Release();
    m_chevron->object().SetActive(false);
    m_bossAnimation->object().SetActive(false);
}

void RewardsAnimation::Begin(IRewardBadgeExtAnimation* extension, ItemsViewer& itemsViewer, SoundFxType audioClip)
{
    Release();                                         // the window may still show the reward before
    // Set only after Release, which has to bring the cards of the earlier viewer to rest.
    m_itemsViewer = itemsViewer;
    m_badgeExtAnimation = extension;
    m_chevron->object().SetActive(extension == m_chevron.get());
    m_bossAnimation->object().SetActive(extension == m_bossAnimation.get());
    if (extension)
        extension->Prepare(m_chapterId);
    Get<CanvasGroup>()->alpha = m_badgeTexts->alpha = m_rewardList->alpha = 0;
    m_badge->SetAlpha(0);
    RestAtScale(*m_badge, 0);
    RestAtScale(*m_badgeTexts, 2);
    ShowButtons(false);
    Sequence(audioClip);
}

Task RewardsAnimation::Sequence(SoundFxType audioClip)
{
    constexpr float appear = 0.4f, badgeGrows = 0.5f, itemPops = 0.6f;     // seconds
    co_await NextFrame();
    co_await TweenAlpha(*Get<CanvasGroup>(), 1, appear).Unscaled();
    TweenAlpha(*m_badge, 1, badgeGrows).Ease(Ease::OutExpo).Unscaled();
    co_await TweenScale(*m_badge, 1, badgeGrows).Ease(Ease::OutCubic).Unscaled();

    SoundFxManager::PlayUI(audioClip);
    TweenAlpha(*m_badgeTexts, 1, appear).Unscaled();
    TweenScale(*m_badgeTexts, 1, appear).Ease(Ease::OutBack).Unscaled();
    m_badgeHighlight->Burst();
    // Longer than the 0.4 s of the words, so they have landed before the cards start.
    co_await RealSeconds(badgeGrows);

    for (SceneObject* view : ItemViews())
    {
        RestAtScale(*view, 1.5f);
        TweenScale(*view, 1, itemPops).Ease(Ease::InOutBack).Unscaled();
    }
    // Awaits the 0.4 s fade, not the 0.6 s pop: the buttons come while the cards still settle,
    // about 1.8 s after the start.
    co_await TweenAlpha(*m_rewardList, 1, appear).Ease(Ease::InExpo).Unscaled();

    ShowButtons(true);
    if (m_badgeExtAnimation)
        m_badgeExtAnimation->Animate(1, m_chapterId);
}

void RewardsAnimation::Skip()
{
    FinishAnimations();
    if (m_badgeExtAnimation)
        m_badgeExtAnimation->Skip(1);
}

void RewardsAnimation::Release()
{
    FinishAnimations();
    // Emptied before the call, so a second Release finds nothing to let go of.
    if (IRewardBadgeExtAnimation* extension = std::exchange(m_badgeExtAnimation, nullptr))
        extension->Release();
}

void RewardsAnimation::FinishAnimations()
{
    // First of all, or the sequence would go on and start new tweens over the values set below.
    StopTasks();
    for (CanvasGroup* group : {Get<CanvasGroup>(), m_badgeTexts.get(), m_rewardList.get()})
    {
        KillTweens(*group);
        group->alpha = 1;
    }
    KillTweens(*m_badge);
    m_badge->SetAlpha(1);
    RestAtScale(*m_badge, 1);
    RestAtScale(*m_badgeTexts, 1);
    for (SceneObject* view : ItemViews())
        RestAtScale(*view, 1);
    ShowButtons(true);
    for (const Entrance* entrance : object().GetAllInChildren<Entrance>(false))
        CompleteTweens(*entrance);
}

void RewardsAnimation::ShowButtons(bool shown)
{
    // FinishAnimations also runs with the buttons already there; without this return it would take
    // the focus from them.
    if (m_buttons->activeSelf() == shown)
        return;
    m_buttons->SetActive(shown);
    m_skipArea->SetActive(!shown);
    Focus::Set(nullptr);
}

std::vector<SceneObject*> RewardsAnimation::ItemViews() const
{
    std::vector<SceneObject*> views;
    if (m_itemsViewer)
        for (const Ref<IViewableItemCard>& card : m_itemsViewer->items())
            if (SceneObject* view = card->GetMainView())
                views.push_back(view);
    return views;
}
