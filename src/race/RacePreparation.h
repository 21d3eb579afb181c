#pragma once
// What takes longest before a race can be made beforehand, a little in each frame: the looks of its cars, and the pieces of its
// road. It only fills stores that the race draws from, so nothing is lost if the player never gets there.
#include "data/records/StageRecords.h"
#include "engine/Task.h"
#include <functional>

// While the player waits for something else. It never waits for a skin being painted; what is not done in time is left to the
// steps below.
Task PrepareRace(TaskOwner& screen, StageMetaVask stage, int playersCarId);

// Behind the loading picture: one step for each frame, in this order. None for the cars that are ready.
// The player's car counts where the stage has none of its own.
std::vector<std::function<void()>> StepsBeforeRace(const StageMetaVask& stage, int playersCarId);
