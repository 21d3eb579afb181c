/*
 * Describes the list of pairs for the engine and builds a fresh lookup from it at each call.
 */
#include "driving/spare/CarPairIDs.h"

DESCRIBE(CarPairIDs::Pair, FIELD(oldId), FIELD(id));
DESCRIBE(CarPairIDs, FIELD(pairs));

std::map<int, int> CarPairIDs::map() const
{
    std::map<int, int> ids;
    for (const Pair& pair : pairs)
        ids.emplace(pair.oldId, pair.id);
    return ids;
}
