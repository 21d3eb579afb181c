/*
 * Makes the exhausts bang with flame and sound when the foot comes off the throttle at high revs.
 * Update arms m_popTimer while the load is high, counts it down once the load falls, and calls Pop
 * when it has run below zero. OnEnable hangs a flame on the exhaust points and OnDisable takes
 * them away.
 */
#include "audio/EngineSounds.h"
#include "carmodel/CarModel.h"
#include "carmodel/effects/CarEffects.h"
#include "driving/CarUtils.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "engine/render/Effects.h"
#include "vehicle/Car.h"

void CarPopExhaust::OnEnable()
{
    const std::shared_ptr<const CarEffectResources> resources = CarEffectResources::Load();
    for (const Ref<SceneObject>& point : exhaustPoints)
        if (ParticleSystem* flame = point && resources ? CarUtils::AddParticleSystem(resources->exhaustFlame.get(), *point) : nullptr)
            m_flames.emplace_back(*flame);
}

void CarPopExhaust::OnDisable()
{
    for (Ref<ParticleSystem>& flame : m_flames)
        CarUtils::DestroyParticleSystem(flame);
    m_flames.clear();
}

void CarPopExhaust::Pop()
{
    if (FMODPopExhaustSound* sound = object().GetInChildren<FMODPopExhaustSound>())
        sound->Play();
    for (const Ref<ParticleSystem>& flame : m_flames)
        if (flame)
            flame->Play();
}

void CarPopExhaust::Update()
{
    static RandomSequence& chance = *new RandomSequence;    // the race goes on the same, whatever is heard
    constexpr float leastRpm = 3000, openThrottle = 0.7f;
    constexpr float skipped = 10;                              // in place of a time: this lift of the foot stays quiet
    const Car* car = object().GetInParents<Car>();
    if (!car || Time::Delta() == 0 || car->rpm() <= leastRpm)
        return;
    const float rpm = car->rpm(), limiter = car->engineRevLimiter();
    const bool isAtLimiter = rpm >= 0.98f * limiter;
    // Drawn once for each press, as the timer is then no longer 0. With a limiter of 8000, at 4000
    // rpm three lifts in four stay quiet and the others wait 0.1 s; at the limiter it is armed
    // without a draw.
    if (car->load() > openThrottle && m_popTimer == 0)
        m_popTimer = !isAtLimiter && rpm < 2 * limiter * float(chance.NextDouble()) ? skipped : limiter * 0.05f / rpm;
    if (car->load() >= openThrottle)
        return;
    if (m_popTimer > 0)
        m_popTimer = m_popTimer == skipped ? 0 : m_popTimer - Time::Delta();
    else if (std::exchange(m_popTimer, 0) < 0 && !isAtLimiter)
        Pop();
}
