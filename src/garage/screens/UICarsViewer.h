#pragma once
// Cards of cars in one long row, class by class, under tabs that lead to each class. Style "carsViewer".
#include "engine/ui/controls/ScrollView.h"
#include "garage/screens/CarChoiceCards.h"

enum class CarClass : int;

// The cards of one class, under its name.
class CarClassTabContent : public Component
{
public:
    int carClass = 0;

    void Link(int ofClass);                            // hides itself when it has no card
    SceneObject& cards() const { return *m_cards; }

private:
    Ref<Text> m_caption{this, "classCaption"};
    Ref<SceneObject> m_cards{this, "classCards"};
};

class UICarsViewer : public Component
{
public:
    Signal<const PlayerCarMetaVask&> SelectCarEvent;

    // A card is kept for its car, so the focus stays where it is when the list is filled again.
    void FillGarageCar();
    void FillRaceCar(std::span<const PlayerCarMetaVask* const> cars, const std::shared_ptr<const StageMetaWrapper>& race,
                     const std::function<void(RaceCarChoiceCard&)>& setupCard = {});
    void Clear();

    void UpdateGarageCarSelection(int carId);          // both mark that car's card and go to it
    void UpdateRaceCarSelection(int carId);

    void OnTab(int index);
    void LateUpdate() override;

private:
    template<class Card>
    Card& ShowCard(std::map<int, Ref<Card>>& pool, const char* style, Signal<const PlayerCarMetaVask&> Card::*picked,
                   const PlayerCarMetaVask& car);
    SceneObject& CardsOfClass(CarClass carClass);
    void UpdateTabs();
    void SelectTabOf(const SceneObject& card);
    void SelectTabAt(float scrollValue);

    Ref<TabBar> m_tabs{this, "classTabs"};
    Ref<ScrollView> m_scroll{this, "cars"};
    Ref<SceneObject> m_content{this, "content"};
    std::vector<Ref<CarClassTabContent>> m_carClassContents;           // class 1 first
    std::vector<Ref<CarClassTabContent>> m_shownContents;              // one for each tab
    std::map<int, Ref<CarTileCard>> m_garageCards;                     // both by car
    std::map<int, Ref<RaceCarChoiceCard>> m_raceCards;
    Ref<SceneObject> m_focused;
    float m_oldScrollValue = 0;
    double m_settledAt = 0;                            // unscaled time until which it scrolls by itself, to the focus
    bool m_isSettled = false;
};
