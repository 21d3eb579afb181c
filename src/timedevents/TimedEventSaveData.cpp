/*
 * Describes how the profile's records are stored and keeps them small: both setters end in Save,
 * which trims the unconfirmed rewards before the base class saves.
 */
#include "timedevents/TimedEventSaveData.h"

DESCRIBE(TimedEventSaveData::TimedEventEndedInfo, STORED_AS("SaveData.TimedEventSaveData+TimedEventEndedInfo"), FIELD(eventId),
         FIELD(success));
DESCRIBE(TimedEventSaveData::BoughtGold, STORED_AS("SaveData.TimedEventSaveData+BoughtGold"), FIELD(value), FIELD(requestId),
         FIELD(transaction));
DESCRIBE(TimedEventSaveData, STORED_AS("SaveData.TimedEventSaveData"), BASE(SaveDataBase), FIELD(currentEvent), FIELD(endedEvents),
         FIELD(boughtGold), FIELD(unconfirmedRewards), FIELD(closingEvent), FIELD(takenFromHome));
DESCRIBE(EventAtHomeSaveData, STORED_AS("SaveData.EventAtHomeSaveData"), BASE(SaveDataBase), FIELD(event), FIELD(endsAt));

void TimedEventSaveData::Save()
{
    constexpr size_t mostRewards = 100;                // an event has three days
    // New rewards are appended and resize cuts at the end, so of 103 the first 100 stay and the
    // latest three are lost.
    if (unconfirmedRewards.size() > mostRewards)
        unconfirmedRewards.resize(mostRewards);
    for (RestTeRewardDescribed& owed : unconfirmedRewards)
        owed.reward.DropExcess();
    SaveDataBase::Save();
}

void TimedEventSaveData::Logic_SetEventState(TimedEventPtr event)
{
    currentEvent = std::move(event);
    Save();
}

// Null strikes the event out, and that is saved at once too.
void TimedEventSaveData::SetClosingEvent(TimedEventPtr event)
{
    closingEvent = std::move(event);
    Save();
}
