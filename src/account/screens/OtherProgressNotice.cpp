#include "account/screens/OtherProgressNotice.h"
#include "account/SyncManager.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "flow/Flow.h"
#include "flow/LoadSceneState.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "guidance/Guidance.h"
#include "guidance/notify/NotifyPlace.h"
#include "raceui/RaceStates.h"

class UINewerProgressLine : public Component           // over the map; nothing waits for it
{
    void Start() override { EndSoon(); }
    Task EndSoon()
    {
        co_await RealSeconds(8);
        Destroy(object());
    }
};

static bool HasFreeMoment()
{
    const GameNotifyEvent::Place place = GetCurrentStateForShow();
    return place.state != GameNotifyEvent::State::Invalid && (IsOnWorldMap() || place.screen == GameNotifyEvent::Screen::CountedResult) &&
           !LoadingScreen::isShown() && !GameNotifyManager::IsBusy() &&
           (!place.topContext || place.topContext->preferredDisplayOrder() != ContextPreferredOrder::ModalWindow);
}

void OtherProgressNotice::Update()
{
    SyncManager& sync = Service<SyncManager>();
    const bool isConflict = sync.currentSyncState() == SyncState::Conflict;
    m_hasAsked &= isConflict && !States::IsCurrent<RacePlayState>();
    const bool hasNews = (isConflict && !m_hasAsked) || sync.hasNewsOfNewerProfile();
    if (!hasNews || m_newMap.IsRunning() || !HasFreeMoment())
        return;
    ContextOwner& screens = *ContextOwner::ofState();
    if (sync.TakeNewsOfNewerProfile())
        NewScreen<UINewerProgressLine>(screens.canvas->object());
    if (!isConflict || m_hasAsked)
        return;
    m_hasAsked = true;
    sync.SettleConflict(screens, [this](SyncUserChoice choice) { if (choice == SyncUserChoice::Server) m_newMap = ShowNewProfile(); });
}

// What he sees was made of the other one. A lesson that the new one has yet to learn begins by itself.
Task OtherProgressNotice::ShowNewProfile()
{
    co_await Until([]
    {
        const ContextOwner* screens = ContextOwner::ofState();
        return screens && !screens->IsActive<UIModalWindowContext>();
    });
    if (TutorialHelper::IsFullyCompleted())
        WorldMapRootState::OpenSubState(WorldMapRootState::WorldMapSubState::None);
}

SCREEN_SAMPLE(UINewerProgressLine, OnMap)
{
    NewScreen<UINewerProgressLine>(RootCanvas::instance->object());
    sample.hasWayBack = false;
}
