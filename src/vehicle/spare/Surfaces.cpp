/*
 * Gives two effect records their starting values and answers two questions about the surfaces in
 * the scene: which templates they use, and how much memory their collision meshes take. Both
 * answers come from a fresh walk over the REZOSurface components, so nothing is remembered between
 * calls.
 */
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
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
    // A surface without a template is skipped, and a shared template is listed once, at the place
    // of its first surface.
    for (const REZOSurface* surface : FindComponents<REZOSurface>())
        if (const REZOSurfaceTemplate* kind = surface->GetTemplate(); kind && std::ranges::find(used, kind) == used.end())
            used.push_back(kind);
    return used;
}

void RezoSurfaceManager::LogMemUsage()
{
    size_t vertices = 0, normals = 0, indices = 0;
    for (const REZOSurface* surface : FindComponents<REZOSurface>())
        if (const MeshCollider* collider = surface->Get<MeshCollider>(); collider && collider->mesh)
        {
            vertices += collider->mesh->positions.size();
            normals += surface->smoothNormals().size();
            for (const std::vector<uint32_t>& triangles : collider->mesh->subMeshes)
                indices += triangles.size();
        }
    // Twelve bytes for a position or a normal, four for an index: 1000 vertices, 1000 normals and
    // 3000 indices make 36 000 bytes, about 0.034 mb.
    const float megabytes = float(vertices * 12 + normals * 12 + indices * 4) / 1024 / 1024;
    LogInfo(fmt::format("REZOSurfaceManager: total {} mb, vertices {}, triangles {}", megabytes, vertices, indices));
}
