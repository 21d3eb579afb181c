/*
 * Shows cars as cards in one scrolled row, grouped by class, and keeps the tabs in step with it.
 * Filling hides the old cards, shows or makes a card for each given car, and then rebuilds the
 * tabs from the classes that have a visible card. Cards stay in pools by car id and are hidden,
 * not destroyed. After that LateUpdate picks the tab, from the focus when it changes and otherwise
 * from the scroll position.
 */
#include "garage/screens/UICarsViewer.h"
#include "campaign/StageMetaWrapper.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/LayoutFile.h"

DESCRIBE(CarClassTabContent, STORED_AS("CarClassTabContent"));
TEMPLATE_COMPONENT(CarClassTabContent);
DESCRIBE(UICarsViewer, STORED_AS("UICarsViewer"));
TEMPLATE_COMPONENT(UICarsViewer);
HANDLERS(UICarsViewer, HANDLER(OnTab));

static std::string NameOfCarClass(int carClass)
{
    return FormatText(LocDB::Get("#garage_class"), carClass);
}

void CarClassTabContent::Link(int ofClass)
{
    carClass = ofClass;
    m_caption->SetText(NameOfCarClass(ofClass));
    // Asks for the cards' own active flags, which do not depend on this object being hidden, so a
    // class can come back once it has a card again.
    object().SetActive(std::ranges::any_of(m_cards->children(), &SceneObject::activeSelf));
}

// Filling

SceneObject& UICarsViewer::CardsOfClass(CarClass carClass)
{
    // Class 0 or less goes in with class 1. Contents are made without gaps to keep index = class -
    // 1: a first car of class 3 makes contents for 1, 2 and 3, and those without cards are hidden
    // by Link.
    const size_t index = size_t(std::max(int(carClass), 1) - 1);
    while (m_carClassContents.size() <= index)
        m_carClassContents.emplace_back(NewWidget("carClass", *m_content).Get<CarClassTabContent>());
    return m_carClassContents[index]->cards();
}

template<class Card>
Card& UICarsViewer::ShowCard(std::map<int, Ref<Card>>& pool, const char* style, Signal<const PlayerCarMetaVask&> Card::*picked,
                             const PlayerCarMetaVask& car)
{
    Ref<Card>& card = pool[car.id()];
    if (!card)
    {
        card = NewWidget(style, CardsOfClass(car.carClass), fmt::format("car{}", car.id())).Get<Card>();
        (card.get()->*picked).Add([this](const PlayerCarMetaVask& chosen) { SelectCarEvent.Raise(chosen); });
    }
    // Moving each card to the end puts a class in the order of the calls, also for cards kept from
    // an earlier filling.
    card->object().SetSiblingIndex(INT_MAX);
    card->object().SetActive(true);
    return *card;
}

void UICarsViewer::FillGarageCar()
{
    Clear();
    CarUtils::Cars cars = CarUtils::GetCarsMetaVask(CarServiceManager::currentVisibleCarsIds());
    std::ranges::stable_sort(cars, {}, &PlayerCarMetaVask::sort);
    for (const PlayerCarMetaVask* car : cars)
        ShowCard(m_garageCards, "carTileCard", &CarTileCard::CarClickEvent, *car).LinkToCar(*car);
    UpdateTabs();
}

void UICarsViewer::FillRaceCar(std::span<const PlayerCarMetaVask* const> cars, const std::shared_ptr<const StageMetaWrapper>& race,
                               const std::function<void(RaceCarChoiceCard&)>& setupCard)
{
    Clear();
    const RaceChainMetaVask* raceChain = BaseModel::GetById<RaceChainMetaVask>(race->GetMeta().raceChainId);
    for (const PlayerCarMetaVask* car : cars)
    {
        RaceCarChoiceCard& card = ShowCard(m_raceCards, "raceCarCard", &RaceCarChoiceCard::SelectEvent, *car);
        card.Link(*car, race, raceChain);
        if (setupCard)
            setupCard(card);
    }
    UpdateTabs();
}

