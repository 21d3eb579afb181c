#include "campaign/model/XRace.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "services/Statistics.h"

void XRace::Awake()
{
    const auto isFirst = [](const RaceChainMetaVask& chain) { return CampaignsIds::IsValidXId(chain.campaignId) && chain.unlock.IsEmtpy(); };
    const auto follows = [this](const RaceChainMetaVask& chain) { return chain.IsLinearLinkedToChapter(m_orderedChainIds.back()); };
    for (auto* chain = BaseModel::Get<RaceChainMetaVask>(isFirst); chain; chain = BaseModel::Get<RaceChainMetaVask>(follows))
        if (CampaignsIds::CarIdFromXId(chain->id()) < 1 || !AddOnce(m_orderedChainIds, chain->id()))
            return LogError("Invalid carId or id for: " + chain->name);
}

std::vector<int> XRace::GetXRaceCarIds() const
{
    return Map(m_orderedChainIds, CampaignsIds::CarIdFromXId);
}

std::vector<const PlayerCarMetaVask*> XRace::GetXRaceCars() const
{
    return Map(GetXRaceCarIds(), BaseModel::GetById<PlayerCarMetaVask>);
}

int XRace::GetLastUnlockedXChainId() const
{
    int last = -1;
    for (const int chainId : m_orderedChainIds)
        if (ChapterManager::GetCampaign(chainId)->IsChapterUnlocked(chainId))
            last = chainId;
    return last;
}

bool XRace::IsNewXStagesAvailable() const
{
    const int chainId = GetLastUnlockedXChainId();
    return chainId != -1 && StagesAvailability::HasNewStages(chainId);
}

const StageMetaVask* XRace::GetNextStage(const StageMetaVask& stage)
{
    const ChapterManager::Stages& stages = ChapterManager::GetChainStageList(stage.raceChainId);
    const auto found = std::ranges::find(stages, stage.id(), &StageMetaVask::id);
    return SafeAt(stages, int(found - stages.begin()) + 1);
}

bool XRace::IsCompleted(const StageMetaVask& stage)
{
    return Statistics::GetNumberOfStageSuccessfulTries(stage.id()) > 0;
}
