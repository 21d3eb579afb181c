// How long the game's tables take to load, and a record to be found, beside a walk through the table.
#include "data/StageRecords.h"
#include <benchmark/benchmark.h>

static void LoadAllTables(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(LoadTables());
}
BENCHMARK(LoadAllTables)->Unit(benchmark::kMillisecond);

static void FindStageById(benchmark::State& state)
{
    LoadTables();
    int id = 500001;
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(BaseModel::GetById<StageMetaVask>(id));
        id = id == 500011 ? 500001 : id + 1;
    }
}
BENCHMARK(FindStageById);

static void FindStageByWalking(benchmark::State& state)
{
    LoadTables();
    int id = 500001;
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(BaseModel::Get<StageMetaVask>([id](const StageMetaVask& stage) { return stage.id() == id; }));
        id = id == 500011 ? 500001 : id + 1;
    }
}
BENCHMARK(FindStageByWalking);

BENCHMARK_MAIN();
