/*
 * Sets up a small race and takes it down again, so that a test can place cars and drive them step
 * by step. The constructor installs a fake clock, the tuning, the game loop, the ground and the
 * managers. AddRacer and AddTraffic then build cars and place them on the road, and Step or Run
 * moves the time on. The clock in use and the RaceGameCtx instance are global and point into the
 * object, so one race at a time may live; the destructor lets go of both.
 */
#pragma once
// A small race on a straight one-way road of three lanes: rivals, traffic and, if wanted, the player.
#include "../track/TestRoad.h"
#include "../vehicle/TestCar.h"
#include "core/Layers.h"
#include "data/records/StageRecords.h"
#include "data/tuning/Tuning.h"
#include "driving/Driving.h"
#include "engine/Loop.h"
#include "race/RaceManager.h"

// Good for a little more than 200 km/h.
inline CarDesc StreetRacer()
{
    CarDesc desc = SportsCar();
    desc.engine.maxTorque = 330;
    desc.aero.cx = 0.55f;
    return desc;
}

class TestRace
{
public:
    // Lane centres lie at -3.6, 0 and 3.6, the borders of the road at -5.4 and 5.4.
    static constexpr float laneWidth = 3.6f, roadWidth = 3 * laneWidth;

    FakeClocks clocks;
    TestRoad road;
    CarsManager cars;
    RaceGameCtx context;
    RezoAIManager* drivers = nullptr;

    // The road is cut down to whole pieces of 100 m: a length of 1250 gives twelve, or 1200 m.
    explicit TestRace(float length = 1000, TrackItem& (*makePiece)(float) = MakeThreeLanes)
        : road(int(length / pieceLength), pieceLength, makePiece)
    {
        Time::UseClocks(&clocks);
        Random::Seed(1);
        // Kept for the whole test program: if it came out false once, later races throw too.
        static const bool isTuned = LoadTuning();
        if (!isTuned)
            throw std::runtime_error("No tuning to test with");
        // The AI drivers come before the car physics, and the bodies after it, so a decision can
        // act within the same step. Contacts are raised once the bodies have moved.
        SetLoop({{"bodies where they are", EndInterpolation}, FixedUpdatesOf<BaseCarUpdater>("cars"), OtherFixedUpdates(),
                 FixedUpdatesOf<RezoAIManager>("AI drivers"), FixedUpdatesOf<Simulator>("car physics"), {"bodies", StepPhysics},
                 {"contacts", RaiseContacts}},
                {{"fixed steps", RunFixedSteps}, UpdatesOf<Simulator>("wheels"), UpdatesOf<BaseCarUpdater>("cars"), OtherUpdates(),
                 {"tasks", RunTasks}, OtherLateUpdates(), {"destruction", FreeDestroyed}});
        MakeGround(60, length + 400, int(length / 20), {0, 0, length / 2}).SetLayer(LayerRoad);
        context.stageMeta = std::make_shared<StageMetaVask>();
        context.carsManager = &cars;
        RaceGameCtx::instance = &context;
        context.raceManager = NewObject("race").Add<RaceManager>();
        drivers = &NewObject("drivers").Add<RezoAIManager>();
        drivers->Init();
    }
    TestRace(const TestRace&) = delete;
    ~TestRace()
    {
        PlayerCar::isDrivenByAI = false;
        RaceGameCtx::instance = nullptr;
        UnloadAllScenes();
        FreeDestroyed();
        SetLoop({}, {});
        // Has to happen before the member clocks dies, which is right after this body.
        Time::UseClocks(nullptr);
    }

    static TrackItem& MakeThreeLanes(float length)
    {
        SceneObject& piece = NewObject("piece");
        const auto line = [&](const char* name, float x) -> SceneObject&
        {
            SceneObject& object = NewObject(name, &piece);
            object.Add<TrackSpline>().SetLocalPoints(std::vector<Vector3>{{x, 0, 0}, {x, 0, length / 2}, {x, 0, length}});
            return object;
        };
        line("trackspline", 0);
        line("fwd_left_border", -roadWidth / 2);
        line("fwd_right_border", roadWidth / 2);
        line("inv_left_border", -roadWidth / 2);
        // Both borders of the oncoming side lie on the same line, which leaves it no width: the
        // road is one-way.
        line("inv_right_border", -roadWidth / 2);
        for (int i = 0; i < 3; ++i)
        {
            line(std::array{"lane_f_1", "lane_f_2", "lane_f_3"}[size_t(i)], float(i - 1) * laneWidth).Add<TrackLane>();
            line(std::array{"lane_r_1", "lane_r_2", "lane_r_3"}[size_t(i)], -100).Add<TrackLane>();       // nobody comes there
        }
        NewObject("connect_point", &piece).transform().SetLocalPosition({0, 0, length});
        piece.Add<TrackItemGenParams>();
        TrackItem& item = piece.Add<TrackItem>();
        item.CreateFromGenParams();
        return item;
    }

    template<class Role>
    Role& AddRacer(float x, float z, float speed, const CarDesc& desc = StreetRacer())
    {
        // The car sleeps until Spawn wakes it, so its role and other parts are on it by then.
        Car& car = MakeSleepingCar(desc);
        car.object().Add<BaseCar>();
        car.object().template Add<RacerCar>();
        Role& role = car.object().template Add<Role>();
        if constexpr (std::is_same_v<Role, PlayerCar>)
            cars.playerCar = role;
        if constexpr (std::is_same_v<Role, RivalCar>)
            cars.rivals.push_back(role);
        Spawn(car, x, z, speed);
        CarUtils::SetAdvancedPhysicsMode(*role.baseCar);
        return role;
    }

    BaseCar& AddTraffic(int lane, float z, float speed)
    {
        Car& car = MakeSleepingCar();
        car.object().SetLayer(LayerTraffic);
        BaseCar& traffic = car.object().Add<BaseCar>();
        cars.trafficCars.push_back(traffic);
        // Lanes count from the left: 0, 1 and 2 give -3.6, 0 and 3.6.
        Spawn(car, float(lane - 1) * laneWidth, z, speed);
        traffic.SetSimpleRayTracer();
        CarUtils::SetTrafficPhysicsMode(traffic);
        CarUtils::SetControlAsTraffic(traffic);
        traffic.autoPilot->targetSpeedMPS = speed;
        return traffic;
    }

    void Step()
    {
        clocks.Advance(Time::FixedStep);
        RunFrame();
    }
    void Run(float seconds)
    {
        // Adding a half rounds to the nearest step: if the division gives 249.99, it still runs
        // 250.
        for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
            Step();
    }

private:
    static constexpr float pieceLength = 100;

    static void Spawn(Car& car, float x, float z, float speed)
    {
        car.object().SetActive(true);
        car.object().Send(&ISpawned::OnSpawn);
        car.Get<BaseCar>()->SetSpawnPosition({x, 0, z}, {}, {0, 0, speed});
    }
};
