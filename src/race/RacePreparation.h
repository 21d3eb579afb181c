#pragma once
// The slow part of a first race is the look of its cars. It can be made beforehand, a little in each frame.
#include <functional>
#include <vector>

struct StageMetaVask;

// One step for each frame, in this order. None for the cars that an earlier race has had; a race can also do without them.
// The player's car counts where the stage has none of its own.
std::vector<std::function<void()>> StepsBeforeRace(const StageMetaVask& stage, int playersCarId);
