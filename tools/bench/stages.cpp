// How hard stages are: lets four drivers race each of them several times, and prints how they did.
//
//     bench_stages CAR TIMES [DRIVER] STAGE...        bench_stages fitting 5 500001 500003      in what a player has by then
//                                            bench_stages 36 5 story                   all stages of the story
//                                            bench_stages 11+4 5 500612                with all parts of level 4
#include "../../tests/race/WholeRace.h"
#include "StageBench.h"
#include "core/Layers.h"
#include "driving/CarResetToTrack.h"
#include "engine/physics/Physics.h"
#include "race/RaceScores.h"
#include "race/StandInDriver.h"
#include "race/modes/BaseRace.h"
#include "track/Track.h"

namespace
{
// The second is once thrown back to 60 km/h, the third goes easy on the throttle and burns no nitro. The fourth is a beginner
// (race/ClumsyHands.h). In a drift race they slide less often than the first.
enum class Skill { Good, Unlucky, Timid, Clumsy };
const char* const driverNames[] = {"good", "unlucky", "timid", "clumsy"};
const float driftShares[] = {1, 0.8f, 0.6f, 1};       // of what each tries anyway

// "36", "11+4" or "fitting".
CarWithParts ReadCar(std::string_view text, const StageMetaVask& stage)
{
    if (text == "fitting")
        return FindFittingCar(stage);
    CarWithParts car{.id = std::atoi(text.data())};
    if (const size_t plus = text.find('+'); plus != text.npos)
        for (const UpgradeName kind : availableUpgradeNames)
            car.parts[kind] = std::atoi(text.data() + plus + 1);
    return car;
}

struct Outcome
{
    bool won = false, arrived = false, isSane = true;
    int place = 0, placeChanges = 0, contacts = 0, resets = 0, mostTraffic = 0;
    float time = 0;                                    // seconds
    float margin = 0;                                  // metres before the best rival, seconds to spare, or drift points over the target
    float rivalInSight = 0, traffic = 0;               // share of the time; cars on average
    float longestCrawl = 0;                            // of a rival below 30 km/h, seconds
};

Outcome Race(int stage, int attempt, const CarWithParts& with, Skill driver)
{
    constexpr float sight = 120, givesUpAfter = 300;   // metres; seconds
    WholeRace run(stage, {}, with.id, with.parts, attempt);
    StandInDriver::isClumsy = driver == Skill::Clumsy;
    RaceManager& race = run.race();
    BaseCar& car = *run.player().baseCar;
    auto* drift = dynamic_cast<DriftRace*>(race.currentRace());
    Outcome outcome;
    const Subscription contacts = car.CollisionEnterEvent.Subscribe([&](const Collision& hit) { outcome.contacts += hit.layer != LayerRoad; });
    for (int i = 0; i < race.cars.racerCarsCount(); ++i)
    {
        CarResetToTrack& reset = *race.cars.GetRacerCar(i)->Get<CarResetToTrack>();
        reset.ResetEvent.Add([&](auto reason) { outcome.resets += !reset.IsIgnored(reason); });
    }
    while (!race.raceStarted())
        run.Step();
    car.Get<StandInDriver>()->usesNitro &= driver != Skill::Timid;
    car.aiAgent->maxThrottle = driver == Skill::Timid && !drift ? 0.6f : 1;

    std::vector<float> crawls(race.cars.rivals.size());
    bool hasMishapAhead = driver == Skill::Unlucky && !drift;
    car.Get<StandInDriver>()->driftShare *= driftShares[int(driver)];
    float steps = 0;
    for (; !race.raceEnded() && race.raceTime() < givesUpAfter; ++steps)
    {
        if (hasMishapAhead && race.GetRaceProgress() > 0.4f)
        {
            hasMishapAhead = false;
            car.cachedRigidbody->SetVelocity(car.state.front * (60 / 3.6f));
        }
        run.Step();
        const int place = race.GetPlayerCarRaceInfo()->position;
        outcome.placeChanges += std::exchange(outcome.place, place) != place && steps > 0;
        outcome.traffic += float(race.cars.trafficCarsCount());
        outcome.mostTraffic = std::max(outcome.mostTraffic, race.cars.trafficCarsCount());
        float nearest = 1e9f;
        outcome.margin = 1e9f;
        for (size_t i = 0; i < crawls.size(); ++i)
        {
            const RacerCarRaceInfo& rival = *race.GetRaceInfo(*race.cars.rivals[i]->racerCar);
            const float lead = race.cars.GetPlayerDistance() - rival.distanceFromStart();
            outcome.isSane &= std::isfinite(lead);
            outcome.margin = std::min(outcome.margin, lead);
            if (!rival.failed)
                nearest = std::min(nearest, std::abs(lead));
            crawls[i] = !rival.finished() && rival.baseCar().curSpeedKPH() < 30 ? crawls[i] + Time::FixedStep : 0;
            outcome.longestCrawl = std::max(outcome.longestCrawl, crawls[i]);
        }
        outcome.rivalInSight += nearest < sight;
    }
    outcome.traffic /= steps;
    outcome.rivalInSight /= steps;
    outcome.time = race.raceTime();
    outcome.won = race.raceEnded() && RaceSummary::current->isCompletionSuccessful;
    outcome.arrived = race.HasCrossedFinish(*race.GetPlayerCarRaceInfo());
    outcome.isSane &= race.raceEnded() && std::isfinite(race.cars.GetPlayerDistance());
    if (const auto* timed = dynamic_cast<TimeLimitedRace*>(race.currentRace()))
        outcome.margin = drift ? drift->currentTotalDriftPoints - float(drift->targetPoints()) : timed->GetPlayerTime();
    return outcome;
}

void PrintRow(int stage, const CarWithParts& car, Skill driver, int times)
{
    Outcome sum;
    int won = 0, arrived = 0;
    std::string margins;
    for (int attempt = 0; attempt < times; ++attempt)
    {
        const Outcome one = Race(stage, attempt, car, driver);
        won += one.won;
        arrived += one.arrived;
        margins += fmt::format(" {:+.0f}{}", one.margin, one.arrived ? "" : "!");
        sum.isSane &= one.isSane;
        sum.time += one.time;
        sum.placeChanges += one.placeChanges;
        sum.contacts += one.contacts;
        sum.resets += one.resets;
        sum.rivalInSight += one.rivalInSight;
        sum.traffic += one.traffic;
        sum.mostTraffic = std::max(sum.mostTraffic, one.mostTraffic);
        sum.longestCrawl = std::max(sum.longestCrawl, one.longestCrawl);
    }
    const float n = float(times);
    fmt::print("{} {:3} {:7} {:3} {:7} {:4.0f} {:6.1f} {:4.0f}% {:4.0f}/{:<3} {:4.1f} {:6} {:5.1f} {}{}\n", stage, car.id, driverNames[int(driver)],
               won, arrived, sum.time / n, float(sum.placeChanges) / n, 100 * sum.rivalInSight / n, sum.traffic / n, sum.mostTraffic,
               float(sum.contacts) / n, sum.resets, sum.longestCrawl, margins, sum.isSane ? "" : "  NO END, OR NOT A NUMBER");
    std::fflush(stdout);
}
}

int main(int count, char** arguments)
{
    if (count < 4 || !LoadTables())
    {
        fmt::print("bench_stages CAR TIMES [DRIVER] STAGE...\n");
        return 1;
    }
    const std::span<char*> wishes(arguments + 3, arguments + count);
    const auto isWished = [&](std::string_view word) { return std::ranges::find(wishes, word) != wishes.end(); };
    const bool wishesAll = std::ranges::none_of(driverNames, isWished);
    const std::vector<StageMetaVask> stages = FindStages(wishes);
    fmt::print("stage  car driver  won arrived time places sight traffic  hits resets crawl  margins (!: out before the finish)\n");
    for (const StageMetaVask& stage : stages)
        for (const Skill driver : {Skill::Good, Skill::Unlucky, Skill::Timid, Skill::Clumsy})
            if (wishesAll || isWished(driverNames[int(driver)]))
                PrintRow(stage.id(), ReadCar(arguments[1], stage), driver, std::atoi(arguments[2]));
}
