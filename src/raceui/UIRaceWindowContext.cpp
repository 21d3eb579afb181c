/*
 * Runs the player's view of a race: it fills the displays, hears keys and buttons, and holds or
 * releases the race. Awake subscribes to the race's events, activation picks the displays for the
 * kind of race, and Update refreshes them from the race manager. A pause has two halves: Pause or
 * the controls button holds the race and covers this window, and OnActivate releases it when the
 * window returns. m_raceEnded is set at the end of the race and from then on blocks pausing, keys
 * and the respawn button.
 */
#include "raceui/UIRaceWindowContext.h"
#include "core/DependencyInjector.h"
#include "core/Service.h"
#include "core/Waits.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarResetToTrack.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/ai/RezoAICarAgent.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/UIInputControl.h"
#include "engine/Tween.h"
#include "engine/input/Input.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/GameManager.h"
#include "flow/GameUI.h"
#include "flow/UIUtils.h"
#include "foundation/ObjectExtensions.h"
#include "guidance/Guidance.h"
#include "persistence/GuidanceSaveData.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/StandInDriver.h"
#include "raceui/CarMarkers.h"
#include "raceui/PauseScreens.h"
#include "raceui/RacePointWidgets.h"
#include "raceui/RaceTexts.h"
#include "render/CameraSwitch.h"
#include "settings/Settings.h"

HANDLERS(UIRaceWindowContext, HANDLER(OnClickPauseButton), HANDLER(OnClickCameraButton), HANDLER(OnResetCarToTrack),
         HANDLER(OnFastControlsButton));

// Coming and going

void UIRaceWindowContext::Awake()
{
    instance = this;
    m_keys = std::make_unique<GameRaceInputAction>(GameRaceInputAction::Keyboard);
    m_easyDriveToggle->object().SetActive(RaceContextData::ShowEasyDrive().value_or(false));
    MarkTargets();
    ListenToRace();
}

// Badges over rivals and ghosts, and a sign over the next race point.
void UIRaceWindowContext::MarkTargets()
{
    // Without a race context there are no cars to mark, and the loops below would have nothing to
    // read.
    if (!RaceGameCtx::instance)
        return;
    for (const Ref<RivalCar>& rival : RaceGameCtx::instance->carsManager->rivals)
        AddCarMarker(*rival->baseCar);
    for (const RacerCarRaceInfo& racer : RaceGameCtx::instance->racers)
        if (racer.baseCar().isGhost)
            AddCarMarker(racer.baseCar());
    if (Info(RaceContextData::lastStageType()).hasRacePoints)
        NewScreen<RacePointMarker>(NewObject("next point"));
}

void UIRaceWindowContext::ListenToRace()
{
    m_subscriptions += GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { OnRaceStarted(); });
    m_subscriptions += GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { OnRaceEnded(); });
    // Rivals that join after Awake were not there for MarkTargets, so they get their badge here.
    m_subscriptions += GlobalEventSystem<RivalJoinedEvent>::Subscribe([](auto& event) { AddCarMarker(*event.racerCar->baseCar); });
    m_subscriptions += GlobalEventSystem<PauseRequestedEvent>::Subscribe([this](auto&)
    {
        CoroutineUtilities::CallOnNextFrame(*this, [this] { Pause(); });       // in menus the same button may mean "back"
    });
    m_subscriptions += GlobalEventSystem<NextCameraRequestedEvent>::Subscribe([this](auto&)
    {
        // The event is global and also arrives while a menu covers this window; the camera must
        // not change then.
        if (isActive())
            OnClickCameraButton();
    });
    m_subscriptions += GlobalEventSystem<SuggestRespawnToPlayerEvent>::Subscribe([this](auto& event)
    {
        SetRespawnButtonVisible(event.suggestOn);
    });
    m_subscriptions += GlobalEventSystem<PlayerCarUpsideDownEvent>::Subscribe([this](auto& event)
    {
        // A car on its roof gets the button once its reset progress has reached the tuned ratio.
        // The news that it is upright again passes at any progress and hides the button at once.
        if (!event.upsideDown || event.resetProgress >= GlobalParams::instance().resetParams.upsideDownShowButtonRatio)
            SetRespawnButtonVisible(event.upsideDown);
    });
}

