#pragma once
// How far the player has come in the story and in a timed event.
#include "core/SaveData.h"
#include "data/records/StageRecords.h"

struct UnlockedStagesSaveData : SaveDataBase
{
    std::vector<StageUnlockData> storyStages, spinoffStages;           // as older profiles have them; a load empties both
    StageUnlockData storyUnlockData{5000, 1};          // the furthest stage that is open
    StageUnlockData timedEventUnlockData{-1, -1};

    // A stage that belongs to neither is always locked.
    bool IsStageLocked(int campaignId, int stageOrder, int raceChainId);
    bool IsChapterUnlocked(int campaignId, int chapterId);
    void AddUnlockedStage(int campaignId, StageUnlockData stage);

    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Campaigns.cpp
    void SetTimedEventUnlockData(StageUnlockData stage);

private:
    StageUnlockData* Furthest(int campaignId, int raceChainId);
};

struct CompletedChapterData
{
    bool isRewardCollected = false;
};

struct ChapterCompletionSaveData : SaveDataBase
{
    std::map<int, CompletedChapterData> chapterCompletion;             // as older profiles have it
    std::vector<int> rewardCollectedChapters;          // whose reward was granted
    std::vector<int> rewardEventCompletedChapters;     // whose reward screen was closed
    int lastShowedChapterOrder = 0;                    // as older profiles have it
    std::map<int, int> lastShowedChapterIds;           // by campaign

    // All chapters of the random races share one reward.
    bool IsChapterRewardCollected(int chapterId) const;
    bool IsRewardEventCompleted(int chapterId) const;
    bool IsChapterShown(int campaignId, int chapterId) const;

    void AddRewardCollectedChapter(int chapterId);     // neither of these two saves
    void AddRewardEventCompletedChapter(int chapterId);
    void SetRewardReceived(int chapterId);
    void SetRewardEventCompleted(int chapterId);
    void SetChapterShown(int campaignId, int chapterId);

    void MigrateOldData();                             // for the chapters' manager, when it starts and after a new profile
};
