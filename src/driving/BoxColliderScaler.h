#pragma once
#include "engine/Object.h"

class BaseCar;
class BoxCollider;

// On a traffic car. Far from the player its box shrinks to a tenth, so that no crash which he never saw blocks the road or
// takes his rivals out. How far is `boxScalingParams` in the global parameters.
class BoxColliderScaler : public Component
{
public:
    float ScaleAt(float aheadOfPlayer) const;  // metres, negative behind him

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCollisionEnter(const Collision& collision) override;

private:
    void UpdateSize();
    void SetScale(float scale);

    Ref<BaseCar> m_baseCar;
    Ref<BoxCollider> m_targetBoxCollider;
    Vector3 m_initialBoxSize;
    bool m_disableScaleBehind = false;         // a car that has crashed stays in the way of those who follow
    Subscription m_carStepped;
};
