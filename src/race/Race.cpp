/*
 * Two kinds of state are kept here. RaceContextData remembers which race was chosen last, and
 * keeps it until the next is remembered. RaceGameCtx::instance is the race that is on: Create
 * makes it, InitTrack then finds its road, and Destroy removes both. The static questions about
 * cars can be asked at any time, as they answer 0, null, false or -1 when there is no race or no
 * car.
 */
#include "race/Race.h"
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "economy/RewardManager.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/stores/Preferences.h"
#include "race/CarsManager.h"
#include "race/RaceManager.h"
#include "track/level/LevelTrack.h"
#include "track/road/CurveTrack.h"

constexpr const char* KEY_EASY_DRIVE_STATE = "easyDriveState";

void RaceContextData::RememberRace(std::shared_ptr<StageMetaWrapper> race, int campaignId)
{
    // The argument is empty after the move, so everything below is read from the member.
    raceMetaWrapper = std::move(race);
    RememberRace(raceMetaWrapper->GetMeta(), campaignId, raceMetaWrapper->raceType(), raceMetaWrapper->trackCustomData());
}

void RaceContextData::RememberRace(const StageMetaVask& stage, int campaignId, RaceType raceType, std::optional<TrackCustomData> custom)
{
    lastRaceType = raceType;
    lastCampaignId = campaignId;
    // Only the address is kept: the stage has to live until another one is remembered.
    lastStage = &stage;
    lastTrackCustomData = custom;
    RewardManager::SetRaceReward(stage);
}

int RaceContextData::lastStageId()
{
    return lastStage ? lastStage->id() : -1;
}

StageType RaceContextData::lastStageType()
{
    return lastStage ? lastStage->stageType : StageType::None;
}

bool RaceContextData::IsTutorial() { return CampaignsIds::IsTutorial(lastCampaignId); }
bool RaceContextData::IsFreeRace() { return CampaignsIds::IsFreeRace(lastCampaignId); }
bool RaceContextData::IsFreeRide() { return CampaignsIds::IsFreeRide(lastCampaignId); }
bool RaceContextData::IsMultiplayer() { return CampaignsIds::IsMultiplayer(lastCampaignId); }
bool RaceContextData::IsTimedEvent() { return CampaignsIds::IsTimedEvent(lastCampaignId); }
bool RaceContextData::IsLastRaceSpecial() { return RaceTypeTraits::IsRaceSpecial(lastRaceType); }
const FreeRaceInfo* RaceContextData::freeRaceInfo() { return raceMetaWrapper ? raceMetaWrapper->freeRaceInfo : nullptr; }
const FreeRideInfo* RaceContextData::freeRideInfo() { return raceMetaWrapper ? raceMetaWrapper->freeRideInfo : nullptr; }

std::optional<bool> RaceContextData::ShowEasyDrive()
{
    // Nothing, rather than false, tells the caller that there is no race to ask about.
    if (!raceMetaWrapper)
        return {};
    return raceMetaWrapper->showEasyDrive() && GlobalParams::instance().general.easyDriveActiveForRelease;
}

bool RaceContextData::IsEasyDriveActive()
{
    return SettingsStore().GetInt(KEY_EASY_DRIVE_STATE) == 1;
}

void RaceContextData::SetEasyDriveActive(bool active)
{
    SettingsStore().SetInt(KEY_EASY_DRIVE_STATE, active);
    SettingsStore().Flush();
}

bool RaceTypeTraits::IsRaceSpecial(RaceType type)
{
    return type == RaceType::XRace || type == RaceType::MonoRace || type == RaceType::RandomRace;
}

bool RaceTypeTraits::IsRaceCarHardcoded(RaceType type)
{
    // RandomRace is the one difference from IsRaceSpecial: it is special, but is not listed here.
    return type == RaceType::XRace || type == RaceType::MonoRace;
}

// The race that is on

BaseCar& RacerCarRaceInfo::baseCar() const
{
    // Nothing is checked on the way, so an entry must have its racer, and that racer its base car,
    // before either method is called.
    return *racerCar->baseCar;
}

float RacerCarRaceInfo::distanceFromStart() const
{
    return baseCar().positionOnTrack->distanceFromStart;
}

