#pragma once
// The race as the player sees it: how fast, which place, how far, how long. It also pauses the race.
#include "data/rules/StageKinds.h"
#include "driving/input/GameRaceInputAction.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"
#include "raceui/CarDashboard.h"
#include "raceui/LaneRadars.h"
#include "raceui/NonAllocCountdownTimer.h"
#include "raceui/RaceGoal.h"
#include "raceui/RearRadars.h"

class BaseCar;
class RaceManager;
class UIInputControl;

class UIRaceWindowContext : public BaseContext
{
public:
    static inline Ref<UIRaceWindowContext> instance;   // empty outside a race

    void Pause();                                      // shows the menu, unless the race has ended
    bool SafePause();                                  // not while the interface is locked or a lesson holds the player
    void OnClickCameraButton();                        // the next camera
    void SetRaceProgress(int progress);                // percent
    void CreateRadar(BaseCar& car) { m_rearRadars->CreateRadar(car); }     // race modes raise RadarWantedEvent for it
    void DeleteRadar(BaseCar& car) { m_rearRadars->DeleteRadar(car); }

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool IsBlockingGoingBack(bool) override { return true; }
    bool TryGoBack() override;

    void Awake() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;

protected:
    void OnActivate() override;
    void OnDeactivate() override;

private:
    DESCRIBED;
    void MarkTargets();
    void ListenToRace();
    void OnRaceStarted();
    void OnRaceEnded();

    void ShowWhatRaceNeeds();
    void UpdatePosition(const RaceManager& race);
    void UpdateTime(const RaceManager& race);
    void ShowControls(bool show);
    void MakeRoomForControls();

    void HearKeys();
    void OnClickPauseButton() { Pause(); }
    void OnFastControlsButton();
    void OnGamepadConnectionChanged();
    void SetRespawnButtonVisible(bool on);
    void OnResetCarToTrack();
    void StartEasyDrive();
    void OnEasyDriveToggle(bool on);
    void ApplyEasyDrive();

    // How he stands. BoosterSigns, UIRaceTricks and the like look after themselves
    Ref<NonAllocCountdownTimer> m_countdownTimer{this, "countdownTimer"};
    Ref<SceneObject> m_placePanel{this, "placePanel"};
    Ref<Text> m_positionText{this, "progressTextPro"};
    Ref<SceneObject> m_leftPanel{this, "leftPanel"};                       // how much of the road is done
    Ref<Text> m_trackProgressText{this, "trackProgressTextPro"};
    Ref<Image> m_trackProgressBar{this, "trackProgressBar"};
    Ref<RaceGoal> m_goal{this, "goal"};
    Ref<SceneObject> m_racePointsCounter{this, "racePointsCounter"};
    Ref<Text> m_target{this, "target"};
    Ref<CarDashboard> m_carDashboard{this, "carDashboard"};

    // Where the others are
    Ref<RearRadars> m_rearRadars{this, "rearRadars"};
    Ref<LaneRadarsPanel> m_laneRadarsPanel{this, "laneRadarsPanel"};

    // What he may press
    Ref<SceneObject> m_pauseButton{this, "pauseButton"}, m_cameraButton{this, "cameraButton"};
    Ref<SceneObject> m_fastControlsButton{this, "fastControlsButton"}, m_respawnButton{this, "respawnButton"};
    Ref<Toggle> m_easyDriveToggle{this, "easyDriveToggle"};
    Ref<CanvasGroup> m_controlsBanner{this, "controlsBanner"};             // that of the start stays a little longer
    Ref<UIInputControl> m_inputControl;                                    // pedals and wheel on the screen
    Fresh<std::unique_ptr<GameRaceInputAction>> m_keys;

    bool m_isAlreadyActivated = false, m_raceEnded = false;
    float m_dashboardMoved = 0;                        // units from the corner, to the left negative
    StageKind::Clock m_clock = StageKind::Clock::None;
    Subscriptions m_subscriptions;
    Subscription m_easyDriveSwitched;                  // from the start to the end of the race
    Subscription m_gamepad;                            // while it is shown
};
