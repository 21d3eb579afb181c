// What the garage sells must be felt on the road, and its figures must be true.
#include "RoadTest.h"
#include "app/StartGame.h"
#include "carmodel/CarShape.h"
#include "driving/TestRace.h"
#include "rezo/spare/Rezo.h"
#include <doctest/doctest.h>

namespace
{
struct ProvingGround : TestRace
{
    // Cars are created from the tables, so these come before the body of a test.
    ProvingGround() { LoadTables(); }
};

doctest::Approx Within(float share, float value)
{
    // By default doctest adds a scale of 1 to the size of the value. Without it the tolerance is a
    // pure share: 1 % of a radius of 0.3 m is 3 mm, where the default would allow 13 mm.
    return doctest::Approx(value).scale(0).epsilon(share);
}
}

TEST_CASE_FIXTURE(ProvingGround, "every kind of part makes every car better, and no level makes it slower round a road")
{
    // With an empty list the loops below would check nothing and pass.
    REQUIRE(KindsOfParts().size() == 11);
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        RoadTest test(record->id());
        const auto figures = [&]                       // less is better
        {
            // Top speed is turned over, so that a smaller number is the better one in all five.
            return std::array{test.Launch(), test.Launch(160 / 3.6f), 1 / test.TopSpeed(), test.Circle(), test.Stop()};
        };
        test.Fit(test.parts.minUpgrade);
        const auto stock = figures();
        const float stockLap = test.Road().time;
        for (const UpgradeName kind : KindsOfParts())
        {
            INFO(record->prefabName, " with ", UpgradeData().GetByLevel(kind, 5)->name);
            // Moves along with the levels: level 1 has to beat the stock car, and each later level
            // the one before it, with all other parts at level 0.
            float before = stockLap;
            for (int level = 1; level <= 5; ++level)
            {
                INFO("level ", level);
                test.Fit(kind, level);
                const RoadTest::Lap lap = test.Road();
                // A lap does not count as faster if the car has cut across or run wide.
                CHECK(lap.stray < 2);
                CHECK(lap.time < before);
                before = lap.time;
            }
            const auto best = figures();
            float gain = 0;
            // Takes the largest gain of the five, as a part need not help everywhere. A stop that
            // shrinks from 40 m to 39 m is a gain of 1 - 39 / 40 = 0.025, which is enough.
            for (size_t i = 0; i < stock.size(); ++i)
                gain = std::max(gain, 1 - best[i] / stock[i]);
            CHECK(gain >= 0.01f);
        }
    }
}

// As the garage prints them: whole km/h and hp, hundredths of a second, thousandths of a g. More is better.
static std::array<long, 4> PrintedFigures(const Car& car)
{
    // Rounded as on the screen, so a change too small to be printed counts as none. Seconds are
    // negated to make more the better: 9.87 s is -987 and 9.80 s is -980, which is greater.
    return {std::lround(car.CalcTopSpeed() * 3.6f), std::lround(car.CalcMaxPowerMaxTorque().horsepower),
            -std::lround(100 * car.CalcAccelTime(0, RoadTest::hundred)),
            std::lround(1000 * car.CalcMaxAccel(4, RoadTest::hundred, Forward, Right, {}).sideAccelMax / RoadTest::g)};
}

TEST_CASE_FIXTURE(ProvingGround, "each level of each part shows in the garage's figures, and makes none of them worse")
{
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        RoadTest test(record->id());
        // Each step is tried with the other parts at stock, one level behind and at their best,
        // because a part may show its worth only beside certain others.
        for (const UpgradeName kind : KindsOfParts())
            for (int level = 1; level <= 5; ++level)
                for (const int others : {0, level - 1, 5})
                {
                    INFO(record->prefabName, " with ", UpgradeData().GetByLevel(kind, level)->name, ", its other parts at level ", others);
                    const auto figures = [&](int own)
                    {
                        test.Fit(test.parts.AtLevels([=](UpgradeName other) { return other == kind ? own : others; }));
                        return PrintedFigures(test.car);
                    };
                    // Each call fits the car anew, so the figures have to be taken before the next
                    // one. Declarators are evaluated from left to right.
                    const auto before = figures(level - 1), after = figures(level);
                    CHECK(after != before);
                    for (size_t i = 0; i < before.size(); ++i)
                        CHECK(after[i] >= before[i]);
                }
    }
}

