// How a police car treats the racer whom it has caught up with.
#include "TestRace.h"
#include "data/records/StageRecords.h"
#include "engine/physics/Physics.h"
#include <doctest/doctest.h>

TEST_CASE("police draw level with a racer, and ram him by their temper")
{
    const struct { CopBehaviourType temper; float side; bool rams; } cases[] = {
        {CopBehaviourType::Passive, 1, false}, {CopBehaviourType::Agressive, 1, true}, {CopBehaviourType::Agressive, -1, true},
    };
    for (const auto& c : cases)
    {
        INFO(ToString(c.temper), " from side ", c.side);
        TestRace race(2000);
        // A static flag that outlives the race; the destructor of TestRace puts it back to false.
        PlayerCar::isDrivenByAI = true;
        BaseCar& racer = *race.AddRacer<PlayerCar>(0, 200, 30).baseCar;
        CarUtils::SetControlAsPlayer(racer);
        racer.aiAgent->extSpeedLimitMPS = 30;
        racer.aiAgent->lockToForward = true;
        // One lane aside and 25 m behind at the racer's own speed, so the police car has to catch
        // up before it can draw level.
        BaseCar& police = *race.AddRacer<CopCar>(3.6f * c.side, 175, 30).baseCar;
        // AddRacer enters the player and rivals with the manager, but not a CopCar, so that is
        // done by hand.
        race.cars.trafficCars.push_back(police);
        police.cachedCopCar->SetBehaviourType(c.temper);

        int hits = 0, attacks = 0, retreats = 0, stepsAlongside = 0;
        const Subscription hit = racer.CollisionEnterEvent.Subscribe([&](const Collision& with) { hits += with.object == &police.object(); });
        for (int step = 0; step < 30 / Time::FixedStep; ++step)
        {
            // Read before the step, so that a change within it shows: empty to set is an attack,
            // set to empty a retreat. A steer that stays set over many steps counts once.
            const bool wasAttacking = police.aiAgent->forceSteer.has_value();
            race.Step();
            attacks += !wasAttacking && police.aiAgent->forceSteer;
            retreats += wasAttacking && !police.aiAgent->forceSteer;
            stepsAlongside += std::abs(police.positionOnTrack->pos2dZ - racer.positionOnTrack->pos2dZ) < racer.length();
        }
        CHECK(stepsAlongside > 25);
        // Compares two truths: a passive one must not attack even once, an aggressive one must do
        // so at least once.
        CHECK((attacks > 0) == c.rams);
        CHECK((retreats > 0) == c.rams);
        CHECK((hits > 0 || !c.rams));                  // a passive one only gets in his way
    }
}

TEST_CASE("police that block the road hold a racer up, but never bring him to a stand")
{
    TestRace race(2000);
    PlayerCar::isDrivenByAI = true;
    BaseCar& racer = *race.AddRacer<PlayerCar>(0, 200, 20).baseCar;
    CarUtils::SetControlAsPlayer(racer);
    racer.aiAgent->lockToForward = true;               // he finds no way past
    BaseCar& police = *race.AddRacer<CopCar>(0, 215, 20).baseCar;
    race.cars.trafficCars.push_back(police);
    float slowest = 100;                               // m/s
    for (int step = 0; step < 30 / Time::FixedStep; ++step)
    {
        race.Step();
        slowest = std::min(slowest, racer.state.speedMPS);
    }
    // He started at 20 m/s, so he may lose up to two fifths of that.
    CHECK(slowest > 12);
}
