#pragma once
// How the window of a reward comes: ground, badge, words, cards, buttons. It stands on the window's root, beside a CanvasGroup.
#include "audio/Audio.h"
#include "campaign/screens/BadgeAnimations.h"
#include "economy/screens/items/ItemsViewer.h"
#include "economy/screens/items/RewardLight.h"

class RewardsAnimation : public Component
{
public:
    void AnimateLevelUp(ItemsViewer& itemsViewer, SoundFxType audioClip);
    void AnimateChapterReward(int chapterId, ItemsViewer& itemsViewer, SoundFxType audioClip);
    void AnimateGameStoryReward();                     // a gift comes without a fanfare

    void Skip();                                       // all is there at once; what loops goes on
    void Release();

private:
    void Begin(IRewardBadgeExtAnimation* extension, ItemsViewer& itemsViewer, SoundFxType audioClip);
    Task Sequence(SoundFxType audioClip);
    void FinishAnimations();
    void ShowButtons(bool shown);                      // until then there is only the way to skip
    std::vector<SceneObject*> ItemViews() const;

    Ref<CanvasGroup> m_badgeTexts{this, "words"}, m_rewardList{this, "rewards"};
    Ref<Image> m_badge{this, "badge"};
    Ref<RewardLight> m_badgeHighlight{this, "light"};
    Ref<SceneObject> m_buttons{this, "buttons"}, m_skipArea{this, "hurry"};
    Ref<ChevronAnimation> m_chevron{this, "chevrons"};
    Ref<BossAnimation> m_bossAnimation{this, "boss"};

    Ref<ItemsViewer> m_itemsViewer;
    IRewardBadgeExtAnimation* m_badgeExtAnimation = nullptr;           // one of the two above, or none
    int m_chapterId = -1;
};
