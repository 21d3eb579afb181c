/*
 * Watches what a car shows rather than how it drives: smoke, exhaust flames, lamps, police flashes
 * and blurred rims. Two cases feed tables of numbers straight into the effect's own arithmetic.
 * The others put a car on the road, set its pedals or gear, run some frames and then look for
 * particles or lit objects by name.
 */
#include "carmodel/SkidPad.h"
#include "carmodel/effects/CarLights.h"
#include "carmodel/effects/WheelSmoke.h"
#include "carmodel/effects/WheelSpinEffect.h"
#include "track/scenery/Environment.h"
#include <doctest/doctest.h>

TEST_CASE("a trail of smoke has no gaps, and no more puffs than it can afford")
{
    const struct { const char* name; float gone; size_t puffs; float firstAt; } cases[] = {
        {"creeping", 0.2f, 1, 0.2f}, {"fast", 1, 3, 0.3f}, {"very fast", 20, 10, 2}, {"the origin has moved", 1000, 1, 1000},
    };
    const REZOWheelsParticlesData data{.emissionRate = 16};
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        SmokeTrail trail;
        CHECK(trail.Advance(1 / 32.0f, {}, {}, data).empty());
        // At 16 puffs a second, 1/32 s is worth half a puff: the first call yields none, and the
        // second completes one. The next 1/16 s is worth one puff by time alone, so further puffs
        // come from the distance covered.
        CHECK(trail.Advance(1 / 32.0f, {}, {}, data).size() == 1);
        const std::vector<SmokeTrail::Puff> puffs = trail.Advance(1 / 16.0f, Forward * c.gone, {}, data);
        REQUIRE(puffs.size() == c.puffs);
        // Over 20 m the ten puffs start at 2 m, that is 20 / 10 apart. A jump of 1000 m is not
        // filled in: one puff, at the new place.
        CHECK(puffs.front().position.z == doctest::Approx(c.firstAt));
    }
}

TEST_CASE_FIXTURE(SkidPad, "only sliding tyres smoke: white on asphalt, brown on gravel, and around cabins")
{
    for (const std::string surface : {"asphalt", "gravel"})
    {
        INFO(surface);
        Pave(surface.c_str());
        // The surfaces get stretches 300 m apart, so the second car does not start where the first
        // one was left.
        Car& car = PutOnRoad(20, surface == "asphalt" ? 100 : 400);
        Frames(100);
        CHECK(ParticlesOf(car, "tyre smoke").empty());
        car.SetHandbrake(1);
        Frames(25);
        const std::vector<Particle> smoke = ParticlesOf(car, "tyre smoke");
        REQUIRE(smoke.size() > 8);
        CHECK((smoke.back().color.b > 200) == (surface == "asphalt"));
        CHECK(Distance(smoke.back().position, car.transform().position()) < 3);

        car.SetHandbrake(0);
        const Vector3 cabin = Up * 0.6f;
        // Puts the car so that its cabin point, 0.6 m up, is 0.1 m beside the newest puff. Left
        // alone, that puff would be well within the 0.5 m checked below.
        car.Get<BaseCar>()->SetSpawnPosition(smoke.back().position - cabin + Right * 0.1f, {}, {});
        Frames(1);
        CHECK(std::ranges::none_of(ParticlesOf(car, "tyre smoke"), [&](const Particle& puff)
        {
            return Distance(puff.position, car.transform().PointToWorld(cabin)) < 0.5f;
        }));
    }
}

TEST_CASE_FIXTURE(SkidPad, "the exhaust darkens under load, and spits flames at some lifts of the foot")
{
    Car& car = PutOnRoad(14);
    car.SetGearShifting(GearShiftType::Manual);
    // Taken before the throttle is touched, as the shade that the loaded exhaust is compared with.
    const Color32 idling = ParticlesOf(car, "exhaust smoke").at(0).color;
    int pops = 0;
    for (int lift = 0; lift < 20; ++lift)
    {
        // Every lift starts from the same place, speed and gear, so the 20 tries are alike and the
        // car does not run out of road.
        car.Get<BaseCar>()->SetSpawnPosition({0, 0, 100}, {}, Forward * 14.0f);
        car.SetGear(2);
        car.SetAccelerate(1);
        Frames(40);
        REQUIRE(car.rpm() > 3000);
        CHECK(ParticlesOf(car, "exhaust flame").empty());
        CHECK(ParticlesOf(car, "exhaust smoke").back().color.r < idling.r - 30);
        car.SetAccelerate(0);
        bool hasPopped = false;
        for (int frame = 0; frame < 15; ++frame, Frames(1))
            hasPopped |= !ParticlesOf(car, "exhaust flame").empty();
        pops += hasPopped;
    }
    CHECK(pops > 0);
    // Between 1 and 19 of 20 lifts may pop: flames have to occur, but not at each lift.
    CHECK(pops < 20);
}

