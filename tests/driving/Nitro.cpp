// Nitro, and the risky driving that pays it: drifts and tricks.
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCarExtras.h"
#include "driving/TestRace.h"
#include "driving/nitro/TrickDetector.h"
#include "race/RaceEvents.h"
#include <doctest/doctest.h>

namespace
{
// A race with one player car at 30 m/s, built anew for each test that uses it. The order of the
// members matters: car and nitro are references taken from player, which must exist before them.
struct Player : TestRace
{
    PlayerCar& player = AddRacer<PlayerCar>(0, 50, 30);
    BaseCar& car = *player.baseCar;
    CarNitro& nitro = *player.racerCar->nitro;

    // The nose points so many degrees to the left of the course.
    void Slide(float speedKPH, float slip)
    {
        // Writes the state directly and runs no physics, so speed and angle are exact. The nose
        // stays on Forward and the course is turned away from it: 100 km/h with a slip of 30 gives
        // a velocity of 27.8 m/s, 30 degrees off the nose.
        car.state.speedMPS = speedKPH / 3.6f;
        car.state.velocity = AngleAxis(slip, Up) * Forward * car.state.speedMPS;
        car.state.front = Forward;
        car.state.up = Up;
    }
};
}

TEST_CASE_FIXTURE(Player, "nitro is lit from a half full store on, and burns down")
{
    int toggles = 0;
    float burned = 0;
    const Subscription toggled = nitro.NitroToggleChangedEvent.Subscribe([&toggles](CarNitro&) { ++toggles; });
    const Subscription burning = nitro.NitroBurnedEvent.Subscribe([&burned](float amount) { burned += amount; });
    // Without recovery, burning is all that changes the store, and the sums below come out even.
    nitro.recoverySpeed = 0;

    nitro.SetNitroCurrent(49);
    player.ApplyInputControl(0, 1, 0, 0, true, true, 0);
    CHECK_FALSE(nitro.activated());
    nitro.SetNitroCurrent(50);
    // Only the first of the three calls asks for nitro. The other two stand for a released button
    // and must neither switch it off nor raise the event again.
    for (int i = 0; i < 3; ++i)
        player.ApplyInputControl(0, 1, 0, 0, true, i == 0, 0);       // letting go does not switch it off
    CHECK(nitro.activated());
    CHECK(toggles == 1);

    Run(2);
    // From 50 to 10 in two seconds means 20 per second. The remaining 10 last for half a second,
    // so within the next second the nitro goes out by itself.
    CHECK(nitro.nitroCurrent() == doctest::Approx(10).epsilon(0.01));
    Run(1);
    CHECK_FALSE(nitro.activated());
    CHECK(nitro.nitroCurrent() == 0);
    CHECK(toggles == 2);
    // The amounts told add up to what was in the store, so the last one is no more than what was
    // left.
    CHECK(burned == doctest::Approx(50).epsilon(0.01));
}

TEST_CASE_FIXTURE(Player, "what comes into the nitro store")
{
    // The booster multiplies what comes in: 10 with a booster of 2 turns 20 into 40. The store is
    // capped at 100, so 95 and 20 more do not make 115.
    const struct { std::string name; float before, amount, booster; bool finished; float after; } cases[] = {
        {"a trick",                        20, 10, 1, false, 30},
        {"with a booster",                 20, 10, 2, false, 40},
        {"more than there is room for",    95, 10, 2, false, 100},
        {"after the finish it is frozen",  20, 10, 1, true,  20},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        nitro.SetNitroCurrent(c.before);
        nitro.booster = c.booster;
        // A finish time of 0 means that the racer is still on his way. The list is replaced in
        // each case, so a finish does not carry over to the next.
        context.racers = {{.racerCar = player.racerCar, .finishTime = c.finished ? 60.0f : 0.0f}};
        nitro.AddNitro(c.amount, false);
        CHECK(nitro.nitroCurrent() == c.after);
    }
}

