#pragma once
// A car that is made of parts, as it is seen.
//
//     model.LoadPart(CarPartTypes::spoiler, "race");
//     model.LoadWheel(CarWheelID::AllWheels, "Rim", "RimMesh");
//     model.SetBodyPaint(CarPaintColor(red), CarPaintType::Metallic);
//
// Parts are built over the next frames, and all that were asked for appear together. Below the car it expects the wheels of the
// physics, "WheelFL" to "WheelRR", and a "Model" in the car's own axes with "Skeleton", "Wheels" and "LiveryCollider" in it.
#include "carmodel/parts/CarBodyPart.h"
#include "carmodel/parts/CarLightsController.h"
#include "carmodel/parts/CarWheelModel.h"
#include "carmodel/vinyls/Livery.h"
#include "engine/jobs/Jobs.h"

class MeshCollider;
struct WheelDeform;

class CarModel
{
public:
    Signal<TypeID> onPartChanged;              // a part has a new instance, or was taken off
    Livery livery;

    CarModel(std::string carName, SceneObject& car, int targetLayer = -1);     // -1: the layer of cars
    CarModel(const CarModel&) = delete;
    ~CarModel();

    SceneObject& object() const { return m_skeleton.root; }
    const CarSkeleton& skeleton() const { return m_skeleton; }
    const CarWheels& carWheels() const { return m_wheels; }
    const MasterMaterials& masterMaterials() const { return m_masterMaterials; }
    MeshCollider* vinylsWrapCollider() const;
    int layer() const { return m_layer; }

    // Parts. An empty name takes one off.

    void LoadPart(TypeID type, const std::string& assetName);
    void LoadWheel(CarWheelID wheels, TypeID type, const std::string& assetName);
    bool IsLoading() const { return !m_requests.empty() || !livery.IsBaked(); }
    void Update();                             // also bakes its livery, so that new parts need not wait a frame for it
    void UpdateLevelsOfDetail();               // Update does it after every change of parts

    const ICarPart* GetPart(TypeID type) const;

    // In the model's axes: the renderers of those names in those parts, or with isExclusion in all others.
    std::shared_ptr<Mesh> GetMergedMesh(std::span<const std::string> objectNames, std::span<const TypeID> partTypes,
                                        bool isExclusion) const;

    // Wheels

    void ApplyWheelDesc(CarWheelID wheels, float discDiameter, float tireWidth, float tireProfile);
    void SetupAngularVelocityAngle(CarWheelID wheels, float angularVelocity, float deltaTime);
    void SetupTireDeformation(CarWheelID wheels, const WheelDeform* deform);   // null: in the air

    // Paint

    void SetBodyPaint(const CarPaintColor& color, CarPaintType paintType);
    void SetupCustomVectorData(Vector4 value, const std::string& property, TypeID material);
    void SetupCustomTexture(std::shared_ptr<const Texture> texture, TypeID material);
    void OverrideVinylWrapTexture(std::shared_ptr<const Texture> texture, size_t group);       // null: the livery's own again

    void SetLightsState(bool enabled, CarLightGroup group) { m_lights.SetState(enabled, group); }

    // Spare

    std::vector<TypeID> GetPartTypes() const;
    bool BodyPartHasMaterial(TypeID type, TypeID material) const;
    std::optional<Bounds> TryGetPartBounds(TypeID type) const;     // in the world, as the next
    Bounds GetBoundingBox() const;                                 // down to the ground; empty while it loads

    // These two are kept for a part that the car does not have yet.
    void SetBodyPaint(const CarPaintColor& color, CarPaintType paintType, TypeID part);
    void SetBodyPaint(const CarPaintColor& color, CarPaintType paintType, TypeID part, TypeID material);
    void SetGenericPaintColor(const CarPaintColor& color);
    void SetWheelPaint(const CarPaintColor& color, CarPaintType paintType, TypeID material, CarWheelID wheels);
    void SetGlassPaint(const CarPaintColor& color, CarPaintType paintType);
    void SetSuspensionPaint(const CarPaintColor& color, int colorIndex, TypeID part);
    void SetupCustomMatrixData(const Matrix4& value, const std::string& property, TypeID material);
    void BlinkLights(int count, CarLightGroup group) { m_lights.Blink(count, group); }

private:
    friend class CarBodyPart;

    enum class AssetRequestState { Requested, Loaded, Instanced };
    struct PartAssetRequest
    {
        ICarPart* part = nullptr;
        std::string path;
        AnyJob preparing;                      // what the template has to wait for
        AssetRequestState state = AssetRequestState::Requested;
    };

    void LoadPart(TypeID type, const std::string& assetName, CarWheelModel* wheel);
    void RemovePart(TypeID type, CarPartMap& parts);
    std::unique_ptr<ICarPart> CreatePart(TypeID type, CarWheelModel* wheel);
    void RequestAsset(ICarPart& part, const std::string& path, bool isExternal);
    void UpdateRequests();
    void OnPartLoaded(TypeID type);
    std::vector<CarBodyPart*> BodyParts() const;
    std::vector<CarWheelModel*> WheelsIn(CarWheelID wheels) const;
    void SetupBodyParts(TypeID material, const MaterialVectorSetupData& data);

    int m_layer;
    CarSkeleton m_skeleton;
    MasterMaterials m_masterMaterials;
    CarWheels m_wheels;
    CarPartMap m_partMap;
    std::vector<PartAssetRequest> m_requests;
    std::map<TypeID, std::map<TypeID, MaterialVectorSetupData>> m_paints;      // of single parts, by master material
    CarLightsController m_lights;
    Ref<LodGroup> m_lodGroup;
    bool m_isLODDirty = false;
};
