// Cars that are hit, hurt or stuck.
#include "driving/CarHealth.h"
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarResetToTrack.h"
#include "driving/CollisionResponses.h"
#include "driving/DrivingEvents.h"
#include "driving/TestRace.h"
#include <doctest/doctest.h>

TEST_CASE("how hard a hit shakes the view")
{
    TestRace race(300);
    // The race does not step in this test: OnCollisionEnter is called by hand with made-up
    // contacts, so no physics blurs the numbers.
    CarCollideEffects& effects = race.AddRacer<PlayerCar>(0, 20, 0).object().Add<CarCollideEffects>();
    effects.SetGainFactor<RivalCar>(4);
    SceneObject& rival = race.AddRacer<RivalCar>(3, 50, 0).object();
    SceneObject& wall = NewObject("wall");
    float shake = 0;
    const Subscription felt =
        GlobalEventSystem<CameraShakeCauseHappenedEvent>::Subscribe([&shake](const auto& hit) { shake = hit.strength; });

    // Two rows go into the wall at 1 m/s, one of them with 20 m/s along it as well: that raises
    // the shake from 0.0072 to 0.021, far less than the 0.06 of 20 m/s straight in. The rival
    // gives 0.021 at 2 m/s, with its factor of 4.
    const struct { std::string name; SceneObject& other; Vector3 velocity; float shake; } cases[] = {
        {"head-on",                    wall,  {0, 0, -20}, 0.06f},
        {"glancing",                   wall,  {20, 0, -1}, 0.021f},
        {"a nudge",                    wall,  {0, 0, -1},  0.0072f},
        {"a touch",                    wall,  {},          0},
        {"a car that counts for more", rival, {0, 0, -2},  0.021f},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        shake = 0;
        const ContactPoint contact{.normal = -Forward};
        effects.OnCollisionEnter({.object = c.other, .relativeVelocity = c.velocity, .points = {&contact, 1}});
        CHECK(shake == doctest::Approx(c.shake));
    }
}

TEST_CASE("what a hit costs")
{
    TestRace race(300);
    // Comes after the race, whose constructor may load the tuning, so that the costs below rest on
    // the defaults.
    GlobalParams::current.policeModeParams = {};
    BaseCar& player = *race.AddRacer<PlayerCar>(0, 20, 0).baseCar;
    BaseCar& rival = *race.AddRacer<RivalCar>(3, 50, 0).baseCar;
    BaseCar& victim = *race.AddRacer<RivalCar>(-3, 50, 0).baseCar;
    SceneObject& road = NewObject("road");
    road.tag = "Road";
    CarHealth& health = victim.object().Add<CarHealth>();
    health.Set(victim, 100, 1);
    race.context.racers = {{.racerCar = victim.cachedRacerCar}};
    int destroyed = 0;
    const Subscription death = health.DestroyedEvent.Subscribe([&destroyed](RacerCar&) { ++destroyed; });

    // The rows share one health of 100 and build on each other: 10, 3 and 1 leave 86, which is all
    // that the blow at 900 can take. The last row hits a car with nothing left, and must not raise
    // DestroyedEvent again.
    const struct { std::string name; SceneObject& other; bool isHit; float speed; int cost; } cases[] = {
        {"the player",                 player.object(), true,  10,    10},
        {"the player, leaning on it",  player.object(), false, 10,    0},
        {"the same, at full speed",    player.object(), false, 60,    3},
        {"a rival",                    rival.object(),  true,  10,    1},
        {"the road",                   road,            true,  50,    0},
        {"more than there is left",    player.object(), true,  900.0f, 86},
        {"once more",                  player.object(), true,  900.0f, 0},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const int before = health.health();
        for (int i = 0; i < 6; ++i)
            health.Update();                           // a lasting contact counts every 0.1 s
        // A lasting contact that should cost something is raised step after step until the first
        // loss, for 50 steps at most, so the check sees one charge and not a sum.
        for (int step = 0; step < 50 && !c.isHit && health.health() == before && c.cost > 0; ++step)
        {
            race.Step();
            victim.CollisionStayEvent.Raise({.object = c.other, .relativeVelocity = {0, 0, c.speed}});
        }
        if (c.isHit)
            victim.CollisionEnterEvent.Raise({.object = c.other, .relativeVelocity = {0, 0, c.speed}});
        CHECK(before - health.health() == c.cost);
    }
    CHECK(destroyed == 1);
    CHECK(victim.aiAgent->forceBrake == 1);            // its race is over
}

