#pragma once
// What sliding tyres throw up: smoke on asphalt, dust beside it. content/Materials/Surfaces says how it looks.
#include "engine/Random.h"
#include "engine/Signal.h"
#include "vehicle/BaseScript.h"
#include "vehicle/Surfaces.h"

class ParticleSystem;

// Spreads the puffs that are due evenly along a wheel's way, so that a fast car leaves a trail and not a row of dots.
class SmokeTrail
{
public:
    struct Puff
    {
        Vector3 position, velocity;
        float age = 0;                         // seconds ago that the wheel was there
    };

    std::vector<Puff> Advance(float dt, Vector3 position, Vector3 velocity, const REZOWheelsParticlesData& data);
    void Stop() { *this = {}; }                // the next puff begins a new trail

private:
    std::optional<Puff> m_last;
    float m_elapsed = 0;                       // seconds that have not become puffs yet
};

// What WheelsParticles shares with spare/WheelBurnout.h: one emitter, and how a puff leaves it.
class BaseWheelSmoke : public REZOBaseScript
{
public:
    // Spare
    Color smokeColor() const { return m_smokeColor; }
    void SetSmokeColor(const Color& color) { m_smokeColor = color; }

protected:
    void OnDisableHandler() override;
    void Restart();
    ParticleSystem* Emitter(const SceneObject* model); // made with the first puff
    float Between(float from, float to);
    void EmitParticle(const REZOWheelsParticlesData& data, Vector3 position, Vector3 velocity, float scale = 1, float age = 0);

    Ref<ParticleSystem> m_emitter;
    Subscription m_wheelsUpdated;

private:
    Color m_smokeColor;
    RandomSequence m_dice{5};                  // its own: the race runs the same, whatever is seen
};

// For all wheels of a car, on one kind of ground.
class WheelsParticles : public BaseWheelSmoke
{
public:
    void Init(const REZOWheelsParticlesData& data, int surfaceIndex, Car& car);

private:
    struct WheelData
    {
        Ref<WheelAccessor> wheelAccessor;
        SmokeTrail trail;
    };

    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;
    void EmitAt(const Wheel& wheel, const WheelPatch& patch, SmokeTrail& trail);

    std::optional<REZOWheelsParticlesData> m_data;
    std::vector<WheelData> m_wheelData;
    Ref<Car> m_car;
    int m_surfaceIndex = -1;
};

// Below a car: gives its object a WheelsParticles for each kind of ground that has any, and goes.
class WheelsParticlesInstantiator : public Component
{
public:
    void Start() override;
};

// Tyre smoke bounces off a ball of three times this radius.
class WheelsParticlesObstacle : public Component
{
public:
    float radius = 0.5f;                       // metres

    void OnEnable() override;
    void OnDisable() override;
};
