// Crashes a player's car some hundred times, into traffic, rails and walls, and counts what would look or feel wrong: cars that
// stay on end or on their side, that fly, and a driver who keeps his foot down and still cannot go on. Fails if there are any, but for
// one driver in a hundred who stays where he lies or hangs: in a race he is put back on the road.
//
//     bench_crashes                    a line for each kind of crash
//     bench_crashes head-on Bus        and one for each crash with these words in its name
#include "../../tests/driving/TestRace.h"
#include "app/StartGame.h"
#include "carmodel/CarFactory.h"

namespace
{
struct Crash
{
    std::string_view kind;
    int car;                       // the player's
    const char* other;             // a traffic car, or what stands there
    float speed, otherSpeed;       // km/h; the other one may come towards him
    float offset;                  // metres between their middles
    float turn;                    // degrees by which the other one stands across, or he heads for the rail

    bool MeetsCar() const { return otherSpeed != 0; }
    std::string Name() const { return fmt::format("{:7} {:2} {:9} {:3} km/h {:+.1f} m {:2}°", kind, car, other, speed, offset, turn); }
};

struct Fate                        // of one car
{
    float tipped = 0, mostTipped = 0;                      // seconds beyond 60 degrees at a stretch
    float highest = 0;                                     // metres

    void Watch(const BaseCar& car)
    {
        tipped = car.state.up.y < 0.5f ? tipped + Time::FixedStep : 0;
        mostTipped = std::max(mostTipped, tipped);
        highest = std::max(highest, car.state.position.y);
    }
};

struct Result
{
    bool hit = false;
    Fate player, other;
    float held = 0;                // seconds until he drives along the road again, at 20 km/h or more
    float fast = 8;                // and at 50 km/h
};

void AddWall(const char* name, Vector3 center, Vector3 size, int layer)
{
    SceneObject& wall = NewObject(name);
    wall.SetLayer(layer);
    wall.transform().SetPosition(center);
    wall.Add<BoxCollider>().size = size;
}

BaseCar& Spawn(BaseCar& car, Vector3 place, float heading, float speed)      // degrees, km/h
{
    const Quaternion way = Euler(0, heading, 0);
    car.object().Send(&ISpawned::OnSpawn);
    car.SetSpawnPosition(place, way, way * Forward * (speed / 3.6f));
    return car;
}

Result Run(const Crash& crash)
{
    constexpr float lane = 1.9f, rail = 8.5f, start = 300, watched = 8;      // metres, seconds
    TestRace world(1000, TestRoad::MakePiece);
    for (const float x : {-rail, rail})
        AddWall("rail", {x, 0, 500}, {0.3f, 1.6f, 1200}, LayerRails);

    const bool isOncoming = crash.otherSpeed < 0, meetsRail = crash.kind == "rail";
    const float x = isOncoming ? -lane : lane, ahead = start + 5 + 0.6f * (crash.speed - crash.otherSpeed) / 3.6f;
    world.cars.playerCar = *CarFactory::CreatePlayerCar(crash.car);
    BaseCar& player = Spawn(*world.cars.playerCar->baseCar, {x + crash.offset, 0, start}, meetsRail ? crash.turn : 0, crash.speed);
    player.car->SetGear(4);
    BaseCar* other = nullptr;
    if (crash.MeetsCar())
    {
        other = CarFactory::CreateTrafficCarFromPrefab(std::string("Prefabs/Cars/") + crash.other);
        world.cars.trafficCars.push_back(*other);
        Spawn(*other, {x, 0, ahead}, (isOncoming ? 180.0f : 0.0f) + crash.turn, std::abs(crash.otherSpeed));
        other->autoPilot->targetSpeedMPS = std::abs(crash.otherSpeed) / 3.6f;
    }
    else if (!meetsRail)
        AddWall("pillar", {x, 3, ahead}, {1.2f, 6, 1.2f}, LayerDefault);

    Result result;
    const Subscription hit = player.CollisionEnterEvent.Subscribe([&result, &crash](const Collision& with)
    {
        result.hit |= with.object && with.object->name == crash.other;
    });
    for (float time = 0, sinceHit = 0; time < 12 && sinceHit < watched; time += Time::FixedStep)
    {
        const Vector3 front = player.state.front;          // he keeps his foot down and steers along the road
        player.car->SetAccelerate(1);
        player.car->SetSteer(result.hit ? std::clamp(2 * std::atan2(front.x, front.z), -1.0f, 1.0f) : 0, true, Time::FixedStep);
        world.Step();
        if (!result.hit)
            continue;
        sinceHit += Time::FixedStep;
        result.player.Watch(player);
        if (other)
            result.other.Watch(*other);
        const float speed = player.state.up.y > 0.8f ? player.state.velocity.z * 3.6f : 0;
        if (speed < 20 && sinceHit < watched)
            result.held = sinceHit;
        if (speed > 50)
            result.fast = std::min(result.fast, sinceHit);
    }
    return result;
}

std::vector<Crash> Crashes()
{
    std::vector<Crash> all;
    for (const int car : {36, 3, 12})
        for (const float speed : {60.0f, 100.0f, 150.0f, 200.0f, 250.0f})
        {
            for (const char* other : {"Hatchback", "Saloon", "Van", "Bus", "Truck"})
            {
                for (const float offset : {0.0f, 0.7f})
                    all.push_back({"head-on", car, other, speed, -70, offset, 0});
                all.push_back({"offset", car, other, speed, -70, 1.3f, 0});
                all.push_back({"offset", car, other, speed, -70, -1.3f, 4});
                if (speed > 60)
                    for (const float offset : {0.0f, 0.8f, 1.4f})
                        all.push_back({"behind", car, other, speed, 50, offset, 0});
                for (const float offset : {0.0f, 1.5f})
                    all.push_back({"side", car, other, speed, 10, offset, 90});
            }
            for (const float offset : {0.0f, 0.6f, 1.0f, 1.4f})
                all.push_back({"wall", car, "pillar", speed, 0, offset, 0});
            for (const float turn : {10.0f, 25.0f, 45.0f, 80.0f})
                all.push_back({"rail", car, "rail", speed, 0, 0, turn});
        }
    return all;
}

struct Sum
{
    int crashes = 0, playerTipped = 0, otherTipped = 0, high = 0, held = 0;
    float fast = 0;

