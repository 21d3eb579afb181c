#include "server/league/Runs.h"
#include "carmodel/CarUpgradeInfo.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "engine/Resources.h"
#include "race/ghosts/GhostData.h"
#include "server/league/ComputerDrivers.h"

namespace
{
struct CarLimits                                       // with its best parts, on a level road and without nitro
{
    float topSpeed = 0;                                // m/s
    float power = 0;                                   // watts for each kilogram
};

CarLimits LimitsOf(int carId)
{
    constexpr float air = 1.2f, radiansPerMinute = Pi / 30;            // kg/m³
    const std::string name = BaseModel::GetById<PlayerCarMetaVask>(carId)->prefabName;
    std::string error;
    const CarDesc car = CarPhysics::Parse(ReadResource("Cars/Physics/" + name, {".json"}).value_or(""), error).value().strongest;
    const float watts = car.engine.maxTorque * (1 + car.engine.turboPressure) * car.engine.revLimiter * radiansPerMinute;
    return {std::cbrt(2 * watts / (air * car.aero.cx * car.aero.sx)), watts / car.weight.mass};
}

// Our own drivers with best parts and nitro reach 0.94 of the top speed and 1.14 of the power.
constexpr float mostSpeed = 1.1f, mostPower = 2;

// Step by step, as others will see it: also behind the finish, up to its last key.
const char* DoubtAboutMovement(const GhostData& run, const CarLimits& car, float length)
{
    constexpr float step = 0.02f;                      // seconds
    constexpr int stepsOfLook = 25;                    // over which a speed is measured
    constexpr float inaccuracy = 1, putBack = 200;     // metres; a car in trouble is put on a free place of the road
    constexpr float push = 1000;                       // joules for each kilogram: a lorry that runs into it
    constexpr float shortestWay = 0.9f, leastDriven = 0.6f;            // of the length: the grid stands behind the start, and bends are cut

    float driven = 0, drivenBefore = 0, skipped = 0, speed = 0, unexplained = 0;
    const int stepsToFinish = int(run.raceTime / step), steps = std::max(stepsToFinish, int(run.position.keys().back().time / step) + 1);
    Vector3 place = run.GetInitialPosition();
    for (int i = 1; i <= steps; ++i)
    {
        const Vector3 next = run.position.ReadValue(float(i) * step, {});
        const float moved = glm::distance(std::exchange(place, next), next);
        (moved <= mostSpeed * car.topSpeed * step + inaccuracy ? driven : skipped) += moved;
        if (!(moved <= putBack) || skipped > length)
            return "the ghost leaps";
        if (i == stepsToFinish && (driven < leastDriven * length || driven + skipped < shortestWay * length))
            return "the ghost does not reach the finish";
        if (i % stepsOfLook != 0)
            continue;
        const float time = step * stepsOfLook, speedBefore = std::exchange(speed, (driven - std::exchange(drivenBefore, driven)) / time);
        if (speed > mostSpeed * car.topSpeed)
            return "the ghost is faster than its car";
        unexplained = std::max(unexplained + (Square(speed) - Square(speedBefore)) / 2 - mostPower * car.power * time, 0.0f);
        if (unexplained > push)
            return "the ghost gains speed faster than its car";
    }
    return nullptr;
}

// Seconds. With all parts, the times of two cars differ like the fifth roots of their power, on each of our roads and within 5 percent.
float ShortestTime(const CarLimits& car, int trackId, const ComputerField& computers)
{
    constexpr float genius = 0.82f;                    // of the time that our own driver needs in that car
    constexpr int allParts = 5;
    float shortest = 0;
    if (!computers.runs.contains(trackId))             // an update has taken the track out during the race
        return shortest;
    for (const ComputerRun& run : computers.runs.at(trackId))
        if (const ComputerCar& driven = computers.cars[size_t(run.car)]; driven.parts == allParts)
            shortest = std::max(shortest, genius * float(run.score) / 1000 * std::pow(LimitsOf(driven.carId).power / car.power, 0.2f));
    return shortest;
}
}

const char* DoubtAboutRun(const GhostData& run, int trackId, const ComputerField& computers)
{
    if (!BaseModel::GetById<PlayerCarMetaVask>(run.carId))
        return "the car was taken out during the race";
    const CarLimits car = LimitsOf(run.carId);
    if (run.raceTime < ShortestTime(car, trackId, computers))
        return "nobody is so fast there in that car";
    return DoubtAboutMovement(run, car, float(BaseModel::GetById<StageMetaVask>(trackId)->finishDistance));
}
