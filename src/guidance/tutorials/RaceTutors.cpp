/*
 * Carries the lesson races from loading to hand-over. Start stores the lesson's stage as the race
 * to come and changes to the loading state; the race's start event then opens the monologue and,
 * in the first two races, a coroutine that teaches step by step. The end of the race marks the
 * lesson as shown and starts the next tutorial. m_state tells whether the steps have begun, and a
 * restart puts it back. The steering and nitro settings that the lessons change belong to
 * InputControlManager and outlive the race, so Free has to switch nitro on again.
 */
#include "guidance/tutorials/RaceTutors.h"
#include "campaign/StageMetaWrapper.h"
#include "core/DependencyInjector.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "driving/PlayerCarExtras.h"
#include "driving/input/UIInputControl.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/GameUI.h"
#include "guidance/screens/GamePause.h"
#include "guidance/screens/InputTutorialScreens.h"
#include "guidance/screens/TutorHighlightUtils.h"
#include "guidance/tutorials/FirstCarTutors.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "race/modes/BaseRace.h"
#include "raceui/RaceStates.h"
#include "raceui/UIRaceRearviewMirror.h"
#include "raceui/UIRaceWindowContext.h"
#include "services/Statistics.h"
#include "vehicle/Surfaces.h"

static ContextOwner& LessonScreens()
{
    // Asked anew at each call, because the state changes between loading and racing; callers need
    // a state that has screens.
    return *ContextOwner::ofState();
}

static PlayerCar& LearnersCar()
{
    return *RaceGameCtx::SafeGetPlayerCar();
}

static bool IsLessonRaceRunning()
{
    return !GamePause::IsOn();
}

// Nitro is no use to a car that goes backwards, among the trees or in the ditch, and the lesson's slow motion would keep one that
// blinks out of sight.
static bool IsLearnerUnderWay()
{
    constexpr float leastSpeed = 50, upright = 0.9f;   // km/h, and the cosine of its tilt
    const BaseCar& car = *LearnersCar().baseCar;
    // Only the part of the speed along the car's nose counts, so a sideways slide adds little and
    // reversing is negative. At 14 m/s ahead this gives 50.4 and passes, at 13 m/s it gives 46.8
    // and does not.
    const float forwardSpeed = Dot(car.state.front, car.state.velocity) * 3.6f;
    const int asphalt = RezoSurfaceManager::IndexOf(RezoSurfaceManager::Get("asphalt"));
    const bool isOnRoad = car.car->GetWheel(WheelIndex::FrontLeft).GetUserData() == asphalt;
    return IsLessonRaceRunning() && !LearnersCar().Get<PlayerCarBlinker>()->IsBlinking() && isOnRoad &&
           forwardSpeed > leastSpeed && car.state.up.y > upright;
}

static bool IsLessonOverlayClosed()
{
    // The steps wait for the overlay to be gone rather than for an answer from it, so it does not
    // matter how it was closed.
    return !LessonScreens().IsActive<UITutorFadeContext>();
}

static void ShowRaceInterface(bool show)
{
    LessonScreens().UnsafeSetActive<UIRaceWindowContext>(show);
    // While the AI drives, the on-screen controls stay hidden even when the rest of the interface
    // is shown.
    if (UIInputControl* controls = LessonScreens().canvas->object().GetInChildren<UIInputControl>(true))
        controls->object().SetActive(show && !PlayerCar::isDrivenByAI);
    UIRaceRearviewMirror::Show(show);
}

// All three

void RaceTutorBaseFSM::Start()
{
    BasicTutorsFSM::Start();
    // Both subscriptions stand before the state changes at the end, so the race cannot start
    // unheard.
    m_subscriptions += GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { OnRaceStarted(); });
    m_subscriptions += GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { OnRaceEnded(); });
    Reset();
    // Stage ids are the chain's id times 100 plus the order in it: lesson 2 of chain 7 is stage
    // 702.
    const auto* stage = BaseModel::GetById<StageMetaVask>(tutorialParams().raceChainId * 100 + m_lesson.stageOrder);
    if (!stage)
        throw std::logic_error(fmt::format("The tutorial's race chain has no stage {}", m_lesson.stageOrder));
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(*stage), CampaignsIds::STORY);
    States::Change<LoadTutorialRaceState>();
}

void RaceTutorBaseFSM::Free()
{
    BasicTutorsFSM::Free();
    Clear();
    // The first two lessons may have switched nitro off, and a tutorial can be replaced in the
    // middle of one.
    InputControlManager::SetNitroActive(true, true);
}

