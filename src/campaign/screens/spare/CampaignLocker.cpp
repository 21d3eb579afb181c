/*
 * Stands between a side campaign's button and its handlers. Awake intercepts the clicks, and
 * OnClick either passes them on or tells why the campaign is closed. The look is set by
 * UpdateState, but OnClick asks for the state anew, so a campaign opened in the meantime reacts
 * before its look has changed.
 */
#include "campaign/screens/spare/CampaignLocker.h"
#include "campaign/Campaign.h"
#include "engine/Template.h"
#include "flow/UIModalWindowContext.h"

DESCRIBE(CampaignLocker, FIELD(campaignId), FIELD(lockedTint), FIELD(lockedTitleFormatTag), FIELD(lockedMessageFormatTag));
TEMPLATE_COMPONENT(CampaignLocker);

void CampaignLocker::Awake()
{
    // Must be read before UpdateState tints the picture, or the tint would be kept as the normal
    // colour.
    m_normalColor = m_lockingImage->color();
    m_button = object().GetInChildren<Button>(true);
    if (m_button)
        m_button->Intercept([this] { OnClick(); });
}

bool CampaignLocker::IsCampaignEnabled() const
{
    return CampaignsManager::IsEnabled(campaignId);
}

void CampaignLocker::UpdateState()
{
    const bool isOpen = IsCampaignEnabled();
    m_lockPanel->SetActive(!isOpen);
    m_lockingImage->SetColor(isOpen ? m_normalColor : lockedTint);
    m_lockedText->SetText(CampaignsManager::GetCampaignLockDescription(campaignId));
}

void CampaignLocker::OnClick()
{
    if (IsCampaignEnabled())
    {
        Button& button = *m_button;
        // Given back first, so that CallHandlers runs the button's own handlers and not OnClick
        // again.
        button.GiveBack();
        button.CallHandlers();
    }
    else if (CampaignsManager::GetCampaignLockStageId(campaignId) > 0)
    {
        // Reached only if a stage with an id above 0 holds the lock; otherwise the click has no
        // effect.
        if (UIModalWindowContext* dialog = UIModalWindowContext::Show(lockedTitleFormatTag, lockedMessageFormatTag, "#ui_ok"))
            dialog->HideCrossCloseButton();
    }
}
