#pragma once
// Names under which players know each other. No two on a server look alike, and nobody passes for a computer driver.
#include "server/Sql.h"

bool MayPlayerBeCalled(const std::string& name);
bool TakeName(Sql& sql, int64_t account, const std::string& name);     // false: another player's looks the same
void TakeAnyName(Sql& sql, int64_t account);                           // "Racer" and a number
