#pragma once
// What is seen of a car: body, wheels, lamps.
#include "carmodel/CarMaterials.h"

class BaseCar;
class Car;
struct CarShape;

// Adds everything that is seen from outside, and gives the physics, if there is any, its four wheels.
void AddCarLook(SceneObject& car, const std::string& shapeName, const CarShape& shape);

// For a car of parts: four bare objects for the physics to move. The model follows them.
void AddBareWheels(SceneObject& car, const CarShape& shape);
void AddShadowPlane(SceneObject& car, const std::string& shapeName, const CarShape& shape);

// Both after AddCarLook, on a car with physics.
void FitWheelsToTyres(SceneObject& car, const CarShape& shape);    // rims and tyres take the sizes that it drives with
void OpenWheelsForCaps(SceneObject& car, const CarShape& shape);   // bare tyres and brakes, and a "WheelCapParent" in each

MeshRenderer& AddCarMesh(SceneObject& parent, const char* name, std::shared_ptr<const Mesh> mesh,
                         std::shared_ptr<const Material> material);

// On a car: keeps the shade below it on the road while the body rolls and jumps.
class CarShadowPlane : public Component
{
public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { m_carUpdated.End(); }

private:
    void Follow();

    Ref<BaseCar> m_baseCar;
    Ref<SceneObject> m_shadowPlane;
    Subscription m_carUpdated;
};

// A soft shadow somewhere below a car: it takes the size of the car's track and wheelbase, and is seen only from outside.
class BlobShadowSetup : public Component
{
public:
    float aspectRatioScale = 1, orthographicSizeScale = 1;         // the second is half its length, in wheelbases

    void DoAdaptation(const BaseCar& car);

    void Start() override;

private:
    Subscription m_baseDescSet;
};

// Above whatever holds the stop lights: they glow while the car brakes.
class StopLightFx : public Component
{
public:
    Ref<SceneObject> glow;                     // around the lamps; by day it is there only while they burn

    void SetIntensity(float intensity);        // 0 to 1

    void OnEnable() override;
    void OnDisable() override { m_materialSetter.reset(); }
    void Update() override;

private:
    Ref<Car> m_car;
    float m_intensity = 0;
    bool m_isNight = false;
    Fresh<std::optional<MaterialSetter>> m_materialSetter;
};
