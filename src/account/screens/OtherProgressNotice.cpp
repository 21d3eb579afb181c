/*
 * Watches the sync state every frame and tells the player of progress made elsewhere. Both kinds
 * of news wait for a free moment, on the map or at a counted result with no window, loading screen
 * or notification in the way. A newer profile that was taken gets a passing line; a conflict gets
 * a question, put once until m_hasAsked is cleared. If he picks the server's profile, m_newMap
 * runs to rebuild the map, and Update does nothing until that has ended.
 */
#include "account/screens/OtherProgressNotice.h"
#include "account/SyncManager.h"
#include "account/screens/ProfileNotice.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "flow/Flow.h"
#include "flow/LoadSceneState.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "guidance/Guidance.h"
#include "guidance/notify/NotifyPlace.h"
#include "raceui/RaceStates.h"

class UINewerProgressLine : public Component           // nothing waits for it
{
    void Start() override { EndSoon(); }
    void Update() override
    {
        // Keeps the line last among its siblings, in front of pages opened after it. An open
        // window stays above it.
        if (object().parent()->children().back() != &object() && !IsWindowOpen())      // he may go on to another page meanwhile
            object().SetSiblingIndex(INT_MAX);
    }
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
           !LoadingScreen::isShown() && !GameNotifyManager::IsBusy() && !IsWindowOpen();
}

void OtherProgressNotice::Update()
{
    SyncManager& sync = Service<SyncManager>();
    const bool isConflict = sync.currentSyncState() == SyncState::Conflict;
    // Forgotten once the conflict is over or a race is being driven, so an unsettled one is asked
    // about again after the race.
    m_hasAsked &= isConflict && !States::IsCurrent<RacePlayState>();
    const bool hasNews = (isConflict && !m_hasAsked) || sync.hasNewsOfNewerProfile();
    if (!hasNews || m_newMap.IsRunning() || !HasFreeMoment())
        return;
    ContextOwner& screens = *ContextOwner::ofState();
    // Taken only now that the line can be shown.
    if (sync.TakeNewsOfNewerProfile())
    {
        // A second piece of news replaces the line, and its eight seconds start anew.
        if (m_line)
            Destroy(*m_line);
        m_line = &NewScreen<UINewerProgressLine>(screens.canvas->object()).object();
    }
    if (!isConflict || m_hasAsked)
        return;
    // Set before asking, or the next frame could ask again.
    m_hasAsked = true;
    sync.SettleConflict(screens, [this](SyncUserChoice choice) { if (choice == SyncUserChoice::Server) m_newMap = ShowNewProfile(); });
}

// What he sees was made of the other one. A lesson that the new one has yet to learn begins by itself.
Task OtherProgressNotice::ShowNewProfile()
{
    co_await Until([]
    {
        // Fetched anew at each check, as the state and its screens may change during the wait.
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
