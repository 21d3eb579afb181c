// The whole game without a window: from the list of races to the road and back.
#include "core/Layers.h"
#include "core/Loop.h"
#include "core/ProgramOptions.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/Button.h"
#include "flow/RaceFlow.h"
#include "flow/RaceStates.h"
#include "flow/StartGame.h"
#include "flow/UIModalWindowContext.h"
#include "flow/WorldMapRootState.h"
#include "data/StageRecords.h"
#include "race/Race.h"
#include "race/RaceSummary.h"
#include <doctest/doctest.h>

namespace
{
struct Game
{
    FakeClocks clocks;
    int errors = 0;
    Subscription log = Logged().Subscribe([this](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });

    Game()
    {
        StartGraphics(GraphicsBackend::None);
        Time::UseClocks(&clocks);
        SetGameLoop();
        SetCollisionLayers();
        PlayerCar::isDrivenByAI = true;
        StartGame({});
        Run(0.1f);
    }
    ~Game()
    {
        EndGame({});
        PlayerCar::isDrivenByAI = false;
        UnloadAllScenes();
        FreeDestroyed();
        ProfileStore().DeleteAll();
        SetLoop({}, {});
        Time::UseClocks(nullptr);
    }

    void Run(float seconds)
    {
        for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
        {
            clocks.Advance(Time::FixedStep);
            RunFrame();
        }
    }

    template<class State>
    bool RunUntil(int mostSeconds)
    {
        for (int step = 0; step < mostSeconds * 10 && !States::IsCurrent<State>(); ++step)
            Run(0.1f);
        return States::IsCurrent<State>();
    }

    void Press(const char* name)
    {
        for (Button* button : FindComponents<Button>())
            if (button->object().name == name)
                return button->Click();
        FAIL("There is no button " << name);
    }
};
}

TEST_CASE_FIXTURE(Game, "a race from the list to its result, and once more")
{
    REQUIRE(States::IsCurrent<WorldMapRootState>());
    Press("start");
    CHECK(RunUntil<RacePlayState>(6));
    CHECK(RunUntil<RaceResultState>(200));
    CHECK(RaceSummary::current->timeSpent > 30);
    Press("again");
    CHECK(RunUntil<RacePlayState>(6));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "the player may leave or restart at any moment")
{
    for (const float after : {0.02f, 0.1f, 2.0f, 4.5f, 7.0f})
    {
        CAPTURE(after);
        Press("start");
        Run(after);
        RestartRace();
        Run(after);
        LeaveRace();
        CHECK(RunUntil<WorldMapRootState>(2));
        CHECK(RaceGameCtx::instance == nullptr);
        Run(0.1f);
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "the pause leads back, again and out")
{
    Press("start");
    REQUIRE(RunUntil<RacePlayState>(6));
    const auto pause = [this]
    {
        Press("pauseButton");
        Run(0.5f);
        CHECK(Time::GetTimeScale() == 0);
    };
    pause();
    Press("resume");
    Run(2);
    CHECK(Time::GetTimeScale() == 1);
    pause();
    Press("restart");
    CHECK(RunUntil<RacePlayState>(8));
    CHECK(Time::GetTimeScale() == 1);
    pause();
    Press("exit");
    CHECK(RunUntil<WorldMapRootState>(2));
    CHECK(Time::GetTimeScale() == 1);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Game, "a race without a road ends in a word and the list")
{
    StageMetaVask stage = *BaseModel::GetById<StageMetaVask>(500001);
    for (const std::vector<std::string>& scenes : {std::vector<std::string>{}, {"Nowhere"}, {WorldMapRootState::sceneName}})
    {
        stage.lightPresets = scenes;
        stage.levelResourcePath = "Levels/Nowhere";
        RaceContextData::RememberRace(stage, 5000, RaceType::Race);
        LoadRace();
        Run(0.3f);
        CHECK(States::IsCurrent<WorldMapRootState>());
        CHECK(ContextOwner::current()->IsActive<UIModalWindowContext>());
    }
    RaceContextData::lastStage = nullptr;
}
