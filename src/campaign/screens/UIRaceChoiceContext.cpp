#include "campaign/screens/UIRaceChoiceContext.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/CarShow.h"
#include "campaign/screens/UIRaceCarChoiceContext.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "data/rules/StageRules.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/device/Window.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "race/RaceSummary.h"
#include "race/modes/BaseRace.h"
#include "raceui/RaceFlow.h"

HANDLERS(UIRaceChoiceContext, HANDLER(OpenCarChoice), HANDLER(OpenGarage), HANDLER(OpenInventory), HANDLER(OpenContainers),
         HANDLER(StartRace), HANDLER(Quit));

// One race of the list. Keys choose it by coming to it, the mouse by a click.
class RaceRow : public Toggle
{
public:
    const StageMetaVask* stage = nullptr;

    void Link(UIRaceChoiceContext& screen, const StageMetaVask& race)
    {
        m_screen = screen;
        stage = &race;
        m_number->SetText(std::to_string(race.order));
        m_name->SetText(LocDB::Get(race.name));
        m_kind->SetText(StageUtils::GetStageCaption(race.stageType));
    }

    void ShowProgress()
    {
        const bool isLocked = StagesAvailability::IsLocked(*stage);
        SetInteractable(!isLocked && HasRaceMode(stage->stageType));
        m_locked->SetActive(isLocked);
        m_won->SetActive(StagesAvailability::IsCompleted(*stage));
    }

    void ShowDifficulty(int carRating)
    {
        const StageDifficultyMeta* difficulty = GetDifficulty(carRating, GetValidRequiredRating(stage, RaceType::Race));
        if (!difficulty || !interactable())
            return;
        m_difficulty->SetText(difficulty->GetLocDifficulty());
        m_difficulty->SetColor(Lerp(difficulty->color, Color{1, 1, 1, 1}, 0.25f));     // lighter, on the dark row
    }

    void Choose()
    {
        if (!interactable())
            return;
        SetOn(true);
        m_screen->ShowStage(*stage);
    }

    void OnFocus(bool focused) override
    {
        if (focused && Focus::LastDevice() != MenuDevice::Mouse)   // on its way to the start button it passes other rows
            Choose();
    }

    void OnClick(const Touch&) override { Choose(); }

    void OnSubmit() override
    {
        Choose();
        m_screen->StartRace();
    }

private:
    Ref<UIRaceChoiceContext> m_screen;
    Ref<Text> m_number{this, "number"}, m_name{this, "rowName"}, m_kind{this, "rowKind"}, m_difficulty{this, "difficulty"};
    Ref<SceneObject> m_locked{this, "locked"}, m_won{this, "won"};
};

void UIRaceChoiceContext::Awake()
{
    m_row->SetActive(false);
    CarShow& show = NewObject("car show").Add<CarShow>();
    m_show = show.Init() ? &show : nullptr;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        if (stage.raceChainId != CampaignsIds::STORY)
            continue;
        SceneObject& row = Instantiate(*m_row, m_row->parent());
        m_rows.emplace_back(row.Add<RaceRow>())->Link(*this, stage);
        row.SetActive(true);
    }
}

void UIRaceChoiceContext::OnActivate()
{
    for (const Ref<RaceRow>& row : m_rows)
        row->ShowProgress();
    const int chosenInGarage = Economy::lastSelectedCarId();
    CarSelection::SetRaceSelectedCarId(Economy::IsCarOwned(chosenInGarage) ? chosenInGarage : CarUtils::GetFirstOwnedCarId());
    ShowCar();
    // A screen that closes may have changed the car, and a part or a better car may arrive at any time.
    const auto showCar = [this](auto&&...) { ShowCar(); };
    m_subscriptions.push_back(owner->ShownStackChangedEvent.Subscribe(showCar));
    m_subscriptions.push_back(Service<UpgradeService>().UpgradeInstalledEvent.Subscribe(showCar));
    m_subscriptions.push_back(GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe(showCar));
    if (RaceRow* row = SuggestedRow())
    {
        row->Choose();
        Focus::Set(&row->object());
    }
}

// The race that was driven last; after a win the one behind it.
RaceRow* UIRaceChoiceContext::SuggestedRow() const
{
    const RaceSummary* last = RaceSummary::current.get();
    const bool isWon = last && last->isCompletionSuccessful && last->stageId == RaceContextData::lastStageId();
    RaceRow* suggested = nullptr;
    for (const Ref<RaceRow>& row : m_rows)
    {
        const bool comesNext = isWon && suggested && suggested->stage == RaceContextData::lastStage;
        if (row->interactable() && (!suggested || comesNext || row->stage == RaceContextData::lastStage))
            suggested = row.get();
    }
    return suggested;
}

void UIRaceChoiceContext::ShowStage(const StageMetaVask& stage)
{
    m_stage = &stage;
    m_name->SetText(LocDB::Get(stage.name));
    m_kind->SetText(fmt::format("{}  ·  {} {}", StageUtils::GetStageCaption(stage.stageType), LocDB::Get("#race_choice_rating"),
                                GetValidRequiredRating(&stage, RaceType::Race)));
    m_description->SetText(StageUtils::GetStageDescription(stage.stageType));
    m_boosters->LinkBoostersInfo(*owner, stage);
}

void UIRaceChoiceContext::TurnPage(int step)
{
    const std::vector<int> cars = CarServiceManager::GetOwnedCarIds();
    if (cars.empty())
        return;
    const int count = int(cars.size()), before = int(std::ranges::find(cars, CarSelection::GetRaceSelectedCarId()) - cars.begin());
    CarSelection::SetRaceSelectedCarId(cars[size_t((before + step + count) % count)]);
    ShowCar();
}

void UIRaceChoiceContext::ShowCar()
{
    const PlayerCarMetaVask* car = CarSelection::GetCarMeta(CarSelection::GetRaceSelectedCarId());
    if (!car)
        return;
    m_carInfo->SetCar(car);
    for (const Ref<RaceRow>& row : m_rows)
        row->ShowDifficulty(Economy::GetOveralCarRating(car->id()));
    if (m_show && car != std::exchange(m_shownCar, car))
        m_show->Show(*car);
    if (GarageButton* button = owner->canvas->object().GetInChildren<GarageButton>())
        button->Link(car);
}

void UIRaceChoiceContext::OpenCarChoice()
{
    owner->Push<UIRaceCarChoiceContext>().Link(*m_stage);
}

void UIRaceChoiceContext::OpenGarage()
{
    Garage::Open();
}

void UIRaceChoiceContext::OpenInventory()
{
    ItemScreens::ShowInventory(*owner);
}

void UIRaceChoiceContext::OpenContainers()
{
    ItemScreens::ShowContainers(*owner);
}

void UIRaceChoiceContext::StartRace()
{
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(*m_stage), CampaignsIds::STORY);
    LoadRace();
}

bool UIRaceChoiceContext::TryGoBack()
{
    Quit();
    return true;
}

void UIRaceChoiceContext::Quit()
{
    UIModalWindowContext::Show("#race_choice_quit_question", {}, "#ui_quit", "#ui_cancel", RequestQuit);
}

SCREEN_SAMPLE(UIRaceChoiceContext, New) {}             // the game starts on it
