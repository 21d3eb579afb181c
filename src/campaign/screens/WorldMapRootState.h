#pragma once
// Where the player is between races. For now he chooses among the story's races here, and one of the cars.
#include "flow/BaseGameState.h"
#include "flow/ContextOwner.h"

class WorldMapRootState : public BaseGameState
{
public:
    static constexpr const char* sceneName = "Map";
    static void BuildScene();

    bool isSemanticRoot() const override { return true; }
    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
    void OnResume() override;

private:
    void ShowRaces();
    void MakeWayForGarage();

    Ref<SceneObject> m_backdrop;
    Subscription m_garageLoaded;
};
