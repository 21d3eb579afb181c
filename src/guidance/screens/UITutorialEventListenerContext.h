#pragma once
// Is made with the screens of each race, and shows nothing: it tells the running tutorial of the race's first police car.
#include "flow/ContextOwner.h"

class UITutorialEventListenerContext : public BaseContext
{
    void Awake() override;

    Subscription m_copActivated;
};
