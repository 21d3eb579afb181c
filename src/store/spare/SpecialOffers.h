#pragma once
// Questions about one offer by itself, apart from its group.
#include "store/SpecialOffers.h"

bool CheckOfferAvailabilityInitialConditions(const StoreItemMetaVask& item, const SpecialOfferMeta& offer, int playerLevel);

bool HasMoreActualSameCategoryOffers(const SpecialOfferMeta& offer, const std::vector<int>& shopItemIds);

// Of the Always offers and of the Progress offers, only one each may stand among those store items.
bool CheckSingletonOfferAvailabilityConditions(const SpecialOfferMeta& offer, const std::vector<int>& shopItemIds);
bool IsTimerOfferAndTimeNotOver(int shopItemId);
