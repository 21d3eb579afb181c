/*
 * Poses the visible wheel from the physical one, hands its size on to its parts, and stretches the
 * blob shadow between the four wheels. Each update places the stub axle, hub and spacer first,
 * then updates the parts, and last the motion proxy, which needs the hub's new pose. A change of
 * size or of a part marks the proxy as dirty, and its mesh is built again at a later update.
 */
#include "carmodel/parts/CarWheelModel.h"
#include "carmodel/parts/CarWheelParts.h"

CarWheelModel::CarWheelModel(CarWheelID id, SceneObject& physical, SceneObject& parent, const MasterMaterials& carMaterials,
                             int layer)
    : id(id), layer(layer), physical(physical), stubAxle(NewObject(physical.name + "_stubAxle", &parent)),
      hub(NewObject(physical.name + "_hub", &stubAxle)), spacer(NewObject(physical.name + "_spacer", &hub)), materials(&carMaterials)
{
    stubAxle.transform().SetLocalPosition(physical.transform().localPosition());
    if (const std::shared_ptr<const Material>& blur = CarModelConfig::config().wheelMotionProxyMaterial)
    {
        m_motionProxy = NewObject("wheel_motion_proxy", &hub).Add<MeshRenderer>();
        m_motionProxy->materials = {blur};
        m_motionProxy->castsShadow = false;
        m_motionProxy->object().SetActive(false);
        m_motionProxy->object().Add<LODLevelPointer>();
    }
    stubAxle.SetLayer(layer, true);
}

template<class Part>
Part* CarWheelModel::Find() const
{
    for (const auto& [type, part] : partMap)
        if (Part* found = dynamic_cast<Part*>(part.get()))
            return found;
    return nullptr;
}

CarWheelRimPart* CarWheelModel::rimPart() const
{
    return Find<CarWheelRimPart>();
}

CarWheelTirePart* CarWheelModel::tirePart() const
{
    return Find<CarWheelTirePart>();
}

void CarWheelModel::ApplyDesc(float discDiameter, float tireWidth, float tireProfile)
{
    // The rim gets the full width, turned into inches, and the tyre nine tenths of it: 200 gives a
    // rim of 0.2 m and a tyre of 180 mm. With a profile of 50 the sidewall is then 90 mm.
    SetupDimensions({discDiameter, tireWidth / 1000 * CarModelConfig::Unit2Inch, tireWidth * 0.9f, tireProfile});
}

void CarWheelModel::SetupDimensions(const WheelDimensions& dimensions)
{
    // Fitting builds a new tyre mesh, so equal dimensions stop here. A part that comes later asks
    // for the current ones itself in Complete.
    if (std::exchange(m_dimensions, dimensions) == dimensions)
        return;
    for (const auto& [type, part] : partMap)
        if (CarWheelPart* wheelPart = dynamic_cast<CarWheelPart*>(part.get()))
            wheelPart->SetupDimensions();
    m_isProxyDirty = true;
}

void CarWheelModel::Update()
{
    UpdateTransforms();
    for (const auto& [type, part] : partMap)
        part->Update();
    if (m_motionProxy)
        UpdateMotionProxy();
}

