/*
 * Tests traffic by simulating a player's drive along a road, then checks the helpers for per-road
 * traffic data, free lanes and police cars. Drive is the spawner that the generator calls back:
 * the generator picks lane and distance, Drive stores the car, moves it each step and hands its
 * position back for the next decision. A test seeds Random, builds a Drive, calls Start and then
 * DriveTo, and afterwards reads the tallies Drive kept. The current track and
 * GlobalParams::current are global, so Drive and Tuning put them back when a test ends.
 */
#include "data/tuning/GlobalParams.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "track/PositionOnTrack.h"
#include "track/road/CurveTrack.h"
#include "track/traffic/LocalTraffic.h"
#include "track/traffic/TrafficGenerator.h"
#include <doctest/doctest.h>
#include <malloc.h>
#include <map>

namespace
{
// The player's drive along an endless road, through traffic that keeps its lane and speed and never brakes.
class Drive : public ITrafficSpawner
{
public:
    struct Car
    {
        CarState state;
        CarDimensions dimensions;
        // Has to come after state and dimensions, because members are initialised in the order of
        // declaration. It follows state: Place writes state.position and then updates this.
        PositionOnTrack position{nullptr, state, dimensions};
        int laneId = 0;
        float distance = 0;                            // metres from the road's start
    };
    static constexpr float back = 100;                 // metres behind the player; there nobody sees a car go
    static constexpr float trafficSpeed = 22;          // m/s

    TrafficData data = *LoadResource<TrafficData>("Settings/TrafficData");
    // Each car is held by pointer, so it keeps its address when the vector grows or closes a gap.
    std::vector<std::unique_ptr<Car>> cars;
    std::vector<std::pair<float, CopBehaviourType>> police;    // where the player was, metres
    float lastPolice = 0;                              // where that car was put, metres
    float player = 0, playerSpeed = 60;                // metres from the road's start, m/s
    // Starts huge so that the first real distance replaces it; smallestGap and fewestCars work the
    // same way.
    float nearestSpawn = 1e9f;                         // metres ahead of the player, once he drives
    float smallestGap = 1e9f;                          // between a new car and the others of its lane, metres
    size_t mostCars = 0, fewestCars = 1000;
    std::map<int, int> perLane;
    int spawned = 0, abreast = 0;                      // abreast: within a metre of the one that came before
    std::string log;                                   // of all cars that came

    // The level seed is fixed, so drives on the same level differ only through Random and the race
    // given to Start.
    explicit Drive(std::string level = "Levels/TexasPlain")
    {
        m_player.Add<FloatingAnchor>();
        m_world.Add<FloatingOrigin>().anchor = m_player.Get<FloatingAnchor>();
        m_builder.desiredFrontLength = 700;
        // Place looks up the road under cars up to 100 metres behind the player, and a little
        // farther between two traffic updates, so more road than that has to stay behind him.
        m_builder.desiredBackLength = 200;
        m_builder.anchor = m_player;
        StageMetaVask stage;
        stage.levelResourcePath = std::move(level);
        stage.levelSeed = 1;
        REQUIRE(m_track.Init(stage, {}));
        SetCurrentTrack(&m_track);
    }
    // The cars go before the scenes, while the road their positions refer to still exists.
    ~Drive() override
    {
        SetCurrentTrack(nullptr);
        cars.clear();
        UnloadAllScenes();
        FreeDestroyed();
    }

    // Accepts every request and measures it first: the new car must not be in the list yet, or it
    // would be compared with itself and the smallest gap would be 0.
    bool TrySpawnTrafficCar(float distance, int laneId, uint32_t groups) override
    {
        const auto model = data.GetRandomCar(groups);
        REQUIRE(model);
        for (const auto& other : cars)
            if (other->laneId == laneId)
                smallestGap = std::min(smallestGap, std::abs(other->distance - distance));
        // At startup the player is still at 0 and cars may be put close to him, so only later ones
        // count.
        if (player > 0)
            nearestSpawn = std::min(nearestSpawn, distance - player);
        abreast += !cars.empty() && std::abs(cars.back()->distance - distance) < 1;
        cars.push_back(std::make_unique<Car>());
        cars.back()->laneId = laneId;
        cars.back()->distance = distance;
        Place(*cars.back());
        // The lane found from the car's place in the world has to be the one the generator asked
        // for, which also tests the arithmetic in Place.
        CHECK(cars.back()->position.laneEntry.lane->laneIdDirected() == laneId);
        ++perLane[laneId];
        ++spawned;
        log += fmt::format("{}:{:.1f}:{}:{} ", laneId, distance, model->car->prefab, model->speedLimitKMH);
        return true;
    }
    // Police cars are only noted, not put on the road: a point with two cars leaves two entries,
    // and lastPolice keeps the latest distance.
    bool TrySpawnPoliceCar(float distance, int, CopBehaviourType behaviour) override
    {
        police.emplace_back(player, behaviour);
        lastPolice = distance;
        return true;
    }
    // The pointers lead into the cars, so they hold only until UpdateTraffic next erases some.
    std::vector<const PositionOnTrack*> GetTrafficCars() const override
    {
        std::vector<const PositionOnTrack*> positions;
        for (const auto& car : cars)
            positions.push_back(&car->position);
        return positions;
    }

