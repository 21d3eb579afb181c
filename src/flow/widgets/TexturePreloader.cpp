#include "flow/widgets/TexturePreloader.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "foundation/Pools.h"

void TexturePreloader::Awake()
{
    s_instance = this;
    onPoolItemMade = PreloadObject;
}

void TexturePreloader::PreloadObject(const SceneObject& root)
{
    if (!s_instance || GetGraphicsBackend() == GraphicsBackend::None)
        return;
    if (!s_instance->m_target)
        s_instance->m_target = std::make_shared<RenderTexture>(4, 4);
    for (const MeshRenderer* renderer : root.GetAllInChildren<MeshRenderer>(true))
        for (int part = 0; renderer->mesh && !renderer->materials.empty() && part < renderer->mesh->SubMeshCount(); ++part)
            if (const auto& shared = renderer->materials[std::min(size_t(part), renderer->materials.size() - 1)])
            {
                Material material = *shared;
                DrawMesh(*renderer->mesh, {}, material, part, nullptr, s_instance->m_target.get());
            }
}
