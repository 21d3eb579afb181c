#pragma once
// `playtest haste`: on each screen, each control in turn is pressed, and then pressed on and on without a look.
#include "playtester/Driver.h"

// Of all samples, or of those whose names begin with one of these. Whether only first presses have cost anything.
bool PressInHaste(DriverOptions options, const std::vector<std::string>& names);
