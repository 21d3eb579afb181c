#pragma once
// content/CarModelConfig.json: which kinds of parts there are, where they are found, and what their shaders call things.
#include "carmodel/parts/CarPaint.h"
#include "core/Layers.h"
#include <functional>

class Material;
class MeshRenderer;
class SceneObject;

struct MaterialFloatProperty
{
    std::string name;
    int componentIndex = -1;                   // 0 to 3: that number of a vector

    void Set(ShaderValues& values, float value) const;
};

struct MaterialArrayProperty
{
    std::string name;
    bool emulated = false;                     // the shader has name0, name1, ... in place of an array

    void Set(ShaderValues& values, std::span<const Vector4> vectors) const;
};

struct PartDefinition
{
    enum class BehaviourType { Body, BlobShadow, Suspension, Rim, Tire, BrakeRotor, BrakeCaliper };

    std::string type;
    std::string locationFormat;                // {0}: the part's name, {1}: the car's
    BehaviourType behaviourType = BehaviourType::Body;
    bool useModelRoot = false;                 // once, as it stands, and not at its places on the skeleton
};

// Gives a renderer its master material by its name.
struct PartMaterialDefinition
{
    enum class MatchMethod { Equals, Contains, StartWith, EndWith };

    std::string namePattern;
    MatchMethod matchMethod = MatchMethod::Equals;
    bool useMaterialName = false;
    std::string masterMaterialType;
    int maxLodLevel = 0;
    bool noShadows = false;
};

struct MasterMaterialDefinition
{
    enum class Ability { PrimaryColor = 1, SecondaryColor = 2, ThirdColor = 4, PaintType = 8, Glass = 16, Livery = 32, Lights = 64 };

    std::string type;
    std::shared_ptr<const Material> material;  // null: renderers keep theirs, which wears the skin of their car
    std::vector<Ability> abilities;

    bool Has(Ability ability) const { return std::ranges::find(abilities, ability) != abilities.end(); }
};

struct CarModelConfig
{
    // Wheel parts are modelled at this size, and scaled from it.
    static constexpr float DefaultRimDiameter = 18, DefaultRimWidth = 8;       // inches
    static constexpr float DefaultTireWidth = 225, DefaultTireHeight = 50;     // mm, and per cent of that
    static constexpr float DefaultBrakeRotorSize = 240, DefaultBrakeToRimSizeRatio = 0.67f;    // mm across; of the rim
    static constexpr float StubAxleOffset = 75, SpacerOffset = 0;              // mm
    static constexpr float Inch2Unit = 0.0254f, Unit2Inch = 39.37008f;
    static constexpr float InvBlobShadowScaleX = 1.6666666f, InvBlobShadowScaleY = 1.9025877f;     // times track and wheelbase

    static constexpr TypeID BodyName = "body", GlassName = "glass", BodyNoliveryName = "body_nolivery",
                            BodyStitchesName = "body_stitches", GenericsName = "generic", LightsName = "lights";
    static constexpr TypeID PaintedNames[] = {BodyName, BodyStitchesName, BodyNoliveryName};
    static constexpr const char* WheelTransformNames[] = {"WheelFL", "WheelFR", "WheelRL", "WheelRR"};

    std::string materialColorProperty, materialSecondaryColorProperty, materialThirdColorProperty, materialLiveryTextureProperty;
    MaterialFloatProperty materialRoughnessProperty, materialMetalnessProperty, materialClearcoatProperty, materialAlphaProperty;
    MaterialArrayProperty tireParamsProperty;
    std::string wheelAngularVelocityProperty;
    MaterialFloatProperty drivingLightsProperty, brakingLightsProperty, reversingLightsProperty, turningLightsProperty;
    float drivingLightIlluminance = 7, brakingLightIlluminance = 7, reversingLightIlluminance = 2.5f, turningLightIlluminance = 3.5f;
    std::shared_ptr<const Material> wheelMotionProxyMaterial;
    float wheelMotionAngularVelocityScale = 0;         // a wheel's spin comes divided by the physics step; this undoes it
    float wheelMotionAngularVelocityMin = 0;           // before the scale
    int carLayerID = LayerCars;
    std::vector<MasterMaterialDefinition> masterMaterialDefinitions;
    CarPaintUtility carPaintUtility;
    std::vector<PartDefinition> partDefinitions;
    std::vector<PartMaterialDefinition> partMaterialDefinitions;       // the first that matches holds
    bool asyncLoading = true;
    float maxInstantiateTimePerUpdate = 0.002f;        // seconds
    std::vector<std::string> additionalScripts;        // components for every part, named as in templates
    std::vector<float> lodGroupPercentages;            // share of the picture's height at which each level ends

    // Only a designer's tool sets it. Without it a part that is named by an absolute path is refused.
    static inline std::function<std::shared_ptr<const SceneObject>(const std::string& path)> ExternalLoader;
    static inline bool forcedSyncLoading = false;

    static const CarModelConfig& config();             // throws when the file is missing or names a type twice

    const PartDefinition* FindPart(TypeID type) const;
    const MasterMaterialDefinition* FindMasterMaterial(TypeID type) const;
    const PartMaterialDefinition* FindRule(const MeshRenderer& renderer) const;
    bool IsAsyncLoadingActive() const { return asyncLoading && !forcedSyncLoading; }
    void AddScripts(SceneObject& part) const;

    // Spare
    bool IsPartInModelRoot(TypeID type) const { return FindPart(type) && FindPart(type)->useModelRoot; }
    const std::string* TryGetPartLocationFormat(TypeID type) const { return FindPart(type) ? &FindPart(type)->locationFormat : nullptr; }
};

// While one lives, parts are on the car as soon as they are asked for.
class LoadingPartsAtOnce
{
public:
    LoadingPartsAtOnce() : m_before(std::exchange(CarModelConfig::forcedSyncLoading, true)) {}
    LoadingPartsAtOnce(const LoadingPartsAtOnce&) = delete;
    ~LoadingPartsAtOnce() { CarModelConfig::forcedSyncLoading = m_before; }

private:
    bool m_before;
};
