/*
 * Keeps the shared facts about a car up to date: its motion, its size and its place on the road.
 * BaseCarUpdater steps the active cars one after the other; each first copies its state from the
 * physics body, then updates its place and its drivers, and at last tells its listeners. The
 * updater's own event follows when the whole list is done. Whoever moves a car by hand must call
 * OnTransformForciblyChanged, since place, agent and autopilot carry over from step to step.
 */
#include "driving/BaseCar.h"
#include "core/DependencyInjector.h"
#include "driving/CopCar.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "race/Race.h"
#include "track/SimpleCarRayTracer.h"
#include "track/scenery/GivesWay.h"

DESCRIBE(BaseCar, FIELD(spawnHeight), FIELD(wheelsBaseY));
TEMPLATE_COMPONENT(BaseCar);

// Coming and going

void BaseCar::Awake()
{
    car = Get<Car>();
    if (!car)
        throw std::logic_error("A BaseCar needs a Car that was added to its object before it");
    cachedRigidbody = car->getRigidbody();
    // Must be known before the loop below, which puts all wheels at this height.
    if (wheelsBaseY == 0)
        wheelsBaseY = car->GetWheel(WheelIndex::FrontLeft).topPos().y;
    // Writes each wheel back from its own measures, which leaves x and z but brings all four to
    // one height and each to its proper side.
    for (int wheel = WheelIndex::FrontLeft; wheel <= WheelIndex::RearRight; ++wheel)
    {
        float baseWidth, baseY, baseZ;
        GetWheelBase(wheel, baseWidth, baseY, baseZ);
        SetWheelBase(wheel, baseWidth, baseY, baseZ);
    }
    // Size and state are filled before the helpers below are built from them.
    Measure();
    state.Get(*this);
    positionOnTrack = std::make_unique<PositionOnTrack>(this, state, dimensions);
    aiAgent = std::make_unique<RezoAICarAgent>(*this);
    autoPilot = std::make_unique<CarAutoPilot>(*this);
    BaseCarUpdater::Add(*this);

    const SceneObject* audio = object().FindInChildren("EngineAudio");
    m_engineAudioSource = audio ? audio->Get<SoundSource>() : nullptr;
    if (m_engineAudioSource)
        m_engineAudioSource->SetEnabled(false);
}

void BaseCar::OnDestroy()
{
    BaseCarUpdater::Remove(*this);
    if (positionOnTrack)
        positionOnTrack->Reset();                      // nobody brakes for it any more
}

void BaseCar::OnSpawn()
{
    cachedPlayerCar = Get<PlayerCar>();
    cachedRacerCar = Get<RacerCar>();
    cachedRivalCar = Get<RivalCar>();
    cachedCopCar = Get<CopCar>();
    using RezoAIApi::CarType;
    // The order decides for a car with several roles: player before cop, cop before rival. A car
    // with none of the three counts as traffic.
    carType = cachedPlayerCar ? CarType::Player : cachedCopCar ? CarType::Cop : cachedRivalCar ? CarType::Racer : CarType::Traffic;
    if (m_engineAudioSource)
    {
        m_engineAudioSource->SetEnabled(true);
        m_engineAudioSource->Play();
    }
    // Raised last, so listeners already find the roles and the car type.
    SpawnEvent.Raise(*this);
}

void BaseCar::OnDespawn()
{
    // Raised before the resets, so listeners can still see where the car was.
    DespawnEvent.Raise(*this);
    aiAgent->Reset();
    autoPilot->Reset();
    positionOnTrack->Reset();
}

void BaseCar::SetGhostMode(bool ghost)
{
    isGhost = ghost;
    if (ghost)
        object().name += "(GHOST)";
}

// Where it is

void BaseCar::State::Get(const BaseCar& car)
{
    rotation = car.transform().rotation();
    position = car.transform().position();
    up = rotation * Up;
    front = rotation * Forward;
    right = rotation * Right;
    velocity = car.cachedRigidbody->velocity();
    angularVelocity = car.cachedRigidbody->angularVelocity();
    longAccel = car.car->longAccel();
    sideAccel = car.car->sideAccel();
    accel = front * longAccel + right * sideAccel;
    speedMPS = Length(velocity);
}

