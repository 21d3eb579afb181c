/*
 * Holds what the tutorials share: they report their start and end to the statistics, save and
 * announce their keys, show monologues with or without a pause, and top up the player's money.
 * Start and Free frame the life of each one, and Free ends its tasks and subscriptions. The
 * question whether to skip is here too; its answer leads either to the teaching callback or
 * through DoSkip to the skipping one.
 */
#include "guidance/tutorials/BasicTutorsFSM.h"
#include "data/records/StoryRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/CarTrade.h"
#include "economy/money/MoneyManager.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Lists.h"
#include "foundation/TypeNames.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/screens/GamePause.h"
#include "guidance/tutorials/FirstCarTutors.h"
#include "services/Statistics.h"

void BasicTutorsFSM::Start()
{
    if (!TutorialHelper::IsSkipTutorials())
        Statistics::AddTutorialStarted(ShortNameOf(typeid(*this)));
}

void BasicTutorsFSM::Free()
{
    StopTasks();
    m_subscriptions.clear();
    if (!TutorialHelper::IsSkipTutorials())
        Statistics::AddTutorialFinished(ShortNameOf(typeid(*this)));
}

const GuidanceTuning::TutorsParams& BasicTutorsFSM::tutorialParams()
{
    return GlobalParams::instance().tutorialParams;
}

std::vector<int> BasicTutorsFSM::firstCars()
{
    return Map(tutorialParams().firstCars, [](const GuidanceTuning::CarNode& car) { return car.id; });
}

// Keys

void BasicTutorsFSM::SetShown(TutorialKeys key)
{
    TutorialHelper::GetSaveData().SetTutorialShown(key, true);
    // Raised after the key is saved, so that listeners who ask for it find it shown.
    GlobalEventSystem<TutorialKeyCompletedEvent>::Raise({key});
    // The purchase completes the tutorials as a whole, although StoryFirstRaceTutorFSM still
    // follows it.
    if (key == TutorialKeys::BuyCar)
        GlobalEventSystem<TutorialFullyCompletedEvent>::Raise({});
}

void BasicTutorsFSM::ResetShown(TutorialKeys key)
{
    TutorialHelper::GetSaveData().ResetTutorialShown(key);
}

// Words

bool BasicTutorsFSM::PushMonologue(ContextOwner& screens, int id, Action callback, const std::vector<std::string>& messageParams)
{
    return MonologueManager::ShowMonologue(screens, id, std::move(callback), MonologuePushMethodType::Push, true,
                                           MonologueCharacterOrientation::Right, messageParams);
}

void BasicTutorsFSM::PushMonologueAndPauseGame(ContextOwner& screens, int id, Action callback)
{
    const auto resume = [callback]
    {
        // The pause ends before the callback runs, so a callback that pauses again, perhaps with
        // the next monologue, keeps its pause.
        GamePause::Set(false);
        if (callback)
            callback();
    };
    // Only the monologue calls resume. Pausing without one would leave the game stopped for good.
    if (PushMonologue(screens, id, resume))
        GamePause::Set(true);
}

void BasicTutorsFSM::ShowCannotExitRaceMsgBox(ContextOwner* screens)
{
    UIModalWindowContext::Show("#intro", "#finish_first", "#ui_ok", screens);
}

// Money

void BasicTutorsFSM::EnsurePlayerHasMoney(int money)
{
    // Fills up to the sum instead of adding it: with 300 in hand and 500 needed he gets 200.
    // Whoever has enough gets nothing and loses nothing.
    if (IGameMoney& wallet = MoneyManager::main(); wallet.totalSoft() < money)
        wallet.AddSoft(money - wallet.totalSoft());
}

// Skipping

void SkipTutorials::ShowSkipDialog(ContextOwner& screens, TutorialsSkipType when, BasicTutorsFSM::Action onSkip,
                                   BasicTutorsFSM::Action onTutor)
{
    // Both answers hide the window before they go on. They call their callbacks unchecked, so
    // neither may be empty here, and they hold the screens by reference, so the screens must
    // outlive the window.
    const auto teach = [&screens, onTutor]
    {
        screens.Hide<UIModalWindowContext>();
        onTutor();
    };
    const auto skip = [&screens, when, onSkip]
    {
        screens.Hide<UIModalWindowContext>();
        DoSkip(when);
        onSkip();
    };
    const char* question = when == TutorialsSkipType::IntroStage ? "#tut_skip_tutorial_1" : "#tut_skip_tutorial_2";
    // Closing it by its buttons alone makes sure that one of the two callbacks runs.
    UIModalWindowContext::Show({}, question, "#tut_Tutor", "#tut_Skip", teach, skip, &screens)->SetCancelableByButtonOnly(true);
}

void SkipTutorials::DoSkip(TutorialsSkipType when)
{
    // Asked before anything changes, because marking all tutorials as shown below would turn the
    // answer to yes and the completion would not be announced.
    const bool wasCompleted = TutorialHelper::IsFullyCompleted();
    TutorialHelper::SetIdleMode();                     // first, or the lesson on buying would take the car for its own success
    PutFirstCarsOnSale();                              // he pays for his car like any other, and is paid back by the story
    // He gets the first car of the tuning list; at() throws if that list is empty.
    CarTrade::BuyAndDeliver(BasicTutorsFSM::firstCars().at(0));
    TutorialHelper::GetSaveData().SetAllTutorialsShown();
    GameStoryManager::StartNowStoryHintByTag("TestCar");       // who everybody is he learns all the same
    Statistics::SetTutorialsSkipped(when);
    if (!wasCompleted)
        GlobalEventSystem<TutorialFullyCompletedEvent>::Raise({});
}
