// ghosts TRACK FOLDER: lets each of the league's computer drivers race that track, and writes their runs into the folder.
// The build calls it (tools/Ghosts.cmake).
#include "core/Service.h"
#include "driving/Driving.h"
#include "economy/Economy.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "engine/Json.h"
#include "persistence/Persistence.h"
#include "playtester/Driver.h"
#include "race/StandInDriver.h"
#include "race/modes/MultiplayerRace.h"
#include "server/league/ComputerDrivers.h"

namespace
{
void GiveCar(const ComputerDriver& driver)
{
    std::map<UpgradeName, int> parts;
    if (driver.parts > 0)
        for (const UpgradeName kind : availableUpgradeNames)
            parts[kind] = driver.parts;
    SaveDataManager& profile = *Service<SaveDataProxy>().saveDataManager;
    Economy::RestoreCar(profile, driver.carId, parts);
    profile.Get<PlayerCarsSaveData>().GetCarPrefs(driver.carId, true)->SetCustomColor(CarUtils::GetColorMeta(driver.colorId));
    RaceContextData::raceCarId = driver.carId;
}

// The bytes of his ghost; none when he did not arrive.
std::string Drive(int track, const ComputerDriver& driver, ComputerRun& run)
{
    constexpr float longestRace = 400;                 // seconds
    Driver game({.autopilot = true, .stage = track, .seed = track});   // a track's seed is its id
    GiveCar(driver);
    if (!game.RunUntil([] { return RaceGameCtx::instance && RaceGameCtx::instance->isPlaying; }, 30))
        return {};
    BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    car.Get<StandInDriver>()->usesNitro = driver.usesNitro;
    car.aiAgent->maxThrottle = driver.throttle;
    if (!game.RunUntil([] { return !MultiplayerRace::instance()->playerGhost().empty(); }, longestRace))
        return {};
    run.score = int(RaceGameCtx::instance->raceManager->GetPlayerCarRaceInfo()->finishTime * 1000);
    run.carRating = Economy::GetOveralCarRating(driver.carId);
    return MultiplayerRace::instance()->playerGhost();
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
    for (const ComputerDriver& driver : ComputerDriver::LoadAll())
    {
        ComputerRun& run = runs.emplace_back(ComputerRun{.driver = int(runs.size())});
        const std::string ghost = Drive(track, driver, run);
        if (ghost.empty() || !WriteFileWhole(folder / fmt::format("{}-{}.gst", track, run.driver), ghost))
        {
            fmt::print(stderr, "{} did not finish on {}, or his run cannot be written\n", driver.name, track);
            return 1;
        }
    }
    return !runs.empty() && WriteFileWhole(folder / fmt::format("{}.json", track), ToJson(runs)) ? 0 : 1;
}
