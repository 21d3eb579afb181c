#pragma once
// What a car does when it touches something: sparks, a shaking camera, less spin along a rail, traffic that gives way.
#include "driving/BaseCar.h"
#include "vehicle/BaseScript.h"

class ParticleSystem;

bool IsGround(const Collision& hit);                           // what cars drive and land on; a rock face beside the road is a wall
bool IsCrash(const BaseCar& car, const Collision& hit);        // it costs the car speed at once; a landing is none

class CarCollideEffects : public REZOBaseScript
{
public:
    int exclude = 0;                                   // layers whose contacts show nothing
    float minRelativeVelocity = 8, maxRelativeVelocity = 30;     // m/s, of the first spark and of the most sparks

    // Hits by cars with this component count for more.
    template<class T>
    void SetGainFactor(float factor)
    {
        m_gainFactors.push_back({[](const SceneObject& object) { return object.Get<T>() != nullptr; }, factor});
    }
    float GetGainFactor(const SceneObject& other) const;

    void OnCollisionEnter(const Collision& collision) override { OnContact(collision, true); }
    void OnCollisionStay(const Collision& collision) override { OnContact(collision, false); }

private:
    struct GainFactor
    {
        bool (*applies)(const SceneObject& object);
        float value;
    };
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void OnContact(const Collision& collision, bool isHit);
    void EmitSparks(Vector3 point, Vector3 direction, float spherical, float force);

    std::vector<GainFactor> m_gainFactors;
    Ref<ParticleSystem> m_sparks;
};

// A car that scrapes along a rail does not start to turn. One that clips another car loses speed, but does not spin.
class CarCollisionStabilizer : public Component
{
public:
    float stablizeFactor = 0.8f;                       // 0: off, 1: no new spin at all
    float mostYawFromCars = 0.5f;                      // rad/s; a driver can still catch that

    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionStay(const Collision& collision) override;

private:
    void LimitYaw(const Collision& collision);
    void StayLow(const Collision& collision);

    Vector3 m_lastAngleVelocity;                       // rad/s
};

// On the player's car: traffic that it hits jumps aside, and gives way when it still stands before him.
class PlayerCarCollisionHandler : public Component
{
public:
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionStay(const Collision& collision) override;
};
