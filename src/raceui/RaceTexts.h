#pragma once
// The race in words, in the player's language.
#include <string>

std::string RaceName();                                // of the remembered race; without one of its own, that of its kind
std::string RaceTarget();                              // what he has to do in it
std::string WhyRaceIsLost();                           // as its mode says: "Time is up"; may be empty
std::string RaceResultRemark();                        // that, or his place and time
std::string MaxCarClassText(int carClass);             // of a race that does not take every car
