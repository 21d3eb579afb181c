#pragma once
// What is paid only once in a player's life, and what he brings along: he cannot come back for it at home.
#include <vector>

class ISchema;

// The game's own rows stay in the tables that a server has replaced, and none of them is worth less than before. New rows are
// the server's alone.
void KeepOwnWorth(const std::vector<ISchema*>& downloaded);
