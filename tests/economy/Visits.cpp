// What is due on one server when the player looks in at another. That one may be a stranger's, who knows how to take it.
#include "economy/cars/CarServiceManager.h"
#include "engine/stores/Preferences.h"
#include "multiplayer/League.h"
#include "multiplayer/MpUserProfile.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include "timedevents/EventPlayer.h"
#include "timedevents/TimedEventSaveData.h"
#include <nlohmann/json.hpp>

namespace
{
using AnswerJson = nlohmann::json;

// The same player each time on the folder he is given. A test ends one of these, lets a visitor
// use the folder, and starts another that goes on from what was saved there.
struct EventPlayerAtHome : EventPlayer
{
    explicit EventPlayerAtHome(const TemporaryFolder& data)
        : EventPlayer(1, {.data = data.path, .autopilot = true, .editTables = ForgetRowsAfter<TimedEventMetaVask, 2>})
    {
    }
};

// The event is opened from the map's callback and not after the call, so that the map is there
// first. It takes any Customer, so visitor and home player come in by the same way.
void OpenEvent(Customer& player)
{
    WorldMapRootState::OpenWorldMap([] { WorldMapRootState::OpenTimedEvent(); });
    player.Run(10);
}

// On a server that changes whatever it says, and confirms no reward.
void VisitEvent(const TemporaryFolder& data, const std::function<void(AnswerJson& result)>& lie)
{
    // The server has a folder of its own, so it knows nothing of what happened at home. The folder
    // is declared before the server and so is removed only after the server is gone.
    const TemporaryFolder serverData;
    const ServerProgram server(serverData.path);
    Customer visiting({.data = data.path, .server = server.address()});
    visiting.network.forge = [&lie](std::string& answer)
    {
        // With exceptions off, a text that is no JSON gives a discarded value, which is no object.
        // Such an answer passes on unchanged, as does one without an object under "d".
        AnswerJson words = AnswerJson::parse(answer, nullptr, false);
        if (!words.is_object() || !words.contains("d") || !words["d"].is_object())
            return;
        lie(words["d"]);
        answer = words.dump();
    };
    // Both the lie and the refusal are in place before the restart, so that no early answer slips
    // through unchanged.
    visiting.network.Break(Trouble::Busy, "teConfirmRewardClaimed");
    visiting.Restart();
    visiting.Run(5);
    OpenEvent(visiting);
}
}

TEST_CASE("rewards of days to come, listed by another server, still come at home")
{
    const TemporaryFolder data;
    int64_t opensAt = 0;
    {
        EventPlayerAtHome early(data);
        // Ticks are divided into seconds, for which the event's turn is looked up. The block then
        // ends this player before the visitor takes up the same folder.
        opensAt = EventTurn::At(early.clocks.utcTicks / DateTime::TicksPerSecond)->opensAt;
    }
    VisitEvent(data, [opensAt](AnswerJson& result)
    {
        // Some answers wrap the event in "eventData" and others are the event itself. What has
        // neither days nor a state is no event and stays as it is.
        AnswerJson& event = result.contains("eventData") ? result["eventData"] : result;
        if (!event.is_object() || !event.contains("days") || !event.contains("state"))
            return;
        constexpr int64_t anHour = 3600, aWeek = 7 * 24 * anHour;
        // Eight weeks of three days make 24 false entries. An id is the opening hour times 100
        // plus the day: for opensAt 1700006400 that is hour 472224, so day 2 gets 47222402, and a
        // week (168 hours) later 47239202. If the list is absent, push_back makes the null into an
        // array.
        for (int week = 0; week < 8; ++week)
            for (int day = 0; day < 3; ++day)
                event["lastObtainedRewards"].push_back(
                    {{"rewardId", (opensAt + week * aWeek) / anHour % 10'000'000 * 100 + day}, {"reason", "DAY"}, {"dayId", day},
                     {"reward", {{"dropItems", {{{"stringId", "booster_rpm"}, {"count", 1}}}}}}});
    });
    EventPlayerAtHome home(data);
    home.Enter();
    home.WinStages(4);
    home.Run(2);
    // Exactly one: not withheld because the other server listed it as obtained, and not given
    // twice.
    CHECK(home.inventory().GetCount("container_11") == 1);
}

