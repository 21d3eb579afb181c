// What a step of a race costs: eight AI cars among sixty traffic cars, part by part, beside the physics of the same cars.
#include "../../tests/driving/TestRace.h"
#include <benchmark/benchmark.h>

namespace
{
enum Part { CarStates, Planning, CarPhysics, WholeStep };

void Race(benchmark::State& state, Part part)
{
    TestRace race(7000);
    PlayerCar::isDrivenByAI = true;
    race.AddRacer<PlayerCar>(0, 90, 22);
    for (int i = 1; i < 8; ++i)
        race.AddRacer<RivalCar>(i % 2 ? 1.8f : -1.8f, 90 - 10.0f * float(i), 22);
    RandomSequence dice(1);
    for (int i = 0; i < 60; ++i)
        race.AddTraffic(dice.Next(3), 180 + float(i) * 60 + float(dice.Next(30)), float(dice.Next(50, 100)) / 3.6f);
    for (auto _ : state)
    {
        if (part != WholeStep)                         // the race goes on, but only one part of it is timed
        {
            state.PauseTiming();
            race.Step();
            state.ResumeTiming();
        }
        switch (part)
        {
        case CarStates: BaseCarUpdater::instance()->FixedUpdate(); break;
        case Planning: race.drivers->FixedUpdate(); break;
        case CarPhysics: Simulator::instance()->FixedUpdate(); break;
        case WholeStep: race.Step(); break;
        }
    }
}
}

BENCHMARK_CAPTURE(Race, where_cars_are, CarStates)->Iterations(4000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Race, planning_of_AI_drivers, Planning)->Iterations(4000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Race, car_physics, CarPhysics)->Iterations(4000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Race, whole_step, WholeStep)->Iterations(4000)->Unit(benchmark::kMicrosecond);
BENCHMARK_MAIN();
