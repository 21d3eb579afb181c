// How rivals drive: whom they hit, who had to be put back on the road and where, and how well each kind takes a hairpin.
//
//     bench_rivals 3 500108 500205                       three races of each stage with the autopilot
//     bench_rivals 1 story                               all stages of the story
//     bench_rivals hairpin 500108                        the stage's tightest bend, alone, by rivals of each power and skill
#include "../../tests/race/WholeRace.h"
#include "StageBench.h"
#include "core/Layers.h"
#include "driving/CarResetToTrack.h"
#include "engine/physics/Physics.h"
#include "track/Track.h"

namespace
{
// Indexed by the number of a CarResetToTrack::ResetType, so the order here has to follow that of
// the enum.
const char* const reasons[] = {"none", "stood", "went back", "left the road", "fell", "upside down", "other", "all"};

// Summed over all attempts at one stage. The contacts are printed as a mean per race, the resets
// as totals.
struct Troubles
{
    int racers = 0, traffic = 0, other = 0;            // contacts of rivals with the player or each other, with traffic, with the rest
    int playerResets = 0, rivalResets = 0;
    std::string places;                                // of resets: who, kilometre and reason
};

// Drives one whole race and adds what happens in it to the sum, by way of handlers on the cars'
// events. Resets are watched for the player and the rivals, contacts for the rivals alone.
void Watch(int stage, int attempt, const CarWithParts& with, Troubles& sum)
{
    constexpr float givesUpAfter = 400;                // seconds
    WholeRace run(stage, {}, with.id, with.parts, attempt);
    RaceManager& race = run.race();
    // Declared after the race, so that it is destroyed before the cars whose events it listens to.
    Subscriptions events;
    const auto watchResets = [&](BaseCar& car)
    {
        events += car.Get<CarResetToTrack>()->ResetEvent.Subscribe([&sum, &car](CarResetToTrack::ResetType reason)
        {
            // A reason that this car ignores is not counted.
            if (car.Get<CarResetToTrack>()->IsIgnored(reason))
                return;
            ++(car.cachedPlayerCar ? sum.playerResets : sum.rivalResets);
            // A rival that fell 1234 m from the start adds " r1.23:fell".
            sum.places += fmt::format(" {}{:.2f}:{}", car.cachedPlayerCar ? "p" : "r", car.positionOnTrack->distanceFromStart / 1000, reasons[int(reason)]);
        });
    };
    watchResets(*run.player().baseCar);
    for (const Ref<RivalCar>& rival : race.cars.rivals)
    {
        watchResets(*rival->baseCar);
        events += rival->baseCar->CollisionEnterEvent.Subscribe([&sum](const Collision& hit)
        {
            // Touching the road is part of driving and no trouble.
            if (hit.layer != LayerRoad)
                ++(hit.layer == LayerCars ? sum.racers : hit.layer == LayerTraffic ? sum.traffic : sum.other);
        });
    }
    // The limit ends a race in which somebody is stuck for good.
    while (!race.raceEnded() && race.raceTime() < givesUpAfter)
        run.Step();
}

// Metres from the start to the middle of the stage's tightest bend, the first kilometre aside.
float FindHairpin(const IBaseTrack& track, float finish)
{
    constexpr float step = 20;
    float sharpest = 0, found = 0;
    const TrackItem* item = track.GetFirstTrackItem();
    Vector3 last, way = Forward;
    for (float distance = 600; distance < finish - 400; distance += step)
    {
        // The distance only grows, so the search goes on from the last item instead of starting
        // over.
        while (item->next && distance >= item->next->distanceFromStart)
            item = item->next;
        const Vector3 here = item->trackSpline->SamplePoint(distance - item->distanceFromStart);
        // Each exchange stores the new value and hands back the old one: the way runs from the
        // last point to this one, and before is the way of the step ahead of it.
        const Vector3 before = std::exchange(way, Normalize(here - std::exchange(last, here)));
        // The cross product of two unit vectors is the sine of the angle between them: 0 on a
        // straight, about 0.1 where the road turns by 0.1 radians in 20 m, a radius of 200 m.
        const float turned = std::abs(way.x * before.z - way.z * before.x);
        // The first ways are built from points not yet sampled. Starting at 600 and counting only
        // past 700 leaves them out.
        if (distance > 700 && turned > sharpest)
        {
            sharpest = turned;
            // The turn lies between the two steps, at the point they share, which is one step
            // back.
            found = distance - step;
        }
    }
    return found;
}

// One rival alone on the road, with the player far behind.
void TakeHairpin(int stage, const CarWithParts& car, float power, float skill)
{
    // The car starts 350 m before the bend and is measured from 150 m before to 150 m after it.
    // The 200 m between give it time to find its own speed.
    constexpr float before = 150, after = 150, runUp = 350;            // metres from its middle
    WholeRace run(stage, {}, car.id, car.parts);
    RaceManager& race = run.race();
    while (!race.raceStarted())
        run.Step();
    // Spawning stops first, or new cars could appear while the last ones are taken away.
    race.cars.StopSpawningTraffic();
    while (!race.cars.trafficCars.empty())
        race.cars.DespawnTrafficCar(*race.cars.trafficCars.back());
    const float bend = FindHairpin(*CurrentTrack(), RaceGameCtx::instance->finishDistance);
    const auto place = [&](BaseCar& one, float distance)
    {
        const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(*CurrentTrack(), distance);
        TrackSpline::SampleCache cache;
        const RoadFrame road = item.GetBasisVectors(distance - item.distanceFromStart, cache);
        // Two metres to the right of the road's middle line, facing along it, at 120 km/h or 33.3
        // m/s.
        one.SetSpawnPosition(road.origin + road.right * 2.0f, LookRotation(road.front), road.front * (120 / 3.6f));
    };
    RivalCar& rival = *race.cars.rivals[0];
    BaseCar& driven = *rival.baseCar;
    // Rubber banding ties a rival's pace to the player, which would blur the given power.
    rival.SetRubberBandingActive(false);
    rival.SetCopyRatio(power);
    rival.OnSpawn();
    // Set after OnSpawn, so that these values hold whatever it sets.
    driven.aiAgent->SetSkill(skill);
    driven.aiAgent->maxThrottle = 1;
    place(driven, bend - runUp);
    place(*run.player().baseCar, bend - runUp - 150);
    float time = 0, slowest = 1000, fastest = 0, brakesAt = 0, throttleAt = 0;
    while (driven.positionOnTrack->distanceFromStart < bend + after && time < 60)
    {
        run.Step();
        const float at = driven.positionOnTrack->distanceFromStart - bend;
        // Time and speeds count only from here on; the run-up is left out.
        if (at < -before)
            continue;
        time += Time::FixedStep;
        // The top speed is taken before the middle of the bend only, so that speeding up on the
        // way out does not hide the speed of approach.
        fastest = std::max(fastest, at < 0 ? driven.curSpeedKPH() : 0);
        if (driven.curSpeedKPH() < slowest)
            slowest = driven.curSpeedKPH();
        // 0 stands for not braked yet, so the first place is kept. It is printed as +0 when he
        // does not brake at all.
        if (brakesAt == 0 && driven.car->brake() > 0)
            brakesAt = at;
        // Overwritten at each step below half throttle, so the last such place remains: off the
        // throttle until 30 m past the middle gives +30.
        if (driven.car->accelerate() < 0.5f)
            throttleAt = at;
    }
    fmt::print("{} km {:.2f}: power {:.2f} skill {:.2f}: {:5.2f} s, {:3.0f} to {:3.0f} km/h, brakes at {:+4.0f} m, full throttle from {:+4.0f} m\n", stage, bend / 1000,
               power, skill, time, fastest, slowest, brakesAt, throttleAt);
    std::fflush(stdout);
}
}

