#pragma once
// How the race went, and what next.
#include "engine/ui/Text.h"
#include "flow/ContextOwner.h"

class UIRaceResultContext : public BaseContext
{
protected:
    void OnActivate() override;

private:
    DESCRIBED;
    void Again();
    void Leave();

    Ref<Text> m_title{this, "title"}, m_place{this, "place"}, m_time{this, "time"}, m_speed{this, "speed"};
};