void RaceTutorBaseFSM::Clear()
{
    // The tasks go before the overlay: a step that waits for it to close would otherwise take this
    // for the player's answer and carry on.
    StopTasks();
    TutorHighlightUtils::ForceCloseTutorFade(ContextOwner::ofState());
}

void RaceTutorBaseFSM::OnRaceStarted()
{
    // A start event counts only while m_state is still the lesson's first state. Once the steps
    // have moved it on, another start is ignored until Reset has put it back.
    if (IsShown(m_lesson.tutorialKey) || m_state != m_lesson.firstState)
        return;
    Clear();
    OnRaceBegin();
}

void RaceTutorBaseFSM::OnRaceBegin()
{
    if (const std::string preset = tutorialParams().GetCarUpgradesPreset(m_lesson.stageOrder); !preset.empty())
        UpgradeService::SetupPresetToPlayerCar(LearnersCar(), preset);
    PushMonologueAndPauseGame(LessonScreens(), tutorialParams().GetRaceMonologueId(m_lesson.stageOrder));
    RaceGameCtx::instance->raceManager->currentRace()->endRacePlayerCarControlType = RaceCarControlType::AsRival;
}

void RaceTutorBaseFSM::OnRaceEnded()
{
    Clear();
    if (RaceSummary::current)
        RaceSummary::current->isCompletionSuccessful = true;
}

bool RaceTutorBaseFSM::ProcessEndRace(ContextOwner*, bool)
{
    // The key is set before the next tutorial starts, so a second call for the same race returns
    // false and starts nothing twice.
    if (IsShown(m_lesson.tutorialKey))
        return false;
    SetShown(m_lesson.tutorialKey);
    m_lesson.startNextTutor();
    return true;
}

bool RaceTutorBaseFSM::CanExitRace(ContextOwner*)
{
    // Until the lesson's key is set the race cannot be left. A yes is more than an answer: it ends
    // the steps under way and records the exit in the statistics, so do not ask it just to draw a
    // button.
    if (!IsShown(m_lesson.tutorialKey))
        return false;
    Clear();
    Statistics::SetTutorialIntroStageResult(IntroStageResult::Exit);
    return true;
}

bool RaceTutorBaseFSM::TryExitRace(ContextOwner* screens)
{
    if (CanExitRace(screens))
        return true;
    ShowCannotExitRaceMsgBox(screens);
    return false;
}

// Steering

Race1TutorFSM::Race1TutorFSM() : RaceTutorBaseFSM({1, TutorialKeys::TutorialStage1, TutorState::RACE_START_1, StartFSM<Race2TutorFSM>}) {}

void Race1TutorFSM::Reset()
{
    RaceTutorBaseFSM::Reset();
    // The defaults come first, since they would overwrite the choices made below.
    InputControlManager::ResetToDefaults(true);
    InputControlManager::SelectControlProfile(SteeringType::Buttons);  // the default is tilting, which a desk cannot do
    InputControlManager::SetNitroActive(false, true);
}

void Race1TutorFSM::OnRaceBegin()
{
    RaceTutorBaseFSM::OnRaceBegin();
    ShowRaceInterface(false);
    // The rivals lose their nitro too, not just the learner.
    for (int i = 0; i < RaceGameCtx::racerCarsCount(); ++i)
    {
        CarNitro& nitro = *RaceGameCtx::GetRacerCar(i)->nitro;
        nitro.SetActivated(false);
        nitro.SetEnabled(false);
    }
    m_state = TutorState::STEERING_TYPE_SELECT;
    TeachSteering();
}

// The AI drives until he has read all of it: in two minutes even a car that creeps leaves the road.
Task Race1TutorFSM::TeachSteering()
{
    co_await NextFrame();
    CarUtils::SetControlAsRival(*LearnersCar().baseCar);
    co_await Seconds(tutorialParams().stepInputDelay);
    // The delay may run out while the monologue still holds the race, and two pauses should not
    // overlap.
    co_await Until(IsLessonRaceRunning);
    {
        // The block limits the pause to this one screen, so the hint's delay below passes in a
        // race at full speed. At a time scale of 0.01 a minute of reading moves the race on by 0.6
        // seconds.
        const GamePause pause(pauseTimeScale());
        LessonScreens().Push<UITutorFadeContext>().inputTutorScreens().ShowSteeringTypeSelectionTutor();
        co_await Until(IsLessonOverlayClosed);
    }
    ShowRaceInterface(true);
    InputControlManager::SetControlScheme(AccelerationType::Auto, BrakeType::OnScreen);
    if (tutorialParams().stepInputHintActive)
    {
        m_state = TutorState::STEERING_TYPE_HINT;
        co_await Seconds(tutorialParams().stepInputHintDelay);
        co_await Until(IsLessonRaceRunning);
        const GamePause pause(pauseTimeScale());
        LessonScreens().Push<UITutorFadeContext>().inputTutorScreens().ShowSteeringTip();
        co_await Until(IsLessonOverlayClosed);
    }
    // Reached with both pauses over, so the player takes the wheel at normal speed.
    CarUtils::SetControlAsPlayer(*LearnersCar().baseCar);
}

