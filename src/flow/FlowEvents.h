#pragma once
// News of states and screens, on the global event bus.
#include "core/GlobalEventSystem.h"

struct UiGoBackAvailabilityChangedEvent { bool canGoBack; };
struct UiPreBackEvent { bool canGoBack; };
struct UiTopContextChangedEvent {};
struct GamePausedEvent { bool isPaused; };
