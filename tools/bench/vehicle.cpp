// What a step of all physics cars costs: 6 full cars and 60 in traffic on a road of triangles, rays, exchange with the
// rigid bodies and car dynamics together; the same for the dynamics alone, and for the rays alone.
#include "../../tests/vehicle/TestCar.h"
#include "engine/jobs/Jobs.h"
#include <benchmark/benchmark.h>
#include <cstdlib>

static size_t allocations = 0;

// Replaces the global operator new to count allocations. The default array form calls this one, so
// vectors and arrays are counted alike.
[[gnu::noinline]] void* operator new(size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
// The memory comes from malloc, so both forms of delete have to hand it to free.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace
{
struct Road
{
    std::vector<Car*> cars;

    explicit Road(int threads)
    {
        SetJobThreads(threads);
        for (int i = 0; i < 40; ++i)                         // pieces of 50 m
            MakeGround(20, 50, 10, {0, 0, float(i) * 50});
        for (int i = 0; i < 66; ++i)
        {
            // Four columns 3.5 m apart, rows 12 m apart. The first six are full cars with 6
            // integration steps, the rest traffic with 3. The last, i = 65, stands at x = -1.75, z
            // = 192.
            Car& car = MakeCar({float(i % 4) * 3.5f - 5.25f, 0, float(i / 4) * 12}, i < 6 ? SportsCar() : FamilyCar());
            car.SetTrafficSimulationMode(i >= 6);
            car.SetIntegrationSteps(i < 6 ? 6 : 3);
            cars.push_back(&car);
        }
        // Brings the cars up to speed before anything is timed.
        Drive(500);
    }
    ~Road()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }

    void Drive(int steps)
    {
        for (int i = 0; i < steps; ++i)
        {
            for (Car* car : cars)
            {
                // Full throttle up to 14 m/s, then less and less until none at 15: at 14.6 m/s it
                // is 0.4.
                car->SetAccelerate(Clamp01(15 - car->speedMPS()));
                car->SetSteer(0, true, Time::FixedStep);
            }
            StepCars();
        }
    }
};

double Microseconds(auto work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

void WholeStep(benchmark::State& state)
{
    Road road(int(state.range(0)));
    size_t made = 0;
    for (auto _ : state)
    {
        const size_t before = allocations;
        // The library wants seconds, hence the factor. Only FixedUpdate is timed and its
        // allocations counted; StepPhysics must still follow in each round to move the bodies on,
        // but stays outside both.
        state.SetIterationTime(Microseconds([] { Simulator::instance()->FixedUpdate(); }) * 1e-6);
        made += allocations - before;
        StepPhysics();
        // Past the road the cars would have no ground, and the times would mean something else.
        // After SkipWithError the loop has to be left by hand.
        if (road.cars[0]->transform().position().z > 1500)
        {
            state.SkipWithError("The road ends here: fewer iterations, please");
            break;
        }
    }
    state.counters["allocations"] = double(made);
}
// The iterations are fixed, as a count chosen by the library could drive the cars off the road.
BENCHMARK(WholeStep)->ArgName("threads")->Arg(1)->Arg(8)->Iterations(3000)->UseManualTime()->Unit(benchmark::kMicrosecond);

void DynamicsAlone(benchmark::State& state)
{
    Road road(1);
    for (auto _ : state)
        for (Car* car : road.cars)
            RZ_ProcessCar(car->GetNative(), Time::FixedStep, 1 / Time::FixedStep);
}
BENCHMARK(DynamicsAlone)->Unit(benchmark::kMicrosecond);

void RaysAlone(benchmark::State& state)
{
    Road road(1);
    RayTraceBatcher rays;
    DefaultRayTracer tracer;
    for (auto _ : state)
    {
        // The cars are not stepped here, so each round gathers rays for all 66 from where Drive
        // left them, then completes them as one batch.
        for (const Car* car : road.cars)
            rays.Add(*car, tracer);
        rays.Complete(tracer);
    }
}
BENCHMARK(RaysAlone)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
