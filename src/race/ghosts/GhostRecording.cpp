/*
 * Samples the player's car into the streams of one GhostData at each step, and later moves a
 * spawned car by reading those streams at the race time. Positions are stored with the floating
 * offset added and get it subtracted on the way back, so recorder, playback and road check must
 * agree on that sign. The car's looks travel along as a GhostLook, whose body parts are checked
 * against the car's configuration before use. Two further checks tell whether a stored run belongs
 * to the current race.
 */
#include "race/ghosts/GhostRecording.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "core/Waits.h"
#include "data/GameVersion.h"
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"
#include "track/Track.h"

static GhostLook LookOfSetup(const CurrentVisualSetup& setup)
{
    // Any layers in the setup turn the flag off, and SetupOfLook then gives the ghost an empty set
    // of layers instead of these.
    GhostLook look{.bodyKitId = setup.bodyKitId, .hasUsualVinyls = !setup.vinylLayers, .frontRimPartId = setup.frontRimPartId};
    for (const BodyPartHolder& part : setup.bodyParts)
        look.bodyParts.push_back({int(part.type), part.id});
    for (const WheelTiresInfo& tyre : setup.wheelTires)
        look.wheelTires.push_back({int(tyre.axles), tyre.id});
    return look;
}

// Anybody may have sent it: of what the car does not have, only the number is logged.
static CurrentVisualSetup SetupOfLook(const GhostLook& look, int carId)
{
    const auto config = CarCustomization::GetConfig(carId);
    CurrentVisualSetup setup;
    setup.bodyKitId = look.bodyKitId;
    setup.frontRimPartId = look.frontRimPartId;
    if (!look.hasUsualVinyls)
        setup.vinylLayers.emplace();
    for (const GhostLook::Part& part : look.bodyParts)
        if (config && config->GetBodyPart(part.id))
            setup.bodyParts.push_back({BodyPartType(part.place), part.id});
    // Of 5 stored parts with 3 accepted, 2 are reported. Without a configuration no part is
    // accepted and nothing is logged.
    if (const size_t unknown = look.bodyParts.size() - setup.bodyParts.size(); config && unknown > 0)
        LogWarning(fmt::format("[Ghost] Its car {} has no such body parts, so {} are left out", carId, unknown));
    for (const GhostLook::Part& tyre : look.wheelTires)
        setup.wheelTires.push_back({WheelAxles(tyre.place), tyre.id});
    return setup;
}

// Recording

static void RecordRaceCar(GhostData& ghost, float time, const BaseCar& car, Vector3 offsetPosition)
{
    // The last argument is how far a sample may stray from what earlier keys foretell before it
    // costs a new key. Each stream decides for itself, so their keys fall at different times.
    ghost.position.WriteValue(time, car.transform().position() + offsetPosition, 0.1f);
    ghost.rotation.WriteValue(time, car.transform().rotation(), 0.02f);
    ghost.steer.WriteValue(time, car.car->GetSteer(), 0.1f);
    ghost.rpm.WriteValue(time, car.car->rpm(), 100);
    ghost.velocity.WriteValue(time, car.cachedRigidbody->velocity(), 0.5f);
    ghost.angVelocity.WriteValue(time, car.cachedRigidbody->angularVelocity(), 0.5f);
}

void GhostRecorder::SetRecordSource(PlayerCar& player)
{
    // Each run gets a new object, so whoever still shares the former one keeps it as it was.
    // Recording itself is switched by Record and Stop alone.
    m_raceCar = player.baseCar;
    m_data = std::make_shared<GhostData>();
    m_data->carId = player.meta->id();
    m_data->carColorId = CarUtils::GetColorIdForSavedCar(m_data->carId);
    m_data->carVisualSetup = LookOfSetup(CarCustomization::GetCustomizationCarPrefs(m_data->carId).currentVisualSetup);
    m_data->gameVersion = GameVersion::versionAsLinearNumber();
    m_data->seed = RaceGameCtx::instance->seed;
}

void GhostRecorder::ClearRecorderSource()
{
    m_data = nullptr;
    m_raceCar = nullptr;
}

void GhostRecorder::RecordStep(float time, Vector3 offsetPosition)
{
    // Data and car are set and cleared together, so testing the car covers both.
    if (m_isRecording && m_raceCar)
        RecordRaceCar(*m_data, time, *m_raceCar, offsetPosition);
}

// Playback