void RaceGameCtx::Create(const StageMetaVask& stage, std::optional<TrackCustomData> custom)
{
    // A second call changes nothing: the race that is on keeps its stage and track data until
    // Destroy.
    if (instance)
        return;
    instance = new RaceGameCtx;
    // A copy, unlike lastStage, so the race does not depend on how long the caller's stage lives.
    instance->stageMeta = std::make_shared<StageMetaVask>(stage);
    instance->trackData = custom;
    isCarsStarted = true;
}

void RaceGameCtx::Destroy()
{
    // The instance is null before the destructor runs, so whatever asks for the race from there
    // finds none.
    delete std::exchange(instance, nullptr);
    SetCurrentTrack(nullptr);
}

bool RaceGameCtx::InitTrack()
{
    const TrackCustomData* custom = trackData ? &*trackData : nullptr;
    // Curves come first. The builder is looked for only when there is no curve track or it does
    // not take the stage. The seed comes from whichever road was taken.
    if (Track* curves = Track::instance(); curves && curves->Init(*stageMeta, custom))
    {
        track = curves;
        seed = curves->seed();
    }
    else if (auto* plan = FindComponent<LimitedTrack::TrackBuilder>(); plan && plan->Init(*stageMeta, custom))
    {
        track = plan;
        seed = plan->seed();
    }
    if (!track)
        LogError(fmt::format("Stage {} has no road: is there track data at {}?", stageMeta->id(), stageMeta->levelResourcePath));
    // Set even when it is null, so that a failed start does not leave an earlier road as the
    // current one.
    SetCurrentTrack(track);
    return track != nullptr;
}

static const CarsManager* CarsOfRace()
{
    // Null without a race, and also in a race that has no cars manager yet; the getters below rely
    // on it for both.
    return RaceGameCtx::instance ? RaceGameCtx::instance->carsManager : nullptr;
}

int RaceGameCtx::allCarsCount() { return CarsOfRace() ? CarsOfRace()->allCarsCount() : 0; }
int RaceGameCtx::racerCarsCount() { return CarsOfRace() ? CarsOfRace()->racerCarsCount() : 0; }
BaseCar* RaceGameCtx::GetBaseCar(int index) { return CarsOfRace() ? CarsOfRace()->GetBaseCar(index) : nullptr; }
RacerCar* RaceGameCtx::GetRacerCar(int index) { return CarsOfRace() ? CarsOfRace()->GetRacerCar(index) : nullptr; }

PlayerCar* RaceGameCtx::SafeGetPlayerCar()
{
    return CarsOfRace() ? CarsOfRace()->playerCar.get() : nullptr;
}

bool RaceGameCtx::IsPoliceMode() { return instance && Info(instance->stageMeta->stageType).isPolice; }
bool RaceGameCtx::IsMultiplayer() { return instance && instance->stageMeta->stageType == StageType::Multiplayer; }

int RaceGameCtx::playerCarId()
{
    const PlayerCar* player = SafeGetPlayerCar();
    // A player's car without its meta counts as no car here.
    return player && player->meta ? player->meta->id() : -1;
}

bool RaceGameCtx::IsPlayerCar(const RacerCar& racer)
{
    const PlayerCar* player = SafeGetPlayerCar();
    // Compared by address: another racer with the same model of car is not the player's.
    return player && player->racerCar == &racer;
}

RacerCarRaceInfo* RaceGameCtx::GetRaceInfo(const RacerCar& racer)
{
    if (!instance)
        return nullptr;
    // The result points into the race's own list, so it must not be kept beyond the race.
    const auto found = std::ranges::find_if(instance->racers, [&](const RacerCarRaceInfo& info) { return info.racerCar == &racer; });
    return found == instance->racers.end() ? nullptr : &*found;
}

bool RaceGameCtx::IsCarFinished(const RacerCar& racer)
{
    const RacerCarRaceInfo* info = GetRaceInfo(racer);
    // A racer who is not on the list counts as not finished.
    return info && info->finished();
}

void RaceGameCtx::EndRaceForOneCar(RacerCar& racer)
{
    // Does nothing without a race or its manager, so callers need not check first.
    if (instance && instance->raceManager)
        instance->raceManager->EndRaceForOneCar(racer);
}
