#pragma once
// What the rest of the game may ask about tutorials, the story's hints (docs/guidance.md) and notifications (docs/story.md).
#include "engine/Object.h"
#include "flow/GameNotifyEvent.h"
#include <functional>

class BasicTutorsFSM;
class NewUpgradesDetector;
class StageMetaWrapper;
struct GameStoryDialogItem;
struct GameStoryHintMeta;
struct GameStoryHintOpenCondition;
struct PlayerCarMetaVask;
struct StageMetaVask;
enum class GameStoryHintOpenConditionType : int;
enum class MonologueCharacterOrientation : int;

enum class TutorialsSkipType : int { IntroStage, BuyCar };
enum class IntroStageResult : int { Exit, Win, Lose };

// Leads a new player through the film, three races and the purchase of a car to the story (guidance/tutorials).
// A game that was started without guidance has none, and answers as if he had learnt it all.
class TutorialHelper : public Component
{
public:
    static bool StartFSM();                            // true: a tutorial, or the way to the map, leads on from here
    static BasicTutorsFSM* GetFSM();                   // the running tutorial, or an empty one; null without guidance
    static void SetIdleMode();                         // ends it, and starts no other

    static bool IsSkipTutorials(bool forceUpdate = false);
    static bool IsComplete(TutorialKeys key);
    static bool IsSkipTutorialsOrKeyCompleted(TutorialKeys key) { return IsSkipTutorials() || IsComplete(key); }
    static bool IsFullyCompleted() { return IsSkipTutorialsOrKeyCompleted(TutorialKeys::BuyCar); }
    static bool IsTutorStagesCompleted() { return IsComplete(TutorialKeys::StoryFirstRace); }
    static bool IsSkipAnimations();
    static ShownTutorialsSaveData& GetSaveData();

    // What races and screens tell the running tutorial, and ask of it
    static void ProcessRaceStarted(int stageId);
    static void ProcessRaceRestart(ContextOwner* screens);
    static void ProcessRaceWindowOpened(ContextOwner* screens);
    static bool ProcessEndRace(ContextOwner* screens, bool isWin);     // true: a lesson takes the result's place
    static bool CanBack(const ContextOwner* screens);                  // false while a lesson or a speaker holds the player
    static bool CanExitRace(ContextOwner* screens);                    // the same for the menu of a race
    static bool TryExitRace(ContextOwner* screens) { return CanExitRace(screens); }

private:
    friend class BasicTutorsFSM;
    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    void Run(std::shared_ptr<BasicTutorsFSM> next);
    Task FollowNewProfile();

    static inline Ref<TutorialHelper> s_instance;
    std::shared_ptr<BasicTutorsFSM> m_fsm;
    std::shared_ptr<BasicTutorsFSM> m_previous;        // kept, because it is still at work when it starts the next
    std::optional<bool> m_skips;
    Subscription m_profileReplaced, m_sceneUnloading;
};

class StageFailsHistory                                // losses in a row on one stage
{
public:
    int AddFail(const StageMetaVask* stage);           // how many there are now
    void Reset();

    // Spare
    int GetFailsSequenceLength() const { return m_fails; }

private:
    int m_fails = 0, m_stageId = 0;
};

// Hears what happens, and queues the rows of GameStoryHintMeta that wait for it. Without guidance nobody hears.
class GameStoryManager : public Component
{
public:
    static inline Ref<GameStoryManager> instance;

    static std::vector<const GameStoryHintMeta*> QueryAllStoryHints();         // that are not disabled
    static const GameStoryHintMeta* FindStoryHintByTag(std::string_view tagName);      // null: none, or it is disabled
    static void AddGameEvent(const GameStoryHintMeta& hint);
    static void AddStoryHintByTag(std::string_view tagName);
    static void StartNowStoryHintByTag(std::string_view tagName);              // in place of all hints that wait
    static std::shared_ptr<GameNotifyEvent> RestoreHintEvent(const GameEventSaveData& block);
    static const GameStoryHintMeta* GetHintOf(const GameNotifyEvent& shown);   // its row; null for any other notification

    static void ProcessRaceCarSelection(const StageMetaWrapper& race, const std::vector<const PlayerCarMetaVask*>& cars);
    static void ProcessCampaignRaceFinished(const StageMetaVask& stage, bool isWin);
    static void ProcessNewChapterOpened(int chapterNumber);                    // the first is 1
    static void ProcessTimedEventOpened(int timedEventId);

    // Spare
    static void CheckDialogForOldPlayers();            // the story's hint for those who began before there was one

private:
    using Condition = GameStoryHintOpenConditionType;

    void Awake() override;
    void Update() override;
    void ForEachOpenedHint(Condition type, const std::function<bool(const GameStoryHintMeta&)>& callback);
    static void Report(Condition type, const std::function<bool(const GameStoryHintOpenCondition&)>& fires = {});
    static void ReportStage(Condition type, int stageId);
    void ReportLoss(const StageMetaVask& stage);

    std::shared_ptr<NewUpgradesDetector> m_newUpgradesDetector;
    StageFailsHistory m_stageFailsHistory;
    std::vector<std::string> m_onceBetweenRaces;       // names of the rows that have had their chance since the last start
    Subscriptions m_subscriptions;
};

enum class MonologuePushMethodType : int { Push, HideAllAndPush };

// Somebody of the story says one thing, and a press closes it.
struct MonologueManager
{
    using Action = std::function<void()>;              // may be empty

    static void ShowMonologue(ContextOwner& screens, const GameStoryDialogItem& line, Action onClosed, MonologuePushMethodType method);

    // A row of MonologueMetaVask. One that the player has seen is over at once, unless it is forced.
    // False, and nobody is called: there is no such row of the type Tutorial.
    static bool ShowMonologue(ContextOwner& screens, int id, Action onClosed, MonologuePushMethodType method, bool forceShow,
                              MonologueCharacterOrientation side = {}, const std::vector<std::string>& messageParams = {});
    static bool ShowMonologue(ContextOwner& screens, int id, Action onClosed, MonologueCharacterOrientation side)
    {
        return ShowMonologue(screens, id, std::move(onClosed), MonologuePushMethodType::HideAllAndPush, false, side);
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

    std::string ToString() const override { return "GameEvent_LevelUp: to level " + std::to_string(m_level); }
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

    std::string ToString() const override { return "[GameEvent_ChapterComplete: chapterId=" + std::to_string(m_chapterId) + "]"; }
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
    bool IsCanShowNow(const Place& place) override;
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

    std::string ToString() const override;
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
