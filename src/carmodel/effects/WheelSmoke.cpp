/*
 * Turns sliding or splashing wheels into particles, with one WheelsParticles for each kind of
 * ground that has data. WheelsParticlesInstantiator picks that data and hands it to Init, which
 * restarts the component. From then on each wheel update of the car looks for wheels that smoke on
 * this ground, and SmokeTrail spreads the puffs now due along the way since the last one.
 * UpdateHandler pushes living puffs out of the obstacles, which list themselves while enabled.
 */
#include "carmodel/effects/WheelSmoke.h"
#include "carmodel/effects/CarEffects.h"
#include "driving/CarUtils.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "vehicle/Car.h"

DESCRIBE(WheelsParticlesObstacle, FIELD(radius));
TEMPLATE_COMPONENT(WheelsParticlesObstacle);

std::vector<SmokeTrail::Puff> SmokeTrail::Advance(float dt, Vector3 position, Vector3 velocity, const REZOWheelsParticlesData& data)
{
    constexpr float longestGap = 30;           // metres; beyond it the car was put elsewhere, or the world's origin has moved
    constexpr int mostForEachDue = 10;
    m_elapsed += dt;
    float steps = m_elapsed * data.emissionRate;       // from the last puff to here, with a fraction
    const int due = int(steps);
    // Too early for a puff: the time stays in m_elapsed for the next call. A rate of zero ends
    // here as well, before anything is divided by it.
    if (due < 1)
        return {};
    // With no last puff, or one too far off, the trail starts here, so no line is drawn across the
    // gap.
    if (!m_last || Distance(m_last->position, position) > longestGap)
        m_last = {position, velocity};

    int count = due;
    if (const float gap = Distance(m_last->position, position); data.maxDistance > 0 && gap / steps > data.maxDistance)
    {
        // At 20 a second, 0.12 s give 2.4 steps and two puffs. Over 12 m they would lie 5 m apart;
        // with maxDistance 2 the way is cut into 6 steps instead, and never into more than 20.
        steps = std::min(gap / data.maxDistance, float(mostForEachDue * due));
        count = int(steps);
    }
    const float consumed = float(due) / data.emissionRate;
    std::vector<Puff> puffs;
    for (int i = 0; i < count; ++i)
    {
        // Without such a cut, over 2.4 m, the two puffs lie 1 m and 2 m along, and the last 0.4 m
        // wait for the next call.
        const float share = float(i + 1) / steps;
        puffs.push_back({Lerp(m_last->position, position, share), Lerp(m_last->velocity, velocity, share),
                         m_elapsed - consumed * float(i) / float(count)});
    }
    m_last = puffs.back();
    // Only the time of the due puffs is taken off, 0.1 s of the 0.12, so the rate holds over
    // uneven frames.
    m_elapsed -= consumed;
    return puffs;
}

// Particles

void BaseWheelSmoke::OnDisableHandler()
{
    m_wheelsUpdated.End();
    CarUtils::DestroyParticleSystem(m_emitter);
}

void BaseWheelSmoke::Restart()
{
    SetEnabled(false);
    SetEnabled(true);
}

ParticleSystem* BaseWheelSmoke::Emitter(const SceneObject* model)
{
    // The model counts only for the call that makes the emitter; later calls get the same one.
    if (!m_emitter)
        m_emitter = CarUtils::AddParticleSystem(model, object());
    return m_emitter.get();
}

float BaseWheelSmoke::Between(float from, float to)
{
    return Lerp(from, to, float(m_dice.NextDouble()));
}

// The age shortens the lifetime, so a puff laid earlier in the frame also ends earlier.
void BaseWheelSmoke::EmitParticle(const REZOWheelsParticlesData& data, Vector3 position, Vector3 velocity, float scale, float age)
{
    const Color tint = data.colorCustomization ? m_smokeColor : Color();
    if (ParticleSystem* emitter = Emitter(data.particles.get()))
        emitter->Emit({.position = position,
                       .velocity = velocity,
                       .color = Color{data.color.r * tint.r, data.color.g * tint.g, data.color.b * tint.b, data.color.a * tint.a},
                       .size = Between(data.minSize, data.maxSize) * scale,
                       .rotation = Between(0, data.maxStartRotationAngle),
                       .spin = Between(data.minAngularVelocity, data.maxAngularVelocity),
                       .lifetime = Between(data.minLifeTime, data.maxLifeTime) - age});
}

// Trails

static std::vector<const WheelsParticlesObstacle*>& SmokeObstacles()
{
    // Never destroyed, so an obstacle disabled while the program ends can still take itself off
    // the list.
    static auto& all = *new std::vector<const WheelsParticlesObstacle*>;
    return all;
}

void WheelsParticlesObstacle::OnEnable()
{
    SmokeObstacles().push_back(this);
}

void WheelsParticlesObstacle::OnDisable()
{
    std::erase(SmokeObstacles(), this);
}

