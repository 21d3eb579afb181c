#pragma once
struct ProgramOptions;

// A stretch of road and a box on four springs: shows that picture, physics, sound, input and interface work together.
void StartFirstDrive(const ProgramOptions& options);
