/*
 * Keeps the player's progress as marks that move forward: the furthest open stage, and for each
 * campaign the last chapter shown. A stage or chapter is open when it does not lie beyond its
 * mark, so single stages need no entries. Chapter rewards are kept as lists of ids instead, with
 * the random races treated as one. Older profiles held lists and maps, which OnLoad and
 * MigrateOldData fold into the newer fields and then empty.
 */
#include "campaign/ProgressSaveData.h"
#include "campaign/Campaign.h"
#include "foundation/Lists.h"

// The fields of older profiles stay listed beside the new ones, since OnLoad reads them to carry
// the progress over.
DESCRIBE(UnlockedStagesSaveData, STORED_AS("SaveData.UnlockedStagesSaveData"), BASE(SaveDataBase), FIELD(storyStages),
         FIELD(spinoffStages), FIELD(storyUnlockData), FIELD(timedEventUnlockData));
DESCRIBE(CompletedChapterData, STORED_AS("SaveData.CompletedChapterData"), FIELD(isRewardCollected));
DESCRIBE(ChapterCompletionSaveData, STORED_AS("SaveData.ChapterCompletionSaveData"), BASE(SaveDataBase), FIELD(chapterCompletion),
         FIELD(rewardCollectedChapters), FIELD(rewardEventCompletedChapters), FIELD(lastShowedChapterOrder),
         FIELD(lastShowedChapterIds));

namespace
{
std::pair<int, int> PlaceOfStage(const StageUnlockData& stage)
{
    // Pairs compare the chain first and the stage second, so {5001, 1} lies beyond {5000, 30}.
    return {stage.raceChainId, stage.stageOrder};
}

bool ListsChapter(const std::vector<int>& chapters, int chapterId)
{
    const RaceChainMetaVask* chain = BaseModel::GetById<RaceChainMetaVask>(chapterId);
    const bool isRandom = chain && CampaignsIds::IsRandomCampaign(chain->campaignId);
    // For a random chapter, any id from RANDOM to RANDOM + 100, both included, counts as a match.
    // A chapter without a record matches only its own id.
    return std::ranges::any_of(chapters, [&](int id)
    {
        return id == chapterId || (isRandom && id >= CampaignsIds::RANDOM && id <= CampaignsIds::RANDOM + 100);
    });
}
}

StageUnlockData* UnlockedStagesSaveData::Furthest(int campaignId, int raceChainId)
{
    // The chain must belong to the campaign asked about. A mismatch gives null, which the callers
    // read as locked or as nothing to store.
    const int campaignOfChain = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    if (campaignId == CampaignsIds::STORY && campaignOfChain == CampaignsIds::STORY)
        return &storyUnlockData;
    return CampaignsIds::IsTimedEvent(campaignId) && campaignOfChain == CampaignsIds::TIMED_EVENT_ID_BASE ? &timedEventUnlockData : nullptr;
}

bool UnlockedStagesSaveData::IsStageLocked(int campaignId, int stageOrder, int raceChainId)
{
    const StageUnlockData* furthest = Furthest(campaignId, raceChainId);
    // The mark itself is open: with the initial {5000, 1}, stage 1 of chain 5000 can be played and
    // stage 2 cannot.
    return !furthest || PlaceOfStage({raceChainId, stageOrder}) > PlaceOfStage(*furthest);
}

bool UnlockedStagesSaveData::IsChapterUnlocked(int campaignId, int chapterId)
{
    const StageUnlockData* furthest = Furthest(campaignId, chapterId);
    // Chapters before the mark's own count as unlocked too, whatever the stage.
    return furthest && furthest->raceChainId >= chapterId;
}

void UnlockedStagesSaveData::AddUnlockedStage(int campaignId, StageUnlockData stage)
{
    StageUnlockData* furthest = Furthest(campaignId, stage.raceChainId);
    // The mark only moves forward here. Replaying an earlier stage or reaching the same one again
    // changes nothing and skips the save.
    if (!furthest || PlaceOfStage(stage) <= PlaceOfStage(*furthest))
        return;
    *furthest = stage;
    Save();
}

void UnlockedStagesSaveData::OnLoad(SaveDataManager&)
{
    // Without old lists there is nothing to carry over, and the load does not cause a save.
    if (storyStages.empty() && spinoffStages.empty())
        return;
    // Only the furthest story stage matters now. The check for an empty list is needed because max
    // of an empty range is undefined.
    if (!storyStages.empty())
        storyUnlockData = std::ranges::max(storyStages, {}, PlaceOfStage);
    storyStages.clear();
    spinoffStages.clear();
    Save();
}

// Chapters

bool ChapterCompletionSaveData::IsChapterRewardCollected(int chapterId) const
{
    return ListsChapter(rewardCollectedChapters, chapterId);
}

bool ChapterCompletionSaveData::IsRewardEventCompleted(int chapterId) const
{
    return ListsChapter(rewardEventCompletedChapters, chapterId);
}

bool ChapterCompletionSaveData::IsChapterShown(int campaignId, int chapterId) const
{
    // One id covers all earlier chapters: once 5003 is stored, 5001 counts as shown. The contains
    // test keeps at from throwing for a campaign with no entry.
    return lastShowedChapterIds.contains(campaignId) && lastShowedChapterIds.at(campaignId) >= chapterId;
}

void ChapterCompletionSaveData::AddRewardCollectedChapter(int chapterId)
{
    AddOnce(rewardCollectedChapters, chapterId);
}

void ChapterCompletionSaveData::AddRewardEventCompletedChapter(int chapterId)
{
    AddOnce(rewardEventCompletedChapters, chapterId);
}

void ChapterCompletionSaveData::SetRewardReceived(int chapterId)
{
    AddRewardCollectedChapter(chapterId);
    Save();
}

void ChapterCompletionSaveData::SetRewardEventCompleted(int chapterId)
{
    AddRewardEventCompletedChapter(chapterId);
    Save();
}

void ChapterCompletionSaveData::SetChapterShown(int campaignId, int chapterId)
{
    // Keeps the stored id from falling back when an earlier chapter is shown again.
    if (IsChapterShown(campaignId, chapterId))
        return;
    lastShowedChapterIds[campaignId] = chapterId;
    Save();
}

void ChapterCompletionSaveData::MigrateOldData()
{
    if (chapterCompletion.empty() && lastShowedChapterOrder < 1)
        return;
    // The exchange empties the member and hands the old entries to the loop. Entries without a
    // collected reward are dropped.
    for (const auto& [chapterId, chapter] : std::exchange(chapterCompletion, {}))
        if (chapter.isRewardCollected)
            AddRewardCollectedChapter(chapterId);
    // The old order counts from 1, so order 3 becomes STORY + 2. The cap keeps the result at STORY
    // + 999 or below.
    const int shown = CampaignsIds::STORY + std::min(lastShowedChapterOrder, 1000) - 1;
    if (lastShowedChapterOrder >= 1 && !IsChapterShown(CampaignsIds::STORY, shown))
    {
        SetChapterShown(CampaignsIds::STORY, shown);
        lastShowedChapterOrder = 0;
    }
    Save();
}
