/*
 * Builds cars by stacking components on a scene object in a fixed order. BuildChassis makes a
 * sleeping object with the physics, then comes a body, of parts where config, shape and template
 * are all found and otherwise fixed, then the components of the car's role, and WakeUp starts it
 * with its driving data. Physics modes, upgrades, colours and merged meshes follow on the car that
 * is awake. The garage builds its car in a coroutine, which waits until the skin is painted. A car
 * for show has no chassis, just a body and its paint.
 */
#include "carmodel/CarFactory.h"
#include "audio/CarSounds.h"
#include "carmodel/CarDriver.h"
#include "carmodel/CarInterior.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarModel.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarSkin.h"
#include "carmodel/CarTemplates.h"
#include "carmodel/CarUpgradeInfo.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/GhostAppearance.h"
#include "carmodel/effects/CarEffects.h"
#include "carmodel/looks/CarCustomization.h"
#include "core/DependencyInjector.h"
#include "core/Layers.h"
#include "data/records/CarRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/BoxColliderScaler.h"
#include "driving/CarResetToTrack.h"
#include "driving/CollisionResponses.h"
#include "driving/Driving.h"
#include "driving/PlayerCarExtras.h"
#include "driving/nitro/CarNitroEffects.h"
#include "driving/nitro/TrickDetector.h"
#include "economy/Economy.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/physics/Physics.h"
#include "flow/widgets/TexturePreloader.h"
#include "foundation/ObjectExtensions.h"
#include "render/BatchMesh.h"
#include "render/CameraSwitch.h"
#include "render/ShadowmapObject.h"
#include "vehicle/Skidmarks.h"

