// Who drives a car, and how: traffic, the AI, police, and the helps for the player.
#include "driving/DrivingEvents.h"
#include "driving/TestRace.h"
#include "driving/ai/AiObstacle.h"
#include <doctest/doctest.h>

// Puts cars on a simulated road and checks how the different drivers brake, dodge, chase and
// recover. A test builds its own TestRace, adds cars with a place along the road and a speed in
// m/s, moves time on with Step or Run, and then reads the state of the cars. Targets, collisions
// and positions are set by hand where a situation would be hard to reach by driving. The two tests
// about bends share AddHairpin, which bends the racing line and leaves the road as it is.
TEST_CASE("when traffic brakes")
{
    TestRace race(600);
    race.AddRacer<PlayerCar>(0, 20, 0);
    // Speeds are in m/s, and ahead is the gap in metres to the other car. Half a metre per second
    // above the target is enough to brake. A target of -1 stands for none given, and then even 6
    // m/s is too fast.
    const struct { std::string name; float speed, target, ahead, otherSpeed; bool brakes; } cases[] = {
        {"on its way",                       20,    20, 200, 20, false},
        {"too fast",                         20.5f, 20, 200, 20, true},
        {"nobody told it how fast",          6,     -1, 200, 20, true},
        {"slowly behind a slow car",         10,    20, 30,  10, false},
        {"towards a car that stands",        20,    20, 60,  0,  true},
        {"close behind the car ahead",       20,    20, 6,   20, true},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        BaseCar& car = race.AddTraffic(1, 100, c.speed);
        BaseCar& other = race.AddTraffic(1, 100 + c.ahead, c.otherSpeed);
        // The brake is asked for without a step in between, so gap and speeds are still exactly
        // those of the table.
        car.autoPilot->targetSpeedMPS = c.target;
        CHECK((car.autoPilot->GetBrake() > 0.001f) == c.brakes);
        // Both go at once, because the next case puts its cars in the same lane at the same place.
        DestroyNow(car.object());
        DestroyNow(other.object());
    }
}

TEST_CASE("traffic that was hit loses control, unless that is far ahead of the player")
{
    // The player is at 100, so these are 70 m behind him, 150 m ahead and 350 m ahead. Only the
    // last is far enough for the car to keep control.
    for (const float z : {30.0f, 250.0f, 450.0f})
    {
        INFO("at ", z);
        TestRace race(800);
        BaseCar& player = *race.AddRacer<PlayerCar>(0, 100, 0).baseCar;
        BaseCar& car = race.AddTraffic(2, z, 20);
        // The event is raised by hand and the cars do not touch, so the test sees the reaction to
        // a hit of 15 m/s and not the push of a real one.
        car.CollisionEnterEvent.Raise({.object = player.object(), .layer = LayerCars, .relativeVelocity = {0, 0, 15}});
        CHECK(car.autoPilot->isLostControl() == (z < 300));
        race.Run(8);
        // Eight seconds are enough for the car that lost control to come to a stop, while the
        // distant one drives on.
        CHECK((car.state.speedMPS < 0.5f) == (z < 300));
    }
}

TEST_CASE("the AI drives around what stands on the road")
{
    TestRace race(800);
    race.AddRacer<PlayerCar>(-4, 20, 0);
    const BaseCar& rival = *race.AddRacer<RivalCar>(0, 50, 40).baseCar;
    // The box hangs on the third piece of the road, where a local z of 50 is the 250 that the loop
    // below watches.
    SceneObject& box = NewObject("box", &race.road.GetFirstTrackItem()->next->next->object());
    box.transform().SetLocalPosition({0, 0.5f, 50});
    box.Add<BoxCollider>().size = {2, 1, 2};
    box.Add<AiObstacle>();
    float nearest = 1000;
    for (int i = 0; i < 400; ++i)
    {
        race.Step();
        // The car moves in steps and would hardly ever be at exactly 250, hence a band of 3 m to
        // both sides. If it never gets there, nearest stays at 1000 and the check against 10
        // fails.
        if (std::abs(rival.state.position.z - 250) < 3)
            nearest = std::min(nearest, std::abs(rival.state.position.x));
    }
    // The box is 2 m wide around x = 0, so its side is at 1 m. The middle of the car must stay
    // half a car's width farther out.
    CHECK(nearest > 1 + rival.widthHalf());
    CHECK(nearest < 10);
    CHECK(rival.state.speedMPS > 35);
}

