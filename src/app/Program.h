#pragma once
#include <vector>

struct ProgramOptions;

// Opens everything the game stands on, runs frames until someone quits, and closes it again. Returns the exit code.
// `start` makes the first scene or asks for it; `end` sees the last one and says how it went.
int RunProgram(const ProgramOptions& options, void (*start)(const ProgramOptions& options), int (*end)(const ProgramOptions& options));

struct FrameTimes
{
    std::vector<float> frameMs, stepMs;        // of each frame; of its fixed steps
    double wallSeconds = 0;
};
const FrameTimes& MeasuredFrames();

// Seconds of play that have passed; a race counts from its own start. Pictures and --seconds go by it.
float PlayTime();
void RestartPlayTime();