TEST_CASE_FIXTURE(SkidPad, "flares follow the pedal, the gear and the time of day")
{
    for (const bool isNight : {false, true})
    {
        INFO(isNight);
        // Day has to come first, since the environment added here stays in the scene for the rest
        // of the test.
        if (isNight)
            NewObject("dusk").Add<Environment>().nightCarLightsMode = true;
        Car& car = PutOnRoad(0, isNight ? 100 : 200);
        for (const char* lamp : {"headlight", "taillight", "headlight_projection"})
            CHECK(Shows(car, lamp) == isNight);
        if (isNight)
            CHECK(std::abs(car.object().FindInChildren("pool")->transform().position().y) < 0.02f);
        car.SetGearShifting(GearShiftType::Manual);
        // The brake lamp starts between 0.05 and 0.06 of the pedal. Shifting is manual so that the
        // gear stays as set.
        for (const auto& [brake, gear] : {std::pair(0.05f, 1), {0.06f, 0}, {0.0f, -1}})
        {
            car.SetBrake(brake);
            car.SetGear(gear);
            Frames(30);
            CHECK(Shows(car, "brakelight") == (brake == 0.06f));
            CHECK(Shows(car, "reverselight") == (gear == -1));
        }
    }
}

TEST_CASE_FIXTURE(SkidPad, "police lights flash red and blue in turn: a patrol's while it chases, the player's always")
{
    const auto flashesOf = [&](const Component& car)
    {
        std::string seen;
        // Red counts 1 and blue 2, so the index picks '-' for none, 'r', 'b', or '+' for both at
        // once. A letter is added just when it differs from the last one, so frames of red, red,
        // blue, red give "rbr".
        for (int frame = 0; frame < 45; ++frame, Frames(1))
            if (const char now = "-rb+"[Shows(car, "red flash") + 2 * Shows(car, "blue flash")]; !seen.ends_with(now))
                seen += now;
        return seen;
    };
    BaseCar& player = *AddRacer<PlayerCar>(0, 800, 20).baseCar;
    BaseCar& cop = *CarFactory::CreateTrafficCarFromPrefab("Prefabs/Cars/Police");
    // The patrol is entered in the list of traffic by hand, as it was made directly by the
    // factory.
    cars.trafficCars.push_back(cop);
    cop.object().Send(&ISpawned::OnSpawn);
    cop.SetSpawnPosition({3, 0, 100}, {}, Forward * 20.0f);
    CHECK(flashesOf(cop) == "-");
    // The player was 700 m away and left the patrol dark; 60 m ahead of it he starts the chase.
    player.SetSpawnPosition({0, 0, 160}, {}, Forward * 20.0f);
    Frames(3);
    CHECK(flashesOf(cop) == "rbr");
    CHECK(cop.object().FindInChildren("DiskCap")->activeSelf());     // its rims are a blur by now
    cop.object().SetActive(false);
    // The search takes in inactive objects, because the car has just been switched off.
    CHECK_FALSE(cop.object().GetInChildren<CopSirenLights>(true)->isPlaying());

    const PlayerCar& officer = *CarFactory::CreatePlayerCar(36, nullptr, true);
    Frames(1);
    CHECK(flashesOf(officer) == "rbr");
}

TEST_CASE("a rim blurs step by step")
{
    // The cap fades in first, half way at 17.5 degrees. Then the factor blends towards the next
    // quarter: 0.5 at 30, and at 35 the quarter becomes 1 and the factor starts again from 0. At
    // 400 both are at their end, 2 and 1.
    const struct { float degrees; WheelSpinEffect::Blur blur; } cases[] = {
        {10, {0, 0, 0}}, {17.5f, {0, 0, 0.5f}}, {30, {0, 0.5f, 1}}, {35, {1, 0, 1}}, {115, {2, 0.5f, 1}}, {400, {2, 1, 1}},
    };
    for (const auto& c : cases)
    {
        INFO(c.degrees);
        const WheelSpinEffect::Blur blur = WheelSpinEffect::BlurAt(c.degrees);
        CHECK(std::tie(blur.quarter, blur.factor, blur.capAlpha) == std::tie(c.blur.quarter, c.blur.factor, c.blur.capAlpha));
    }
}
