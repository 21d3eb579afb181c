// What the engine's core costs: cloning, a frame of many objects, waiting tasks, news.
#include "core/GlobalEventSystem.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <benchmark/benchmark.h>

namespace
{
class Part : public Component
{
public:
    Ref<SceneObject> next;
    std::vector<Ref<Part>> others;
    float angle = 0;
    void Update() override { transform().SetLocalRotation(Euler(0, angle += 1, 0)); }
};

SceneObject& MakeCar()                     // 60 objects, 90 components
{
    SceneObject& car = NewObject("car");
    car.SetActive(false);
    SceneObject* parent = &car;
    for (int i = 1; i < 60; ++i)
    {
        // Every fifth object hangs on the car again, and the one after it carries the next three:
        // 6 hangs on the car, 7 to 9 on 6, and 10 on the car.
        SceneObject& object = NewObject("part", i % 5 == 0 ? (parent = &car) : parent);
        object.Add<Part>().next = parent;
        if (i % 2)
            object.Add<Part>().others = {object.Get<Part>()};
        if (i % 5 == 1)
            parent = &object;
    }
    return car;
}

void CloneSixtyObjects(benchmark::State& state)
{
    SceneObject& car = MakeCar();
    for (auto _ : state)
    {
        // Destroying and freeing are part of the time measured; without them the clones of all
        // rounds would pile up.
        DestroyNow(Instantiate(car));
        FreeDestroyed();
    }
    // All benchmarks share one process, so the next one must not find these objects.
    UnloadAllScenes();
}
BENCHMARK(CloneSixtyObjects)->Unit(benchmark::kMicrosecond);

void FrameOfTwoThousandObjects(benchmark::State& state)
{
    for (int i = 0; i < 2000; ++i)
        NewObject("object").Add<Part>();
    for (auto _ : state)
        RunFrame();
    UnloadAllScenes();
}
BENCHMARK(FrameOfTwoThousandObjects)->Unit(benchmark::kMicrosecond);

Task Sleep(TaskOwner&)
{
    // Some thirty years, so the task is still waiting at the end of the benchmark.
    co_await Seconds(1e9);
}

// Keeps the pointer while it waits, so the flag has to outlive the task. Here it stays false and
// the question is asked again and again.
Task Poll(TaskOwner&, const bool* flag)
{
    co_await Until([flag] { return *flag; });
}

void TenThousandWaitingTasks(benchmark::State& state)
{
    TaskOwner owner;
    const bool flag = false;
    for (int i = 0; i < 5000; ++i)
    {
        Sleep(owner);
        Poll(owner, &flag);
    }
    for (auto _ : state)
        RunTasks();
}
BENCHMARK(TenThousandWaitingTasks)->Unit(benchmark::kMicrosecond);

void RaiseWithTenSubscribers(benchmark::State& state)
{
    struct Listener
    {
        int heard = 0;
        Subscription subscription;
    };
    // Made at its full size, because the handlers hold references to the elements and growing
    // would move them.
    std::vector<Listener> listeners(10);
    for (Listener& listener : listeners)
        listener.subscription = GlobalEventSystem<int>::Subscribe([&listener](const int& n) { listener.heard += n; });
    for (auto _ : state)
        GlobalEventSystem<int>::Raise(1);
}
BENCHMARK(RaiseWithTenSubscribers);
}

BENCHMARK_MAIN();
