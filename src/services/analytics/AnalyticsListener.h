#pragma once
#include "engine/Object.h"

// Tells the analytics of the game's start, and of what it hears on the event bus and from the adverts.
class AnalyticsListener : public Component
{
    void Awake() override;
    void Start() override;
    Task AwaitServer();

    template<class Event>
    void Hear(void (*send)(const Event&));

    Subscriptions m_subscriptions;
};
