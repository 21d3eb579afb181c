// Races from the grid to their end.
#include "WholeRace.h"
#include "core/Layers.h"
#include "data/records/StageRecords.h"
#include "driving/BoxColliderScaler.h"
#include "driving/CarResetToTrack.h"
#include "driving/PlayerCarExtras.h"
#include "driving/ai/QueueSpeed.h"
#include "engine/cameratracks/CameraTrack.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "race/CurrentLevelData.h"
#include "race/CutsceneManager.h"
#include "race/RaceEvents.h"
#include "race/RaceScores.h"
#include "race/RaceTimer.h"
#include "raceui/RaceFlow.h"
#include "track/course/RacingLine.h"
#include "track/level/LevelTrack.h"
#include "vehicle/Surfaces.h"
#include <doctest/doctest.h>

// Five rivals, and about sixty cars around him.
static int RushHour()
{
    return FirstStage([](const StageMetaVask& stage) { return stage.rivalsData.size() == 5; });
}

TEST_CASE("every kind of campaign race ends with a result")
{
    using enum StageType;
    constexpr int all = -1;                            // that the table names
    const struct { const char* name; StageType kind; int rivals; } cases[] = {
        {"race", Race, all}, {"against time", SoloRace, 0}, {"clean ride", CleanRide, 0}, {"knockout", Knockout, all},
        {"duel", Duel, 1}, {"drift", Drift, 0}, {"through points", Points, 0},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const int stage = FirstStage(c.kind);
        WholeRace run(stage, 1);
        const int named = int(BaseModel::GetById<StageMetaVask>(stage)->rivalsData.size());
        // The player counts as a racer too, so a duel has 1 + 1 = 2 and a drift 1 + 0 = 1,
        // whatever number of rivals the table names for them.
        CHECK(run.race().racersCount() == 1 + (c.rivals == all ? named : c.rivals));
        run.Drive(200);
        REQUIRE(run.race().raceEnded());
        const RaceSummary& summary = *RaceSummary::current;
        const RacerCarRaceInfo& player = *run.race().GetPlayerCarRaceInfo();
        CHECK(summary.stageId == stage);
        CHECK(summary.timeSpent == player.finishTime);
        // The driver need not win here. Only the agreement of the two fields is asked for: first
        // place means success, and any other rank means none.
        CHECK(summary.isCompletionSuccessful == (summary.finishRank == 1));
    }
}

TEST_CASE("rivals do not wait for a player who holds back")
{
    WholeRace run(FirstStage(StageType::Race), 1);
    // The agent still steers and keeps to the road, but with at most 0.3 of the throttle. So he is
    // slow without a crash, which rivals could take for a reason to wait.
    run.player().baseCar->aiAgent->maxThrottle = 0.3f;
    run.Drive(25);
    CHECK(run.race().GetRaceProgress() < 0.6f);        // later they race anyway
    for (const Ref<RivalCar>& rival : run.race().cars.rivals)
    {
        CHECK(rival->baseCar->positionOnTrack->distanceFromStart > run.player().baseCar->positionOnTrack->distanceFromStart + 50);
        CHECK(rival->baseCar->aiAgent->maxThrottle > 0.95f);
    }
}

TEST_CASE("who is hopelessly behind sees the rivals drive away, though they wait for him at first")
{
    const auto firstArrival = [](bool isSteered)       // seconds
    {
        WholeRace run(FirstStage(StageType::Race), 1);
        run.Drive(5);
        // The first five seconds are the same in both runs. Only then is the agent switched off in
        // one of them, so the difference in arrival comes from the player alone.
        run.player().baseCar->aiAgent->SetEnabled(isSteered);
        // It stops when whoever is in first place has finished, not at the end of the race, since
        // a car that nobody steers may not get there. The 200 seconds are the bound for that.
        run.Drive(200, [&] { return run.race().GetRaceInfoByPosition(1)->finished(); });
        return run.race().raceTime();
    };
    // Waiting may cost the rivals something, but not without limit: if the first arrives after 60
    // seconds with a player who drives, he has to arrive before 102 seconds with one who does not.
    CHECK(firstArrival(false) < 1.7f * firstArrival(true));
}

