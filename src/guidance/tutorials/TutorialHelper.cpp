/*
 * Decides which tutorial runs and keeps one at a time. The steps stand in a chain, and the first
 * whose key is not yet shown is started through Run, which frees the old tutorial before the new
 * one begins. Whether lessons are skipped altogether is cached in m_skips until an update is
 * forced, idle mode is set or another profile arrives. Races and screens come in through the
 * Process and Can calls, which pass the question to the running tutorial and have an answer ready
 * when there is none.
 */
#include "account/Account.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "driving/input/InputControlManager.h"
#include "economy/Economy.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/screens/Monologues.h"
#include "guidance/screens/UITutorFadeContext.h"
#include "guidance/tutorials/FirstCarTutors.h"
#include "guidance/tutorials/MovieState.h"
#include "guidance/tutorials/RaceTutors.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/RaceManager.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"

namespace
{
struct TutorialStep
{
    TutorialKeys key;
    // Compared with the type of the running tutorial, to see whether this step is already under
    // way.
    const std::type_info& type;
    void (*start)();
};

template<class T>
TutorialStep StepUntil(TutorialKeys key)
{
    return {key, typeid(T), BasicTutorsFSM::StartFSM<T>};
}

// The order is the order of play. The film has to stay first, because FollowNewProfile recognises
// it by its place at the head of the array.
const TutorialStep tutorialChain[] = {
    StepUntil<IntroTutorFSM>(TutorialKeys::Intro),
    StepUntil<Race1TutorFSM>(TutorialKeys::TutorialStage1),
    StepUntil<Race2TutorFSM>(TutorialKeys::TutorialStage2),
    StepUntil<Race3TutorFSM>(TutorialKeys::TutorialStage3),
    StepUntil<BuyCarTutorFSM>(TutorialKeys::BuyCar),
    StepUntil<StoryFirstRaceTutorFSM>(TutorialKeys::StoryFirstRace),
};

const TutorialStep* FirstOpenStep()                    // null: all are done
{
    // The first gap counts, not the last key: with Intro and TutorialStage2 shown but
    // TutorialStage1 not, the answer is the first race.
    const TutorialStep* open = std::ranges::find_if_not(tutorialChain, TutorialHelper::IsComplete, &TutorialStep::key);
    return open == std::end(tutorialChain) ? nullptr : open;
}

// Who has won his way into the story needs no lessons, whatever his keys say.
bool IsNeedForceSkipTutorial()
{
    // An open stage 3 is proof enough. With only stage 2 open he must also have a car with a
    // rating above 0, so one who has still to get his car keeps his lessons.
    const int carId = Economy::lastSelectedCarId();
    return !StagesAvailability::IsLocked(CampaignsIds::STORY, 3) ||
           (!StagesAvailability::IsLocked(CampaignsIds::STORY, 2) && carId >= 1 && Economy::GetOveralCarRating(carId) > 0);
}

bool ShouldSkipTutorials()
{
    using enum TutorialKeys;
    const ShownTutorialsSaveData& keys = TutorialHelper::GetSaveData();
    if (keys.IsAllTutorialsShown())
        return true;
    // Stands before the test of his progress on purpose: who has seen Upgrades but lacks Inventory
    // or VIP is still taught, even with stage 3 open.
    if (keys.IsTutorialShown(Upgrades) && !(keys.IsTutorialShown(Inventory) && keys.IsTutorialShown(VIP)))
        return false;
    return IsNeedForceSkipTutorial() || !ResetAllController::IsRestartWithTutorial();
}
}

// Coming and going

void TutorialHelper::Awake()
{
    s_instance = this;
    // An empty tutorial instead of null, so that Run and the scene handler can use m_fsm without
    // asking.
    m_fsm = std::make_shared<EmptyTutorFSM>();
    m_sceneUnloading = States::SceneLoadingEvent.Subscribe([this] { m_fsm->ProcessSceneUnload(); });
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&)
    {
        m_skips.reset();                               // it was the other one's
        if (!ProfileSync::IsStartingUp())              // the start has yet to choose a lesson
            FollowNewProfile();
    });
}

void TutorialHelper::Start()
{
    if (!InputControlManager::GetCurrentProfile().nitroActive)         // the game ended during a lesson without nitro
        InputControlManager::SetNitroActive(true, false);
}

void TutorialHelper::OnDestroy()
{
    m_fsm = m_previous = nullptr;
    s_instance = nullptr;
}

// Which tutorial runs

bool TutorialHelper::StartFSM()
{
    if (IsSkipTutorials(true))
    {
        SetIdleMode();
        return false;
    }
    Statistics::AddTutorialStarted("TutorialsRootFSM");
    // Lessons may be due although the chain is done, for instance when only Inventory is left;
    // then the world map opens and the result is still true.
    if (const TutorialStep* step = FirstOpenStep())
        step->start();
    else
        WorldMapRootState::OpenWorldMap();
    return true;
}

