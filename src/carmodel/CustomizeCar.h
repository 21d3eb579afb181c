#pragma once
// What makes a player's car his own, or the police's. It serves cars of parts (CustomizableCar.h) and those with a fixed body.
#include "carmodel/CarMaterials.h"

class CarModel;
struct CarColorMetaVask;
struct VisualFlashingLightData;
struct VisualVinylData;
struct WheelRimMeta;

struct MaterialParameters
{
    std::optional<Color> color;
    std::string mainTexturePath;
    std::vector<ShaderParameter> shaderParameters;
};

class CustomizeCar : public Component
{
public:
    static constexpr const char* BodyColorMaterialPattern = "body";

    Ref<SceneObject> driverRoot;               // without one the driver sits at the car's origin

    void SetCarColor(const CarColorMetaVask* paint);               // null changes nothing
    void SetCarColor(const Color& color);
    Color GetCarColor() const { return m_color; }                  // the last that was set

    // For a fixed body: a rim below each of its objects named "WheelCapParent".
    void SetWheelCaps(const WheelRimMeta& rim);
    void SpawnWheelCaps(const WheelRimMeta& rim, const Color& rimColor, const Color& spokeColor);

    // The police's look: their lettering on both sides, placed by z and y in metres, and their lights.
    void SetVinyl(const VisualVinylData& data);
    void SetFlashingLight(const VisualFlashingLightData& data);

    void AttachDriver(SceneObject& driver);

    // For the materials whose names contain that part. They become the renderer's own.
    static void ApplyMatParamsByNamePart(std::string_view namePart, MeshRenderer& renderer, const MaterialParameters& parameters);
    static void ApplyMaterialParameters(Material* material, const MaterialParameters& parameters);

    // Spare
    void ShowDriver();
    void HideDriver();
    static std::optional<Color> GetMatColorByNamePart(std::string_view namePart, const MeshRenderer& renderer);

private:
    CarModel* Model() const;                   // null for a fixed body

    Color m_color;
    std::vector<Ref<SceneObject>> m_rims;
    Ref<SceneObject> m_flashingLights;
};

// Gives the car in the garage the colour that a profile from the server has for it.
class CarSyncRepainter : public Component
{
public:
    void Start() override;

private:
    static void Repaint();

    Subscription m_profileApplied;
};
