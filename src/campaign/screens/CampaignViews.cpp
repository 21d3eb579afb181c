/*
 * Fills a scrolling list with cards through a provider and reuses the card objects between fills.
 * UpdateState clears the view and calls the provider's Fill, which comes back through AddCard to
 * NextCard for each card. The number of items in use decides which child is handed out next.
 */
#include "campaign/screens/CampaignViews.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/Lists.h"

DESCRIBE(UICampaignCardTemplateBase, BASE(Component));
TEMPLATE_COMPONENT(UICampaignCardTemplateBase);
HANDLERS(UICampaignCardTemplateBase, HANDLER(OnClickButton));
DESCRIBE(UICampaignChaptersView, BASE(Component));
TEMPLATE_COMPONENT(UICampaignChaptersView);
DESCRIBE(UICampaignChapterStagesView, BASE(Component));
TEMPLATE_COMPONENT(UICampaignChapterStagesView);

void UICampaignCardTemplateBase::UpdateState()
{
    for (TextBadge* badge : {nameBadge.get(), descriptionBadge.get()})
        if (badge)
            badge->SetActive(false);
}

void UICampaignViewBase::Link(ICampaignViewProvider* provider)
{
    m_provider = provider;
    UpdateState();
}

void UICampaignViewBase::UpdateState()
{
    Clear();
    if (m_provider)
        m_provider->Fill();
}

void UICampaignViewBase::Clear()
{
    m_items.clear();
    // Cards are hidden, not destroyed, so that NextCard can hand them out again. The template is
    // hidden as well.
    for (SceneObject* card : m_cardsContent->children())
        card->SetActive(false);
}

UICampaignCardTemplateBase& UICampaignViewBase::NextCard()
{
    // Child 0 is the template. With two cards in use, child 3 is taken, or a new copy is made if
    // there is none.
    SceneObject* card = SafeAt(m_cardsContent->children(), int(m_items.size()) + 1);       // behind the template
    if (!card)
        card = &Instantiate(m_cardTemplate->object(), m_cardsContent.get());
    card->SetActive(true);
    return *m_items.emplace_back(*card->Get<UICampaignCardTemplateBase>());
}

void UICampaignViewBase::ScrollTo(int index, float duration, float childScale)
{
    if (IsValidIndex(m_items, index))
        ScrollTo(*m_items[size_t(index)], duration, childScale);
}

void UICampaignViewBase::ScrollTo(const UICampaignCardTemplateBase& card, float duration, float childScale)
{
    // Without a ScrollView below this object the call does nothing.
    if (ScrollView* scroll = object().GetInChildren<ScrollView>())
        UIScrollExtensions::ScrollTo(*scroll, &card.object(), duration, childScale);
}

void UICampaignChapterStagesView::SetChapterReward(const RestReward* reward, bool useVipBonus)
{
    if (reward)
        SetChapterReward(DropReward::Create(reward, useVipBonus));
}
