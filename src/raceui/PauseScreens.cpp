/*
 * Runs the pause menu and the count that leads back into the race. Going back from the menu does
 * not resume by itself: it pushes the count, which holds the pause and an interface lock while it
 * is active and gives up both when it is removed. Restart and settings hand over to other screens,
 * while leaving depends on the kind of race. Animations here use unscaled time, since they must
 * run while the game stands still.
 */
#include "raceui/PauseScreens.h"
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "core/DependencyInjector.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "economy/fuel/FuelService.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/input/Input.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/GameManager.h"
#include "flow/GameUI.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "guidance/Guidance.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"
#include "race/modes/FreeRideRace.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceTexts.h"
#include "raceui/RaceUI.h"
#include "raceui/SampleRace.h"
#include "raceui/UIRaceWindowContext.h"
#include "raceui/preview/StageFuelButton.h"
#include "settings/Settings.h"

HANDLERS(UIInGameMenuWindowContext, HANDLER(OnClickResume), HANDLER(OnClickRestart), HANDLER(OnClickExit),
         HANDLER(OnClickSettings), HANDLER(OnClickControls));

void SetRacePaused(bool paused)
{
    if (GameManager* game = DependencyInjector::Resolve<GameManager>())
        game->SetGamePause(paused);
}

// The menu

static std::string Rules()
{
    const FreeRideRace* ride = FreeRideRace::instance();
    // In a duel the rules give way to a warning that names the bet.
    if (ride && ride->isDuel())
        return FormatText(LocDB::Get("#ui_freeRide_leave_duel"), FormatCash(FreeRideManager::GetCurrentDifficultyMeta()->BetAmount));
    return StageUtils::GetStageDescription(RaceContextData::lastStageType());
}

void UIInGameMenuWindowContext::OnActivate()
{
    const bool mayLeave = TutorialHelper::CanExitRace(owner);
    m_exitButton->SetActive(mayLeave);
    // Both must agree: the tutorial lets the player leave, and this kind of race may be started
    // anew.
    m_restartButton->object().SetActive(mayLeave && Info(RaceTypeOfCampaign(RaceContextData::lastCampaignId)).mayRestart);
    StageFuelButton::ShowPrice(*m_restartButton, FuelService::GetFuelForRace(RaceContextData::lastRaceType));
    m_raceName->SetText(RaceName());
    m_rules->SetText(Rules());
    m_shownInFrame = Time::FrameCount();
    // A tween left from an earlier opening would otherwise go on and fight with the scale set
    // here.
    KillTweens(*m_window);
    m_window->transform().SetLocalScale({0.94f, 0.94f, 1});
    TweenScale(*m_window, 1, 0.18f).Ease(Ease::OutCubic).Unscaled();
}

bool UIInGameMenuWindowContext::TryGoBack()
{
    owner->Push<UIRaceResumeCounterContext>();         // the menu itself is hidden by now
    return false;
}

// The gamepad's button that has opened it closes it, too.
void UIInGameMenuWindowContext::Update()
{
    // The press that opened the menu still counts in that same frame and would close it again at
    // once. A screen on top of the menu keeps the button from reaching it.
    if (Time::FrameCount() > m_shownInFrame && Input::WasPressed("<Gamepad>/start") && owner->GetTopContextItem(false) == this)
        Back();
}

void UIInGameMenuWindowContext::OnClickSettings()
{
    SettingsScreens::HideStackAndShowMenu(*owner);
}

void UIInGameMenuWindowContext::OnClickControls()
{
    SettingsScreens::HideStackAndShowControls(*owner, false);
}

void UIInGameMenuWindowContext::OnClickRestart()
{
    RacePreview::ShowForRestart(*owner);
}

