#pragma once
// A race straight from the command line.
struct ProgramOptions;

void StartRaceFromOptions(const ProgramOptions& options);
int EndRaceFromOptions(const ProgramOptions& options);   // writes the report; the program's exit code
