#include "timedevents/TimedEvents.h"
#include "engine/Describe.h"

DESCRIBE(TimedEventMeta, FIELD(id), FIELD(minGameVersion), FIELD(nameTag), FIELD(campaignId), FIELD(durationInSeconds),
         FIELD(firstEntryMonologueId), FIELD(contentId), FIELD(endedOfferMinDay));
