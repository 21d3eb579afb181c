// The races beside the story.
#include "campaign/SideModesSaveData.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/model/XRace.h"
#include "core/Service.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"

// X races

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

// Free races

FreeRacePrefs& FreeRaceSaveData::GetOrCreatePrefs(int order)
{
    savedData[order].order = order;
    return savedData[order];
}

void FreeRaceSaveData::SetPurchased(int order, bool isPurchased)
{
    if (std::exchange(GetOrCreatePrefs(order).isPurchased, isPurchased) != isPurchased)
        Save();
}

bool FreeRaceManager::IsHaveCompletedChekpoints()
{
    const FreeRaceSaveData& saved = Service<SaveDataProxy>().Get<FreeRaceSaveData>();
    return std::ranges::any_of(saved.savedData, [](const auto& entry) { return entry.second.lastRewardedCheckpoint >= 1; });
}

// A developer's own race

std::string CustomStageCheatSaveData::levelResourcePath() const
{
    return folderName.value_or("").empty() || fileName.value_or("").empty() ? "" : *folderName + "/" + *fileName;
}
