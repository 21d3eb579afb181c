#pragma once
#include "data/tuning/GlobalParams.h"

// While it lives the values of GlobalParams.h rule, whatever the game is tuned to.
struct PlainTuning
{
    const GlobalParams tuned = std::exchange(GlobalParams::current, {});

    ~PlainTuning() { GlobalParams::current = tuned; }
};