BasicTutorsFSM* TutorialHelper::GetFSM()
{
    return s_instance ? s_instance->m_fsm.get() : nullptr;
}

void TutorialHelper::SetIdleMode()
{
    if (!s_instance)
        return;
    // From here on an unforced IsSkipTutorials says yes without looking at the keys again.
    s_instance->m_skips = true;
    s_instance->Run(std::make_shared<EmptyTutorFSM>());
}

void TutorialHelper::Run(std::shared_ptr<BasicTutorsFSM> next)
{
    // Free must come before Start: leaving a race lesson switches nitro on, and the next one may
    // switch it off again in its Reset. The old tutorial is kept in m_previous because this call
    // can come from inside one of its own methods, such as ProcessEndRace; it is let go at the
    // next switch.
    m_fsm->Free();
    m_previous = std::exchange(m_fsm, next);
    next->Start();
}

// Another profile has come: the player goes on where that one stands. Who is past all lessons in both is left in peace.
Task TutorialHelper::FollowNewProfile()
{
    // The profile can arrive in the middle of loading, where a change of state has to wait.
    co_await Until([] { return States::canChangeState() && !States::IsCurrent<LoadSceneState, LoadRaceState, SceneReload>(); });
    const TutorialStep* step = IsSkipTutorials(true) ? nullptr : FirstOpenStep();
    if (IsFullyCompleted())                            // whoever still waits for that hears it now; to the others it is no news
        GlobalEventSystem<TutorialFullyCompletedEvent>::Raise({});
    BasicTutorsFSM& running = *m_fsm;
    const bool isPastTheFilm = step == tutorialChain && typeid(running) == typeid(Race1TutorFSM);  // its key comes with that race's
    // Nothing is disturbed if the open step is the one that runs, or if no step is open and
    // nothing is being taught. The first race also counts as right while the film's key is open,
    // otherwise the player would be thrown back from it to the film.
    if (step ? step->type == typeid(running) || isPastTheFilm : !running.IsTeaching())
        co_return;
    if (States::IsCurrent<RacePlayState>())
        RaceManager::ForceExit();
    if (step)
    {
        step->start();
        co_return;
    }
    SetIdleMode();
    WorldMapRootState::OpenWorldMap();
}

// What the player has learnt

ShownTutorialsSaveData& TutorialHelper::GetSaveData()
{
    return Record<ShownTutorialsSaveData>();
}

bool TutorialHelper::IsSkipTutorials(bool forceUpdate)
{
    if (!s_instance)
        return true;
    // Unforced calls reuse the last answer, so keys that are set later do not change it by
    // themselves.
    if (forceUpdate || !s_instance->m_skips)
        s_instance->m_skips = ShouldSkipTutorials();
    return *s_instance->m_skips;
}

bool TutorialHelper::IsComplete(TutorialKeys key)
{
    // Without a helper each key counts as done, so nobody waits for a lesson that cannot come.
    return !s_instance || GetSaveData().IsTutorialShown(key);
}

bool TutorialHelper::IsSkipAnimations()
{
    return !GlobalParams::instance().debugParams.tutorsAnimationsOn;
}

// For races and screens

void TutorialHelper::ProcessRaceStarted(int stageId)
{
    if (BasicTutorsFSM* running = GetFSM())
        running->ProcessRaceStarted(stageId);
}

void TutorialHelper::ProcessRaceRestart(ContextOwner* screens)
{
    if (BasicTutorsFSM* running = GetFSM())
        running->ProcessRaceRestart(screens);
}

void TutorialHelper::ProcessRaceWindowOpened(ContextOwner* screens)
{
    if (BasicTutorsFSM* running = GetFSM())
        running->ProcessRaceWindowOpened(screens);
}

bool TutorialHelper::ProcessEndRace(ContextOwner* screens, bool isWin)
{
    // False without a tutorial, which leaves the end of the race to the caller.
    return GetFSM() && GetFSM()->ProcessEndRace(screens, isWin);
}

bool TutorialHelper::CanExitRace(ContextOwner* screens)
{
    return !GetFSM() || GetFSM()->CanExitRace(screens);
}

bool TutorialHelper::CanBack(const ContextOwner* screens)
{
    if (!screens)
        return false;
    const BaseContext* top = screens->GetTopContextItem(false);
    if (screens->IsActive<UIModalWindowContext>() || dynamic_cast<const UIModalWindowContext*>(top))
        return true;                                   // a dialog may come over anything, and its buttons close it by going back
    // A tip or monologue on top blocks going back whatever the tutorial says; only without one is
    // the tutorial asked.
    const bool isGuideOnTop = dynamic_cast<const UITutorFadeContext*>(top) || dynamic_cast<const UITutorMonologuePanelContext*>(top);
    return !isGuideOnTop && (!GetFSM() || GetFSM()->CanBack());
}