void UIRaceWindowContext::OnActivate()
{
    ShowControls(!m_raceEnded);
    InputControlManager::EnableWithOverrides(*m_keys);
    // The exchange gives the old value, so the first activation skips this and leaves the race's
    // own start alone; later ones release the race.
    if (std::exchange(m_isAlreadyActivated, true))
        SetRacePaused(false);                          // it comes back from the pause
    ShowWhatRaceNeeds();
    // The offer does not outlive a pause; the next respawn or upside-down event brings it back.
    m_respawnButton->SetActive(false);
    // The controls have just taken the gears back, and their page may have switched it.
    if (m_easyDriveSwitched)
    {
        m_easyDriveToggle->SetOnQuietly(RaceContextData::IsEasyDriveActive());
        ApplyEasyDrive();
    }
    m_gamepad = InputControlManager::GamepadConnectionChangedEvent.Subscribe([this](const InputDevice&, bool)
    {
        OnGamepadConnectionChanged();
    });
    TutorialHelper::ProcessRaceWindowOpened(owner);
}

// Each kind of race has displays of its own.
void UIRaceWindowContext::ShowWhatRaceNeeds()
{
    const StageType type = RaceContextData::lastStageType();
    const StageKind& kind = Info(type);
    const RaceManager* race = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
    // The player is one of the active racers, so it takes two of them for a place to mean
    // anything.
    const bool hasRivals = race && race->activeRacersCount() >= 2 && !kind.isOpenEnded;
    // With no clock the timer is hidden here and UpdateTime leaves early.
    m_clock = RaceGameCtx::instance ? Info(RaceGameCtx::instance->stageMeta->stageType).clock : StageKind::Clock::None;
    m_countdownTimer->object().SetActive(m_clock != StageKind::Clock::None);
    m_placePanel->SetActive(hasRivals && !RaceGameCtx::IsPoliceMode() && !RaceGameCtx::IsMultiplayer());
    m_leftPanel->SetActive(!kind.isOpenEnded);
    m_goal->Link(kind.goal);
    m_racePointsCounter->SetActive(kind.hasRacePoints);
    m_target->SetText(RaceTarget());
    m_laneRadarsPanel->Link(type);
}

void UIRaceWindowContext::OnDeactivate()
{
    ShowControls(false);
    if (m_keys)
        m_keys->Car.Disable();
    m_gamepad.End();
}

void UIRaceWindowContext::OnRaceStarted()
{
    constexpr float bannerTime = 4, fadeTime = 0.5f;   // seconds
    StartEasyDrive();
    // In a race of the league the rivals stand there.
    m_controlsBanner->object().SetActive(!PlayerCar::isDrivenByAI && TutorialHelper::IsComplete(TutorialKeys::TutorialStage1) &&
                                         !RaceContextData::IsStageType(StageType::Multiplayer));
    // The banner stays 4 s, fades for 0.5 s and is then switched off, since alpha 0 alone would
    // leave the object active.
    TweenAlpha(*m_controlsBanner, 0, fadeTime).Delay(bannerTime).OnEnd([this] { m_controlsBanner->object().SetActive(false); });
}

void UIRaceWindowContext::ShowControls(bool show)
{
    // Looked up when first needed and tried again at the next call if it was not found; the users
    // of the pointer therefore check it.
    if (!m_inputControl)
        m_inputControl = DependencyInjector::Resolve<UIInputControl>();
    if (m_inputControl)
        m_inputControl->object().SetActive(show && !PlayerCar::isDrivenByAI);
}

void UIRaceWindowContext::OnRaceEnded()
{
    // Set before anything is hidden, because SetRespawnButtonVisible, HearKeys and Pause test it
    // and a late event could otherwise bring a button back.
    m_raceEnded = true;
    for (SceneObject* button : {&*m_pauseButton, &*m_cameraButton, &*m_fastControlsButton, &*m_respawnButton})
        button->SetActive(false);
    m_easyDriveToggle->object().SetActive(false);
    m_rearRadars->object().SetActive(false);
    m_laneRadarsPanel->object().SetActive(false);
    m_easyDriveSwitched.End();
    const RacerCarRaceInfo* player = RaceGameCtx::instance->raceManager->GetPlayerCarRaceInfo();
    // Update no longer writes progress by now, so this value stays. Who failed or did not arrive
    // keeps the last figure he had.
    if (player && player->finished() && !player->failed)
        SetRaceProgress(100);
}

// What changes as the race goes on

void UIRaceWindowContext::Update()
{
    // The player's car or the race manager may be absent, in which case nothing is refreshed in
    // this frame and no keys are heard.
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player || !RaceGameCtx::instance->raceManager)
        return;
    const RaceManager& race = *RaceGameCtx::instance->raceManager;
    m_carDashboard->UpdateWithCar(*player);
    // Rounding up shows 1 as soon as there is some progress: 0.5 gives 49.5 and so 50, while 1
    // gives 99.
    if (!m_raceEnded)                                  // 100 is for those who have arrived
        SetRaceProgress(int(std::ceil(race.GetRaceProgress(*player->racerCar) * 99)));
    UpdatePosition(race);
    UpdateTime(race);
    MakeRoomForControls();
    HearKeys();
}

