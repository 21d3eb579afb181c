/*
 * Ties the look of a car's exhaust smoke to how hard its engine works. OnEnableHandler makes the
 * emitters at the exhaust points, and UpdateHandler turns the engine's present power, as a share
 * of its greatest, into their colour, speed and rate. The greatest power is worked out on demand
 * and forgotten when a car description is applied.
 */
#include "carmodel/effects/ExhaustSmoke.h"
#include "carmodel/effects/CarEffects.h"
#include "driving/CarUtils.h"
#include "engine/render/Effects.h"
#include "vehicle/Car.h"

bool ExhaustSmoke::OnEnableHandler()
{
    const std::shared_ptr<const CarEffectResources> resources = CarEffectResources::Load();
    m_car = object().GetInParents<Car>();
    if (!m_car || !resources || !resources->exhaustSmoke)
        return false;
    for (const Ref<SceneObject>& point : exhaustPoints)
        if (ParticleSystem* smoke = point ? CarUtils::AddParticleSystem(resources->exhaustSmoke.get(), *point) : nullptr)
            m_particles.emplace_back(*smoke);
    m_descApplied = m_car->OnApplyCarDescEvent.Subscribe([this](Car&) { m_maxPower = 0; });    // upgrades come after it wakes
    return true;
}

void ExhaustSmoke::OnDisableHandler()
{
    m_descApplied.End();
    for (Ref<ParticleSystem>& smoke : m_particles)
        CarUtils::DestroyParticleSystem(smoke);
    m_particles.clear();
}

void ExhaustSmoke::UpdateHandler(float dt)
{
    constexpr float quickest = 1000;           // hp a second
    // The floor of 1 hp keeps the division below from a zero.
    if (m_maxPower == 0)
        m_maxPower = std::max(m_car->CalcMaxPowerMaxTorque().horsepower, 1.0f);
    m_currentPower = MoveTowards(m_currentPower, m_car->engineCurPower(), quickest * dt);
    // At 200 of 400 hp effort is 0.5: by default 55 puffs a second at 1.5 m/s.
    const float effort = m_currentPower / m_maxPower, speed = Lerp(lowPowerStartSpeed, highPowerStartSpeed, effort);
    for (const Ref<ParticleSystem>& smoke : m_particles)
        if (smoke)
        {
            smoke->color = Lerp(lowPowerSmokeColor, highPowerSmokeColor, effort);
            smoke->speed = {speed, speed};
            smoke->rate = Lerp(lowPowerEmissionRate, highPowerEmissionRate, effort);
        }
}