    // The startup call already comes back into TrySpawnTrafficCar, so the road has traffic before
    // the first step.
    void Start(TrafficRace race)
    {
        m_generator.emplace(*this, m_track, data, std::move(race));
        m_generator->GenerateTrafficOnStartup();
    }

    // Goes on from where the last call ended, and does nothing if the player is already there. The
    // order within a step matters: player, then road and origin, then cars, so that they are
    // placed on the road as it lies after this step.
    void DriveTo(float distance)
    {
        for (int step = 0; player < distance; ++step)
        {
            player += playerSpeed * Time::FixedStep;
            const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(m_track, player);
            m_player.transform().SetPosition(item.trackSpline->SamplePoint(player - item.distanceFromStart));
            m_track.FixedUpdate();
            m_builder.FixedUpdate();
            m_world.Get<FloatingOrigin>()->LateUpdate();
            for (const auto& car : cars)
            {
                // Positive lanes go the player's way, negative ones come towards him. At his 60
                // m/s he closes in on the former at 38 m/s and on the latter at 82 m/s.
                car->distance += (car->laneId > 0 ? trafficSpeed : -trafficSpeed) * Time::FixedStep;
                Place(*car);
            }
            // Traffic is thought over only every thirteenth step. The count starts anew with each
            // call, so the first step of a call always does it.
            if (step % 13 == 0)
                UpdateTraffic();
            FreeDestroyed();
        }
    }

private:
    // Works with the share of the piece covered, since a lane in a bend is longer or shorter than
    // the piece. Opposite lanes are sampled from their other end: 30 metres into a piece of 100,
    // lane 1 is sampled at 0.3 of its length and lane -1 at 0.7.
    void Place(Car& car)
    {
        const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(m_track, car.distance);
        const TrackSpline& lane = *item.GetLane(car.laneId).spline;
        const float along = (car.distance - item.distanceFromStart) / item.length;
        car.state.position = lane.SamplePoint(lane.length() * (car.laneId > 0 ? along : 1 - along));
        car.position.FixedUpdate();
    }

    void UpdateTraffic()
    {
        // Cars are removed first, so the generator finds only those that stay when it asks for the
        // traffic.
        std::erase_if(cars, [this](const auto& car)
        {
            return car->distance < player - back || m_generator->IsBeyondSpawnLine(car->position);
        });
        m_generator->Update(player + GlobalParams::instance().trafficSpawnParams.frontSpawnDistance);
        // Counted after the generator has run, so cars that came in this update are included.
        mostCars = std::max(mostCars, cars.size());
        fewestCars = std::min(fewestCars, cars.size());
    }

    SceneObject& m_player = NewObject("player");
    SceneObject& m_world = NewObject("world");
    Track& m_track = NewObject("track").Add<Track>();
    // Uses m_track, so it has to be declared after it.
    TrackBuilder& m_builder = m_track.object().Add<TrackBuilder>();
    // Empty until Start, which brings the race it needs; driving before that would use a generator
    // that is not there.
    std::optional<NeoTrafficGenerator> m_generator;
};

TrafficRace Everyday(float density)
{
    return {.trafficSectors = {{.forwardSide = {.trafficDensity = density}, .oppositeSide = {.trafficDensity = density}}}};
}

struct Tuning                                          // plain values, whatever the game's own are
{
    // Copied before the constructor's body resets the current values. The destructor puts them
    // back even if a REQUIRE ends the test early.
    const GlobalParams before = GlobalParams::current;
    Tuning() { GlobalParams::current = {}; }
    ~Tuning() { GlobalParams::current = before; }
};
}

