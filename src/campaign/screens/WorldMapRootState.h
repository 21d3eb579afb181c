#pragma once
// Where the player is between races. The root owns the screens; the map, the story and the garage are states below it.
//
//     WorldMapRootState::OpenStory([] { .. });           // from any state, also while the state is changing
#include "flow/BaseGameState.h"
#include <functional>

class WorldMapRootState : public BaseGameState
{
public:
    enum class WorldMapSubState : int
    {
        None, WorldMap, Garage, Story, Multiplayer, LongRide, TimedEvent, TimedEventFirstEntry, TimedEventGarage, TimedEventEnded,
        FreeRide,
    };
    using Action = std::function<void()>;              // may be empty

    static constexpr const char* sceneName = "Map";
    static void BuildScene();

    // `before` runs as soon as the state may change, `after` when the sub-state is entered. None builds the map anew.
    static void OpenSubState(WorldMapSubState subState, Action after = {}, Action before = {});
    static bool HasSubState(WorldMapSubState subState);                // one that the game has not, opens nothing

    static void OpenWorldMap(Action after = {}, Action before = {}) { OpenSubState(WorldMap, after, before); }
    static void TryOpenWorldMap(Action after = {}, Action before = {});        // nothing at all while the state is changing
    static void OpenStory(Action after = {}, Action before = {}) { OpenSubState(Story, after, before); }
    static void OpenFreeRide(Action after = {}, Action before = {}) { OpenSubState(FreeRide, after, before); }
    static void OpenMultiplayer(Action after = {}, Action before = {}) { OpenSubState(Multiplayer, after, before); }
    static void OpenTimedEvent(Action after = {}, Action before = {}) { OpenSubState(TimedEvent, after, before); }
    static void OpenTimedEventFirstEntry(Action after = {}, Action before = {}) { OpenSubState(TimedEventFirstEntry, after, before); }
    static void OpenTimedEventEnded(Action after = {}, Action before = {}) { OpenSubState(TimedEventEnded, after, before); }
    static void OpenTimedEventGarage(Action after = {}, Action before = {}) { OpenSubState(TimedEventGarage, after, before); }
    static void OpenGarage(Action after = {}, Action before = {}) { OpenSubState(Garage, after, before); }
    static void OpenGarageCarViewSubState(std::optional<int> carId, Action before = {});       // none: the one he chose last
    static void OpenGarageCarUpgradeView(std::optional<int> carId);    // without a car only the garage

    bool isSemanticRoot() const override { return true; }
    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
    void OnExit() override;
    void OnResume() override;

private:
    using enum WorldMapSubState;
    static Task ToSubState(States& states, WorldMapSubState subState, Action after, Action before);
    Task GoOn();

    WorldMapSubState m_openSubState = None;            // asked for from outside, and opened when the root is entered
    Action m_subStateAfterCallback;
};

class WorldMapState : public BaseState
{
public:
    static void ClearAndPushInitialWorldMapContexts();                 // makes the screens anew
    static ContextOwner& ShowMapUnlessOnTop();                         // for a screen that is to take its place
    void ForceReloadIfNeeded();                        // when another player's profile has come meanwhile

    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
    void OnExit() override;

private:
    bool m_forceReloadWorldMapState = false;
    Subscription m_profileReceived;
};

// Stands beside the root, so that the way through it leaves the root and enters it again.
class WorldMapReloadState : public BaseState
{
    void OnEnter() override { Return(); }
    Task Return();
};

// The map of the story's chapters. Whoever opens it says which chapter is shown.
class StoryState : public BaseState
{
    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
};
