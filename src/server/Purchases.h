#pragma once
#include "server/Routes.h"

struct StoreItemMetaVask;

// Notes what the game shows as paid for and delivered. A server that has lost its data, went back to a backup or is new to the player
// knows nothing of it, so each request that needs a purchase shows it again. Returns what is wrong with it, or null.
const char* TakePurchase(Call& call, const std::string& transaction);

// Of two accounts that become one: the latest, as many as an account may have.
void MovePurchases(Sql& sql, int64_t from, int64_t to);

// Of all subscriptions that the account has shown, by the server's clock in seconds. Nothing when there was none.
std::optional<int64_t> SubscribedUntil(Call& call);

// For requests that hand out what was bought: marks the account's oldest delivered purchase that fits as used, and returns its
// item. Null when there is none. A request that is refused afterwards leaves it unused.
const StoreItemMetaVask* UseDeliveredPurchase(Call& call, const std::function<bool(const StoreItemMetaVask&)>& fits);
