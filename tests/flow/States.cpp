/*
 * Drives the state machine through a small tree of states and checks which callbacks they get, how
 * a change waits for its scene, and how pauses and the loading picture behave. The test states
 * write their callbacks into one shared string, which Heard() returns and empties, so a check sees
 * just what happened since the one before. The Tree fixture sets up the states, a fake clock and
 * the frame loop. A change within the scene takes effect at once, while a scene load is carried
 * out when RunFrame runs that loop.
 */
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "flow/FlowEvents.h"
#include "flow/GameManager.h"
#include "flow/LoadSceneState.h"
#include "flow/spare/WaitGOState.h"
#include "race/RaceEvents.h"
#include <doctest/doctest.h>

namespace
{
std::string calls;

// Id makes each state a type of its own, as the machine finds states by type, and it ends the
// note: entering Spot<2> writes "enter2 ".
template<int Id>
class Spot : public BaseState
{
    void Note(const char* what) { calls += fmt::format("{}{} ", what, Id); }
    void OnEnter() override { Note("enter"); }
    void OnPostEnter() override { Note("post"); }
    void OnExit() override { Note("exit"); }
    void OnPaused() override { Note("pause"); }
    void OnResume() override { Note("resume"); }
};
using Hub = Spot<1>;
using Garage = Spot<2>;
using MapState = Spot<3>;
using Race = Spot<4>;
using Popup = Spot<5>;

struct Hasty : BaseState
{
    void OnEnter() override { States::Change<Hub>(); }
};

// Race lies in another scene, so the change refused here is one that would start a load.
struct HastyTraveller : BaseState
{
    void OnEnter() override { States::Change<Race>(); }
};

struct Tree
{
    FakeClocks clocks;
    States& states;

    Tree() : states(NewObject("States").Add<States>())
    {
        Time::UseClocks(&clocks);
        SetLoop({OtherFixedUpdates()}, {{"scene loads", ApplySceneLoads}, {"fixed steps", RunFixedSteps}, OtherUpdates(), {"tasks", RunTasks},
                                        OtherLateUpdates(), {"destruction", FreeDestroyed}});
        // Garage and MapState are children of the hub, so entering them pauses it instead of
        // leaving it. Race has no parent and names the scene it needs.
        Hub& hub = states.AddState<Hub>();
        states.AddState<Garage>(&hub);
        states.AddState<MapState>(&hub);
        states.AddState<Race>(nullptr, "Race");
        states.AddState<Hasty>();
        states.AddState<HastyTraveller>();
        states.AddPopupState<Popup>();
        states.AddPopupState<WaitGOState>();
        states.AddPopupState<LoadSceneState>();
        // The tests start in the hub with an empty record, so its own entry is not heard.
        States::Change<Hub>();
        calls.clear();
    }
    ~Tree()
    {
        // Unloading comes before FreeDestroyed, which frees what the scenes held. The clock is
        // taken back because Time would otherwise point to a member that dies with the fixture.
        UnloadAllScenes();
        FreeDestroyed();
        SetLoop({}, {});
        Time::UseClocks(nullptr);
    }

    std::string Heard() { return std::exchange(calls, {}); }
};
}

TEST_CASE_FIXTURE(Tree, "who is entered, paused and left on the way from state to state")
{
    States::Change<Garage>();
    CHECK(Heard() == "pause1 enter2 post2 ");
    States::Change<MapState>();                             // beside it: the hub stays as it is
    CHECK(Heard() == "exit2 enter3 post3 ");
    // A change to the state that is already current calls nothing.
    States::Change<MapState>();
    CHECK(Heard() == "");
    States::Push<Popup>();
    CHECK(Heard() == "pause3 enter5 post5 ");
    // The second push of the same popup adds nothing, so a single Pop leads back to the map.
    States::Push<Popup>();
    States::Pop();
    CHECK(Heard() == "exit5 resume3 ");
    States::Push<Popup>();
    // The way back runs from the top down: the popup is left, then the map without being resumed
    // in between, and the hub resumes.
    States::Change<Hub>();
    CHECK(Heard() == "pause3 enter5 post5 exit5 exit3 resume1 ");
    CHECK(States::IsCurrent<Garage, Hub>());
    CHECK_FALSE(States::IsCurrent<Garage, MapState>());
}

TEST_CASE_FIXTURE(Tree, "a state that is being entered may not change it, and the game goes on")
{
    CHECK_THROWS_WITH(States::Change<Hasty>(), "[States] Nested call in state changing!");
    // A refused change must not leave the machine locked. The same holds for a popup, which Change
    // does not accept as a target.
    States::Change<Hub>();
    CHECK(States::IsCurrent<Hub>());
    CHECK_THROWS(States::Change<Popup>());
    CHECK(States::canChangeState());

    RegisterScene("Race", [] {});
    CHECK_THROWS(States::Change<HastyTraveller>());
    // This works only if the refused change to the same state has left no half-done load behind.
    States::Change<Race>();
    RunFrame();
    CHECK(States::IsCurrent<Race>());
}

