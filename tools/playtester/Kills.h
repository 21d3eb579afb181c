#pragma once
#include <filesystem>

// Plays a career that is killed again and again, as by a crash or a power button, and goes on from what was saved. Throws when
// a profile is damaged, or is none that the player has had: a car without its price, a reward without its note.
void PlayAndKill(const std::filesystem::path& data, int seed, int kills);
