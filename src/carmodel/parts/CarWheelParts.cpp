/*
 * Builds the parts of a wheel from their templates and fits them to its dimensions. CarWheelPart
 * does the common work: Complete makes the instance, and each kind of part supplies the carrier it
 * hangs on, how it is placed and how it is scaled. Place runs once for an instance and notes what
 * Fit needs, while Fit runs again whenever the dimensions change. It therefore has to start from
 * the noted values, never from its own last result.
 */
#include "carmodel/parts/CarWheelParts.h"
#include "engine/Log.h"
#include "vehicle/Wheel.h"

void CarWheelPart::Complete()
{
    // The old instance goes before the template is checked, so with a null template the slot ends
    // up empty.
    Dispose();
    if (!m_reference)
        return LogError("Can't instantiate wheel");
    SceneObject& instance = ::Instantiate(*m_reference, &Carrier());
    m_instance = instance;
    instance.name = m_reference->name;
    CarModelConfig::config().AddScripts(instance);
    instance.SetLayer(m_wheel.layer, true);
    // Clears the pose that the template brought along; it must come before Place, which sets a
    // rotation or pose of its own for some parts.
    instance.transform().SetLocalPose({}, {});
    materials.Adopt(instance);
    Place(instance);
    // After Place, because Fit reads the offset or the mesh that Place noted.
    SetupDimensions();
    m_wheel.OnPartChanged();
}

void CarWheelPart::Dispose()
{
    if (m_instance)
        DestroyNow(*m_instance);
}

std::vector<MeshRenderer*> CarWheelPart::renderers() const
{
    return m_instance ? m_instance->GetAllInChildren<MeshRenderer>(true) : std::vector<MeshRenderer*>();
}

void CarWheelPart::SetupDimensions()
{
    if (m_instance)
        Fit(*m_instance, m_wheel.dimensions());
}

// Rim

void CarWheelRimPart::Place(SceneObject& instance)
{
    instance.transform().SetLocalRotation(Euler(0, m_wheel.isRight() ? 180 : 0, 0));
    const SceneObject *spokes = instance.FindInChildren("spokes"), *cap = instance.FindInChildren("cap");
    // Read before any scaling, as modelled. A rim without spokes counts as having no offset.
    m_offset = spokes ? spokes->transform().localPosition().x : 0;
    m_cap = cap ? cap->Get<MeshRenderer>() : nullptr;
    if (m_cap)
        m_cap->SetEnabled(false);
}

void CarWheelRimPart::Fit(SceneObject& instance, const WheelDimensions& dimensions)
{
    const float wide = dimensions.rimWidth / CarModelConfig::DefaultRimWidth;
    const float large = dimensions.rimDiameter / CarModelConfig::DefaultRimDiameter;
    instance.transform().SetLocalScale({wide, large, large});
    // The offset grows with the width: 0.03 m on a rim twice the default width becomes 0.06 m.
    // UpdateTransforms reads it to place the axle.
    m_scaledOffset = m_offset * wide;
}

// Tyre

void CarWheelTirePart::Place(SceneObject& instance)
{
    m_renderer = instance.GetInChildren<MeshRenderer>(true);
    m_referenceMesh = m_renderer ? m_renderer->mesh : nullptr;
}

void CarWheelTirePart::Fit(SceneObject&, const WheelDimensions& dimensions)
{
    if (m_renderer && m_referenceMesh)
        m_renderer->mesh = CreateFittedTireMesh(*m_referenceMesh, dimensions);
}

void CarWheelTirePart::SetupTireDeformation(const WheelDeform* deform)
{
    // The sizes are those of this moment; new dimensions reach the parameters only at the next
    // call. The sidewall must be above zero, as it is a divisor below.
    const float rim = m_wheel.dimensions().RimRadius(), sidewall = m_wheel.dimensions().Sidewall(), radius = rim + sidewall;
    // In the air the ground is one radius away, which makes the squash, radius minus distance,
    // zero. With a radius of 0.33 and the ground at 0.31 it is 0.02.
    const WheelDeform now = deform ? *deform : WheelDeform{.groundNormal = Up, .groundDistance = radius};
    m_parameters = {Vector4(blendAmount * blendAmount * blendAmount, rim, sidewall, radius - now.groundDistance),
                    Vector4(1 / (2 * radius), 1 / (3 * sidewall), 1 / (4 * sidewall), 1 / sidewall),
                    Vector4(now.groundNormal, now.groundDistance),
                    Vector4(now.patchCenter, 0),
                    Vector4(now.lateral, 0),
                    Vector4(now.longitudinal, 0)};
}

void CarWheelTirePart::Update()
{
    if (m_renderer)
        CarModelConfig::config().tireParamsProperty.Set(m_renderer->Properties(), m_parameters);
}

std::shared_ptr<Mesh> CreateFittedTireMesh(const Mesh& reference, const WheelDimensions& dimensions, bool isRightTire)
{
    constexpr WheelDimensions made;
    const Vector2 atBead(dimensions.rimWidth / made.rimWidth, dimensions.rimDiameter / made.rimDiameter);     // wide, large
    const Vector2 atTread(dimensions.tireWidth / made.tireWidth, dimensions.TotalRadius() / made.TotalRadius());
    const auto mesh = std::make_shared<Mesh>(reference);
    const float turn = isRightTire ? -1 : 1;
    for (Vector3& p : mesh->positions)
    {
        // 0 at the bead and 1 from half the sidewall outwards. The root makes the tread's scale
        // take over early: an eighth of the way up gives 0.25, and so already an even mix of both.
        const float outwards = (Length(Vector2(p.y, p.z)) - made.RimRadius()) / (made.Sidewall() / 2);
        const Vector2 scale = Lerp(atBead, atTread, std::sqrt(Clamp01(outwards)));
        p *= Vector3(scale.x, scale.y, scale.y * turn);
    }
    for (Vector3& normal : mesh->normals)
        normal.z *= turn;
    // Reversing the whole list turns each triangle round as well: 0 1 2 3 4 5 becomes 5 4 3 2 1 0.
    if (isRightTire)                           // mirrored, it would be seen from within
        for (std::vector<uint32_t>& corners : mesh->subMeshes)
            std::ranges::reverse(corners);
    mesh->Changed();
    return mesh;
}

// Brakes

void CarWheelBrakeRotorPart::Place(SceneObject& instance)
{
    const float offset = CarModelConfig::StubAxleOffset * 0.001f;
    instance.transform().SetLocalPose(Right * (m_wheel.isRight() ? offset : -offset), Euler(0, 0, m_wheel.isRight() ? 180 : 0));
}

void CarWheelBrakeRotorPart::Fit(SceneObject& instance, const WheelDimensions& dimensions)
{
    // From the radius in metres to the diameter in millimetres: 0.25 gives 500, of which the disc
    // takes its fixed share.
    const float across = dimensions.RimRadius() * 2000 * CarModelConfig::DefaultBrakeToRimSizeRatio;      // mm
    instance.transform().SetLocalScale(Vector3(across / CarModelConfig::DefaultBrakeRotorSize));
}
