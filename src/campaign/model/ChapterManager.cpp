/*
 * Holds one model per campaign id and the stages of each race chain in their order, and turns won
 * races into progress. OnStageComplete opens the next stage or, when the chapter is complete,
 * posts a chapter-complete event. ClaimRewardForChapterAndClose then pays, opens the chapters
 * linked to this one and closes the reward. What the player has reached lives in save records; the
 * two maps are filled in Awake, so the static lookups depend on it having run. Check brings the
 * records into line with the tables, at start and again when server data has been applied.
 */
#include "campaign/Campaign.h"
#include "campaign/CampaignEvents.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/model/XRace.h"
#include "core/Service.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Log.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/Race.h"
#include "services/Statistics.h"

// The models

void ChapterManager::Awake()
{
    // The lists hold pointers to the table's records, not copies, so those records must stay where
    // they are for as long as this manager is used.
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        m_stagesByChain[stage.raceChainId].push_back(&stage);
    // Later code takes the last element as the last race and the first unwon element as the next
    // one. Stages with an equal order stay in table order.
    for (auto& [chainId, stages] : m_stagesByChain)
        std::ranges::stable_sort(stages, {}, &StageMetaVask::order);

    // try_emplace keeps the model that is there already. A timed event with three chains calls
    // this three times with one id and still ends up with its first model.
    const auto add = [this](int campaignId) { m_campaigns.try_emplace(campaignId, std::make_shared<CampaignModel>(campaignId)); };
    m_campaigns[CampaignsIds::RANDOM] = std::make_shared<RandomCampaignModel>();
    for (const int campaignId : {CampaignsIds::STORY, CampaignsIds::FREE, CampaignsIds::FREE_RIDE, CampaignsIds::MULTIPLAYER})
        add(campaignId);
    // These ids come from the list that XRace builds in its own Awake; if that is still empty
    // here, the X campaigns get no model.
    for (const int carId : Service<XRace>().GetXRaceCarIds())
        add(CampaignsIds::X_ID(carId));
    for (const int carId : CarServiceManager::allVisibleCarsIds())
        add(CampaignsIds::MONO_ID(carId));
    for (const RaceChainMetaVask& chain : BaseModel::QueryAll<RaceChainMetaVask>())
        if (CampaignsIds::IsTimedEvent(chain.campaignId))
            add(chain.campaignId);

    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([](auto&) { Check(); });
    // Comes after the maps are filled, because the repairs walk the story campaign and its stages.
    Check();
}

// The quiet lookup: an id without a model gives null and no log entry. Asking with contains first
// keeps a mere question from adding an empty entry to the map.
const CampaignModel* ChapterManager::FindCampaign(int campaignId)
{
    const auto& campaigns = Service<ChapterManager>().m_campaigns;
    return campaigns.contains(campaignId) ? campaigns.at(campaignId).get() : nullptr;
}

// For callers that expect the campaign to exist. It logs a miss but still returns null, so the
// result has to be checked.
const CampaignModel* ChapterManager::GetCampaign(int campaignId)
{
    const CampaignModel* campaign = FindCampaign(campaignId);
    if (!campaign)
        LogError(fmt::format("No campaign model for id={} found", campaignId));
    return campaign;
}

const ChapterManager::Stages& ChapterManager::GetChainStageList(int raceChainId)
{
    // An unknown chain gets an empty list added here, so there is something to return a reference
    // to.
    return Service<ChapterManager>().m_stagesByChain[raceChainId];
}

// Repairs, for a profile that is older than the tables or comes from elsewhere

// Of any chapter: a game that was killed twice before it could pay has opened the next one by itself.
static void FixChapterRewardForCampaign(const CampaignModel& campaign)
{
    // The event names the chapter's last stage, so a chapter without stages is passed over. These
    // late events ask for the highest priority, unlike the one posted right after a race.
    for (const RaceChainMetaVask* chapter : campaign.GetChaptersChain())
        if (const StageMetaVask* last = campaign.GetLastStage(chapter->id());
            last && campaign.IsChapterCompletedAndRewardNotClaimed(chapter->id()))
            ChapterManager::CreateCompleteChapterGameEvent(chapter->id(), last->id(), true);
}

