#pragma once
// Whether a car can have driven the run that a game claims. The server does not drive it again.
struct ComputerField;
struct GhostData;

// Why nobody can have driven so; null when somebody can.
const char* DoubtAboutRun(const GhostData& run, int trackId, const ComputerField& computers);
