#pragma once
#include <filesystem>
#include <string_view>
#include <vector>

struct ProgramOptions;

// Opens everything the game stands on, runs frames until someone quits, and closes it again. Returns the exit code.
// `start` makes the first scene or asks for it; `end` sees the last one and says how it went.
int RunProgram(const ProgramOptions& options, void (*start)(const ProgramOptions& options), int (*end)(const ProgramOptions& options));

// Its first and last step, for whoever runs the frames himself. False, and logged, when there is no window to be had.
bool OpenProgram(const ProgramOptions& options);
void CloseProgram();

// To where the command line says. A file is replaced whole; a device, a pipe or a link is written to and stays what it is.
bool WriteOutput(const std::filesystem::path& path, std::string_view bytes);

void KeepFreedMemory();                        // first thing in main

struct FrameTimes
{
    std::vector<float> frameMs, stepMs;        // of each frame; of its fixed steps
    double wallSeconds = 0;
};
const FrameTimes& MeasuredFrames();

// Seconds of play that have passed; a race counts from its own start. Pictures and --seconds go by it.
float PlayTime();
void RestartPlayTime();
