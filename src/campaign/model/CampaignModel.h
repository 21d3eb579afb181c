#pragma once
// One campaign: its chapters in the order of play, and how far the player has come. ChapterManager has the models.
// All that changes is read from the profile at each question. Here a stage is completed when it has been won once.
#include "campaign/Campaign.h"
#include "data/records/StageRecords.h"

class CampaignModel
{
public:
    using Stages = ChapterManager::Stages;
    using Chapters = std::vector<const RaceChainMetaVask*>;
    struct Progress
    {
        int completed = 0, total = 0;                  // stages
    };

    explicit CampaignModel(int campaignId);
    virtual ~CampaignModel() = default;

    const int campaignId;

    // Chapters: from the lowest id on, each one that follows the one before. One that a stage opens is not among them.
    const Chapters& GetChaptersChain() const { return m_chapterList; }
    int chaptersCount() const { return int(m_chapterList.size()); }
    const RaceChainMetaVask* firstChapter() const { return ChapterAt(0); }     // null: there is none
    const RaceChainMetaVask* lastChapter() const { return ChapterAt(chaptersCount() - 1); }
    const RaceChainMetaVask* FindChapter(int chapterId) const { return ChapterAt(IndexOf(chapterId)); }

    // Stages
    const Stages& GetStages(int chapterId) const;      // by their order; empty, and logged, for a chapter of another campaign
    const StageMetaVask* GetLastStage(int chapterId) const;
    bool IsLastStage(int stageId, int chapterId) const;

    // Progress
    Progress GetChapterProgress(int chapterId) const;
    std::string GetChaptersProgressString(int currentChapterId) const; // "2/3"

    virtual bool IsChapterUnlocked(int chapterId) const;
    virtual bool IsChapterCompleted(int chapterId) const;
    int GetLastUnlockedChapterId() const;              // at least the first; -1 without chapters
    const Stages& GetLastUnlockedStages() const { return GetStages(GetLastUnlockedChapterId()); }
    const StageMetaVask* GetFirstAvaliableStage() const;               // of that chapter: open and not yet won; may be null
    virtual int GetNewStagesCount() const;

    // Rewards
    bool IsChapterRewardClaimed(int chapterId) const;
    bool IsChapterCompletedAndRewardNotClaimed(int chapterId) const;
    bool IsLastCompletedChapterRewardNotClaimed() const { return IsChapterCompletedAndRewardNotClaimed(GetLastUnlockedChapterId()); }
    void PayChapterReward(int chapterId, GameSpaceType space) const;   // once; only the money goes to that space

    // Spare: spare/Campaigns.cpp
    int NeighbourOf(int chapterId, int step) const;    // -1: there is none
    int GetPrevChapterId(int chapterId) const { return NeighbourOf(chapterId, -1); }
    int GetNextChapterId(int chapterId) const { return NeighbourOf(chapterId, 1); }
    Progress CalcCampaignProgress() const;
    std::string GetStagesProgressString(int chapterId) const;          // "4/11"
    int GetRoundedRaceChainCompletionPercentage(int chapterId) const;

private:
    int IndexOf(int chapterId) const;
    const RaceChainMetaVask* ChapterAt(int index) const;

    Chapters m_chapterList;
};

// Random races are drawn anew from time to time, not opened one after another.
class RandomCampaignModel : public CampaignModel
{
public:
    RandomCampaignModel() : CampaignModel(CampaignsIds::RANDOM) {}

    static bool IsRandomRaceChain(int chainId) { return CampaignsIds::IsRandomCampaign(CampaignsIds::ChapterIdToCampaignId(chainId)); }

    bool IsChapterUnlocked(int chapterId) const override { return IsRandomRaceChain(chapterId); }
    bool IsChapterCompleted(int) const override { return false; }
    int GetNewStagesCount() const override { return 1; }
};

// Whether a chapter's conditions are met now, and if not, the key of the name of the stage or chapter that it waits for.
RaceChainUnlockData::LockType GetChapterCurrentLockType(const RaceChainMetaVask& chapter);
bool IsChapterUnlockedNow(const RaceChainMetaVask& chapter);
std::string GetLockedReasonLocId(const RaceChainUnlockData& unlock, RaceChainUnlockData::LockType lockType);
