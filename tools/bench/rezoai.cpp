#include "rezoai/RezoAI.h"
#include <benchmark/benchmark.h>
#include <vector>

// One step of the driving AI for 8 racers among 160 cars, beside a plain look at every pair of driver and car.

using namespace RezoAIApi;

namespace
{
std::vector<CarInput> Traffic(float gap)
{
    std::vector<CarInput> cars;
    for (int i = 0; i < MAX_CARS; ++i)
    {
        CarInput car;
        car.uid = i + 1;
        car.type = i < 8 ? CarType::Racer : CarType::Traffic;
        car.posX = static_cast<float>(i % 3 - 1) * 3.6f;
        car.posZ = i < 8 ? i * 12.0f : 60 + i * gap + static_cast<float>(i * 7919 % 17);
        car.halfWidth = 0.95f;
        car.halfHeight = 2.2f;
        car.speedZ = i < 8 ? 50.0f : 25.0f;
        car.maxAccelFront = 5;
        car.maxAccelBrake = 15;
        car.maxSideVel = 3.9f;
        car.maxSideAccel = 7.8f;
        cars.push_back(car);
    }
    return cars;
}

// Cars move on at their speeds, so that plans change as they do in a race.
void Move(std::vector<CarInput>& cars)
{
    for (CarInput& car : cars)
        car.posZ += car.speedZ * 0.02f;
}

void PlanStep(benchmark::State& state)
{
    RezoAI_Reset();
    RezoAI_SetRoadInfo(-4.9f, 4.9f);
    const std::vector<CarInput> start = Traffic(static_cast<float>(state.range(0)));
    std::vector<CarInput> cars = start;
    std::vector<CarOutput> outputs(MAX_CARS);
    int count = 0;
    int steps = 0;
    for (auto _ : state)
    {
        if (++steps % 500 == 0)
            cars = start;
        Move(cars);
        RezoAI_SetCars(cars.data(), MAX_CARS);
        RezoAI_UpdateCars(0.02f);
        RezoAI_GetCars(outputs.data(), &count);
        benchmark::DoNotOptimize(outputs.data());
    }
}

// The worst step: all eight cars are new and need a route at once.
void PlanAllAtOnce(benchmark::State& state)
{
    const std::vector<CarInput> cars = Traffic(12);
    for (auto _ : state)
    {
        RezoAI_Reset();
        RezoAI_SetCars(cars.data(), MAX_CARS);
        RezoAI_UpdateCars(0.02f);
    }
}

void LookAtEveryPair(benchmark::State& state)
{
    std::vector<CarInput> cars = Traffic(12);
    for (auto _ : state)
    {
        Move(cars);
        float nearest = 1e9f;
        for (int i = 0; i < 8; ++i)
            for (const CarInput& other : cars)
            {
                const float x = other.posX - cars[i].posX;
                const float z = other.posZ - cars[i].posZ;
                nearest = other.uid == cars[i].uid ? nearest : std::min(nearest, x * x + z * z);
            }
        benchmark::DoNotOptimize(nearest);
    }
}

BENCHMARK(PlanStep)->ArgName("metres between cars")->Arg(12)->Arg(40)->Unit(benchmark::kMicrosecond);
BENCHMARK(PlanAllAtOnce)->Unit(benchmark::kMicrosecond);
BENCHMARK(LookAtEveryPair)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
