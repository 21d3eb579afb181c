/*
 * Builds a particle flame at each exhaust point and a line for each tail light when enabled, and
 * destroys them when disabled. The toggle event of the CarNitro found among the parents calls
 * Show, which starts or stops the flames and keeps the state in m_isBurning. LateUpdate reads that
 * flag to let the trails grow or run out.
 */
#include "driving/nitro/CarNitroEffects.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/render/Effects.h"

DESCRIBE(CarNitroEffects, FIELD(exhaustPoints), FIELD(tailLights));
TEMPLATE_COMPONENT(CarNitroEffects);

// A metre long, blue and gone with a touch of orange.
static ParticleSystem& AddFlame(SceneObject& exhaust)
{
    SceneObject& object = NewObject("nitro flame", &exhaust);
    object.transform().SetLocalRotation(Euler(0, 180, 0));       // backwards
    ParticleSystem& flame = object.Add<ParticleSystem>();
    flame.materials = {std::make_shared<Material>("Glow", RenderQueue::Transparent)};
    flame.worldSpace = false;                          // it keeps up with the car
    flame.playsAtOnce = false;                         // also when the car itself is only waking up
    flame.Stop();
    flame.rate = 110;
    flame.lifetime = {0.09f, 0.17f};
    flame.speed = {5, 8};
    flame.size = {0.16f, 0.24f};
    flame.spread = 4;
    flame.stretch = 0.03f;
    flame.sizeOverLife = {0.6f, 1, 0.2f};
    flame.colorOverLife = {{0.12f, 0.3f, 1, 0.9f}, {0.2f, 0.35f, 1, 0.5f}, {1, 0.4f, 0.15f, 0}};
    return flame;
}

static LineRenderer& AddLine()
{
    // Has no parent, unlike the flame: its points are places in the world that must stay behind as
    // the car drives on. So OnDisable has to destroy it.
    LineRenderer& line = NewObject("nitro trail").Add<LineRenderer>();
    line.startWidth = 0.07f;
    line.endWidth = 0.01f;
    line.startColor = {1, 0.25f, 0.12f, 0.6f};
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
    // OnEnable only appends, so lists left full would keep dead entries beside the new ones.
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
    constexpr float longest = 5;                       // metres
    if (Time::Delta() == 0)                            // a paused car would pile up points on one spot, frame after frame
        return;
    for (Trail& trail : m_trails)
    {
        // An empty trail is skipped once the nitro is off, since pop_back on an empty vector is
        // undefined.
        if (!trail.tailLight || !trail.line || (!m_isBurning && trail.points.empty()))
            continue;
        const Vector3 lamp = trail.tailLight->transform().position();
        if (m_isBurning)
            trail.points.insert(trail.points.begin(), lamp);
        else
            trail.points.pop_back();
        // Measured straight from the lamp to the oldest point, not along the curve. At 50 m/s and
        // 0.02 s a frame the points lie 1 m apart, so about six remain.
        while (!trail.points.empty() && Distance(trail.points.back(), lamp) > longest)
            trail.points.pop_back();
        trail.line->SetPoints(trail.points);
    }
}
