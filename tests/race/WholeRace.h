#pragma once
// A race from the grid on, as the program runs it from its command line with --autopilot.
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "core/Service.h"
#include "driving/PlayerCar.h"
#include "economy/Economy.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/Scene.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "playtester/Driver.h"
#include "race/CurrentLevelData.h"
#include "race/RaceManager.h"
#include "../support/Stages.h"

struct WholeRace : Driver
{
    // Without a seed it is the stage's own road, as a player meets it, with other traffic at each attempt.
    WholeRace(int stage, std::optional<int> seed, int carId = 36, const std::map<UpgradeName, int>& parts = {}, int attempt = 0)
        : Driver({.autopilot = true, .stage = stage, .seed = seed})
    {
        CarSelection::SetRaceSelectedCarId(carId, true);
        if (!parts.empty())
            Economy::RestoreCar(*Service<SaveDataProxy>().saveDataManager, carId, parts);
        if (!seed)
            CurrentLevelData::attempt = attempt;
        if (TimedSpecialRaces::IsRandomRaceChain(RaceContextData::lastStage->raceChainId))
            MatchToCar(const_cast<StageMetaVask&>(*RaceContextData::lastStage), carId);
        if (!RunUntil([] { return RaceGameCtx::instance != nullptr; }, 10))
            throw std::runtime_error("The race was not built");
    }

    // A random race asks for what his car has, or a little less or more, by its chain.
    static void MatchToCar(StageMetaVask& stage, int carId)
    {
        using enum SpecialRaceSubType;
        stage.raceSubType = stage.raceChainId == TimedSpecialRaces::CAMPAIGN_RANDOM_EASY ? RandomEasy :
                            stage.raceChainId == TimedSpecialRaces::CAMPAIGN_RANDOM_NORMAL ? RandomNormal : RandomHard;
        TimedSpecialRaces::UpdateRandomStageRating(stage, carId, 0);
    }

    RaceManager& race() { return *RaceGameCtx::instance->raceManager; }
    PlayerCar& player() { return *race().cars.playerCar; }
    void Drive(float untilTime, const std::function<bool()>& isThere = [] { return false; })       // seconds, or to the end of the race
    {
        while (!race().raceEnded() && race().raceTime() < untilTime && !isThere())
            Step();
    }
};
