#pragma once
// `playtest script`: one thing a line. docs/playtest.md lists them.
#include "playtester/Driver.h"

// Stops at the first line that fails or logs an error, and answers "line 7, tap start: what went wrong". Empty: all went well.
std::string RunScript(Driver& game, std::string_view script, const std::filesystem::path& pictures = {});