TEST_CASE_FIXTURE(Player, "perks scale the car as it was built, also after it copied another engine")
{
    using Perk = CarPerks::Perk;
    using Param = CarPerks::Param;
    CarPerks& perks = *player.racerCar->perks;
    // Taken once and read again after each change below, so it must show the present grip of the
    // car's wheel and not that of this moment.
    const Wheel wheel = car.car->GetWheel(WheelIndex::FrontLeft);
    const float torque = car.car->engineMaxTorque(), grip = wheel.frictionMultiplier();
    // Sets the values of two perks, then which of them are active, and lets Apply work them into
    // the car. Both touch the front grip, but only the power-up touches the torque.
    const auto apply = [&](float boosterGrip, bool power)
    {
        perks.SetPerkParamValue(Perk::Booster, Param::FrictionMultiplierFront, boosterGrip);
        perks.SetPerkParamValue(Perk::CopPowerUp, Param::Torque, 2.5f);
        perks.SetPerkParamValue(Perk::CopPowerUp, Param::FrictionMultiplierFront, 1.2f);
        perks.SetPerkActive(Perk::Booster, true);
        perks.SetPerkActive(Perk::CopPowerUp, power);
        perks.Apply(false);
    };
    apply(1.6f, true);
    CHECK(car.car->engineMaxTorque() == doctest::Approx(torque * 2.5f));
    // Perks on the same value multiply: 1.2 times 1.6 makes 1.92 times the grip as built.
    CHECK(wheel.frictionMultiplier() == doctest::Approx(grip * 1.2f * 1.6f));

    const RivalCar& other = AddRacer<RivalCar>(2, 20, 30);
    // If a copy took the car as it is now for the car as built, the factors would pile up: 1.92
    // would become 3.69 after one round. Three rounds make sure that it does not.
    for (int i = 0; i < 3; ++i)                        // police cars do so with each new target
        player.racerCar->CopyBasePowerFrom(*other.racerCar);
    CHECK(wheel.frictionMultiplier() == doctest::Approx(grip * 1.2f * 1.6f));
    CarDesc changed = car.car->GetCarDesc();
    changed.frontTyre.width = 245;
    car.car->SetCarDesc(changed);                      // nor do other tyres wipe them
    CHECK(wheel.frictionMultiplier() == doctest::Approx(grip * 1.2f * 1.6f));
    // The perk is still active, so the new limit must be scaled as well: 7400 times 1.05 is 7770.
    // The description still gives the plain 7400, which is what allows it to be read, changed and
    // set again without scaling twice.
    perks.SetPerkParamValue(Perk::CopPowerUp, Param::RevLimiter, 1.05f);
    perks.Apply(false);
    changed.engine.revLimiter = 7400;
    car.car->SetCarDesc(changed);
    CHECK(car.car->engineRevLimiter() == doctest::Approx(7770));
    CHECK(car.car->GetCarDesc().engine.revLimiter == 7400);
    // A grip factor of 1 and no power-up must lead back to the values read at the start, with
    // nothing left over from the perks.
    apply(1, false);
    CHECK(wheel.frictionMultiplier() == doctest::Approx(grip));
    CHECK(car.car->engineMaxTorque() == doctest::Approx(torque));
}

// Drifts

TEST_CASE_FIXTURE(Player, "what a drift pays")
{
    DriftController& drift = *player.driftController;
    struct Phase { float seconds, speed, slip; };
    // The pay rises with the length of the drift: 10 per second for the first two seconds, 20 in
    // the third, 30 in the fourth. So 3.5 seconds make 10 + 10 + 20 + 15 = 55. Half a second
    // straight pays nothing but does not end the drift, hence 2.5 and 0.3 seconds make 10 + 10 +
    // 16 = 36. A combo needs the other side and a long enough slide before it: 2.5 seconds will
    // do, 1.5 will not.
    const struct { std::string name; std::vector<Phase> phases; float nitro; int combos; } cases[] = {
        {"three and a half seconds",             {{3.5f, 100, 30}},                                 55, 0},
        {"no more slip than in any bend",        {{3, 75, 14}},                                     0,  0},
        {"fast cars slide from 10 degrees on",   {{1, 150, 11}},                                    10, 0},
        {"too slow",                             {{3, 29, 40}},                                     0,  0},
        {"backwards",                            {{3, 100, 170}},                                   0,  0},
        {"to the other side in time",            {{2.5f, 100, 30}, {0.5f, 100, 0}, {0.3f, 100, -30}}, 36, 1},
        {"changed sides too early",              {{1.5f, 100, 30}, {0.5f, 100, 0}, {0.3f, 100, -30}}, 18, 0},
        {"to the same side again",               {{2.5f, 100, 30}, {0.5f, 100, 0}, {0.3f, 100, 30}},  36, 0},
    };
    constexpr float frame = 0.01f;
    for (const auto& c : cases)
    {
        INFO(c.name);
        // The cases share one controller. Switching it off and on, and clearing the reward, keeps
        // the drift of one case out of the next.
        drift.SetEnabled(false);
        drift.SetEnabled(true);
        drift.ResetCurrentTickReward();
        // The half is there for rounding: 3.5 / 0.01 may come out just below 350 as a float, and
        // cutting it off would lose a frame.
        for (const Phase& phase : c.phases)
            for (int i = 0; i < int(phase.seconds / frame + 0.5f); ++i)
            {
                Slide(phase.speed, phase.slip);
                drift.Watch(frame);
            }
        CHECK(std::abs(drift.currentReward() - c.nitro) < 0.6f);       // a frame belongs to one second or the next
        CHECK(drift.currentFrameNitroBonus == doctest::Approx(drift.currentReward()));
        CHECK(drift.numCombo() == c.combos);
    }
}

