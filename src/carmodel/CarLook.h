#pragma once
// What is seen of a car: body, wheels, lamps.
#include "carmodel/CarMaterials.h"

class BaseCar;
class Car;
struct CarShape;

// Adds everything that is seen from outside, and gives the physics, if there is any, its four wheels.
void AddCarLook(SceneObject& car, const std::string& shapeName, const CarShape& shape);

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