// Traffic and police that are thrown over roll on until they stand on their wheels, by the shorter way, and from the roof as they
// turn already. Racers stay as they lie: CarResetToTrack puts them back, and in a pursuit they are out.
void BaseCar::RollOntoWheels(float step)
{
    constexpr float tipped = 0.6f;                     // height of its up axis: 53 degrees
    constexpr float rate = 4, accel = 25;              // rad/s, rad/s²
    if ((cachedRacerCar && !cachedCopCar) || state.up.y > tipped)
        return;
    // The axis of the shortest turn that brings the car's up axis upright; its length is the sine
    // of the angle between them.
    const Vector3 spin = cachedRigidbody->angularVelocity(), way = Cross(state.up, Up);
    // Upright cars have returned already, so a length below 0.2 means within about 12 degrees of
    // lying on the roof. The cross product gives no reliable axis there, so the car rolls about
    // its long axis, the way it already spins.
    const Vector3 axis = Length(way) > 0.2f ? Normalize(way) : state.front * (Dot(spin, state.front) < 0 ? -1.0f : 1.0f);
    // Only adds spin that is missing, and leaves a faster roll alone. From rest it takes 4 / 25 =
    // 0.16 s to reach the full rate; a step of 0.02 s adds at most 0.5 rad/s.
    if (const float missing = rate - Dot(spin, axis); missing > 0)
        cachedRigidbody->SetAngularVelocity(spin + axis * std::min(missing, accel * step));
}

void BaseCar::FastFixedUpdate(float step)
{
    // Comes first, because the steps below work from this copy.
    state.Get(*this);
    positionOnTrack->FixedUpdate();
    RollOntoWheels(step);
    autoPilot->Update(step);
    PostFixedUpdateEvent.Raise();
}

void BaseCar::FastUpdate(float delta)
{
    state.Get(*this);
    positionOnTrack->Update();
    aiAgent->UpdateSteerNoise(delta);
    const PositionOnTrack& place = *positionOnTrack;
    // True once the outer side of the car passes the edge of the road: with a road 12 wide and a
    // car 2 wide, from more than 5 off the middle. Ghosts touch nothing.
    if (!isGhost && place.trackItem && std::abs(place.acrossTrackSpline) + widthHalf() > place.trackItem->GetRoadWidth() / 2)
        GivesWay::Touch(*place.trackItem, state, dimensions);
    PostUpdateEvent.Raise();
}

void BaseCar::SetSpawnPosition(Vector3 position, Quaternion rotation, Vector3 velocity)
{
    transform().SetPose(position + Up * spawnHeight, rotation);
    cachedRigidbody->SetVelocity(velocity);
    // A spin left from before would turn the car as soon as it is put down.
    cachedRigidbody->SetAngularVelocity({});
    OnTransformForciblyChanged();
}

void BaseCar::OnTransformForciblyChanged()
{
    car->OnPlaced();
    aiAgent->Reset();
    autoPilot->Reset();
    positionOnTrack->Reset();
    // The old state still holds the former pose, so it is read again before the place on the road
    // is looked up.
    state.Get(*this);
    positionOnTrack->FixedUpdate();
}

// Its place on the road stays: the pieces of the road may move after this car.
void BaseCar::OnChangeWorldOrigin(Vector3 offset)
{
    transform().SetPosition(transform().position() - offset);
    aiAgent->Reset();
    autoPilot->Reset();
    // Moved along with the transform, so that readers before the next step do not see the car at
    // its old coordinates.
    state.position -= offset;
    positionOnTrack->OnChangeWorldOrigin(offset);
}

float BaseCar::GetCarDirProjectionOnRoadDir() const
{
    const Vector3 front = transform().forward(), road = positionOnTrack->basisFront;
    // The height is left out of the product, so on a slope even a car that follows the road gives
    // a little less than 1.
    return front.x * road.x + front.z * road.z;
}

// How it is built

void BaseCar::Measure()
{
    bounds = car->GetCarDesc().weight.bounds;
    dimensions.width = bounds.extents.x * 2;
    dimensions.height = bounds.extents.y * 2;
    // The origin need not be the middle of the body: with half a length of 2.2 and a centre 0.1
    // ahead, 2.3 lie in front and 2.1 behind.
    dimensions.lengthFront = bounds.extents.z + bounds.center.z;
    dimensions.lengthRear = bounds.extents.z - bounds.center.z;
}

