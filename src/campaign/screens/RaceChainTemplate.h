#pragma once
#include "engine/Object.h"

// The card of one race in a list of races.
class RaceChainTemplate : public Component
{
};
