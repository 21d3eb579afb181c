#pragma once
#include "flow/GameNotifyEvent.h"

struct GameNotifyEventFabric
{
    // The event that was saved so. Null for one that does not outlast a run; an unknown one is logged too.
    static std::shared_ptr<GameNotifyEvent> Create(const GameEventSaveData& block);
};
