#pragma once
#include <filesystem>

struct KillOptions
{
    std::filesystem::path data;
    int seed = 1, kills = 100;
    int stagesWonBefore = 15;                          // so that there are cars, parts and containers to buy, and all modes open
    bool onlyBitsChange = false;                       // after each kill one, in any file; else all accidents come by turns
};

// Plays a career that is killed again and again, as by a crash or a power button, and goes on from what was saved. Throws when
// a profile is damaged, or is none that the player has had: a car without its price, a reward without its note.
void PlayAndKill(const KillOptions& options);
