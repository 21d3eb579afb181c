#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"

bool StageUtils::DoesChapterHaveStage(int chapterId, StageType type)
{
    return std::ranges::count(ChapterManager::GetChainStageList(chapterId), type, &StageMetaVask::stageType) > 0;
}

bool StageUtils::DoesLastUnlockedChapterHaveStage(int campaignId, StageType type)
{
    return DoesChapterHaveStage(ChapterManager::GetLastUnlockedChapterId(campaignId), type);
}

std::string StageUtils::GetStageTypeInfo(StageType type, StageTypeInfo info)
{
    return info == StageTypeInfo::Caption ? GetStageCaption(type) : GetStageDescription(type);
}

bool StagesAvailability::HasNewStages(int raceChainId)
{
    return std::ranges::any_of(ChapterManager::GetChainStageList(raceChainId), [](const StageMetaVask* stage) { return IsNew(*stage); });
}

bool StageMetaVask::isInitiallyUnlocked() const
{
    const int campaign = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    return (raceChainId == 0 && order == 1) || CampaignsIds::IsRandomCampaign(campaign) || (order == 1 && CampaignsIds::IsValidMonoId(campaign));
}
