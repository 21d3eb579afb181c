#pragma once
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "flow/ContextOwner.h"
#include "flow/GameManager.h"
#include "flow/States.h"
#include "persistence/Persistence.h"

// A player on the world map, with a new profile in memory and clocks that only move when told.
struct TestProfile
{
    FakeClocks clocks;
    BaseState worldMap, race;
    SaveDataProxy* saves = nullptr;

    TestProfile()
    {
        Time::UseClocks(&clocks);
        clocks.realTime = 100;
        worldMap.belongsToWorldMap = true;
        race.disableAllocActions = true;
        States::current = &worldMap;
        Load();
    }
    TestProfile(const TestProfile&) = delete;
    ~TestProfile()
    {
        UnloadAllScenes();
        ProfileStore().DeleteAll();
        States::current = nullptr;
        Time::UseClocks(nullptr);
    }

    void Load()                                        // as if the program began again
    {
        UnloadAllScenes();
        saves = &NewObject("saves").Add<SaveDataProxy>();
    }

    template<class T>
    T& Get()
    {
        return saves->Get<T>();
    }

    void Run(int frames, double seconds = 0.02)        // for each frame
    {
        for (int i = 0; i < frames; ++i)
        {
            clocks.Advance(seconds);
            RunFrame();
        }
    }
};
