/*
 * Creates the single kernel on demand, keeps it across scene loads and supplies the default lookup
 * of pictures by id. Until Initialize() has run, instance() returns null.
 */
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "engine/Scene.h"

static std::optional<RawVinyl> FindRawVinyl(int rawId)
{
    const std::vector<RawVinyl>& builtIn = VinylSystemConfig::config().builtInVinyls;
    const auto found = std::ranges::find(builtIn, rawId, &RawVinyl::id);
    // Hands back a copy. When two entries share an id, the first in the list wins.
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
    // Calling Initialize() again returns the existing kernel.
    return *instance();
}
