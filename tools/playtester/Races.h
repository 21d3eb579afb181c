#pragma once
class Driver;

// `playtest races`: the league, free races, a free ride, the story and special races in turn, in one run of the game. It prints
// the memory that the program takes. What goes wrong, it throws.
void DriveRaces(Driver& game, int seed, int times, float longest);     // seconds, after which he has had enough of a race
