// How hard stages are: lets five drivers race each of them several times, many races at once, and prints how they did, stage by
// stage and then by chapter and kind of race.
//
//     bench_stages CAR TIMES [DRIVER] STAGE...        bench_stages fitting 5 500001 500003      in what a player has by then
//                                            bench_stages 36 5 story                   all stages of the story
//                                            bench_stages 11+4 5 500612                with all parts of level 4
//                                            bench_stages fitting 5 still back 500609   who does not race must win nothing
//                                            bench_stages fitting-20 5 lazy 5004       in a car that lacks 20 points, a whole chain
//                                            bench_stages 12+5 2 good 3000 3010 3020    special races, as hard as that car is good
//                                            bench_stages fitting 5 story from=100 at=2     in other traffic, two races at once
#include "../../tests/race/WholeRace.h"
#include "StageBench.h"
#include "core/Layers.h"
#include "data/rules/StageKinds.h"
#include "driving/CarResetToTrack.h"
#include "driving/CarUtils.h"
#include "driving/DrivingEvents.h"
#include "engine/jobs/Jobs.h"
#include "engine/physics/Physics.h"
#include "race/RaceScores.h"
#include "race/StandInDriver.h"
#include "race/modes/BaseRace.h"
#include "track/Track.h"
#include <atomic>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
// The second is a beginner (race/ClumsyHands.h). The third holds 60 % throttle, burns no nitro and slides less often. The last
// but one strolls for 40 s, then drives as the first. The last only holds the throttle, and has himself put back whenever he may.
// Two more race only when they are asked for: one holds the brake, one drives back.
enum class Skill { Good, Clumsy, Lazy, Late, Idle, Still, Back };
const char* const driverNames[] = {"good", "clumsy", "lazy", "late", "idle", "still", "back"};
constexpr size_t usualDrivers = 5;

// "36", "11+4" or "fitting", which may be followed by the points that it has more or less than asked for.
CarWithParts ReadCar(std::string_view text, StageMetaVask stage)
{
    constexpr std::string_view fitting = "fitting";
    if (text.starts_with(fitting))
    {
        stage.requiredRating += std::atoi(text.data() + fitting.size());
        return FindFittingCar(stage);
    }
    CarWithParts car{.id = std::atoi(text.data())};
    if (const size_t plus = text.find('+'); plus != text.npos)
        for (const UpgradeName kind : availableUpgradeNames)
            car.parts[kind] = std::atoi(text.data() + plus + 1);
    return car;
}

struct Outcome
{
    bool won = false, arrived = false, isSane = false, isByPlace = false;
    int place = 0, leaders = 0, contacts = 0, resets = 0;
    float time = 0;                                    // seconds
    float margin = 0;                                  // metres before the best rival, seconds to spare, drift points over the target; 0 in a pursuit
    float traffic = 0;                                 // cars on average
    float onGrass = 0;                                 // share of the time that he spends on a strip between the directions
    float longestCrawl = 0;                            // of a rival below 30 km/h, seconds
    float fastestRival = 0;                            // its top speed over the player's
    float waiting = 0;                                 // share of the last third in which a rival ahead holds back
};