void UICarsViewer::Clear()
{
    for (const Ref<CarClassTabContent>& content : m_carClassContents)
        for (SceneObject* card : content->cards().children())
            card->SetActive(false);
    // Makes LateUpdate take the focused card as new after a refill, even if it is the same one,
    // and choose its tab among the rebuilt ones.
    m_focused = nullptr;
}

void UICarsViewer::UpdateGarageCarSelection(int carId)
{
    for (const auto& [id, card] : m_garageCards)
        card->SetCardSelected(id == carId);
    if (m_garageCards.contains(carId))
        Focus::Set(&m_garageCards[carId]->object());
}

void UICarsViewer::UpdateRaceCarSelection(int carId)
{
    for (const auto& [id, card] : m_raceCards)
        card->SetSelection(id == carId);
    if (m_raceCards.contains(carId))
        Focus::Set(&m_raceCards[carId]->object());
}

// Tabs

void UICarsViewer::UpdateTabs()
{
    m_shownContents.clear();
    std::vector<std::string> names;
    for (int carClass = 1; const Ref<CarClassTabContent>& content : m_carClassContents)
    {
        // Link comes first, as it decides whether the content is active. The class number counts
        // hidden contents too, but the tabs do not: with cards in classes 1 and 3 only, the tab
        // with index 1 is class 3.
        content->Link(carClass++);
        if (!content->object().activeSelf())
            continue;
        m_shownContents.push_back(content);
        names.push_back(NameOfCarClass(content->carClass));
    }
    m_tabs->SetTabs(names);
}

void UICarsViewer::OnTab(int index)
{
    CarClassTabContent& content = *m_shownContents.at(size_t(index));
    Focus::Set(&content.cards());
    // The 0.2 s fit into the 0.35 s that LateUpdate grants after a change of focus, so the classes
    // passed on the way do not select their tabs.
    m_scroll->ScrollTo(RectOf(content), 0.2f);
}

// The tab follows the focus; while the player scrolls the row himself, it follows the row.
void UICarsViewer::LateUpdate()
{
    constexpr float ownScrolling = 0.35f;              // seconds
    const float scrollValue = m_scroll->normalizedPosition().x;
    if (SceneObject* focused = Focus::Get(); focused && m_focused != focused)
    {
        m_focused = focused;
        m_isSettled = false;
        m_settledAt = Time::UnscaledNow() + ownScrolling;
        SelectTabOf(*focused);
    }
    const bool isMoving = std::abs(scrollValue - std::exchange(m_oldScrollValue, scrollValue)) > 0.001f;
    // A row that moves because of a new focus must not choose tabs. With the focus set at 10 s,
    // movement counts as the player's own only after the row has been seen at rest later than
    // 10.35 s.
    if (isMoving && m_isSettled)
        SelectTabAt(scrollValue);
    else if (!isMoving && Time::UnscaledNow() > m_settledAt)        // not before it rests: a frame may have taken longer
        m_isSettled = true;
}

void UICarsViewer::SelectTabOf(const SceneObject& card)
{
    const auto found = std::ranges::find(m_shownContents, card.GetInParents<CarClassTabContent>(), &Ref<CarClassTabContent>::get);
    if (found != m_shownContents.end())
        m_tabs->Select(int(found - m_shownContents.begin()));
}

// The whole way of the row leads from the start of the first class to the middle of the last.
void UICarsViewer::SelectTabAt(float scrollValue)
{
    std::vector<float> ends;
    for (const Ref<CarClassTabContent>& content : m_shownContents)
        ends.push_back((ends.empty() ? 0 : ends.back()) + RectOf(*content).size().x);
    if (ends.empty())
        return;
    // For widths 400, 600 and 200 the ends are 400, 1000 and 1200, and the whole way is 1100. Half
    // of it is 550, which lies before 1000 and gives index 1; all of it is 1100 and gives index 2,
    // still inside the last class.
    const float point = scrollValue * (ends.back() - RectOf(*m_shownContents.back()).size().x / 2);
    m_tabs->Select(int(std::ranges::upper_bound(ends, point) - ends.begin()));
}