TEST_CASE_FIXTURE(Tree, "a state in another scene waits for it behind the loading picture")
{
    RegisterScene("Race", [] { NewObject("road"); });
    States::Change<Race>();
    // Just the pause comes at once; the hub is left and the race entered after the scene has
    // loaded in the next frame.
    CHECK(Heard() == "pause1 ");
    CHECK(LoadingScreen::isShown());
    RunFrame();
    CHECK(Heard() == "exit1 enter4 post4 ");
    CHECK(FindObject("road"));
    for (int i = 0; i < 3; ++i)
        RunFrame();
    CHECK_FALSE(LoadingScreen::isShown());

    LoadingScreen::Show();
    LoadingScreen::Hide();
    RunFrame();
    // Showing again calls off the Hide before it, or the picture would be gone within these five
    // frames.
    LoadingScreen::Show();                             // wanted again
    for (int i = 0; i < 5; ++i)
        RunFrame();
    CHECK(LoadingScreen::isShown());
}

TEST_CASE_FIXTURE(Tree, "a scene that does not exist leads back")
{
    states.AddState<Spot<6>>(nullptr, "Nowhere");
    States::Change<Spot<6>>();
    RunFrame();
    RunFrame();
    CHECK(States::IsCurrent<Hub>());
    CHECK(States::canChangeState());
}

TEST_CASE_FIXTURE(Tree, "a change of state during a load ends it, and the next load works")
{
    RegisterScene("Race", [] {});
    RegisterScene("Shop", [] {});
    states.AddState<Spot<6>>(nullptr, "Shop");
    States::Change<Race>();
    // No frame has run yet, so the load for Race is still waiting when this change overtakes it.
    States::Change<Garage>();
    RunFrame();
    CHECK(States::IsCurrent<Garage>());
    States::Change<Spot<6>>();
    RunFrame();
    CHECK(States::IsCurrent<Spot<6>>());
}

TEST_CASE_FIXTURE(Tree, "a pause keeps the time scale, and the end of a race ends it")
{
    GameManager& game = NewObject("game").Add<GameManager>();
    int told = 0;
    const Subscription paused = GlobalEventSystem<GamePausedEvent>::Subscribe([&told](const GamePausedEvent&) { ++told; });
    Time::SetTimeScale(0.5f);
    game.SetGamePause(true);
    // A pause within a pause must not store the current scale of 0 as the one to restore, so 0.5
    // comes back below.
    game.SetGamePause(true, 0.1f);
    CHECK(Time::GetTimeScale() == 0);
    game.SetGamePause(false);
    CHECK(Time::GetTimeScale() == 0.5f);
    Time::SetTimeScale(3);
    game.SetGamePause(true);
    // The end of the race sets the scale to 1, not to the 3 from before the pause.
    GlobalEventSystem<RaceEndedEvent>::Raise({});
    CHECK(Time::GetTimeScale() == 1);
    CHECK(told == 4);
}

TEST_CASE_FIXTURE(Tree, "a state waits for as long as an object exists")
{
    SceneObject& film = NewObject("film");
    // The waiting state is no Spot and writes nothing, so the hub's pause and resume are all that
    // is heard.
    States::State<WaitGOState>()->PushWaiting(film);
    RunFrame();
    CHECK(Heard() == "pause1 ");
    DestroyNow(film);
    RunFrame();
    CHECK(Heard() == "resume1 ");
}

TEST_CASE_FIXTURE(Tree, "the loading picture's bar moves on to the end, and is full only in its last frame")
{
    LoadingScreen::Show();
    const Ref<LoadingProgressBar> bar = FindComponent<LoadingProgressBar>();
    REQUIRE(bar);
    float shown = bar->progress();
    for (int frame = 0; frame < 150; ++frame)
    {
        // Hide comes ahead of frame 148, yet frames 148 and 149 still stay below 1. The frame
        // after them fills the bar, and one more takes the picture away.
        if (frame == 148)
            LoadingScreen::Hide();
        RunFrame();
        CHECK(bar->progress() > shown);
        shown = bar->progress();
        CHECK(shown < 1);
    }
    RunFrame();
    CHECK(LoadingScreen::isShown());
    CHECK(bar->progress() == 1);
    RunFrame();
    CHECK_FALSE(LoadingScreen::isShown());
}

TEST_CASE("a loading bar creeps on until it is told more")
{
    LoadingProgressBar bar;
    // Without news a step adds 0.01, so 0 gives 0.01, then 0.02. A higher report is taken over at
    // once, and a lower one, 0.3 after 0.5, cannot pull the bar back: it creeps to 0.51.
    for (const auto& [reported, shown] : {std::pair{0.0f, 0.01f}, {0.0f, 0.02f}, {0.5f, 0.5f}, {0.3f, 0.51f}, {1.0f, 1.0f}})
    {
        bar.UpdateProgressStep(reported);
        CHECK(bar.progress() == doctest::Approx(shown));
    }
}