TEST_CASE("behind the result the cars stand on the road, however long it is open")
{
    for (const StageType kind : {StageType::Race, StageType::SoloRace, StageType::Knockout})
    {
        INFO(ToString(kind));
        WholeRace run(FirstStage(kind), 1);
        run.Drive(200);
        REQUIRE(run.race().raceEnded());
        // Drive returns at once when the race has ended, so the time behind the result has to pass
        // through Run of the Driver.
        run.Run(150);                                  // the road's end is 25 to 75 seconds away
        for (int i = 0; i < run.race().cars.racerCarsCount(); ++i)
        {
            const BaseCar& car = *run.race().cars.GetRacerCar(i)->baseCar;
            CHECK(std::abs(car.positionOnTrack->GetHeightAboveTrack()) < 1);
            CHECK(car.curSpeedKPH() < 1);
        }
    }
}

TEST_CASE("who ends a race on his roof beside the road finds his car on its wheels behind the result")
{
    WholeRace run(FirstStage(StageType::SoloRace), 1);
    run.Drive(10);
    BaseCar& car = *run.player().baseCar;
    const PositionOnTrack& road = *car.positionOnTrack;
    // Fourteen metres to the right of the road's origin, one metre up, rolled by 180 degrees and
    // without speed. The reference to his position on the track stays valid, so the checks below
    // read where he is after the steps, not where he was put.
    car.SetSpawnPosition(road.basisOrigin + road.basisRight * 14.0f + Up, Euler(0, 0, 180), {});
    run.race().EndRace();
    for (int i = 0; i < 500; ++i)
    {
        run.Step();
        // Asked after each of the 500 steps, because a blink that begins and ends within them
        // would not show in a check at the end.
        REQUIRE_FALSE(car.Get<PlayerCarBlinker>()->IsBlinking());          // he looks at it
    }
    CHECK(car.state.up.y > 0.9f);
    // The distance across is measured from the middle of the road, hence half the width: on a road
    // of 12 metres he may be up to 6 to either side.
    CHECK(std::abs(road.acrossTrackSpline) < road.trackItem->GetRoadWidth() / 2);
    CHECK(car.curSpeedKPH() < 1);
}

TEST_CASE("the same seed gives the same race, another one another")
{
    const auto race = [](int seed)
    {
        WholeRace run(RushHour(), seed);
        run.Drive(30);
        std::string places;
        // All cars are written down in the order of the list, traffic included, so a car that is
        // spawned in another order or drives a little differently changes the text. Six decimals
        // make even a tiny drift visible after 30 seconds.
        for (int i = 0; i < run.race().cars.allCarsCount(); ++i)
            places += fmt::format("{:.6f} ", run.race().cars.GetBaseCar(i)->positionOnTrack->distanceFromStart);
        return places;
    };
    const std::string first = race(3);
    CHECK(race(3) == first);
    CHECK(race(4) != first);
}

TEST_CASE("traffic has its true size where the player can see it, and is out of the way far from him")
{
    WholeRace run(RushHour(), 3);
    int near = 0, far = 0;
    for (const float time : {10.0f, 15.0f, 20.0f, 25.0f})
    {
        // Drive takes a time on the race clock, not a span, so this is one race that is looked at
        // four times, five seconds apart.
        run.Drive(time);
        const float player = RaceGameCtx::SafeGetPlayerCar()->baseCar->positionOnTrack->distanceFromStart;
        for (const BoxColliderScaler* scaler : FindComponents<BoxColliderScaler>())
        {
            const BaseCar& car = *scaler->Get<BaseCar>();
            const float ahead = car.positionOnTrack->distanceFromStart - player;
            // The length of the box collider as a share of the car's real length: 1 is the true
            // size, and a box of 0.5 metres on a car of 4 metres gives 0.125, which counts as out
            // of the way.
            const float share = car.Get<BoxCollider>()->size.z / car.length();
            // The two counts prove that there were cars to look at; without them the test would
            // pass on an empty road. Between 190 and 310 metres ahead nothing is asked, as the
            // size may be changing there.
            near += ahead > -90 && ahead < 190;
            far += ahead > 310 && share < 0.15f;
            // Approx multiplies epsilon by one plus the larger value, so 0.05 allows a share of
            // about 0.9 to 1.1.
            if (ahead > -90 && ahead < 190)
                CHECK(share == doctest::Approx(1).epsilon(0.05));
        }
    }
    CHECK(near > 0);
    CHECK(far > 0);
}

