// The ways of the rules to the map's screens.
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/UICampaignMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "garage/Garage.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceUI.h"

void MapScreens::OpenStory(Action afterCallback)
{
    WorldMapRootState::OpenStory(std::move(afterCallback));
}

void MapScreens::OpenFreeRide(Action afterCallback)
{
    WorldMapRootState::OpenFreeRide(std::move(afterCallback));
}

void MapScreens::OpenMultiplayer(Action afterCallback)
{
    WorldMapRootState::OpenMultiplayer(std::move(afterCallback));
}

void MapScreens::ShowChapter(ContextOwner& screens, int chapterId)
{
    // Linking at once also cancels an awaited link, which would turn to the last unlocked chapter.
    screens.PushOrActivatFromStack<UICampaignMapContext>().Link(chapterId);
}

bool MapScreens::IsChapterMapOnTop()
{
    const ContextOwner* screens = ContextOwner::ofState();
    // The cast is to the base, so the map of any campaign counts. A null context casts to null,
    // and so gives false.
    return screens && dynamic_cast<UIChapterBasedMapContext*>(screens->GetTopContextItem(false));
}

void MapScreens::ShowPreview(std::shared_ptr<StageMetaWrapper> race, int campaignId)
{
    RacePreview::Show(*ContextOwner::current(), std::move(race), campaignId);
}

void StageMetaWrapper::StartRace()
{
    // Read before RememberRace and set again after it, so that the race starts with this car
    // whatever happens to the selection in between.
    const int carId = CarSelection::GetRaceSelectedCarId();
    // shared_from_this needs a wrapper that a shared_ptr holds; for one on the stack it would
    // throw.
    RaceContextData::RememberRace(shared_from_this(), campaignId());
    CarSelection::SetRaceSelectedCarId(carId);
    OnStartRace(carId);
    LoadRace();
}
