#pragma once
// A race from the grid on, as the program runs it from its command line with --autopilot.
#include "core/Service.h"
#include "driving/PlayerCar.h"
#include "economy/Economy.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/Scene.h"
#include "persistence/Persistence.h"
#include "playtester/Driver.h"
#include "race/RaceManager.h"
#include "../support/Stages.h"

struct WholeRace : Driver
{
    WholeRace(int stage, int seed, int carId = 36, int levelOfParts = 0) : Driver({.autopilot = true, .stage = stage, .seed = seed})
    {
        RaceContextData::raceCarId = carId;
        std::map<UpgradeName, int> parts;
        for (const UpgradeName kind : availableUpgradeNames)
            parts[kind] = levelOfParts;
        if (levelOfParts > 0)
            Economy::RestoreCar(*Service<SaveDataProxy>().saveDataManager, carId, parts);
        if (!RunUntil([] { return RaceGameCtx::instance != nullptr; }, 10))
            throw std::runtime_error("The race was not built");
    }

    RaceManager& race() { return *RaceGameCtx::instance->raceManager; }
    PlayerCar& player() { return *race().cars.playerCar; }
    void Drive(float untilTime, const std::function<bool()>& isThere = [] { return false; })       // seconds, or to the end of the race
    {
        while (!race().raceEnded() && race().raceTime() < untilTime && !isThere())
            Step();
    }
};
