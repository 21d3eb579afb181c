#pragma once
struct ProgramOptions;

// Opens the player's stores and log. False when another game runs on them.
bool OpenDataFolder();

void TellGameIsRunning(const ProgramOptions& options);     // in place of the game's start: a notice, from which one can only quit
