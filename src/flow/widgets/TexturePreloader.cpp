#include "flow/widgets/TexturePreloader.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"

void TexturePreloader::Awake()
{
    s_instance = this;
}

void TexturePreloader::PreloadObject(const SceneObject& root)
{
    if (!s_instance || GetGraphicsBackend() == GraphicsBackend::None)
        return;
    if (!s_instance->m_target)
        s_instance->m_target = std::make_shared<RenderTexture>(4, 4);
    for (const MeshRenderer* renderer : root.GetAllInChildren<MeshRenderer>(true))
    {
        if (!renderer->mesh || renderer->materials.empty())
            continue;
        for (size_t part = 0; part < renderer->mesh->subMeshes.size(); ++part)
            if (const auto& shared = renderer->materials[std::min(part, renderer->materials.size() - 1)])
            {
                Material material = *shared;
                DrawMesh(*renderer->mesh, {}, material, int(part), nullptr, s_instance->m_target.get());
            }
    }
}
