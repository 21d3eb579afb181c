#pragma once
// News of how cars look, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <string>

struct CarCustomizationCarUpdated { int carId; };
struct CustomizationCarColorChangedEvent { int carId; std::string color; };