// Worked out from local poses: far from the world's origin a detour through the world would make the wheel tremble.
void CarWheelModel::UpdateTransforms()
{
    if (!physical)
        return;
    const CarWheelRimPart* rim = rimPart();
    // The constants are in millimetres, the rim's offset already in metres.
    const float axleOffset = (CarModelConfig::StubAxleOffset + CarModelConfig::SpacerOffset) * 0.001f + (rim ? rim->offset() : 0);
    const Vector3 sideOffset = Right * (isRight() ? axleOffset : -axleOffset);
    const Quaternion turned = physical->transform().localRotation();
    // Rolling leaves the axle's direction as it is, so a rotation made from that direction alone
    // holds no roll. The turn by -90 degrees lays x, not z, along the axle.
    const Quaternion steered = LookRotation(turned * Right, Up) * Euler(0, -90, 0);
    const Vector3 middle = physical->transform().localPosition();
    // The axle moves inwards and the spacer outwards by the same amount. With 0.1 and a right
    // wheel at x = 0.8 it stands at 0.7, and the unsteered rim is back at 0.8; when steered, the
    // rim swings about the inner point.
    stubAxle.transform().SetLocalPose(Vector3(middle.x, std::min(middle.y, highest), middle.z) - sideOffset, steered);
    // What the stub axle left out: the wheel's forward as seen from it, with x kept on the axle,
    // is the roll alone.
    hub.transform().SetLocalRotation(LookRotation(Inverse(steered) * (turned * Forward), Right) * Euler(0, 0, 90));
    spacer.transform().SetLocalPosition(sideOffset);
}

void CarWheelModel::UpdateMotionProxy()
{
    const CarModelConfig& config = CarModelConfig::config();
    const CarWheelRimPart* rim = m_isProxyDirty ? rimPart() : nullptr;
    // Without a cap that has a mesh the flag stays set, and the next update tries again.
    if (const MeshRenderer* cap = rim ? rim->cap() : nullptr; cap && cap->mesh)
    {
        const auto mesh = std::make_shared<Mesh>();
        // Brought into the hub's space, where the proxy hangs, so that the cap's place and scale
        // are kept.
        mesh->Append(*cap->mesh, InverseOf(hub.transform().ToWorld()) * cap->transform().ToWorld());
        mesh->Changed();
        m_motionProxy->mesh = mesh;
        m_isProxyDirty = false;
    }
    const bool isBlurred = std::abs(m_angularVelocityAngle) >= config.wheelMotionAngularVelocityMin;
    m_motionProxy->object().SetActive(isBlurred);          // not its renderer: that belongs to whoever hides the car
    if (isBlurred)
    {
        const Vector3 spin = hub.transform().right() * m_angularVelocityAngle * config.wheelMotionAngularVelocityScale;
        m_motionProxy->Properties().SetVector(config.wheelAngularVelocityProperty, Vector4(spin, 0));
    }
}

// The shade

void CarBlobShadowComponent::Instantiate(PartTemplate reference)
{
    // The old shadow goes at once, not in Complete; until then the car has none.
    Dispose();
    if (!reference)
        return;
    m_blobShadow = ::Instantiate(*reference, &m_parent);
    m_blobShadow->SetLayer(m_wheels[0]->layer, true);
    m_blobShadow->SetActive(false);
}

void CarBlobShadowComponent::Complete()
{
    if (m_blobShadow)
        m_blobShadow->SetActive(true);
}

void CarBlobShadowComponent::Update()
{
    if (!m_blobShadow)
        return;
    Vector3 at[4];
    float radii = 0;
    for (size_t i = 0; i < m_wheels.size(); ++i)
    {
        at[i] = m_wheels[i]->stubAxle.transform().localPosition();
        radii += m_wheels[i]->totalRadius();
    }
    const auto& [frontLeft, frontRight, rearLeft, rearRight] = at;
    const float track = std::min(frontRight.x - frontLeft.x, rearRight.x - rearLeft.x);
    // Placed by the front pair and the left pair, in the model's own space.
    m_blobShadow->transform().SetLocalPose({(frontLeft.x + frontRight.x) / 2, frontLeft.y, (frontLeft.z + rearLeft.z) / 2}, {});
    // Half the sum of four radii is the mean diameter: four times 0.3 gives 0.6.
    m_blobShadow->transform().SetLocalScale({track * CarModelConfig::InvBlobShadowScaleX, radii / 2,
                                             (frontLeft.z - rearLeft.z) * CarModelConfig::InvBlobShadowScaleY});
}

void CarBlobShadowComponent::Dispose()
{
    if (m_blobShadow)
        DestroyNow(*m_blobShadow);
}
