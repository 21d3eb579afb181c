#pragma once
// The race in words, in the player's language.
#include <string>

enum class StageType : int;

std::string StageTypeText(StageType type, const char* what);   // its "caption", "description" or "target"
std::string RaceName();                                // of the remembered race; without one of its own, that of its kind
std::string WhyRaceIsLost();                           // "Time is up"; empty when there is nothing to add
