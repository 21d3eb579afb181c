#pragma once
// The race in words, in the player's language.
#include <string>

std::string RaceName();                                // of the remembered race; without one of its own, that of its kind
std::string WhyRaceIsLost();                           // "Time is up"; empty when there is nothing to add
