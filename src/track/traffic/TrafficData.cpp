/*
 * Lists the traffic settings field by field for the DESCRIBE macros, and answers what the spawning
 * code asks of the car groups. groups() pairs each flag with its list, so the length query and the
 * random draw walk all groups in one loop and skip those outside the caller's mask. Both also skip
 * cars whose spawnChance is 0.
 */
#include "track/traffic/TrafficData.h"
#include "engine/Describe.h"
#include "foundation/Shuffle.h"

DESCRIBE_ENUM(TrafficData::CarGroup, SmallCars, FastCars, LightTrucks, HeavyTrucks, PoliceCars);
DESCRIBE(TrafficData::CarData, FIELD(prefab), FIELD(length), FIELD(spawnChance), FIELD(color));
DESCRIBE(TrafficData::CarGroupInfo, FIELD(cars), FIELD(speed), FIELD(colors));
DESCRIBE(AutoPilotSettings, FIELD(distToPlayerForCollisionHandle), FIELD(shockCollRelativeVelocity), FIELD(shockStateTime),
         FIELD(collisionChanceToBlockSteering), FIELD(minSpeedForLaneCorrection), FIELD(minLaneOffsetForLaneCorrection));
DESCRIBE(TrafficData, BASE(AutoPilotSettings),
         FIELD(smallCars), FIELD(fastCars), FIELD(lightTrucks), FIELD(heavyTrucks), FIELD(policeCars),
         FIELD(rivalCarsColors), FIELD(maxCarsInRace), FIELD(maxCarsForwardOppositeRatio), FIELD(leftCarsDownSpawnChance),
         FIELD(spawnChanceValue), FIELD(startSpawnDist), FIELD(despawnDistanceFromSpawnLine), FIELD(ncgp_AddSafeDist),
         FIELD(ncgp_OverrideSafeDist), FIELD(randomDensitySpread), FIELD(useModulation), FIELD(modulatorCurve),
         FIELD(modulationPeriod), FIELD(freeLaneLength), FIELD(prevFreeLaneLength), FIELD(ignorePrevLanePrevent),
         FIELD(copSpawnDistFactor), FIELD(globalDensityFactor), FIELD(globalDensityFactorMP), FIELD(collisionBrakeTime),
         FIELD(hornDist), FIELD(enableTrafficLaneChange), FIELD(distRangeToLaneChange), FIELD(periodToLaneChange),
         FIELD(laneChangeAddDist));

TrafficData::Groups TrafficData::groups() const
{
    // The pointers lead into this object, so the array must not outlive it.
    return {{{SmallCars, &smallCars},
             {FastCars, &fastCars},
             {LightTrucks, &lightTrucks},
             {HeavyTrucks, &heavyTrucks},
             {PoliceCars, &policeCars}}};
}

std::string TrafficData::ToString(uint32_t groupMask)
{
    std::string names;
    // The flags are listed by hand here as in groups(); a new group needs an entry in both.
    for (const CarGroup group : {SmallCars, FastCars, LightTrucks, HeavyTrucks, PoliceCars})
        if (groupMask & group)
            names += ::ToString(group) + " ";
    return names;
}

float TrafficData::GetMaxCarLength(uint32_t groupMask) const
{
    float longest = 0;
    for (const auto& [group, info] : groups())
        for (const CarData& car : info->cars)
            if ((groupMask & group) && car.spawnChance > 0)
                longest = std::max(longest, car.length);
    return longest;
}

// The chances of all allowed groups go into one pot, a group has no weight of its own: two small
// cars and one truck at 100 each make the truck one draw in three. The result points into this
// object's lists.
std::optional<TrafficData::TrafficCar> TrafficData::GetRandomCar(uint32_t groupMask) const
{
    struct Choice
    {
        const CarGroupInfo* group;
        const CarData* car;
    };
    std::vector<Choice> choices;
    for (const auto& [group, info] : groups())
        for (const CarData& car : info->cars)
            if ((groupMask & group) && car.spawnChance > 0)
                choices.push_back({info, &car});
    if (choices.empty())
        return {};
    const Choice choice = RandomItem(choices, [](const Choice& c) { return c.car->spawnChance; });
    TrafficCar result{.car = choice.car, .speedLimitKMH = Range(choice.group->speed).GetRandom()};
    // A car's own colour wins. When the group has none either, the colour stays empty and the
    // model keeps its own.
    if (choice.car->color || choice.group->colors.empty())
        result.color = choice.car->color;
    else
        result.color = RandomItem(choice.group->colors);
    return result;
}