// The tutorial may refuse, and then nothing happens. Otherwise the race goes to its result, ends
// on the spot, or is left, with a notice about its chapter queued first if that is where the
// player returns to.
void UIInGameMenuWindowContext::OnClickExit()
{
    if (!TutorialHelper::TryExitRace(owner))
        return;
    const RaceKindInfo::Leaving leaving = Info(RaceTypeOfCampaign(RaceContextData::lastCampaignId)).leaving;
    if (leaving == RaceKindInfo::Leaving::ToResult)
        return ForceExitAndChangeState<RaceResultState>();
    if (leaving == RaceKindInfo::Leaving::Finishes)
    {
        RaceGameCtx::instance->raceManager->EndRace();
        Back();
        // Going back has just pushed the count; it is taken off again, so that the ended race runs
        // on without 3, 2, 1.
        return owner->UnsafeRemove<UIRaceResumeCounterContext>();
    }
    // The notice has to be queued before the race is left. Until the tutorial's stages are
    // completed it is omitted, but the race is left all the same.
    if (leaving == RaceKindInfo::Leaving::ToChapter && TutorialHelper::IsTutorStagesCompleted())
        GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(-1, RaceContextData::lastCampaignId);
    LeaveRace();
}

// The count

void UIRaceResumeCounterContext::OnActivate()
{
    m_lock = GameUI::Lock();
    SetRacePaused(true);
    Recount(false);
}

// Tweens end first, then the lock is released and the race runs, whichever way the count was
// removed.
void UIRaceResumeCounterContext::OnDeactivate()
{
    KillAllTweens();
    m_lock.reset();
    SetRacePaused(false);
}

// Any count under way is dropped, so two never run side by side. While the player is away none is
// started and the race stays paused; on his return it begins at 3.
void UIRaceResumeCounterContext::Recount(bool paused)
{
    KillAllTweens();
    m_countdown.Stop();
    if (!paused)
        m_countdown = CountDown();
}

Task UIRaceResumeCounterContext::CountDown()
{
    for (int i = 3; i > 0; --i)
    {
        ShowCounterWithFx(i);
        co_await RealSeconds(0.6);
    }
    // Three steps of 0.6 seconds make 1.8 in all. Removing the screen is what resumes the race,
    // through OnDeactivate.
    owner->UnsafeRemove<UIRaceResumeCounterContext>();
}

// A number takes 0.18 seconds to come, rests for 0.15 and goes in 0.18. That is 0.51 in all, so it
// is gone before the next one at 0.6. The way out is started from the end of the way in, so
// killing the first tweens must come before a new count.
void UIRaceResumeCounterContext::ShowCounterWithFx(int value)
{
    constexpr float time = 0.18f;                      // seconds to come, and to go
    m_counter->SetText(UIUtils::IntToStringNonAlloc(value));
    m_counter->SetAlpha(0);
    m_counter->transform().SetLocalScale({0.01f, 0.01f, 0.01f});
    TweenAlpha(*m_counter, 1, time).Unscaled();
    TweenScale(*m_counter, 1, time).Ease(Ease::OutBack).Unscaled().OnEnd([this]
    {
        TweenAlpha(*m_counter, 0, time).Delay(0.15f).Unscaled();
        TweenScale(*m_counter, 2, time).Delay(0.15f).Unscaled();
    });
}

void UIRaceResumeCounterContext::KillAllTweens()
{
    KillTweens(*m_counter);
    KillTweens(m_counter->object());
}

SCREEN_SAMPLE_TASK(UIInGameMenuWindowContext, Story)
{
    co_await DriveSampleRace(sample, StageType::Knockout);
    UIRaceWindowContext::instance->Pause();
}

SCREEN_SAMPLE_TASK(UIInGameMenuWindowContext, ManualGears)
{
    ShiftSampleGears();
    co_await DriveSampleRace(sample, StageType::Knockout);
    UIRaceWindowContext::instance->Pause();
}

SCREEN_SAMPLE_TASK(UIInGameMenuWindowContext, Mouse)
{
    UserSettings::steersByMouse = true;
    ShiftSampleGears();
    co_await DriveSampleRace(sample, StageType::Knockout);
    UIRaceWindowContext::instance->Pause();
}

SCREEN_SAMPLE_TASK(UIRaceResumeCounterContext, Counting)
{
    co_await DriveSampleRace(sample, StageType::SoloRace);
    sample.Screens().Push<UIRaceResumeCounterContext>();
    // At 0.3 seconds the 3 has come in full, at 0.18, and does not start to go before 0.33.
    sample.settleSeconds = 0.3f;
}
