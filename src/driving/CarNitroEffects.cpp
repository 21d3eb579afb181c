/*
 * Shows a burning nitro as flames at the exhausts and light trails behind the tail lamps. OnEnable
 * builds both and subscribes to the CarNitro further up the hierarchy, whose toggle event reaches
 * Show. Show switches the flames at once and leaves a flag, by which LateUpdate lengthens or
 * shortens the trails frame by frame.
 */
#include "driving/CarNitroEffects.h"
#include "engine/Template.h"
#include "engine/render/Effects.h"

DESCRIBE(CarNitroEffects, FIELD(exhaustPoints), FIELD(tailLights));
TEMPLATE_COMPONENT(CarNitroEffects);

// Blue at the pipe, white and gone within half a metre.
static ParticleSystem& AddFlame(SceneObject& exhaust)
{
    SceneObject& object = NewObject("nitro flame", &exhaust);
    object.transform().SetLocalRotation(Euler(0, 180, 0));       // backwards
    ParticleSystem& flame = object.Add<ParticleSystem>();
    flame.materials = {std::make_shared<Material>("Glow", RenderQueue::Transparent)};
    flame.worldSpace = false;                          // it keeps up with the car
    flame.Stop();
    flame.rate = 160;
    // At 160 particles a second and 0.11 seconds at most, no more than about 18 are alive at one
    // pipe.
    flame.lifetime = {0.05f, 0.11f};
    flame.speed = {3.5f, 6};
    flame.size = {0.1f, 0.16f};
    flame.spread = 6;
    flame.radius = 0.02f;
    flame.stretch = 0.03f;
    flame.sizeOverLife = {0.7f, 1, 0.3f};
    flame.colorOverLife = {{0.35f, 0.55f, 1, 1}, {0.75f, 0.85f, 1, 0.8f}, {1, 0.6f, 0.3f, 0}};
    return flame;
}

// It has no parent, unlike the flame: its points are places in the world that the car leaves
// behind. So OnDisable has to destroy it itself.
static LineRenderer& AddLine()
{
    LineRenderer& line = NewObject("nitro trail").Add<LineRenderer>();
    line.startWidth = 0.12f;
    line.endWidth = 0.03f;
    line.startColor = {1, 0.25f, 0.12f, 0.7f};
    line.endColor = {1, 0.1f, 0.05f, 0};
    return line;
}

void CarNitroEffects::OnEnable()
{
    for (const Ref<SceneObject>& exhaust : exhaustPoints)
        if (exhaust)
            m_flames.push_back(AddFlame(*exhaust));
    for (const Ref<SceneObject>& light : tailLights)
        if (light)
            m_trails.push_back({.tailLight = light, .line = AddLine()});
    // Without a CarNitro above it the effects are built but stay dark.
    if (CarNitro* nitro = object().GetInParents<CarNitro>())
        m_toggled = nitro->NitroToggleChangedEvent.Subscribe([this](CarNitro& toggled) { Show(toggled.activated()); });
}

void CarNitroEffects::OnDisable()
{
    m_toggled.End();
    for (const Ref<ParticleSystem>& flame : m_flames)
        if (flame)
            Destroy(flame->object());
    for (const Trail& trail : m_trails)
        if (trail.line)
            Destroy(trail.line->object());
    // Emptied so that the next OnEnable starts afresh and does not add a second set beside dead
    // references.
    m_flames.clear();
    m_trails.clear();
    m_isBurning = false;
}

void CarNitroEffects::Show(bool isBurning)
{
    m_isBurning = isBurning;
    for (const Ref<ParticleSystem>& flame : m_flames)
        if (flame)
            isBurning ? flame->Play() : flame->Stop();
}

// While it burns the trails grow behind the lamps; then their ends catch up.
void CarNitroEffects::LateUpdate()
{
    constexpr size_t mostPoints = 16;                  // frames
    for (Trail& trail : m_trails)
    {
        // This also guards the pop_back below, which must not meet an empty list.
        if (!trail.tailLight || !trail.line || (!m_isBurning && trail.points.empty()))
            continue;
        if (m_isBurning)
            trail.points.insert(trail.points.begin(), trail.tailLight->transform().position());
        // The newest point is in front, so the oldest goes. While it burns, the 17th point pushes
        // one out and 16 remain; afterwards one goes each frame, so a full trail is gone after 16
        // frames. The last round passes an empty list on, which leaves no points in the line.
        if (!m_isBurning || trail.points.size() > mostPoints)
            trail.points.pop_back();
        trail.line->SetPoints(trail.points);
    }
}