TEST_CASE("a race on a road by a written plan, in which no shift of the world sets a car back")
{
    const int ranch = FirstStage([](const StageMetaVask& stage) { return stage.levelResourcePath == "Levels/TexasRanchRoad"; });
    WholeRace run(ranch, 1);
    // The test is about this kind of track builder. If the stage got another one, everything below
    // could pass without having tried it.
    REQUIRE(dynamic_cast<LimitedTrack::TrackBuilder*>(CurrentTrack()));
    const PositionOnTrack& player = *RaceGameCtx::SafeGetPlayerCar()->baseCar->positionOnTrack;
    int shifts = 0;
    while (!run.race().raceEnded() && run.race().raceTime() < 200)
    {
        run.Step();
        // A zero vector means that the world was not shifted in this step, and there is nothing to
        // compare.
        if (FloatingOrigin::wasOriginChanged() == Vector3())
            continue;
        ++shifts;
        // Taken right after a shift: one step later the car should be farther by its speed times
        // the length of a step. A position on the track that was not moved along with the world
        // would show as a jump of more than 0.25 metres.
        const float expected = player.distanceFromStart + player.speed2dZ * Time::FixedStep;
        run.Step();
        CHECK(std::abs(player.distanceFromStart - expected) < 0.25f);
    }
    // Without this a race in which the world is never shifted would pass, as the check above would
    // not have run.
    CHECK(shifts >= 2);
    CHECK(run.race().GetPlayerCarRaceInfo()->finished());
}

TEST_CASE("after a reset the player's car blinks, and ends whole")
{
    WholeRace run(500002, 1);
    run.Drive(6);
    SceneObject& car = run.player().object();
    const auto shown = [&] { return std::ranges::count_if(car.GetAllInChildren<MeshRenderer>(), &MeshRenderer::enabled); };
    const auto before = shown();
    REQUIRE(car.Get<CarResetToTrack>()->DoReset());
    // Checked before any step: the reset itself has to hide the car, or it would be seen for one
    // frame at its new place.
    CHECK(shown() == 0);
    run.Step();
    CHECK(shown() == 0);                                   // its wheels turn fast enough for a blur, which is hidden as well
    run.Drive(9);
    // Three seconds after the reset the blinking must be over. There may be more renderers than
    // before, since the wheels can show others at another speed, but none may be lost.
    CHECK(shown() >= before);
    CHECK(FindComponents<RacingLine>().size() == 1);
}

TEST_CASE("a police car that blinks takes its beacon along")
{
    WholeRace run(FirstStage(StageType::Police), 1);
    run.Drive(6);
    SceneObject& car = run.player().object();
    const auto shown = [&] { return std::ranges::count_if(car.GetAllInChildren<MeshRenderer>(), &MeshRenderer::enabled); };
    // Half of what is shown before the blinking divides a car that is there from leftovers. With
    // 20 renderers it is 10, and a beacon left alone would show one or two, which is neither none
    // nor more than 10.
    const auto least = shown() / 2;
    car.Get<PlayerCarBlinker>()->StartBlinking();
    int hidden = 0;
    while (car.Get<PlayerCarBlinker>()->IsBlinking())
    {
        run.Step();
        hidden += shown() == 0;
        // The inner parentheses are needed, because doctest cannot take apart an expression with
        // || in it.
        CHECK((shown() == 0 || shown() > least));
    }
    // It must have been hidden for more than 30 steps in all, or the loop would prove nothing
    // about the beacon.
    CHECK(hidden > 30);
}