namespace
{
// What all cars have, but for their looks. It sleeps, so that whoever gives it a role can add more before anything wakes.
BaseCar* BuildChassis(const std::string& name, int layer)
{
    // Callers rely on this check: once a chassis exists, they dereference LoadCarShape for the
    // same name without testing it again.
    const std::shared_ptr<const CarShape> shape = LoadCarShape(name);
    if (!shape)
    {
        LogError(fmt::format("There is no car {0}: content/Cars/{0}.json is missing or damaged", name));
        return nullptr;
    }
    const std::string& model = shape->like.empty() ? name : shape->like;       // whose sounds and physics it has
    SceneObject& object = NewObject(model);
    object.SetActive(false);
    object.SetLayer(layer);
    const CarPhysics physics = CarPhysics::Load(model);
    CarUpgradeInfo& upgrades = object.Add<CarUpgradeInfo>();
    // Both ends of the upgrade range are fitted to this car's own shape, as the physics may come
    // from another model. The weakest end is what a car wakes up with.
    upgrades.minUpgrade = FitToShape(physics.weakest, *shape);
    upgrades.maxUpgrade = FitToShape(physics.strongest, *shape);

    BoxCollider& hull = object.Add<BoxCollider>();
    // The bounds hold half sizes, the collider takes whole ones: an extent of 0.9 m becomes a hull
    // 1.8 m wide.
    hull.center = upgrades.minUpgrade.rezoDesc.weight.bounds.center;
    hull.size = upgrades.minUpgrade.rezoDesc.weight.bounds.extents * 2.0f;
    hull.friction = 0.2f;                      // bodies slide along each other and along rails
    RigidBody& body = object.Add<RigidBody>();
    body.interpolate = body.staysLevel = true;
    body.maxAngularVelocity = 100;
    object.Add<Car>().SetCarDesc(upgrades.minUpgrade.rezoDesc, false);
    BaseCar& car = object.Add<BaseCar>();
    if (!AreCarsUnseen())
        object.Add<CarShadowPlane>();
    object.Add<ShadowmapRendererReciever>();
    return &car;
}

// Needs a name whose shape is known to load, for the result is dereferenced at once. The layer is
// set after the look, so that what the look adds to the car gets it too.
void AddFixedBody(SceneObject& car, const std::string& name)
{
    AddCarLook(car, name, *LoadCarShape(name));
    car.SetLayer(car.layer(), true);
}

// False for a car that is not made of parts.
bool AddBodyOfParts(SceneObject& car, int carId, const CurrentVisualSetup* setup)
{
    // A chain of three lookups: config, shape and template. If one of them is missing, the
    // function returns before it has touched the car, so the caller can still put a fixed body on
    // it.
    const std::shared_ptr<const CarSharedConfig> config = CarCustomization::GetConfig(carId);
    const std::shared_ptr<const CarShape> shape = config ? LoadCarShape(config->prefab) : nullptr;
    const auto model = shape ? CarTemplates::Load(fmt::format("Prefabs/Cars/{0}/{0}", config->prefab)) : nullptr;
    if (!model)
        return false;
    AddShadowPlane(car, config->prefab, *shape);
    AddBareWheels(car, *shape);
    Instantiate(*model, &car).name = "Model";
    // The chassis set its layer before the model was there, so it is handed down again now.
    car.SetLayer(car.layer(), true);
    // Stays alive until the function returns, so that it spans Init, ApplyVisual and Update. In a
    // narrower scope some of that work would fall outside it.
    const LoadingPartsAtOnce whole;
    CustomizableCar& parts = car.Add<CustomizableCar>();
    parts.Init(config);
    // The wheels exist after Init. Front and rear axles have limits of their own, and the bit in
    // the wheel's id tells which one counts.
    for (const std::unique_ptr<CarWheelModel>& wheel : parts.carModel()->carWheels())
        wheel->highest = HighestAxle(*shape, SharesBit(wheel->id, CarWheelID::FrontAxle));
    // Without a setup the car gets the default visual of its config. Update comes afterwards, to
    // work on the parts just chosen.
    CarVisualManager::ApplyVisual(&parts, setup ? setup : &config->defaultVisual.currentVisualSetup);
    parts.carModel()->Update();
    return true;
}

// Other cars have theirs in the mesh of the body.
void SeatDriverInParts(SceneObject& car)
{
    if (!car.Get<CustomizableCar>())
        return;
    const std::shared_ptr<const CarShape> shape = LoadCarShape(car.name);
    const CarResources& resources = CarResourceProvider::Get(car.name, *shape);
    AddCarMesh(car, "who drives it", resources.skin->MakeMesh(BuildDriver(*shape, CarDetail::Near)), resources.partsMaterial);
}

// Nothing is changed on a car during a race, so its panels become one mesh.
void BatchBody(SceneObject& car)
{
    // A fixed body has no CustomizableCar and is left as it is. For the others the order matters:
    // update the parts, seat the driver, merge, and then set the levels of detail.
    const CustomizableCar* parts = car.Get<CustomizableCar>();
    if (!parts)
        return;
    const LoadingPartsAtOnce whole;
    parts->carModel()->Update();               // the last chance to bake its vinyls: afterwards the parts have no meshes
    SeatDriverInParts(car);
    BatchMesh& batch = car.Add<BatchMesh>();
    batch.config = LoadResource<BatchMeshConfig>("Car");
    batch.Batch();
    // The merged objects came into being in Batch, after the car's layer had been handed down, so
    // they are given it here.
    for (const BatchMesh::Group& group : batch.groups())
        group.merged->object().Add<LODLevelPointer>().object().SetLayer(car.layer());
    parts->carModel()->UpdateLevelsOfDetail();
    // The camera handler is used without a test: AddCarInterior creates it, so this function has
    // to run after AddPlayerParts. A car without one of the two parts just skips it.
    for (const char* above : {"body_roof", "body_spoiler"})        // what stands up there would hang into the driver's view
        if (SceneObject* part = car.FindInChildren(above))
            car.Get<CarCameraSwitchHandler>()->AddToOutsideViewObjects(*part);
}

// Racing tyres grip a little better once they have slid.
void LetTyresWarmUp(Car& car)
{
    // The tyre type is read from the description in use at this moment, so the call belongs after
    // the upgrades. With racing tyres on the rear axle alone, the front wheels get no warm-up.
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        if ((WheelIndex::IsFront(i) ? car.GetCarDesc().frontTyre : car.GetCarDesc().rearTyre).tyreType == TyreType::Racing)
        {
            REZOWheelWarmup& warmup = car.GetWheelObject(i)->Add<REZOWheelWarmup>();
            // The limits are factors of the tyre's own friction: from 1 to 1.02, so 2 percent is
            // the most that can be gained.
            warmup.isRelative = true;
            warmup.SetMinFriction(1);
            warmup.SetMaxFriction(1.02f);
        }
}

// Call it when everything that must wake together has been added. The description goes in after
// the activation, when the components are awake to receive it. Textures are preloaded last, for
// what the object holds by then.
void WakeUp(BaseCar& car, const CarBaseDesc& desc)
{
    car.object().SetActive(true);
    car.SetBaseDesc(desc);
    TexturePreloader::PreloadObject(car.object());
}

// For cars that drive by themselves
void SetDrivingAids(Car& car)
{
    car.SetGearShifting(GearShiftType::Auto);
    car.SetUseTC(true);
    car.SetUseABS(true);
}

void AddNitroEffects(SceneObject& object, const CarShape& shape)
{
    // Makes an empty child at a place in the car's own space, so that it moves along with the car,
    // and keeps it in the list that the effects read.
    const auto addPoint = [&](std::vector<Ref<SceneObject>>& points, const char* name, Vector3 at)
    {
        points.emplace_back(NewObject(name, &object))->transform().SetLocalPosition(at);
    };
    CarNitroEffects& effects = object.Add<CarNitroEffects>();
    for (const Vector3& pipe : ExhaustsOf(object, shape))
        addPoint(effects.exhaustPoints, "exhaust", pipe);
    // The shape describes one tail lamp. The sign of side makes two points of it, one on the left
    // and one on the right.
    for (const float side : {-1.0f, 1.0f})
        addPoint(effects.tailLights, "tail light", LampPlace(shape, shape.tail) * Vector3(side, 1, 1));
}

// For those who take part in a race
void AddRacerParts(SceneObject& object, const CarShape& shape)
{
    // These components and the wheel forces act on how the car drives, so they are added even
    // where cars are unseen. What comes after the early return is there for the eye.
    object.Add<CarResetToTrack>();
    object.Add<CarNitroRecovery>();
    object.Add<CarCollisionStabilizer>();
    CarUtils::AddWheelForces(*object.Get<Car>());
    if (AreCarsUnseen())
        return;
    AddNitroEffects(object, shape);
    // The marks hang under the wheels and get a layer of their own. Handing down the car's layer
    // after this would overwrite it.
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        NewObject("tyre marks", object.Get<Car>()->GetWheelObject(i)).Add<REZOWheelSkidmark>().object().SetLayer(LayerSkidMarks);
    AddRacerEffects(object, shape);
}

// Expects the chassis and a finished CreateCustomization: the shape and the CustomizeCar component
// are both used without a test. It has to run before WakeUp, so that its components wake with the
// rest.
void AddPlayerParts(SceneObject& object, const std::string& name)
{
    const std::shared_ptr<const CarShape> shape = LoadCarShape(name);
    AddRacerParts(object, *shape);
    object.Add<PlayerCarSplineLinker>();
    object.Add<PlayerRespawner>();
    object.Add<PlayerCarBlinker>();
    object.Add<PlayerCarGlobalEvents>();
    object.Add<PlayerCarCollisionHandler>();
    object.Add<CarCollideEffects>();
    const CarResources& resources = CarResourceProvider::Get(name, *shape);
    CustomizeCar& look = *object.Get<CustomizeCar>();
    // The interior returns the steering column, and that becomes the root for the driver. It must
    // be set first, because AttachDriver is given nothing but the arms.
    look.driverRoot = AddCarInterior(object, *shape, resources);
    look.AttachDriver(MakeDriver(resources));
    AddCarSounds(object, CarSoundRole::Player);
}

// The police look replaces the vinyl, the flashing light and the colour, but the wheel caps stay
// those of the record.
void ApplyCustomization(CustomizeCar& look, const PlayerCarMetaVask& record, bool policeLook)
{
    if (policeLook)
    {
        look.SetVinyl(record.policeVisual.vinylData);
        look.SetFlashingLight(record.policeVisual.flashingLightData);
    }
    look.SetCarColor(policeLook ? BaseModel::GetById<CarColorMetaVask>(GlobalParams::instance().policeModeParams.carColorId)
                                : CarUtils::GetColorMetaForSavedCar(record.id()));
    // An id of 0 or less means that the car has no caps of its own.
    const WheelRimMeta* rim = record.defaultWheelCapId > 0 ? BaseModel::GetById<WheelRimMeta>(record.defaultWheelCapId) : nullptr;
    // Caps go on driven cars with a fixed body. Cars of parts bring their own wheels, and a show
    // car has no Car component, so both are passed over. The wheels are opened before the caps are
    // set on them.
    if (rim && look.Get<Car>() && !look.Get<CustomizableCar>())
    {
        OpenWheelsForCaps(look.object(), *LoadCarShape(record.prefabName));
        look.SetWheelCaps(*rim);
    }
}

// The order carries the function: the customization brings the CustomizeCar that AddPlayerParts
// needs, the role is complete before WakeUp, and the upgrades are applied before the tyres are
// looked at. A car for the garage gets no racer parts, no interior and no merged panels. Returns
// null if the chassis could not be built.
PlayerCar* BuildPlayerCar(const PlayerCarMetaVask& record, bool inGarage, const PlayerCarAdvancedSpawnParams* params,
                          bool policeLook)
{
    BaseCar* car = BuildChassis(record.prefabName, LayerCars);
    if (!car)
        return nullptr;
    SceneObject& object = car->object();
    const CurrentVisualSetup look = CarFactory::GetSavedLook(record.id());
    CarFactory::CreateCustomization(*car, record.id(), &look);
    object.Add<RacerCar>();
    PlayerCar& player = object.Add<PlayerCar>();
    // Set while the car still sleeps, so that the record is there when the components wake.
    player.meta = &record;
    if (!inGarage)
        AddPlayerParts(object, record.prefabName);
    WakeUp(*car, object.Get<CarUpgradeInfo>()->minUpgrade);
    CarUtils::SetAdvancedPhysicsMode(*car);
    car->car->SetInterpolation(true);
    if (inGarage)
    {
        car->car->ShutdownEngine();
        // x and z are held and y is free: the car can settle on its springs but cannot roll away.
        car->cachedRigidbody->freezePosition = {true, false, true};
    }
    else
        TrickDetector::AddTo(*player.racerCar);
    // Parameters ask for one given upgrade level. Without them the car gets the upgrades that
    // belong to the player.
    if (params)
        Economy::UpgradeCarToSpecificLevelOnce(player, params->upgradesLevel);
    else
        Economy::ApplyCarUpgrades(player);
    ApplyCustomization(*object.Get<CustomizeCar>(), record, policeLook);
    if (!inGarage)
    {
        LetTyresWarmUp(*car->car);
        // Comes last, because merging ends changes to single panels: the look and the colour must
        // be on them by now.
        BatchBody(object);
    }
    return &player;
}

// Stands in the scene that asked for a car, so that no car arrives after that scene has gone.
class GarageCarLoader : public Component
{
public:
    // The list is taken by value on purpose: a coroutine keeps its parameters between frames,
    // while a reference could outlive what it refers to.
    Task Load(int carId, std::function<void(PlayerCar&)> onDone, bool policeLook, std::vector<int> neighbours)
    {
        const PlayerCarMetaVask* record = BaseModel::GetById<PlayerCarMetaVask>(carId);
        const std::shared_ptr<const CarShape> shape = record ? LoadCarShape(record->prefabName) : nullptr;
        if (!shape)
            co_return;
        // The job may be empty. The loop below still waits one frame, so that onDone is not called
        // from inside the request even if the skin was ready.
        const AnyJob painting = CarResourceProvider::Prepare(record->prefabName, *shape);
        do
            co_await NextFrame();
        while (painting && !painting.IsDone());

        record = BaseModel::GetById<PlayerCarMetaVask>(carId);     // the tables may be new by now
        // Held in a Ref, because onDone is free to destroy the car. That is why it is tested again
        // before it is disabled.
        const Ref<PlayerCar> car = record ? BuildPlayerCar(*record, true, nullptr, policeLook) : nullptr;
        if (car && onDone)
            onDone(*car);
        if (car)
            car->SetEnabled(false);

        for (const int neighbour : neighbours)
        {
            // A new request stops this task. Someone who moves on every 0.2 s never gets to the
            // end of this pause, and no neighbour is painted for him.
            co_await Seconds(0.25f);                   // none while he goes through the row
            const PlayerCarMetaVask* next = BaseModel::GetById<PlayerCarMetaVask>(neighbour);
            // A copy of the name, since the record may be replaced during the waits below while
            // the name is still needed after them.
            const std::string name = next ? next->prefabName : std::string();
            const std::shared_ptr<const CarShape> itsShape = next ? LoadCarShape(name) : nullptr;
            if (!itsShape)
                continue;
            // Unlike the first wait, this one costs no frame if there is nothing left to paint.
            const AnyJob itsPainting = CarResourceProvider::Prepare(name, *itsShape);
            while (itsPainting && !itsPainting.IsDone())
                co_await NextFrame();
            CarResourceProvider::Get(name, *itsShape); // its pictures go to the graphics card
        }
    }
};

// Traffic is lighter than it looks, so that a hit does not end the race: trucks weigh 1 t at most.
CarBaseDesc Lighter(CarBaseDesc desc)
{
    // A car of 1400 kg comes to 700 kg, a ratio of 0.5. A truck of 12000 kg would come to 6000 kg,
    // is held at 1000 kg, and its ratio is 1/12. The mass is a divisor, so it must not be zero.
    // The description is a copy, and the one in CarUpgradeInfo keeps its weight.
    constexpr float factor = 0.5f, heaviest = 1000;            // kg
    CarDesc& car = desc.rezoDesc;
    const float mass = std::min(car.weight.mass * factor, heaviest), ratio = mass / car.weight.mass;
    car.weight.mass = mass;
    // Brakes, springs, dampers and stabilizers shrink by the same ratio as the mass, so that the
    // lighter car stops and sways about as it did before.
    car.brakes.maxTorque *= ratio;
    using Suspension = CarDesc::Suspension;
    for (Suspension* axle : {static_cast<Suspension*>(&car.frontSuspension), &car.rearSuspension})
        for (const auto value : {&Suspension::stiffness, &Suspension::slowBump, &Suspension::fastBump, &Suspension::slowRebound,
                                 &Suspension::fastRebound, &Suspension::longStab, &Suspension::latStab})
            axle->*value *= ratio;
    return desc;
}
}

