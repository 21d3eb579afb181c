#pragma once
#include <optional>

std::optional<float> ScreenDensity();  // pixels an inch of the main screen; nothing when it does not tell, or there is none
