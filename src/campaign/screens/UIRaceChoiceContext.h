#pragma once
// A list of races, and a car to drive them, standing on the road behind.
// Up and down choose the race, Q and E or the shoulder buttons one of the player's cars, Enter or A starts.
#include "economy/screens/items/BoostersChoiceFrame.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"
#include "garage/screens/CarWidgets.h"

class CarShow;
class RaceRow;
struct StageMetaVask;

class UIRaceChoiceContext : public BaseContext, public IPageTurner
{
public:
    void ShowStage(const StageMetaVask& stage);
    void StartRace();

    void Awake() override;
    void TurnPage(int step) override;
    bool TryGoBack() override;
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Hide; }

protected:
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }

private:
    DESCRIBED;
    void ShowCar();
    void OpenCarChoice();
    void OpenGarage();
    void OpenInventory();
    void OpenContainers();
    void Quit();
    RaceRow* SuggestedRow() const;

    Ref<SceneObject> m_row{this, "row"};               // copied for each race
    Ref<Text> m_name{this, "stageName"}, m_kind{this, "stageKind"}, m_description{this, "stageDescription"};
    Ref<CarInfoSetter> m_carInfo{this, "car"};
    Ref<BoostersChoiceFrame> m_boosters{this, "boosters"};
    std::vector<Ref<RaceRow>> m_rows;
    const StageMetaVask* m_stage = nullptr;
    Ref<CarShow> m_show;
    const PlayerCarMetaVask* m_shownCar = nullptr;
    std::vector<Subscription> m_subscriptions;
};