PlayerCar* CarFactory::CreatePlayerCar(int carId, const PlayerCarAdvancedSpawnParams* params, bool policeLook)
{
    const PlayerCarMetaVask* record = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!record)
        LogError(fmt::format("Invalid car id: {}", carId));
    return record ? BuildPlayerCar(*record, false, params, policeLook) : nullptr;
}

// Requests share one loader. Stopping its tasks drops the earlier car together with the painting
// of its neighbours, and the earlier onDone is then not called.
void CarFactory::CreateGarageCarAsync(int carId, std::function<void(PlayerCar&)> onDone, bool policeLook, std::vector<int> neighbours)
{
    // The Ref outlasts scenes, but the loader does not: once it has gone with its scene, the test
    // fails and the next request makes a new one.
    static Ref<GarageCarLoader> loader;
    if (!loader)
        loader = NewObject("garage car loader").Add<GarageCarLoader>();
    loader->StopTasks();
    loader->Load(carId, std::move(onDone), policeLook, std::move(neighbours));
}

// Follows the same order as a player's car, with a fixed body and automatic driving aids. The id
// belongs to the table of rivals, not to that of player cars. The colour is set at the end, on the
// finished car.
RivalCar* CarFactory::CreateRivalCar(int carId, const Color& color)
{
    const RivalCarMetaVask* record = BaseModel::GetById<RivalCarMetaVask>(carId);
    BaseCar* car = record ? BuildChassis(record->prefabName, LayerCars) : nullptr;
    if (!car)
        return nullptr;
    SceneObject& object = car->object();
    AddFixedBody(object, record->prefabName);
    object.Add<RacerCar>();
    AddRacerParts(object, *LoadCarShape(record->prefabName));
    FitWheelsToTyres(object, *LoadCarShape(record->prefabName));
    RivalCar& rival = object.Add<RivalCar>();
    AddCarSounds(object, CarSoundRole::Rival);
    WakeUp(*car, object.Get<CarUpgradeInfo>()->minUpgrade);
    SetDrivingAids(*car->car);
    CarUtils::SetAdvancedPhysicsMode(*car);
    TrickDetector::AddTo(*rival.racerCar);
    CarUtils::SetBodyColor(*car, color);
    return &rival;
}