TEST_CASE_FIXTURE(Player, "a drift is completed when it ends, unless the car hits something")
{
    DriftController& drift = *player.driftController;
    float completed = 0;
    int failed = 0;
    const Subscription end = drift.DriftCompletedEvent.Subscribe([&completed](float nitro, float) { completed += nitro; });
    const Subscription fail = drift.DriftFailedEvent.Subscribe([&failed](auto) { ++failed; });
    const auto watch = [&](float seconds, float slip)
    {
        for (float time = 0; time < seconds; time += 0.02f)
        {
            Slide(100, slip);
            drift.Watch(0.02f);
        }
    };
    watch(1, 30);
    // Long enough for the drift to count as over. The half second between two slides in the test
    // above was not.
    watch(2.2f, 0);
    CHECK(completed == doctest::Approx(10).epsilon(0.05));

    watch(1, 30);
    // The second drift has earned about 10 by now, but a hit makes it fail, so the completed sum
    // stays where it was.
    drift.OnCollisionEnter({.layer = LayerTraffic});
    watch(0.5f, 30);
    drift.OnCollisionExit({});
    // Sliding does not count for about four seconds after the contact has ended: after 3.9 there
    // is no drift yet, after 4.1 there is.
    watch(3.9f, 30);
    CHECK(failed == 1);
    CHECK_FALSE(drift.isDrift());
    CHECK(completed == doctest::Approx(10).epsilon(0.05));
    watch(0.2f, 30);
    CHECK(drift.isDrift());
}

// Tricks

namespace
{
// Adds a trick detector to the player and collects what it pays. The cars beside him are reported
// by hand, so a test decides to the hundredth of a second how long they are there.
struct Tricks : Player
{
    // The tests reckon with the default values, whatever the game is tuned to. This comes before
    // the detector, so that it is built with the defaults already in place.
    const GlobalParams::TrickParams tuned = std::exchange(GlobalParams::current.tricks, {});
    TrickDetector& tricks = TrickDetector::AddTo(*player.racerCar);
    std::vector<float> completed;                      // nitro of each trick
    float slipStream = 0;
    // The handlers write to completed and slipStream. Standing after them, the subscriptions are
    // made later and destroyed earlier than what they use.
    Subscription onCompleted = tricks.TrickCompletedEvent.Subscribe([this](const TrickInfo& trick) { completed.push_back(trick.finalNitro()); });
    Subscription onSlipStream = tricks.SlipStreamTrickEvent.Subscribe([this](const TrickInfo&, float nitro) { slipStream += nitro; });

    // The parameters are global, so the tuned ones must be back before the next test.
    ~Tricks() { GlobalParams::current.tricks = tuned; }

    void Watch(float seconds, float speedKPH = 120)
    {
        for (int i = 0; i < int(seconds / 0.01f + 0.5f); ++i)
        {
            Slide(speedKPH, 0);
            tricks.Watch(0.01f);
        }
    }
    // Has a car at the left side for the given time and then lets it go. The tenth of a second
    // after that gives the detector time to finish the trick, and is part of the pause before the
    // next pass.
    void Pass(BaseCar& other, float seconds, float speedKPH = 120)
    {
        tricks.DoOnCarAdded(other, TrafficTrigger::AtLeftSide);
        Watch(seconds, speedKPH);
        tricks.DoOnCarRemoved(other, TrafficTrigger::AtLeftSide);
        Watch(0.1f, speedKPH);
    }
};
}

TEST_CASE_FIXTURE(Tricks, "passing traffic closely pays more from car to car")
{
    for (int i = 0; i < 4; ++i)
        Pass(AddTraffic(0, 100 + 20 * float(i), 20), 0.55f);
    CHECK(completed.size() == 4);
    // A chain pays 1, 3 and then 7 times the 0.3 of a single trick. The fourth car pays no more
    // than the third.
    const float expected[] = {0.3f, 0.9f, 2.1f, 2.1f};
    for (size_t i = 0; i < completed.size(); ++i)
        CHECK(completed[i] == doctest::Approx(expected[i]));
    Watch(1.1f);                                       // too late for the chain
    Pass(AddTraffic(0, 200, 20), 0.55f);
    CHECK(completed.back() == doctest::Approx(0.3f));
}

