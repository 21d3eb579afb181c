#pragma once
// Which cars the traffic is made of, and how they are spread over the road: content/Settings/TrafficData.json.
#include "engine/AnimationCurve.h"
#include "foundation/Range.h"
#include <array>
#include <optional>

// How traffic cars take a hit, and when they brake to find their lane again.
struct AutoPilotSettings
{
    float distToPlayerForCollisionHandle = 200;    // metres ahead of the player; who is hit farther away drives on
    float shockCollRelativeVelocity = 10;          // m/s
    RangeF shockStateTime{1, 4};                   // seconds
    float collisionChanceToBlockSteering = 0.5f;
    float minSpeedForLaneCorrection = 25;          // km/h
    float minLaneOffsetForLaneCorrection = 0.5f;   // metres
};

struct TrafficData : AutoPilotSettings
{
    enum CarGroup : uint32_t                       // flags
    {
        SmallCars = 1,
        FastCars = 2,
        LightTrucks = 4,
        HeavyTrucks = 8,
        PoliceCars = 16,
    };

    struct CarData
    {
        std::string prefab;                        // path of the model's template
        float length = 0;                          // of that model, metres
        float spawnChance = 100;                   // against the others; 0: never
        std::optional<Color> color;                // in place of the group's: a cab
    };

    struct CarGroupInfo
    {
        std::vector<CarData> cars;
        Range speed{50, 100};                      // km/h
        std::vector<Color> colors;                 // none: each model has its own
    };

    struct TrafficCar                              // a car as it shall appear on the road
    {
        const CarData* car = nullptr;
        int speedLimitKMH = 0;
        std::optional<Color> color;
    };

    CarGroupInfo smallCars, fastCars, lightTrucks, heavyTrucks, policeCars;
    std::vector<Color> rivalCarsColors;

    int maxCarsInRace = 150;
    float maxCarsForwardOppositeRatio = 0.5f;      // share of the oncoming ones
    int leftCarsDownSpawnChance = 20;              // with fewer cars left than this, only some spawn:
    int spawnChanceValue = 30;                     // percent

    float startSpawnDist = 100;                    // metres ahead of the player where the traffic begins
    float despawnDistanceFromSpawnLine = 200;      // metres beyond the line where cars appear
    float ncgp_AddSafeDist = 1;                    // metres between two cars of a lane, besides the longest car's length
    float ncgp_OverrideSafeDist = 0;               // above 0: metres from car to car, however long they are

    // Gaps between cars vary: each by a random factor, and all of them in waves along the road.
    RangeF randomDensitySpread;                    // factor; 0 to 0: none
    bool useModulation = false;
    AnimationCurve modulatorCurve;                 // factor over 0 to 1 of a period
    float modulationPeriod = 1000;                 // metres

    // On each side of the road one lane stays free of new cars, so that there is always a way through.
    Range freeLaneLength{100, 300};                // metres until another lane takes its turn; 0 to 0: no free lane
    Range prevFreeLaneLength{50, 100};             // metres that the one before still stays free
    bool ignorePrevLanePrevent = false;            // it may step straight back

    float copSpawnDistFactor = 0.9f;               // of the player's top speed, to meet police where the stage wants it

    // Spare. The densities that count are those of the tuning.
    float globalDensityFactor = 1, globalDensityFactorMP = 1;
    RangeF collisionBrakeTime{1, 2};               // seconds
    float hornDist = 50;                           // metres
    bool enableTrafficLaneChange = false;
    float distRangeToLaneChange = 500;             // metres
    RangeF periodToLaneChange{5, 10};              // seconds
    RangeF laneChangeAddDist{10, 100};             // metres

    using Groups = std::array<std::pair<CarGroup, const CarGroupInfo*>, 5>;
    Groups groups() const;
    static std::string ToString(uint32_t groupMask);                           // "SmallCars HeavyTrucks "
    float GetMaxCarLength(uint32_t groupMask) const;                           // of those that may appear, metres
    std::optional<TrafficCar> GetRandomCar(uint32_t groupMask) const;          // empty when the groups have no cars
};
