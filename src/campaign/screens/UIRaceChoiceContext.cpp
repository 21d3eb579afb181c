/*
 * Prepares a race: it shows the stage, the chosen car with its rating, and the boosters. Link must
 * come first, as the buttons use m_race untested. The chosen car is not kept here but in
 * CarSelection; paging and the car choice screen write it there, and ShowCar reads it back.
 */
#include "campaign/screens/UIRaceChoiceContext.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/UIRaceCarChoiceContext.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/ScreenSample.h"
#include "garage/Garage.h"

HANDLERS(UIRaceChoiceContext, HANDLER(OpenCarChoice), HANDLER(StartRace));

void UIRaceChoiceContext::OnActivate()
{
    // A screen that closes may have changed the car, and a part or a better car may arrive at any time.
    const auto showCar = [this](auto&&...) { ShowCar(); };
    m_subscriptions.push_back(owner->ShownStackChangedEvent.Subscribe(showCar));
    m_subscriptions.push_back(GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe(showCar));
    m_subscriptions.push_back(Service<UpgradeService>().UpgradeInstalledEvent.Subscribe(showCar));
}

void UIRaceChoiceContext::Link(std::shared_ptr<StageMetaWrapper> race)
{
    m_race = std::move(race);
    const StageMetaVask& stage = m_race->GetMeta();
    m_heading->Set(FormatText(LocDB::Get("#map_stage_kind"), m_race->orderInView, StageUtils::GetStageCaption(stage.stageType)),
                   LocDB::Get(stage.name));
    m_description->Set(stage.stageType);
    m_target->Link(stage);
    m_story->Link(*m_race);
    m_boosters->LinkBoostersInfo(*owner, stage);
    ShowCar();
}

void UIRaceChoiceContext::TurnPage(int step)
{
    const std::vector<int> cars = CarServiceManager::GetOwnedCarIds();
    if (cars.empty())
        return;
    // With three cars, a step of -1 from the first gives (0 - 1 + 3) % 3 = 2, the last one. Adding
    // the count keeps the remainder from going negative for single steps.
    const int count = int(cars.size()), before = int(std::ranges::find(cars, CarSelection::GetRaceSelectedCarId()) - cars.begin());
    CarSelection::SetRaceSelectedCarId(cars[size_t((before + step + count) % count)]);
    ShowCar();
}

bool UIRaceChoiceContext::TryGoBack()
{
    // Leaving without a race gives the selected boosters back; StartRace does not pass through
    // here.
    m_boosters->ReturnAllSelectedBoosters();
    return true;
}

void UIRaceChoiceContext::ShowCar()
{
    const PlayerCarMetaVask* car = CarSelection::GetCarMeta(CarSelection::GetRaceSelectedCarId());
    // The subscriptions may call this before Link has set the race. Without a car the old one
    // stays on view.
    if (!car || !m_race)
        return;
    m_carInfo->SetCar(car);
    ShowCarPicture(*m_carPicture, car->id());
    m_rating->Link(car->id(), m_race->requiredRating(), m_race->ratingComparasionViewType());
}

void UIRaceChoiceContext::OpenCarChoice()
{
    // Nothing is returned from that screen: the pick arrives through CarSelection once it closes.
    owner->Push<UIRaceCarChoiceContext>().Link(m_race->GetMeta());
}

void UIRaceChoiceContext::StartRace()
{
    m_race->StartRace();
}

SCREEN_SAMPLE(UIRaceChoiceContext, New)
{
    CampaignsManager::OpenCampaignRaceChain(sample.Screens(), 500001, CampaignsIds::STORY, true);
}
