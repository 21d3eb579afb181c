/*
 * Feeds the road shader a smoothed forward speed, and lays a lamp's card of light on the ground.
 * The two components share nothing: one averages the camera's speed over its last frames, the
 * other measures the card's place once at the start and casts a ray from there in each projection.
 */
#include "render/RoadEffects.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include <numeric>

DESCRIBE(RoadBlur, BASE(Component));
TEMPLATE_COMPONENT(RoadBlur);
DESCRIBE(ProjectingLightQuad, FIELD(lightQuad), FIELD(raycastMask), FIELD(raycastMaxDistance), FIELD(projectOnlyOnStart));
TEMPLATE_COMPONENT(ProjectingLightQuad);

void RoadBlur::LateUpdate()
{
    constexpr float perSpeed = 0.0357f * 0.7f;     // it is full at 40 m/s
    const Camera* camera = Get<Camera>();
    if (!camera || !camera->isActiveAndEnabled())
        return;
    m_history[m_historyLastIndex] = Clamp01(Dot(transform().forward(), camera->velocity()) * perSpeed);
    m_historyLastIndex = (m_historyLastIndex + 1) % HistoryLength;
    const float average = std::accumulate(m_history.begin(), m_history.end(), 0.0f) / HistoryLength;
    // Reaches 1 at an average of 0.4, so at about 16 m/s, while the average itself goes on rising
    // up to 40.
    const float blur = Clamp01(average * 2.5f);
    ShaderGlobals().SetVector("_RoadBlurFactors", {average, 1 - average, blur, 1 - blur});
}

void ProjectingLightQuad::Start()
{
    constexpr float above = 10;                    // metres
    if (!lightQuad)
    {
        SetEnabled(false);
        return LogError(object().name + ": No light-quad");
    }
    // Project subtracts this again, which puts the start of the ray 10 m above the card along the
    // lamp's up axis, even after the lamp has turned.
    m_offset = transform().DirectionFromWorld(transform().position() - lightQuad->transform().position()) - Up * above;
    Project();
    if (projectOnlyOnStart)
        SetEnabled(false);
}

void ProjectingLightQuad::Project()
{
    if (!lightQuad)
        return;
    const Transform& lamp = transform();
    const Vector3 from = lamp.position() - lamp.rotation() * m_offset;
    const RayHit hit = CastRay({from, -lamp.up(), raycastMaxDistance, uint32_t(raycastMask)});
    if (hit.collider)
        lightQuad->transform().SetPose(hit.point, LookRotation(-hit.normal, lamp.forward()));
}
