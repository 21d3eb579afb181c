// The rules of each kind of race, tried in the middle of a real one.
#include "race/WholeRace.h"
#include "core/Layers.h"
#include "driving/CarResetToTrack.h"
#include "economy/boosters/BoostersManager.h"
#include "engine/physics/Physics.h"
#include "race/DifficultyCompensator.h"
#include "race/RaceEvents.h"
#include "race/RacePoints.h"
#include "race/RaceScores.h"
#include "race/modes/BaseRace.h"
#include "raceui/RaceTexts.h"
#include <doctest/doctest.h>

namespace
{
// Past the start signal, on an empty road.
struct Started : WholeRace
{
    explicit Started(StageType kind, int carId = 36) : WholeRace(FirstStage(kind), 1, carId)
    {
        // The start signal is awaited step by step, and the traffic goes only then, so that the
        // racers a test puts somewhere meet nobody but each other.
        while (!race().raceStarted())
            Step();
        race().cars.ClearTraffic(false);
    }

    template<class Mode>
    Mode& mode()
    {
        // The cast to a reference throws if the stage runs another kind of race, so a test cannot
        // go on with the wrong rules.
        return dynamic_cast<Mode&>(*race().currentRace());
    }
    RacerCar& rival(int index) { return *race().cars.GetRivalCar(index)->racerCar; }
    const RacerCarRaceInfo& info(const RacerCar& racer) { return *race().GetRaceInfo(racer); }
    // A span, unlike Drive: at 3 seconds Run(10) drives until 13. It hides Run of the Driver and
    // does nothing once the race has ended.
    void Run(float seconds) { Drive(race().raceTime() + seconds); }

    void Put(RacerCar& racer, float distance, float normalizedX = 0.5f)
    {
        const StartPositionGenerator road(*RaceGameCtx::instance->track);
        road.CreateStartPosition(distance, normalizedX).Apply(*racer.baseCar);
    }
    void PutPlayerBeforeFinish() { Put(*player().racerCar, race().finishDistance() - 30); }
};

const RaceSummary& Result()
{
    return *RaceSummary::current;
}
}

TEST_CASE("who has finished keeps the place, wherever the others roll")
{
    Started run(StageType::Race);
    const float finish = run.race().finishDistance();
    run.Put(run.rival(2), finish - 15, 0.2f);
    // The rival has 15 metres to go and the player 90, so the rival is through first, and the
    // others are still far back when the player's arrival ends the race.
    run.Put(*run.player().racerCar, finish - 90, 0.8f);
    run.Run(10);
    REQUIRE(run.race().raceEnded());
    const RacerCarRaceInfo& player = run.info(*run.player().racerCar);
    CHECK(run.race().GetAheadRaceInfo(player) == &run.info(run.rival(2)));
    CHECK(run.race().GetRacerTime(run.info(run.rival(2))) < player.finishTime - 1);
    CHECK(run.race().GetRacerTime(run.info(run.rival(0))) == player.finishTime);       // ended with the race
    CHECK(Result().finishRank == 2);
    CHECK(!Result().isCompletionSuccessful);
    CHECK(WhyRaceIsLost() == "You finished in position 2");
}

TEST_CASE("past the finish cars roll on, clear of each other")
{
    Started run(StageType::Race);
    const StartPositionGenerator road(*RaceGameCtx::instance->track);
    BaseCar& player = *run.player().baseCar;
    road.CreateStartPosition(run.race().finishDistance() - 10, 0.5f, true).Apply(*run.rival(0).baseCar);
    road.CreateStartPosition(run.race().finishDistance() - 30, 0.5f, true).Apply(player);
    run.Run(10);
    REQUIRE(run.race().raceEnded());
    int touches = 0;
    // Subscribed only after the end, so that a touch on the way to the line is not counted.
    // Collisions with other layers, such as the road, are left out.
    const Subscription touch = player.CollisionEnterEvent.Subscribe([&](const Collision& other) { touches += other.layer == LayerCars; });
    const float speed = player.curSpeedKPH();
    // The Driver's own Run is named, because the one of this struct stops at the end of the race.
    run.Driver::Run(4);
    CHECK(player.curSpeedKPH() > 0.7f * speed);
    CHECK(touches == 0);
}

