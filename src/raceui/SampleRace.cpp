/*
 * Starts a story race with the autopilot at the wheel and lets a sample wait until that race is
 * being played. DriveSampleRace begins with LoadSampleRace, then waits for RacePlayState before it
 * counts its seconds.
 */
#include "raceui/SampleRace.h"
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "driving/PlayerCar.h"
#include "driving/input/InputControlManager.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"

void ShiftSampleGears()
{
    InputControlProfile profile = InputControlManager::GetCurrentProfile();
    profile.transmissionType = TransmissionType::Manual;
    InputControlManager::SetupProfile(profile, false);
}

void LoadSampleRace(StageType type)
{
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        if (stage.raceChainId == CampaignsIds::STORY && stage.stageType == type)
        {
            PlayerCar::isDrivenByAI = true;
            // LoadRace is not told which race to load, so the race has to be remembered before the
            // call.
            RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage), CampaignsIds::STORY);
            return LoadRace();
        }
    throw std::logic_error("The story has no race of the kind " + ToString(type));
}

Task DriveSampleRace(ScreenSample& sample, StageType type, float seconds)
{
    LoadSampleRace(type);
    co_await Until([] { return States::IsCurrent<RacePlayState>(); });
    co_await Seconds(seconds);
}
