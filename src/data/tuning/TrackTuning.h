#pragma once
// The groups of GlobalParams that tune traffic.

struct TrackTuning
{
    struct TrafficSpawnParams
    {
        float frontSpawnDistance = 350;                // metres
        float frontDespawnDistance = 400;
        float backDespawnDistance = 100;
        float startupSpawnMinRadius = 200;
        float speedLimitMultiplier = 1;
        bool useDensityLimit = false;
        float limitMinDensity = 0;
        float limitMaxDensity = 0.2f;
        bool limitNormalizeOthers = false;
        float globalDensityFactor = 1;
        float globalDensityFactorMp = 1;               // in multiplayer
        int freeLanes2SpawnPercent = 10;               // cars that leave no lane free, on roads with 2, 3 and more lanes
        int freeLanes3SpawnPercent = 0;
        int freeLanes4SpawnPercent = 0;
        float minDistToNextCar = 2.4f;                 // metres
        float maxDistToNextCar = 4;
        float oneLaneTrafficSpread = 0.5f;
        int dependenceOnRivalCarsMinCount = 2;         // each rival above this takes density off
        float dependenceOnRivalsDecreaseDensityForOne = 0.05f;
    };

    TrafficSpawnParams trafficSpawnParams;
};
