#pragma once
#include <string_view>

// By the game's own rule, and so that everybody can see who it is: not a name of blanks, nor one that looks like a computer driver's.
bool MayPlayerBeCalled(std::string_view name);
