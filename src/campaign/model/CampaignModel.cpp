/*
 * Puts the chapters of one campaign in playing order and works out the player's progress from
 * them. The constructor fixes m_chapterList once; after that every answer about progress goes to
 * the profile through Statistics or the saved records. Much rests on GetLastUnlockedChapterId,
 * which picks the chapter whose stages are searched for the next or new ones. The free functions
 * at the end test a chapter's unlock conditions, apart from the saved unlocks that the model
 * reads.
 */
#include "campaign/model/CampaignModel.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/StageUtils.h"
#include "core/Service.h"
#include "economy/RewardManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"
#include "services/Statistics.h"
#include "store/Store.h"

static bool WasStageWon(const StageMetaVask* stage)
{
    return Statistics::GetNumberOfStageSuccessfulTries(stage->id()) > 0;
}

// Chapters

CampaignModel::CampaignModel(int id) : campaignId(id)
{
    Chapters left;                                     // each is taken once, so links that run in a circle end too
    for (const RaceChainMetaVask& chain : BaseModel::QueryAll<RaceChainMetaVask>())
        if (chain.campaignId == campaignId)
            left.push_back(&chain);
    // The chain starts at the lowest id, and where two chapters follow the same one, the lower id
    // is taken.
    std::ranges::stable_sort(left, {}, &RaceChainMetaVask::id);
    // Reads the back of m_chapterList, so it may run only after the first chapter has been added;
    // the loop below sees to that.
    const auto follows = [this](const RaceChainMetaVask* chain) { return chain->IsLinearLinkedToChapter(m_chapterList.back()->id()); };
    // If 12 follows 10 and 11 follows 12, the list becomes 10, 12, 11. Chapters that no link
    // reaches stay out. The erase invalidates next, which is then set by a fresh search.
    for (auto next = left.begin(); next != left.end(); next = std::ranges::find_if(left, follows))
    {
        m_chapterList.push_back(*next);
        left.erase(next);
    }
}

int CampaignModel::IndexOf(int chapterId) const
{
    const auto found = std::ranges::find(m_chapterList, chapterId, &RaceChainMetaVask::id);
    return found == m_chapterList.end() ? -1 : int(found - m_chapterList.begin());
}

const RaceChainMetaVask* CampaignModel::ChapterAt(int index) const
{
    // FindChapter hands on the -1 of IndexOf, and lastChapter asks for -1 in an empty list, so
    // indices outside the list must be accepted here.
    return SafeAt(m_chapterList, index);
}

// Stages

const CampaignModel::Stages& CampaignModel::GetStages(int chapterId) const
{
    // Static, because the method returns a reference that must outlive the call.
    static const Stages none;
    if (FindChapter(chapterId))
        return ChapterManager::GetChainStageList(chapterId);
    // The tutorial is asked for without being one of the chapters, so it gets the empty list
    // without an error in the log.
    if (chapterId != CampaignsIds::TUTORIAL)
        LogError(fmt::format("[Campaign] Zero stages for raceChainId:{} in Campaign:{}", chapterId, campaignId));
    return none;
}

const StageMetaVask* CampaignModel::GetLastStage(int chapterId) const
{
    // The chapter is looked up first so that an unknown one gives null without the error that
    // GetStages would log.
    return FindChapter(chapterId) ? Last(GetStages(chapterId)) : nullptr;
}

bool CampaignModel::IsLastStage(int stageId, int chapterId) const
{
    const StageMetaVask* last = GetLastStage(chapterId);
    return last && last->id() == stageId;
}

// Progress

CampaignModel::Progress CampaignModel::GetChapterProgress(int chapterId) const
{
    const Stages& stages = GetStages(chapterId);
    return {int(std::ranges::count_if(stages, WasStageWon)), int(stages.size())};
}

std::string CampaignModel::GetChaptersProgressString(int currentChapterId) const
{
    // The second of three chapters gives "2/3"; an unknown one has index -1 and gives "0/3".
    return fmt::format("{}/{}", IndexOf(currentChapterId) + 1, chaptersCount());
}

bool CampaignModel::IsChapterUnlocked(int chapterId) const
{
    return Record<UnlockedStagesSaveData>().IsChapterUnlocked(campaignId, chapterId);
}

bool CampaignModel::IsChapterCompleted(int chapterId) const
{
    // Holds for an empty list as well, so a chapter without stages counts as completed.
    return std::ranges::all_of(GetStages(chapterId), WasStageWon);
}

