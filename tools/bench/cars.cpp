// A road test of the player's cars, driven and calculated, and what the best part of each kind gains.
//
//     bench_cars             all of that
//     bench_cars grounds     only what happens to those who leave the road
#include "../../tests/carmodel/RoadTest.h"
#include "../../tests/driving/TestRace.h"
#include "app/StartGame.h"
#include "vehicle/Surfaces.h"
#include <ctime>

namespace
{
// Microseconds of all that the garage asks for.
double CalculatorTime(const RoadTest& test)
{
    // Many rounds, because one is too short for the clock: 0.05 s for all 50 would be 1000
    // microseconds each.
    constexpr int rounds = 50;
    // Processor time, so waiting does not count.
    const std::clock_t start = std::clock();
    for (int i = 0; i < rounds; ++i)
    {
        test.car.CalcAccelTime(0, RoadTest::hundred);
        test.car.CalcTopSpeed();
        test.car.CalcMaxPowerMaxTorque();
        test.Promised();
    }
    return 1e6 * double(std::clock() - start) / CLOCKS_PER_SEC / rounds;
}

void PrintFigures(RoadTest& test, int level)
{
    constexpr float hundred = RoadTest::hundred, g = RoadTest::g;
    test.Fit(level);
    // Driven once beforehand, as both its time and its stray are printed.
    const RoadTest::Lap lap = test.Road();
    // Each driven figure is followed by the calculated one; the calculated stop is v * v / 2a. C++
    // sets no order for these arguments, so no measurement may rely on another having run before
    // it.
    fmt::print("  level {}: {:3.0f} hp, 0-100 {:.2f} s ({:.2f}), top {:.0f} km/h ({:.0f}), bend {:.3f} g ({:.3f}), stop {:.1f} m ({:.1f}), "
               "road {:.2f} s within {:.1f} m, calculators {:.0f} us, slip on keys",
               level, test.car.CalcMaxPowerMaxTorque().horsepower, test.Launch(), test.car.CalcAccelTime(0, hundred),
               test.TopSpeed() * 3.6f, test.car.CalcTopSpeed() * 3.6f, test.Cornering() / g, test.Promised().sideAccelMax / g,
               test.Stop(), hundred * hundred / 2 / test.Promised().brakeAccelTyre, lap.time, lap.stray, CalculatorTime(test));
    // In m/s: about 61, 119 and 180 km/h.
    for (const float speed : {17.0f, 33.0f, 50.0f})
        fmt::print(" {:.0f}/{:.0f}/{:.0f}", test.Swerve(speed, 1, 0).mostSlip, test.Swerve(speed, 0, 0).mostSlip,
                   test.Swerve(speed, 0, 1).mostSlip);
    fmt::print("\n");
}

void PrintGains(RoadTest& test, UpgradeName kind)
{
    const auto figures = [&](int level)
    {
        test.Fit(kind, level);
        // Less is better in all five, hence one over the top speed. Their order is that of the
        // heading printed in main.
        return std::array{test.Launch(), test.Launch(160 / 3.6f), 1 / test.TopSpeed(), test.Circle(), test.Stop()};
    };
    const auto stock = figures(0), best = figures(5);
    fmt::print("  {:15}", UpgradeData().GetByLevel(kind, 5)->name);
    // Gain over stock: 10 s cut to 9 s gives 10.0, and a top speed raised from 50 to 55 m/s gives
    // 1 - 50/55, or 9.1. A loss comes out negative.
    for (size_t i = 0; i < stock.size(); ++i)
        fmt::print("{:7.1f}", 100 * (1 - best[i] / stock[i]));
    // The figures above ended with the best part fitted, so the stock one goes back on before the
    // first lap.
    test.Fit(kind, 0);
    float before = test.Road().time;
    fmt::print("   ");
    for (int level = 1; level <= 5; ++level)
    {
        test.Fit(kind, level);
        const float time = test.Road().time;
        fmt::print("{:6.2f}", before - time);
        // Each level is measured against the one below it, so the five numbers add up to the gain
        // of the whole kind.
        before = time;
    }
    fmt::print("\n");
}

// km/h after three seconds at full throttle, for each speed that they began with.
void PrintGrounds(RoadTest& test)
{
    constexpr float speeds[] = {0, 110, 160, 220};
    for (const REZOSurfaceTemplate& kind : RezoSurfaceManager::GetAll())
    {
        fmt::print("  {:8}", kind.name);
        // First the whole ground is of this kind, then the verge alone, under two wheels.
        for (const bool isVerge : {false, true})
        {
            test.ground = isVerge ? nullptr : kind.native;
            test.verge = kind.native;
            for (const float speed : speeds)
            {
                const RoadTest::Excursion end = test.GoAstray(speed / 3.6f);
                // The bracket holds what matters in each case: the shaking when all wheels are on
                // it, the signed drift when it pulls from one side.
                fmt::print("{:5.0f} {}", end.speed * 3.6f,
                           isVerge ? fmt::format("({:+.1f} m)", end.aside) : fmt::format("({:.1f})", end.shake));
            }
            fmt::print("{}", isVerge ? "\n" : "   two wheels:");
        }
    }
}
}

int main(int count, char** arguments)
{
    // Stands before all else and lives until the end of main, so that each road test runs within
    // it.
    TestRace world;
    // Before the price list and the upgrades are asked for, since they come from the tables.
    LoadTables();
    if (count > 1 && std::string_view(arguments[1]) == "grounds")
    {
        fmt::print("km/h after three seconds at full throttle, from 0, 110, 160 and 220 km/h; behind it how hard they are shaken (m/s2),\n"
                   "and with two wheels on the verge how far it pulls them over\n");
        for (const PlayerCarMetaVask* record : CarsOfThePriceList())
        {
            RoadTest test(record->id());
            fmt::print("{}\n", record->prefabName);
            test.Fit(0);
            PrintGrounds(test);
        }
        return 0;
    }
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        // A new one for each car, so that neither parts nor grounds carry over from the last.
        RoadTest test(record->id());
        fmt::print("{} (calculated figures in brackets)\n", record->prefabName);
        PrintFigures(test, 0);
        PrintFigures(test, 5);
        fmt::print("  gain in percent  0-100  0-160    top circle   stop    seconds that each level saves on the road\n");
        for (const UpgradeName kind : KindsOfParts())
            PrintGains(test, kind);
    }
}
