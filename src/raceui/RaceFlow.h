#pragma once
// From the choice of a race to its result and back. Who starts one has told RaceContextData which.
#include "flow/States.h"
#include "race/RaceManager.h"

void LoadRace();                   // not from inside a change of state
void LoadChosenRace();             // from a menu of the map, or from one that lies over the last race's result
void RestartRace();                // the same one, from its menu
void LeaveRace();                  // to the map, before its end

// A race on that stage in the scene that is loaded, without its states and screens: its cars roll, and the race cameras see the
// player's. It never starts, so it counts for nothing. The stage must outlive it.
bool BuildRaceForFilm(const StageMetaVask& stage);
void DestroyRaceForFilm();

template<class State>
void ForceExitAndChangeState()     // the race counts as left: no result, no reward
{
    RaceManager::ForceExit();
    States::Change<State>();
}
