#pragma once
// Every car of the game, driven by whom it may: the player's, rivals, police, traffic, ghosts, the one in the garage.
// It stands beside the physics Car, which must be added first, and keeps what everybody asks about a car in one place.
#include "core/FloatingOrigin.h"
#include "core/Singletons.h"
#include "driving/ai/CarAutoPilot.h"
#include "driving/ai/RezoAICarAgent.h"
#include "track/PositionOnTrack.h"
#include "vehicle/Car.h"
#include "vehicle/CarBaseDesc.h"

class CopCar;
class PlayerCar;
class RacerCar;
class RivalCar;
class SimpleCarRayTracer;
class SoundSource;

// For components of a car that care when it enters or leaves a race: car.object().Send(&ISpawned::OnSpawn).
struct ISpawned
{
    virtual ~ISpawned() = default;
    virtual void OnSpawn() {}
    virtual void OnDespawn() {}
};

class BaseCar : public FloatingObject, public ISpawned
{
public:
    // As it was at the beginning of this step or frame. Cheaper than asking the scene, and the same for all who read it.
    struct State : CarState
    {
        Quaternion rotation;
        Vector3 angularVelocity;                       // rad/s
        Vector3 accel;                                 // m/s², world
        float longAccel = 0, sideAccel = 0;            // m/s², forward and to the right
        float speedMPS = 0;

        void Get(const BaseCar& car);
    };

    using BaseDesc = CarBaseDesc;

    struct DynoParams : AccelLimits
    {
        float topSpeedMPS = 0;
    };

    Signal<const Collision&> CollisionEnterEvent, CollisionStayEvent, CollisionExitEvent;
    Signal<BaseCar&> SetBaseDescEvent, SpawnEvent, DespawnEvent;
    Signal<> PostFixedUpdateEvent, PostUpdateEvent;    // after this car's own step or frame

    float spawnHeight = 0;                             // metres above the road at which it is put down
    float wheelsBaseY = 0;                             // mounting height of all wheels; 0: as the front left one stands

    State state;
    CarDimensions dimensions;
    Bounds bounds;                                     // of the body, in the car's axes
    Fresh<std::unique_ptr<PositionOnTrack>> positionOnTrack;
    Fresh<std::unique_ptr<RezoAICarAgent>> aiAgent;
    Fresh<std::unique_ptr<CarAutoPilot>> autoPilot;
    Ref<Car> car;
    Ref<RigidBody> cachedRigidbody;

    // Known from the spawn on; null where the car has no such role.
    Ref<PlayerCar> cachedPlayerCar;
    Ref<RacerCar> cachedRacerCar;
    Ref<RivalCar> cachedRivalCar;
    Ref<CopCar> cachedCopCar;
    RezoAIApi::CarType carType = RezoAIApi::CarType::Traffic;
    bool isGhost = false;
    int racingLineSegment = -1;                        // remembered between steps, since the line is long

    float curSpeedKPH() const { return state.speedMPS * 3.6f; }
    float width() const { return dimensions.width; }
    float widthHalf() const { return dimensions.width / 2; }
    float length() const { return dimensions.length(); }
    float lengthHalf() const { return dimensions.length() / 2; }
    float lengthFront() const { return dimensions.lengthFront; }   // from the origin to the front end
    float lengthRear() const { return dimensions.lengthRear; }

    const DynoParams& dynoParams();
    void SetDynoParamsDirty() { m_dynoParams.reset(); }

    void SetSpawnPosition(Vector3 position, Quaternion rotation, Vector3 velocity);
    void OnTransformForciblyChanged();                 // call it after moving the car by hand
    void OnChangeWorldOrigin(Vector3 offset) override;
    float GetCarDirProjectionOnRoadDir() const;        // 1 along the road, -1 against it

    void SetBaseDesc(const BaseDesc& desc);
    BaseDesc GetBaseDesc() const { return GetBaseDesc(car->GetCarDesc()); }
    BaseDesc GetBaseDesc(const CarDesc& carDesc) const;   // another engine on these wheels
    void SetWheelBase(int wheel, float baseWidth, float baseY, float baseZ);
    void GetWheelBase(int wheel, float& baseWidth, float& baseY, float& baseZ) const;

    // Its wheels stand on the plane of the road instead of colliders: enough for traffic.
    void SetSimpleRayTracer();
    void ResetToDefaultRayTracer();

    void SetGhostMode(bool ghost);

    // For the updater only.
    void FastFixedUpdate(float step);
    void FastUpdate(float delta);

    void Awake() override;
    void OnDestroy() override;
    void OnSpawn() override;
    void OnDespawn() override;
    void OnCollisionEnter(const Collision& collision) override { CollisionEnterEvent.Raise(collision); }
    void OnCollisionStay(const Collision& collision) override { CollisionStayEvent.Raise(collision); }
    void OnCollisionExit(const Collision& collision) override { CollisionExitEvent.Raise(collision); }

    // Spare
    void SetWheelsFrictionMultiplierAll(float multiplier);

private:
    void Measure();
    void RollOntoWheels(float step);

    Fresh<std::optional<DynoParams>> m_dynoParams;
    Fresh<std::shared_ptr<SimpleCarRayTracer>> m_simpleRayTracer;
    Fresh<IRayTracer*> m_defaultRayTracer;
    Ref<SoundSource> m_engineAudioSource;
};

// Steps all cars in one go, before anybody who drives them; see app/Loop.cpp.
class BaseCarUpdater : public ComponentSingleton<BaseCarUpdater>, public IKeepAliveComponentSingleton
{
public:
    static inline Signal<> PostFixedUpdateEvent, PostUpdateEvent;   // all cars know where they are

    static void Add(BaseCar& car);
    static void Remove(BaseCar& car);
    void FixedUpdate() override;
    void Update() override;

private:
    FastList<BaseCar*> m_cars;
};
