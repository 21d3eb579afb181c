#pragma once
#include "server/Routes.h"

struct StoreItemMetaVask;

// For requests that hand out what was bought: marks the account's oldest delivered purchase that fits as used, and returns its
// item. Null when there is none. A request that is refused afterwards leaves it unused.
const StoreItemMetaVask* UseDeliveredPurchase(Call& call, const std::function<bool(const StoreItemMetaVask&)>& fits);