// A shift that moves from just above 100 km/h to just below it would make the garage's figure worse by a purchase.
TEST_CASE_FIXTURE(ProvingGround, "no purchase costs time to 100 km/h, whether the engine comes before the clutch or with it")
{
    const std::vector<UpgradeName> kinds = KindsOfParts();
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
        for (const bool kindByKind : {true, false})
        {
            RoadTest test(record->id());
            // A kind that has not been bought yet is added with level 0 when it is looked up.
            std::map<UpgradeName, int> levels;
            float before = test.car.CalcAccelTime(0, RoadTest::hundred);
            for (size_t bought = 0; bought < 5 * kinds.size(); ++bought)
            {
                // Either all five levels of a kind in a row or one level of each kind in turn.
                // With 11 kinds, purchase 12 is of kind 12 / 5 = 2 in the first order and of kind
                // 12 % 11 = 1 in the second.
                const UpgradeName kind = kinds[kindByKind ? bought / 5 : bought % kinds.size()];
                ++levels[kind];
                INFO(record->prefabName, " with ", UpgradeData().GetByLevel(kind, levels[kind])->name);
                test.Fit(test.parts.AtLevels([&levels](UpgradeName other) { return levels[other]; }));
                const float now = test.car.CalcAccelTime(0, RoadTest::hundred);
                // Compared with the purchase just before, not with the stock car, and with 0.05 s
                // to spare for a shift that moves.
                CHECK(now < before + 0.05f);
                before = now;
            }
        }
}

TEST_CASE_FIXTURE(ProvingGround, "the calculators promise what is driven, and keys hold every car, stock and fully upgraded")
{
    constexpr float hundred = RoadTest::hundred;
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
        for (const int level : {0, 5})
        {
            INFO(record->prefabName, " at level ", level);
            RoadTest test(record->id());
            test.Fit(level);
            // Asked before the first drive and again after it. The two must be equal to the last
            // bit.
            const float promised = test.car.CalcAccelTime(0, hundred);
            CHECK(test.Launch() == Within(0.05f, promised));
            CHECK(test.car.CalcAccelTime(0, hundred) == promised);      // nothing of the drive is in it
            CHECK(test.TopSpeed() == Within(0.05f, test.car.CalcTopSpeed()));
            CHECK(test.Cornering() == Within(0.05f, test.Promised().sideAccelMax));
            // The way to a stop is v² / 2a: from 27.8 m/s with 10 m/s² it is 38.6 m.
            CHECK(test.Stop() == Within(0.05f, hundred * hundred / 2 / test.Promised().brakeAccelTyre));

            for (const float kmh : {60.0f, 120.0f, 180.0f})
                for (const auto& [throttle, brake] : {std::pair(1.0f, 0.0f), {0.0f, 0.0f}, {0.0f, 1.0f}})
                {
                    INFO(kmh, " km/h, throttle ", throttle, ", brake ", brake);
                    // The keys are let go after 3 of the 6 seconds, so the car has 3 seconds to
                    // stop turning by itself. Each run starts afresh and inherits nothing.
                    const RoadTest::KeyedRun run = test.Swerve(kmh / 3.6f, throttle, brake);
                    CHECK(run.mostSlip < 12);
                    CHECK(run.lastTurn < 0.02f);
                }
        }
}

TEST_CASE_FIXTURE(ProvingGround, "no car is slower than one of a lower class: from a start, in a bend and along a road")
{
    struct Seconds { std::string car; std::array<float, 3> figures; };
    std::map<CarClass, std::vector<Seconds>> seconds;
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        RoadTest test(record->id());
        seconds[record->carClass].push_back({record->name, {test.Launch(), test.Circle(), test.Road().time}});
    }
    // The map is sorted by class, so the two iterators walk over neighbouring classes. That is
    // enough: a car that beats every car of the class below also beats those that they beat. There
    // has to be at least one class, as std::next steps over it.
    for (auto below = seconds.begin(), above = std::next(below); above != seconds.end(); ++below, ++above)
        for (const auto& car : above->second)
            for (const auto& other : below->second)
                for (size_t i = 0; i < car.figures.size(); ++i)
                {
                    INFO(car.car, " against ", other.car, ": ", std::array{"launch", "circle", "road"}[i]);
                    CHECK(car.figures[i] < other.figures[i]);
                }
    // The comparisons above would still hold if all cars became better or worse together. These
    // two are tied to fixed values in g.
    for (const auto& [carId, cornering] : {std::pair(36, 0.85f), {5, 1.15f}})
        CHECK(RoadTest(carId).Cornering() / RoadTest::g == Within(0.03f, cornering));
}

