// Friends on one server, one of them with two computers.
#include "account/SyncManager.h"
#include "core/TimeTracker.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "engine/Random.h"
#include "multiplayer/League.h"
#include "persistence/Player.h"
#include "raceui/RaceStates.h"
#include "server/Visitor.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"
#include "store/Store.h"
#include <nlohmann/json.hpp>

namespace
{
// The numbers come from static services of the running game, so Now() needs a living game. A kept
// copy outlives it and can be compared at the next start, even on another computer.
struct Figures
{
    int experience = 0, coins = 0, races = 0;

    static Figures Now()
    {
        return {SyncedPlayer::experience(), MoneyManager::main().totalSoft(), Statistics::saves().totalRacesFinished};
    }
};

struct SharedServer
{
    TemporaryFolder data;
    // Moved by the test while the clock below may be read on another thread, hence atomic. It also
    // keeps the struct from being copied or moved, which would leave the clock with a dangling
    // this.
    std::atomic<int64_t> seconds = 0;
    // Declared last, because it uses the two members above: they are made before it, and destroyed
    // after it.
    GameServer program{{.folder = data.path, .clock = [this]
    {
        // Time stands still here unless a test adds to seconds: with 86400 added, 6 May 2024
        // becomes 7 May.
        return DateTime{DateTime::From(2024, 5, 6).ticks + seconds * DateTime::TicksPerSecond};
    }, .waitsForDisk = false}};

    DriverOptions On(const TemporaryFolder& computer) const
    {
        // The folder is what makes a computer: two games started on the same folder are one
        // computer at two starts.
        return {.data = computer.path, .autopilot = true, .server = program.address()};
    }
};

// The other computer wins a race, while this one runs.
void WinElsewhere(const SharedServer& server, const std::string& token)
{
    // No second game runs here. The copy is fetched, changed and posted back by plain requests,
    // with the token that a real game was given.
    const Visitor visitor{server.program.address()};
    const auto copy = GameErrors::ReadResult<ServerAuthenticationResponse>(visitor.Get("/userstate?svLoginToken=" + token).body).value();
    // The state is JSON text within the answer. It is parsed into a second object, since the
    // untouched text is still needed for the post below.
    nlohmann::json profile = nlohmann::json::parse(copy.svUserState);
    const auto add = [&profile](const char* record, const char* field, int amount)
    {
        // Numbers are kept as text, so "10" with 60 added is written back as "70". A missing field
        // would throw here, so the account must have uploaded all three records before.
        auto& value = profile[std::string("SaveData.") + record][field];
        value = std::to_string(std::stoi(value.get<std::string>()) + amount);
    };
    add("ExperienceSaveData", "exp", 60);
    add("MoneySaveData", "money", 1200);
    add("StatisticsSaveData", "totalRacesFinished", 1);
    // All three gains go up in one post. The MD5 is that of the copy just read, and so tells which
    // copy this one replaces.
    const WebAnswer answer = visitor.Post("/userstate", {{"rz_requestId", RandomName()}, {"svLoginToken", token},
                                                         {"userState", SyncedPlayer::SentFromElsewhere(copy.svUserState, profile.dump())},
                                                         {"replacedUserState", CryptUtils::CalcMD5(copy.svUserState)}});
    REQUIRE(answer.Succeeded());
}

// His lobby on the other computer stands open, and renews itself.
void RenewLobbyElsewhere(const SharedServer& server, const std::string& token)
{
    // Empty until the second evening, when Anna plays on the laptop, so on the first evening there
    // is no lobby to renew.
    if (!token.empty())
        REQUIRE(Visitor{server.program.address()}.Post("/mp/mpEnter", {{"rz_requestId", RandomName()}, {"svLoginToken", token}}).Succeeded());
}

bool IsUploaded()
{
    return !Service<SyncManager>().HasToUpload();
}

void LookBack()                                        // to the game's window
{
    Service<SyncManager>().object().Send(&Component::OnApplicationFocus, true);
}
}

