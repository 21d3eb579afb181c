#pragma once
#include <functional>

class DynamicModelManager;
struct ProgramOptions;

// Makes what lasts as long as the game, in the order in which it depends on each other.
void MakeGame(bool guided = false, bool hasServerToldTuning = false, const std::function<void()>& editTables = {});

void AddModels(DynamicModelManager& models);           // a step of it

// And enters the first state.
void StartGame(const ProgramOptions& options);

// Leaves all states, the top one first, and ends all services. The game may start again afterwards. The program's exit code.
int EndGame(const ProgramOptions& options);
