#pragma once
// `playtest screens`: every screen is opened by its samples, looked at and tried.
#include "playtester/Driver.h"

struct ScreenSampleEntry;

constexpr float longestSample = 600;                   // seconds, until it has opened

// Opens the sample in a game that has just started, and tells what is wrong with it, a line for each mistake.
// `look` runs the one frame in which it has come to rest, before any key is tried on it.
std::vector<std::string> CheckSample(Driver& game, const ScreenSampleEntry& sample, const std::function<void()>& look = {});

// The classes in these sources that derive from BaseContext and have no sample. One that others derive from, or whose
// name begins with Base, needs none.
std::vector<std::string> ScreensWithoutSample(const std::filesystem::path& sources);

// Of all samples, or of those whose names begin with one of these. Without a folder nothing is drawn. Whether all is well.
bool CheckScreens(DriverOptions options, const std::vector<std::string>& names, const std::filesystem::path& pictures);
std::vector<const ScreenSampleEntry*> ChooseSamples(const std::vector<std::string>& names);
