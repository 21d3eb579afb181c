/*
 * Keeps a queue of notifications sorted by priority, mirrors it in the player's save, and shows
 * them one at a time. Update waits for its period and a free interface, lets TryShowNextEvent
 * start the first event that accepts the present place, then polls it until CompleteCurrentEvent
 * can let it go. A shown event lives in m_currentEvent and no longer in m_events. An event that
 * leaves the queue unshown is released at once, a shown one when it completes.
 */
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "flow/GameUI.h"
#include "flow/LoadSceneState.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "guidance/notify/GameNotifyEventFabric.h"
#include "guidance/notify/NotifyPlace.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "raceui/RaceStates.h"

GameNotifyManager& GameNotifyManager::Get()
{
    return Service<GameNotifyManager>();
}

void GameNotifyManager::Awake()
{
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    // Waiting events may accept the new state, so they are asked at the next Update instead of
    // after the rest of the period.
    m_stateEntered = States::EnterToNewStateEvent.Subscribe([this](BaseState&) { m_leftWaitTime = 0; });
    Load();
}

// The queue

void GameNotifyManager::AddGameEvent(std::shared_ptr<GameNotifyEvent> gameEvent)
{
    GameNotifyManager& self = Get();
    GameNotifyEvent::Queue pushedOut;
    // The newcomer decides: it may refuse to join, and it may name older events to push out. Those
    // are released only if Remove really took them from the queue.
    const bool isWanted = gameEvent->IsNeedAddToQueue(self.m_events, pushedOut);
    for (const auto& older : pushedOut)
        if (self.Remove(*older))
            older->Release();
    if (isWanted)
        self.m_events.push_back(std::move(gameEvent));
    else
        gameEvent->Release();
    self.Sort();
    Save();
}

void GameNotifyManager::ClearAllEvents(const std::type_info& type)
{
    const GameNotifyEvent::Queue before = Get().m_events;
    // Walks a copy, since Remove changes m_events. The typeid test matches the exact class, so
    // events of a derived class stay.
    for (const auto& waiting : before)
        if (GameNotifyEvent& event = *waiting; typeid(event) == type && Get().Remove(event))
            event.Release();
    if (Get().m_events.size() < before.size())
        Save();
}

bool GameNotifyManager::OnEventQuietlyDie(const GameNotifyEvent& gameEvent)
{
    GameNotifyManager& self = Get();
    // Searched by address, not by content. The event on screen has already left the queue, so for
    // it the answer is false without an error in the log.
    const auto found = std::ranges::find(self.m_events, &gameEvent, &std::shared_ptr<GameNotifyEvent>::get);
    if (found == self.m_events.end())
    {
        if (&gameEvent != currentEvent())
            LogError("[GameEvents] Cannot remove event: " + gameEvent.ToString());
        return false;
    }
    // Holds a share of its own, so the event outlives the erase and can still be released.
    const std::shared_ptr<GameNotifyEvent> dying = *found;
    self.m_events.erase(found);
    dying->Release();
    Save();
    return true;
}

bool GameNotifyManager::Remove(const GameNotifyEvent& gameEvent)
{
    return std::erase_if(m_events, [&](const auto& waiting) { return waiting.get() == &gameEvent; }) > 0;
}

void GameNotifyManager::Sort()
{
    // The lowest number comes first, and equal ones keep the order they had.
    std::ranges::stable_sort(m_events, {}, &GameNotifyEvent::GetPriority);
}

void GameNotifyManager::Save()
{
    auto& record = Record<GameNotifySaveData>();
    GameNotifyEvent::Queue unpaid = Get().m_events;
    // A shown event that still owes something is saved too, so a run that ends before it has paid
    // finds it in the queue again after the next load.
    if (const auto& shown = Get().m_currentEvent; shown && shown->IsOwing())
        unpaid.insert(unpaid.begin(), shown);
    record.dataBlocks.clear();
    for (const auto& event : unpaid)
        if (std::optional<GameEventSaveData> block = event->GetSaveData())
            record.dataBlocks.push_back(std::move(*block));
    record.Save();
}

void GameNotifyManager::Load()
{
    // A copy, so the blocks being read stay the same whatever the releases below do to the record.
    // The event on screen is left alone.
    const std::vector<GameEventSaveData> blocks = Record<GameNotifySaveData>().dataBlocks;
    for (const auto& older : std::exchange(m_events, {}))
        older->Release();
    for (const GameEventSaveData& block : blocks)
        if (std::shared_ptr<GameNotifyEvent> event = GameNotifyEventFabric::Create(block))
            m_events.push_back(std::move(event));
    Sort();
}

// Showing

GameNotifyEvent* GameNotifyManager::currentEvent()
{
    return Get().m_currentEvent.get();
}

void GameNotifyManager::ForceUpdateEvents()
{
    Get().m_leftWaitTime = 0;
}

void GameNotifyManager::Update()
{
    // Stands before the countdown, so the wait does not run on during loading or a race, and a
    // shown event is not polled there either.
    if (States::IsCurrent<LoadSceneState, RacePlayState>())
        return;
    m_leftWaitTime -= Time::UnscaledDelta();
    if (!m_currentEvent && (m_leftWaitTime > 0 || GameUI::IsLocked())) // what waits for a lock comes with its end, before he can press
        return;
    // When one event is done the next is tried in the same call. The wait starts anew only when
    // nothing more can be shown.
    while (m_currentEvent || TryShowNextEvent())
    {
        if (!m_currentEvent->IsShowDone())
            return;
        CompleteCurrentEvent();
    }
    m_leftWaitTime = GlobalParams::instance().general.gameNotifyUpdatePeriod;
}

// An event leaves the saved queue in the same frame in which it pays, so a kill neither loses nor repeats a reward. Most pay as
// they start.
bool GameNotifyManager::TryShowNextEvent()
{
    const GameNotifyEvent::Place place = GetCurrentStateForShow();
    if (place.state == GameNotifyEvent::State::Invalid)
        return false;
    for (const auto& event : GameNotifyEvent::Queue(m_events))         // a copy: one that starts may queue others
    {
        // Remove fails for an event that is still in the copy but has been taken out of the queue
        // by an earlier one in this loop.
        if (!event->IsCanShowNow(place) || !Remove(*event))
            continue;
        Save();
        if (event->StartShow(*ContextOwner::ofState()))
        {
            m_currentEvent = event;
            // The save above ran while m_currentEvent was still null, so an owing event needs this
            // second one to get back into the record.
            if (event->IsOwing())
                Save();
            return true;
        }
        event->Release();
    }
    return false;
}

void GameNotifyManager::CompleteCurrentEvent()
{
    // Raised before the release, while the event is still current, so listeners can read it.
    GlobalEventSystem<GameNotifyEventCompletedEvent>::Raise({m_currentEvent.get()});
    std::exchange(m_currentEvent, nullptr)->Release();
    for (const auto& waiting : m_events)               // a banner waits until the map has been free for a second
        waiting->IsCanShowNow(GameNotifyEvent::Place());
    Service<SaveDataProxy>().WriteSoon();              // what it has paid, and what others have noted of it
}
