#pragma once
// Cars in races that destroy them: contacts cost health, mostly those with the player's car.
#include "core/Waits.h"
#include "driving/BaseCar.h"

class ParticleSystem;
struct SoundClip;

class CarHealth final : public Component
{
public:
    enum class DamageType { None, All, OnlyActiveCars };

    Signal<int, int> HealthChangedEvent;               // health, maxHealth
    Signal<RacerCar&> DestroyedEvent;

    DamageType damageType = DamageType::All;
    int leastHealth = 0;                               // no contact leaves less
    std::vector<std::shared_ptr<const SoundClip>> destroyAudioClips;   // one of them is heard

    void Set(BaseCar& car, int maxHealth, float damageScale);
    int health() const { return m_health; }
    int maxHealth() const { return m_maxHealth; }
    bool destroyed() const { return m_destroyed; }
    void SetHealth(int health);
    void AddHealth(int change) { SetHealth(m_health + change); }
    bool IsJustRammed() const;                         // by the player: if it stands now, that is his work

    void Update() override;
    void OnDisable() override;

private:
    void OnHit(const Collision& collision);
    void OnContact(const Collision& collision);
    void Damage(const Collision& collision, float scale);
    void DisturbSteering(const Collision& collision);
    void Die();
    void Smoke();
    void StartSmoke();

    Ref<BaseCar> m_baseCar;
    int m_health = 100, m_maxHealth = 100;
    bool m_destroyed = false;
    double m_rammedAt = -1e9;                          // seconds of game time
    float m_damageScale = 1;
    RareUpdate m_stayContacts{0.1f};
    bool m_stayContactsCount = false;                  // in this frame
    Ref<ParticleSystem> m_smokeParticle;
    float m_smokeMaxRate = 0;                          // particles a second, at no health
    Subscription m_collisionEnter, m_collisionStay;
};