void WheelsParticles::Init(const REZOWheelsParticlesData& data, int surfaceIndex, Car& car)
{
    m_data = data;
    m_surfaceIndex = surfaceIndex;
    m_car = car;
    Restart();
}

bool WheelsParticles::OnEnableHandler()
{
    if (!m_car || !m_data)
        return false;
    m_wheelData.clear();
    for (WheelAccessor* accessor : m_car->object().GetAllInChildren<WheelAccessor>(true))
        m_wheelData.push_back({*accessor});
    m_wheelsUpdated = m_car->OnUpdateWheelsEvent.Subscribe([this](Car&)
    {
        if (Time::Delta() == 0)
            return;
        for (auto& [accessor, trail] : m_wheelData)
        {
            const Wheel wheel = accessor ? accessor->wheel() : Wheel();
            // Where the ground splashes, a wheel needs no slip, only a car faster than 1 m/s.
            const bool splashes = m_data->splash > 0 && m_car->speedMPS() > 1;
            // A wheel on other ground is left to that ground's component. Its trail here stops, so
            // that coming back draws no line across.
            const bool smokesHere = (splashes || wheel.GetSmoke()) && wheel.GetUserData() == m_surfaceIndex;
            if (const std::optional<WheelPatch> patch = smokesHere ? wheel.GetPatch() : std::nullopt)
                EmitAt(wheel, *patch, trail);
            else
                trail.Stop();
        }
    });
    return true;
}

void WheelsParticles::EmitAt(const Wheel& wheel, const WheelPatch& patch, SmokeTrail& trail)
{
    const REZOWheelsParticlesData& data = *m_data;
    // With w 50 and w0 30 slip is 50 * 20 * 0.0002 = 0.2; from 5000 on the product counts as 1.
    const float haste = Clamp01(m_car->speedKMH() / 100), slip = Clamp01(std::abs(wheel.w() * (wheel.w() - wheel.w0())) * 0.0002f);
    const float sizeBonus = data.colorCustomization ? haste * 0.1f : 0, spread = haste * 2.5f;     // metres; m/s
    const Vector3 position = patch.center + patch.normal * (sizeBonus + slip * 0.1f + 0.15f);
    const float rise = slip * data.velocityNormalFactor + m_car->speedMPS() * data.splash;
    const Vector3 velocity = wheel.smokeVelocity() * data.velocityScale + patch.normal * rise +
                             m_car->getRigidbody()->VelocityAt(position) * data.inheritVelocity;
    for (const SmokeTrail::Puff& puff : trail.Advance(Time::Delta(), position, velocity, data))
    {
        Vector3 stray;
        // Draws again until the point lies in the unit ball; the corners of the cube would
        // otherwise be favoured.
        do
            stray = Vector3{Between(-1, 1), Between(-1, 1), Between(-1, 1)};
        while (Length(stray) > 1);
        EmitParticle(data, puff.position, puff.velocity + stray * spread, 1 + sizeBonus + slip * 0.2f, puff.age);
    }
}

void WheelsParticles::UpdateHandler(float)
{
    if (!m_emitter)
        return;
    for (const WheelsParticlesObstacle* obstacle : SmokeObstacles())
    {
        const Vector3 middle = obstacle->transform().position();
        const float reach = 3 * obstacle->radius;
        for (Particle& puff : m_emitter->particles())
            if (Distance(puff.position, middle) < reach)
            {
                const Vector3 outwards = Normalize(puff.position - middle);
                puff.position = middle + outwards * reach;
                // Turns an inward speed round, -2 m/s becoming 2, and leaves an outward one alone.
                puff.velocity -= outwards * 2.0f * std::min(Dot(puff.velocity, outwards), 0.0f);
            }
    }
}

// Every kind of ground, not only those that are there now: the road is built while the cars drive.
void WheelsParticlesInstantiator::Start()
{
    Destroy(*this);
    Car* car = object().GetInParents<Car>();
    if (!car)
        return;
    for (BaseWheelSmoke* earlier : car->object().GetAllInChildren<BaseWheelSmoke>(true))
        DestroyNow(*earlier);
    const std::shared_ptr<const CarEffectResources> resources = CarEffectResources::Load();
    for (const REZOSurfaceTemplate& surface : RezoSurfaceManager::GetAll())
    {
        // The surface's own data wins, then the first entry for its surface type. Init copies what
        // it is given, so data need not outlive resources.
        const REZOWheelsParticlesData* data = surface.wheelVfxData.particleData ? &*surface.wheelVfxData.particleData : nullptr;
        for (size_t i = 0; !data && resources && i < resources->GetWheelsParticlesData().size(); ++i)
            if (const WheelsParticlesData& ofType = resources->GetWheelsParticlesData()[i];
                ofType.surfaceType == surface.rezoPhysicMaterial.surfaceType)
                data = &ofType;
        if (data)
            object().Add<WheelsParticles>().Init(*data, RezoSurfaceManager::IndexOf(&surface), *car);
    }
}
