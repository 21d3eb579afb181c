#pragma once
// The whole game, on clocks that the test moves.
#include "app/Loop.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Graphics.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/Button.h"
#include "flow/States.h"
#include "race/Race.h"
#include <doctest/doctest.h>

struct Game
{
    FakeClocks clocks;
    int errors = 0;
    Subscription log = Logged().Subscribe([this](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });

    explicit Game(GraphicsBackend drawing = GraphicsBackend::None)
    {
        StartGraphics(drawing);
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
        RaceContextData::lastStage = nullptr;
        RaceContextData::raceMetaWrapper = nullptr;
        RaceContextData::raceCarId = 1;
        UnloadAllScenes();
        FreeDestroyed();
        ProfileStore().DeleteAll();
        SettingsStore().DeleteAll();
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

    void Type(const char* key)
    {
        for (const float down : {1.0f, 0.0f})          // within one frame
            FeedInput({.kind = InputEvent::Kind::Key, .control = key, .value = {down, 0}});
        Run(2 * Time::FixedStep);
    }

    void Press(const char* name)
    {
        for (Button* button : FindComponents<Button>())
            if (button->object().name == name)
                return button->Click();
        FAIL("There is no button " << std::string(name));
    }
};
