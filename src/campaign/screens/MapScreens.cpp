// The ways of the rules to the map's screens. The list of races stands for the world map and all chapters, and has no preview.
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "garage/Garage.h"
#include "raceui/RaceFlow.h"

static Task TravelToStory(States& states, MapScreens::Action afterCallback)
{
    while (!States::canChangeState())
        co_await NextFrame();
    if (!States::IsCurrent<WorldMapRootState>())
        States::Change<WorldMapRootState>();
    while (States::current->isPopupState())            // a scene is loading
        co_await NextFrame();
    if (afterCallback)
        afterCallback();
}

void MapScreens::OpenStory(Action afterCallback)
{
    TravelToStory(*States::instance, std::move(afterCallback));
}

void MapScreens::ShowChapter(ContextOwner& screens, int chapterId)
{
}

bool MapScreens::IsChapterMapOnTop()
{
    return false;
}

void MapScreens::ShowPreview(std::shared_ptr<StageMetaWrapper> race, int campaignId)
{
}

void StageMetaWrapper::StartRace()
{
    const int carId = CarSelection::GetRaceSelectedCarId();
    RaceContextData::RememberRace(shared_from_this(), campaignId());
    CarSelection::SetRaceSelectedCarId(carId);
    OnStartRace(carId);
    LoadRace();
}
