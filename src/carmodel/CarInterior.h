#pragma once
// What the player sees from the driver's seat. Nothing of it is drawn in any other view.
#include "engine/Object.h"

class PlayerCar;
struct CarResources;
struct CarShape;

Vector3 DriversEye(const CarShape& shape);

// Dashboard, pillars, steering wheel and needles, and the places of the cameras. Returns the place for the driver.
SceneObject& AddCarInterior(SceneObject& car, const CarShape& shape, const CarResources& resources);
SceneObject& MakeDriver(const CarResources& resources);            // arms and hands, around a steering wheel at the origin

class CarInteriorRotatingPart : public Component
{
public:
    enum class RotatingPart { DrivingWheel, SpeedArrow, TahoArrow };

    RotatingPart part = RotatingPart::DrivingWheel;
    float maxAngle = 0;                        // degrees, of a needle
    float maxValue = 0;                        // km/h or rpm
    Vector3 axis = Forward;

    void Awake() override;
    void Update() override;

private:
    float GetAngle() const;

    Ref<PlayerCar> m_car;
    Quaternion m_baseRotation;
};

// The hands go round with the steering wheel, and the arms reach after them.
class DriverHandsRotation : public Component
{
public:
    struct Arm
    {
        Ref<SceneObject> object;               // a metre long, along z from the elbow
        Vector3 wrist;                         // in the axes of the hands
    };
    Ref<SceneObject> hands;
    Arm arms[2];

    void Turn(float steer);                    // -1 to 1

    void Awake() override { OnParentChanged(); }
    void OnParentChanged() override;
    void Update() override;

private:
    Ref<PlayerCar> m_car;
};