Outcome Race(int stage, int attempt, const CarWithParts& with, Skill driver)
{
    constexpr float givesUpAfter = 300;                // seconds
    constexpr float wakesAfter = 40;                   // seconds
    constexpr int pressesEvery = 75;                   // steps; who is idle
    constexpr float holdsBack = 0.7f;                  // of its throttle and power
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
    StandInDriver& hands = *car.Get<StandInDriver>();
    const bool usesNitro = hands.usesNitro;
    if (driver == Skill::Lazy || driver == Skill::Late)
    {
        hands.usesNitro = false;
        hands.driftShare *= 0.6f;
        car.aiAgent->maxThrottle = drift ? 1 : driver == Skill::Late ? 0.4f : 0.6f;
    }

    bool mayBePutBack = false;
    const auto offered = GlobalEventSystem<SuggestRespawnToPlayerEvent>::Subscribe([&](auto event) { mayBePutBack = event.suggestOn; });
    const bool doesNotDrive = driver >= Skill::Idle;
    if (doesNotDrive)
    {
        hands.usesNitro = false;
        car.aiAgent->SetEnabled(false);
        PlayerCar::isDrivenByAI = false;               // automatic acceleration: he has touched nothing
    }

    std::vector<float> crawls(race.cars.rivals.size());
    float topSpeed = 1, rivalsTopSpeed = 0, steps = 0, lateSteps = 0;
    const RacerCar* leader = nullptr;
    for (; !race.raceEnded() && race.raceTime() < givesUpAfter; ++steps)
    {
        if (doesNotDrive)
        {
            float throttle = driver == Skill::Idle, brake = driver == Skill::Back;
            CarUtils::AutoReverse(car, throttle, brake);
            run.player().ApplyInputControl(0, throttle, brake, driver == Skill::Still, true, false, 0);
            if (driver == Skill::Idle && mayBePutBack && !RaceGameCtx::IsPoliceMode() && int(steps) % pressesEvery == 0)
                car.Get<CarResetToTrack>()->DoReset();
        }
        run.Step();
        if (driver == Skill::Late && race.raceTime() > wakesAfter)
        {
            hands.usesNitro = usesNitro;
            car.aiAgent->maxThrottle = 1;
        }
        const bool isLate = race.GetRaceProgress() > 0.67f;
        lateSteps += isLate;
        outcome.traffic += float(race.cars.trafficCarsCount());
        const TrackItem& road = *car.positionOnTrack->trackItem;
        const float across = car.positionOnTrack->pos2dX;
        outcome.onGrass += road.hasSoftMiddle && across > road.invRightBorder->GetLocalPoint(0).x && across < road.fwdLeftBorder->GetLocalPoint(0).x;
        outcome.margin = 1e9f;
        topSpeed = std::max(topSpeed, car.curSpeedKPH());
        const RacerCar* first = run.player().racerCar.get();
        float firstDistance = race.cars.GetPlayerDistance();
        bool waits = false;
        for (size_t i = 0; i < crawls.size(); ++i)
        {
            const RacerCarRaceInfo& rival = *race.GetRaceInfo(*race.cars.rivals[i]->racerCar);
            const BaseCar& its = rival.baseCar();
            if (rival.failed)
                continue;
            const float lead = race.cars.GetPlayerDistance() - rival.distanceFromStart();
            outcome.margin = std::min(outcome.margin, lead);
            if (rival.distanceFromStart() > firstDistance)
            {
                first = rival.racerCar.get();
                firstDistance = rival.distanceFromStart();
            }
            crawls[i] = !rival.finished() && its.curSpeedKPH() < 30 ? crawls[i] + Time::FixedStep : 0;
            outcome.longestCrawl = std::max(outcome.longestCrawl, crawls[i]);
            rivalsTopSpeed = std::max(rivalsTopSpeed, its.curSpeedKPH());
            const float power = rival.racerCar->perks->GetPerkParamValue(CarPerks::Perk::Booster, CarPerks::Param::Torque);
            waits |= isLate && lead < 0 && !rival.finished() && its.aiAgent->maxThrottle * power < holdsBack;
        }
        outcome.waiting += waits;
        const float ahead = leader ? firstDistance - race.GetRaceInfo(*leader)->distanceFromStart() : 0;
        if (race.raceTime() > 1 && (!leader || ahead > 1))             // before that all roll side by side; metres
            outcome.leaders += std::exchange(leader, first) != nullptr;
    }
    outcome.traffic /= steps;
    outcome.onGrass /= steps;
    outcome.waiting /= std::max(lateSteps, 1.0f);
    outcome.fastestRival = rivalsTopSpeed / topSpeed;
    outcome.time = race.raceTime();
    outcome.place = race.GetPlayerCarRaceInfo()->position;
    outcome.won = race.raceEnded() && RaceSummary::current->isCompletionSuccessful;
    outcome.arrived = race.HasCrossedFinish(*race.GetPlayerCarRaceInfo());
    outcome.isByPlace = Info(RaceContextData::lastStageType()).isWonByPlace;
    outcome.isSane = race.raceEnded() && std::isfinite(race.cars.GetPlayerDistance()) && std::isfinite(outcome.margin);
    if (Info(RaceContextData::lastStageType()).isPursuit)
        outcome.margin = 0;
    else if (const auto* timed = dynamic_cast<TimeLimitedRace*>(race.currentRace()))
        outcome.margin = drift ? drift->currentTotalDriftPoints - float(drift->targetPoints()) : timed->GetPlayerTime();
    return outcome;
}

struct Entry
{
    const StageMetaVask* stage;
    CarWithParts car;
    Skill driver;
    int attempt;
};

