#pragma once
#include "store/Store.h"

// For a deal that the player cannot pay: the shop opens on coins (Soft) or gold (Hard). Without one he is told where they come from.
void OfferTheShop(StoreItemType missing, ShopEnteredReasonType reason);
