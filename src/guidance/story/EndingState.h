#pragma once
// The end of the story. Two cars stand side by side on the last road while its keeper hands over his key. Then a film goes back along
// all seven roads, in the cars that the player has won and with the races that he has driven there. Its shots are in
// content/Cutscenes/Ending.json.
#include "data/records/StageRecords.h"
#include "engine/cameratracks/CameraTrack.h"
#include "flow/BaseGameState.h"

struct EndingShot
{
    int stage = 0;                                     // whose road it is; its first rival drives along
    std::string scene;                                 // the light
    std::string line;                                  // what has become of the keeper
    CameraTrack film;                                  // round the player's car
};

class EndingState : public BaseGameState
{
public:
    static constexpr const char* sceneName = "Texas2Dusk";

    void PlayFilm();                                   // once all is said; it ends on the map
    void Leave();

    static bool IsMissed(int wonStageId);              // he won the last race before the story had an end

    bool isNonReturnable() const override { return true; }
    void OnInit() override { clearUiBySceneNewSceneLoad = false; }     // the words outlast the change of roads
    void OnEnter() override;
    void OnExit() override;

private:
    Task Film();
    bool Build(const EndingShot& shot, int carId, bool isParked);

    StageMetaVask m_stage;
    Task m_film;
    Subscription m_sceneGoes;
    std::function<void()> m_restoreRace;               // who comes to the map finds the race that he has really driven last
};