TEST_CASE("wheels that begin to spin while the car is hidden stay hidden")
{
    WholeRace run(500002, 1);
    run.Drive(6);
    BaseCar& car = *run.player().baseCar;
    const auto shown = [&] { return std::ranges::count_if(car.object().GetAllInChildren<MeshRenderer>(), &MeshRenderer::enabled); };
    const Vector3 front = car.positionOnTrack->basisFront;
    // First the car is set at rest in its own place, so that its wheels stand still when the
    // blinking begins.
    car.SetSpawnPosition(car.state.position, LookRotation(front), {});
    run.Step();
    car.Get<PlayerCarBlinker>()->StartBlinking();
    CHECK(shown() == 0);
    // Now it gets 40 m/s, 144 km/h, while it is hidden. Whatever the wheels switch on at that
    // speed must not bring a renderer back into sight. The five steps are few enough to stay
    // within the first dark phase.
    car.SetSpawnPosition(car.state.position, LookRotation(front), front * 40.0f);
    for (int i = 0; i < 5; ++i)
    {
        run.Step();
        CHECK(shown() == 0);
    }
}

TEST_CASE("without a seed each attempt at a stage has its own traffic")
{
    WholeRace run(RushHour(), 3);
    // The race was built with a seed, which repeats its traffic. With this switched off, the calls
    // below have to differ from one another as attempts without a seed do.
    CurrentLevelData::attemptsRepeat = false;
    const auto attempt = [&]
    {
        // Traffic is spawned anew within the same race, after the random numbers have been
        // restored. The place of the first car stands for the whole of the traffic.
        run.Step();
        CurrentLevelData::RestoreStableRandom();
        run.race().cars.SpawnTraffic(*RaceGameCtx::instance->stageMeta);
        return run.race().cars.GetTrafficCar(0)->transform().position();
    };
    const Vector3 first = attempt();
    CHECK(Distance(attempt(), first) > 0.1f);
}

TEST_CASE("traffic that is pushed off the road stands on the ground there, not on the plane of the road")
{
    WholeRace run(500001, 1);
    run.Drive(1);
    // A car that the autopilot drives, in a lane with an id above zero.
    BaseCar& car = *run.race().cars.FindCar([](const BaseCar& c) { return c.autoPilot->enabled() && c.positionOnTrack->spawnLaneId > 0; });
    const PositionOnTrack& place = *car.positionOnTrack;
    // The car's own distance across is taken off, so it ends 70 metres from the middle wherever it
    // drove: from 3 metres across it is moved by 67. The ray then covers the ground from 100
    // metres above the car's height to 100 below.
    const Vector3 above = car.state.position + place.basisRight * (70 - place.acrossTrackSpline) + Up * 100.0f;
    const Ray down{.origin = above, .direction = -Up, .distance = 200, .layers = 1u << LayerRoad};
    RayHit ground;
    CastRays({&down, 1}, {&ground, 1});
    // The ground has to lie more than a metre above or below the road here. On level land a car
    // that stands on the plane of the road would look the same as one that stands on the ground.
    REQUIRE(std::abs(ground.point.y - car.state.position.y) > 1);
    car.SetSpawnPosition(ground.point + Up * 0.3f, LookRotation(place.basisFront), {});
    car.autoPilot->LostControl(0);
    run.Drive(2.5f);
    // The wheel carries the index of the surface it stands on. Gravel on all four shows that they
    // touch the land and do not hang at the height of the road.
    for (int i = 0; i < 4; ++i)
        CHECK(car.car->GetWheel(i).GetUserData() == RezoSurfaceManager::IndexOf(RezoSurfaceManager::Get("gravel")));
}

