// Races in which the rivals have to be stopped.
#include "data/texts/LocDB.h"
#include "driving/CarHealth.h"
#include "driving/CarResetToTrack.h"
#include "engine/physics/Physics.h"
#include "engine/render/Effects.h"
#include "engine/sound/Sound.h"
#include "race/RaceEvents.h"
#include "race/RaceSummary.h"
#include "race/StandInDriver.h"
#include "race/WholeRace.h"
#include "raceui/RaceTexts.h"
#include <doctest/doctest.h>

namespace
{
constexpr int kestrel = 37;

// The fixture notes in stopped, in the order of events, how the rivals went out, and has already
// driven five seconds when a case begins. The subscription is made before the constructor's body
// runs, so those five seconds are heard too. Keep news below stopped: members are destroyed in
// reverse, so the listener goes before the string it appends to.
struct Pursuit : WholeRace
{
    std::string stopped;                               // a letter for each rival: damaged or neutralised
    Subscription news = GlobalEventSystem<ViolatorCarDroppedOutEvent>::Subscribe([this](const ViolatorCarDroppedOutEvent& event)
    {
        stopped += event.carDroppedOutType == CarDroppedOutType::Damaged ? 'D' : 'N';
    });

    explicit Pursuit(StageType kind = StageType::Elimination, int seed = 1) : WholeRace(FirstStage(kind), seed, kestrel) { Drive(5); }

    RivalCar& Rival(size_t index) { return *race().cars.rivals.at(index); }
    bool Ends(float seconds) { return RunUntil([this] { return race().raceEnded(); }, seconds); }
};
}

// One rival is wrecked, one is brought to a standstill and the last is wrecked, which gives the
// letters D, N and D in that order.
TEST_CASE_FIXTURE(Pursuit, "the last rival that is stopped wins the pursuit, by damage or by standing")
{
    REQUIRE(race().cars.rivals.size() == 3);
    Rival(2).Get<CarHealth>()->damageType = CarHealth::DamageType::None;           // whatever he runs into
    Rival(0).Get<CarHealth>()->SetHealth(0);
    // The touch is slight, but it puts the standstill that follows down to the player; a rival who
    // gets stuck without him is put back on the road and does not count.
    Rival(1).baseCar->CollisionEnterEvent.Raise({.object = player().object(), .relativeVelocity = Forward * 2.0f});
    Rival(1).baseCar->aiAgent->forceBrake = 1;
    Rival(1).baseCar->aiAgent->forceAccel = 0;
    REQUIRE(RunUntil([this] { return stopped.size() == 2; }, 20));
    Run(5);                                            // who stands is told of once
    CHECK_FALSE(race().raceEnded());
    // Nothing runs between this blow and the next check, so the race must end within the call.
    Rival(2).Get<CarHealth>()->SetHealth(0);
    REQUIRE(race().raceEnded());
    CHECK(stopped == "DND");
    CHECK(RaceSummary::current->isCompletionSuccessful);
    CHECK(RaceSummary::current->finishRank == 1);
    CHECK(errors == 0);
}

TEST_CASE("who lies on his roof in a pursuit is out, police or not")
{
    const auto throwOver = [](BaseCar& car)
    {
        // The roll is multiplied on the right, so the car turns about its own length and keeps its
        // heading; the lift by Up gives it room to come down on its roof.
        const Transform& place = car.transform();
        car.SetSpawnPosition(place.position() + Up, place.rotation() * Euler(0, 0, 180), {});
    };
    for (const StageType kind : {StageType::Elimination, StageType::Police})
    {
        INFO(ToString(kind));
        Pursuit run(kind);
        BaseCar& player = *run.player().baseCar;
        player.aiAgent->forceBrake = 1;                // he comes nowhere near
        player.aiAgent->forceAccel = 0;
        run.Run(8);
        throwOver(*run.Rival(2).baseCar);
        CHECK(run.RunUntil([&] { return run.stopped == "N"; }, 6));
        throwOver(player);
        REQUIRE(run.Ends(7));
        CHECK(WhyRaceIsLost() == LocDB::Get("#ui_race_lost_roof"));
        CHECK(run.stopped == "N");
    }
}

