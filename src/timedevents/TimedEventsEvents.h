#pragma once
// News of timed events, on the global event bus.
#include "core/GlobalEventSystem.h"

struct TimedEventWrapper;

struct TimedEventUpdatedEvent { const TimedEventWrapper* eventFullData; };
struct TimedEventResourcesSoftChangedEvent { int value; };
struct TimedEventResourcesHardChangedEvent { int value; };
struct TimedEventResourcesTicketsChangedEvent { int value; int max; };