TEST_CASE("a car that runs into a river is slowed down, stays in sight and is put back")
{
    WholeRace run(500207, 1);
    run.Drive(5);                                      // until then they all roll at one speed
    const TrackItem* bridge = CurrentTrack()->GetFirstTrackItem();
    // Pieces with a negative distance lie before the start and are passed over, even if one of
    // them is such a bridge.
    while (bridge->distanceFromStart < 0 || bridge->object().name.find("river_bridge") == std::string::npos)
        bridge = bridge->next;
    BaseCar& car = *run.player().baseCar;
    TrackSpline::SampleCache cache;
    const RoadFrame road = bridge->GetBasisVectors(25, cache);
    const Vector3 beside = road.origin + road.right * 18.0f;       // near enough to the lanes, and not deep below the road
    car.aiAgent->SetEnabled(false);
    car.Get<CarResetToTrack>()->DoReset();                         // it forgets how fast the car was, which would help it
    // Below the level of the road, and along it at 25 m/s, 90 km/h. Two seconds later less than
    // half of that may be left.
    car.SetSpawnPosition(beside - Up * 3.5f, LookRotation(road.front), road.front * 25.0f);
    run.Drive(run.race().raceTime() + 2);
    CHECK(car.state.speedMPS < 12);

    const auto renderers = bridge->object().GetAllInChildren<MeshRenderer>();
    const auto nameOf = [](const MeshRenderer* renderer) { return renderer->mesh->name; };
    const MeshRenderer& water = **std::ranges::find(renderers, "water", nameOf);
    SceneObject& surface = NewObject("surface", &water.object());
    // The water gets a collider for the length of one ray, on a child object so that it lies where
    // the water is drawn. It is destroyed before the next step, so the car never drives against
    // it.
    surface.Add<MeshCollider>().mesh = water.mesh;
    const Vector3 above = car.state.position + Up * 20.0f;
    // The ray starts 20 metres above the car, so what is missing to 20 is the height of the water
    // over it. A hit after 19.5 metres means that the car is 0.5 metres deep: in the water, but
    // still to be seen.
    const float depth = 20 - CastRay({.origin = above, .direction = -Up, .distance = 40, .layers = MaskOf(LayerDefault)}).distance;
    DestroyNow(surface);
    CHECK(depth > 0.2f);
    CHECK(depth < 0.8f);
    // By now it is 3.5 seconds since the car was put into the river, and it has to be back near
    // the middle of the road and at its height.
    run.Drive(run.race().raceTime() + 1.5f);
    CHECK(std::abs(car.positionOnTrack->acrossTrackSpline) < 12);
    CHECK(std::abs(car.positionOnTrack->GetHeightAboveTrack()) < 1);
}

TEST_CASE("a good driver keeps a car with much grip sliding, on a narrow road too")
{
    constexpr int firecrest = 12, besideTheRiver = 300024;
    // No seed: it is the road that belongs to the stage, with the traffic of attempt 0.
    WholeRace run(besideTheRiver, {}, firecrest);
    run.Drive(200);
    REQUIRE(run.race().raceEnded());
    CHECK(RaceSummary::current->isCompletionSuccessful);
}

TEST_CASE("nobody drives off the edge of the land, in whatever kind of race, and a missed bend ends alike in all")
{
    using enum StageType;
    for (const StageType kind : {Race, Duel, Police, Elimination})
        for (const bool isRival : {false, true})
        {
            INFO(ToString(kind), isRival ? ", a rival" : ", the player");
            WholeRace run(FirstStage(kind), 1);
            run.Drive(5);
            BaseCar& car = isRival ? *run.race().cars.rivals[0]->baseCar : *run.player().baseCar;
            const PositionOnTrack& road = *car.positionOnTrack;
            const auto isBack = [&] { return std::abs(road.acrossTrackSpline) < road.trackItem->GetRoadWidth() / 2; };
            // From 80 metres above the place to 80 below it. A collider of 0 means that there is
            // no land.
            const auto groundBelow = [](Vector3 place) { return CastRay({place + Up * 80.0f, -Up, 160, MaskOf(LayerRoad)}); };
            const auto groundBeside = [&](float across) { return groundBelow(road.basisOrigin + road.basisRight * across); };
            const auto putBeside = [&](float across, Vector3 velocity)
            {
                const RayHit ground = groundBeside(across);
                REQUIRE(ground.collider != 0);
                // The car looks where it is going, so the velocity must not be zero here.
                car.SetSpawnPosition(ground.point + Up * 0.5f, LookRotation(Normalize(velocity)), velocity);
            };
            float rim = 30;
            // Looks for the first metre without land. If the land ends at 61.5 metres, rim becomes
            // 62 and the car is put at 52. At 30 m/s outwards it would be over the edge after a
            // third of a second.
            while (groundBeside(rim).collider != 0)
                ++rim;
            putBeside(rim - 10, road.basisRight * 30.0f);
            bool hadGround = true;
            // The condition is asked before each step, so it also serves to look under the car all
            // the way. A single moment without ground leaves hadGround false, even if the car is
            // back on the road in the end.
            run.Drive(run.race().raceTime() + 1, [&]
            {
                hadGround &= groundBelow(car.state.position).collider != 0;
                return isBack();
            });
            CHECK(hadGround);
            CHECK(isBack());

            // The second trial, a missed bend, is for the player only: 35 metres beside the road
            // and along it at 15 m/s, with three seconds to be back.
            if (isRival)
                continue;
            putBeside(35, road.basisFront * 15.0f);
            run.Drive(run.race().raceTime() + 3);
            CHECK(isBack());
        }
}

