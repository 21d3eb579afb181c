/*
 * Loads vinyl pictures and their previews from the configured folders, and makes and colours the
 * material that shows a preview.
 */
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "engine/Resources.h"
#include "engine/render/Material.h"

std::shared_ptr<const Texture> VinylSystemKernel::LoadTexture(const std::string& path)
{
    return LoadResource<Texture>(VinylSystemConfig::config().texturesLocation + path);
}

std::shared_ptr<const Texture> VinylSystemKernel::LoadPreviewTexture(const std::string& path)
{
    return LoadResource<Texture>(VinylSystemConfig::config().previewsLocation + path);
}

std::shared_ptr<Material> VinylSystemKernel::CreatePreviewMaterial()
{
    const std::shared_ptr<const Material>& model = VinylSystemConfig::config().previewMaterial;
    // A copy, so that colouring one preview leaves the configured model as it was.
    return model ? std::make_shared<Material>(*model) : nullptr;
}

void VinylSystemKernel::SetupPreviewMaterial(Material& material, std::span<const Color> colors)
{
    // Two colours switch the keyword on and fill _Color0 and _Color1; one colour switches it off
    // and fills _Color0.
    material.SetKeyword(VinylSystemConfig::UI3ColorsKeyword, colors.size() > 1);
    for (size_t i = 0; i < colors.size(); ++i)
        material.SetColor(fmt::format("_Color{}", i), colors[i]);
}