namespace
{
bool StandsWell(const BaseCar& car, const TestRace& race)
{
    bool isFree = true;
    for (int i = 0; i < race.cars.allCarsCount(); ++i)
        if (const BaseCar* other = race.cars.GetBaseCar(i); other != &car)
            isFree &= Distance(other->transform().position(), car.transform().position()) > 5;
    const Vector3 place = car.transform().position();
    // Within 5.4 m of the middle, and both nose and roof within about 18 degrees of straight, as
    // the cosine of 18.2 degrees is 0.95.
    return isFree && std::abs(place.x) < TestRace::roadWidth / 2 && std::abs(place.y) < 0.5f && car.transform().forward().z > 0.95f &&
           car.transform().up().y > 0.95f;
}
}

TEST_CASE("a reset puts the car on the road, the right way round, away from traffic")
{
    TestRace race(1000);
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 200, 0);
    BaseCar& car = *player.baseCar;
    CarResetToTrack& reset = car.object().Add<CarResetToTrack>();
    // Twenty rows from 150 to 321. No spot on the road between two rows is 5 m from all its
    // neighbours, as StandsWell wants: even midway and on a lane border, 4.5 m along and 1.8 m
    // across make 4.85 m.
    for (int i = 0; i < 60; ++i)                       // a jam around it, over the ends of two pieces
        race.AddTraffic(i % 3, 150 + float(i / 3) * 9, 0);
    race.context.finishDistance = 700;
    // Where the road is free the car goes about 10 m on, from 500 to 510. From 695 that would pass
    // the finish at 700, so it has to come to 690, and from before the start to 10. At 200 it is
    // beside the jam, and gets a wider range.
    const struct { std::string name; Vector3 place; Quaternion rotation; float from, to; } cases[] = {
        {"in the ditch",            {14, 0, 200},  Euler(0, 80, 0),  210, 400},
        {"on its roof",             {0, 1.5f, 380}, Euler(0, 0, 180), 389, 460},
        {"wrong way",               {2, 0, 500},   Euler(0, 180, 0), 509, 511},
        {"just before the finish",  {0, 0, 695},   {},               689, 691},
        {"before the start",        {0, 0, -20},   {},               9,   11},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        car.SetSpawnPosition(c.place, c.rotation, {});
        CHECK(reset.DoReset());
        // Read without a step in between, so DoReset itself has to leave the position on the track
        // up to date.
        const float distance = car.positionOnTrack->distanceFromStart;
        CHECK(distance >= c.from);
        CHECK(distance <= c.to);
        CHECK(StandsWell(car, race));
    }
}

TEST_CASE("where a queue stands over the finish, a reset finds the place behind it")
{
    TestRace race(1000);
    race.context.finishDistance = 700;
    BaseCar& car = *race.AddRacer<PlayerCar>(0, 100, 0).baseCar;
    CarResetToTrack& reset = car.object().Add<CarResetToTrack>();
    // Ten rows from 640 to 721, too close for a car to fit between, so the nearest free place
    // before the finish is behind 640.
    for (int i = 0; i < 30; ++i)
        race.AddTraffic(i % 3, 640 + float(i / 3) * 9, 0);
    car.SetSpawnPosition({14, 0, 695}, {}, {});
    CHECK(reset.DoReset());
    CHECK(car.positionOnTrack->distanceFromStart > 620);
    CHECK(car.positionOnTrack->distanceFromStart < 640);
    CHECK(StandsWell(car, race));
}

