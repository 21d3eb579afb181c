// Writing and reading a player's profile: our stored form and the engine's JSON against nlohmann-json's own macro, on the
// same records. The last lines give the ratios.
#include "engine/PlainJson.h"
#include "foundation/RecordJson.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

// Sends one made-up profile through three ways of writing and reading, first as benchmarks and
// then through Best for the printed ratios. Each record type is described twice, with DESCRIBE for
// our own forms and with a macro for nlohmann-json. A new field belongs in both lists, or the two
// sides no longer do the same work.
enum class UpgradeState { None, Delivery, Ready, Installed };

struct Upgrade
{
    int kind = 0, level = 0;
    double setupTime = -1;
    UpgradeState state = UpgradeState::None;
};

struct CarPrefs
{
    int carId = 0;
    bool purchased = false, seen = false;
    float rating = 0;
    std::string name;
    std::vector<int> decals;
    std::vector<Upgrade> upgrades;
};

struct Profile
{
    int version = 3, money = 30000, gold = 0;
    std::vector<CarPrefs> cars;
    std::map<std::string, int> counters;
};

DESCRIBE_ENUM(UpgradeState, None, Delivery, Ready, Installed);
DESCRIBE(Upgrade, FIELD(kind), FIELD(level), FIELD(setupTime), FIELD(state));
DESCRIBE(CarPrefs, FIELD(carId), FIELD(purchased), FIELD(seen), FIELD(rating), FIELD(name), FIELD(decals), FIELD(upgrades));
DESCRIBE(Profile, FIELD(version), FIELD(money), FIELD(gold), FIELD(cars), FIELD(counters));

// Without this nlohmann-json would write the enum as a number, 2 instead of "Ready". A value
// missing from the list would be taken for the first pair.
NLOHMANN_JSON_SERIALIZE_ENUM(UpgradeState, {{UpgradeState::None, "None"}, {UpgradeState::Delivery, "Delivery"},
                                            {UpgradeState::Ready, "Ready"}, {UpgradeState::Installed, "Installed"}})
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Upgrade, kind, level, setupTime, state)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(CarPrefs, carId, purchased, seen, rating, name, decals, upgrades)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Profile, version, money, gold, cars, counters)

static Profile MakeProfile()
{
    Profile profile;
    for (int i = 0; i < 120; ++i)
    {
        CarPrefs& car = profile.cars.emplace_back();
        // Car 5 becomes id 1005, not purchased, with rating 16.85; its eight upgrades all have
        // level 5 and state 5 % 4 = 1, Delivery. The remainder keeps the cast within the four
        // states.
        car = {1000 + i, i % 3 == 0, true, float(i) * 3.37f, "car number " + std::to_string(i), {1, 2, 3, i}, {}};
        for (int kind = 0; kind < 8; ++kind)
            car.upgrades.push_back({kind, i % 6, 63'750'000'000.0 + i, UpgradeState(i % 4)});
    }
    for (int i = 0; i < 200; ++i)
        profile.counters["stage " + std::to_string(500'000 + i)] = i;
    return profile;
}

// Built before main begins and never changed, so all six functions work on the same records.
static const Profile profile = MakeProfile();

static void WriteStored() { benchmark::DoNotOptimize(JSON::Serialize(profile)); }
static void WriteEngine() { benchmark::DoNotOptimize(ToPlainJson(profile)); }
// The macro only converts to nlohmann's tree, so building that tree and writing it out both belong
// to the time.
static void WriteMacro() { benchmark::DoNotOptimize(nlohmann::json(profile).dump()); }

static void ReadStored()
{
    // Made in the first call only, so the later ones time nothing but the reading.
    static const std::string text = JSON::Serialize(profile);
    benchmark::DoNotOptimize(JSON::Parse<Profile>(text));
}

static void ReadEngine()
{
    static const std::string text = ToPlainJson(profile);
    // Empty again for each call, so that no list or text from the last reading is there to be
    // filled again.
    Profile read;
    benchmark::DoNotOptimize(FromPlainJson(text, read));
}

static void ReadMacro()
{
    static const std::string text = nlohmann::json(profile).dump();
    // Two passes: the text becomes a tree, and the tree becomes records.
    benchmark::DoNotOptimize(nlohmann::json::parse(text).get<Profile>());
}

static void Run(benchmark::State& state, void (*work)())
{
    for (auto _ : state)
        work();
}
// The second argument becomes part of the name, as in Run/write_stored, by which a filter can
// choose it.
BENCHMARK_CAPTURE(Run, write_stored, WriteStored)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, write_engine, WriteEngine)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, write_macro, WriteMacro)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, read_stored, ReadStored)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, read_engine, ReadEngine)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, read_macro, ReadMacro)->Unit(benchmark::kMicrosecond);

static double Best(void (*work)())   // of many: other programs on the machine only ever add time
{
    double best = 1e9;
    for (int i = 0; i < 200; ++i)
    {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    // The macro's time is the dividend of both ratios in its line, so more than 1 means faster
    // than the macro: 300 us against 100 us prints 3.0.
    const double write = Best(WriteMacro), read = Best(ReadMacro);
    // The size is that of the stored form, with the fraction dropped: 123,999 bytes print as 123
    // kB.
    fmt::print("a profile of {} kB, times as fast as the macro:\n", JSON::Serialize(profile).size() / 1000);
    fmt::print("write: stored form {:.1f}, engine's JSON {:.1f}\n", write / Best(WriteStored), write / Best(WriteEngine));
    fmt::print("read:  stored form {:.1f}, engine's JSON {:.1f}\n", read / Best(ReadStored), read / Best(ReadEngine));
}
