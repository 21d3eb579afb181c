#include "account/screens/LoadSyncState.h"
#include "account/SyncManager.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "flow/LoadSceneState.h"
#include "flow/ScreenSample.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"

bool ProfileSync::IsStartingUp()
{
    return States::IsCurrent<LoadSyncState>();
}

void LoadSyncState::OnEnter()
{
    m_canvas = NewRootCanvas();
    BaseGameState::OnEnter();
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
    StopTasks();
    BaseGameState::OnExit();
    if (m_canvas)
        DestroyNow(m_canvas->object());
}

Task LoadSyncState::WaitForSignIn()
{
    co_await NextFrame();
    if (!Protocol::GetProtocol().IsInternetReachable())
        co_await RealSeconds(5);
    constexpr float leastWait = 3;                     // seconds; also after a long download the sign-in gets its chance
    const float mostWait = float(GlobalParams::instance().general.loadSyncMaxWaitingTimeSeconds);
    LoadNextScene(std::max(mostWait - secondsWaitedBefore, std::min(leastWait, mostWait)));
}

// A server nearby has answered before anybody could read what we are waiting for; then the start-up picture stays.
Task LoadSyncState::ShowIfItTakesLong()
{
    co_await RealSeconds(1.5);
    contextOwner->Push<UILoadSync>();
    contextOwner->MakeCurrentSetupUnescapable();
    LoadingScreen::Hide();
}

void LoadSyncState::OnSyncResult(const SyncWithPlatformResultEvent& result)
{
    m_syncResult.End();
    StopTasks();
    if (result.syncState != SyncState::Conflict)
    {
        LoadNextScene(0);
        return;
    }
    contextOwner->UnsafeRemoveAll();
    contextOwner->Push<UILoadSync>().HideWaitingSign();
    contextOwner->MakeCurrentSetupUnescapable();
    LoadingScreen::Hide();
    Service<SyncManager>().StartSyncProcess(contextOwner.get(), true, [self = Ref<LoadSyncState>(this)](SyncUserChoice)
    {
        if (self && self->isCurrent())
            self->LoadNextScene(1);                    // time to read how it went
    }, true);
}

Task LoadSyncState::LoadNextScene(float afterSeconds)
{
    co_await Seconds(afterSeconds);
    LoadingScreen::Show();
    States::Change(*nextState);
}

SCREEN_SAMPLE(UILoadSync, Waiting)
{
    sample.Screens().HideStackAndPush<UILoadSync>();
    sample.hasWayBack = false;
}
