#pragma once
// What timed events put into the queue of notifications. None outlasts a restart: the server tells anew what is due.
#include "flow/AppearDelay.h"
#include "guidance/Guidance.h"
#include "timedevents/TimedEvent.h"

class GameEvent_TimedEventEnterBanner : public GameNotifyEvent         // invites to an event that waits
{
public:
    int GetPriority() const override { return 4600; }
    bool IsNeedAddToQueue(const Queue&, Queue&) const override;
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;

private:
    AppearDelay m_delay;
};

class GameEvent_TimedEventDayComplete : public GameNotifyEvent
{
public:
    GameEvent_TimedEventDayComplete(TimedEventPtr eventData, int dayNumber, DropReward reward)
        : m_eventData(std::move(eventData)), m_dayNumber(dayNumber), m_reward(std::move(reward)) {}

    std::string ToString() const override { return "[GameEvent_TimedEventDayComplete: day " + std::to_string(m_dayNumber) + "]"; }
    int GetPriority() const override { return EventPriority::TimedEventDayComplete; }
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;

private:
    TimedEventPtr m_eventData;
    int m_dayNumber;
    DropReward m_reward;
};

class GameEvent_TimedEventOpenDay : public GameNotifyEvent             // back on the event's map, that day opens
{
public:
    static void QueueAlone(int dayNumber, int stageNumber);            // in place of those that wait

    GameEvent_TimedEventOpenDay(int dayNumber, int stageNumber) : m_dayNumber(dayNumber), m_stageNumber(stageNumber) {}

    std::string ToString() const override { return "[GameEvent_TimedEventContinueCampaign]"; }
    int GetPriority() const override { return EventPriority::TimedEventContinueCampaign; }
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;

private:
    int m_dayNumber, m_stageNumber;
};
