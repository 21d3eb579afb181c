#pragma once
// Where the player is (on the world map, in a race, on the way there), and the screens that he sees.
#include "flow/ContextOwner.h"
#include "flow/GameManager.h"
#include "flow/States.h"
