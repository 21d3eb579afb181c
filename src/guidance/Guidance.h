#pragma once
// What the rest of the game may ask about tutorials and notifications (docs/story.md).
#include "engine/Object.h"
#include "flow/GameNotifyEvent.h"
#include <functional>

class StageMetaWrapper;
struct PlayerCarMetaVask;
struct StageMetaVask;
enum class MonologueCharacterOrientation : int;

enum class TutorialsSkipType : int { IntroStage, BuyCar };
enum class IntroStageResult : int { Exit, Win, Lose };

struct TutorialHelper
{
    static bool StartFSM() { return false; }                               // true: a lesson leads on from the start
    static void ProcessRaceStarted(int stageId) {}
    static void ProcessRaceRestart(ContextOwner* screens) {}
    static bool CanBack(const ContextOwner* screens) { return true; }      // false while a lesson holds the player
    static bool CanExitRace(const ContextOwner* screens) { return true; }  // the same for the menu of a race
    static bool TryExitRace(ContextOwner* screens) { return CanExitRace(screens); }
    static void ProcessRaceWindowOpened(ContextOwner* screens) {}
    static bool IsComplete(TutorialKeys key) { return true; }              // there is nothing to learn yet
    static bool IsSkipTutorialsOrKeyCompleted(TutorialKeys key) { return true; }
    static bool IsFullyCompleted() { return true; }
    static bool IsTutorStagesCompleted() { return true; }
    static bool ProcessEndRace(ContextOwner* screens, bool isWin) { return false; }    // true: a lesson takes the result's place
};

struct GameStoryManager                                // hints that the story's people give
{
    static void ProcessNewChapterOpened(int chapterNumber) {}
    static void ProcessRaceCarSelection(const StageMetaWrapper& race, const std::vector<const PlayerCarMetaVask*>& cars) {}
    static void ProcessCampaignRaceFinished(const StageMetaVask& stage, bool isWin) {}
    static std::shared_ptr<GameNotifyEvent> RestoreHintEvent(int hintId) { return nullptr; }
};

struct MonologueManager                                // nobody speaks yet, so each speech is over at once
{
    static void ShowMonologue(ContextOwner& screens, int monologueId, std::function<void()> onClosed, MonologueCharacterOrientation side)
    {
        onClosed();
    }
};

// The one queue of all that is put before the player between races. It is saved with the profile.
//
//     GameNotifyManager::Add<GameEvent_LevelUp>(level);
class GameNotifyManager : public Component
{
public:
    template<class T, class... Arguments>
    static void Add(Arguments... arguments) { AddGameEvent(std::make_shared<T>(std::move(arguments)...)); }
    static void AddGameEvent(std::shared_ptr<GameNotifyEvent> gameEvent);      // it may refuse itself, or push others out

    static GameNotifyEvent* currentEvent();            // on screen, and so no longer in the queue
    static bool IsBusy() { return currentEvent() != nullptr; }
    static void ForceUpdateEvents();                   // looks at the queue in the next frame, not at the next regular time
    static bool OnEventQuietlyDie(const GameNotifyEvent& gameEvent);           // false: it is on screen
    static void Save();

    // Of those that wait, and of exactly that class.
    template<class T>
    static T* Find(const std::function<bool(const T&)>& match = {});
    template<class T>
    static bool ContansEvent(const std::function<bool(const T&)>& match = {}) { return Find<T>(match) != nullptr; }
    static void ClearAllEvents(const std::type_info& type);

private:
    static GameNotifyManager& Get();
    void Awake() override;
    void Update() override;
    void Load();
    void Sort();
    bool Remove(const GameNotifyEvent& gameEvent);
    bool TryShowNextEvent();
    void CompleteCurrentEvent();

    GameNotifyEvent::Queue m_events;                   // in the order in which they are to be shown
    std::shared_ptr<GameNotifyEvent> m_currentEvent;
    float m_leftWaitTime = 0;                          // seconds until the queue is looked at again
    Subscription m_profileReplaced, m_stateEntered;
};

template<class T>
T* GameNotifyManager::Find(const std::function<bool(const T&)>& match)
{
    for (const auto& waiting : Get().m_events)
        if (GameNotifyEvent& event = *waiting; typeid(event) == typeid(T) && (!match || match(static_cast<T&>(event))))
            return &static_cast<T&>(event);
    return nullptr;
}

// The kinds of notifications; those of the shop are in store/StoreNotifications.h. What one grants, it grants as it is shown.

class GameEvent_LevelUp : public GameNotifyEvent
{
public:
    explicit GameEvent_LevelUp(int level) : m_level(level) {}

    int GetPriority() const override;
    std::optional<GameEventSaveData> GetSaveData() const override { return SaveAs(m_level); }
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;

private:
    int m_level;
    bool m_isOverResult = false;
};

class GameEvent_ChapterComplete : public GameNotifyEvent               // pays, and opens the next chapter
{
public:
    GameEvent_ChapterComplete(int chapterId, int stageId, bool highestPriority = false)
        : m_chapterId(chapterId), m_stageId(stageId), m_highestPriority(highestPriority) {}

    int chapterId() const { return m_chapterId; }

    int GetPriority() const override { return m_highestPriority ? 0 : EventPriority::ChapterReward; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    std::optional<GameEventSaveData> GetSaveData() const override { return SaveAs(m_chapterId, m_stageId); }
    bool IsCanShowNow(const Place& place) override { return place.IsOnMap() || place.screen == Screen::TimedEventMap; }
    bool StartShow(ContextOwner& screens) override;

private:
    int m_chapterId, m_stageId;
    bool m_highestPriority;
};

class GameEvent_AutoSellCarParts : public GameNotifyEvent              // sells the drawings that are of no use, and says so
{
public:
    int GetPriority() const override { return EventPriority::AutoSellCarParts; }
    bool IsCanShowNow(const Place& place) override { return place.state == State::WorldMap; }
    bool StartShow(ContextOwner& screens) override;
};

class GameEvent_UpgradeComplete : public GameNotifyEvent               // shows the mechanics at their work
{
public:
    int GetPriority() const override { return EventPriority::Upgrade; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    bool IsCanShowNow(const Place& place) override { return place.IsOnMap() || place.state == State::Garage; }
    bool StartShow(ContextOwner& screens) override;
};

class GameEvent_ShowRaceChainWindow : public GameNotifyEvent           // back on the world map, that campaign opens
{
public:
    GameEvent_ShowRaceChainWindow(int completedStageId, int campaignId, bool openStageForRace = false)
        : m_completedStageId(completedStageId), m_campaignId(campaignId), m_openStageForRace(openStageForRace) {}

    int GetPriority() const override { return EventPriority::RaceChain; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    std::optional<GameEventSaveData> GetSaveData() const override { return SaveAs(m_completedStageId, m_campaignId); }
    bool IsCanShowNow(const Place& place) override { return place.state == State::WorldMap || place.screen == Screen::WorldMap; }
    bool StartShow(ContextOwner& screens) override;

private:
    int m_completedStageId, m_campaignId;
    bool m_openStageForRace;
};

class GameEvent_WhatsNew : public GameNotifyEvent                      // after an update of the game
{
public:
    int GetPriority() const override { return EventPriority::WhatsNew; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;
};