TEST_CASE_FIXTURE(Tricks, "what is no trick")
{
    BaseCar& traffic = AddTraffic(0, 100, 20);
    // The two passes that fail do not use the car up: it still pays at the third.
    Pass(traffic, 0.4f);                               // too short
    Pass(traffic, 1, 79);                              // too slow
    CHECK(completed.empty());
    Pass(traffic, 0.6f);
    Pass(traffic, 0.6f);                               // a car pays once
    CHECK(completed.size() == 1);

    // Another car is needed here, as the first has paid already and would prove nothing about the
    // collision.
    BaseCar& second = AddTraffic(0, 150, 20);
    car.CollisionEnterEvent.Raise({});
    Pass(second, 0.6f);
    car.CollisionExitEvent.Raise({});
    Pass(second, 0.8f);                                // still shaken
    CHECK(completed.size() == 1);
    // With the 0.9 seconds since the contact ended, the next pass begins after 3.9 seconds, and
    // then the same car pays.
    Watch(3);
    Pass(second, 0.8f);
    CHECK(completed.size() == 2);
}

TEST_CASE_FIXTURE(Tricks, "a car that is taken off the road still pays, and counts anew when it comes back")
{
    BaseCar& traffic = AddTraffic(0, 100, 20);
    tricks.DoOnCarAdded(traffic, TrafficTrigger::AtRightSide);
    Watch(0.3f);
    // The same object leaves the road and returns while it is beside the player, and no removal is
    // reported for it. At the first check 0.6 seconds have passed since it first came, but 0.3
    // since it came back, so one trick has paid. Another 0.3 seconds later the second has its time
    // too.
    traffic.object().Send(&ISpawned::OnDespawn);
    traffic.object().Send(&ISpawned::OnSpawn);
    tricks.DoOnCarAdded(traffic, TrafficTrigger::AtRightSide);
    Watch(0.3f);
    CHECK(completed.size() == 1);
    Watch(0.3f);
    CHECK(completed.size() == 2);
}

TEST_CASE_FIXTURE(Tricks, "the slipstream of a rival pays while it lasts")
{
    BaseCar& rival = *AddRacer<RivalCar>(0, 60, 30).baseCar;
    tricks.DoOnCarAdded(rival, TrafficTrigger::AtFront);
    Watch(0.5f);
    CHECK(slipStream == 0);
    // Nothing is paid in the first half second, and about 0.3 by the end of 1.5 seconds. The sum
    // stands still as soon as the rival is no longer in front.
    Watch(1);
    CHECK(slipStream == doctest::Approx(0.3f).epsilon(0.05));
    tricks.DoOnCarRemoved(rival, TrafficTrigger::AtFront);
    Watch(1);
    CHECK(slipStream == doctest::Approx(0.3f).epsilon(0.05));
}

TEST_CASE_FIXTURE(Player, "overtaking a car closely on the road fills the nitro")
{
    // Here the whole way is tested, from real driving to the store. The fixture is the plain
    // Player, so the tuned parameters apply. The parts are added by hand and told that they have
    // spawned before the race start is announced.
    TrickDetector::AddTo(*player.racerCar);
    player.object().Add<CarNitroRecovery>().OnSpawn();
    player.object().Add<PlayerCarGlobalEvents>().OnSpawn();
    int tricks = 0;
    const Subscription told = GlobalEventSystem<PlayerCarTrickCompletedEvent>::Subscribe([&tricks](const auto&) { ++tricks; });
    GlobalEventSystem<RaceStartedEvent>::Raise({});
    nitro.recoverySpeed = 0;
    nitro.SetNitroCurrent(0);

    // The AI takes the wheel and is held to a straight line, so that the car passes close to the
    // traffic without steering away from it.
    player.isDrivenByAI = true;
    CarUtils::SetControlAsPlayer(car);
    car.SetSpawnPosition({1, 0, 50}, {}, {0, 0, 32});
    car.aiAgent->lockToForward = true;
    // The gap is 20 m and the player 12 m/s faster, so he is level after less than two seconds and
    // well past after four.
    AddTraffic(2, 70, 20);
    Run(4);
    CHECK(tricks == 1);
    // Recovery is off and the store began empty, so one side trick at its base reward is all that
    // may be in it.
    CHECK(nitro.nitroCurrent() == doctest::Approx(GlobalParams::instance().tricks.trickSideClose.baseRewardNitro));
}