// Opens the stages that are won, and the next one.
static void FixChapterLinearStageUnlock(const CampaignModel& campaign)
{
    // Starts as true so that a profile without any win still gets the first stage of the first
    // chapter.
    bool areEarlierComplete = true;
    for (const RaceChainMetaVask* chapter : campaign.GetChaptersChain())
    {
        const ChapterManager::Stages& stages = campaign.GetStages(chapter->id());
        // Finds the first stage without a win. With stages A, B and C of which A and C are won, it
        // is B: a win behind a gap does not move the mark.
        const auto next = std::ranges::find(stages, 0, [](const StageMetaVask* stage) { return Statistics::GetNumberOfStageSuccessfulTries(stage->id()); });
        const bool isComplete = next == stages.end();
        // An empty chapter has neither a last stage nor a next one to record. When all are won,
        // next is the end and must not be dereferenced, so the last stage is recorded instead.
        if (!stages.empty() && (areEarlierComplete || campaign.IsChapterUnlocked(chapter->id())))
            Record<UnlockedStagesSaveData>().AddUnlockedStage(campaign.campaignId,
                                                              StageUnlockData::Create(isComplete ? *stages.back() : **next));
        // An empty chapter counts as complete and does not block those after it. After the first
        // incomplete chapter, later ones are touched only if the campaign reports them as
        // unlocked.
        areEarlierComplete &= isComplete;
    }
}

void ChapterManager::Check()
{
    Record<ChapterCompletionSaveData>().MigrateOldData();      // first, or a reward that an older profile has had would be offered again
    FixChapterRewardForCampaign(Story());
    FixChapterLinearStageUnlock(Story());
    Statistics::stageSaves().FilterEmptyStagesProgressData();
    Statistics::saves().CleanOldData();
}

// After a race

void ChapterManager::UpdateFinishRank(int finishRank, int stageId)
{
    // A lower rank is better, and a best below 1 counts as none yet. With 3 stored, a 2 replaces
    // it and a 5 does not; with 0 stored, a 5 is taken. Negative ranks are ignored.
    const int best = Statistics::stageSaves().GetFinishRankOnStage(stageId);
    if (finishRank >= 0 && (finishRank < best || best < 1))
        Statistics::stageSaves().SetFinishRankOnStage(stageId, finishRank);
}

void ChapterManager::OnStageComplete(int campaignId, int stageId)
{
    // Timed events and free races leave here although they have a chapter reward, so it is the
    // story that can reach the chapter event at the end.
    if (CampaignsIds::IsMultiplayer(campaignId) || CampaignsIds::IsFreeRace(campaignId) || CampaignsIds::IsTimedEvent(campaignId))
        return;                                        // they keep their own progress
    const StageMetaVask* stage = StageUtils::GetStageMeta(stageId);
    if (!stage || (Record<ChapterCompletionSaveData>().IsRewardEventCompleted(stage->raceChainId) &&
                   IsChapterCompleted(stage->raceChainId)))
        return;                                        // one that was closed may have grown since
    // A missing model is no error here: isOfChapter becomes false and the win still opens the
    // following stage.
    const CampaignModel* campaign = FindCampaign(campaignId);
    const bool isOfChapter = campaign && campaign->GetLastStage(stage->raceChainId);   // unlike the race of the lessons
    if (!isOfChapter || !campaign->IsChapterCompleted(stage->raceChainId))     // its last race may have been won before, by other tables
    {
        // Winning the stage of order 3 records 4 in the same chain.
        Record<UnlockedStagesSaveData>().AddUnlockedStage(campaignId, {stage->raceChainId, stage->order + 1});
        FixChapterLinearStageUnlock(Story());          // that one may be won too
    }
    else if (IsCampaignWithChapterReward(campaignId))
        CreateCompleteChapterGameEvent(stage->raceChainId, stageId, false);
}

bool ChapterManager::IsLastStage()
{
    const StageMetaVask* stage = RaceContextData::lastStage;
    const CampaignModel* campaign = FindCampaign(RaceContextData::lastCampaignId);
    return stage && campaign && campaign->IsLastStage(stage->id(), stage->raceChainId);
}

void ChapterManager::CheatStageCompleteWithRewarding(int campaignId, const StageMetaVask& stage)
{
    // Takes the steps of a won race in their order. The race is remembered first, since
    // IsLastStage reads it from RaceContextData, and the win is committed before OnStageComplete,
    // which relies on the count of successful tries to find the next stage.
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage), campaignId);
    Statistics::stageSaves().AddOneTry(stage.id());
    Statistics::CommitRaceResult(stage.id(), StageResultType::Win);
    UpdateFinishRank(1, stage.id());
    OnStageComplete(campaignId, stage.id());
    RewardManager::AddReward(RewardManager::GetRewardByResult(true, RaceType::Race, true, campaignId));
}

// The end of a chapter