int main(int count, char** arguments)
{
    if (count < 3 || !LoadTables())
    {
        fmt::print("bench_rivals TIMES STAGE...\nbench_rivals hairpin STAGE...\n");
        return 1;
    }
    const std::span<char*> wishes(arguments + 2, arguments + count);
    const std::vector<StageMetaVask> stages = FindStages(wishes);
    if (std::string_view(arguments[1]) == "hairpin")
    {
        // Two powers by three skills make six runs for each stage.
        for (const StageMetaVask& stage : stages)
            for (const float power : {0.4f, 0.8f})
                for (const float skill : {0.0f, 0.5f, 1.0f})
                    TakeHairpin(stage.id(), FindFittingCar(stage), power, skill);
        return 0;
    }
    const int times = std::atoi(arguments[1]);
    fmt::print("contacts of rivals in a race, and the resets of all (p: the player, r: rivals)\nstage  racers traffic other  p  r  kilometre and reason\n");
    for (const StageMetaVask& stage : stages)
    {
        Troubles sum;
        for (int attempt = 0; attempt < times; ++attempt)
            Watch(stage.id(), attempt, FindFittingCar(stage), sum);
        fmt::print("{} {:7.1f} {:7.1f} {:5.1f} {:2} {:2} {}\n", stage.id(), float(sum.racers) / float(times), float(sum.traffic) / float(times),
                   float(sum.other) / float(times), sum.playerResets, sum.rivalResets, sum.places);
        std::fflush(stdout);
    }
}
