#include "campaign/ProgressSaveData.h"
#include "campaign/Campaign.h"
#include "foundation/Lists.h"
#include "persistence/Career.h"
#include "persistence/OldStory.h"
#include "persistence/SaveDataManager.h"

DESCRIBE(UnlockedStagesSaveData, STORED_AS("SaveData.UnlockedStagesSaveData"), BASE(SaveDataBase), FIELD(storyStages),
         FIELD(spinoffStages), FIELD(storyUnlockData), FIELD(timedEventUnlockData));
DESCRIBE(CompletedChapterData, STORED_AS("SaveData.CompletedChapterData"), FIELD(isRewardCollected));
DESCRIBE(ChapterCompletionSaveData, STORED_AS("SaveData.ChapterCompletionSaveData"), BASE(SaveDataBase), FIELD(chapterCompletion),
         FIELD(rewardCollectedChapters), FIELD(rewardEventCompletedChapters), FIELD(lastShowedChapterOrder),
         FIELD(lastShowedChapterIds));
DESCRIBE(StoryAtHomeSaveData, STORED_AS("SaveData.StoryAtHomeSaveData"), BASE(SaveDataBase), FIELD(isAway), FIELD(stages), FIELD(chapters));

namespace
{
std::pair<int, int> PlaceOfStage(const StageUnlockData& stage)
{
    return {stage.raceChainId, stage.stageOrder};
}

bool ListsChapter(const std::vector<int>& chapters, int chapterId)
{
    const RaceChainMetaVask* chain = BaseModel::GetById<RaceChainMetaVask>(chapterId);
    const bool isRandom = chain && CampaignsIds::IsRandomCampaign(chain->campaignId);
    return std::ranges::any_of(chapters, [&](int id)
    {
        return id == chapterId || (isRandom && id >= CampaignsIds::RANDOM && id <= CampaignsIds::RANDOM + 100);
    });
}
}

StageUnlockData* UnlockedStagesSaveData::Furthest(int campaignId, int raceChainId)
{
    const int campaignOfChain = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    if (campaignId == CampaignsIds::STORY && campaignOfChain == CampaignsIds::STORY)
        return &storyUnlockData;
    return CampaignsIds::IsTimedEvent(campaignId) && campaignOfChain == CampaignsIds::TIMED_EVENT_ID_BASE ? &timedEventUnlockData : nullptr;
}

bool UnlockedStagesSaveData::IsStageLocked(int campaignId, int stageOrder, int raceChainId)
{
    const StageUnlockData* furthest = Furthest(campaignId, raceChainId);
    return !furthest || PlaceOfStage({raceChainId, stageOrder}) > PlaceOfStage(*furthest);
}

bool UnlockedStagesSaveData::IsChapterUnlocked(int campaignId, int chapterId)
{
    const StageUnlockData* furthest = Furthest(campaignId, chapterId);
    return furthest && furthest->raceChainId >= chapterId;
}

void UnlockedStagesSaveData::AddUnlockedStage(int campaignId, StageUnlockData stage)
{
    StageUnlockData* furthest = Furthest(campaignId, stage.raceChainId);
    if (!furthest || PlaceOfStage(stage) <= PlaceOfStage(*furthest))
        return;
    *furthest = stage;
    Save();
}

// Of the renumbered story only the chapters stay open that follow the first without a gap.
void UnlockedStagesSaveData::OnMigrate()
{
    if (version > 1 || !OldStory::IsMigrated())
        return;
    for (const StageUnlockData& stage : std::exchange(spinoffStages, {}))
        if (OldStory::NewChain(stage.raceChainId) != stage.raceChainId)
            storyStages.push_back(stage);
    for (StageUnlockData& stage : storyStages)
        stage.raceChainId = OldStory::NewChain(stage.raceChainId);
    std::ranges::sort(storyStages, {}, PlaceOfStage);
    int last = CampaignsIds::STORY;
    for (const StageUnlockData& stage : storyStages)
        last += stage.raceChainId == last + 1;
    std::erase_if(storyStages, [last](const StageUnlockData& stage) { return stage.raceChainId > last; });
    OldStory::lastRaceChainInSequence = storyStages.empty() ? last : storyStages.back().raceChainId;
    SetVersion(2);
    Save();
}

void UnlockedStagesSaveData::OnLoad(SaveDataManager&)
{
    if (storyStages.empty() && spinoffStages.empty())
        return;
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
    if (IsChapterShown(campaignId, chapterId))
        return;
    lastShowedChapterIds[campaignId] = chapterId;
    Save();
}

void ChapterCompletionSaveData::MigrateOldData()
{
    if (chapterCompletion.empty() && lastShowedChapterOrder < 1)
        return;
    for (const auto& [chapterId, chapter] : std::exchange(chapterCompletion, {}))
        if (chapter.isRewardCollected)
            AddRewardCollectedChapter(chapterId);
    const int shown = CampaignsIds::STORY + std::min(lastShowedChapterOrder, 1000) - 1;
    if (lastShowedChapterOrder >= 1 && !IsChapterShown(CampaignsIds::STORY, shown))
    {
        SetChapterShown(CampaignsIds::STORY, shown);
        lastShowedChapterOrder = 0;
    }
    Save();
}

void ChapterCompletionSaveData::OnMigrate()
{
    if (version != 1 || !OldStory::IsMigrated())
        return;
    for (std::vector<int>* chapters : {&rewardCollectedChapters, &rewardEventCompletedChapters})
    {
        *chapters = Map(*chapters, OldStory::NewChain);
        std::erase_if(*chapters, [](int id) { return id > OldStory::lastRaceChainInSequence; });
    }
    for (const auto& [campaignId, chapterId] : std::exchange(lastShowedChapterIds, {}))
    {
        const int moved = OldStory::NewChain(campaignId);
        lastShowedChapterIds[moved] = moved == campaignId ? chapterId : moved + chapterId % 100;
    }
    SetVersion(2);
    Save();
}

// The races that he has won away count at home too.
void StoryAtHomeSaveData::OnLoad(SaveDataManager& profile)
{
    if (!isAway || Career::IsAway())                   // there the story goes on as it is
        return;
    auto& openStages = profile.Get<UnlockedStagesSaveData>() = std::exchange(stages, {});
    auto& paidChapters = profile.Get<ChapterCompletionSaveData>() = std::exchange(chapters, {});
    isAway = false;
    for (SaveDataBase* changed : std::initializer_list<SaveDataBase*>{&openStages, &paidChapters, this})
        changed->Save();
}
