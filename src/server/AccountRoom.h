#pragma once
// What becomes of accounts when the database has reached the size that its owner allows.
//
// The address whose accounts hold the most makes room first, and of them who came on the fewest days, or has been away for the
// longest. Signing up and coming back cost nothing, so whoever fills a server with accounts only pushes out his own.
#include "server/Sql.h"

extern const char* const accountRoomTables;

void LimitDatabase(Sql& sql, int64_t mostBytes);       // as large as it is, if it is larger already
void ForgetAccount(Sql& sql, int64_t account);
void NoteVisit(Sql& sql, int64_t account, std::string_view address, int64_t now);     // seconds
bool MakeRoomFor(Sql& sql, int64_t account);           // after SqlFull; false when it is the disk that is full
