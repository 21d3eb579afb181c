#pragma once
// Dampers and arms that can be seen. One rig serves all cars: it is fitted once to the points that a car's model names, and from
// then on its hubs follow the wheels and its rods keep pointing at them.
#include "carmodel/parts/CarBodyPart.h"
#include "carmodel/parts/CarWheelModel.h"

// On the car's model: where things go.
class CarSuspensionTarget : public Component
{
public:
    Ref<SceneObject> damperTargets[4];         // in the order of singleWheels
    Ref<SceneObject> frontAxisTarget, rearAxisTarget;
    Ref<SceneObject> reductorTarget;           // without one, the rear axis
    float wheelDistance = 0;                   // metres from the middle to the inner end of an arm
};

class CarSuspensionConstraints : public Component
{
public:
    struct LookAt
    {
        Ref<SceneObject> target, source;       // the first is turned to the second
        Ref<SceneObject> worldUpObject;        // optional
        Vector3 worldUpOffsetRotation, offsetRotation;     // degrees
    };
    struct Position
    {
        Ref<SceneObject> target, source;
    };

    std::vector<LookAt> lookAts;
    std::vector<Position> positions;

    void LateUpdate() override;
};

struct SuspensionData
{
    CarWheelID wheelID = CarWheelID::FrontLeft;
    Ref<SceneObject> damperTransform, hubToSuspensionTransform, hubTransform;
};

// On the root of a suspension's template: what moves.
class CarSuspensionRigging : public Component
{
public:
    std::vector<SuspensionData> suspensions;
    Ref<SceneObject> frontAxis, rearAxis, reductor;
    Ref<MeshRenderer> renderer;                // while it is not seen the constraints rest

    void Initialize(const CarModel& model, const CarSuspensionTarget& target);
    void ChangeHubDistance(CarWheelID axis, float wheelDistance);
    void UpdateSuspension();

private:
    struct HubConnector
    {
        Ref<SceneObject> destination, source;
    };

    std::vector<HubConnector> m_connectors;
    Ref<CarSuspensionConstraints> m_constraints;
    bool m_wasVisible = false;
};

class CarSuspensionComponent : public CarBodyPart
{
public:
    using CarBodyPart::CarBodyPart;

    void Update() override;

private:
    void Initialize(SceneObject& object) override;

    Ref<CarSuspensionRigging> m_rigging;
};
