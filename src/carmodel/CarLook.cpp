#include "carmodel/CarLook.h"
#include "carmodel/CarShape.h"
#include "driving/BaseCar.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/render/MeshRenderer.h"
#include "vehicle/Car.h"
#include "vehicle/Skidmarks.h"

namespace
{
using MaterialPtr = std::shared_ptr<const Material>;

struct CarMeshes                               // near and far; all cars of a kind share them
{
    std::shared_ptr<const Mesh> paint[2], others[2], wheel[2];
    std::shared_ptr<const Mesh> shadow;
};

// The shader lets it fade towards its edges.
std::shared_ptr<const Mesh> BuildShadow(const CarShape& shape)
{
    constexpr float margin = 0.35f;            // metres around the body
    const std::shared_ptr<Mesh> plane = Shapes::Plane(shape.width + 2 * margin, shape.Front() - shape.Rear() + 2 * margin);
    for (Vector3& corner : plane->positions)
        corner.z += (shape.Front() + shape.Rear()) / 2;
    plane->Changed();
    return plane;
}

std::shared_ptr<const Mesh> OnlyParts(const Mesh& body, bool paint)
{
    auto part = std::make_shared<Mesh>(body);
    for (int i = 0; i < int(part->subMeshes.size()); ++i)
        if ((i == PaintPart) != paint)
            part->subMeshes[size_t(i)].clear();
    part->Changed();
    return part;
}

const CarMeshes& MeshesOf(const std::string& name, const CarShape& shape)
{
    static std::map<std::string, CarMeshes>& all = *new std::map<std::string, CarMeshes>;
    const auto [found, isNew] = all.try_emplace(name);
    CarMeshes& meshes = found->second;
    if (isNew)
        meshes.shadow = BuildShadow(shape);
    if (isNew)
        for (const CarDetail detail : {CarDetail::Near, CarDetail::Far})
        {
            const std::shared_ptr<Mesh> body = BuildCarBody(shape, detail);
            meshes.paint[int(detail)] = OnlyParts(*body, true);
            meshes.others[int(detail)] = OnlyParts(*body, false);
            meshes.wheel[int(detail)] = BuildWheel(shape, detail);
        }
    return meshes;
}

const std::vector<MaterialPtr>& Materials()    // of the parts, in their order
{
    static const auto& materials = *[]
    {
        auto glass = std::make_shared<Material>("Paint");
        glass->SetColor("_Color", {0.035f, 0.045f, 0.06f, 1});
        const auto lit = std::make_shared<Material>("Lit");
        return new std::vector<MaterialPtr>{std::make_shared<Material>("Paint"), glass, lit, lit};
    }();
    return materials;
}

void AddRenderers(SceneObject& object, const std::shared_ptr<const Mesh> (&meshes)[2], LodGroup& lod)
{
    for (size_t detail = 0; detail < 2; ++detail)
    {
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.mesh = meshes[detail];
        renderer.materials = Materials();
        lod.levels[detail].renderers.push_back(renderer);
    }
}
}

// From where the race cameras look.
static void AddViews(SceneObject& car, const CarShape& shape)
{
    const auto add = [&car](const char* tag, Vector3 place)
    {
        SceneObject& view = NewObject(tag, &car);
        view.tag = tag;
        view.transform().SetLocalPosition(place);
    };
    constexpr float headOverSeat = 0.5f;       // metres
    add("driver", {-shape.width * 0.2f, shape.roof - 0.2f - headOverSeat, shape.roofFront - 0.25f});
    add("bonnet", {0, shape.roof - 0.12f, shape.windscreen + 0.1f});
}

void AddCarLook(SceneObject& car, const std::string& shapeName, const CarShape& shape)
{
    constexpr float fullBump = 0.09f;          // metres that a wheel can rise from where it rests
    const CarMeshes& meshes = MeshesOf(shapeName, shape);
    LodGroup& lod = car.Add<LodGroup>();
    lod.size = shape.Front() - shape.Rear();
    lod.levels = {{0.09f, {}}, {0, {}}};
    AddRenderers(NewObject("body", &car), meshes.paint, lod);
    SceneObject& others = NewObject("glass and lamps", &car);
    AddRenderers(others, meshes.others, lod);
    others.Add<StopLightFx>();

    SceneObject& shade = NewObject("shadow", &car);
    MeshRenderer& shadow = shade.Add<MeshRenderer>();
    shadow.mesh = meshes.shadow;
    shadow.materials = {LoadResource<Material>("Materials/BlobShadow")};
    shadow.castsShadow = false;
    shade.Add<CarShadowPlane>();

    AddViews(car, shape);
    const float side = (shape.width - shape.wheelWidth) / 2 - 0.01f;
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
    {
        const bool isLeft = WheelIndex::IsLeft(i);
        SceneObject& wheel = NewObject("wheel", &car);
        const float z = (WheelIndex::IsFront(i) ? 0.5f : -0.5f) * shape.wheelbase;
        wheel.transform().SetLocalPose({isLeft ? -side : side, shape.wheelRadius + fullBump, z},
                                       Euler(0, isLeft ? 180.0f : 0.0f, 0));
        AddRenderers(wheel, meshes.wheel, lod);
        if (Car* physics = car.Get<Car>())
            physics->SetWheel(i, &wheel);
        else                                   // only to be looked at: they stand on the ground
            wheel.transform().SetLocalPosition(wheel.transform().localPosition() - Up * fullBump);
    }
}

void CarShadowPlane::LateUpdate()
{
    constexpr float aboveRoad = 0.025f;        // metres
    if (!m_baseCar)
        m_baseCar = object().GetInParents<BaseCar>();
    if (!m_baseCar)                            // only to be looked at: the shadow stays below it
    {
        transform().SetLocalPosition(Up * aboveRoad);
        return;
    }
    const PositionOnTrack& road = *m_baseCar->positionOnTrack;
    if (!road.valid)
        return;
    const Transform& car = m_baseCar->transform();
    const float height = Dot(car.position() - road.basisOrigin, road.basisNormal);
    const Vector3 forward = car.forward() - road.basisNormal * Dot(car.forward(), road.basisNormal);
    transform().SetPose(car.position() + road.basisNormal * (aboveRoad - height), LookRotation(forward, road.basisNormal));
}

void StopLightFx::Update()
{
    constexpr float fadeTime = 0.1f;           // seconds
    if (!m_car)
        m_car = object().GetInParents<Car>();
    const float target = m_car && m_car->brake() > 0.05f ? 1.0f : 0.0f;
    if (target != m_intensity)
        SetIntensity(Clamp01(m_intensity + (target > m_intensity ? 1.0f : -1.0f) * Time::Delta() / fadeTime));
}

void StopLightFx::SetIntensity(float intensity)
{
    m_intensity = intensity;
    const float glow = Lerp(1, 3.2f, intensity);
    for (MeshRenderer* renderer : object().GetAll<MeshRenderer>())
        renderer->Properties(StopLightPart).SetColor("_Color", {glow, glow * 0.8f, glow * 0.8f, 1});
}
