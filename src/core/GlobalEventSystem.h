#pragma once
// The global event bus: one channel for each type of event record. Who has news raises it, whoever cares subscribes.
//
//     m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { Hide(); });
//     GlobalEventSystem<CarSaleEvent>::Raise({.id = 7});
//
// A raise calls every subscriber at once, in the order of subscription, and an exception of one reaches the raiser.
// Events stand in their subsystem's own header (race/RaceEvents.h). What one points to is only good during the call.
#include "engine/Signal.h"

struct GlobalEventSystemMaitenance     // of all channels
{
    static void RegisterNewEventSystem(void (*cleanEventSystem)()) { Systems().push_back(cleanEventSystem); }

    // Spare
    static void CleanupEventSystem()   // ends every subscription
    {
        for (const auto cleanEventSystem : Systems())
            cleanEventSystem();
    }

private:
    static std::vector<void (*)()>& Systems()
    {
        static auto& systems = *new std::vector<void (*)()>;
        return systems;
    }
};

template<class T>
class GlobalEventSystem
{
public:
    [[nodiscard]] static Subscription Subscribe(Handler<const T&> handler) { return Channel().Subscribe(handler); }
    static void Raise(const T& eventData) { Channel().Raise(eventData); }
    static void CleanEventSystem() { Channel().Clear(); }

private:
    static Signal<const T&>& Channel()
    {
        static Signal<const T&>& channel = Create();
        return channel;
    }

    static Signal<const T&>& Create()
    {
        GlobalEventSystemMaitenance::RegisterNewEventSystem(&CleanEventSystem);
        return *new Signal<const T&>;                                  // never destroyed: static objects may outlive it
    }
};
