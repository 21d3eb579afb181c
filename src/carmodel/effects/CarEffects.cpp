/*
 * Hangs effects on a car as small child objects placed by its CarShape: exhaust points, lamp
 * flares, wheel smoke, blurred rims and sirens. AddRacerEffects and AddPoliceEffects each pick a
 * set of these, and AddGhostEffects adds just a blob shadow. Paired places are given for one side
 * and mirrored by turning the sign of x. CarLights and CopSirenLights later find lamps by object
 * name, so the names given here have to match theirs.
 */
#include "carmodel/effects/CarEffects.h"
#include "carmodel/CarBody.h"
#include "carmodel/CarKits.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarModel.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/effects/CarLights.h"
#include "carmodel/effects/ExhaustSmoke.h"
#include "carmodel/effects/WheelSmoke.h"
#include "carmodel/effects/WheelSpinEffect.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "foundation/ObjectExtensions.h"
#include "render/Flare.h"

DESCRIBE(WheelsParticlesData, BASE(REZOWheelsParticlesData), FIELD(surfaceType));
DESCRIBE(CarEffectResources, FIELD(exhaustFlame), FIELD(exhaustSmoke), FIELD(blobShadowPrefab), FIELD(wheelsParticlesData));

std::shared_ptr<const CarEffectResources> CarEffectResources::Load()
{
    return LoadResource<CarEffectResources>("Prefabs/Cars/Effects/Resources");
}

// One switch for the whole process. The Add functions below do not consult it.
static bool carsAreUnseen = false;

void SetCarsUnseen(bool unseen)
{
    carsAreUnseen = unseen;
}

bool AreCarsUnseen()
{
    return carsAreUnseen;
}

namespace
{
SceneObject& AddFacing(SceneObject& parent, const char* name, Vector3 at, bool backwards)
{
    SceneObject& point = NewObject(name, &parent);
    point.SetLayer(parent.layer());
    // Turned by 180 degrees, the point's forward looks out over the car's tail.
    point.transform().SetLocalPose(at, Euler(0, backwards ? 180.0f : 0.0f, 0));
    return point;
}

void AddLampFlares(SceneObject& car, const CarShape& shape)
{
    SceneObject& lights = AddFacing(car, "lights", {}, false);
    const Vector3 front = LampPlace(shape, shape.nose), rear = LampPlace(shape, shape.tail);
    // The reversing lights sit a little further in than the other rear lamps: with those at x =
    // 0.7 they come to 0.56.
    const struct { const char *name, *flare; Vector3 at; } lamps[] = {
        {"headlight",    "Flares/Headlight",    front},
        {"taillight",    "Flares/Taillight",    rear},
        {"brakelight",   "Flares/Brakelight",   rear},
        {"reverselight", "Flares/Reverselight", rear * Vector3(0.8f, 1, 1)},
    };
    // Four lamps on two sides make eight flares. A lamp behind the car's origin, with z below 0,
    // looks backwards.
    for (const auto& lamp : lamps)
        for (const float side : {-1.0f, 1.0f})
            AddFacing(lights, lamp.name, lamp.at * Vector3(side, 1, 1), lamp.at.z < 0)
                .Add<Flare>().SetFlareData(LoadResource<FlareData>(lamp.flare));

    constexpr float poolWidth = 14, poolLength = 34;   // metres
    // Its name contains "headlight" as well, but it carries no Flare, so CarLights does not count
    // it among the headlights.
    SceneObject& projection = AddFacing(lights, "headlight_projection", Forward * shape.Front(), false);
    projection.SetActive(false);
    // One mesh serves all cars. It is held through a pointer that is not freed, so no destructor
    // runs for it at exit.
    static const std::shared_ptr<const Mesh>& square = *new std::shared_ptr<const Mesh>(Shapes::Plane(1, 1, 8));   // it bends
    MeshRenderer& pool = AddCarMesh(projection, "pool", square, LoadResource<Material>("Materials/HeadlightPool"));
    pool.castsShadow = false;
    pool.object().SetLayer(LayerSkidMarks);
    // Since the projection's forward points down, its up is the car's forward. Moving the pool up
    // by half its length, 17 metres, makes it reach from the projection to 34 metres ahead.
    pool.transform().SetLocalPose(Up * (poolLength / 2), Euler(-90, 0, 0));      // the projection looks into the road
    pool.transform().SetLocalScale({poolWidth, 1, poolLength});
    lights.Add<CarLights>();
}

// A car that slides or turns back into its smoke would have it behind its windows.
void KeepSmokeOutOfCabin(SceneObject& car, const CarShape& shape)
{
    // A car 1.8 wide with its roof at 1.4 gets a sphere of radius 0.3 whose centre is 0.5 up.
    const float reach = shape.width / 2;       // metres; the wheels stand outside of it
    AddFacing(car, "cabin", Up * (shape.roof - reach), false).Add<WheelsParticlesObstacle>().radius = reach / 3;
}

// The spokes of a fixed body are painted onto its wheels, so they stay, and the blurred disc goes before them.
void AddSpinningRims(SceneObject& car, const CarShape& shape)
{
    static const std::shared_ptr<const Mesh>& square = *new std::shared_ptr<const Mesh>(Shapes::Plane(2, 2));
    const CarDesc& desc = car.Get<Car>()->GetCarDesc();
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
    {
        const auto& tyre = WheelIndex::IsFront(i) ? desc.frontTyre : desc.rearTyre;
        // The disc diameter is in inches and the tyre width in millimetres: a width of 205 gives a
        // half width of 0.1025 metres.
        const float radius = tyre.discDiam * CarModelConfig::Inch2Unit / 2, halfWidth = tyre.width / 2000;
        SceneObject& wheel = *car.Get<Car>()->GetWheelObject(i);
        MeshRenderer& disc = AddCarMesh(wheel, "DiskCap", square, LoadResource<Material>("Materials/WheelSpin"));
        disc.castsShadow = false;
        disc.object().SetLayer(car.layer());
        disc.Properties().SetColor("_Color", shape.rim.color);
        // The turn by -90 degrees makes the plane's upper face look to the wheel's right, and the
        // 0.012 keeps it just clear of the tyre's side.
        disc.transform().SetLocalPose(Right * (halfWidth + 0.012f), Euler(0, 0, -90));
        // The square is 2 wide, so its scale is a radius; the extra 4 percent lets it overlap the
        // rim's edge.
        disc.transform().SetLocalScale(Vector3(radius * 1.04f));
        // As a member of the first level the disc is drawn just while the car is seen in full
        // detail. The car must already have its LodGroup here.
        car.Get<LodGroup>()->levels.front().renderers.emplace_back(disc);
        wheel.Add<WheelSpinEffect>();
    }
}
}

