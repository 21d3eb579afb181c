#pragma once
// Holds the one worker of vinyls. It comes with the first car of parts, and outlasts every scene.
#include "carmodel/vinyls/VinylWorker.h"

class VinylSystemKernel : public Component
{
public:
    using TryGetRawLayerAction = std::function<std::optional<RawVinyl>(int rawId)>;

    // Looks in VinylSystemConfig::builtInVinyls. A designer's tool may put its own in its place.
    static TryGetRawLayerAction onTryGetRawLayerAction;

    VinylWorker worker;

    VinylSystemKernel() = default;
    VinylSystemKernel(const VinylSystemKernel&) : Component() {}       // cars are registered with one worker only

    static VinylSystemKernel& Initialize();    // makes it, unless it is there
    static VinylSystemKernel* instance();      // null until then
    void Update() override { worker.Update(); }

    // Spare

    // For showing a vinyl on a screen. Null when there is no such picture.
    static std::shared_ptr<const Texture> LoadTexture(const std::string& path);
    static std::shared_ptr<const Texture> LoadPreviewTexture(const std::string& path);
    static std::shared_ptr<Material> CreatePreviewMaterial();
    static void SetupPreviewMaterial(Material& material, std::span<const Color> colors);
};