TEST_CASE("a rival who arrives long before the player is gone from the line when he comes")
{
    Started run(StageType::Race);
    BaseCar& player = *run.player().baseCar;
    const BaseCar& rival = *run.rival(0).baseCar;
    // Full brake and no throttle hold the player back while the rival finishes. Both are reset
    // afterwards, which gives the pedals back to the agent.
    player.aiAgent->forceBrake = 1;
    player.aiAgent->forceAccel = 0;
    run.Put(run.rival(0), run.race().finishDistance() - 10);
    run.Run(15);
    REQUIRE(run.info(run.rival(0)).finished());
    player.aiAgent->forceBrake.reset();
    player.aiAgent->forceAccel.reset();
    const StartPositionGenerator road(*RaceGameCtx::instance->track);
    road.CreateStartPosition(run.race().finishDistance() - 500, 0.5f, true).Apply(player);
    run.Run(40);
    REQUIRE(run.race().raceEnded());
    CHECK(rival.positionOnTrack->distanceFromStart > player.positionOnTrack->distanceFromStart + 120);
}

TEST_CASE("who drives by beside a gate, or is put back on the road behind it, has passed it")
{
    for (const float beside : {0.0f, 20.0f, -20.0f})   // metres
    {
        INFO("beside the road's middle by ", beside);
        Started run(StageType::Race);
        RacerCar& player = *run.player().racerCar;
        // Put down 8 metres beyond the line and then moved sideways, he never drives through the
        // gate itself. A tenth of a second must do, so it is the distance along the road that
        // counts.
        run.Put(player, run.race().finishDistance() + 8, 0.5f);
        player.transform().SetPosition(player.transform().position() + player.transform().right() * beside);
        run.Run(0.1f);
        CHECK(run.race().raceEnded());
        CHECK(Result().finishRank == 1);
    }
}

TEST_CASE("a duel has no second place")
{
    Started run(StageType::Duel);
    run.Put(run.rival(0), run.race().finishDistance() - 10, 0.2f);
    run.PutPlayerBeforeFinish();
    run.Run(5);
    CHECK(Result().timeSpent > 0);
    // The player arrives 20 metres behind his rival and would be second in a race; in a duel he
    // gets no place, which is -1.
    CHECK(Result().finishRank == -1);
    CHECK(WhyRaceIsLost() == "Your rival was faster");
}

TEST_CASE("a knockout's gate takes out the last car when the last but one is through, and no other")
{
    for (const bool isPlayerLast : {false, true})
    {
        INFO("player last: ", isPlayerLast);
        Started run(StageType::Knockout);
        std::vector<RacerCarDroppedOutEvent> out;
        const Subscription heard = GlobalEventSystem<RacerCarDroppedOutEvent>::Subscribe([&](auto& event) { out.push_back(event); });
        const int rivals = run.race().racersCount() - 1;
        REQUIRE(run.mode<BaseRace>().totalCheckPointsCount() == rivals);
        // The gates divide the road evenly, one for each rival: with three rivals and a finish at
        // 3000 metres the first stands at 1000.
        const float gate = run.race().finishDistance() / float(rivals);
        RacerCar& last = isPlayerLast ? *run.player().racerCar : run.rival(1);
        float distance = gate;
        for (int i = 0; i < run.race().racersCount(); ++i)
            if (RacerCar& racer = *run.race().cars.GetRacerCar(i); &racer != &last)
                run.Put(racer, distance -= 25, i % 2 ? 0.2f : 0.8f);
        run.Put(last, gate - 200);
        run.Run(1.5f);
        CHECK(out.empty());                            // the leader is through
        // The last car is given nitro just before it is taken out, to see below that dropping out
        // switches it off.
        last.nitro->SetNitroCurrent(last.nitro->nitroMax());
        last.nitro->SetActivated(true);
        run.Run(8);
        REQUIRE(out.size() == 1);
        CHECK(out[0].racerCar == &last);
        CHECK(out[0].position == rivals + 1);
        CHECK(out[0].isPlayerCar == isPlayerLast);
        CHECK(run.race().activeRacersCount() == rivals);
        // A rival who is out leaves the race running; the player's own end is the end of the race.
        CHECK(run.race().raceEnded() == isPlayerLast);
        CHECK(WhyRaceIsLost() == (isPlayerLast ? "You were last at the gate" : ""));
        CHECK(!last.nitro->activated());
    }
}

