#pragma once
// A scrolling list of cards that some screen fills. The view keeps the cards and scrolls; what they show is the screen's business.
//
//     void Fill() override
//     {
//         for (const Day& day : m_days)
//             m_view->AddCard<DayCard>([&](DayCard& card) { card.Link(day); });
//     }
#include "economy/screens/items/DropRewardPanel.h"
#include "engine/ui/controls/ScrollView.h"
#include "flow/widgets/Badges.h"

class ICampaignViewProvider
{
public:
    virtual ~ICampaignViewProvider() = default;
    virtual void Fill() = 0;                           // with AddCard, each time that the view is built anew
};

class UICampaignCardTemplateBase : public Component    // its layout may do without any of these widgets
{
public:
    virtual void UpdateState();                        // hides both texts
    virtual void OnClickButton() {}

protected:
    Ref<TextBadge> nameBadge{this, "nameBadge?"}, descriptionBadge{this, "descriptionBadge?"};
    Ref<SceneObject> stateActive{this, "stateActive?"}, stateLocked{this, "stateLocked?"}, stateCompleted{this, "stateCompleted?"};
};

class UICampaignChapterCardTemplateBase : public UICampaignCardTemplateBase {};
class UICampaignChapterStageCardTemplateBase : public UICampaignCardTemplateBase {};

class UICampaignViewBase : public Component            // beside or above a ScrollView, if it is to scroll
{
public:
    virtual void Link(ICampaignViewProvider* provider);        // it must outlive the view
    virtual void UpdateState();
    virtual void Clear();

    template<class Card>                               // the class of the layout's "cardTemplate"
    Card& AddCard(const std::function<void(Card&)>& linkAction = {})
    {
        Card& card = dynamic_cast<Card&>(NextCard());
        if (linkAction)
            linkAction(card);
        return card;
    }

    const std::vector<Ref<UICampaignCardTemplateBase>>& GetCards() const { return m_items; }
    void ScrollTo(int index, float duration, float childScale = 1);
    void ScrollTo(const UICampaignCardTemplateBase& card, float duration, float childScale = 1);

private:
    UICampaignCardTemplateBase& NextCard();

    Ref<UICampaignCardTemplateBase> m_cardTemplate{this, "cardTemplate"};
    Ref<SceneObject> m_cardsContent{this, "content"};  // the template, and its copies
    std::vector<Ref<UICampaignCardTemplateBase>> m_items;
    ICampaignViewProvider* m_provider = nullptr;
};

class UICampaignChaptersView : public UICampaignViewBase {};

class UICampaignChapterStagesView : public UICampaignViewBase
{
public:
    void SetChapterReward(const RestReward* reward, bool useVipBonus);         // null changes nothing
    void SetChapterReward(const DropReward& reward) { m_chapterRewardPanel->Link(reward); }
    void SetRewardActive(bool active) { m_chapterRewardPanel->object().SetActive(active); }

private:
    Ref<DropRewardPanel> m_chapterRewardPanel{this, "chapterRewardPanel"};
};
