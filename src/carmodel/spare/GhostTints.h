#pragma once
#include "engine/Object.h"

class BaseCar;

// On a car: tints it, and lets the tint fade as it runs into another car.
class GhostVisibility : public Component
{
public:
    Color color{1, 0, 0, 1};
    float maxVisibility = 0.5f;

    void SetTarget(BaseCar* target);
    float GetVisibility() const;

    void Update() override;

private:
    Ref<BaseCar> m_target;
    float m_maxSqrDistance = 0, m_prevVisibility = 0;
};

// Beside a trigger: shows the meshes below it again when a car has left.
class GhostBlink : public Component
{
public:
    void OnTriggerExit(Collider& other) override;
};
