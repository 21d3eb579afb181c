#pragma once
// With version 1.64.1 the spin-off chapters joined the story and the chapters got new ids. Three records convert theirs.
#include "data/GameVersion.h"

struct OldStory
{
    static inline int lastRaceChainInSequence = 1;     // found by the unlocked stages, which therefore migrate first

    static bool IsMigrated() { return GameVersion::versionAsLinearNumber() < GameVersion::LINEAR_1_64_1; }     // by this game

    static int NewChain(int chain)
    {
        if (chain == 5005 || chain == 5006)
            return chain + 5;
        return chain >= 6000 && chain <= 6004 ? chain - 6000 + 5005 : chain;
    }
};
