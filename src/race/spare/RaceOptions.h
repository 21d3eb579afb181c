#pragma once
// What a race counts and allows. Each has all of it; only PoliceMode and Multiplayer go by its stage.
#include "race/Race.h"

struct RaceOptions
{
    enum Option : uint32_t
    {
        None = 0,
        CheckpointsScores = 1u << 0,
        DriftScores = 1u << 1,
        Turn360Scores = 1u << 2,
        CheckpointsRepair = 1u << 6,
        CarDamageScores = 1u << 8,
        PoliceScores = 1u << 9,
        Trick_SideCloseNoDriftScores = 1u << 16,
        Trick_SideCloseDriftScores = 1u << 17,
        AI_CopyFromPlayer = 1u << 20,                  // rivals get the engine of the player's car
        PoliceMode = 1u << 21,
        EliminationMode = 1u << 22,
        Multiplayer = 1u << 30,
        All = (1u << 24) - 1,
    };

    uint32_t settings = All;

    explicit RaceOptions(const StageMetaVask& stage);
    void SetFlag(Option option, bool on) { settings = on ? settings | option : settings & ~option; }
    bool HasFlag(Option option) const { return (settings & option) == option; }
    bool IsEliminationMode() const { return HasFlag(EliminationMode); }
};
