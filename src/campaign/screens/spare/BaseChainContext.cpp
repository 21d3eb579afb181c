/*
 * Hands out race cards for a scrolling list from one pool, which is built around the template card
 * at first use.
 */
#include "campaign/screens/spare/BaseChainContext.h"

TemplatePool<RaceChainTemplate>& BaseChainContext::raceChainTemplates()
{
    return m_raceChainTemplates ? *m_raceChainTemplates : m_raceChainTemplates.emplace(*raceChainTemplate);
}

void BaseChainContext::Preload()
{
    TemplatePool<RaceChainTemplate>& cards = raceChainTemplates();
    OnPreload();
    // Comes after OnPreload, so that cards taken there can be used again for the real list.
    cards.DisableAllAndMarkAsReusable();
}

RaceChainTemplate& BaseChainContext::GetNextTemplate()
{
    RaceChainTemplate& card = raceChainTemplates().Get();
    card.object().SetParent(scrollViewContent.get(), false);
    return card;
}
