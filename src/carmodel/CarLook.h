#pragma once
// What is seen of a car: body, wheels, lamps.
#include "engine/Object.h"

class BaseCar;
class Car;
class MeshRenderer;
struct CarShape;

// Adds everything that is seen, and gives the physics its four wheels. The car still sleeps.
void AddCarLook(SceneObject& car, const std::string& shapeName, const CarShape& shape);

// The shade below a car: stays on the road while the body rolls and jumps.
class CarShadowPlane : public Component
{
public:
    void LateUpdate() override;

private:
    Ref<BaseCar> m_baseCar;
};

// On whatever holds the stop lights: they glow while the car brakes.
class StopLightFx : public Component
{
public:
    void SetIntensity(float intensity);        // 0 to 1
    void Update() override;

private:
    Ref<Car> m_car;
    float m_intensity = 0;
};
