#include "engine/Scene.h"
#include "vehicle/Surfaces.h"

REZOWheelsBurnoutData::REZOWheelsBurnoutData()
{
    emissionRate = 60;
    minSize = 0.3f, maxSize = 0.4f;
    minLifeTime = 0.8f, maxLifeTime = 1.6f;
    minAngularVelocity = 0, maxAngularVelocity = 1000;
}

REZOWheelTiresSparkData::REZOWheelTiresSparkData()
{
    emissionRate = 300;
    minSize = 0.01f, maxSize = 0.02f;
    minLifeTime = 0.08f, maxLifeTime = 0.16f;
    velocityScale = 0.01f, inheritVelocity = 0.35f;
    velocityNormalFactor = 0;
}

std::vector<const REZOSurfaceTemplate*> RezoSurfaceManager::GetAllForCurrentScene()
{
    std::vector<const REZOSurfaceTemplate*> used;
    for (const REZOSurface* surface : FindComponents<REZOSurface>())
        if (const REZOSurfaceTemplate* kind = surface->GetTemplate(); kind && std::ranges::find(used, kind) == used.end())
            used.push_back(kind);
    return used;
}
