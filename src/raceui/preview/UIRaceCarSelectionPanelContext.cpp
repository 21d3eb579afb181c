/*
 * Lets the player pick a car for a race. Link takes the race and its cars and fills texts and
 * cards; activation subscribes to picks and purchases and fills the cards again, as deactivation
 * clears them. A pick is remembered where allowed, then either goes to the override action or
 * closes the screen.
 */
#include "raceui/preview/UIRaceCarSelectionPanelContext.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "economy/EconomyEvents.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/Flow.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "race/RivalSelection.h"
#include "raceui/RaceTexts.h"
#include "raceui/preview/RaceCarChoice.h"

HANDLERS(UIRaceCarSelectionPanelContext, HANDLER(OnGarageButton));

void UIRaceCarSelectionPanelContext::Link(std::shared_ptr<StageMetaWrapper> race, std::vector<const PlayerCarMetaVask*> cars,
                                          int campaignId, int ownCarId)
{
    // Link drops the override and the earlier pick, so a screen used again starts fresh. A caller
    // with an action of its own must set it after Link.
    m_overrideOnSelectCarAction = {};
    m_selectedCarMeta = nullptr;
    m_race = std::move(race);
    m_cars = std::move(cars);
    m_campaignId = campaignId;
    m_ownCarId = ownCarId;
    RaceContextData::RememberRace(m_race, campaignId); // the cards ask for it
    UpdateTexts();
    UpdateCars();
    GameStoryManager::ProcessRaceCarSelection(*m_race, m_cars);
}

void UIRaceCarSelectionPanelContext::OnActivate()
{
    m_carPicked = m_carsViewer->SelectCarEvent.Subscribe([this](const PlayerCarMetaVask& car) { OnSelectCar(car); });
    // Buying a car while the screen is open changes what the cards show, so they are filled anew.
    m_carPurchased = GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](auto&) { UpdateCars(); });
    m_garageButton->SetActive(IsOnWorldMap());         // not while a race waits
    UpdateCars();
}

void UIRaceCarSelectionPanelContext::OnDeactivate()
{
    m_carPicked.End();
    m_carPurchased.End();
    m_carsViewer->Clear();
}

void UIRaceCarSelectionPanelContext::UpdateTexts()
{
    std::string caption = RaceName();
    if (CampaignsIds::IsStoryCampaign(m_campaignId))
        caption = fmt::format("{}: {}  ·  {}", LocDB::Get("#ui_chapter"),
                              ChapterManager::Story().GetChaptersProgressString(m_race->raceChainId()), caption);
    m_heading->Set(caption, LocDB::Get("#preview_choose_car"));
    m_racePreviewPanel->Link(m_race->raceChainId());

    const RaceType type = m_race->raceType();
    // Hidden when the race asks for no rating or its type ignores ratings.
    m_stageRating->object().SetActive(m_race->requiredRating() > 0 && !RatingUtility::IsRatingIgnoredForRaceType(type));
    m_stageRating->SetText(FormatText(LocDB::Get("#preview_stage_rating"), m_race->requiredRating()));
    const char* advice = type == RaceType::RandomRace ? "#special_random_note" : "#ui_car_selection_rating_description";
    m_descriptionText->object().SetActive(type != RaceType::FreeRace);
    // A class limit takes the place of the general advice.
    m_descriptionText->SetText(m_race->maxCarClass == CarClass::None ? LocDB::Get(advice) : MaxCarClassText(int(m_race->maxCarClass)));
}

void UIRaceCarSelectionPanelContext::UpdateCars()
{
    // Activation may come before Link; the cards are then filled by Link.
    if (!m_race)
        return;
    m_carsViewer->FillRaceCar(m_cars, m_race);
    // The mark goes to the car picked here, else the caller's own car, else the one ChooseRaceCar
    // finds, and only when all give -1 to the last one selected for races.
    int carId = m_selectedCarMeta ? m_selectedCarMeta->id() : m_ownCarId;
    if (carId == -1)
        carId = ChooseRaceCar(*m_race, m_campaignId).carId;    // as the race's page shows it: the chosen one may not be allowed
    m_carsViewer->UpdateRaceCarSelection(carId != -1 ? carId : CarSelection::GetRaceSelectedCarId());
}

void UIRaceCarSelectionPanelContext::OnSelectCar(const PlayerCarMetaVask& car)
{
    // Picking the same car again does nothing. The car marked at the start is not stored as
    // picked, so a first tap on it still counts and closes the screen.
    if (std::exchange(m_selectedCarMeta, &car) == &car)
        return;
    // A hardcoded car, or a choice made for a caller's own car, must not replace the player's
    // usual selection. The second argument tells whether the race names a car itself.
    if (!car.isHardCodedCar && m_ownCarId == -1)
        CarSelection::SetRaceSelectedCarId(car.id(), m_race->hardcodedCarId() != -1);
    m_carsViewer->UpdateRaceCarSelection(car.id());
    // With an override the screen stays open, and closing it is left to that action.
    if (m_overrideOnSelectCarAction)
        m_overrideOnSelectCarAction(&car);
    else
        owner->Hide(*this);
}

void UIRaceCarSelectionPanelContext::OnGarageButton()
{
    WorldMapRootState::OpenGarage();
}
