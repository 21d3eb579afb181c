/*
 * Gives a car its visible body, wheels and shadows, and keeps its brake lights and shadow up to
 * date while it drives. AddCarLook builds the hull in three levels of detail and mounts the
 * wheels, handing them to the Car component if there is one. FitWheelsToTyres and
 * OpenWheelsForCaps then work on the wheels that Car holds, so they come after mounting.
 * CarShadowPlane and BlobShadowSetup follow events of BaseCar, while StopLightFx reads the brake
 * in its own update.
 */
#include "carmodel/CarLook.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "carmodel/CarTemplates.h"
#include "carmodel/CarWheelShapes.h"
#include "carmodel/parts/CarWheelParts.h"
#include "driving/BaseCar.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "foundation/ObjectExtensions.h"
#include "render/CameraSwitch.h"
#include "track/scenery/Environment.h"
#include "vehicle/WheelMorphing.h"

DESCRIBE(BlobShadowSetup, FIELD(aspectRatioScale), FIELD(orthographicSizeScale));
TEMPLATE_COMPONENT(BlobShadowSetup);

MeshRenderer& AddCarMesh(SceneObject& parent, const char* name, std::shared_ptr<const Mesh> mesh,
                         std::shared_ptr<const Material> material)
{
    MeshRenderer& renderer = NewObject(name, &parent).Add<MeshRenderer>();
    renderer.mesh = std::move(mesh);
    renderer.materials = {std::move(material)};
    return renderer;
}

// The wheel must already have its parent, where Car is looked for. With physics it is mounted at
// the top of its travel: a radius of 0.31 puts it at 0.40 instead of 0.31. The mesh looks to the
// right, so a left wheel is given half a turn.
static void MountWheel(SceneObject& wheel, int index, const CarShape& shape, bool looksLeft)
{
    constexpr float fullBump = 0.09f;          // metres that a wheel can rise from where it rests
    Car* physics = wheel.parent()->Get<Car>(); // without, it is only to be looked at and stands on the ground
    wheel.transform().SetLocalPose({WheelIndex::IsLeft(index) ? -shape.WheelX() : shape.WheelX(),
                                    shape.wheelRadius + (physics ? fullBump : 0),
                                    (WheelIndex::IsFront(index) ? 0.5f : -0.5f) * shape.wheelbase},
                                   Euler(0, looksLeft ? 180.0f : 0.0f, 0));
    if (physics)
        physics->SetWheel(index, &wheel);
}

// These wheels are bare objects without a renderer, and all face the same way.
void AddBareWheels(SceneObject& car, const CarShape& shape)
{
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        MountWheel(NewObject(CarModelConfig::WheelTransformNames[i], &car), i, shape, false);
}

void AddShadowPlane(SceneObject& car, const std::string& shapeName, const CarShape& shape)
{
    const std::shared_ptr<const Mesh>& plane = CarResourceProvider::Get(shapeName, shape).shadow;
    // CarShadowPlane finds the plane by this name, so the two must match.
    AddCarMesh(car, "ShadowPlane", plane, LoadResource<Material>("Materials/BlobShadow")).castsShadow = false;
}

void AddCarLook(SceneObject& car, const std::string& shapeName, const CarShape& shape)
{
    const CarResources& parts = CarResourceProvider::Get(shapeName, shape);
    SceneObject& hull = NewObject("hull", &car);
    hull.SetActive(false);                     // until it is whole
    // Not const, unlike the other levels, because the wheels join it below. They are in no other
    // level and vanish with the near body.
    LodGroup::Level near{0.07f, {AddCarMesh(hull, "body", parts.body, parts.material)}};
    const LodGroup::Level far{0.03f, {AddCarMesh(hull, "body from afar", parts.farBody, parts.material)}};
    const LodGroup::Level tiny{0, {AddCarMesh(hull, "body as a speck", parts.tinyBody, parts.material)}};

    MeshRenderer& glow = AddCarMesh(hull, "lamp glow", parts.lampGlow, LoadResource<Material>("Materials/LampGlow"));
    glow.castsShadow = false;
    // The glow must be set before the hull is switched on, as StopLightFx turns it on or off when
    // it is enabled.
    hull.Add<StopLightFx>().glow = glow.object();
    hull.SetActive(true);
    AddShadowPlane(car, shapeName, shape);

    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
    {
        MeshRenderer& wheel = AddCarMesh(car, "wheel", parts.wheel, parts.material);
        near.renderers.emplace_back(wheel);
        MountWheel(wheel.object(), i, shape, WheelIndex::IsLeft(i));
    }
    LodGroup& lod = car.Add<LodGroup>();
    lod.size = shape.width;
    // Only now, since the levels are copied and the near one has just received its wheels.
    lod.levels = {near, far, tiny};
}

