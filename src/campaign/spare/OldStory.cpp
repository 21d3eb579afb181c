/*
 * Converts three saved records to the new chapter ids and drops what lies beyond the unbroken run
 * of chapters. The unlocked stages go first, because they find lastRaceChainInSequence, by which
 * the other two records are cut. Each conversion ends in SaveConverted, whose version 2 keeps it
 * from running again.
 */
#include "campaign/spare/OldStory.h"
#include "campaign/Campaign.h"
#include "campaign/ProgressSaveData.h"
#include "data/GameVersion.h"
#include "foundation/Lists.h"
#include "services/StatisticsSaveData.h"

bool OldStory::IsMigrated()
{
    return GameVersion::versionAsLinearNumber() < GameVersion::LINEAR_1_64_1;
}

int OldStory::NewChain(int chain)
{
    // The two old chapters make room for the five that move in: 5005 becomes 5010, while 6000
    // becomes 5005. Applied twice, 6000 would end at 5010, so an id may be converted only once.
    if (chain == 5005 || chain == 5006)
        return chain + 5;
    return chain >= 6000 && chain <= 6004 ? chain - 6000 + 5005 : chain;
}

static void SaveConverted(SaveDataBase& record)
{
    record.version = 2;
    record.Save();
}

// Only the chapters stay open that follow the first without a gap.
void OldStory::Migrate(UnlockedStagesSaveData& saved)
{
    if (saved.version > 1 || !IsMigrated())
        return;
    std::vector<StageUnlockData>& stages = saved.storyStages;
    // Stages are taken over with their old ids, since the loop below converts the whole list.
    // Those whose id has no new one are dropped.
    for (const StageUnlockData& stage : std::exchange(saved.spinoffStages, {}))
        if (NewChain(stage.raceChainId) != stage.raceChainId)
            stages.push_back(stage);
    for (StageUnlockData& stage : stages)
        stage.raceChainId = NewChain(stage.raceChainId);
    std::ranges::sort(stages, {}, [](const StageUnlockData& stage) { return std::pair(stage.raceChainId, stage.stageOrder); });
    int last = CampaignsIds::STORY;
    // One pass is enough because the list is sorted. With last at 5004, chains 5005, 5005, 5007
    // raise it once, to 5005, and 5007 is erased below.
    for (const StageUnlockData& stage : stages)
        last += stage.raceChainId == last + 1;
    std::erase_if(stages, [last](const StageUnlockData& stage) { return stage.raceChainId > last; });
    lastRaceChainInSequence = stages.empty() ? last : stages.back().raceChainId;
    SaveConverted(saved);
}

void OldStory::Migrate(ChapterCompletionSaveData& saved)
{
    if (saved.version != 1 || !IsMigrated())
        return;
    for (std::vector<int>* chapters : {&saved.rewardCollectedChapters, &saved.rewardEventCompletedChapters})
    {
        *chapters = Map(*chapters, NewChain);
        std::erase_if(*chapters, [](int id) { return id > lastRaceChainInSequence; });
    }
    for (const auto& [campaignId, chapterId] : std::exchange(saved.lastShowedChapterIds, {}))
    {
        const int moved = NewChain(campaignId);
        saved.lastShowedChapterIds[moved] = moved == campaignId ? chapterId : moved + chapterId % 100;
    }
    SaveConverted(saved);
}

void OldStory::Migrate(StageStatisticsSaveData& saved)
{
    if (saved.version != 1 || !IsMigrated())
        return;
    // A new map is needed, as old and new ids overlap: 500501 becomes 501001, and 600001 becomes
    // 500501. In place, one could overwrite the other.
    std::map<int, StageStatistics> moved;
    for (const auto& [stageId, stats] : saved.stageProgressData.value_or(moved))
        if (const int chain = NewChain(stageId / 100); chain <= lastRaceChainInSequence)
            moved[chain * 100 + stageId % 100] = stats;
    saved.stageProgressData = std::move(moved);
    SaveConverted(saved);
}
