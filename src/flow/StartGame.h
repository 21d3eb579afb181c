#pragma once
struct ProgramOptions;

// Makes what lasts as long as the game, in the order in which it depends on each other, and enters the first state.
void StartGame(const ProgramOptions& options);
