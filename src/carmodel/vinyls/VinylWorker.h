#pragma once
// Bakes liveries: draws the car's panels flat, where their second uvs say, and throws up to four layers onto them in each draw.
#include "carmodel/vinyls/Livery.h"
#include "carmodel/vinyls/VinylSystemConfig.h"
#include "carmodel/vinyls/VinylTextures.h"
#include "engine/render/Material.h"
#include <functional>

class CarModel;
class Mesh;

// The layers of one draw. A symmetric one takes two of its slots.
struct LayerBatch
{
    std::vector<const LiveryLayer*> layers;
    int slots = 0;
    bool isOneColor = true;

    int passId() const { return 2 * (slots - 1) + (isOneColor ? 0 : 1); }      // which form of the shader draws it
};

// Those of one wrap group, in their order.
std::vector<LayerBatch> BatchLayers(const LiveryLayers& layers, int group);

// From the car's axes into the layer's box, which reaches from -0.5 to 0.5.
Matrix4 GetRenderMatrix(const LiveryLayer& layer, bool mirror, bool usesFlippedTexture);

class VinylWorker
{
public:
    enum class ClearMode { None, ByMesh, Full };       // what is wiped first: nothing, what the meshes cover, all
    using GroupMeshes = std::vector<std::shared_ptr<const Mesh>>;

    VinylTextures textures;

    void Register(CarModel& car);
    void Unregister(CarModel& car);

    void Update();                             // each frame
    void Update(CarModel& car);                // bakes what is out of date, unless pictures or parts are still coming
    bool Bake(const GroupMeshes& meshes, Livery& livery, ClearMode clearMode);         // false: it has to wait

    // Spare: spare/VinylWorker.cpp. While a car is edited its merged meshes are kept between bakes.
    void StartEditMode(CarModel& car);         // throws unless it is registered
    void CompleteEditMode();
    CarModel* editingCar() const { return m_editingCar; }

private:
    void CheckoutLayerChanges(LiveryLayer& layer);
    bool RequestTextures(const LiveryLayers& layers);  // whether any is still loading
    void FillPropertyBlock(ShaderValues& block, int slot, const LiveryLayer& layer, bool mirror);
    void BakeGroup(const Mesh& mesh, const std::vector<LayerBatch>& batches, RenderTexture& target, ClearMode clearMode);

    std::vector<CarModel*> m_cars;
    std::map<int, RawVinyl> m_rawVinyls;       // those that were looked up, by id
    CarModel* m_editingCar = nullptr;
    GroupMeshes m_editingMeshes;
};
