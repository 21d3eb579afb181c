#pragma once
// The groups of GlobalParams that tune money, fuel, rewards and the ratings of cars.

struct EconomyTuning
{
    struct StageFarmingRewardRatioParams               // shares of a reward
    {
        float customFirstSuccessful = 1;
        float customSecond = 0.2f;
        float customStageLose = 0;
        float timedEventFirstSuccessful = 1;
        float timedEventSecond = 1;
        float freeRaceFirstSuccessful = 1;
        float freeRaceSecond = 0.04f;
    };

    struct CarParams
    {
        // Both ends of the bars that compare cars: km/h, seconds, horse power, m/s².
        float maxTopSpeed = 300;
        float maxZeroToHundred = 30;
        float maxHorsePower = 500;
        float maxSideAccel = 10;
        float minTopSpeed = 100;
        float minZeroToHundred = 2;
        float minHorsePower = 100;
        float minSideAccel = 0.6f;
        float standingStartRPMDownScale = 0.9f;
    };

    struct FuelParams
    {
        static constexpr int DEFAULT_MAX_FUEL = 10;

        int maxAllowedCurFuel = 400;
        int initialFuelMaxSize = 10;
        float restoreFuelMinutes = 10;                 // for one unit
        int fuelForRace = 1;
        int fuelForXRace = 1;
        int fuelForMonoRace = 1;
        int fuelForRandomRace = 1;
        int fuelForFreeRace = 1;
        int fuelForTimedEvent = 1;
        int fuelForFreeRide = 0;
        int fuelForFreeRideDuel = 1;
    };

    struct MoneyParams
    {
        int currencyExchangeRate = 450;                // coins for a piece of gold
    };

    StageFarmingRewardRatioParams stageFarmingRewardRatio;
    CarParams car;
    FuelParams fuelParams;
    MoneyParams money;
};