TEST_CASE("who is stuck is put back: rivals at once, the player after an offer")
{
    const struct { std::string name; Vector3 place; Quaternion rotation; float speed; float player, rival; } cases[] = {
        {"stands",           {0, 0, 100},    {},               0,  4.2f, 2.2f},
        {"far off the road", {22, 0, 100},   {},               10, 2.2f, 0.2f},
        {"on its roof",      {0, 1.4f, 100}, Euler(0, 0, 180), 0,  5.2f, 6},    // a rival must come to rest first
    };                                                                          // seconds, at the latest
    for (const auto& c : cases)
        for (const bool isPlayer : {true, false})
        {
            INFO(c.name, std::string(isPlayer ? ", player" : ", rival"));
            TestRace race(600);
            race.context.isPlaying = true;
            PlayerCar& player = race.AddRacer<PlayerCar>(0, 300, 0);
            BaseCar& car = isPlayer ? *player.baseCar : *race.AddRacer<RivalCar>(0, 100, 0).baseCar;
            car.aiAgent->SetEnabled(false);
            race.context.racers = {{.racerCar = car.cachedRacerCar}};
            int offers = 0;
            const Subscription offered = GlobalEventSystem<SuggestRespawnToPlayerEvent>::Subscribe([&offers](const auto& event) { offers += event.suggestOn; });
            car.cachedRigidbody->freezeRotation = glm::bvec3(c.rotation != Quaternion());       // wedged, or it would roll on
            car.SetSpawnPosition(c.place, c.rotation, {0, 0, c.speed});
            car.object().Add<CarResetToTrack>();
            float time = 0;
            // Over when the car stands well and rolls at more than 50 km/h, as a reset sends it
            // off. If that does not come, time runs to 10 s and breaks the limits in the table.
            for (; !(StandsWell(car, race) && car.curSpeedKPH() > 50) && time < 10; time += Time::FixedStep)
                race.Step();
            CHECK(time < (isPlayer ? c.player : c.rival));
            CHECK((time >= 2 || !isPlayer));
            // Offers go to the player in the upright rows; on its roof his car is put back without
            // one, and a rival gets none.
            CHECK((offers > 0) == (isPlayer && c.rotation == Quaternion()));
        }
}

TEST_CASE("who brakes on the road may stand there, and who has crashed and drives on is offered help, but not moved")
{
    enum { Brake, Handbrake, Crash };
    for (const int how : {Brake, Handbrake, Crash})
    {
        CAPTURE(how);
        TestRace race(1000);
        race.context.isPlaying = true;
        BaseCar& car = *race.AddRacer<PlayerCar>(0, 100, 110 / 3.6f).baseCar;
        car.aiAgent->SetEnabled(false);
        race.context.racers = {{.racerCar = car.cachedRacerCar}};
        int offers = 0, moves = 0;
        const Subscription offered = GlobalEventSystem<SuggestRespawnToPlayerEvent>::Subscribe([&offers](const auto& event) { offers += event.suggestOn; });
        const Subscription moved = car.object().Add<CarResetToTrack>().PutBackEvent.Subscribe([&moves] { ++moves; });
        race.Step();
        // From 110 to 30 km/h between two steps: a loss far too sudden for braking, which passes
        // for a crash.
        if (how == Crash)
            car.cachedRigidbody->SetVelocity({0, 0, 30 / 3.6f});
        for (int step = 0; step < 750; ++step)
        {
            car.car->SetBrake(how == Brake);
            car.car->SetHandbrake(how == Handbrake);
            car.car->SetAccelerate(how == Crash);
            race.Step();
        }
        CHECK((car.curSpeedKPH() < 1) == (how != Crash));
        // The offer is counted in steps: more than 50 after the crash, 50 at most with either
        // brake.
        CHECK((offers > 50) == (how == Crash));
        CHECK(offers < 150);                           // steps; it does not stay
        CHECK(moves == 0);
    }
}

TEST_CASE("who is put back again and again stands there, and is left to drive on")
{
    TestRace race(1000);
    race.context.isPlaying = true;
    BaseCar& car = *race.AddRacer<PlayerCar>(0, 100, 0).baseCar;
    car.aiAgent->SetEnabled(false);
    race.context.racers = {{.racerCar = car.cachedRacerCar}};
    CarResetToTrack& reset = car.object().Add<CarResetToTrack>();
    int moves = 0;
    const Subscription moved = reset.PutBackEvent.Subscribe([&moves] { ++moves; });
    // Four resets with no step between them: the first two have to send the car off at more than
    // 50 km/h, the later two must not.
    for (const bool rolls : {true, true, false, false})
    {
        CHECK(reset.DoReset());
        CHECK((car.curSpeedKPH() > 50) == rolls);
    }
    for (int step = 0; step < 600; ++step)             // he does nothing, and is helped every few seconds
        race.Step();
    // Four of the moves are the calls above, which leaves one to four for the 600 steps.
    CHECK(moves > 4);
    CHECK(moves < 4 + 5);
}

