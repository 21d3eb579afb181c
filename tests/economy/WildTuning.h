#pragma once
#include <random>
#include <string>

struct GlobalParams;

// Writes something wild into one value, and answers with its place in the tuning's text. Empty, and nothing is changed, when the
// checks of downloaded content would refuse it.
std::string SpoilTuning(GlobalParams& params, std::mt19937& chance);