std::vector<Vector3> ExhaustsOf(const SceneObject& car, const CarShape& shape)
{
    const CustomizableCar* parts = car.Get<CustomizableCar>();
    // A car of parts must have its model by now. Without a fitted exhaust, or with a fixed body,
    // PipeEndsOf gets null in place of a kit.
    const ICarPart* fitted = parts ? parts->carModel()->GetPart(TypeOfSlot(BodyPartType::Exhaust)) : nullptr;
    std::vector<Vector3> ends;
    // Each end is mirrored, so two ends on the right give four points.
    for (const Vector3& right : PipeEndsOf(shape, fitted ? LoadCarKit(fitted->assetName).get() : nullptr))
        for (const float side : {-1.0f, 1.0f})
            ends.push_back(right * Vector3(side, 1, 1));
    return ends;
}

void AddRacerEffects(SceneObject& car, const CarShape& shape)
{
    std::vector<Ref<SceneObject>> pipes;
    for (const Vector3& end : ExhaustsOf(car, shape))
        pipes.emplace_back(AddFacing(car, "exhaust pipe", end, true));
    car.Add<CarPopExhaust>().exhaustPoints = pipes;
    if (car.Get<PlayerCar>())                  // nobody else is near enough for it to be seen
        car.Add<ExhaustSmoke>().exhaustPoints = pipes;
    AddLampFlares(car, shape);
    AddFacing(car, "wheel smoke", {}, false).Add<WheelsParticlesInstantiator>();
    KeepSmokeOutOfCabin(car, shape);
    if (!car.Get<CustomizableCar>())           // wheels of parts blur by themselves
        AddSpinningRims(car, shape);
}

void AddPoliceEffects(SceneObject& car, const CarShape& shape)
{
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        GetOrAddComponent<WheelAccessor>(*car.Get<Car>()->GetWheelObject(i)).Init(car.Get<Car>(), i);
    AddLampFlares(car, shape);
    AddFacing(car, "wheel smoke", {}, false).Add<WheelsParticlesInstantiator>();
    AddSpinningRims(car, shape);
    const auto red = std::ranges::find(shape.extras, Coat::RedLamp, &CarExtra::is);
    const auto blue = std::ranges::find(shape.extras, Coat::BlueLamp, &CarExtra::is);
    // The siren needs both lamps in the shape. Without them the control below is still added, but
    // finds no lights to switch.
    if (red != shape.extras.end() && blue != shape.extras.end())
        CopSirenLights::AddTo(AddFacing(car, "siren", Up * 0.05f, false), red->at, blue->at);
    car.Add<CopSirenControl>();
}

// The sun gives a ghost no shadow, so it gets a deeper shade between its wheels.
void AddGhostEffects(SceneObject& car)
{
    const std::shared_ptr<const CarEffectResources> resources = CarEffectResources::Load();
    // Without the file, its prefab or a "ShadowPlane" below the car, the ghost simply goes without
    // this shade.
    SceneObject* onRoad = car.FindInChildren("ShadowPlane");
    if (resources && resources->blobShadowPrefab && onRoad)
        Instantiate(*resources->blobShadowPrefab, onRoad).SetLayer(car.layer(), true);
}