void BaseCar::SetBaseDesc(const BaseDesc& desc)
{
    wheelsBaseY = desc.baseY;
    for (const int wheel : {WheelIndex::FrontLeft, WheelIndex::FrontRight})
        SetWheelBase(wheel, desc.frontBaseWidth, wheelsBaseY, desc.frontBaseZ);
    for (const int wheel : {WheelIndex::RearLeft, WheelIndex::RearRight})
        SetWheelBase(wheel, desc.rearBaseWidth, wheelsBaseY, desc.rearBaseZ);
    car->SetCarDesc(desc.rezoDesc);
    // Reads the bounds from the description just set, so it must come after it. The event goes out
    // last, when wheels, size and dyno values all fit the new car.
    Measure();
    SetDynoParamsDirty();
    SetBaseDescEvent.Raise(*this);
}

BaseCar::BaseDesc BaseCar::GetBaseDesc(const CarDesc& carDesc) const
{
    BaseDesc desc{.rezoDesc = carDesc};
    float sameY;
    GetWheelBase(WheelIndex::FrontLeft, desc.frontBaseWidth, desc.baseY, desc.frontBaseZ);
    // The height is the same for all wheels, so the second one is dropped.
    GetWheelBase(WheelIndex::RearLeft, desc.rearBaseWidth, sameY, desc.rearBaseZ);
    return desc;
}

void BaseCar::GetWheelBase(int wheel, float& baseWidth, float& baseY, float& baseZ) const
{
    const Vector3 top = car->GetWheel(wheel).topPos();
    // The full distance between left and right wheel, taken as twice the offset of this one; baseZ
    // keeps its sign and is negative behind the origin.
    baseWidth = std::abs(top.x) * 2;
    baseY = wheelsBaseY;
    baseZ = top.z;
}

void BaseCar::SetWheelBase(int wheel, float baseWidth, float baseY, float baseZ)
{
    // The signs come from the wheel's index alone, so baseZ may be given with either: a width of
    // 1.6 puts the left wheel at -0.8 and the right one at 0.8.
    const float x = std::abs(baseWidth) / 2, z = std::abs(baseZ);
    car->GetWheel(wheel).SetTopPos({WheelIndex::IsLeft(wheel) ? -x : x, baseY, WheelIndex::IsFront(wheel) ? z : -z});
}

const BaseCar::DynoParams& BaseCar::dynoParams()
{
    constexpr int gear = 4;
    constexpr float speed = 100 / 3.6f;
    // Calculated on the first request and kept until SetDynoParamsDirty; whoever changes what the
    // car can do must call that. The acceleration is taken in gear 4 at 100 km/h, about 27.8 m/s.
    if (!m_dynoParams)
        m_dynoParams.emplace(DynoParams{car->CalcMaxAccel(gear, speed, Forward, Right, {}), car->CalcTopSpeed()});
    return *m_dynoParams;
}

void BaseCar::SetSimpleRayTracer()
{
    if (!m_simpleRayTracer)
    {
        m_simpleRayTracer = std::make_shared<SimpleCarRayTracer>(*positionOnTrack);
        // Remembered only the first time, while the default is still in use; a later call would
        // store the simple one as the default.
        m_defaultRayTracer = car->GetRayTracer();
    }
    car->SetRayTracer(m_simpleRayTracer.get());
}

void BaseCar::ResetToDefaultRayTracer()
{
    // Without a simple tracer no default was ever remembered, and the car still uses its own.
    if (m_simpleRayTracer)
        car->SetRayTracer(m_defaultRayTracer);
}

// All cars together

void BaseCarUpdater::Add(BaseCar& car)
{
    // Without an updater the car is not listed and gets no steps from here.
    if (BaseCarUpdater* updater = instance())
        updater->m_cars.Add(&car);
}

void BaseCarUpdater::Remove(BaseCar& car)
{
    if (BaseCarUpdater* updater = DependencyInjector::Resolve<BaseCarUpdater>())       // also while quitting: a frame may follow
        updater->m_cars.RemoveSwapBack(&car);
}

void BaseCarUpdater::FixedUpdate()
{
    for (size_t i = 0; i < m_cars.size(); ++i)         // a car may leave meanwhile
        if (m_cars[i]->isActiveAndEnabled())
            m_cars[i]->FastFixedUpdate(Time::FixedStep);
    PostFixedUpdateEvent.Raise();
}

void BaseCarUpdater::Update()
{
    // By index and with the size read each time, since cars may be added or removed during the
    // loop and iterators would not survive that.
    for (size_t i = 0; i < m_cars.size(); ++i)
        if (m_cars[i]->isActiveAndEnabled())
            m_cars[i]->FastUpdate(Time::Delta());
    PostUpdateEvent.Raise();
}