TEST_CASE("leaving a race")
{
    WholeRace run(500001, 1);
    // The result outlives its race, so one from an earlier test would otherwise be taken for a
    // result of this one.
    RaceSummary::current = nullptr;
    run.Drive(2);
    RaceManager::ForceExit();                          // before the start there is nothing to end
    CHECK(!RaceSummary::current);
    run.Drive(8);
    RaceManager::ForceExit();
    CHECK(run.race().raceEnded());
    CHECK(RaceSummary::current->forceExit);
}

TEST_CASE("a good driver in a fitting car gets through the first gate of a knockout")
{
    int passed = 0;
    for (const int seed : {1, 2, 3, 4})
    {
        WholeRace run(FirstStage(StageType::Knockout), seed, 37);
        // Stops as soon as somebody is out. If that was the player, the race has ended with him;
        // if it goes on, it was a rival, and the player is through.
        run.Drive(200, [&] { return run.race().activeRacersCount() < run.race().racersCount(); });
        passed += !run.race().raceEnded();
    }
    CHECK(passed >= 3);                                // traffic may spoil one
}

TEST_CASE("towards the finish rivals wait for who has crashed, not for who is slow, has touched somebody or does not drive")
{
    enum Player { Crashed, Slow, OnlyTouched, DoesNotSteer, IsPutBackOften };
    const auto lead = [](Player how)                   // metres of the first rival, after the player was held up for five seconds
    {
        float sum = 0;
        for (int seed = 1; seed <= 8; ++seed)          // traffic spoils two or three, and others with each new car in it
        {
            WholeRace run(FirstStage(StageType::Race), seed);
            run.Drive(200, [&] { return run.race().GetRaceProgress() > 0.67f; });
            BaseCar& car = *run.player().baseCar;
            // Copied before the resets below, which move the car. It is put back to exactly this
            // place and speed, so that all five kinds of player start from the same state.
            const Vector3 place = car.transform().position(), velocity = car.state.velocity;
            const Quaternion rotation = car.transform().rotation();
            for (int i = 0; i < 4 && how == IsPutBackOften; ++i)
                car.Get<CarResetToTrack>()->DoReset();
            car.SetSpawnPosition(place, rotation, velocity);           // as if it had cost him nothing
            // Nobody steers only while the collision is reported. Both switches are set back right
            // after it, because the flag is static and would reach into the next race.
            PlayerCar::isDrivenByAI = how != DoesNotSteer;
            car.aiAgent->SetEnabled(PlayerCar::isDrivenByAI);
            // An impulse is mass times change of speed: for a car of 1000 kg it is 30000 for a
            // crash, as if it lost 30 m/s, and 6000 for a touch. All but the slow one are hit,
            // those who do not steer or are put back often with the full 30.
            const Vector3 impulse = -car.state.front * (how == OnlyTouched ? 6.0f : 30.0f) * car.cachedRigidbody->mass;
            if (how != Slow)
                car.CollisionEnterEvent.Raise({.layer = LayerTraffic, .impulse = impulse});
            PlayerCar::isDrivenByAI = true;
            car.aiAgent->SetEnabled(true);
            // The speed is forced in each step, so each kind of player loses the same five
            // seconds, and only the rivals' answer can differ.
            for (const float end = run.race().raceTime() + 5; run.race().raceTime() < end; run.Step())
                car.cachedRigidbody->SetVelocity(car.state.front * 3.0f);
            run.Drive(run.race().raceTime() + 6);
            float first = 0;
            for (const Ref<RivalCar>& rival : run.race().cars.rivals)
                first = std::max(first, rival->baseCar->positionOnTrack->distanceFromStart);
            sum += first - run.race().cars.GetPlayerDistance();
        }
        return sum;
    };
    const float crashed = lead(Crashed);
    for (const Player how : {Slow, OnlyTouched, DoesNotSteer, IsPutBackOften})
    {
        CAPTURE(how);
        // The sums run over eight races, so 100 metres are 12.5 for each race on average.
        CHECK(lead(how) - crashed > 100);
    }
}

