#pragma once
#include "flow/BaseContext.h"

// A page of the settings. The scene behind it stands still.
class BaseSettingsContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
};