TEST_CASE("a rival is taken out, with or without health left; whoever is alone has won")
{
    Started run(StageType::Race);
    std::vector<CarDroppedOutType> reasons;
    const Subscription heard = GlobalEventSystem<ViolatorCarDroppedOutEvent>::Subscribe([&](auto& event)
    {
        reasons.push_back(event.carDroppedOutType);
    });
    // Only two of the three get a health of their own, and the first then loses all of it. So the
    // reasons differ: damaged for the one without health left, neutralized for the one that has
    // some and for the one that has none to lose.
    for (const int i : {0, 1})
        run.rival(i).object().Add<CarHealth>().Set(*run.rival(i).baseCar, 100, 1);
    run.rival(0).Get<CarHealth>()->SetHealth(0);
    for (const int i : {0, 1, 2})
        run.mode<BaseRace>().EndRaceForRivalCar(run.rival(i));
    CHECK(reasons == std::vector{CarDroppedOutType::Damaged, CarDroppedOutType::Neutralized, CarDroppedOutType::Neutralized});
    // No rival is left, so the player wins without having reached the finish.
    run.race().EndRace();
    CHECK(Result().isCompletionSuccessful);
    CHECK(Result().finishRank == 1);
}

TEST_CASE("the time limit counts from the start of the race clock unless it is forced")
{
    Started run(StageType::SoloRace);
    TimeLimitedRace& mode = run.mode<TimeLimitedRace>();
    mode.SetTimeLimit(30, false);
    // Time already on the clock is taken off: at 0.5 seconds a limit of 30 leaves 29.5.
    CHECK(mode.GetPlayerTime() == doctest::Approx(30 - run.race().raceTime()));
    // Forced, the two seconds count from this moment: after 1.9 the race still runs, after 2.1 it
    // is over.
    mode.SetTimeLimit(2, true);
    run.Run(1.9f);
    CHECK(!run.race().raceEnded());
    run.Run(0.2f);
    CHECK(mode.isTimeOver());
    CHECK(run.race().raceEnded());
    CHECK(Result().finishRank == -1);
    const StageMetaVask& inTable = *BaseModel::GetById<StageMetaVask>(FirstStage(StageType::SoloRace));
    // The limit was set on the race's own copy of the stage. The entry in the table must keep its
    // time, or the next race would begin with this one's.
    CHECK(inTable.raceTimeSetup.goldTime != RaceGameCtx::instance->stageMeta->raceTimeSetup.goldTime);
}

TEST_CASE("a weak car loses time, but never that which it needs, nor a booster's or the help after losses")
{
    for (const StageType kind : {StageType::SoloRace, StageType::CleanRide})
    {
        INFO(ToString(kind));
        Started run(kind);
        StageMetaVask& stage = *RaceGameCtx::instance->stageMeta;
        const auto limit = [&](int missingPoints)
        {
            // The stage asks for a given number of points more than the car has, and OnStart works
            // out the time again from that.
            stage.requiredRating = Economy::GetOveralCarRating(36) + missingPoints;
            run.mode<TimeLimitedRace>().OnStart();
            return stage.raceTimeSetup.GetTime();
        };
        const int fitting = limit(0), weak = limit(30), weakest = limit(60);
        CHECK(weak < fitting);
        // Twice as many missing points take no more time away: the loss has reached its bound.
        CHECK(weakest == weak);

        BoostersManager& boosters = Service<BoostersManager>();
        const auto addsTime = [](const BoosterMetaVask& booster) { return booster.type == BoosterType::MoreTime; };
        const BoosterMetaVask& booster = *BaseModel::Get<BoosterMetaVask>(addsTime);
        boosters.SelectBooster(booster, true);
        BoostersManager::SwitchSelectedBoostersToActive();
        CHECK(limit(0) == fitting + int(booster.value));
        // The booster's time comes on top of the bounded limit. If it were added before, the bound
        // could swallow it.
        CHECK(limit(60) == weak + int(booster.value));
        // The service outlives the race, so an active booster would lengthen the limits of the
        // next kind as well.
        boosters.ClearActiveBoosters();

        Service<DifficultyCompensatorProxy>().coeffs.at(kind).Fail();
        const int help = int(DifficultyCompensatorProxy::CompensateRaceTime(RaceType::Race, stage));
        CHECK(help > 0);
        CHECK(limit(60) == weak + help);
    }
}

