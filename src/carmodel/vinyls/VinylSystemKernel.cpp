#include "carmodel/vinyls/VinylSystemKernel.h"
#include "engine/Scene.h"

static std::optional<RawVinyl> FindRawVinyl(int rawId)
{
    const std::vector<RawVinyl>& builtIn = VinylSystemConfig::config().builtInVinyls;
    const auto found = std::ranges::find(builtIn, rawId, &RawVinyl::id);
    return found == builtIn.end() ? std::nullopt : std::optional(*found);
}

VinylSystemKernel::TryGetRawLayerAction VinylSystemKernel::onTryGetRawLayerAction = FindRawVinyl;

static Ref<VinylSystemKernel>& TheVinylKernel()
{
    static auto& kernel = *new Ref<VinylSystemKernel>;
    return kernel;
}

VinylSystemKernel* VinylSystemKernel::instance()
{
    return TheVinylKernel().get();
}

VinylSystemKernel& VinylSystemKernel::Initialize()
{
    if (!instance())
    {
        SceneObject& object = NewObject("VinylsSystemKernel");
        KeepAcrossLoads(object);
        TheVinylKernel() = object.Add<VinylSystemKernel>();
    }
    return *instance();
}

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
    return model ? std::make_shared<Material>(*model) : nullptr;
}

void VinylSystemKernel::SetupPreviewMaterial(Material& material, std::span<const Color> colors)
{
    material.SetKeyword(VinylSystemConfig::UI3ColorsKeyword, colors.size() > 1);
    for (size_t i = 0; i < colors.size(); ++i)
        material.SetColor(fmt::format("_Color{}", i), colors[i]);
}
