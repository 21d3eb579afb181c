/*
 * Keeps one list of registered event systems, made on first use and never destroyed, and cleans
 * them in order of registration.
 */
#include "core/GlobalEventSystem.h"

namespace
{
std::vector<GlobalEventSystem<>*>& Systems()
{
    static auto& systems = *new std::vector<GlobalEventSystem<>*>;
    return systems;
}
}

void GlobalEventSystemMaitenance::RegisterNewEventSystem(GlobalEventSystem<>& eventSystem)
{
    Systems().push_back(&eventSystem);
}

void GlobalEventSystemMaitenance::CleanupEventSystem()
{
    for (GlobalEventSystem<>* system : Systems())
        system->CleanEventSystem();
}
