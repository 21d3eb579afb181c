#pragma once
class DynamicModelManager;
struct ProgramOptions;

// Makes what lasts as long as the game, in the order in which it depends on each other.
void MakeGame();

void AddModels(DynamicModelManager& models);           // a step of it

// And enters the first state.
void StartGame(const ProgramOptions& options);

int EndGame(const ProgramOptions& options);            // leaves all states, the top one first; the program's exit code
