#include "carmodel/CarFactory.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarShape.h"
#include "carmodel/CarUpgradeInfo.h"
#include "carmodel/EngineTone.h"
#include "core/Layers.h"
#include "data/CarRecords.h"
#include "data/GlobalParams.h"
#include "driving/CarNitroEffects.h"
#include "driving/CarResetToTrack.h"
#include "driving/CollisionResponses.h"
#include "driving/Driving.h"
#include "driving/PlayerCarExtras.h"
#include "driving/TrickDetector.h"
#include "engine/Log.h"
#include "engine/physics/Physics.h"
#include "track/BoxColliderScaler.h"

namespace
{
// What all cars have. It sleeps, so that whoever gives it a role can add more before anything wakes.
BaseCar* BuildCar(const std::string& name, int layer)
{
    const std::shared_ptr<const CarShape> shape = LoadCarShape(name);
    if (!shape)
    {
        LogError(fmt::format("There is no car {0}: content/Cars/{0}.json is missing or damaged", name));
        return nullptr;
    }
    SceneObject& object = NewObject(name);
    object.SetActive(false);
    const CarPhysics physics = CarPhysics::Load(name);
    CarUpgradeInfo& upgrades = object.Add<CarUpgradeInfo>();
    upgrades.minUpgrade = FitToShape(physics.weakest, *shape);
    upgrades.maxUpgrade = FitToShape(physics.strongest, *shape);

    BoxCollider& hull = object.Add<BoxCollider>();
    hull.center = upgrades.minUpgrade.rezoDesc.weight.bounds.center;
    hull.size = upgrades.minUpgrade.rezoDesc.weight.bounds.extents * 2.0f;
    hull.friction = 0.2f;                      // bodies slide along each other and along rails
    RigidBody& body = object.Add<RigidBody>();
    body.interpolate = true;
    body.maxAngularVelocity = 100;
    Car& car = object.Add<Car>();
    car.SetCarDesc(upgrades.minUpgrade.rezoDesc, false);
    AddCarLook(object, name, *shape);
    object.SetLayer(layer, true);
    return &object.Add<BaseCar>();
}

void WakeUp(BaseCar& car, const CarBaseDesc& desc)
{
    car.object().SetActive(true);
    car.car->SetUseDispMap(false);
    car.car->SetAutoGearboxDriftMode(false);
    car.SetBaseDesc(desc);
}

// For cars that drive by themselves
void SetDrivingAids(Car& car)
{
    car.SetGearShifting(GearShiftType::Auto);
    car.SetUseTC(true);
    car.SetUseABS(true);
}

void AddRacerParts(SceneObject& object)
{
    object.Add<RacerCar>();
    object.Add<CarResetToTrack>();
    object.Add<CarNitroRecovery>();
    object.Add<CarCollisionStabilizer>();
}

void AddNitroEffects(SceneObject& object, const CarShape& shape)
{
    const auto point = [&](const char* name, Vector3 at)
    {
        SceneObject& made = NewObject(name, &object);
        made.transform().SetLocalPosition(at);
        return Ref<SceneObject>(made);
    };
    CarNitroEffects& effects = object.Add<CarNitroEffects>();
    for (const float side : {-1.0f, 1.0f})
    {
        effects.exhaustPoints.push_back(point("exhaust", {side * shape.width * 0.3f, shape.clearance + 0.12f, shape.Rear() - 0.05f}));
        effects.tailLights.push_back(point("tail light", {side * shape.width * 0.4f, shape.shoulder, shape.Rear()}));
    }
}

void SetPlayerPaint(BaseCar& car, const PlayerCarMetaVask& record, bool policeLook)
{
    const int colorId = policeLook ? GlobalParams::instance().policeModeParams.carColorId : CarUtils::GetColorIdForSavedCar(record.id());
    if (const CarColorMetaVask* paint = BaseModel::GetById<CarColorMetaVask>(colorId))
        CarUtils::SetBodyColor(car, paint->color);
}
}

