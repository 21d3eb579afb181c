/*
 * Shows a boss's name and face, found by chain id, chain or boss id; each way ends in LinkBoss.
 */
#include "raceui/preview/RacePreviewPanel.h"
#include "campaign/screens/BossAvatarImage.h"
#include "data/records/StageRecords.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"

DESCRIBE(RacePreviewPanel, STORED_AS("RacePreviewPanel"));
TEMPLATE_COMPONENT(RacePreviewPanel);

void RacePreviewPanel::Link(int raceChainId)
{
    Link(BaseModel::GetById<RaceChainMetaVask>(raceChainId));
}

void RacePreviewPanel::Link(const RaceChainMetaVask* raceChain)
{
    // A missing chain becomes -1, which hides the panel.
    LinkBoss(raceChain ? raceChain->bossId : -1);
}

void RacePreviewPanel::LinkBoss(int bossId)
{
    // Set both ways, so a panel hidden earlier comes back for a valid boss.
    object().SetActive(bossId >= 1);
    if (bossId < 1)
        return;
    UIUtils::SetTextLocTag(*m_bossName, BossAvatarImage::GetBossNameLocId(bossId));
    m_bossImage->sprite = ResourcesUtils::GetCharacterSprite(fmt::format("pers_{}", bossId));
}
