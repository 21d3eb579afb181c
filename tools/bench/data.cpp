// How long the game's tables, tuning and texts take to load, and a record to be found, beside a walk through the table.
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/Tuning.h"
#include <benchmark/benchmark.h>

static void LoadAllTables(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(LoadTables());
}
BENCHMARK(LoadAllTables)->Unit(benchmark::kMillisecond);

static void LoadTuningAndTexts(benchmark::State& state)
{
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(LoadTuning());
        benchmark::DoNotOptimize(ReadLanguageTables());
    }
}
BENCHMARK(LoadTuningAndTexts)->Unit(benchmark::kMillisecond);

// All stages in turn, so that the walk pays for its average length.
template<class Find>
static void FindAllStages(benchmark::State& state, Find find)
{
    LoadTables();
    const std::vector<StageMetaVask>& stages = BaseModel::QueryAll<StageMetaVask>();
    size_t next = 0;
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(find(stages[next].id()));
        next = next + 1 == stages.size() ? 0 : next + 1;
    }
}

static void FindStageById(benchmark::State& state)
{
    FindAllStages(state, [](int id) { return BaseModel::GetById<StageMetaVask>(id); });
}
BENCHMARK(FindStageById);

static void FindStageByWalking(benchmark::State& state)
{
    FindAllStages(state, [](int id) { return BaseModel::Get<StageMetaVask>([id](const StageMetaVask& stage) { return stage.id() == id; }); });
}
BENCHMARK(FindStageByWalking);

BENCHMARK_MAIN();