void FitWheelsToTyres(SceneObject& car, const CarShape& shape)
{
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
    {
        SceneObject& wheel = *car.Get<Car>()->GetWheelObject(i);
        GetOrAddComponent<WheelAccessor>(wheel).Init(car.Get<Car>(), i);
        wheel.Add<REZOWheelMeshInfo>().shape = {shape.wheelRadius, shape.wheelWidth, shape.wheelRadius * shape.rim.size / rimFlange};
        wheel.Add<REZOWheelMorphing>();
    }
}

// Swaps the whole wheel for a bare tyre and leaves a scaled parent for a cap. It needs the
// renderers that AddCarLook puts on the wheels.
void OpenWheelsForCaps(SceneObject& car, const CarShape& shape)
{
    const float rim = shape.wheelRadius * shape.rim.size / rimFlange, large = rim / WheelDimensions().RimRadius();
    const float wide = shape.wheelWidth * CarModelConfig::Unit2Inch / CarModelConfig::DefaultRimWidth;
    // The last two figures belong together: a wheel 0.2 wide with 0.09 between rim and tread gives
    // 180 and 50, and 50 percent of 180 is 90 mm again.
    const WheelDimensions size{2 * rim * CarModelConfig::Unit2Inch, shape.wheelWidth * CarModelConfig::Unit2Inch, shape.wheelWidth * 900,
                               (shape.wheelRadius - rim) / shape.wheelWidth / 0.009f};
    const MeshRenderer& tyre = *CarTemplates::Load("Prefabs/Cars/Shared/Tire/tire_0_l")->GetInChildren<MeshRenderer>(true);
    // Made once and shared by the four wheels.
    const std::shared_ptr<const Mesh> fitted = CreateFittedTireMesh(*tyre.mesh, size);
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
    {
        SceneObject& wheel = *car.Get<Car>()->GetWheelObject(i);
        GetOrAddComponent<WheelAccessor>(wheel).Init(car.Get<Car>(), i);
        wheel.Get<MeshRenderer>()->mesh = fitted;
        wheel.Get<MeshRenderer>()->materials = tyre.materials;
        Transform& cap = NewObject("WheelCapParent", &wheel).transform();
        cap.SetLocalRotation(Euler(0, 180, 0));                    // these wheels look to the right, their parts to the left
        cap.SetLocalScale({wide, large, large});
        SceneObject& still = NewObject("brake", &wheel).Add<REZOBrakeCaliper>().object();
        Transform& caliper = Instantiate(*CarTemplates::Load("Prefabs/Cars/Shared/BrakeCaliper/caliper_0"), &still).transform();
        // On the left this undoes the half turn of the wheel. On the right a turn about z swaps
        // side and height but leaves front and rear as they are.
        caliper.SetLocalRotation(WheelIndex::IsLeft(i) ? Euler(0, 180, 0) : Euler(0, 0, 180));
        // After the caliper is in place, so that it gets the layer too.
        still.SetLayer(car.layer(), true);
        caliper.SetLocalScale(Vector3(large * 1.3f));
    }
}

void CarShadowPlane::Awake()
{
    m_baseCar = Get<BaseCar>();
    m_shadowPlane = object().FindInChildren("ShadowPlane");
}

// Without a car or a plane nothing is subscribed, and Follow can rely on both.
void CarShadowPlane::OnEnable()
{
    if (m_baseCar && m_shadowPlane)
        m_carUpdated = m_baseCar->PostUpdateEvent.Subscribe([this] { Follow(); });
}