TEST_CASE("who comes upon cars that block the whole road brakes behind them")
{
    TestRace race(2000);
    race.AddRacer<PlayerCar>(0, 20, 0);
    BaseCar& rival = *race.AddRacer<RivalCar>(0, 100, 55).baseCar;
    std::vector<BaseCar*> slow;
    // One car in each of three lanes leaves no gap. The rival closes 170 m at 40 m/s, so without
    // braking he would hit them after little more than four seconds.
    for (int lane = 0; lane < 3; ++lane)
        slow.push_back(&race.AddTraffic(lane, 270, 15));
    int contacts = 0;
    const Subscription hits = rival.CollisionEnterEvent.Subscribe([&contacts](const Collision& hit) { contacts += hit.layer == LayerTraffic; });
    race.Run(20);
    CHECK(contacts == 0);
    // Stopping far back would avoid contact too, so he also has to be within 40 m of the middle
    // car, or past it.
    CHECK(rival.positionOnTrack->distanceFromStart > slow[1]->positionOnTrack->distanceFromStart - 40);
}

namespace
{
// Moves the pieces of the road along with the origin. The road must be set before the first
// change, as it is used without a check.
class MovingRoad : public FloatingObject
{
public:
    const TestRoad* road = nullptr;

    void OnChangeWorldOrigin(Vector3 offset) override
    {
        for (TrackItem* item = road->GetFirstTrackItem(); item; item = item->next)
        {
            item->transform().SetPosition(item->transform().position() - offset);
            // Told after the move, so that the piece works with its new place.
            item->OnUpdateTransform();
        }
    }
};
}

TEST_CASE("cars drive on when the world moves back to its origin")
{
    TestRace race(1500);
    FloatingOrigin& origin = NewObject("origin").Add<FloatingOrigin>();
    origin.anchor = NewObject("anchor").Add<FloatingAnchor>();
    const BaseCar& player = *race.AddRacer<PlayerCar>(-3, 20, 30).baseCar;
    const BaseCar& rival = *race.AddRacer<RivalCar>(0, 100, 50).baseCar;
    const BaseCar& traffic = race.AddTraffic(2, 130, 20);
    NewObject("road").Add<MovingRoad>().road = &race.road;         // moves after the cars
    FindObject("ground")->Add<SimpleFloatingObject>();
    race.Run(4);
    for (int i = 0; i < 3; ++i)
    {
        const float speed = rival.state.speedMPS, distance = rival.positionOnTrack->distanceFromStart;
        origin.DoChangeOrigin({0, 0, 250});
        race.Step();
        CHECK(rival.state.speedMPS == doctest::Approx(speed).epsilon(0.01));
        // The distance along the road must not notice the shift: one step adds speed times step
        // and nothing else. At 300 m the tolerance is about 0.3 m, far less than the 250 m of the
        // shift.
        CHECK(rival.positionOnTrack->distanceFromStart == doctest::Approx(distance + speed * Time::FixedStep).epsilon(0.001));
        race.Run(3);
    }
    for (const BaseCar* car : {&player, &rival, &traffic})
    {
        CHECK(car->positionOnTrack->valid);
        CHECK(std::abs(car->positionOnTrack->GetHeightAboveTrack()) < 0.2f);
    }
    CHECK(std::abs(rival.positionOnTrack->pos2dX) < 1);
    CHECK(traffic.state.speedMPS == doctest::Approx(20).epsilon(0.02));
}

TEST_CASE("the brake pedal drives back from a standstill")
{
    TestRace race(300);
    BaseCar& car = *race.AddRacer<PlayerCar>(0, 50, 0).baseCar;
    race.Run(1);
    // Holds the pedals for some seconds and returns the speed along the nose, which is negative
    // when the car rolls backwards. The presses below build on each other, as the car is not put
    // back between them.
    const auto press = [&](float accel, float brake, float seconds)
    {
        for (float time = 0; time < seconds; time += Time::FixedStep)
        {
            // Fresh copies in each step, because AutoReverse changes what it is given. Pedals once
            // swapped would otherwise be swapped again in the next step.
            float throttle = accel, pedal = brake;
            CarUtils::AutoReverse(car, throttle, pedal);
            car.cachedPlayerCar->ApplyInputControl(0, throttle, pedal, 0, true, false, 0);
            race.Step();
        }
        return Dot(car.state.velocity, car.state.front);
    };
    CHECK(press(0, 1, 2) < -1);
    CHECK(press(1, 0, 6) > 1);                         // first brakes, then drives on
    CHECK(press(1, 1, 0.1f) > 0);
}

