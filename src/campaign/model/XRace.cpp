/*
 * Builds the order of the X chains once, following linear links from a chain without unlock
 * conditions, and derives the car ids from it.
 */
#include "campaign/model/XRace.h"
#include "campaign/Campaign.h"
#include "data/records/StageRecords.h"
#include "engine/Log.h"
#include "foundation/Lists.h"

void XRace::Awake()
{
    const auto isFirst = [](const RaceChainMetaVask& chain) { return CampaignsIds::IsValidXId(chain.campaignId) && chain.unlock.IsEmtpy(); };
    const auto follows = [this](const RaceChainMetaVask& chain) { return chain.IsLinearLinkedToChapter(m_orderedChainIds.back()); };
    // Each id is added before follows reads back(). An id met twice ends the walk with an error,
    // so circular links cannot loop forever.
    for (auto* chain = BaseModel::Get<RaceChainMetaVask>(isFirst); chain; chain = BaseModel::Get<RaceChainMetaVask>(follows))
        if (CampaignsIds::CarIdFromXId(chain->id()) < 1 || !AddOnce(m_orderedChainIds, chain->id()))
            return LogError("Invalid carId or id for: " + chain->name);
}

std::vector<int> XRace::GetXRaceCarIds() const
{
    return Map(m_orderedChainIds, CampaignsIds::CarIdFromXId);
}
