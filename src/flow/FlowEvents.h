#pragma once
// News of states and screens, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <typeinfo>

struct UiGoBackAvailabilityChangedEvent { bool canGoBack; };
struct UiPreBackEvent { bool canGoBack; };
struct UiTopContextChangedEvent {};
struct GamePausedEvent { bool isPaused; };
struct GameStateViewReadyEvent { const std::type_info* stateType; };
