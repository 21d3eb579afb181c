/*
 * Gives each wheel a private copy of its mesh and rewrites the vertices in two stages. MorphVertex
 * fits the original mesh to the present tyre, and that result is kept in m_morphVertices.
 * DeformVertex then presses the kept vertices against the ground, starting from them again each
 * time, so that no squash adds to an earlier one. Reshape runs both stages and skips those whose
 * input has not changed.
 */
#include "vehicle/WheelMorphing.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/render/MeshRenderer.h"

DESCRIBE(TyreShape, FIELD(wheelRadius), FIELD(wheelWidth), FIELD(discRadius));
DESCRIBE(REZOWheelMeshInfo, FIELD(shape));
DESCRIBE(REZOWheelMorphing, FIELD(deformation));
TEMPLATE_COMPONENT(REZOWheelMeshInfo);
TEMPLATE_COMPONENT(REZOWheelMorphing);

Vector3 MorphVertex(Vector3 vertex, const TyreShape& made, const TyreShape& wanted)
{
    const float radius = Length(Vector2{vertex.y, vertex.z});
    float scale = wanted.discRadius / made.discRadius;
    if (radius > made.discRadius)
    {
        // Stretches only the rubber. With a made tyre of 0.2 to 0.25 m and a wanted one of 0.25 to
        // 0.35 m, this is 2, and a vertex at 0.225 m moves to 0.025 * 2 + 0.25 = 0.3 m. At the
        // rim's edge both formulas give wanted.discRadius, so no gap opens there.
        const float tyre = (wanted.wheelRadius - wanted.discRadius) / (made.wheelRadius - made.discRadius);
        scale = ((radius - made.discRadius) * tyre + wanted.discRadius) / radius;
    }
    return {vertex.x * wanted.wheelWidth / made.wheelWidth, vertex.y * scale, vertex.z * scale};
}

Vector3 DeformVertex(Vector3 vertex, const TyreShape& shape, const WheelDeform& deform)
{
    const Vector3 inPlane{0, vertex.y, vertex.z};
    const float radius = Length(inPlane);
    // Runs from -1 at the rim through 0 halfway up the sidewall. The inner half stays as it is.
    const float outwards = 2 * (radius - shape.discRadius) / (shape.wheelRadius - shape.discRadius) - 1;   // 1 at the tread
    if (radius <= shape.discRadius || outwards <= 0)
        return vertex;
    const float sidewall = 0.97f * (shape.wheelRadius - shape.discRadius);
    const float away = Distance(inPlane, deform.patchCenter);
    // Falls evenly from 1 at the patch centre to 0 at the given reach.
    const auto near = [away](float reach) { return std::max(1 - away / reach, 0.0f); };

    Vector3 moved = vertex + deform.longitudinal * outwards * near(3 * sidewall);
    moved.x += outwards * deform.lateral.x * near(2 * shape.wheelRadius);
    // Measured for the tread point on the same spoke as the vertex, so the sidewall yields
    // together with the tread outside it.
    const float height = deform.groundDistance + Dot(deform.groundNormal, inPlane * (shape.wheelRadius / radius));
    if (height >= 0 || near(4 * sidewall) == 0)
        return moved;
    const float pressed = shape.wheelRadius - deform.groundDistance;
    // The bracket is 0 where outwards is 0, so the bulge starts without a step; it is 1.5 at 0.5
    // and 1 at the tread. Pressed in by 0.02 m, a vertex at 0.5 close to the patch centre gets
    // 0.03, half of it to its own side.
    const float bulge = pressed * (outwards + 1 - 4 * Square(outwards - 0.5f)) * near(4 * sidewall);
    moved.x += vertex.x > 0 ? bulge / 2 : -bulge / 2;
    return moved - deform.groundNormal * height * outwards;
}

bool REZOWheelMorphing::OnEnableHandler()
{
    m_wheelMeshInfo = object().GetInParents<REZOWheelMeshInfo>();
    MeshRenderer* renderer = Get<MeshRenderer>();
    if (!renderer || !renderer->mesh)
        LogWarning("REZOWheelMorphing: Mesh is null.");
    // The base handler comes last because it subscribes to the car; a missing mesh must fail
    // before that.
    if (!m_wheelMeshInfo || !renderer || !renderer->mesh || !REZOWheelScript::OnEnableHandler())
        return false;
    m_sharedMesh = renderer->mesh;
    m_mesh = std::make_shared<Mesh>(*m_sharedMesh);
    m_morphVertices = m_sharedMesh->positions;
    // The copied vertices still have the made shape, so Reshape recomputes them only if the car's
    // tyre differs.
    m_shape = m_wheelMeshInfo->shape;
    renderer->mesh = m_mesh;
    Reshape();
    return true;
}

void REZOWheelMorphing::OnDisableHandler()
{
    REZOWheelScript::OnDisableHandler();
    // The next enabling takes the renderer's mesh as the original, so the reshaped copy must not
    // stay there.
    Get<MeshRenderer>()->mesh = m_sharedMesh;
}

TyreShape REZOWheelMorphing::CurrentShape() const
{
    const CarDesc& desc = car().GetCarDesc();
    const CarDesc::Tyre* tyres[] = {&desc.frontTyre, &desc.rearTyre, &desc.rear1Tyre, &desc.rear2Tyre};
    // Two wheels share an axle: indices 4 and 5 both give 2, the rear1 tyre.
    const CarDesc::Tyre& tyre = *tyres[wheelIndex() / 2];
    // Width comes in millimetres and rim diameter in inches: 205 and 16 become 0.205 m and a
    // radius of 0.2032 m.
    return {wheel().radius(), tyre.width * 0.001f, tyre.discDiam * 0.0254f * 0.5f};
}

void REZOWheelMorphing::OnUpdateWheels()
{
    if (Get<MeshRenderer>()->IsVisible())
        Reshape();
}

void REZOWheelMorphing::Reshape()
{
    const TyreShape shape = CurrentShape();
    const bool isNew = shape != m_shape;
    if (isNew)
    {
        m_shape = shape;
        for (size_t i = 0; i < m_morphVertices.size(); ++i)
            m_morphVertices[i] = MorphVertex(m_sharedMesh->positions[i], m_wheelMeshInfo->shape, shape);
    }
    const std::optional<WheelDeform> deform = deformation ? wheel().GetDeform() : std::nullopt;
    // A tyre that was squashed last time needs one more pass to become round again.
    if (!isNew && !deform && !m_wasDeformed)
        return;
    m_wasDeformed = deform.has_value();
    m_mesh->positions = m_morphVertices;
    if (deform)
        for (Vector3& vertex : m_mesh->positions)
            vertex = DeformVertex(vertex, shape, *deform);
    m_mesh->Changed(true);
}