BaseCar* CarFactory::CreateTrafficCarFromPrefab(const std::string& prefab)
{
    // Cuts off the folders: "Cars/Van" gives "Van". Without a slash rfind returns npos, and npos +
    // 1 wraps to 0, so the whole string is the name.
    const std::string name = prefab.substr(prefab.rfind('/') + 1);
    BaseCar* car = BuildChassis(name, LayerTraffic);
    if (!car)
        return nullptr;
    SceneObject& object = car->object();
    AddFixedBody(object, name);
    const CarBaseDesc& desc = object.Get<CarUpgradeInfo>()->minUpgrade;
    const bool isPolice = LoadCarShape(name)->police;
    if (isPolice)
    {
        object.Add<RacerCar>();
        object.Add<CopCar>();
        AddPoliceEffects(object, *LoadCarShape(name));
    }
    AddCarSounds(object, isPolice ? CarSoundRole::Police : CarSoundRole::Traffic);
    // Police cars keep their full weight. Others drive with the lightened copy, which is made here
    // and not stored in CarUpgradeInfo.
    WakeUp(*car, isPolice ? desc : Lighter(desc));
    SetDrivingAids(*car->car);
    if (isPolice)
        CarUtils::SetAdvancedPhysicsMode(*car);
    else
    {
        // Ordinary traffic gets the simpler ray tracer and physics mode. Police cars take the
        // advanced mode, as racers do.
        car->SetSimpleRayTracer();
        CarUtils::SetTrafficPhysicsMode(*car);
        object.Add<BoxColliderScaler>();
    }
    CarUtils::SetControlAsTraffic(*car);
    return car;
}

