#pragma once
// Who a request comes from. Of players' tokens and secrets the database holds only hashes.
#include "server/Sql.h"

struct Account
{
    int64_t id = 0;
    std::string userId;
};

int64_t LastCopyAt(Sql& sql);                          // seconds by the server's clock; 0 when no profile was ever copied
std::string LoginTokenPrefix(Sql& sql);                // made once for each database
std::string SecretOfServer(Sql& sql);                  // the same; by it the server proves who it is, wherever it moves
std::optional<Account> AccountOfToken(Sql& sql, std::string_view svLoginToken);
void LimitSignIns(Sql& sql, int64_t account);          // of its tokens and secrets the latest stay
