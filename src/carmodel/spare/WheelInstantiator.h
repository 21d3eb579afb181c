#pragma once
#include "engine/Object.h"

// Puts a copy of a wheel below its object. Its shadow casters are seen only from outside the car.
class WheelInstantiator : public Component
{
public:
    std::shared_ptr<const SceneObject> wheelPrefab;

    void Awake() override;
};