PlayerCar* CarFactory::CreatePlayerCar(int carId, const PlayerCarAdvancedSpawnParams* params, bool policeLook)
{
    const PlayerCarMetaVask* record = BaseModel::GetById<PlayerCarMetaVask>(carId);
    if (!record)
    {
        LogError(fmt::format("Invalid car id: {}", carId));
        return nullptr;
    }
    BaseCar* car = BuildCar(record->prefabName, LayerCars);
    if (!car)
        return nullptr;
    SceneObject& object = car->object();
    AddRacerParts(object);
    PlayerCar& player = object.Add<PlayerCar>();
    player.meta = record;
    object.Add<PlayerCarSplineLinker>();
    object.Add<PlayerRespawner>();
    object.Add<PlayerCarGlobalEvents>();
    object.Add<PlayerCarCollisionHandler>();
    object.Add<CarCollideEffects>();
    object.Add<EngineTone>();
    AddNitroEffects(object, *LoadCarShape(record->prefabName));
    WakeUp(*car, object.Get<CarUpgradeInfo>()->AtLevel(params ? params->upgradesLevel : 0));
    CarUtils::SetAdvancedPhysicsMode(*car);
    car->car->SetInterpolation(true);
    TrickDetector::AddTo(*player.racerCar);
    SetPlayerPaint(*car, *record, policeLook);
    return &player;
}

RivalCar* CarFactory::CreateRivalCar(int carId, const Color& color)
{
    const RivalCarMetaVask* record = BaseModel::GetById<RivalCarMetaVask>(carId);
    BaseCar* car = record ? BuildCar(record->prefabName, LayerCars) : nullptr;
    if (!car)
        return nullptr;
    SceneObject& object = car->object();
    AddRacerParts(object);
    RivalCar& rival = object.Add<RivalCar>();
    AddNitroEffects(object, *LoadCarShape(record->prefabName));
    WakeUp(*car, object.Get<CarUpgradeInfo>()->minUpgrade);
    SetDrivingAids(*car->car);
    CarUtils::SetAdvancedPhysicsMode(*car);
    TrickDetector::AddTo(*rival.racerCar);
    CarUtils::SetBodyColor(*car, color);
    return &rival;
}

// Traffic is lighter than it looks, so that a hit does not end the race: trucks weigh 2 t at most.
static CarBaseDesc Lighter(CarBaseDesc desc)
{
    constexpr float factor = 0.5f, heaviest = 2000;            // kg
    CarDesc& car = desc.rezoDesc;
    const float mass = std::min(car.weight.mass * factor, heaviest), ratio = mass / car.weight.mass;
    car.weight.mass = mass;
    car.brakes.maxTorque *= ratio;
    using Suspension = CarDesc::Suspension;
    for (Suspension* axle : {static_cast<Suspension*>(&car.frontSuspension), &car.rearSuspension})
        for (const auto value : {&Suspension::stiffness, &Suspension::slowBump, &Suspension::fastBump, &Suspension::slowRebound,
                                 &Suspension::fastRebound, &Suspension::longStab, &Suspension::latStab})
            axle->*value *= ratio;
    return desc;
}

BaseCar* CarFactory::CreateTrafficCarFromPrefab(const std::string& prefab)
{
    const std::string name = prefab.substr(prefab.rfind('/') + 1);
    BaseCar* car = BuildCar(name, LayerTraffic);
    if (!car)
        return nullptr;
    SceneObject& object = car->object();
    const CarBaseDesc& desc = object.Get<CarUpgradeInfo>()->minUpgrade;
    const bool isPolice = name == "Police";
    if (isPolice)
    {
        object.Add<RacerCar>();
        object.Add<CopCar>();
    }
    WakeUp(*car, isPolice ? desc : Lighter(desc));
    SetDrivingAids(*car->car);
    if (isPolice)
        CarUtils::SetAdvancedPhysicsMode(*car);
    else
    {
        car->SetSimpleRayTracer();
        CarUtils::SetTrafficPhysicsMode(*car);
        object.Add<BoxColliderScaler>();
    }
    CarUtils::SetControlAsTraffic(*car);
    return car;
}
