/*
 * Turns the contacts of one car into lost health, smoke and, at zero, the end of its race. Set has
 * to come first: it hands over the car and subscribes to its collision events. These lead through
 * OnHit or OnContact to Damage and from there to SetHealth, which every change of health passes
 * through. SetHealth tells the listeners, then lets the car die if nothing is left and adjusts the
 * smoke.
 */
#include "driving/CarHealth.h"
#include "audio/Audio.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "driving/RivalsSettings.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "race/Race.h"

static bool IsPlayerCar(const Collision& collision)
{
    return collision.object && collision.object->GetInParents<PlayerCar>();
}

// The subscriptions are made only here and OnDisable ends them, so a component that is enabled
// again takes no damage until Set is called once more.
void CarHealth::Set(BaseCar& car, int maxHealth, float damageScale)
{
    m_baseCar = car;
    m_health = m_maxHealth = maxHealth;
    m_damageScale = damageScale;
    m_stayContacts = RareUpdate(GlobalParams::instance().policeModeParams.damageStayContactTimeout);
    m_collisionEnter = car.CollisionEnterEvent.Subscribe([this](const Collision& collision) { OnHit(collision); });
    m_collisionStay = car.CollisionStayEvent.Subscribe([this](const Collision& collision) { OnContact(collision); });
}

void CarHealth::OnDisable()
{
    m_collisionEnter.End();
    m_collisionStay.End();
}

void CarHealth::Update()
{
    // Asked once a frame and kept, so that several lasting contacts in the same frame all get the
    // same answer.
    m_stayContactsCount = m_stayContacts.IsReady(Time::Delta());
}

bool CarHealth::IsJustRammed() const
{
    constexpr double lasts = 10;                       // seconds in which it spins, leaves the road and comes to a stand
    return Time::Now() - m_rammedAt < lasts;
}

void CarHealth::OnHit(const Collision& collision)
{
    // Noted before the checks below, so IsJustRammed also holds for a car that is already
    // destroyed or takes no damage.
    if (IsPlayerCar(collision))
        m_rammedAt = Time::Now();
    if (m_destroyed || damageType == DamageType::None)
        return;
    Damage(collision, GlobalParams::instance().policeModeParams.damageScaleEnter);
    DisturbSteering(collision);
}

void CarHealth::OnContact(const Collision& collision)
{
    if (IsPlayerCar(collision))
        m_rammedAt = Time::Now();
    if (!m_destroyed && m_stayContactsCount && damageType != DamageType::None)
        Damage(collision, GlobalParams::instance().policeModeParams.damageScaleStayContact);
}

void CarHealth::Damage(const Collision& collision, float scale)
{
    if (!collision.object || collision.object->tag == "Road")
        return;
    if (!IsPlayerCar(collision))
    {
        if (GlobalParams::instance().policeModeParams.useOnlyPlayerDamage)
            return;
        scale *= GlobalParams::instance().policeModeParams.damageScaleNonPlayerContact;
    }
    // The fraction is cut off: with both factors at 1, a contact at 12.7 costs 12. The next line
    // stops at leastHealth: with 25 left and a least of 20 only 5 go, and at 20 the change is 0,
    // which SetHealth ignores.
    const int damage = int(scale * m_damageScale * Length(collision.relativeVelocity));
    AddHealth(-std::min(damage, std::max(m_health - leastHealth, 0)));
}

// A hit by the player lets the driver's hands shake.
void CarHealth::DisturbSteering(const Collision& collision)
{
    const GlobalParams::SteerNoiseParams& params = GlobalParams::instance().steerNoiseParams;
    const float speed = Length(collision.relativeVelocity);
    if (!IsPlayerCar(collision) || speed <= params.minVelocity)
        return;
    // Halfway between the two speeds this gives 0.5 times a random 0.5 to 1, so a quarter to half
    // of each maximum.
    const float share = InverseLerp(params.minVelocity, params.maxVelocity, speed) * Random::RangeFloat(0.5f, 1);
    m_baseCar->aiAgent->AddSteerNoise(share * params.durationMax, share * params.strengthMax, share * params.roughnessMax);
}

void CarHealth::SetHealth(int health)
{
    // Nothing dies twice, but health above zero brings a destroyed car back, as m_destroyed is
    // worked out anew below.
    if (health == m_health || (health < 1 && m_destroyed))
        return;
    m_health = std::max(health, 0);
    HealthChangedEvent.Raise(m_health, m_maxHealth);
    m_destroyed = m_health < 1;
    if (m_destroyed)
        Die();
    Smoke();
}

void CarHealth::Die()
{
    static RandomSequence& choice = *new RandomSequence;    // the race goes on the same, whatever is heard
    if (!destroyAudioClips.empty())
        SoundFxManager::PlayWorld(destroyAudioClips[size_t(choice.Next(int(destroyAudioClips.size())))], m_baseCar->state.position,
                                  false, 1, 0);
    RacerCar* racer = m_baseCar->cachedRacerCar.get();
    // A car without a RacerCar has no race to end, so it is heard but raises no DestroyedEvent.
    if (!racer)
        return;
    RaceGameCtx::EndRaceForOneCar(*racer);
    DestroyedEvent.Raise(*racer);
}

// From under the bonnet, the thicker the weaker the car.
void CarHealth::Smoke()
{
    // With a maximum of 100 smoke starts below 60, and at 30 its rate is 1 - 30/60, half the full
    // one. After a repair to 60 or more the rate is 0, but the particle system stays for the next
    // time.
    const float smokesBelow = std::nearbyint(0.6f * float(m_maxHealth));
    if (!m_smokeParticle && float(m_health) < smokesBelow)
        StartSmoke();
    if (m_smokeParticle)
        m_smokeParticle->rate = m_smokeMaxRate * std::max(0.0f, 1 - float(m_health) / smokesBelow);
}

void CarHealth::StartSmoke()
{
    const auto settings = RivalsSettings::Load();
    const auto prefab = settings && !settings->carEngineSmoke.empty() ? LoadResource<SceneObject>(settings->carEngineSmoke) : nullptr;
    if (!prefab)
        return;
    SceneObject& smoke = Instantiate(*prefab, &m_baseCar->object());
    smoke.transform().SetLocalPosition({0, m_baseCar->dimensions.height * 0.75f, m_baseCar->lengthFront() * 0.65f});
    m_smokeParticle = smoke.GetInChildren<ParticleSystem>();
    m_smokeMaxRate = m_smokeParticle ? m_smokeParticle->rate : 0;
}
