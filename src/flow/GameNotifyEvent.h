#pragma once
// Something to be put before the player when he is not racing. It waits in the queue of GameNotifyManager (guidance/Guidance.h)
// until he is in a place that it accepts; the next one waits until its window is closed.
#include "engine/Ref.h"
#include "persistence/GuidanceSaveData.h"
#include <algorithm>
#include <memory>

class BaseContext;
class ContextOwner;

struct EventPriority                                   // the lower number is shown first
{
    static constexpr int GameStorePrivileges = 1, WhatsNew = 900, PurchaseConfirm = 950, StoryHint = 1000, UserPolicy = 1010,
                         SubscriptionReward = 1100, MultiplayerEvent = 1200, TimedEventComplete = 1300, TimedEventDayComplete = 1310,
                         TimedEventContinueCampaign = 1320, LevelUp = 3000, ChapterReward = 4000, RankUp = 4500, AppRating = 4600,
                         AutoSellCarParts = 4700, FreeRaceCompensate = 4710, Subscription = 4900, VIP = 5000, Upgrade = 6000,
                         SpecialOffer = 7000, RaceChain = 10000;
};

class GameNotifyEvent
{
public:
    // "WithContext": another screen lies over the state's own.
    enum class State : int
    {
        Invalid, WorldMap, Garage, WorldMapWithContext, GarageWithContext, RaceResult, RaceResultWithContext, RaceStart, Story,
        Multiplayer, TimedEvent, FreeRide,
    };
    enum class Screen : uint8_t { None, Other, WorldMap, ChapterMap, TimedEventMap, CountedResult };

    struct Place                                       // where the player is
    {
        State state = State::Invalid;
        Screen screen = Screen::None;                  // on top
        BaseContext* topContext = nullptr;

        bool IsOnMap() const { return state == State::WorldMap || screen == Screen::ChapterMap; }
    };

    using Queue = std::vector<std::shared_ptr<GameNotifyEvent>>;

    virtual ~GameNotifyEvent() = default;

    virtual int GetPriority() const = 0;
    virtual bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const { return true; }
    virtual std::optional<GameEventSaveData> GetSaveData() const { return {}; }        // without it, it ends with the run
    virtual bool IsOwing() const { return false; }                     // it pays while it is on screen, and stays saved until it has
    virtual bool IsCanShowNow(const Place& place) = 0;                 // asked at each scan of the queue
    virtual bool StartShow(ContextOwner& screens) = 0;                 // false drops it for good
    virtual bool IsShowDone() const;                                   // its view is closed, or it has none
    virtual void Release() {}                                          // once, however it leaves the queue of a running game

    virtual std::string ToString() const { return GetEventType(); }    // for the log
    std::string GetEventType() const;                  // the name of its class, which is also its stored name
    void DieQuietly();                                 // leaves the queue, unless it is on screen

protected:
    bool SetTargetView(BaseContext* view);             // false for null
    bool WatchTopScreen(ContextOwner& screens);        // the same for the one that was just opened
    GameEventSaveData SaveAs(int intData1 = 0, int intData2 = 0) const;

    bool NeedOnlyOneInstance(const Queue& queue) const;                // none of exactly this class waits

    template<class T>
    static bool NeedOnlyMe(const Queue& queue, Queue& listToRemove)    // it takes the place of the first T
    {
        const auto older = std::ranges::find_if(queue, [](const auto& event) { return dynamic_cast<const T*>(event.get()); });
        if (older != queue.end())
            listToRemove.push_back(*older);
        return true;
    }

    template<class T, class Predicate>
    static const T* FindFirstInQueue(const Queue& queue, Predicate match)
    {
        for (const auto& event : queue)
            if (const T* found = dynamic_cast<const T*>(event.get()); found && match(*found))
                return found;
        return nullptr;
    }

private:
    Ref<BaseContext> m_targetView;
};