    void Add(const Crash& crash, const Result& result)
    {
        constexpr float tooLong = 1, tooHigh = 2, patience = 2;              // seconds, metres, seconds
        ++crashes;
        playerTipped += result.player.mostTipped > tooLong;
        otherTipped += result.other.mostTipped > tooLong;
        high += std::max(result.player.highest, result.other.highest) > tooHigh;
        held += result.held > patience && crash.MeetsCar();                  // nobody drives through a wall
        fast += result.fast;
    }
    bool IsFine() const { return (playerTipped + held) * 100 <= crashes && otherTipped == 0; }
};
}

int main(int count, char** words)
{
    {
        TestRace world;
        LoadTables();
    }
    std::map<std::string_view, Sum> sums;
    Sum whole;
    for (const Crash& crash : Crashes())
    {
        const std::string name = crash.Name();
        const bool isAskedFor = std::all_of(words + 1, words + count, [&name](const char* word) { return name.find(word) != std::string::npos; });
        if (!isAskedFor)
            continue;
        const Result result = Run(crash);
        if (count > 1)
            fmt::print("{}: {}tipped {:.1f} and {:.1f} s, {:.1f} and {:.1f} m high, held {:.1f} s, fast after {:.1f} s\n", name, result.hit ? "" : "MISSED ",
                       result.player.mostTipped, result.other.mostTipped, result.player.highest, result.other.highest, result.held, result.fast);
        if (!result.hit)
            continue;
        sums[crash.kind].Add(crash, result);
        whole.Add(crash, result);
    }
    sums["~ all"] = whole;
    fmt::print("kind     crashes  tipped over 1 s: player  other  over 2 m high  held over 2 s  to 50 km/h\n");
    for (const auto& [kind, sum] : sums)
        fmt::print("{:8} {:7} {:24} {:6} {:14} {:14} {:9.1f} s\n", kind, sum.crashes, sum.playerTipped, sum.otherTipped, sum.high, sum.held,
                   sum.fast / float(std::max(sum.crashes, 1)));
    return whole.IsFine() ? 0 : 1;
}
