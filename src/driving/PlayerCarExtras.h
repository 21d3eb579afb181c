#pragma once
// Small components that only the player's car has.
#include "driving/BaseCar.h"

class CarPopExhaust;
class MeshRenderer;

// Tells everybody what happens to the player's car, so that nobody needs a reference to it.
class PlayerCarGlobalEvents : public Component, public ISpawned
{
public:
    void OnSpawn() override;
    void OnDespawn() override { m_subscriptions.clear(); }

private:
    Fresh<Subscriptions> m_subscriptions;
};

// Between two lanes the player is in both, so that the traffic of either brakes for him.
class PlayerCarSplineLinker : public Component
{
public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Link();
    bool IsOnLane(const TrackLane& lane) const;

    Ref<BaseCar> m_baseCar;
    Fresh<std::unique_ptr<LaneEntry>> m_leftEntry, m_rightEntry;
    Subscription m_update;
};

// After a respawn the car blinks.
class PlayerCarBlinker : public Component
{
public:
    float blinkTime = 2, blinkSpeed = 0.2f;            // seconds: of all, and of each half of a blink

    void StartBlinking();
    bool IsBlinking() const { return m_blinking.IsRunning(); }
    void OnDisable() override { Show(); }

private:
    Task Blink();
    void Hide();
    void Show();

    Fresh<Task> m_blinking;
    Fresh<std::vector<Ref<Component>>> m_hidden;       // what was to be seen before
};

class PlayerRespawner : public Component
{
public:
    void DoRespawn();
};