TEST_CASE_FIXTURE(Tuning, "30 km of traffic: denser and thinner, no car inside another, none comes into view from nowhere")
{
    Random::Seed(7);
    Drive drive;
    drive.Start(Everyday(0.2f));
    // Takes the lowest of the samples made every 500 metres, eleven for a stretch of 5 km. The car
    // only drives forward, so stretches have to be asked for in order.
    const auto leastMemory = [&drive](int from, int to)        // road pieces differ in size
    {
        size_t least = std::numeric_limits<size_t>::max();
        for (int distance = from; distance <= to; distance += 500)
        {
            drive.DriveTo(float(distance));
            least = std::min(least, size_t(mallinfo2().uordblks));
        }
        return double(least);
    };
    const double memory = leastMemory(10'000, 15'000);         // by then every kind of piece and car has been there
    // The margin, in bytes, also has to hold what Drive itself gathers on the way, such as its
    // log.
    CHECK(leastMemory(25'000, 30'000) < memory + 500'000);

    const float front = GlobalParams::instance().trafficSpawnParams.frontSpawnDistance;
    CHECK(drive.nearestSpawn > front - 0.1f);
    // Gaps are measured between the same point of two cars, so more than the longest car's length
    // means that they do not overlap.
    CHECK(drive.smallestGap > drive.data.GetMaxCarLength(~0u) + 5);
    CHECK(drive.abreast < drive.spawned / 20);
    CHECK(drive.mostCars >= 2 * drive.fewestCars);
    CHECK(drive.mostCars < 30);
    CHECK(drive.fewestCars > 2);
    for (const int lane : {-2, -1, 1, 2})
        CHECK(drive.perLane[lane] > 50);
}

TEST_CASE_FIXTURE(Tuning, "the same seed gives the same traffic")
{
    std::vector<std::string> logs;
    // Seed 1 comes twice: the first two logs must match in lane, distance, model and speed, and
    // the third must not.
    for (const int seed : {1, 1, 2})
    {
        Random::Seed(seed);
        Drive drive;
        drive.Start(Everyday(0.2f));
        drive.DriveTo(1'500);
        logs.push_back(drive.log);
    }
    CHECK(logs[0] == logs[1]);
    CHECK(logs[0] != logs[2]);
}

TEST_CASE_FIXTURE(Tuning, "sectors, rivals and tuning say how dense traffic is")
{
    // Seeds anew for each run, so that only the race and the tuning make the counts differ.
    const auto carsOn = [](TrafficRace race)
    {
        Random::Seed(3);
        Drive drive;
        drive.Start(std::move(race));
        drive.DriveTo(6'000);
        return drive.spawned;
    };
    const int normal = carsOn(Everyday(0.1f));
    CHECK(carsOn(Everyday(0.3f)) > 2 * normal);
    CHECK(carsOn(Everyday(0)) == 0);
    CHECK(carsOn({}) > 0);                             // a stage that says nothing

    TrafficRace thinned = Everyday(0.3f);
    // 0.3 times a third is 0.1, the density of the normal run, so the counts should agree within a
    // quarter.
    thinned.scaleTraffic = 1 / 3.0f;
    CHECK(std::abs(carsOn(thinned) - normal) < normal / 4);

    GlobalParams::TrafficSpawnParams& tuning = GlobalParams::current.trafficSpawnParams;
    tuning.useDensityLimit = tuning.limitNormalizeOthers = true;
    // The limit brings the 0.5 asked for below down to 0.1, again the normal density. It stays in
    // force for the crowd too.
    tuning.limitMaxDensity = 0.1f;
    CHECK(std::abs(carsOn(Everyday(0.5f)) - normal) < normal / 4);
    TrafficRace crowd = Everyday(0.5f);
    crowd.rivalCarsCount = 8;                          // each takes off half of what is allowed
    CHECK(carsOn(crowd) == 0);
}

TEST_CASE_FIXTURE(Tuning, "heavy trucks keep out of New York's fast lane, and the other one fills all the same")
{
    Random::Seed(3);
    const TrafficGenParams trucks{.trafficDensity = 0.3f, .smallCars = false, .fastCars = false, .lightTrucks = false};
    Drive drive("Levels/NewYorkParkway");
    drive.Start({.trafficSectors = {{.forwardSide = trucks, .oppositeSide = trucks}}});
    drive.DriveTo(5'000);
    for (const int side : {-1, 1})
    {
        // Lane 1 or -1 is the fast one. If no car came there, the map has no entry, and asking for
        // it creates one with 0.
        CHECK(drive.perLane[side] == 0);
        CHECK(drive.perLane[2 * side] > 10);
    }
}

TEST_CASE_FIXTURE(Tuning, "police wait where the stage wants them to be met")
{
    GlobalParams::current.copsParams.maxBehaviourType = 1;
    Random::Seed(3);
    TrafficRace race = Everyday(0);
    // Listed out of order on purpose: the checks expect the nearer point first, with its one car,
    // and then the two of the farther one.
    race.policeSpawnPoints = {{.distance = 4'000, .policeCars = 2, .offset = 20}, {.distance = 2'500}};
    race.playerTopSpeedKPH = 240;
    Drive drive;
    drive.Start(race);
    drive.DriveTo(4'500);
    REQUIRE(drive.police.size() == 3);
    // At 240 km/h this is 350 / (1 - 100 / 216), about 652 metres, so the first car is due when
    // the player is near 1,848 and the next near 3,348.
    const float metAfter = 350 / (1 - 100 / (240 * 0.9f));     // metres that the player drives to catch up with one
    CHECK(drive.police[0].first + metAfter == doctest::Approx(2'500).epsilon(0.02));
    CHECK(drive.police[1].first + metAfter == doctest::Approx(4'000).epsilon(0.02));
    CHECK(drive.police[2].first > drive.police[1].first);
    CHECK(drive.police[0].second == CopBehaviourType::Normal);

    // 90 * 0.9 is 81, less than 100, so the formula above has no answer; the car is then put at
    // the point itself.
    race.playerTopSpeedKPH = 90;                       // he never catches up
    Drive slow;
    slow.Start(race);
    slow.DriveTo(2'200);
    CHECK(slow.police.size() == 1);
    CHECK(slow.lastPolice == doctest::Approx(2'500));
}

TEST_CASE("each road has its own traffic")
{
    // Adds up the chances of one model over all groups; a model that the road does not have gives
    // 0.
    const auto chanceOn = [](const char* level, const std::string& name)
    {
        const auto traffic = LoadTraffic(level);
        float chance = 0;
        for (const auto& [group, info] : traffic->groups())
            for (const TrafficData::CarData& car : info->cars)
                chance += car.prefab == "Prefabs/Cars/" + name ? car.spawnChance : 0;
        return chance;
    };
    CHECK(chanceOn("Levels/AustraliaOutback", "RoadTrain") > 0);
    CHECK(chanceOn("Levels/TexasPlain", "RoadTrain") == 0);
    CHECK(chanceOn("Levels/TexasPlain", "Truck") > 0);
    CHECK(chanceOn("Levels/ParisVineyards", "Truck") == 0);
    CHECK(chanceOn("Levels/RussiaBlocks", "BusRussia") > 2 * chanceOn("Levels/RussiaVillages", "BusRussia"));
    CHECK(GetTrafficDensity("Levels/ParisVineyards") < GetTrafficDensity("Levels/ParisAvenues") / 2);
    CHECK(GetTrafficDensity("") == 1);
}

TEST_CASE("a lone lane is never kept free: nobody would drive there")
{
    const TrafficData data;
    const TrafficLaneController lane(true, 1, data), lanes(true, 2, data);
    CHECK_FALSE(lane.IsFreeLane(lane.lanes[0], 0));
    // Which of the two lanes is free is left open. The inner parentheses are needed because
    // doctest cannot take an expression with || apart.
    CHECK((lanes.IsFreeLane(lanes.lanes[0], 0) || lanes.IsFreeLane(lanes.lanes[1], 0)));
}

TEST_CASE("police cars carry the words of their place")
{
    // at() throws on an empty list, so a road without police cars fails the test.
    const auto firstOn = [](const char* level) { return LoadTraffic(level)->policeCars.cars.at(0).prefab; };
    CHECK(firstOn("Levels/TexasPlain") == "Prefabs/Cars/Police");
    CHECK(firstOn("Levels/RussiaBlocks") == "Prefabs/Cars/PoliceRussia");
}

TEST_CASE("the free lane wanders from neighbour to neighbour")
{
    Random::Seed(5);
    int lane = 2, before = 0;
    std::map<int, int> visits;
    for (int i = 0; i < 1000; ++i)
    {
        const int next = TrafficLaneController::ChangeNextFreeLane(lane, before, 4, false);
        REQUIRE(std::abs(next - lane) <= 1);
        REQUIRE((next >= 1 && next <= 4));
        // Moves both on by one: going from 2 to 3 leaves before at 2 and lane at 3.
        before = std::exchange(lane, next);
        ++visits[lane];
    }
    CHECK(visits.size() == 4);
    CHECK(TrafficLaneController::ChangeNextFreeLane(1, 1, 1, false) == 1);
}