TEST_CASE("when the time is over for all, the player's end saves no rival")
{
    Started run(StageType::Race);
    run.Put(*run.player().racerCar, 300);              // he is asked first
    run.Step();
    TimeLimits limits(run.race());
    limits.Init(1, 0);
    // One update goes past the limit for all at once. The player's failure ends the race in the
    // midst of it, and the rivals that come after him still have to be failed.
    limits.Update(2);
    CHECK(run.race().raceEnded());
    CHECK(run.race().activeRacersCount() == 0);
}

TEST_CASE("a clean ride ends with the first touch of anything but the road")
{
    Started run(StageType::CleanRide);
    const auto touch = [&](int layer) { run.player().baseCar->CollisionEnterEvent.Raise({.layer = layer}); };
    // The road comes first, since after the touch of another car the race is over and nothing more
    // could be seen.
    touch(LayerRoad);
    CHECK(!run.race().raceEnded());
    touch(LayerTraffic);
    CHECK(run.race().raceEnded());
    CHECK(!Result().isCompletionSuccessful);
}

TEST_CASE("a drift race is won by its points")
{
    const struct { float share; bool wins; int rank; } cases[] = {{1, true, 1}, {0.8f, false, 2}, {0, false, -1}};
    for (const auto& c : cases)
    {
        INFO(c.share);
        Started run(StageType::Drift);
        // The points come in two events: with a target of 1000 and a share of 0.8 they are 400 +
        // 400 = 800, too few to win. The 9999 in totalPoints must not count, or every case would
        // win.
        const float half = c.share * float(run.mode<DriftRace>().targetPoints()) / 2;
        for (int i = 0; i < 2; ++i)
            run.player().driftController->DriftProgressEvent.Raise({.totalPoints = 9999, .currentFramePoints = half});
        run.PutPlayerBeforeFinish();
        run.Run(5);
        REQUIRE(run.race().raceEnded());
        CHECK(Result().isCompletionSuccessful == c.wins);
        CHECK(Result().finishRank == c.rank);
    }
}

TEST_CASE("through points: all of them win, and the first that is missed loses")
{
    for (const bool skips : {false, true})
    {
        INFO("skips: ", skips);
        Started run(StageType::Points, 37);            // a weaker car would have no time
        const std::vector<RacePointLocation>& all = RaceGameCtx::instance->stageMeta->racePoints;
        if (skips)
        {
            // The first point is passed by driving, and only then is the car set beyond the
            // second, so exactly one is gathered and one missed.
            run.Drive(200, [&] { return run.race().cars.GetPlayerDistance() > all[0].distance + 20; });
            run.Put(*run.player().racerCar, all[1].distance + 20);
        }
        run.Drive(200);
        CHECK(Result().isCompletionSuccessful == !skips);
        CHECK(Result().racePointsGathered == (skips ? 1 : int(all.size())));
    }
}

TEST_CASE("through points: who is put back on the road beyond a point has it")
{
    Started run(StageType::Points);
    // Four metres before the point and near the side of the road, so that the reset, not the
    // driving, carries him past it.
    run.Put(*run.player().racerCar, RaceGameCtx::instance->stageMeta->racePoints.front().distance - 4, 0.1f);
    REQUIRE(run.player().Get<CarResetToTrack>()->DoReset());
    run.Run(1);
    CHECK(!run.race().raceEnded());
    // The next point to come lies ahead of him, so the one he was carried past is no longer waited
    // for.
    CHECK(FindComponent<RacePointsManager>()->FindNearestRacePoint(0)->location.distance > run.race().cars.GetPlayerDistance());
}

TEST_CASE("another car takes the player's place in the middle of a race")
{
    Started run(StageType::Race);
    run.Run(3);
    const float distance = run.race().cars.GetPlayerDistance();
    REQUIRE(run.mode<BaseRace>().SpawnPlayer(3));
    run.race().cars.DespawnRivalCar(*run.race().cars.GetRivalCar(0));
    run.Run(0.1f);
    CHECK(RaceGameCtx::playerCarId() == 3);
    CHECK(run.race().cars.GetPlayerDistance() == doctest::Approx(distance).epsilon(0.01));
    // One rival was taken away, so three are left with the player. A fourth would mean that his
    // old car still counts as a racer.
    CHECK(run.race().racersCount() == 3);
    CHECK(run.race().GetPlayerCarRaceInfo()->position > 0);
}
