/*
 * Turns what is known about a purchase into one JSON text and back, both by the field list below.
 */
#include "store/PurchaseMetaInfo.h"
#include "engine/PlainJson.h"

DESCRIBE(PurchaseMetaInfo, FIELD(purchaseId), FIELD(carId), FIELD(timedEventId), FIELD(timedEventCarProfile));

std::string PurchaseMetaInfo::Create(int carId, int timedEventId, std::optional<TimedEventEventCarProfile> profile)
{
    return ToPlainJson(PurchaseMetaInfo{.carId = carId, .timedEventId = timedEventId, .timedEventCarProfile = std::move(profile)});
}

std::optional<PurchaseMetaInfo> PurchaseMetaInfo::Parse(std::string_view json)
{
    // Whatever a failed read leaves in it is dropped with it.
    PurchaseMetaInfo info;
    return !json.empty() && FromPlainJson(json, info) ? std::optional(info) : std::nullopt;
}
