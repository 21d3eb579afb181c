#pragma once
// A list of races, and a car to drive them, standing on the road behind.
#include "engine/ui/Text.h"
#include "flow/ContextOwner.h"

class CarShow;
struct StageMetaVask;

class UIRaceChoiceContext : public BaseContext
{
public:
    void Awake() override;

protected:
    void OnActivate() override;

private:
    DESCRIBED;
    void AddStage(const StageMetaVask& stage);
    void ShowStage(const StageMetaVask& stage);
    void ChangeCar(int step);
    void NextCar() { ChangeCar(1); }
    void PreviousCar() { ChangeCar(-1); }
    void StartRace();
    void Quit();

    Ref<SceneObject> m_row{this, "row"};               // copied for each race
    Ref<Text> m_name{this, "stageName"}, m_kind{this, "stageKind"}, m_description{this, "stageDescription"};
    Ref<Text> m_carName{this, "carName"}, m_carRating{this, "carRating"};
    const StageMetaVask* m_stage = nullptr;
    Ref<CarShow> m_show;
    std::vector<Subscription> m_chosen;
};