// Straight on for 400 m, then a bend of 30 m radius.
static void AddHairpin(TestRace& race)
{
    TrackSpline& line = NewObject("racing line").Add<TrackSpline>();
    std::vector<Vector3> points;
    for (int i = 0; i <= 40; ++i)
        points.push_back({0, 0, float(i) * 10});
    // A quarter turn to the right around (30, 400), in ten steps of 0.15 rad or 4.5 m each. The
    // last point is at 1.5 rad, about 86 degrees, near (27.9, 429.9).
    for (int i = 1; i <= 10; ++i)
        points.push_back({30 - 30 * std::cos(float(i) * 0.15f), 0, 400 + 30 * std::sin(float(i) * 0.15f)});
    line.SetLocalPoints(points);
    race.context.racingLine = line;
}

TEST_CASE("the weaker a rival, the earlier he brakes for a bend, and the slower he comes to it")
{
    // Bounds for the first and best rival, who has to brake before 395. After that, each skill is
    // measured against the one before.
    float brakedAt = 400, arrivedWith = 1000;
    for (const float skill : {1.0f, 0.6f, 0.2f})
    {
        INFO("skill ", skill);
        TestRace race(1000);
        AddHairpin(race);
        race.AddRacer<PlayerCar>(-4, 20, 0);
        BaseCar& rival = *race.AddRacer<RivalCar>(0, 50, 50).baseCar;
        rival.aiAgent->SetSkill(skill);
        float brakesAt = 0;
        // Ends 10 m before the bend, so the speed read below is the one he arrives with.
        while (rival.state.position.z < 390)
        {
            race.Step();
            if (brakesAt == 0 && rival.car->brake() > 0)
                brakesAt = rival.state.position.z;
        }
        // exchange hands out the old bound and stores the new one. If the better rival braked at
        // 300, this one must have begun before 295.
        CHECK(brakesAt < std::exchange(brakedAt, brakesAt) - 5);
        CHECK(rival.state.speedMPS < std::exchange(arrivedWith, rival.state.speedMPS) - 1);
    }
}

TEST_CASE("the auto-brake slows the player down for a bend")
{
    TestRace race(1000);
    PlayerCar& player = race.AddRacer<PlayerCar>(0, 50, 40);
    AddHairpin(race);
    for (const float weight : {0.0f, 1.0f})
    {
        // Both runs start from the same place and speed, so that only the weight of the help
        // differs.
        player.baseCar->SetSpawnPosition({0, 0, 50}, {}, {0, 0, 40});
        while (player.baseCar->state.position.z < 395)
        {
            player.ApplyInputControl(0, 1, 0, 0, true, false, weight);
            race.Step();
        }
        // The fastest speed for a radius is the root of side acceleration times radius. With 10
        // m/s² and 30 m that is 17.3 m/s, and the check allows a fifth more.
        const float bendSpeed = std::sqrt(player.baseCar->dynoParams().sideAccelMax * 30);
        CHECK((player.baseCar->state.speedMPS < bendSpeed * 1.2f) == (weight == 1));
    }
}

TEST_CASE("police chase a racer who is near, and let him go when he is far")
{
    TestRace race(1500);
    BaseCar& player = *race.AddRacer<PlayerCar>(0, 300, 20).baseCar;
    CopCar& cop = race.AddRacer<CopCar>(3, 100, 20);
    race.cars.trafficCars.push_back(cop.baseCar);
    int chases = 0, ends = 0;
    const Subscription chased = GlobalEventSystem<CopActivatedEvent>::Subscribe([&chases](const auto& event) { chases += event.isActivated; });
    const Subscription ended = GlobalEventSystem<AllCopsDeactivatedEvent>::Subscribe([&ends](const auto&) { ++ends; });
    // Puts both cars back to equal speed, the police car at 100, and runs just long enough for the
    // pursuit to be decided. The gap is therefore z - 100: 200 m is too far to begin, 70 m begins,
    // 140 m goes on, 300 m ends it.
    const auto meetAt = [&](float z)
    {
        player.SetSpawnPosition({0, 0, z}, {}, {0, 0, 20});
        cop.baseCar->SetSpawnPosition({3, 0, 100}, {}, {0, 0, 20});
        race.Run(0.1f);
    };
    meetAt(300);
    CHECK_FALSE(cop.pursuitActive());
    meetAt(170);
    CHECK(cop.pursuitActive());
    CHECK(cop.baseCar->aiAgent->enabled());
    meetAt(240);                                       // farther than where it began, but not out of reach
    CHECK(cop.pursuitActive());
    meetAt(400);
    CHECK_FALSE(cop.pursuitActive());
    CHECK(cop.baseCar->autoPilot->enabled());
    // Only events with isActivated set add to the count, so one means that the chase did not start
    // anew at 140 m.
    CHECK(chases == 1);
    CHECK(ends == 1);
    CHECK(race.context.numberOfCopsActivated == 0);
}
