/*
 * Decides how exactly a car is simulated and who drives it, and hangs sounds, particles and
 * colours on it. The functions keep nothing between calls: whatever they choose is written into
 * the car, its autopilot or its AI agent, and is read back from there. A change of driver is
 * looked up in one table, so a new kind of driver needs a row in it. What the Add functions create
 * under a parent object, the matching Destroy functions remove together with its object.
 */
#include "driving/CarUtils.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "driving/RivalsSettings.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "engine/sound/Sound.h"
#include "foundation/Texts.h"
#include "race/Race.h"

using RezoAIApi::CarType;

// Simulation

void CarUtils::SetPhysicsMode(BaseCar& car, bool traffic, bool simple)
{
    // Both flags have to be in place before the step count is chosen, since that reads them back
    // from the car.
    car.car->SetTrafficSimulationMode(traffic);
    car.car->SetSimpleSimulationMode(simple);
    SetStableIntegrationSteps(car);
}

bool CarUtils::HasAdvancedPhysicsMode(const BaseCar& car)
{
    return !car.car->trafficSimulationMode() && !car.car->simpleSimulationMode();
}

void CarUtils::SetStableIntegrationSteps(BaseCar& car)
{
    // A fixed step of 0.02 s gives 6 steps in the advanced mode and 3 in the others. Rounding
    // matters: the float product may end just below the whole number, and a plain cast would then
    // lose a step.
    const float stepsPerSecond = HasAdvancedPhysicsMode(car) ? 300 : 150;
    car.car->SetIntegrationSteps(int(std::nearbyint(Time::FixedStep * stepsPerSecond)));
}

// Who drives

namespace
{
constexpr float introSpeedLimit = 100 / 3.6f;          // m/s

// Empty fields stay as the driver before left them.
struct Driver
{
    RaceCarControlType type;
    bool autoPilot;
    CarType aiType;
    bool aiAgent;                                      // it is on
    bool lockToForward;
    // Empty in the intro row, which leaves the agent's present setting alone; false would switch
    // it off.
    std::optional<bool> onlySteering;
    std::optional<float> speedLimit;                   // m/s, 0: none
    // Unlike the two fields above, these are copied even when empty, so that the next driver gets
    // rid of the full brake of ForFinish.
    std::optional<float> brake, accel;                 // forced; empty: none
};

using enum RaceCarControlType;
// Rows are found by their type, so their order is free, but the values must follow the order of
// the fields. Traffic is the one row that uses the autopilot; the player's row switches on neither
// helper.
const Driver drivers[] = {
    {AsPlayer,  false, CarType::Player,  false, false, false, 0,               {}, {}},
    {AsRival,   false, CarType::Racer,   true,  false, false, 0,               {}, {}},
    {AsTraffic, true,  CarType::Traffic, false, false, false, 0,               {}, {}},
    {AsCop,     false, CarType::Cop,     true,  false, false, 0,               {}, {}},
    {ForIntro,  false, CarType::Racer,   true,  true,  {},    introSpeedLimit, {}, {}},
    {ForFinish, false, CarType::Racer,   true,  true,  false, {},              1,  0},
};
}

void CarUtils::SetControlType(BaseCar& car, RaceCarControlType type)
{
    const auto driver = std::ranges::find(drivers, type, &Driver::type);
    // Thrown before anything is changed, so the car keeps its former driver.
    if (driver == std::end(drivers))
        throw std::out_of_range(fmt::format("controlType: there is no driver {}", int(type)));
    car.autoPilot->SetEnabled(driver->autoPilot);
    RezoAICarAgent& agent = *car.aiAgent;
    agent.SetAIType(driver->aiType);
    // The player's own car gets the agent too while PlayerCar::isDrivenByAI is set, still with the
    // AI type Player.
    agent.SetEnabled(driver->aiAgent || (type == RaceCarControlType::AsPlayer && PlayerCar::isDrivenByAI));
    agent.lockToForward = driver->lockToForward;
    agent.onlySteering = driver->onlySteering.value_or(agent.onlySteering);
    // The table has no steering column: a steering angle forced on the last driver ends with each
    // change.
    agent.forceSteer.reset();
    agent.forceBrake = driver->brake;
    agent.forceAccel = driver->accel;
    agent.extSpeedLimitMPS = driver->speedLimit.value_or(agent.extSpeedLimitMPS);
}

bool CarUtils::IsControlledByAI(const BaseCar& car)
{
    // Traffic shows up in the first test, rivals and cops in the second. A player's car during the
    // intro or after the finish counts as well.
    return car.autoPilot->enabled() || car.aiAgent->enabled();
}

// Driving aids

float CarUtils::MeanWheelSpin(const Car& car, int first, int last)
{
    // Spins keep their sign, so wheels turning at 10 and -10 rad/s have a mean of 0. Both ends of
    // the index range are included, and missing or disabled wheels do not dilute the mean.
    float sum = 0;
    int count = 0;
    for (int i = first; i <= last; ++i)
        if (const Wheel wheel = car.GetWheel(i); wheel.isValid() && wheel.enabled())
        {
            sum += wheel.w();
            ++count;
        }
    return count > 0 ? sum / float(count) : 0;
}

