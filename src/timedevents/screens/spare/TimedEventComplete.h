/*
 * Holds back a finished event chapter until the player is on the map, and keeps its priority from
 * rising above EventPriority::TimedEventComplete.
 */
#pragma once
#include "guidance/Guidance.h"

class GameEvent_TimedEventComplete : public GameEvent_ChapterComplete  // pays for a chapter of an event's campaign
{
public:
    using GameEvent_ChapterComplete::GameEvent_ChapterComplete;

    int GetPriority() const override { return std::min(GameEvent_ChapterComplete::GetPriority(), EventPriority::TimedEventComplete); }
    bool IsCanShowNow(const Place& place) override { return place.IsOnMap(); }
    bool StartShow(ContextOwner& screens) override;
};
