#pragma once
// From the choice of a race to its result and back. Who starts one has told RaceContextData which.

void LoadRace();
void RestartRace();                // the same one, from its menu
void LeaveRace();                  // to the map, also before its end