// The body runs once for each subcase, with a new fixture every time, and the checks below the
// subcases hold for all four ways to lose. Only being at the line first has a reason of its own,
// hence the change to why.
TEST_CASE_FIXTURE(Pursuit, "a pursuit is lost")
{
    const char* why = "#ui_race_lost_escaped";
    SUBCASE("when a rival gets to the line")
    {
        Rival(0).Get<CarHealth>()->SetHealth(0);
        player().baseCar->aiAgent->maxThrottle = 0.05f;
    }
    SUBCASE("by waiting for the rivals to stop by themselves")
    {
        player().baseCar->aiAgent->forceBrake = 1;
        player().baseCar->aiAgent->forceAccel = 0;
    }
    SUBCASE("by following them at leisure")
    {
        player().Get<StandInDriver>()->usesNitro = false;
        player().baseCar->aiAgent->maxThrottle = 0.6f;
    }
    SUBCASE("by being at the line before them")
    {
        const StartPositionGenerator road(*RaceGameCtx::instance->track);
        // Ten short of the finish, the player crosses it while the rivals are still on their way.
        road.CreateStartPosition(race().finishDistance() - 10, 0.5f).Apply(*player().baseCar);
        why = "#ui_race_lost_ahead";
    }
    REQUIRE(Ends(400));
    CHECK_FALSE(RaceSummary::current->isCompletionSuccessful);
    CHECK(RaceSummary::current->finishRank == -1);
    CHECK(race().GetPlayerCarRaceInfo()->failed);
    CHECK(WhyRaceIsLost() == LocDB::Get(why));

    // Hits of this force by the player stop a rival while the race runs. The copy is taken first,
    // as the letters before the end differ between the subcases.
    const std::string stoppedInTime = stopped;
    for (const Ref<RivalCar>& rival : race().cars.rivals)
        rival->baseCar->CollisionEnterEvent.Raise({.object = player().object(), .relativeVelocity = Forward * 90.0f});
    CHECK(stopped == stoppedInTime);                   // it is decided
}

TEST_CASE("no rival drops out of a pursuit by himself, however far away the player waits")
{
    constexpr int hills = 500609, plain = 500409, police = 500508;
    for (const int stage : {hills, plain, police})
    {
        INFO(stage);
        WholeRace run(stage, 11, kestrel);
        std::string stopped;
        const auto news = GlobalEventSystem<ViolatorCarDroppedOutEvent>::Subscribe([&](const auto&) { stopped += 'x'; });
        // The condition doubles as a hook: each time it is asked, it puts the brake on again
        // before it looks whether the race is over.
        REQUIRE(run.RunUntil([&]
        {
            run.player().baseCar->aiAgent->forceBrake = 1;         // each time, since the start gives him the wheel anew
            run.player().baseCar->aiAgent->forceAccel = 0;
            return run.race().raceEnded();
        }, 600));
        CHECK(stopped == "");
        CHECK_FALSE(RaceSummary::current->isCompletionSuccessful);
    }
}

TEST_CASE_FIXTURE(Pursuit, "a rival who gets stuck without the player, or is hit by others, drives on")
{
    RivalCar& rival = Rival(2);
    const CarHealth& health = *rival.Get<CarHealth>();
    // The hit is as hard as those that wreck a rival elsewhere, but it comes from another rival,
    // so it costs no health.
    rival.baseCar->CollisionEnterEvent.Raise({.object = Rival(1).object(), .relativeVelocity = Forward * 90.0f});
    CHECK(health.health() == health.maxHealth());
    player().baseCar->aiAgent->forceBrake = 1;         // he comes nowhere near
    player().baseCar->aiAgent->forceAccel = 0;
    bool isPutBack = false;
    const Subscription help = rival.Get<CarResetToTrack>()->PutBackEvent.Subscribe([&] { isPutBack = true; });
    Run(10);                                           // a hit just before would count
    rival.baseCar->aiAgent->forceBrake = 1;
    rival.baseCar->aiAgent->forceAccel = 0;
    CHECK(RunUntil([&] { return isPutBack; }, 20));
    CHECK(stopped == "");
}

TEST_CASE_FIXTURE(Pursuit, "a damaged rival's smoke does not hide him from who hunts him")
{
    RivalCar& rival = Rival(0);
    // One point of health left is enough damage for smoke and still keeps him in the race.
    rival.Get<CarHealth>()->SetHealth(1);
    Run(2);
    const SceneObject* smoke = rival.object().FindInChildren("engine smoke(Clone)");
    REQUIRE(smoke);
    const std::vector<Particle>& puffs = smoke->Get<ParticleSystem>()->particles();
    // Counts a puff that lies within a metre of the line from the rival's origin to an eye 25
    // behind and 2.2 above, in the rival's own space. Ten metres behind him that line is 2.2 * 10
    // / 25 = 0.88 high.
    const auto hides = [&](const Particle& puff)
    {
        constexpr float eyesBehind = 25, eyesAbove = 2.2f, nearby = 1;     // metres
        const Vector3 place = rival.transform().PointFromWorld(puff.position);
        return place.z < 0 && place.z > -eyesBehind && Length(Vector2(place.x, place.y - eyesAbove * -place.z / eyesBehind)) < nearby;
    };
    // Without a fair number of puffs the next check would pass for want of smoke.
    CHECK(puffs.size() > 10);
    CHECK(std::ranges::count_if(puffs, hides) < 10);
}

