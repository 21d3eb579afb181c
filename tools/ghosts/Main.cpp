// ghosts TRACK FOLDER: lets the autopilot drive the cars of the league's computer drivers along that track, and writes the runs
// into the folder.
// The build calls it (tools/Ghosts.cmake).
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "economy/Economy.h"
#include "economy/upgrades/CarUpgrades.h"
#include "engine/PlainJson.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "playtester/Driver.h"
#include "race/StandInDriver.h"
#include "race/modes/MultiplayerRace.h"
#include "server/league/ComputerDrivers.h"

namespace
{
void GiveCar(const ComputerCar& car)
{
    std::map<UpgradeName, int> parts;
    if (car.parts > 0)
        for (const UpgradeName kind : availableUpgradeNames)
            parts[kind] = car.parts;
    Economy::RestoreCar(*Service<SaveDataProxy>().saveDataManager, car.carId, parts);
    CarSelection::SetRaceSelectedCarId(car.carId);
}

// The bytes of its ghost; none when it did not arrive.
std::string Drive(int track, const ComputerCar& with, ComputerRun& run)
{
    constexpr float longestRace = 400, poses = 0.1f;   // seconds; a tenth keeps the file small, and in a hard corner strays by 2 cm
    Driver game({.autopilot = true, .stage = track, .seed = track});   // a track's seed is its id
    GlobalParams::current.trafficSpawnParams.globalDensityFactorMp = 0; // nobody else will meet the same cars
    GiveCar(with);
    if (!game.RunUntil([] { return RaceGameCtx::instance && RaceGameCtx::instance->isPlaying; }, 30))
        return {};
    BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    car.Get<StandInDriver>()->usesNitro = with.usesNitro;
    car.aiAgent->maxThrottle = with.throttle;
    if (!game.RunUntil([] { return !MultiplayerRace::instance()->playerGhost().empty(); }, longestRace))
        return {};
    run.score = int(RaceGameCtx::instance->raceManager->GetPlayerCarRaceInfo()->finishTime * 1000);
    run.carRating = Economy::GetOveralCarRating(with.carId);
    GhostData ghost = GhostData::SerializeFromBytes(MultiplayerRace::instance()->playerGhost(), track, RaceType::Multiplayer).value();
    ghost.position.Thin(poses);
    ghost.velocity.Thin(poses);
    return ghost.SerializeToBytes(track, RaceType::Multiplayer);
}
}

int main(int count, char** arguments)
{
    if (count != 3)
    {
        fmt::print("ghosts TRACK FOLDER\n");
        return 2;
    }
    const int track = std::atoi(arguments[1]);
    const std::filesystem::path folder = arguments[2];
    std::filesystem::create_directories(folder);

    std::vector<ComputerRun> runs;
    for (const ComputerCar& car : ComputerField::Load({}).cars)
    {
        ComputerRun& run = runs.emplace_back(ComputerRun{.car = int(runs.size())});
        const std::string ghost = Drive(track, car, run);
        if (ghost.empty() || !WriteFileWhole(folder / fmt::format("{}-{}.gst", track, run.car), ghost))
        {
            fmt::print(stderr, "The car of row {} did not finish on {}, or its run cannot be written\n", run.car, track);
            return 1;
        }
    }
    return !runs.empty() && WriteFileWhole(folder / fmt::format("{}.json", track), ToPlainJson(runs)) ? 0 : 1;
}
