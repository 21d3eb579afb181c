#pragma once
// The global event bus: one channel for each type of event record. Who has news raises it, whoever cares subscribes.
//
//     m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { Hide(); });
//     GlobalEventSystem<CarSaleEvent>::Raise({.id = 7});
//
// A raise calls every subscriber at once, in the order of subscription, and an exception of one reaches the raiser.
// Events stand in their subsystem's own header (race/RaceEvents.h). What one points to is only good during the call.
#include "engine/Signal.h"

template<class T = void>
class GlobalEventSystem;

template<>
class GlobalEventSystem<void>     // what all channels have in common
{
public:
    virtual ~GlobalEventSystem() = default;
    virtual void CleanEventSystem() = 0;
};

struct GlobalEventSystemMaitenance
{
    static void RegisterNewEventSystem(GlobalEventSystem<>& eventSystem);
    static void CleanupEventSystem();       // ends every subscription; the game never does, tests do
};

template<class T>
class GlobalEventSystem : public GlobalEventSystem<>
{
public:
    [[nodiscard]] static Subscription Subscribe(Handler<const T&> handler) { return Instance().m_signal.Subscribe(handler); }
    static void Raise(const T& eventData) { Instance().m_signal.Raise(eventData); }
    void CleanEventSystem() override { m_signal.Clear(); }

private:
    GlobalEventSystem() { GlobalEventSystemMaitenance::RegisterNewEventSystem(*this); }

    static GlobalEventSystem& Instance()
    {
        static GlobalEventSystem& instance = *new GlobalEventSystem;   // never destroyed: static objects may outlive it
        return instance;
    }

    Signal<const T&> m_signal;
};