TEST_CASE("who is rammed before the start can still be stopped after it")
{
    WholeRace run(FirstStage(StageType::Elimination), 1, kestrel);
    REQUIRE(run.RunUntil([&] { return !run.race().cars.rivals.empty(); }, 10));
    RivalCar& rival = *run.race().cars.rivals[0];
    const auto ram = [&] { rival.baseCar->CollisionEnterEvent.Raise({.object = run.player().object(), .relativeVelocity = Forward * 90.0f}); };
    REQUIRE_FALSE(run.race().raceStarted());
    // This first ram must leave him in the race: the same blow after the start still has to put
    // him out, and does so at once.
    ram();
    REQUIRE(run.RunUntil([&] { return run.race().raceStarted(); }, 20));
    CHECK_FALSE(RaceGameCtx::IsCarFinished(*rival.racerCar));
    ram();
    CHECK(RaceGameCtx::IsCarFinished(*rival.racerCar));
}

TEST_CASE("the police car's siren grows urgent near a rival, and ends with the race")
{
    Pursuit run(StageType::Police);
    // The Ref is empty once the sound source is destroyed, which is what the last check looks for;
    // it is also asked before each look at the clip.
    const Ref<SoundSource> siren = run.player().object().FindInChildren("SirenAudioSource")->Get<SoundSource>();
    CHECK(run.RunUntil([&] { return siren && siren->clip == LoadResource<SoundClip>("Sounds/Police/Trill"); }, 60));
    CHECK(siren->IsPlaying());
    REQUIRE(run.Ends(200));
    run.Run(3);
    CHECK_FALSE(siren);
}

TEST_CASE("the autopilot wins most pursuits by ramming")
{
    int wins = 0;
    for (const StageType kind : {StageType::Police, StageType::Elimination})
        for (const int seed : {1, 2, 3})
        {
            Pursuit run(kind, seed);
            REQUIRE(run.Ends(200));
            wins += RaceSummary::current->isCompletionSuccessful;
        }
    CHECK(wins >= 4);
}

TEST_CASE("who falls off the road in a pursuit, however often, is soon back on it, and finds those he hunts")
{
    for (const StageType kind : {StageType::Police, StageType::Elimination})
    {
        INFO(ToString(kind));
        Pursuit run(kind);
        BaseCar& car = *run.player().baseCar;
        // This refers to the car's live position, so what is read after the drive is current.
        const PositionOnTrack& road = *car.positionOnTrack;
        for (int i = 0; i < 4; ++i)
            car.Get<CarResetToTrack>()->DoReset();
        car.SetSpawnPosition(road.basisOrigin + road.basisRight * 40.0f - Up * 30.0f, {}, {});
        run.Drive(15);
        CHECK(std::abs(road.acrossTrackSpline) < road.trackItem->GetRoadWidth() / 2);
        const RacerCarRaceInfo& ahead = *run.race().GetRaceInfo(*run.race().cars.GetRivalCar(0)->racerCar);
        CHECK(run.RunUntil([&] { return ahead.distanceFromStart() - run.race().cars.GetPlayerDistance() < 60; }, 60));
    }
}

TEST_CASE("who has not touched the wheel wrecks nobody, however hard his car runs into them")
{
    WholeRace run(FirstStage(StageType::Elimination), 1, kestrel);
    PlayerCar::isDrivenByAI = false;
    REQUIRE(run.RunUntil([&] { return run.race().raceStarted(); }, 20));
    run.Run(0.1f);
    RivalCar& rival = *run.race().cars.rivals[0];
    const auto ram = [&] { rival.baseCar->CollisionEnterEvent.Raise({.object = run.player().object(), .relativeVelocity = Forward * 90.0f}); };
    const CarHealth& health = *rival.Get<CarHealth>();
    ram();
    ram();
    // Two hits that would each wreck a rival leave him exactly half his health as long as the
    // player has not steered.
    CHECK(health.health() == health.maxHealth() / 2);
    // One key press counts as touching the wheel, and the next hit is fatal.
    run.Type("leftArrow");
    run.Run(0.1f);
    ram();
    CHECK(RaceGameCtx::IsCarFinished(*rival.racerCar));
}
