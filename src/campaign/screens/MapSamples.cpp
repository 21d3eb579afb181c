/*
 * Brings the story to a wanted point by way of ChapterManager: chapters are first turned into a
 * number of stages, and the free ride's figures are added once a chapter is won.
 */
#include "campaign/screens/MapSamples.h"
#include "campaign/model/CampaignModel.h"
#include "core/GameSpace.h"
#include "guidance/Guidance.h"

void WinSampleStages(int count)
{
    for (const RaceChainMetaVask* chapter : ChapterManager::Story().GetChaptersChain())
    {
        for (const StageMetaVask* stage : ChapterManager::GetChainStageList(chapter->id()))
            if (count-- > 0)
                ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *stage);
        // The count drops for each stage, also past zero, so 0 or more here means that the chapter
        // was won whole: 3 for a chapter of 5 leaves -2, and no claim.
        if (count >= 0)
            ChapterManager::ClaimRewardForChapterAndClose(CampaignsIds::STORY, chapter->id(), GameSpaceType::Main);
    }
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_ChapterComplete));
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
}

void WinSampleChapters(int count, int stagesOfNext)
{
    // One chapter of 6 stages and 3 of the next make 9.
    for (const RaceChainMetaVask* chapter : ChapterManager::Story().GetChaptersChain())
        if (count-- > 0)
            stagesOfNext += int(ChapterManager::GetChainStageList(chapter->id()).size());
    WinSampleStages(stagesOfNext);
}

void RideSampleRoad()
{
    WinSampleChapters(1);
    FreeRideManager::AddRaceTotalStatistics(48.26f, 1, 187.3f);
    for (const bool isWin : {true, true, true, false, true})
        FreeRideManager::AddRaceDuelStatistics(isWin, 1);
}
