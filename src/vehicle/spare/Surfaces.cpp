#include "engine/Scene.h"
#include "vehicle/Surfaces.h"

std::vector<const REZOSurfaceTemplate*> RezoSurfaceManager::GetAllForCurrentScene()
{
    std::vector<const REZOSurfaceTemplate*> used;
    for (const REZOSurface* surface : FindComponents<REZOSurface>())
        if (const REZOSurfaceTemplate* kind = surface->GetTemplate(); kind && std::ranges::find(used, kind) == used.end())
            used.push_back(kind);
    return used;
}
