#pragma once
struct ProgramOptions;

// Opens everything the game stands on, runs frames until someone quits, and closes it again. Returns the exit code.
// `start` makes the first scene or asks for it.
int RunProgram(const ProgramOptions& options, void (*start)(const ProgramOptions& options));

// Seconds of play that have passed; a race counts from its own start. Pictures and --seconds go by it.
float PlayTime();
void RestartPlayTime();
