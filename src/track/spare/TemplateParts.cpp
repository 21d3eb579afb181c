/*
 * Describes a few small components to the template system and gives the larger ones their
 * behaviour. LODSwitcher and FunicularCabinMover work frame by frame from a flag and change state
 * when a distance passes a limit. AnimationOffsetRandomizer acts once each time it is enabled.
 */
#include "track/spare/TemplateParts.h"
#include "core/Layers.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/ClipPlayer.h"

DESCRIBE(SkyDome, BASE(Component));
TEMPLATE_COMPONENT(SkyDome);
DESCRIBE(LODSwitcher, FIELD(lodMesh), FIELD(lodShader), FIELD(distance));
TEMPLATE_COMPONENT(LODSwitcher);
DESCRIBE(ttDestroyOnStart, BASE(Component));
TEMPLATE_COMPONENT(ttDestroyOnStart);
DESCRIBE(FunicularCabinMover, FIELD(movementSpeed), FIELD(cabin), FIELD(startingPoint), FIELD(targetPoint));
TEMPLATE_COMPONENT(FunicularCabinMover);
DESCRIBE(AnimationOffsetRandomizer, BASE(Component));
TEMPLATE_COMPONENT(AnimationOffsetRandomizer);

// The mesh and the shader that are not shown wait in the two fields.
void LODSwitcher::LateUpdate()
{
    const Camera* camera = Camera::Main();
    // Nothing happens while the flag already agrees with the distance, so the swap below runs once
    // per crossing of the limit.
    if (!camera || m_usingLOD == (Distance(transform().position(), camera->transform().position()) > distance))
        return;
    m_usingLOD = !m_usingLOD;
    MeshRenderer& renderer = *Get<MeshRenderer>();
    // Swapping serves both directions: the field then holds the mesh to return to.
    std::swap(renderer.mesh, lodMesh);
    if (lodShader.empty())
        return;
    Material& material = renderer.OwnMaterial();
    // The exchange hands the waiting shader to the material and keeps the present one in the
    // field. The renderer's own material is used, so that others sharing the old one do not
    // change.
    material.SetShader(std::exchange(lodShader, material.shader()));
}

// FunicularCabinMover

void FunicularCabinMover::OnEnable()
{
    // Enabling puts the cabin back at its start with the target ahead.
    cabin->transform().SetPosition(startingPoint->transform().position());
    m_isReturning = false;
}

void FunicularCabinMover::OnTriggerEnter(Collider& collider)
{
    if (collider.object().layer() == LayerCars)
        m_isMoving = true;
}

// It never steps over an end of its rope, however long a frame takes.
void FunicularCabinMover::Update()
{
    if (!m_isMoving)
        return;
    const Vector3 goal = (m_isReturning ? startingPoint : targetPoint)->transform().position();
    const Vector3 from = cabin->transform().position();
    // At 5 m/s a frame of 0.02 seconds moves the cabin 0.1 metres at most.
    const Vector3 to = from + ClampLength(goal - from, movementSpeed * Time::Delta());
    cabin->transform().SetPosition(to);
    // Within a metre of the target the cabin turns round. On the way back the flag is already set
    // and stays so, which leaves the cabin at rest at its start after one round trip.
    if (Distance(to, goal) < 1)
        m_isReturning = true;
}

void AnimationOffsetRandomizer::OnEnable()
{
    // One sequence is shared by all of these components, so each draws a different number; the
    // fixed seed repeats the same series in each run.
    static RandomSequence& random = *new RandomSequence(2);    // only for the eye, so not the race's generator
    ClipPlayer& player = *Get<ClipPlayer>();
    // The offset is set before Play, and a clip that is already running is started again to take
    // it up.
    player.startAt = float(random.NextDouble());
    if (player.IsPlaying())
        player.Play(player.Playing());
}
