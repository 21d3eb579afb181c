#pragma once
// A wheel as it is seen. It follows the wheel of the physics through three objects: the stub axle steers, the hub on it rolls,
// and the spacer on that carries rim and tyre.
#include "carmodel/parts/CarModelConfig.h"
#include "carmodel/parts/CarPart.h"
#include <array>

class CarWheelBrakeCaliperPart;
class CarWheelRimPart;
class CarWheelTirePart;

enum class CarWheelID
{
    LeftSide = 1, RightSide = 2, FrontAxle = 4, RearAxle = 8,
    FrontLeft = 5, FrontRight = 6, RearLeft = 9, RearRight = 10,
    FrontWheels = 7, RearWheels = 11, LeftWheels = 13, RightWheels = 14, AllWheels = 15,
};

constexpr CarWheelID singleWheels[] = {CarWheelID::FrontLeft, CarWheelID::FrontRight, CarWheelID::RearLeft, CarWheelID::RearRight};

constexpr bool BelongsTo(CarWheelID wheel, CarWheelID set) { return (int(wheel) & ~int(set)) == 0; }
constexpr bool SharesBit(CarWheelID a, CarWheelID b) { return (int(a) & int(b)) != 0; }

struct WheelDimensions
{
    float rimDiameter = CarModelConfig::DefaultRimDiameter, rimWidth = CarModelConfig::DefaultRimWidth;    // inches
    float tireWidth = CarModelConfig::DefaultTireWidth;        // mm
    float tireHeight = CarModelConfig::DefaultTireHeight;      // per cent of the width

    float RimRadius() const { return rimDiameter * CarModelConfig::Inch2Unit / 2; }    // metres, as the next two
    float Sidewall() const { return tireWidth / 1000 * tireHeight / 100; }
    float TotalRadius() const { return RimRadius() + Sidewall(); }
    bool operator==(const WheelDimensions&) const = default;
};

class CarWheelModel
{
public:
    const CarWheelID id;
    const int layer;
    Ref<SceneObject> physical;
    SceneObject &stubAxle, &hub, &spacer;
    MasterMaterials materials;
    CarPartMap partMap;
    float highest = INFINITY;                  // metres that its axle is shown at most: higher, the tyre would come through the wing

    CarWheelModel(CarWheelID id, SceneObject& physical, SceneObject& parent, const MasterMaterials& carMaterials, int layer);

    bool isRight() const { return SharesBit(id, CarWheelID::RightSide); }
    const WheelDimensions& dimensions() const { return m_dimensions; }
    float totalRadius() const { return m_dimensions.TotalRadius(); }
    CarWheelRimPart* rimPart() const;
    CarWheelTirePart* tirePart() const;

    void ApplyDesc(float discDiameter, float tireWidth, float tireProfile);    // inches, mm, per cent
    void SetupDimensions(const WheelDimensions& dimensions);
    void SetupAngularVelocityAngle(float angle, float deltaTime) { m_angularVelocityAngle = angle / deltaTime; }
    void OnPartChanged() { m_isProxyDirty = true; }
    void Update();
    void UpdateTransforms();

    // Spare: spare/CarModel.cpp
    CarWheelBrakeCaliperPart* caliperPart() const;

private:
    template<class Part>
    Part* Find() const;
    void UpdateMotionProxy();

    WheelDimensions m_dimensions;
    float m_angularVelocityAngle = 0;
    Ref<MeshRenderer> m_motionProxy;           // a veil over the spokes, for when they turn too fast to be seen
    bool m_isProxyDirty = false;
};

using CarWheels = std::array<std::unique_ptr<CarWheelModel>, 4>;       // in the order of singleWheels

// The shade below a car that only stands there. It is stretched to where the wheels are.
class CarBlobShadowComponent : public ICarPart
{
public:
    CarBlobShadowComponent(SceneObject& model, const CarWheels& wheels) : ICarPart(nullptr), m_parent(model), m_wheels(wheels) {}

    void Instantiate(PartTemplate reference) override;
    void Complete() override;
    void Update() override;
    void Dispose() override;

private:
    SceneObject& m_parent;
    const CarWheels& m_wheels;
    Ref<SceneObject> m_blobShadow;
};