TEST_CASE("nobody is put back ahead of a racer whom he was behind")
{
    for (const bool isPlayer : {true, false})
        for (const float lead : {2.0f, 8.0f, 30.0f})
        {
            CAPTURE(isPlayer);
            CAPTURE(lead);
            TestRace race(600);
            BaseCar& player = *race.AddRacer<PlayerCar>(0, isPlayer ? 100 : 100 + lead, 0).baseCar;
            BaseCar& rival = *race.AddRacer<RivalCar>(0, isPlayer ? 100 + lead : 100, 0).baseCar;
            BaseCar& car = isPlayer ? player : rival;
            race.context.racers = {{.racerCar = player.cachedRacerCar}, {.racerCar = rival.cachedRacerCar}};
            // Four rows from 110 to 137 fill the road, so that place lies beyond even the longest
            // lead, at 130.
            for (int i = 0; i < 12; ++i)               // the next free place is far ahead
                race.AddTraffic(i % 3, 110 + float(i / 3) * 9, 0);
            car.SetSpawnPosition({22, 0, 100}, {}, {});
            CHECK(car.object().Add<CarResetToTrack>().DoReset());
            CHECK(car.positionOnTrack->distanceFromStart > 60);
            // The other racer stands at 100 + lead, so the place has to be behind him. With a lead
            // of 2, the 5 m of StandsWell push the car further back: in his lane to less than 97.
            CHECK(car.positionOnTrack->distanceFromStart < 100 + lead);
            CHECK(StandsWell(car, race));
        }
}

TEST_CASE("who clips a slower car goes on, nose ahead")
{
    for (const float offset : {0.5f, 1.0f, -1.4f})
    {
        CAPTURE(offset);
        TestRace race(600);
        // The slower car drives in the middle of the road, so these offsets make the two overlap
        // in part. At 40 against 22 m/s, the 10 m between them are gone in little more than half a
        // second.
        BaseCar& car = *race.AddRacer<PlayerCar>(offset, 100, 40).baseCar;
        car.object().Add<CarCollisionStabilizer>();
        race.AddTraffic(1, 110, 22);
        int hits = 0;
        const Subscription hit = car.CollisionEnterEvent.Subscribe([&hits](const Collision& with) { hits += with.layer == LayerTraffic; });
        float mostAside = 0;
        for (int step = 0; step < 75; ++step)
        {
            race.Step();
            // The sideways part of the nose's direction: 0.4 is a turn of about 24 degrees. The
            // largest value is kept, since a car that spins half round would end near 0 again.
            mostAside = std::max(mostAside, std::abs(car.state.front.x));
        }
        CHECK(hits > 0);
        CHECK(mostAside < 0.4f);
    }
}

TEST_CASE("who runs into a hillside at speed is not thrown into the air by it")
{
    constexpr float height = 3, steepness = 45;        // metres, degrees
    for (const float speed : {30.0f, 45.0f, 60.0f})
    {
        CAPTURE(speed);
        TestRace race(600);
        BaseCar& car = *race.AddRacer<PlayerCar>(0, 100, speed).baseCar;
        car.object().Add<CarCollisionStabilizer>();
        SceneObject& hill = NewObject("hill");
        hill.SetLayer(LayerRoad);
        hill.Add<BoxCollider>().size = {60, 20, 20};
        const Quaternion slope = Euler(-steepness, 0, 0);
        // Half the box's size up and forward is its edge; that offset is turned with the slope and
        // taken off the wanted point. At 45 degrees it comes to 14.1 m straight up, so the centre
        // lies at -11.1, and the face climbs from the ground at 127 to 3 m at 130.
        hill.transform().SetPose(Vector3{0, height, 130} - slope * Vector3{0, 10, 10}, slope);         // its upper edge lies there
        float highest = 0;
        for (int step = 0; step < 150; ++step)
        {
            race.Step();
            highest = std::max(highest, car.transform().position().y);
        }
        // Shows that the car did climb: one that stopped at the foot would not get this high, and
        // would pass the next check for nothing.
        CHECK(highest > 1);
        CHECK(highest < height + 2);
    }
}
