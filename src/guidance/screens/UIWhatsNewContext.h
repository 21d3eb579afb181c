#pragma once
// Tells once what an update has brought: the text "#whats_new_text".
#include "flow/ContextOwner.h"

class UIWhatsNewContext : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }
    bool shouldPauseMainRender() const override { return true; }
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    DESCRIBED;
    void GoButton();
};