// Takes its look from the caller's setup, not from the saved one, and gets no racer parts. It has
// no interior either, so a driver is seated in a body of parts here.
BaseCar* CarFactory::CreateGhostCar(int carId, const CurrentVisualSetup* setup)
{
    const PlayerCarMetaVask* record = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!record)
        LogError(fmt::format("CarFactory: Can not create ghost car with id: {}", carId));
    BaseCar* car = record ? BuildChassis(record->prefabName, LayerGhosts) : nullptr;   // the sun gives that layer no shadow
    if (!car)
        return nullptr;
    CreateCustomization(*car, carId, setup);
    SeatDriverInParts(car->object());
    car->object().Add<RacerCar>();
    car->object().Add<GhostTransparency>();
    AddGhostEffects(car->object());
    AddCarSounds(car->object(), CarSoundRole::Rival);
    WakeUp(*car, car->Get<CarUpgradeInfo>()->minUpgrade);
    CarUtils::SetSimplePhysicsMode(*car);
    return car;
}

// Without a chassis nothing wakes and nothing drives. Returns null for an unknown id or a missing
// shape, without a log entry of its own.
SceneObject* CarFactory::CreateShowCar(int carId, const CurrentVisualSetup* setup, bool policeLook)
{
    const PlayerCarMetaVask* record = BaseModel::GetById<PlayerCarMetaVask>(carId);
    const std::shared_ptr<const CarShape> shape = record ? LoadCarShape(record->prefabName) : nullptr;
    if (!shape)
        return nullptr;
    SceneObject& car = NewObject(record->prefabName);
    car.SetLayer(LayerCars);
    if (AddBodyOfParts(car, carId, setup))
    {
        // There is no Car here to pass tyre sizes on to the wheels, so they are taken from the
        // weakest physics of the car and applied by hand. Update follows, once both axles have
        // their sizes.
        const CarDesc desc = FitToShape(CarPhysics::Load(record->prefabName).weakest, *shape).rezoDesc;
        CarModel& model = *car.Get<CustomizableCar>()->carModel();
        model.ApplyWheelDesc(CarWheelID::FrontWheels, desc.frontTyre.discDiam, desc.frontTyre.width, desc.frontTyre.profile);
        model.ApplyWheelDesc(CarWheelID::RearWheels, desc.rearTyre.discDiam, desc.rearTyre.width, desc.rearTyre.profile);
        model.Update();
    }
    else
        AddFixedBody(car, record->prefabName);
    ApplyCustomization(car.Add<CustomizeCar>(), *record, policeLook);
    return &car;
}

// Falls back in two steps: without the customization service it returns the default look of the
// config, and without a config an empty setup.
CurrentVisualSetup CarFactory::GetSavedLook(int carId)
{
    const std::shared_ptr<const CarSharedConfig> config = CarCustomization::GetConfig(carId);
    if (config && DependencyInjector::Resolve<CarCustomization>())
        return CarCustomization::GetCustomizationCarPrefs(carId).currentVisualSetup;
    return config ? config->defaultVisual.currentVisualSetup : CurrentVisualSetup();
}

// The CustomizeCar component marks a car that has its looks, so it is added last. A second call
// returns early and changes nothing, even with another setup.
void CarFactory::CreateCustomization(BaseCar& car, int carId, const CurrentVisualSetup* setup)
{
    const PlayerCarMetaVask* record = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!record || !LoadCarShape(record->prefabName) || car.Get<CustomizeCar>())
        return;
    if (!AddBodyOfParts(car.object(), carId, setup))
        AddFixedBody(car.object(), record->prefabName);
    car.object().Add<CustomizeCar>();
}
