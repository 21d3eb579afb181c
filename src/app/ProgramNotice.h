#pragma once
struct ProgramOptions;

// In place of the game's start: a notice, from which one can only quit.
void TellGameIsRunning(const ProgramOptions& options);
void TellGameHasCrashed(const ProgramOptions& options);
