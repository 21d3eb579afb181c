/*
 * Holds the start of the game until the sign-in has answered, failed or taken too long, then
 * changes to nextState. Entering subscribes to the sync result and starts two tasks: one keeps the
 * deadline, the other brings up the waiting screen after a moment. Whichever of result and
 * deadline comes first ends the subscription, so the other cannot decide again. Every way on leads
 * through LoadNextScene, which may hold the player for notices about his profile before it changes
 * the state.
 */
#include "account/screens/LoadSyncState.h"
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "account/screens/ProfileNotice.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Time.h"
#include "engine/Utf8.h"
#include "engine/stores/Preferences.h"
#include "flow/LoadSceneState.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "guidance/Guidance.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"

// Takes the finished text, not its key; GoOnWithout looks it up beforehand because it also needs
// the length.
void UILoadSync::TellThatServerIsGone(const std::string& why)
{
    m_ring->SetActive(false);
    m_offline->SetActive(true);
    m_label->SetText(why);
    m_advice->SetText(LocDB::Get("#sync_offline_advice"));
}

bool ProfileSync::IsStartingUp()
{
    return States::IsCurrent<LoadSyncState>();
}

void LoadSyncState::OnEnter()
{
    m_canvas = NewRootCanvas();
    BaseGameState::OnEnter();
    // With no server there is nothing to hear from, so neither the subscription nor the two tasks
    // begin.
    if (!Protocol::GetProtocol().HasServer())
    {
        LoadNextScene(0);
        return;
    }
    m_syncResult = GlobalEventSystem<SyncWithPlatformResultEvent>::Subscribe(Bind<&LoadSyncState::OnSyncResult>(this));
    WaitForSignIn();
    ShowIfItTakesLong();
}

void LoadSyncState::OnExit()
{
    m_syncResult.End();
    // Stopped before the canvas goes, since the tasks push screens through contextOwner.
    StopTasks();
    BaseGameState::OnExit();
    if (m_canvas)
        DestroyNow(m_canvas->object());
}

// A server that refuses is not waited for: the game goes on trying while the player plays.
Task LoadSyncState::WaitForSignIn()
{
    co_await NextFrame();
    constexpr float leastWait = 3;                     // seconds; also after a long download the sign-in gets its chance
    const float mostWait = float(GlobalParams::instance().general.loadSyncMaxWaitingTimeSeconds);
    // With a limit of 10 seconds, 4 spent before leave 6, but 9 spent before still leave 3, not 1.
    // A limit of 2 gives 2, as the least wait never exceeds the limit.
    const double end = Time::Now() + std::max(mostWait - secondsWaitedBefore, std::min(leastWait, mostWait));
    Protocol& server = Protocol::GetProtocol();
    co_await Until([&server, end] { return Time::Now() >= end || (!server.IsOnline() && !server.IsConnectingInProgress()); });
    // From here on a late answer must not start a second change of scene.
    m_syncResult.End();
    GoOnWithout(server.whyOffline());
}

void LoadSyncState::GoOnWithout(const std::string& why)
{
    constexpr float readInSecond = 25;                 // characters
    const std::string text = LocDB::Get(why);
    ShowWaitingScreen().TellThatServerIsGone(text);
    // The time to read follows the translated text: 100 characters stay for 4 seconds.
    LoadNextScene(float(CountCharacters(text)) / readInSecond);
}

UILoadSync& LoadSyncState::ShowWaitingScreen()
{
    // Clearing first lets this be called again and again, as LoadNextScene does, without screens
    // piling up.
    contextOwner->UnsafeRemoveAll();
    auto& screen = contextOwner->Push<UILoadSync>();
    contextOwner->MakeCurrentSetupUnescapable();
    LoadingScreen::Hide();
    return screen;
}

// A server nearby has answered before anybody could read what we are waiting for; then the start-up picture stays.
Task LoadSyncState::ShowIfItTakesLong()
{
    co_await RealSeconds(1.5);
    ShowWaitingScreen();
}

void LoadSyncState::OnSyncResult(const SyncWithPlatformResultEvent& result)
{
    m_syncResult.End();
    StopTasks();
    // A known reason for the failure goes before a conflict. A failure without a reason is treated
    // like any other answer.
    if (const std::string& why = Service<SocialManager>().whySignInFailed; !result.result && !why.empty())
        return GoOnWithout(why);
    if (result.syncState == SyncState::Conflict)
        SettleConflict();
    else
        LoadNextScene(0);
}

Task LoadSyncState::SettleConflict()
{
    co_await NextFrame();                              // the answer that brought it tells the time, too, by which its waits go on
    SyncManager& sync = Service<SyncManager>();
    const bool isAsked = sync.MustChoose();
    if (isAsked)
        ShowWaitingScreen().HideWaitingSign();
    // The answer may come when this state is gone or no longer current; then it must not change
    // the scene.
    sync.SettleConflict(*contextOwner, [self = Ref<LoadSyncState>(this), isAsked](SyncUserChoice)
    {
        if (self && self->isCurrent())
            self->LoadNextScene(isAsked ? 1 : 0);      // time to read how it went
    });
}

Task LoadSyncState::LoadNextScene(float afterSeconds)
{
    co_await Seconds(afterSeconds);
    // One notice a turn: the trouble is looked up again after each window closes, so several are
    // told one after another. Whoever has completed the lessons passes straight through.
    while (!TutorialHelper::IsFullyCompleted() && ProfileStore().HasTrouble())
    {
        ShowWaitingScreen().HideWaitingSign();
        Service<ProfileNotice>().TellNext(contextOwner.get());
        co_await Until([this] { return !contextOwner->IsActive<UIModalWindowContext>(); });
    }
    LoadingScreen::Show();
    States::Change(*nextState);
}

SCREEN_SAMPLE(UILoadSync, Waiting)
{
    sample.Screens().HideStackAndPush<UILoadSync>();
    sample.hasWayBack = false;
}

SCREEN_SAMPLE(UILoadSync, NoServer)
{
    sample.Screens().HideStackAndPush<UILoadSync>().TellThatServerIsGone(LocDB::Get("#server_not_trusted"));       // the longest
    sample.hasWayBack = false;
}
