/*
 * Adds up how far a campaign has come and records what is unlocked. GetChapterProgress gives the
 * completed and total stages of one chapter; the campaign's sum, the text and the percentage are
 * made from that pair. The ChapterManager methods look campaigns up by id and take an unknown one
 * as nothing to do.
 */
#include "campaign/ProgressSaveData.h"
#include "campaign/model/CampaignModel.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "persistence/Persistence.h"
#include <fmt/format.h>

void UnlockedStagesSaveData::SetTimedEventUnlockData(StageUnlockData stage)
{
    timedEventUnlockData = stage;
    Save();
}

int CampaignModel::NeighbourOf(int chapterId, int step) const
{
    // An unknown chapter must stop here: its negative index plus a step of 1 could land on a real
    // chapter.
    const int index = IndexOf(chapterId);
    const RaceChainMetaVask* neighbour = index < 0 ? nullptr : ChapterAt(index + step);
    return neighbour ? neighbour->id() : -1;
}

CampaignModel::Progress CampaignModel::CalcCampaignProgress() const
{
    Progress sum;
    for (const RaceChainMetaVask* chapter : m_chapterList)
    {
        const auto [completed, total] = GetChapterProgress(chapter->id());
        sum.completed += completed;
        sum.total += total;
    }
    return sum;
}

std::string CampaignModel::GetStagesProgressString(int chapterId) const
{
    const auto [completed, total] = GetChapterProgress(chapterId);
    return fmt::format("{}/{}", completed, total);
}

int CampaignModel::GetRoundedRaceChainCompletionPercentage(int chapterId) const
{
    const auto [completed, total] = GetChapterProgress(chapterId);
    // Halves go to the even number in the default rounding mode: 1 of 8 gives 12, 3 of 8 gives 38.
    // 199 of 200 gives 100, so 100 doesn't prove that the chapter is finished.
    return total == 0 ? 0 : int(std::nearbyint(float(completed) * 100 / float(total)));
}

void ChapterManager::UnlockAllStages(int campaignId, int chapterId)
{
    const CampaignModel* campaign = GetCampaign(campaignId);
    if (const StageMetaVask* last = campaign ? campaign->GetLastStage(chapterId) : nullptr)
        Record<UnlockedStagesSaveData>().AddUnlockedStage(campaignId, StageUnlockData::Create(*last));
}

bool ChapterManager::IsBossStage(int campaignId, const StageMetaVask& stage)
{
    return CampaignsIds::IsStoryCampaign(campaignId) && stage.bossId != -1;
}

int ChapterManager::GetNewMonoStagesCount()
{
    int count = 0;
    // The id is tested first, as a car id can be taken only from a valid mono id.
    for (const auto& [id, campaign] : Service<ChapterManager>().m_campaigns)
        if (CampaignsIds::IsValidMonoId(id) && CarServiceManager::IsCarOwned(CampaignsIds::CarIdFromMonoId(id)))
            count += campaign->GetNewStagesCount();
    return count;
}