// The game lives in one process, so each process runs one race at a time, and takes the next that nobody has begun.
std::span<const Outcome> RunAll(std::span<const Entry> entries, int processes)
{
    const size_t size = sizeof(Outcome) * entries.size();
    void* shared = mmap(nullptr, sizeof(std::atomic<size_t>) + size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& next = *new (shared) std::atomic<size_t>(0);
    auto* outcomes = reinterpret_cast<Outcome*>(&next + 1);        // zeros until it is written: not sane
    for (int i = 0; i < processes; ++i)
        if (fork() == 0)
        {
            SetJobThreads(1);
            for (size_t at; (at = next++) < entries.size();)
                outcomes[at] = Race(entries[at].stage->id(), entries[at].attempt, entries[at].car, entries[at].driver);
            _exit(0);
        }
    while (wait(nullptr) > 0)
        ;
    return {outcomes, entries.size()};
}

float Median(std::vector<float> values)
{
    std::ranges::sort(values);
    return values.empty() ? 0 : (values[(values.size() - 1) / 2] + values[values.size() / 2]) / 2;
}

void PrintStages(std::span<const Entry> entries, std::span<const Outcome> outcomes, size_t times)
{
    fmt::print("stage  kind         car driver won arrived time leaders traffic grass hits resets crawl  margins (!: out before the finish)\n");
    for (size_t row = 0; row < entries.size(); row += times)
    {
        const std::span<const Outcome> races = outcomes.subspan(row, times);
        const auto sum = [&](auto field)
        {
            float total = 0;
            for (const Outcome& race : races)
                total += float(race.*field);
            return total;
        };
        std::string margins;
        for (const Outcome& race : races)
            margins += race.isSane ? fmt::format(" {:+.0f}{}", race.margin, race.arrived ? "" : "!") : " NO END";
        const float n = float(times), longestCrawl = std::ranges::max(races, {}, &Outcome::longestCrawl).longestCrawl;
        const Entry& entry = entries[row];
        fmt::print("{} {:11} {:4} {:6} {:3} {:7} {:4.0f} {:7.1f} {:7.1f} {:4.0f}% {:4.1f} {:6} {:5.1f} {}\n", entry.stage->id(), ToString(entry.stage->stageType),
                   entry.car.id, driverNames[int(entry.driver)], sum(&Outcome::won), sum(&Outcome::arrived), sum(&Outcome::time) / n,
                   sum(&Outcome::leaders) / n, sum(&Outcome::traffic) / n, 100 * sum(&Outcome::onGrass) / n, sum(&Outcome::contacts) / n, sum(&Outcome::resets), longestCrawl, margins);
    }
}

// Margins are metres where place decides, otherwise seconds or drift points.
void PrintGroups(std::span<const Entry> entries, std::span<const Outcome> outcomes)
{
    std::map<std::string, std::map<Skill, std::vector<const Outcome*>>> groups;
    for (size_t i = 0; i < entries.size(); ++i)
    {
        const StageMetaVask& stage = *entries[i].stage;
        const char* rest = Info(stage.stageType).isWonByPlace ? "by place" : "others";
        for (const std::string& group : {ToString(stage.stageType), fmt::format("{} {}", stage.raceChainId, rest), fmt::format("all {}", rest)})
            groups[group][entries[i].driver].push_back(&outcomes[i]);
    }
    fmt::print("\n                driver races   won  median lead  within 30 m  lead changes twice  rival's top speed  waits late\n");
    for (const auto& [group, drivers] : groups)
        for (const auto& [driver, races] : drivers)
        {
            const auto share = [&](auto isSo) { return 100 * float(std::ranges::count_if(races, isSo)) / float(races.size()); };
            const auto median = [&](auto field)
            {
                std::vector<float> values;
                for (const Outcome* race : races)
                    values.push_back(race->*field);
                return Median(values);
            };
            fmt::print("{:15} {:6} {:5} {:4.0f}% {:+12.0f}", group, driverNames[int(driver)], races.size(),
                       share([](const Outcome* race) { return race->won; }), median(&Outcome::margin));
            if (races.front()->isByPlace)
                fmt::print(" {:11.0f}% {:18.0f}% {:18.2f} {:10.0f}%", share([](const Outcome* race) { return std::abs(race->margin) <= 30; }),
                           share([](const Outcome* race) { return race->leaders >= 2; }), median(&Outcome::fastestRival),
                           100 * median(&Outcome::waiting));
            fmt::print("\n");
        }
}
}

int main(int count, char** arguments)
{
    if (count < 4 || !LoadTables())
    {
        fmt::print("bench_stages CAR TIMES [DRIVER] STAGE... [from=ATTEMPT] [at=RACES]\n");
        return 1;
    }
    const std::span<char*> wishes(arguments + 3, arguments + count);
    const auto isWished = [&](std::string_view word) { return std::ranges::find(wishes, word) != wishes.end(); };
    const auto number = [&](std::string_view name, int usual)
    {
        const auto found = std::ranges::find_if(wishes, [&](std::string_view word) { return word.starts_with(name); });
        return found == wishes.end() ? usual : std::atoi(*found + name.size());
    };
    const bool wishesAll = std::ranges::none_of(driverNames, isWished);
    const int times = std::max(std::atoi(arguments[2]), 1), from = number("from=", 0);
    const std::vector<StageMetaVask> stages = FindStages(wishes);
    std::vector<Entry> entries;
    for (const StageMetaVask& stage : stages)
        for (size_t driver = 0; driver < std::size(driverNames); ++driver)
            for (int attempt = 0; attempt < times && (wishesAll ? driver < usualDrivers : isWished(driverNames[driver])); ++attempt)
                entries.push_back({&stage, ReadCar(arguments[1], stage), Skill(driver), from + attempt});
    const std::span<const Outcome> outcomes = RunAll(entries, number("at=", 4));
    PrintStages(entries, outcomes, size_t(times));
    PrintGroups(entries, outcomes);
}
