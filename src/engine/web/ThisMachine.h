#pragma once
// Other programs on the player's machine listen there too, and trust whoever can reach them.
#include <string>

bool IsOnThisMachine(const std::string& url);          // by its host