void UIRaceWindowContext::SetRaceProgress(int progress)
{
    progress = std::min(progress, 100);
    m_trackProgressText->SetText(UIUtils::IntToStringNonAlloc(progress));
    m_trackProgressBar->SetFillAmount(float(progress) / 100);
}

void UIRaceWindowContext::UpdatePosition(const RaceManager& race)
{
    const RacerCarRaceInfo* player = race.GetPlayerCarRaceInfo();
    if (!player)
        return;
    // With three racers still active and the player in fourth place this shows 4/4 and not 4/3.
    const int count = std::max(race.activeRacersCount(), player->position);      // who has dropped out is no longer counted
    m_positionText->SetText(fmt::format("{}/{}", player->position, count));
}

void UIRaceWindowContext::UpdateTime(const RaceManager& race)
{
    const RacerCarRaceInfo* player = race.GetPlayerCarRaceInfo();
    constexpr float shortTime = 10;                    // seconds
    if (!player || m_clock == StageKind::Clock::None)
        return;
    // A clock of the kind Left shows what remains of the player's limit; otherwise it shows the
    // time since his start.
    m_countdownTimer->SetTime(m_clock == StageKind::Clock::Left ? player->timeLimit : race.GetTimeSinceStart(*player));
    const bool madeIt = player->finished() && !player->failed;
    // Urgency belongs to a limit that can still be missed, so it goes off once the player has
    // arrived in time.
    m_countdownTimer->SetUrgent(m_clock == StageKind::Clock::Left && !madeIt && player->timeLimit < shortTime);
}

// In the corner, or left of the buttons on the screen that a finger needs there.
void UIRaceWindowContext::MakeRoomForControls()
{
    constexpr float margin = 32, besideDashboard = -96;            // units from the edge, and from the middle
    RectTransform &dashboard = RectOf(*m_carDashboard), &respawn = RectOf(*m_respawnButton);
    const float width = RectOf(object()).size().x;
    // On a display 1920 wide, a dashboard of 300 starts at 1920 - 32 - 300 = 1588. If the buttons
    // leave room from 1400, it is moved by -188 and its anchored x becomes -220.
    const Rect corner{width - margin - dashboard.size().x, margin, dashboard.size().x, dashboard.size().y};
    const float left = m_inputControl ? m_inputControl->FindRoomLeftOfButtons(corner) : corner.x;
    const float moved = left - corner.x;
    // This is called in each refresh, so a slide begins just when the target differs from the last
    // one. Without the check the tween would be restarted each frame and the dashboard would
    // hardly move.
    if (moved == std::exchange(m_dashboardMoved, moved))
        return;
    // A slide still under way to the former place would pull against the new one.
    KillTweens(dashboard);
    TweenAnchoredX(dashboard, moved - margin, 0.25f).Ease(Ease::OutCubic).Unscaled();      // also during the count after a pause
    respawn.SetAnchoredPosition({moved < 0 ? besideDashboard : 0, respawn.anchoredPosition().y});
}

// Buttons

static bool WasPressedOnGamepad(std::string_view actionName)       // the button that the player has chosen for it
{
    // The action is used without a null check, so the name given must exist in the asset. A
    // missing asset counts as not pressed.
    const InputActions* actions = InputControlManager::inputActionAsset();
    return actions && std::ranges::any_of(actions->Find(actionName)->Bindings(), [](const InputBinding& binding)
    {
        return binding.IsIn(GameRaceInputAction::Gamepad) && Input::WasPressed(binding.EffectivePath());
    });
}

// While the gamepad steers, its own scheme asks for camera and pause.
void UIRaceWindowContext::HearKeys()
{
    const GameManager* game = DependencyInjector::Resolve<GameManager>();
    if (m_raceEnded || (game && game->gamePaused()))   // by a lesson's dialog, which they are meant for
        return;
    if (m_keys->Camera.WasPerformed())
        OnClickCameraButton();
    // The key works just while the button is offered, so it cannot be used to reset a car that is
    // driving well.
    if (m_respawnButton->activeSelf() && (m_keys->ResetPosition.WasPerformed() || WasPressedOnGamepad("Car/ResetPosition")))
        OnResetCarToTrack();
    // Raised as an event and not called directly, so it takes the same path as other requests,
    // with its delay of one frame.
    if (InputControlManager::currentSteeringType() != SteeringType::Gamepad && WasPressedOnGamepad("Car/Pause"))
        GlobalEventSystem<PauseRequestedEvent>::Raise({});
}

