/*
 * Makes smoke at the tyre's contact patch and carries it around with the tyre. The handler runs on
 * the car's wheel updates: Emit decides whether the wheel burns and adds the particles that are
 * due, and CircleWithTyre then resets the velocity of all puffs, using the radius and spin that
 * Emit last stored.
 */
#include "carmodel/spare/WheelBurnout.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "vehicle/Car.h"

void WheelBurnout::Init(const REZOWheelsBurnoutData& data, WheelAccessor& wheel)
{
    m_data = data;
    m_wheelAccessor = wheel;
    Restart();
}

bool WheelBurnout::OnEnableHandler()
{
    if (!m_data || !m_wheelAccessor || !m_wheelAccessor->car)
        return false;
    m_wheelsUpdated = m_wheelAccessor->car->OnUpdateWheelsEvent.Subscribe([this](Car& car)
    {
        const SceneObject* wheel = m_wheelAccessor ? m_wheelAccessor->wheelObject() : nullptr;
        if (!wheel || Time::Delta() == 0)
            return;
        // Flipped where needed to point to the car's right, so that one spin sign means the same
        // turn on both sides.
        const Vector3 axle = wheel->transform().right() * Sign(Dot(wheel->transform().right(), car.transform().right()));
        Emit(m_wheelAccessor->wheel(), wheel->transform().position(), axle);
        CircleWithTyre(wheel->transform().position(), axle);
    });
    return true;
}

void WheelBurnout::Emit(const Wheel& wheel, Vector3 hub, Vector3 axle)
{
    constexpr float spreadsBy = 270, forgottenAfter = 1;       // degrees a second; seconds
    const bool burns = m_wheelAccessor->car->speedKMH() <= 30 && std::abs(wheel.sr()) + std::abs(wheel.sa()) >= 100 &&
                       std::max(std::abs(wheel.w()), std::abs(wheel.w0())) >= 10 && wheel.saVol() + wheel.srVol() >= 0.1f;
    const std::optional<WheelPatch> patch = burns && wheel.surfaceType() == SurfaceType::Asphalt ? wheel.GetPatch() : std::nullopt;
    // Time counts just while the tyre smokes, so a due particle below implies that there is a
    // patch.
    m_elapsed = patch ? m_elapsed + Time::Delta() : 0;
    m_noBurnoutTime = patch ? 0 : m_noBurnoutTime + Time::Delta();
    if (m_noBurnoutTime > forgottenAfter)
        m_burnoutProgress = 0;
    const int due = int(m_elapsed * m_data->emissionRate);
    if (due < 1)
        return;
    // Keeps the remainder: at 50 a second, 0.03 s makes 1.5, so one is emitted and 0.01 s stays.
    m_elapsed -= float(due) / m_data->emissionRate;
    m_burnoutProgress += spreadsBy * Time::Delta();
    // The lower limit keeps CircleWithTyre from dividing by zero.
    m_radius = std::max(Distance(patch->center, hub), 0.1f);
    m_spinSign = Sign(wheel.w());
    for (int i = 0; i < due; ++i)
    {
        const Vector3 onTread = AngleAxis(Between(0, m_burnoutProgress) * m_spinSign, axle) * (patch->center - hub);
        // A quarter of the width to either side keeps the smoke on the middle half of the tread.
        EmitParticle(*m_data, hub + onTread + axle * Between(-0.25f, 0.25f) * wheel.width(), {});
    }
}

void WheelBurnout::CircleWithTyre(Vector3 hub, Vector3 axle)
{
    if (!m_emitter)
        return;
    const Vector3 ofCar = m_wheelAccessor->car->getRigidbody()->VelocityAt(hub);
    // A puff at the tyre's radius circles at 1 m/s relative to the car, one at twice the radius at
    // 2 m/s.
    for (Particle& puff : m_emitter->particles())
        puff.velocity = ofCar + Cross(axle, (puff.position - hub) / m_radius) * m_spinSign;
}