int CampaignModel::GetLastUnlockedChapterId() const
{
    int last = firstChapter() ? firstChapter()->id() : -1;
    // Runs to the end instead of stopping at a locked chapter: if the first and third are open,
    // the third is the answer. The test is virtual, so a derived campaign decides for itself what
    // is open.
    for (const RaceChainMetaVask* chapter : m_chapterList)
        if (IsChapterUnlocked(chapter->id()))
            last = chapter->id();
    return last;
}

const StageMetaVask* CampaignModel::GetFirstAvaliableStage() const
{
    // Looks in the last unlocked chapter only; a stage left unwon in an earlier one is not found.
    for (const StageMetaVask* stage : GetLastUnlockedStages())
        if (!StagesAvailability::IsLocked(*stage) && !WasStageWon(stage))
            return stage;
    return nullptr;
}

int CampaignModel::GetNewStagesCount() const
{
    const auto isNew = [](const StageMetaVask* stage) { return StagesAvailability::IsNew(*stage); };
    // Without chapters the last unlocked id is -1, and asking for its stages would log an error.
    return m_chapterList.empty() ? 0 : int(std::ranges::count_if(GetLastUnlockedStages(), isNew));
}

// Rewards

bool CampaignModel::IsChapterRewardClaimed(int chapterId) const
{
    return Record<ChapterCompletionSaveData>().IsChapterRewardCollected(chapterId);
}

bool CampaignModel::IsChapterCompletedAndRewardNotClaimed(int chapterId) const
{
    return IsChapterCompleted(chapterId) && !IsChapterRewardClaimed(chapterId);
}

// Does not test whether the chapter is completed; the caller does, for instance with
// IsChapterCompletedAndRewardNotClaimed.
void CampaignModel::PayChapterReward(int chapterId, GameSpaceType space) const
{
    const ChapterRewardMeta* reward = RewardManager::GetChapterReward(chapterId);
    IGameMoney* wallet = MoneyManager::Get(space);
    // All reasons to refuse come before the first payment, so a missing wallet leaves the reward
    // unclaimed for a later call.
    if (!reward || !wallet || IsChapterRewardClaimed(chapterId))
        return;
    wallet->AddSoft(reward->money());
    wallet->AddHard(reward->gold());
    Service<PlayerManager>().AddExperience(reward->experience());
    // This mark is what makes a second call return early; without it the reward could be paid
    // again.
    Record<ChapterCompletionSaveData>().SetRewardReceived(chapterId);
    VIPService::OnChapterComplete(chapterId);
    RewardManager::AddInventoryItems(reward->dropReward);
}

// Locks

RaceChainUnlockData::LockType GetChapterCurrentLockType(const RaceChainMetaVask& chapter)
{
    using enum RaceChainUnlockData::LockType;
    // A linkedStageId of 0 and a chainId of -1 mean that there is no such condition. The stage is
    // tested first, so when both conditions are unmet it is the one reported.
    if (chapter.unlock.linkedStageId != 0 && !ChapterManager::IsStageCompleted(chapter.unlock.linkedStageId))
        return LockedByLinkedStage;
    if (chapter.unlock.chainId != -1 && !ChapterManager::IsChapterCompleted(chapter.unlock.chainId))
        return LockedByPrevChapter;
    return Unlocked;
}

bool IsChapterUnlockedNow(const RaceChainMetaVask& chapter)
{
    // Judges by the conditions alone; a chapter can meet them before the profile has it as
    // unlocked.
    return GetChapterCurrentLockType(chapter) == RaceChainUnlockData::LockType::Unlocked;
}

std::string GetLockedReasonLocId(const RaceChainUnlockData& unlock, RaceChainUnlockData::LockType lockType)
{
    using enum RaceChainUnlockData::LockType;
    // The name is returned only if the record exists and the lock is of its kind. Unlocked, or an
    // id without a record, gives an empty key.
    if (const auto* stage = BaseModel::GetById<StageMetaVask>(unlock.linkedStageId); stage && lockType == LockedByLinkedStage)
        return stage->name;
    if (const auto* chapter = BaseModel::GetById<RaceChainMetaVask>(unlock.chainId); chapter && lockType == LockedByPrevChapter)
        return chapter->name;
    return {};
}
