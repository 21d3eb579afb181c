#pragma once
// With version 1.64.1 the spin-off chapters joined the story and the chapters got new ids. Games before it convert these records, the
// unlocked stages first; later ones leave them as they are.
struct ChapterCompletionSaveData;
struct StageStatisticsSaveData;
struct UnlockedStagesSaveData;

struct OldStory
{
    static inline int lastRaceChainInSequence = 1;     // found by the unlocked stages

    static bool IsMigrated();                          // by this game
    static int NewChain(int chain);
    static void Migrate(UnlockedStagesSaveData& saved);
    static void Migrate(ChapterCompletionSaveData& saved);
    static void Migrate(StageStatisticsSaveData& saved);
};