void CarShadowPlane::Follow()
{
    constexpr float rayStart = 3, aboveRoad = 0.01f;               // metres
    const PositionOnTrack& road = *m_baseCar->positionOnTrack;
    const Vector3 up = transform().up(), from = transform().position() + up * rayStart;
    const float upright = Dot(road.basisNormal, up);
    // With the car square to the road, the line along its up axis never meets the road's plane.
    // The shadow then stays where it was.
    if (!road.valid || std::abs(upright) < 1e-4f)
        return;
    constexpr float downTheVerge = 0.25f;                          // metres; from there on the road's plane cuts through the car
    // Off the road and below its plane, the shadow is fixed under the car in the car's own axes.
    if (Dot(transform().position() - road.basisOrigin, road.basisNormal) < -downTheVerge)
        return m_shadowPlane->transform().SetLocalPose(Up * aboveRoad, Quaternion(1, 0, 0, 0));
    // Where the line down from the car meets the plane. A car tilted by 60 degrees, 0.5 above the
    // road, starts its line at height 2; divided by 0.5 that is 4 metres along it.
    const float distance = Dot(from - road.basisOrigin, road.basisNormal) / upright;
    if (distance <= 0)
        return;
    // The part along the normal is taken out, so the shadow lies in the road and still points the
    // way the car does.
    const Vector3 forward = transform().forward() - road.basisNormal * Dot(transform().forward(), road.basisNormal);
    m_shadowPlane->transform().SetPose(from - up * (distance - aboveRoad), LookRotation(forward, road.basisNormal));
}

void BlobShadowSetup::Start()
{
    BaseCar* car = object().GetInParents<BaseCar>();
    if (!car)
        return;
    AddCarMesh(object(), "blob", Shapes::Plane(2, 2), LoadResource<Material>("Materials/BlobShadow")).castsShadow = false;
    object().SetLayer(object().layer(), true);
    DoAdaptation(*car);
    // Another base description can move the wheels, so the blob is measured again.
    m_baseDescSet = car->SetBaseDescEvent.Subscribe([this](BaseCar& changed) { DoAdaptation(changed); });
    if (CarCameraSwitchHandler* views = car->Get<CarCameraSwitchHandler>())
        views->AddToOutsideViewObjects(object());
}

void BlobShadowSetup::DoAdaptation(const BaseCar& car)
{
    constexpr float lift = 0.02f;              // metres above the ground
    float track = 0, height = 0, front = 0, rear = 0;
    car.GetWheelBase(WheelIndex::FrontLeft, track, height, front);
    // This overwrites the track of the front wheels, so the width follows the rear ones. With
    // axles at 1.3 and -1.2 the blob is centred at 0.05 and its length is based on 2.5.
    car.GetWheelBase(WheelIndex::RearLeft, track, height, rear);
    transform().SetLocalPosition({0, lift, (front + rear) / 2});
    transform().SetLocalScale(Vector3(aspectRatioScale * track, 1, front - rear) * orthographicSizeScale);
}

void StopLightFx::OnEnable()
{
    m_materialSetter.emplace(object(), std::vector<std::string>{"_Intensity"}, true);
    // Read once; a later change shows only after the next enabling.
    m_isNight = Environment::instance() && Environment::instance()->nightCarLightsMode;
    SetIntensity(0);
}

void StopLightFx::Update()
{
    constexpr float fadeTime = 0.1f;           // seconds
    if (!m_car)
        m_car = object().GetInParents<Car>();
    const float target = m_car && m_car->brake() > 0.05f ? 1.0f : 0.0f;
    // A full fade takes a tenth of a second: frames of 0.02 s change it by 0.2 each. Once the
    // target is reached, nothing more is written.
    if (target != m_intensity)
        SetIntensity(MoveTowards(m_intensity, target, Time::Delta() / fadeTime));
}

void StopLightFx::SetIntensity(float intensity)
{
    m_intensity = intensity;
    if (m_materialSetter)
        m_materialSetter->SetFloat(0, intensity);
    // By day the glow stays on until the fade has ended, at night even at zero. It is a child
    // object, so switching it off does not stop these updates.
    if (glow)
        glow->SetActive(m_isNight || intensity > 0);
}