void CarUtils::AutoReverse(BaseCar& car, float& accel, float& brake)
{
    Car& physics = *car.car;
    int gear = physics.gear();
    // Only speed along the car's axis counts, so sliding sideways may pass as standing. The wheel
    // test keeps a car that spins its wheels on the spot from changing gear.
    const bool stands = std::abs(Dot(physics.velocity(), car.transform().forward())) < 0.1f && std::abs(MeanWheelSpin(physics)) < 5;
    if (stands && brake > 0.5f)
        gear = -1;
    // Checked after the brake, so with both pedals down the car goes forward.
    if (stands && accel > 0.5f)
        gear = 1;
    // Expects the raw pedals on every call. Standing with the brake at 1 gives gear -1 and an
    // accel of 1. If the driver then presses accel while rolling back, it arrives as brake until
    // the car stands, and only then is gear 1 chosen.
    if (gear == -1)
        std::swap(accel, brake);
    physics.SetGear(gear);
}

float CarUtils::GetRoadSpeedLimit(BaseCar& car, float gripShare)
{
    const TrackSpline* line = RaceGameCtx::instance ? RaceGameCtx::instance->racingLine.get() : nullptr;
    if (!line)
        return NoSpeedLimit;
    const TrackSpline::ProjectedPoint place = line->ProjectPointContinuously(car.state.position, car.racingLineSegment);
    if (place.projection != TrackSpline::Projection::Inside)
        return NoSpeedLimit;
    const float speed = car.state.speedMPS;
    const BaseCar::DynoParams& dyno = car.dynoParams();
    // The limit is taken where the car will be in half a second: at 40 m/s that is 20 m further
    // along the line. The share scales cornering and braking alike, so 0.5 plans with half of
    // both.
    return line->GetMaxSpeed(place.along + 0.5f * speed, speed, gripShare * dyno.sideAccelMax, gripShare * dyno.brakeAccelTyre, 3);
}

// Things that belong to a car

SoundSource& CarUtils::AddAudioSource(const std::string& namePrefix, SceneObject& parent, const SoundSource* model,
                                      std::shared_ptr<const SoundClip> clip, bool loop)
{
    SoundSource& source = model ? Instantiate(*model, &parent) : NewObject({}, &parent).Add<SoundSource>();
    source.object().name = namePrefix + "AudioSource";
    source.transform().SetLocalPose({}, {});
    source.transform().SetLocalScale({1, 1, 1});
    // Clip and loop replace what the model had; its other settings stay.
    source.clip = std::move(clip);
    source.settings.loop = loop;
    return source;
}

void CarUtils::DestroyAudioSource(Ref<SoundSource>& source)
{
    // The whole object goes, not just the component, so the source must not sit on an object that
    // others share, such as the car itself.
    if (source)
        Destroy(source->object());
    source = nullptr;
}

SceneObject& CarUtils::AddCopy(const SceneObject& model, SceneObject& parent)
{
    SceneObject& copy = Instantiate(model, &parent);
    copy.name = model.name;
    copy.transform().SetLocalPose({}, {});
    copy.transform().SetLocalScale({1, 1, 1});
    return copy;
}

ParticleSystem* CarUtils::AddParticleSystem(const SceneObject* model, SceneObject& parent)
{
    // The model is checked before it is copied; otherwise one without particles would leave a
    // useless copy under the parent.
    return model && model->Get<ParticleSystem>() ? AddCopy(*model, parent).Get<ParticleSystem>() : nullptr;
}

void CarUtils::DestroyParticleSystem(Ref<ParticleSystem>& system)
{
    if (system)
        Destroy(system->object());
    system = nullptr;
}

void CarUtils::SetBodyColor(SceneObject& car, const Color& color)
{
    // Upper and lower case are alike: "Body_01" is painted, "carbody" is not.
    for (MeshRenderer* part : car.GetAllInChildren<MeshRenderer>(true))
        if (ToLower(part->object().name).starts_with("body"))
            for (int slot = 0; slot < int(part->materials.size()); ++slot)
                part->Properties(slot).SetColor("_Color", color);  // no material of its own: equal cars stay one draw call
}

void CarUtils::AddWheelForces(Car& car)
{
    // Wheels that already have an accessor are skipped, so a second call adds nothing.
    for (int i = WheelIndex::FrontLeft; i <= WheelIndex::RearRight; ++i)
        if (SceneObject* wheel = car.GetWheelObject(i); wheel && !wheel->Get<WheelAccessor>())
            wheel->Add<WheelAccessor>().Init(&car, i);
}

std::shared_ptr<const SceneObject> CarUtils::GetMarkerByStageType(StageType type)
{
    const auto settings = RivalsSettings::Load();
    if (!settings)
        return nullptr;
    const bool showsNicknames = GlobalParams::instance().multiplayer.nicknameShowInRace;
    const std::string& ghost = showsNicknames ? settings->carGhostWithNicknameMarker : settings->carGhostMarker;
    // The order must match the values of the marker field in the stage's info: 0 is position, 1
    // health, 2 ghost, 3 rival. A new marker kind needs its entry here, or the index runs past the
    // end.
    const std::string* const layouts[] = {&settings->carPositionMarker, &settings->carHealthMarker, &ghost, &settings->carRivalMarker};
    const std::string& layout = *layouts[size_t(Info(type).marker)];
    return layout.empty() ? nullptr : LoadResource<SceneObject>("Layouts/raceui/" + layout);
}
