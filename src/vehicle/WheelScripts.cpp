/*
 * Binds scripts to the wheel above them and runs them when the car has posed its wheels. The base
 * handler finds the WheelAccessor and subscribes; derived scripts then do their work in
 * OnUpdateWheels. The warm-up is the exception: it works in UpdateHandler, and changes the tyre's
 * grip instead of showing something.
 */
#include "vehicle/WheelScripts.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/render/Effects.h"

DESCRIBE(WheelAccessor, FIELD(wheelIndex));
DESCRIBE(REZOWheelWarmup, FIELD(warmupSpeed), FIELD(isRelative), FIELD(m_minFriction), FIELD(m_maxFriction));
DESCRIBE(REZOBrakeCaliper, STORED_AS("REZOBrakeCaliper"));
DESCRIBE(REZOWheelForces, STORED_AS("REZOWheelForces"));
TEMPLATE_COMPONENT(WheelAccessor);
TEMPLATE_COMPONENT(REZOWheelWarmup);
TEMPLATE_COMPONENT(REZOBrakeCaliper);
TEMPLATE_COMPONENT(REZOWheelForces);

bool REZOWheelScript::OnEnableHandler()
{
    m_wheelAccessor = object().GetInParents<WheelAccessor>();
    // The accessor must have been given its car before this runs, or the script is not enabled.
    if (!m_wheelAccessor || !m_wheelAccessor->car)
        return false;
    m_wheelsPosed = car().OnUpdateWheelsEvent.Subscribe([this](Car&)
    {
        if (m_wheelAccessor && m_wheelAccessor->car)     // a wheel that was replaced is bound no more
            OnUpdateWheels();
    });
    return true;
}

void REZOWheelWarmup::UpdateHandler(float dt)
{
    const auto uneven = [this] { return 0.8f + 0.4f * float(m_dice.NextDouble()); };
    const Wheel tyre = wheel();
    // Cooling goes on all the time; sliding and smoke outweigh it. With a skid volume of 0.5, no
    // smoke and uneven() at 1, heat is 0.45, which at a warmupSpeed of 0.1 adds 0.045 of grip a
    // second.
    float heat = -0.05f * uneven();
    if (tyre.HasPatch())
        heat += tyre.GetSkidVolume() + (tyre.GetSmoke() ? uneven() : 0);
    // A value other than the one written last was set from outside and becomes the new base.
    // m_lastFriction starts at 0, so the first update takes the car's own grip as base.
    if (isRelative && tyre.frictionMultiplier() != m_lastFriction)
        m_coldFriction = tyre.frictionMultiplier();      // other tyres, or a booster
    // With a base of 1.2 the default limits are 1.08 and 1.32. Without isRelative the base stays 1
    // and the limits are absolute.
    m_lastFriction = std::clamp(tyre.frictionMultiplier() + heat * warmupSpeed * dt, m_minFriction * m_coldFriction,
                                m_maxFriction * m_coldFriction);
    tyre.SetFrictionMultiplier(m_lastFriction);
}

void REZOBrakeCaliper::OnUpdateWheels()
{
    // Turning back by the roll angle cancels the spin taken over from the wheel.
    transform().SetLocalRotation(Euler(-wheel().rollAngle() * RadToDeg, 0, 0));
}

// Forces

static LineRenderer& MakeLine(const char* name, SceneObject& parent)
{
    LineRenderer& line = NewObject(name, &parent).Add<LineRenderer>();
    line.startColor = line.endColor = {0, 0, 1, 1};
    line.startWidth = 0.002f;
    return line;
}

bool REZOWheelForces::OnEnableHandler()
{
    // Must succeed first, so that no lines are made for a script without a wheel.
    if (!REZOWheelScript::OnEnableHandler())
        return false;
    m_longForceLine = MakeLine("Long Force Line", object());
    m_latForceLine = MakeLine("Lat Force Line", object());
    m_vertForceLine = MakeLine("Vert Force Line", object());
    return true;
}

void REZOWheelForces::OnDisableHandler()
{
    // Ends the updates before the lines they draw with are destroyed.
    REZOWheelScript::OnDisableHandler();
    for (Ref<LineRenderer>* line : {&m_longForceLine, &m_latForceLine, &m_vertForceLine})
        if (*line)
            Destroy((*line)->object());
}

void REZOWheelForces::OnUpdateWheels()
{
    const std::optional<WheelPatch> patch = wheel().GetPatch();
    const auto show = [&](LineRenderer& line, Vector3 force)
    {
        constexpr float scale = 5e-4f;                   // metres for each newton
        // Hides the lines in the air, where they would otherwise stay at the last patch.
        line.SetEnabled(patch.has_value());
        if (!patch)
            return;
        // Starts 5 cm off the ground along its normal. A force of 4000 N then draws 2 m.
        const Vector3 start = patch->center + 0.05f * patch->normal;
        line.endWidth = (Length(force) + 0.01f) * scale * 0.04f;
        line.SetPoints({start, start + force * scale});
    };
    show(*m_longForceLine, -wheel().longForce());        // the tyre's on the ground
    show(*m_latForceLine, -wheel().latForce());
    // Not negated like the others: it keeps the direction of the ground's push on the wheel.
    show(*m_vertForceLine, wheel().vertForce());
}