TEST_CASE_FIXTURE(ProvingGround, "the best parts make the strongest form and no more, on wheels that fill their arches")
{
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        INFO(record->prefabName);
        RoadTest test(record->id());
        // Goes one level beyond the five that the other tests use. The car keeps that last fit
        // after the loop, and it must be no stronger than maxUpgrade.
        for (int level = 0; level <= 6; ++level)
        {
            test.Fit(level);
            // One wheel of each axle, since front and rear tyres have their own values.
            for (const int wheel : {WheelIndex::FrontLeft, WheelIndex::RearLeft})
                CHECK(test.car.GetWheel(wheel).radius() == Within(0.01f, LoadCarShape(record->prefabName)->wheelRadius));
        }
        const CarDesc& strongest = test.parts.maxUpgrade.rezoDesc;
        CHECK(test.car.engineMaxTorque() == Within(0.001f, strongest.engine.maxTorque));
        CHECK(RZ_CarGetGearShiftingDelay(test.car.GetNative()) == Within(0.001f, strongest.gearBox.gearShiftingDelay));
    }
}

TEST_CASE_FIXTURE(ProvingGround, "each value that a part changes counts by itself")
{
    RoadTest test(38);                                 // the Wren, which feels them all
    RezoMaterial* rough = RZ_CreateMaterial();
    RZ_MaterialSetBumpMax(rough, 0.04f);
    RZ_MaterialSetBumpScale(rough, 1.5f);
    const std::function<float()> launch = [&] { return test.Launch(); }, top = [&] { return test.TopSpeed(); },
        bend = [&] { return test.Cornering(); }, hairpin = [&] { return test.Cornering(7); }, stop = [&] { return test.Stop(); },
        underPower = [&] { return test.Swerve(17, 1, 0).mostSlip; }, braking = [&] { return test.Swerve(33, 0, 1).mostSlip; },
        overBumps = [&]
        {
            // Put back right after the run, because the other figures come from the same RoadTest
            // and are meant for smooth asphalt.
            test.ground = rough;
            const float grip = test.Cornering();
            test.ground = nullptr;
            return grip;
        };
// Gives the first two members of a case: the field's name as text, and a function that copies this
// one field. The lambda captures nothing, so it converts to the plain function pointer.
#define VALUE(field) #field, [](CarDesc& to, const CarDesc& from) { to.field = from.field; }
    const struct { std::string name; void (*take)(CarDesc&, const CarDesc&); std::function<float()> figure; } cases[] = {
        {VALUE(engine.turboPressure), launch},
        {VALUE(engine.idleRPM), launch},
        {VALUE(transmission.clutchMaxTorque), launch},
        {VALUE(transmission.diffLossCoef), launch},
        {VALUE(transmission.diffLockCoef), underPower},
        {VALUE(aero.cx), top},
        {VALUE(aero.sx), top},
        {VALUE(frontTyre.width), bend},
        {VALUE(frontTyre.profile), bend},
        {VALUE(frontTyre.pressure), stop},
        {VALUE(rearTyre.discDiam), launch},
        {VALUE(frontSuspension.camber), bend},
        {VALUE(frontSuspension.caster), bend},
        {VALUE(frontSuspension.ackerman), hairpin},
        {VALUE(frontSuspension.frontLock), hairpin},
        {VALUE(frontSuspension.longStab), braking},
        {VALUE(frontSuspension.latStab), bend},
        {VALUE(frontSuspension.fastRebound), overBumps},
        {VALUE(rearSuspension.stiffness), bend},
        {VALUE(rearSuspension.stabilizer), bend},
    };
#undef VALUE
    for (const auto& c : cases)
    {
        INFO(c.name);
        // A new copy for each case, so only one field differs from stock at a time.
        CarBaseDesc desc = test.parts.minUpgrade;
        test.Fit(desc);
        const float stock = c.figure();
        c.take(desc.rezoDesc, test.parts.maxUpgrade.rezoDesc);
        test.Fit(desc);
        // Either direction counts, as a single value may make the car worse without the others
        // that come with it. A launch of 10 s has to change by more than 0.02 s.
        CHECK(std::abs(c.figure() / stock - 1) > 0.002f);
    }
    RZ_DestroyMaterial(rough);
}
