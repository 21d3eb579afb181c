#include "render/SpeedEffects.h"
#include "driving/RacerCar.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "render/CameraSwitch.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "render/RearCamera.h"

namespace
{
// The shader lays them out. Position: side, tail or head; uv: which streak, and when it sets out.
std::shared_ptr<const Mesh> MakeStreaks()
{
    constexpr uint32_t count = 56;
    RandomSequence random(1);
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    for (uint32_t i = 0; i < count; ++i)
    {
        mesh->positions.insert(mesh->positions.end(), {{-1, 0, 0}, {-1, 1, 0}, {1, 1, 0}, {1, 0, 0}});
        mesh->uvs[0].insert(mesh->uvs[0].end(), 4, {float(i) / count, float(random.NextDouble())});
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
            mesh->subMeshes[0].push_back(i * 4 + corner);
    }
    mesh->Changed();
    return mesh;
}

// A ring from around the picture's middle, which costs nothing, to beyond its corners.
std::shared_ptr<const Mesh> MakeEdges()
{
    constexpr uint32_t sides = 20;
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    for (uint32_t i = 0; i <= sides; ++i)
        for (const float radius : {0.55f, 1.45f})
            mesh->positions.push_back(AngleAxis(float(i) * 360 / sides, Forward) * Up * radius);
    for (uint32_t i = 0; i < sides; ++i)
        for (const uint32_t corner : {0, 1, 3, 0, 3, 2})
            mesh->subMeshes[0].push_back(i * 2 + corner);
    mesh->Changed();
    return mesh;
}
}

// How high the ground's bumps are under the wheels, on average. The springs keep most of them from the body.
static float BumpsUnder(const Car& car)                // metres
{
    float sum = 0;
    for (int index = WheelIndex::FrontLeft; index <= WheelIndex::RearRight; ++index)
        if (const NativeMaterial ground = car.GetWheel(index).patchMaterial(); ground.isValid())
            sum += ground.bumps() / 4;
    return sum;
}

// The rear-view mirror is a camera with a window in the picture.
static Vector4 MirrorIn(const CameraSwitch& cameras)
{
    for (const Camera* camera : cameras.object().GetAllInChildren<Camera>())
        if (camera != cameras.camera() && camera->isActiveAndEnabled())
            return {camera->part.x, camera->part.y, camera->part.XMax(), camera->part.YMax()};
    return {};
}

void SpeedEffects::Awake()
{
    m_streaks = std::make_shared<Material>("WindStreaks");
    m_edges = std::make_shared<Material>("NitroEdges");
    m_quality = QualityManager::Subscribe([this](const QualitySettings& quality) { m_blurs = quality.nitroBlur; }, true);
    m_shown = MainRender::onSceneShown.Subscribe(Bind<&SpeedEffects::Draw>(this));
}

void SpeedEffects::LateUpdate()
{
    const CameraSwitch& cameras = *Get<CameraSwitch>();
    const BaseCar* car = cameras.IsTrackside() ? nullptr : cameras.target();
    const float speed = car ? car->curSpeedKPH() : 0, delta = Time::Delta();
    const RacerCar* racer = car ? car->cachedRacerCar.get() : nullptr;
    const bool burns = racer && racer->nitro && racer->nitro->activated();
    m_rush = MoveTowards(m_rush, burns ? InverseLerp(30, 90, speed) : 0, delta / (burns ? 0.25f : 0.6f));
    m_wind = std::max(InverseLerp(windFrom, windFull, speed) * 0.6f, m_rush);
    m_travel = Repeat(m_travel + delta * (1 + speed / 90), 64);

    const float share = dynamic_cast<const RearCamera*>(cameras.currentCamera()) ? 1 : 0.15f;      // on the car, all is near
    m_shake.Apply(transform(), shakeStrength * share * InverseLerp(shakeFrom, shakeFull, speed), 24, delta);
    m_bumps = Lerp(m_bumps, car ? BumpsUnder(*car->car) : 0, std::min(12 * delta, 1.0f));      // wheels jump off the ground
    m_groundShake.Apply(transform(), bumpsStrength * share * m_bumps * InverseLerp(bumpsFrom, bumpsFull, speed), 16, delta);
}

void SpeedEffects::Draw()
{
    static const std::shared_ptr<const Mesh> streaks = MakeStreaks(), edges = MakeEdges();
    const CameraSwitch& cameras = *Get<CameraSwitch>();
    const Camera* camera = cameras.camera();
    const bool warmsUp = !std::exchange(m_isWarm, true);           // unseen, or the first nitro would wait for its shaders
    if (!cameras.target() || (!warmsUp && (m_wind <= 0 || camera != MainRender::sceneCamera())))
        return;
    // Everything flies from the point that the car is heading for.
    const Vector3 heading = camera->WorldToViewport(camera->transform().position() + cameras.target()->state.velocity);
    const Vector2 middle = heading.z > 1 ? glm::clamp(Vector2(heading) * 2.0f - 1.0f, -0.4f, 0.4f) : Vector2();
    const bool isInside = CameraSwitch::IsCurrentlyInsideView();
    if (m_rush > 0 || warmsUp)
    {
        m_edges->SetTexture("_MainTex", m_blurs ? MainRender::sceneImage() : nullptr);
        m_edges->SetVector("_Rush", {middle, m_rush, isInside ? 0 : 1});       // the dashboard flies along
        m_edges->SetVector("_Mirror", MirrorIn(cameras));
        DrawMesh(*edges, {}, *m_edges);
    }
    if (isInside && !warmsUp)
        return;
    m_streaks->SetVector("_Wind", {middle, m_wind, m_travel});
    m_streaks->SetFloat("_Aspect", camera->Aspect());
    DrawMesh(*streaks, {}, *m_streaks);
}
