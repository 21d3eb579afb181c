#pragma once
class Driver;
class FrameWatch;

// `playtest races`: the league, free races, a free ride, the story and special races in turn, in one run of the game. It prints
// the memory that the program takes. What goes wrong, it throws. The number of jerks, with a watch that sees each frame.
int DriveRaces(Driver& game, int seed, int times, float longest, FrameWatch* watch);   // seconds, after which he has had enough of a race
