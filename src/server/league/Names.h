#pragma once
// Names under which players know each other. No two on a server look alike, and nobody passes for a computer driver.
#include "server/Sql.h"

bool MayPlayerBeCalled(const std::string& name);
bool TakeName(Sql& sql, int64_t account, const std::string& name);     // false: another player's looks the same
void NameAnew(Sql& sql, int64_t account, const std::string& wish);     // that, or one like it, or "Racer" and a number
void NameWhoHasNone(Sql& sql);                                         // of a server from a time when names were not looked at
void NameAllAnew(Sql& sql);                                            // after a change of what looks alike; the oldest account keeps its name
