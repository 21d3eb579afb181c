#include "store/PurchaseMetaInfo.h"
#include "engine/Json.h"

DESCRIBE(PurchaseMetaInfo, FIELD(purchaseId), FIELD(carId), FIELD(timedEventId), FIELD(timedEventCarProfile));

std::string PurchaseMetaInfo::Create(int carId, int timedEventId, std::optional<TimedEventEventCarProfile> profile)
{
    return ToJson(PurchaseMetaInfo{.carId = carId, .timedEventId = timedEventId, .timedEventCarProfile = std::move(profile)});
}

std::optional<PurchaseMetaInfo> PurchaseMetaInfo::Parse(std::string_view json)
{
    PurchaseMetaInfo info;
    return !json.empty() && FromJson(json, info) ? std::optional(info) : std::nullopt;
}
