#pragma once
// News of the garage, on the global event bus.
#include "core/GlobalEventSystem.h"

struct GarageEnteredEvent {};
struct GarageExitEvent {};
struct GarageLoadedEvent {};
struct GarageCarCreatedEvent {};
struct CarStylingEvent { bool hasBegun; };             // the screen of paint or of body kits has opened, or closed
