#pragma once
// The server keeps the player's progress. The profile keeps only what is on its way between the two, so that neither a lost
// answer nor a kill takes anything from him. Each server has a record of its own.
#include "core/SaveData.h"
#include "timedevents/TimedEvent.h"

struct TimedEventSaveData : SaveDataBase
{
    struct TimedEventEndedInfo
    {
        int eventId = 0;
        bool success = false;
    };

    struct BoughtGold
    {
        int value = 0;
        std::string requestId, transaction;
    };

    TimedEventPtr currentEvent;                        // both as older versions kept them, until the server has taken over
    std::vector<TimedEventEndedInfo> endedEvents;

    std::vector<BoughtGold> boughtGold;                // paid for, and not yet in an event's wallet
    std::vector<RestTeRewardDescribed> unconfirmedRewards;             // of days; their items are still to be granted
    TimedEventPtr closingEvent;                        // the server may have closed it, and its reward is still to be granted
    int64_t takenFromHome = 0;                         // EventAtHomeSaveData::endsAt of the one that this server was last shown

    TimedEventPtr Logic_GetEventState() const { return currentEvent; }
    void Logic_SetEventState(TimedEventPtr event);
    void SetClosingEvent(TimedEventPtr event);

    void OnMigrate() override { Save(); }
    void Save() override;                              // may drop rewards

    // Spare: spare/TimedEvent.cpp
    void Clear();
};

struct EventAtHomeSaveData : SaveDataBase              // the running one of the game's own server, for others that he joins meanwhile
{
    TimedEventPtr event;                               // null without one
    int64_t endsAt = 0;                                // Time::UtcTicks
};