void UIRaceWindowContext::SetRespawnButtonVisible(bool on)
{
    // Both events that offer a reset come through here, so the end of the race and police mode
    // overrule either of them.
    m_respawnButton->SetActive(on && !m_raceEnded && !RaceGameCtx::IsPoliceMode());
}

void UIRaceWindowContext::OnResetCarToTrack()
{
    SetRespawnButtonVisible(false);
    if (const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar())
        player->Get<CarResetToTrack>()->DoReset();
}

void UIRaceWindowContext::OnClickCameraButton()
{
    if (CameraSwitch::instance)
        CameraSwitch::instance->NextRaceCamera(true);
}

// Easy drive

void UIRaceWindowContext::StartEasyDrive()
{
    if (!m_easyDriveToggle || !m_easyDriveToggle->object().activeSelf())
        return;
    // Subscribed before the toggle is set, so that a change made by the next line already reaches
    // OnEasyDriveToggle.
    m_easyDriveSwitched = m_easyDriveToggle->changed.Subscribe([this](bool on) { OnEasyDriveToggle(on); });
    m_easyDriveToggle->SetOn(RaceContextData::IsEasyDriveActive());
}

void UIRaceWindowContext::OnEasyDriveToggle(bool on)
{
    RaceContextData::SetEasyDriveActive(on);
    ApplyEasyDrive();
}

// The stand-in takes the wheel, and the player's hands are off it: they would undo each slide of his.
void UIRaceWindowContext::ApplyEasyDrive()
{
    PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    // A car that is driven by AI anyway has no player to relieve, and its controls are left as
    // they are.
    if (!player || PlayerCar::isDrivenByAI)
        return;
    const bool on = m_easyDriveToggle->isOn();
    StandInDriver* standIn = on ? &GetOrAddComponent<StandInDriver>(player->object()) : player->Get<StandInDriver>();
    if (standIn)
        standIn->SetEnabled(on);
    player->baseCar->aiAgent->SetEnabled(on);
    if (on)
        player->baseCar->car->SetGearShifting(GearShiftType::Auto);
    // Null takes the car from the player's controls; passing it again gives it back. This has to
    // go with the agent's switch above, or two drivers would steer at once, or none.
    Service<PlayerCarControl>().SetPlayerCar(on ? nullptr : player);
}

// Pause

void UIRaceWindowContext::Pause()
{
    const GameManager* game = DependencyInjector::Resolve<GameManager>();
    // A game that is already paused, by a lesson for instance, is not paused a second time, and no
    // menu is laid over it.
    if (m_raceEnded || !game || game->gamePaused())
        return;
    SetRacePaused(true);
    owner->HideStackAndPush<UIInGameMenuWindowContext>();
    InputControlManager::LetHandsRest(0.4f, 0);        // he has asked for this menu
}

void UIRaceWindowContext::OnFastControlsButton()
{
    if (m_raceEnded)
        return;
    // Held here and released by OnActivate, as with the menu, once the controls page has closed
    // and this window is shown again.
    SetRacePaused(true);
    SettingsScreens::HideStackAndShowControls(*owner, true);
}

void UIRaceWindowContext::OnGamepadConnectionChanged()
{
    if (m_raceEnded || !TutorialHelper::IsSkipTutorialsOrKeyCompleted(TutorialKeys::TutorialStage1))
        return;
    // Pause may decline without telling, so the check for the menu below is what shows whether it
    // went through.
    Pause();
    if (owner->IsActive<UIInGameMenuWindowContext>())  // not over a count or a lesson, after which the race goes on by itself
        SettingsScreens::ShowSteeringTypes(*owner);
}

bool UIRaceWindowContext::SafePause()
{
    // True means that a pause was allowed here; Pause itself may still have left early, for
    // example after the finish.
    if (GameUI::IsLocked() || !TutorialHelper::CanBack(owner))
        return false;
    Pause();
    return true;
}

// Back on a gamepad is a button that shifts gears here.
bool UIRaceWindowContext::TryGoBack()
{
    // The button is tested first, so a press of it returns false and never gets as far as
    // SafePause.
    return !Input::WasPressed("<Gamepad>/buttonEast") && SafePause();
}

void UIRaceWindowContext::OnApplicationPause(bool paused)
{
    // Unlike a loss of focus, this also pauses a race that the AI drives.
    if (paused && isActive())
        SafePause();
}

void UIRaceWindowContext::OnApplicationFocus(bool focused)
{
    if (!focused && isActive() && !PlayerCar::isDrivenByAI)        // who only watches is not interrupted
        SafePause();
}
