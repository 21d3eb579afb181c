#pragma once
// What a purchase is about, where the item alone does not say. It travels as JSON text.
#include "timedevents/TimedEvents.h"

struct PurchaseMetaInfo
{
    std::string purchaseId;
    int carId = 0;
    int timedEventId = -1;
    std::optional<TimedEventEventCarProfile> timedEventCarProfile;

    static std::string Create(int carId, int timedEventId = -1, std::optional<TimedEventEventCarProfile> profile = {});
    static std::optional<PurchaseMetaInfo> Parse(std::string_view json);               // none for an empty or damaged text
};