TEST_CASE("a rival whom the player has left behind is in haste, one beside him is not")
{
    WholeRace run(FirstStage(StageType::Race), 1);
    run.Drive(10);
    RivalCar& rival = *run.race().cars.rivals[0];
    CHECK(rival.haste == 0);
    // Here it is the rival who is held at 3 m/s for six seconds, while the player drives away from
    // him.
    for (const float end = run.race().raceTime() + 6; run.race().raceTime() < end; run.Step())
        rival.baseCar->cachedRigidbody->SetVelocity(rival.baseCar->state.front * 3.0f);
    CHECK(rival.haste > 0.5f);
}

TEST_CASE("who is in haste brakes late for a queue")
{
    WholeRace run(RushHour(), 1);
    RivalCar& rival = *run.race().cars.rivals[0];
    float calm = 0, hasty = 0;
    // Both speeds are taken in the same moment of the same race, so haste is the only difference.
    // They are equal while no queue is near, hence the search for a first moment in which they
    // part.
    run.Drive(60, [&]
    {
        rival.haste = 0;
        calm = GetQueueSpeed(*rival.baseCar);
        rival.haste = 1;
        hasty = GetQueueSpeed(*rival.baseCar);
        return hasty > calm;
    });
    CHECK(hasty > calm);
}

TEST_CASE("the first chapter has its rush hour")
{
    WholeRace run(RushHour(), 1, 3);
    int cars = 0, seconds = 0;
    // Counts once for each second on the race clock, the first time before anything has moved.
    for (; !run.race().raceEnded() && seconds < 200; run.Drive(float(++seconds)))
        cars += run.race().cars.trafficCarsCount();
    CHECK(run.race().cars.rivalCarsCount() == 5);
    // The division drops the fraction: over 60 seconds 2700 counted cars give 45, while 2699 give
    // 44 and fail.
    CHECK(cars / seconds >= 45);                       // on average, from the empty road at the start on
}

TEST_CASE("a stage that lends a car does not ask for the player's")
{
    // Car 37 is chosen on purpose, to see that the car the stage lends goes before the player's
    // choice.
    WholeRace run(99901, 1, 37);
    CHECK(RaceGameCtx::playerCarId() == RaceContextData::lastStage->hardcodedCarId);
}

TEST_CASE("traffic that is no longer renewed is left behind")
{
    WholeRace run(500004, 1);
    CarsManager& cars = run.race().cars;
    const BaseCar* first = cars.GetTrafficCar(0);
    REQUIRE(first);
    CHECK(cars.FindCarByUID(first->aiAgent->uid) == first);
    // With no new cars the count can only fall, so a lower one at the end shows that cars were
    // taken away.
    cars.StopSpawningTraffic();
    cars.StartDespawnChecksOnly();
    const int before = cars.trafficCarsCount();
    run.Drive(20);
    CHECK(cars.trafficCarsCount() < before);
}