bool Race1TutorFSM::ProcessEndRace(ContextOwner* screens, bool isWin)
{
    // The film's key is set only here, at the end of the first race; a game that is left earlier
    // still has the film as its first open step.
    SetShown(TutorialKeys::Intro);
    return RaceTutorBaseFSM::ProcessEndRace(screens, isWin);
}

// Nitro

Race2TutorFSM::Race2TutorFSM() : RaceTutorBaseFSM({2, TutorialKeys::TutorialStage2, TutorState::RACE_START_2, StartFSM<Race3TutorFSM>}) {}

void Race2TutorFSM::Reset()
{
    RaceTutorBaseFSM::Reset();
    // Nitro is held back only if the lesson is going to hand it out; with the step turned off it
    // is there from the start.
    InputControlManager::SetNitroActive(!tutorialParams().stepNitroActive, true);
}

void Race2TutorFSM::OnRaceBegin()
{
    RaceTutorBaseFSM::OnRaceBegin();
    if (!tutorialParams().stepNitroActive)
        return;
    m_state = TutorState::NITRO_HINT;
    TeachNitro();
}

Task Race2TutorFSM::TeachNitro()
{
    co_await Seconds(tutorialParams().stepNitroDelay);
    co_await Until(IsLearnerUnderWay);
    co_await FillNitro();
    // Asked a second time because filling takes several frames, in which the car may have left the
    // road or slowed down.
    co_await Until(IsLearnerUnderWay);
    InputControlManager::SetNitroActive(true, true);

    // Who steers by keys or gamepad has no button on the screen, so he is shown the gauge.
    SceneObject* target = TutorHighlightUtils::FindShown(LessonScreens().canvas->object(), "NitroActivate");
    if (!target)
        target = TutorHighlightUtils::GetGUIComponent<UIRaceWindowContext>(LessonScreens(), "carDashboard");
    // With nothing to point at there is no tip, but nitro is already switched on and the player
    // has kept the wheel.
    if (!target)
        co_return;
    {
        const GamePause pause(pauseTimeScale());
        CarUtils::SetControlAsRival(*LearnersCar().baseCar);
        UITutorFadeContext::Tip(LessonScreens(), {target, TutorialIDs::Intro_Nitro}, LocDB::Get("#tut_tip_Use_nitro"), {},
                                TutorHighlightShape::Circle, TutorHintPreset::Custom1).CloseOnAction("Car/Nitro");
        co_await Until(IsLessonOverlayClosed);
    }
    CarUtils::SetControlAsPlayer(*LearnersCar().baseCar);
    LearnersCar().racerCar->nitro->SetActivated(true);     // a short press is over before the car takes its next step
    m_state = TutorState::RACE;
}

// Fills the gauge in visible steps of a twentieth, at most 19 of them, and the last call adds
// whatever is missing. With a maximum of 100, an empty gauge climbs to 95 and gets the final 5 at
// once; one that starts at 40 is full after 12 steps and the loop stops early.
Task Race2TutorFSM::FillNitro()
{
    constexpr int mostFrames = 20;
    // Lives as long as the coroutine, so the interface stays locked across the waits between
    // frames.
    const InterfaceLock lock = GameUI::Lock();
    CarNitro& nitro = *LearnersCar().racerCar->nitro;
    for (int frame = 1; frame < mostFrames && nitro.nitroRatio() < 1; ++frame)
    {
        nitro.AddNitro(nitro.nitroMax() / mostFrames, true);
        co_await NextFrame();
    }
    nitro.AddNitro(nitro.nitroMax() - nitro.nitroCurrent(), false);
}

// On his own

Race3TutorFSM::Race3TutorFSM() : RaceTutorBaseFSM({3, TutorialKeys::TutorialStage3, TutorState::RACE_START_3, StartFSM<BuyCarTutorFSM>}) {}

void Race3TutorFSM::OnRaceBegin()
{
    RaceTutorBaseFSM::OnRaceBegin();
    // Cleared as this race begins, so that tutorial can come up here even if it was shown before.
    ResetShown(TutorialKeys::MeetPolice);
}