TEST_CASE("three friends and five evenings: no needless question, no race is voided, nothing is lost")
{
    SharedServer server;
    const TemporaryFolder desk, laptop, boris, vera;
    // Zeros are what a new player is expected to have, so the first evening passes the same checks
    // as the later ones.
    Figures anna, ofBoris, ofVera;
    std::string tokenOfLaptop;

    // A race of the story and one of the league
    const auto play = [&](const char* name, const TemporaryFolder& computer, Figures& left, const std::function<void(LeaguePlayer&)>& also)
    {
        // The game lives only as long as this call, so each evening includes a full start and a
        // full end.
        LeaguePlayer game(server.On(computer));
        // Checked before anything is pressed: whatever the last evening left, on this computer or
        // the other, must have been taken over silently.
        REQUIRE(!SyncedPlayer::isAsked());
        CHECK(Figures::Now().experience == left.experience);
        CHECK(Figures::Now().races == left.races);
        CHECK(Figures::Now().coins >= left.coins);     // a new level may just have paid
        // Closing one reward may open the next, so a second is run after each press, until none is
        // open.
        for (game.Run(1); Driver::IsOpen("UIRewardContext"); game.Run(1))
            game.Press("UIRewardContext/ok");
        REQUIRE(game.Enter().answer);
        // No race so far means the first evening, the only one on which a name is given.
        if (left.races == 0)
            game.Rename(name);
        REQUIRE(game.Start().answer);
        // Server and game have separate clocks. Both go on by the same time before the claim,
        // which is for a run of just that length.
        server.seconds += int64_t(LeaguePlayer::winningTime);
        game.Later(LeaguePlayer::winningTime);
        // Compares addresses, not paths, so callers must pass desk itself and not a copy of it.
        if (&computer == &desk)
            RenewLobbyElsewhere(server, tokenOfLaptop);
        game.Claim(LeaguePlayer::winningTime, game.MadeUpRun(LeaguePlayer::winningTime));
        REQUIRE(game.Results().answer);
        if (also)
            also(game);

        // Counted only after the extra step, which may bring in races won elsewhere. What is
        // checked is that this one race adds exactly one.
        const int before = Figures::Now().races;
        game.StartStage();
        game.DriveToEnd();
        CHECK(Figures::Now().races == before + 1);
        // Anna has one set of figures for both computers, so her next start is measured against
        // this evening wherever she plays.
        left = Figures::Now();
        CHECK(game.errors == 0);
    };
    const auto buysCar = [](LeaguePlayer&) { CarServiceManager::TrySetCarPurchased(37, true); };
    const auto sellsCar = [&](LeaguePlayer&)
    {
        // Taken while the laptop's game runs, and kept after it has ended: on the later evenings
        // at the desk it speaks for the laptop.
        tokenOfLaptop = ProfileSync::svLoginToken();
        CarServiceManager::TrySetCarPurchased(37, false);
    };
    const auto hasBothOpen = [&](LeaguePlayer& game)
    {
        game.Later(11);
        // With something still to upload, the win elsewhere would meet a change made here, and the
        // question would be justified.
        REQUIRE(game.RunUntil(IsUploaded, 20));        // or he has won something here too
        const int before = SyncedPlayer::experience();
        game.Run(61);
        WinElsewhere(server, tokenOfLaptop);
        game.Type("rightShift");                       // the game stood open beside him, and no other window was over it
        // The 60 won elsewhere must arrive by themselves, with nothing chosen.
        REQUIRE(game.RunUntil([before] { return SyncedPlayer::experience() == before + 60; }, 5));
        CHECK(!SyncedPlayer::isAsked());

        // Now he has won on both, so this question is none too many.
        REQUIRE(game.RunUntil(IsUploaded, 20));
        game.Run(1);
        game.Type("rightShift");                       // or nobody was there to win it
        // These 10 are not uploaded yet when the other computer wins again, so each side has
        // something the other lacks.
        Service<PlayerManager>().AddExperience(10);
        WinElsewhere(server, tokenOfLaptop);
        LookBack();
        REQUIRE(game.RunUntil(SyncedPlayer::isAsked, 5));
        game.Press("keepServer");
        game.AwaitControl("ok");
        game.Press("ok");
        REQUIRE(game.RunUntil([] { return Driver::IsOpen("WorldMapState"); }, 10));
        // From 100, the first win makes 160 and the 10 earned here 170. The server went from 160
        // to 220, and keeping its copy gives 220: the 10 are dropped.
        CHECK(SyncedPlayer::experience() == before + 120);
    };
    // Holds references, so that play can still recognise desk by its address.
    const struct { const TemporaryFolder& computer; std::function<void(LeaguePlayer&)> also; } evenings[] = {
        {desk, buysCar}, {laptop, sellsCar}, {desk, {}}, {desk, hasBothOpen}, {laptop, {}},
    };
    for (const auto& evening : evenings)
    {
        CAPTURE(&evening - evenings);
        // A day goes by on the server before each evening, the first included.
        server.seconds += 24 * 3600;
        play("Anna", evening.computer, anna, evening.also);
        play("Boris", boris, ofBoris, {});
        play("Vera", vera, ofVera, {});
        // Gives the laptop Anna's sign-in before her second evening. Done once, as copying over
        // files that exist would throw.
        if (&evening == evenings)
            std::filesystem::copy(desk / "signin", laptop / "signin");
    }
}

