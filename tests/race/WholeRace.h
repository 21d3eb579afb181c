#pragma once
// A race from the grid on, as the program runs it from its command line with --autopilot.
#include "app/Loop.h"
#include "app/ProgramOptions.h"
#include "app/StartRace.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "race/RaceManager.h"

struct WholeRace
{
    FakeClocks clocks;

    WholeRace(int stage, int seed, int carId = 1)
    {
        Time::UseClocks(&clocks);
        SetGameLoop();
        SetCollisionLayers();
        PlayerCar::isDrivenByAI = true;
        StartRaceFromOptions({.stage = stage, .seed = seed, .autopilot = true});
        RaceContextData::raceCarId = carId;
        for (int frame = 0; frame < 10 && !RaceGameCtx::instance; ++frame)
            Step();
        if (!RaceGameCtx::instance)
            throw std::runtime_error("The race was not built");
    }
    ~WholeRace()
    {
        EndRaceFromOptions({});
        PlayerCar::isDrivenByAI = false;
        RaceContextData::raceCarId = 1;
        UnloadAllScenes();
        SetLoop({}, {});
        Time::UseClocks(nullptr);
    }

    void Step()
    {
        clocks.Advance(Time::FixedStep);
        RunFrame();
    }
    RaceManager& race() { return *RaceGameCtx::instance->raceManager; }
    PlayerCar& player() { return *race().cars.playerCar; }
    void Drive(float untilTime, const std::function<bool()>& isThere = [] { return false; })       // seconds, or to the end of the race
    {
        while (!race().raceEnded() && race().raceTime() < untilTime && !isThere())
            Step();
    }
};
