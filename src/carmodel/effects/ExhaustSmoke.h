#pragma once
#include "engine/Signal.h"
#include "vehicle/BaseScript.h"

class Car;
class ParticleSystem;

// On a car or below it: the harder its engine works, the thicker, darker and faster its exhaust.
class ExhaustSmoke : public REZOBaseScript
{
public:
    std::vector<Ref<SceneObject>> exhaustPoints;       // smoke flies to where they look
    Color lowPowerSmokeColor{0.5f, 0.5f, 0.5f, 1}, highPowerSmokeColor{0, 0, 0, 1};
    float lowPowerEmissionRate = 10, highPowerEmissionRate = 100;      // a second
    float lowPowerStartSpeed = 1, highPowerStartSpeed = 2;             // m/s

private:
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void UpdateHandler(float dt) override;

    Fresh<std::vector<Ref<ParticleSystem>>> m_particles;
    Ref<Car> m_car;
    Subscription m_descApplied;
    float m_maxPower = 0, m_currentPower = 0;          // hp; the first is 0 until it was worked out
};