TEST_CASE("who buys or sells a car while newer progress is still being confirmed is asked nothing, and his deal stays")
{
    SharedServer server;
    const TemporaryFolder computer;
    SyncedPlayer game(server.On(computer));
    game.Earn(10, 100'000);
    // One game goes through both passes, so the car sold in the second is the one bought in the
    // first.
    for (const bool buys : {true, false})
    {
        CAPTURE(buys);
        game.Later(11);
        REQUIRE(game.RunUntil(IsUploaded, 20));        // or he has won something here too
        const int before = SyncedPlayer::experience();
        WinElsewhere(server, ProfileSync::svLoginToken());
        // Set before the restart, so that the start itself meets the slow answer.
        game.network.Break(Trouble::Slow, "/userstate", 1);
        game.Restart();
        // The progress from elsewhere is already in the game, so the deal is made on top of it.
        REQUIRE(SyncedPlayer::experience() == before + 60);
        CarServiceManager::TrySetCarPurchased(37, buys);
        // Sets the total instead of adding to it. The 1200 coins won elsewhere are not in either
        // number, and the last check expects exactly this total.
        MoneyManager::main().SetSoft(buys ? 50'000 : 150'000);
        // Outlasts the slow answer by a second: a question, or a deal undone, would show by then.
        game.Run(game.network.slowSeconds + 1);
        CHECK(!SyncedPlayer::isAsked());
        CHECK(CarServiceManager::IsCarOwned(37) == buys);
        CHECK(MoneyManager::main().totalSoft() == (buys ? 50'000 : 150'000));
    }
}

TEST_CASE("who comes back to a race's page and presses its start goes on from where he was on his other computer, before he races")
{
    SharedServer server;
    const TemporaryFolder computer;
    SyncedPlayer game(server.On(computer));
    game.Earn(10, 777);
    // The page is opened before the win elsewhere, so it stands there with the older progress when
    // start is pressed.
    game.ChooseStage();
    game.Later(11);
    REQUIRE(game.RunUntil(IsUploaded, 20));
    game.Run(61);
    WinElsewhere(server, ProfileSync::svLoginToken());
    // One second late is still well within the ten allowed below.
    game.network.slowSeconds = 1;
    game.network.Break(Trouble::Slow, "/userstate", 1);
    game.Press("start");
    // 10 earned here and 60 elsewhere.
    REQUIRE(game.RunUntil([] { return SyncedPlayer::experience() == 70; }, 10));
    CHECK(!SyncedPlayer::isAsked());
    // The press that fetched the progress must not have cost any fuel yet.
    CHECK(Service<FuelService>().isFuelFull());
    game.StartStage();
    CHECK(game.RunUntil<RacePlayState>(30));
}

TEST_CASE("a kill in any frame while newer progress comes in leaves one of the two whole, and the next start asks nothing")
{
    SharedServer server;
    const TemporaryFolder desk, laptop;
    const auto play = [&](const TemporaryFolder& computer, int coins)
    {
        SyncedPlayer game(server.On(computer));
        // Experience adds up over the two computers, 10 + 10 = 20, while the coins are set:
        // 200,000 at the end, not 300,000.
        game.Earn(10, coins);
        game.Run(1);
    };
    play(desk, 100'000);
    std::filesystem::copy(desk / "signin", laptop / "signin");
    play(laptop, 200'000);

    std::vector<std::string> killed;                   // what was on the disk in each frame
    DriverOptions options = server.On(desk);
    options.afterFrame = [&]
    {
        // What is still being written must reach the disk first, or the file read next could lag
        // behind the frame.
        ProfileStore().FlushAndWait();
        const std::string store = ReadFile(desk / "profile.db").value();
        // Frames that changed nothing are left out, so each entry differs from the one before it.
        if (killed.empty() || killed.back() != store)
            killed.push_back(store);
    };
    {
        SyncedPlayer game(options);
        REQUIRE(game.IsPlayable());
    }
    // A single store would mean that no change was caught halfway. The upper bound limits the
    // starts below, one for each store.
    CHECK(killed.size() > 1);
    CHECK(killed.size() < 30);
    for (const std::string& store : killed)
    {
        CAPTURE(&store - killed.data());
        // Leaves the start nothing but the store of that frame to go by.
        std::filesystem::remove(desk / "profile.db.good");
        REQUIRE(WriteFileWhole(desk / "profile.db", store));
        // Started without afterFrame, or the list would grow while it is being walked through.
        SyncedPlayer game(server.On(desk));
        CHECK(!game.isAsked());
        REQUIRE(game.IsPlayable());
        CHECK(game.experience() == 20);
        CHECK(MoneyManager::main().totalSoft() == 200'000);
    }
}

TEST_CASE("a subscription runs on both computers, and neither forgets the wait for its next reward")
{
    SharedServer server;
    const TemporaryFolder desk, laptop;
    const auto hasWait = [] { return Service<TimeTracker>().HasTimer(TimerNames::SUBSCRIPTION_REWARD); };
    // Ten minutes either way are allowed, as time goes on between the purchase and the look.
    const auto isSubscribedFor = [](int days)
    {
        return SubscriptionManager::IsSubscribed() && std::abs(SubscriptionManager::remainingSeconds() - days * TimeTracker::TIME_DAY) < 600;
    };
    const auto subscribe = [&](SyncedPlayer& game, const StoreItemMetaVask* plan, int days)
    {
        // The answer of the platform must be set before Buy, and both the subscription and its
        // timer must be there before the game may close.
        game.Run(1);                                   // until the store has opened
        PlatformServices::answers().purchase = {};     // he pays without being asked
        ShopManager::Buy({plan}, {}, {}, false);
        REQUIRE(game.RunUntil([&] { return isSubscribedFor(days); }, 10));
        REQUIRE(game.RunUntil(hasWait, 10));
    };
    {
        SyncedPlayer game(server.On(desk));
        game.Earn(10, 100);
        subscribe(game, SubscriptionManager::GetWeeklyStoreItem(), 7);
    }
    std::filesystem::copy(desk / "signin", laptop / "signin");
    const auto look = [&](const TemporaryFolder& computer, int days)
    {
        SyncedPlayer game(server.On(computer));
        REQUIRE(game.IsPlayable());
        CHECK(game.RunUntil([&] { return isSubscribedFor(days); }, 5));
        CHECK(hasWait());
    };
    look(laptop, 7);
    look(desk, 7);
    {
        // No server is given, so the subscription is unknown here. The wait must remain all the
        // same.
        SyncedPlayer atHome({.data = laptop.path});    // where nobody knows of it
        atHome.Run(5);
        CHECK(!SubscriptionManager::IsSubscribed());
        CHECK(hasWait());
    }
    {
        SyncedPlayer game(server.On(laptop));
        subscribe(game, SubscriptionManager::GetMonthlyStoreItem(), 30);
    }
    // Bought on two computers, the terms add up: 7 + 30 = 37 days.
    look(desk, 37);                                    // whose own store has sold a week
}

TEST_CASE("VIP runs on as he goes from one computer to the other, whatever date their server tells")
{
    constexpr int64_t aDay = TimeTracker::TIME_DAY;
    SharedServer server;
    const TemporaryFolder desk, laptop;
    {
        SyncedPlayer game(server.On(desk));
        game.Earn(10, 100);
        game.Run(1);
        VIPService::AddVIPLevel(3, false, 30 * aDay, false);
        // The laptop can only get from the server what has arrived there, so the desk waits before
        // it closes.
        game.AwaitUpload();
        game.Run(1);
    }
    std::filesystem::copy(desk / "signin", laptop / "signin");
    // Far more than the 30 days of VIP, which would be long over if they were counted by the
    // server's date.
    server.seconds += 400 * aDay;                      // by mistake, or on purpose
    SyncedPlayer game(server.On(laptop));
    REQUIRE(game.IsPlayable());
    game.Run(2);
    // Shows that the profile has arrived, so the VIP time below is that of the desk.
    REQUIRE(game.experience() == 10);
    CHECK(VIPService::remainingVIPTime() > 28 * aDay);
}