// Before its run and after it the car stands still.
static void PlaybackRaceCar(const GhostData& ghost, float time, BaseCar& car, Vector3 offsetPosition)
{
    const auto whileItRuns = [time]<class T>(const BaseReplayStream<T>& stream, T present)
    {
        // Outside its keys a stream holds its first or last value, so a car that ended its run at
        // 60 m/s would keep that speed while its position stood still.
        return stream.HasDataFor(time) ? stream.ReadValue(time, present) : T{};
    };
    RigidBody& body = *car.cachedRigidbody;
    car.transform().SetPose(ghost.position.ReadValue(time, {}) - offsetPosition,
                            glm::normalize(ghost.rotation.ReadValue(time, car.transform().rotation())));
    car.car->SetSteer(ghost.steer.ReadValue(time, car.car->GetSteer()), false, Time::FixedStep);
    constexpr float mostRpm = 20'000, mostSpeed = 250, mostSpin = 50;  // m/s, radians a second: a stranger's file may say anything
    car.car->SetRpm(std::clamp(whileItRuns(ghost.rpm, car.car->rpm()), 0.0f, mostRpm));
    body.SetVelocity(ClampLength(whileItRuns(ghost.velocity, body.velocity()), mostSpeed));
    body.SetAngularVelocity(ClampLength(whileItRuns(ghost.angVelocity, body.angularVelocity()), mostSpin));
}

GhostPlayback::GhostPlayback(std::shared_ptr<const GhostData> data, std::string name, std::function<void(BaseCar&)> prepareCar)
    : ghostData(std::move(data)), ghostName(std::move(name))
{
    // A car is made only from data, so the other methods may use ghostData once they have found a
    // car.
    if (ghostData)
        SpawnGhostCar();
    if (m_baseCar && prepareCar)
        CoroutineUtilities::CallOnNextFrame(*m_baseCar, [car = m_baseCar.get(), prepareCar] { prepareCar(*car); });
}

GhostPlayback::~GhostPlayback()
{
    if (!m_baseCar)
        return;
    m_baseCar->object().Send(&ISpawned::OnDespawn);
    Destroy(m_baseCar->object());
}

void GhostPlayback::SpawnGhostCar()
{
    const CurrentVisualSetup setup = SetupOfLook(ghostData->carVisualSetup, ghostData->carId);
    m_baseCar = CarFactory::CreateGhostCar(ghostData->carId, &setup);
    if (!m_baseCar)
        return;
    // Ghost mode comes before the spawn message, so that its receivers already find a ghost.
    m_baseCar->SetGhostMode(true);
    m_baseCar->object().Send(&ISpawned::OnSpawn);
    if (CustomizeCar* look = m_baseCar->Get<CustomizeCar>())
        look->SetCarColor(CarUtils::GetColorMetaOfCar(ghostData->carId, ghostData->carColorId));
    m_baseCar->transform().SetPose(ghostData->GetInitialPosition() - FloatingOrigin::floatingOffset(),
                                   glm::normalize(ghostData->rotation.ReadValue(0, {})));

    // It knows where it is on the road, but stands in no lane, or the traffic would brake for it.
    m_stepped = m_baseCar->PostFixedUpdateEvent.Subscribe([this] { m_baseCar->positionOnTrack->laneEntry.ResetLane(); });
}

void GhostPlayback::AddStartOffset(Vector3 offset, float time)
{
    m_additionalOffset = offset;
    m_timeForAddOffset = time;
}

void GhostPlayback::UpdateState(float time, Vector3 floatingOffset)
{
    if (!m_baseCar || !std::exchange(m_ghostEnable, true) || !ghostData->HasPlaybackData())
        return;
    // With an offset for 4 seconds the share is 0.75 at time 1 and 0 from time 4 on.
    // PlaybackRaceCar subtracts what it is given, so taking the offset away here adds it to the
    // position.
    const float aside = m_timeForAddOffset > 0 ? Clamp01(1 - time / m_timeForAddOffset) : 0;
    PlaybackRaceCar(*ghostData, time, *m_baseCar, floatingOffset - m_additionalOffset * aside);
}

// Stored runs

bool GhostUtils::IsOfThisRoad(const GhostData& ghost)
{
    return RaceGameCtx::instance && ghost.seed != 0 && ghost.seed == RaceGameCtx::instance->seed;
}

// As far as the road is laid yet. Who crashes or falls off may be beside it for a while.
bool GhostUtils::KeepsToRoad(const GhostData& ghost)
{
    constexpr float interval = 0.5f, longest = 3600;   // seconds
    constexpr float aside = 40, above = 10;            // metres from the road's middle
    constexpr int mostAstray = 4;                      // one place in so many
    // The run must have a position key. The cap holds a file with huge times to 7200 places.
    const float end = std::min(ghost.position.keys().back().time, longest);
    int astray = 0, places = 0;
    for (float time = 0; time < end; time += interval)
    {
        float along = 0, across = 0;
        const Vector3 place = ghost.position.ReadValue(time, {}) - FloatingOrigin::floatingOffset();
        const TrackItem* item = BaseTrackExtensions::FindNearestTrackItem(*RaceGameCtx::instance->track, place, along, across);
        const bool isNear = item && std::abs(across) < aside && std::abs(place.y - item->trackSpline->SamplePoint(along).y) < above;
        // The last laid piece ends the check, since the road beyond it is not known yet, and this
        // place is not counted.
        if (isNear && !item->next)
            break;
        ++places;
        astray += !isNear;
    }
    // Of 40 places 10 may be astray, but not 11. A run with no place to judge passes.
    return astray * mostAstray <= places;
}
