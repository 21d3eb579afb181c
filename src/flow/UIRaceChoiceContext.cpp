/*
 * Lists the stages of one chain as toggles and lets the player leaf through the visible cars
 * before starting a race. Awake makes a row for each stage, and a toggle that goes on sets
 * m_stage, which StartRace hands over. The chosen car is kept in RaceContextData and not in the
 * screen, so it is found again at the next activation.
 */
#include "flow/UIRaceChoiceContext.h"
#include "campaign/Campaign.h"
#include "data/CarRecords.h"
#include "data/LocDB.h"
#include "data/StageRecords.h"
#include "engine/device/Window.h"
#include "engine/ui/Handlers.h"
#include "engine/ui/Toggle.h"
#include "flow/CarShow.h"
#include "flow/RaceFlow.h"
#include "race/Race.h"
#include "race/modes/BaseRace.h"

HANDLERS(UIRaceChoiceContext, HANDLER(NextCar), HANDLER(PreviousCar), HANDLER(StartRace), HANDLER(Quit));

namespace
{
// Picks the rows and is also handed over by StartRace, so the race remembered belongs to the chain
// listed.
constexpr int storyChain = 5000;

std::string KindText(const char* what, StageType type)
{
    std::string name = ToString(type);
    // The cast to unsigned char matters, since tolower is undefined for negative values other than
    // EOF.
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return LocDB::Get(fmt::format("#ui_race_{}_{}", what, name));
}
}

void UIRaceChoiceContext::Awake()
{
    m_row->SetActive(false);
    CarShow& show = NewObject("car show").Add<CarShow>();
    // When Init fails, the cars can still be changed, with their name and rating only.
    m_show = show.Init() ? &show : nullptr;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        if (stage.raceChainId == storyChain)
            AddStage(stage);
}

void UIRaceChoiceContext::AddStage(const StageMetaVask& stage)
{
    SceneObject& row = Instantiate(*m_row, m_row->parent());
    row.SetActive(true);
    const auto write = [&row](const char* name, std::string_view text) { row.FindInChildren(name)->Get<Text>()->SetText(text); };
    write("number", std::to_string(stage.order));
    write("rowName", LocDB::Get(stage.name));
    write("rowKind", KindText("caption", stage.stageType));
    Toggle& toggle = *row.Get<Toggle>();
    toggle.SetInteractable(HasRaceMode(stage.stageType));
    // The handler keeps the record's address, so the record must outlive the subscription.
    m_chosen.push_back(toggle.changed.Subscribe([this, chosen = &stage](bool on)
    {
        if (on)
            ShowStage(*chosen);
    }));
    // The first row is chosen for want of another, and the row of the last stage takes over when
    // it comes. The handler is subscribed before this so that it can hear the change.
    if (&stage == RaceContextData::lastStage || !m_stage)
        toggle.SetOn(true);
}

void UIRaceChoiceContext::OnActivate()
{
    // A step of 0 keeps the remembered car and writes its texts.
    ChangeCar(0);
}

void UIRaceChoiceContext::ShowStage(const StageMetaVask& stage)
{
    m_stage = &stage;
    m_name->SetText(LocDB::Get(stage.name));
    m_kind->SetText(KindText("caption", stage.stageType));
    m_description->SetText(KindText("description", stage.stageType));
}

void UIRaceChoiceContext::ChangeCar(int step)
{
    std::vector<const PlayerCarMetaVask*> cars;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (car.isVisible)
            cars.push_back(&car);
    if (cars.empty())
        return;
    const auto chosen = std::ranges::find(cars, RaceContextData::raceCarId, &PlayerCarMetaVask::id);
    const int before = chosen == cars.end() ? 0 : int(chosen - cars.begin());
    // Adding the size keeps a step of -1 from going negative: with 5 cars, index 0 goes to 4, and
    // index 4 with step 1 goes to 0. An unknown id counts as index 0.
    const PlayerCarMetaVask& car = *cars[size_t(before + step + int(cars.size())) % cars.size()];
    RaceContextData::raceCarId = car.id();
    m_carName->SetText(car.name);
    m_carRating->SetText(std::to_string(car.baseRating));
    if (m_show)
        m_show->Show(car);
}

void UIRaceChoiceContext::StartRace()
{
    // LoadRace takes no arguments, so the choice is stored first.
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(*m_stage), storyChain);
    LoadRace();
}

void UIRaceChoiceContext::Quit()
{
    RequestQuit();
}
