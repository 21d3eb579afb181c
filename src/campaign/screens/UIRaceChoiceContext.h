#pragma once
// A list of races, and a car to drive them, standing on the road behind.
// Up and down choose the race, left and right the car, Enter or A starts.
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"

class CarShow;
class RaceRow;
struct StageMetaVask;

class UIRaceChoiceContext : public BaseContext
{
public:
    void ShowStage(const StageMetaVask& stage);
    void ChangeCar(int step);
    void StartRace();

    void Awake() override;
    bool TryGoBack() override;

protected:
    void OnActivate() override;

private:
    DESCRIBED;
    void NextCar() { ChangeCar(1); }
    void PreviousCar() { ChangeCar(-1); }
    void Quit();
    RaceRow* SuggestedRow() const;

    Ref<SceneObject> m_row{this, "row"};               // copied for each race
    Ref<Text> m_name{this, "stageName"}, m_kind{this, "stageKind"}, m_description{this, "stageDescription"};
    Ref<Text> m_carName{this, "carName"}, m_carRating{this, "carRating"};
    std::vector<Ref<RaceRow>> m_rows;
    const StageMetaVask* m_stage = nullptr;
    Ref<CarShow> m_show;
};