TEST_CASE("the models of a race come and go with it; its result stays")
{
    WholeRace run(500002, 1);
    run.Drive(5);
    DynamicModelManager::Get<RaceScores>()->StartTimerUnlimited();
    run.Drive(6);
    // The timer was started at 5 seconds and is read at 6. Approx adds one to the value before it
    // applies epsilon, so about 0.06 seconds are allowed.
    CHECK(DynamicModelManager::Get<RaceTimer>()->realRaceTimeSpent == doctest::Approx(1).epsilon(0.03));
    LeaveRace();
    // The race is not gone at once when it is left; it takes further steps until its context is
    // cleared.
    REQUIRE(run.RunUntil([] { return !RaceGameCtx::instance; }, 2));
    CHECK(!DynamicModelManager::Has<RaceScores>());
    CHECK(!DynamicModelManager::Has<RaceTimer>());
    REQUIRE(RaceSummary::current);
    CHECK(RaceSummary::current->stageId == 500002);
    CHECK(RaceSummary::current->maxSpeedKph > 90);
}

TEST_CASE("a film tells of its end in a later frame, also one that is not there; a loop never does")
{
    const auto film = [](TrackWrap wrap)
    {
        // Two keys, the second at 0.2 seconds, so a film without a loop is over well within the
        // half second it is given below.
        return std::make_shared<const CameraTrack>(CameraTrack{{{.lookAt = Forward}, {.time = 0.2f, .lookAt = Forward}}, wrap});
    };
    const struct { const char* name; std::shared_ptr<const CameraTrack> film; int calls; } cases[] = {
        {"none", nullptr, 1}, {"plain", film(TrackWrap::None), 1}, {"held", film(TrackWrap::Hold), 1}, {"loop", film(TrackWrap::Loop), 0},
    };
    WholeRace run(500002, 1);
    run.Drive(5);
    for (const auto& c : cases)
    {
        INFO(c.name);
        int calls = 0;
        RaceGameCtx::instance->cutsceneManager->Play(c.film, run.player().object(), [&] { ++calls; });
        // Still zero directly after Play, even without a film: whoever starts a film can finish
        // his own work before he is told of its end.
        CHECK(calls == 0);
        run.Drive(run.race().raceTime() + 0.5f);
        CHECK(calls == c.calls);
    }
}

TEST_CASE("a film about a car beside the road is not shot from inside a hill")
{
    WholeRace run(500001, 7);
    run.Drive(15);                                     // among hills
    BaseCar& car = *run.player().baseCar;
    const auto ground = [](Vector3 place)
    {
        return CastRay({.origin = place + Up * 100.0f, .direction = -Up, .distance = 200, .layers = MaskOf(LayerRoad)});
    };
    for (const float across : {-60.0f, -40.0f, -25.0f, 25.0f, 40.0f})
    {
        CAPTURE(across);
        const PositionOnTrack& road = *car.positionOnTrack;
        // The car's present distance across is taken off, so each round counts from the middle of
        // the road and not from where the last one left the car.
        const RayHit spot = ground(car.state.position + road.basisRight * (across - road.acrossTrackSpline));
        REQUIRE(spot.collider);
        car.SetSpawnPosition(spot.point + Up * 0.5f, LookRotation(road.basisFront), {});
        RaceGameCtx::instance->cutsceneManager->Play(LoadResource<CameraTrack>("Cutscenes/RaceFinish1"), car.object(), [] {});
        float lowest = 100;
        for (int i = 0; i < 250; ++i)
        {
            run.Step();
            const Vector3 eye = Camera::Main()->transform().position();
            // The land is measured below the camera, not below the car, as a hill may rise between
            // the two. The lowest value of all steps counts, so a single frame inside a hill
            // fails.
            lowest = std::min(lowest, eye.y - ground(eye).point.y);
        }
        CHECK(lowest > 0.3f);
    }
}

TEST_CASE("traffic drives on from where it was put, also a car that was made for the occasion")
{
    WholeRace race(RushHour(), 7);
    std::vector<std::pair<Ref<BaseCar>, Vector3>> spawned;
    // The places are noted before the first step, as they were given at the spawn; after a short
    // drive no car may be far from its own.
    for (const Ref<BaseCar>& car : race.race().cars.trafficCars)
        spawned.emplace_back(car, car->transform().position());
    REQUIRE(spawned.size() > 5);
    race.Drive(0.1f);
    for (const auto& [car, place] : spawned)
        CHECK(Distance(car->transform().position(), place) < 6);
}
