// The screens before a race, as `tools/playtest screens` shows them.
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "economy/fuel/FuelService.h"
#include "garage/Garage.h"
#include "garage/screens/GarageSamples.h"
#include "raceui/RaceUI.h"
#include "raceui/SampleRace.h"
#include "raceui/preview/UIRaceCarSelectionPanelContext.h"
#include "raceui/preview/UIRacePreviewPanelContext.h"

// Makes the sample player, selects a car for him and opens the preview of the given stage; the
// race is returned for samples that go on with it. The stage is static and overwritten by each
// call, so a race from an earlier call must not be used after a later one.
static std::shared_ptr<StageMetaWrapper> ShowSamplePreview(ScreenSample& sample, int stageId, RaceType type = RaceType::Race,
                                                           int carId = -1)
{
    MakeSamplePlayer();
    CarSelection::SetRaceSelectedCarId(SampleCars::OWNED);
    static StageMetaVask stage;                        // a descriptor may only point to it
    stage = *StageUtils::GetStageMeta(stageId);
    // Changes the copy, not the shared record. Each type other than Race and RandomRace gets the
    // Mono subtype.
    if (type != RaceType::Race)
        stage.raceSubType = type == RaceType::RandomRace ? SpecialRaceSubType::RandomEasy : SpecialRaceSubType::Mono;
    const auto race = std::make_shared<StageMetaWrapper>(stage, type, carId);
    RacePreview::Show(sample.Screens(), race, race->campaignId());
    return race;
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, Boss)
{
    ShowSamplePreview(sample, 500006);
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, EmptyTank)
{
    ShowSamplePreview(sample, 500009);
    // Takes away exactly what is there, 7 units by a change of -7. It comes after the preview is
    // shown, so the open page has to follow the change.
    Service<FuelService>().ChangeFuel(-Service<FuelService>().currentFuel());
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, Boosters)
{
    ShowSamplePreview(sample, 300001, RaceType::RandomRace);
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, FreeRace)
{
    MakeSamplePlayer();
    // Saved before the race is looked up, so the preview opens with progress in it.
    FreeRaceManager::SaveResult(1, 2);
    FreeRaceManager::GetFreeRaceInfo(1)->CreateRaceMetaWrapper()->Select();
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, FixedCar)
{
    // The car goes in as the wrapper's own car id, where the other samples leave -1.
    ShowSamplePreview(sample, 300002, RaceType::XRace, SampleCars::FOR_DRAWINGS);
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, NoCar)
{
    static StageMetaVask stage;                        // its descriptor only points to it
    stage = *StageUtils::GetStageMeta(500101);
    // Set on the copy before the wrapper is made. ChooseRaceCar fixes a race to its hardcoded car
    // only when that car is lent or owned.
    stage.hardcodedCarId = SampleCars::FOR_SALE;
    RacePreview::Show(sample.Screens(), std::make_shared<StageMetaWrapper>(stage), CampaignsIds::STORY);
}

SCREEN_SAMPLE_TASK(UIRacePreviewPanelContext, Restart)
{
    // The race must be running first: the window's instance is used unchecked, and the restart
    // page is shown over the paused race.
    co_await DriveSampleRace(sample, StageType::SoloRace);
    UIRaceWindowContext::instance->Pause();
    RacePreview::ShowForRestart(sample.Screens());
}

SCREEN_SAMPLE(UIRaceCarSelectionPanelContext, Cars)
{
    const std::shared_ptr<StageMetaWrapper> race = ShowSamplePreview(sample, 500008);
    // Only the list of allowed cars is used; the selection screen works out the car to mark by
    // itself. It is pushed on top of the preview and shares its race.
    const RaceCarChoice choice = ChooseRaceCar(*race, CampaignsIds::STORY);
    sample.Screens().Push<UIRaceCarSelectionPanelContext>().Link(race, choice.allowedCars, CampaignsIds::STORY);
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, FreeRide)
{
    RideSampleRoad();
    // Creating and selecting the ride is handed over as a callback, so it is OpenFreeRide that
    // decides when it runs.
    WorldMapRootState::OpenFreeRide([] { FreeRideManager::CreateRace(*FreeRideManager::GetFreeRideInfo(1))->Select(); });
}

SCREEN_SAMPLE(UIRacePreviewPanelContext, FreeRideWithOwnRoad)
{
    // The purchase comes before the ride is created, so that the ride finds the track settings
    // already owned.
    FreeRideManager::PurchaseTrackSettings(FreeRideManager::GetTrackSettingsStoreItem()->storeItemId);
    WorldMapRootState::OpenFreeRide([] { FreeRideManager::CreateRace(*FreeRideManager::GetFreeRideInfo(2))->Select(); });
}