bool ChapterManager::IsCampaignWithChapterReward(int campaignId)
{
    return CampaignsIds::IsStoryCampaign(campaignId) || CampaignsIds::IsTimedEvent(campaignId) || CampaignsIds::IsFreeRace(campaignId);
}

void ChapterManager::CreateCompleteChapterGameEvent(int chapterId, int stageId, bool highestPriority)
{
    // Chapter 0 is valid; a negative id, such as the -1 for "none", is dropped without a log
    // entry.
    if (chapterId >= 0)
        GameNotifyManager::Add<GameEvent_ChapterComplete>(chapterId, stageId, highestPriority);
}

void ChapterManager::ClaimRewardForChapterAndClose(int campaignId, int chapterId, GameSpaceType space)
{
    const CampaignModel* campaign = GetCampaign(campaignId);
    if (!campaign)
        return;
    // An event may be claimed for a chapter that is not complete; then nothing is paid and no
    // linked chapter is opened through FinishChapter.
    if (campaign->IsChapterCompleted(chapterId))
        FinishChapter(campaignId, chapterId, space);
    FixChapterLinearStageUnlock(Story());              // the next one's first races may be won already, by other tables
    // Reached whether or not anything was paid. From here on OnStageComplete ignores wins in this
    // chapter for as long as it stays complete.
    Record<ChapterCompletionSaveData>().SetRewardEventCompleted(chapterId);
}

// Does not ask whether the chapter is complete; the caller has to. Without a model the payment is
// skipped, but linked chapters are still opened and the event is still raised.
void ChapterManager::FinishChapter(int campaignId, int chapterId, GameSpaceType space)
{
    if (const CampaignModel* campaign = GetCampaign(campaignId))
        campaign->PayChapterReward(chapterId, space);
    // The link alone is not enough: the next chapter must also meet its unlock conditions at this
    // moment.
    for (const RaceChainMetaVask& next : BaseModel::QueryAll<RaceChainMetaVask>())     // of whichever campaign
        if (next.IsLinearLinkedToChapter(chapterId) && IsChapterUnlockedNow(next))
            Record<UnlockedStagesSaveData>().AddUnlockedStage(CampaignsIds::ChapterIdToCampaignIdFast(next.id()),
                                                              StageUnlockData::Create(next.id()));
    // Raised last, so that listeners find the payment made and the next chapters open.
    GlobalEventSystem<ChapterCompletedEvent>::Raise({campaignId, chapterId});
}

void ChapterManager::OnShowChapter(int campaignId, int chapterId)
{
    if (!CampaignsIds::IsStoryCampaign(campaignId) || Record<ChapterCompletionSaveData>().IsChapterShown(campaignId, chapterId))
        return;
    // Noted before the story is told, so a second call for the same chapter returns early.
    Record<ChapterCompletionSaveData>().SetChapterShown(campaignId, chapterId);
    // Turns the id into a number that counts from 1: the chapter whose id equals STORY gives 1,
    // the one after it 2.
    GameStoryManager::ProcessNewChapterOpened(chapterId - CampaignsIds::STORY + 1);
}

// Questions

bool ChapterManager::IsStageCompleted(int stageId)
{
    const StageMetaVask* stage = StageUtils::GetStageMeta(stageId);
    return stage && StagesAvailability::IsCompleted(*stage);
}

// The campaign is derived from the chapter id, so callers need not know it.
bool ChapterManager::IsChapterCompleted(int chapterId)
{
    const CampaignModel* campaign = GetCampaign(CampaignsIds::ChapterIdToCampaignIdFast(chapterId));
    return campaign && campaign->IsChapterCompleted(chapterId);
}

int ChapterManager::GetLastUnlockedChapterId(int campaignId)
{
    const CampaignModel* campaign = GetCampaign(campaignId);
    return campaign ? campaign->GetLastUnlockedChapterId() : -1;
}

bool ChapterManager::IsStoryIn(int chapterId)
{
    return chapterId == 0 || chapterId == GetLastUnlockedChapterId(CampaignsIds::STORY);
}

// Gives 0 when there is no model or no chapter, whereas GetLastUnlockedChapterId gives -1 without
// a model.
int ChapterManager::GetLastChapterId(int campaignId)
{
    const CampaignModel* campaign = GetCampaign(campaignId);
    return campaign && campaign->lastChapter() ? campaign->lastChapter()->id() : 0;
}

bool ChapterManager::IsNewRandomStagesAvailable()
{
    // Has no null check because Awake adds the RANDOM model unconditionally; it must have run
    // before.
    return GetCampaign(CampaignsIds::RANDOM)->GetNewStagesCount() > 0;
}