TEST_CASE("an event that has ended at home pays there by its own rates, whatever server comes next")
{
    const TemporaryFolder data;
    int coins = 0, gold = 0;
    {
        EventPlayerAtHome home(data);
        home.Enter();
        home.WinStages(5);
        // Taken before the event closes, so that all that comes on top is the pay for what was
        // left in it.
        coins = home.wallet().totalSoft(), gold = home.wallet().totalHard();
        // One second past the end, so that the next entry finds the event over. As the answer to
        // "teEnded" is lost, the closing stays unsettled in the save.
        home.Wait(double(home.event()->timeLeftStartedSeconds + 1));
        home.network.Break(Trouble::AnswerLost, "teEnded");
        home.Enter();
        home.Run(60);
        // Without an open closing the visit below would have nothing to spoil, and the test would
        // prove nothing.
        REQUIRE(Record<TimedEventSaveData>().closingEvent);
    }
    VisitEvent(data, [](AnswerJson& result)
    {
        // Both rates become 0, so an event settled by this server's rates would pay nothing and
        // the checks at the end would fail.
        if (result.contains("money"))
            result["money"]["exchangeRateEventHardToMainHard"] = result["money"]["exchangeRateEventSoftToMainSoft"] = 0;
    });
    Customer home({.data = data.path});
    home.Run(5);
    OpenEvent(home);
    CHECK(home.wallet().totalSoft() > coins);
    CHECK(home.wallet().totalHard() > gold);
}

TEST_CASE("a battle at home is paid there, its league keeps the chosen car and its event the gold, whatever is driven elsewhere")
{
    const TemporaryFolder serverData;
    const ServerProgram server(serverData.path);
    constexpr int fastCar = 5;                         // for who has points
    const TemporaryFolder data;
    {
        LeaguePlayer home({.data = data.path, .autopilot = true});
        CarServiceManager::TrySetCarPurchased(fastCar, true);
        home.Battle(70);
        // Written straight into the home server's table, and before Enter, so that the entry
        // already answers with the points the car needs.
        home.OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = 500 WHERE account > 0"); });
        REQUIRE(home.Enter().answer);
        home.manager().playerProfile().SetCar(fastCar);
        REQUIRE(home.Start().answer);
        home.Later(70);
        // Broken only after the start has been answered: the battle exists, and just its finish
        // gets no answer. That leaves the race unpaid on the player's side.
        home.network.Break(Trouble::AnswerLost, "mpFinishBattle");
        home.Claim(70, home.MadeUpRun(70));
        REQUIRE(home.Results().error);
        Record<TimedEventSaveData>().boughtGold = {{100, "paid"}};
        // Saved by hand, since the record was changed directly and the next players read it from
        // the folder.
        Record<TimedEventSaveData>().Save();
    }
    {
        LeaguePlayer visiting({.data = data.path, .autopilot = true, .server = server.address()});
        // Both records belong to the server they came from. Here they must be empty, or this
        // server would be asked to pay for a battle and gold it never saw.
        CHECK(MultiplayerSaveData::Get().unpaidRace.empty());
        CHECK(Record<TimedEventSaveData>().boughtGold.empty());
        REQUIRE(visiting.Enter().answer);
        REQUIRE(visiting.Start().answer);
        CHECK(visiting.manager().playerProfile().carId() != fastCar);
    }
    LeaguePlayer home({.data = data.path, .autopilot = true});
    // Read before Enter, as the unpaid race is settled from there on.
    const int coins = home.coins();
    REQUIRE(home.Enter().answer);
    home.Run(2);
    CHECK(home.coins() > coins);
    CHECK(home.manager().playerProfile().carId() == fastCar);
    CHECK(MultiplayerSaveData::Get().unpaidRace.empty());
    CHECK(Record<TimedEventSaveData>().boughtGold.size() == 1);
}

TEST_CASE_FIXTURE(Customer, "a car that was won with odd parts can get all others")
{
    constexpr int car = 6;
    TimedEventEventCarProfile won;
    won.carId = car;
    won.upgrades = {{car, "Locked", "Turbo", 2, 0}, {1, "InProcess", "Ecu", 3, 1e9f}, {car, "Installed", "Exhaust", 99, 0}};
    // The drawings come in the same reward as the car, so that there is something to be handed out
    // beside the odd parts.
    const DropReward drawings = DropReward::Create(0, 0, 0, {{InventoryIDs::GetCarDrawingStringId(car), 1000}});
    TimedEventManager::AddEventEndedReward(drawings, &won);
    REQUIRE(CarServiceManager::IsCarOwned(car));
    Run(2);
    // A part that is not installed leaves the level below it: Turbo 2, locked, gives 1, and Ecu 3,
    // in process, gives 2, although it names another car. Exhaust 99 is cut to the highest level,
    // 5.
    const struct { UpgradeName kind; int level; } installed[] = {
        {UpgradeName::Turbo, 1}, {UpgradeName::Ecu, 2}, {UpgradeName::Exhaust, 5},
    };
    UpgradeService& parts = Service<UpgradeService>();
    for (const auto& [kind, level] : installed)
    {
        CAPTURE(ToString(kind));
        CHECK(parts.GetInstalledUpgradeLevel(car, kind) == level);
        // Level 5 has no successor. Below it the next one must be unlocked, here Turbo 2 and Ecu
        // 3, or the player could never go on.
        CHECK((level == 5 || parts.IsUpgradeState(car, kind, level + 1, CarUpgradeState::Unlocked)));
    }
}
