#pragma once
#include "engine/Object.h"

// For a toggle in a list of rims: takes its change and does nothing.
class RimSelectionTemplate : public Component
{
public:
    void OnToggle(bool) {}
};
