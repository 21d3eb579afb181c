// A player who has to choose between two profiles, both his own, or one that somebody has changed.
#include "account/ProgressEssence.h"
#include "account/SyncManager.h"
#include "campaign/SideModesSaveData.h"
#include "data/texts/LocDB.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "persistence/Player.h"
#include "services/Statistics.h"
#include "store/Store.h"
#include <nlohmann/json.hpp>

struct NewFeatureSaveData : SaveDataBase               // of an engineer who has said nothing about it
{
    std::vector<int> bought;
};
DESCRIBE(NewFeatureSaveData, BASE(SaveDataBase), FIELD(bought));

namespace
{
constexpr const char* booster = "booster_time";

void WinStory(int stages)
{
    for (int order = 1; order <= stages; ++order)
        Statistics::CommitRaceResult(500000 + order, StageResultType::Win);
}

// As rich as before, by the figures.
void ChangeBelongings(nlohmann::json& records)
{
    nlohmann::json wins;
    for (const auto& [stageId, counts] : records["SaveData.StageStatisticsSaveData"]["stageStats"].items())
        wins[std::to_string(std::stoi(stageId) + 200000)] = counts;
    records["SaveData.StageStatisticsSaveData"]["stageStats"] = wins;
    for (auto& item : records["SaveData.InventorySaveData"]["items"])
        if (item["stringId"] == booster)
            item["stringId"] = "booster_rpm";
    records["SaveData.FreeRaceSaveData"]["savedData"].clear();
    records["SaveData.MoneySaveData"]["money"] = "101";
}

struct VisitedCloud                                    // of a server without content of its own
{
    TemporaryFolder data;
    GameServer server{{.folder = data.path, .clock = [] { return DateTime::From(2026, 5, 1); }, .waitsForDisk = false}};

    void ChangeCopy(const std::function<void(nlohmann::json& records)>& change)
    {
        server.WithDatabase([&](Sql& sql)
        {
            nlohmann::json records = nlohmann::json::parse(sql.Row("SELECT state FROM copies").value().Text(0));
            change(records);
            const std::string changed = records.dump();
            sql.Run("UPDATE copies SET mark = ?, state = ?", SeenCopies::MarkOf(changed), changed);
        });
    }
};
}

TEST_CASE("a copy that another server has changed is not called more, nor taken unasked, and at home he gets all back")
{
    const TemporaryFolder data;
    VisitedCloud stranger;
    const DriverOptions atHome{.data = data.path}, visiting{.data = data.path, .server = stranger.server.address()};
    {
        SyncedPlayer game(atHome);
        game.Earn(10, 100);
        WinStory(7);
        Service<Inventory>().Add(InventoryUtils::Create(booster, 40));
        Service<SaveDataProxy>().Get<FreeRaceSaveData>().SetPrefs({.order = 9100, .isPurchased = true});
        game.AwaitUpload();
    }
    SyncedPlayer(visiting).AwaitUpload();
    stranger.ChangeCopy(ChangeBelongings);
    {
        SyncedPlayer game(visiting);
        REQUIRE(game.isAsked());
        CHECK(game.Words("server/stagesWon") == game.Words("local/stagesWon"));
        CHECK(!game.Shown("server/richer"));
        for (const char* keep : {"keepLocal", "keepServer"})
        {
            game.Press(keep);
            const std::string warning = game.Words("UIModalWindowContext/message");
            CHECK(warning.find("Wins: 7, Items: 40") != std::string::npos);
            CHECK((warning.find("Other purchases: 1") != std::string::npos) == (keep == std::string("keepServer")));
            game.Type("enter");                        // in haste
            CHECK(game.isAsked());
        }
        game.Press("keepServer");
        game.Press("ok");
        REQUIRE(game.IsPlayable());
    }
    SyncedPlayer game(atHome);
    REQUIRE(game.isAsked());
    CHECK(game.Words("UISyncSelectProgressModalPanel/message") == LocDB::Get("#sync_choose_visited"));
    game.Press("keepServer");
    game.Press("ok");
    REQUIRE(game.IsPlayable());
    CHECK(Statistics::stageSaves().GetNumberOfSuccessfulTries(500007) == 1);
    CHECK(Service<Inventory>().GetCount(booster) >= 40);
    game.Restart();
    CHECK(game.isSynced());
    CHECK(game.errors == 0);
}

TEST_CASE("a visited server that makes up a later copy without his cars and coins takes nothing for good, though no other cloud has them")
{
    const TemporaryFolder data;
    VisitedCloud stranger;
    const DriverOptions visiting{.data = data.path, .server = stranger.server.address()};
    {
        SyncedPlayer game(visiting);
        game.Earn(10, 90'000);
        SyncedPlayer::Record<PlayerCarsSaveData>().TrySetCarPurchased(37, true);
        game.AwaitUpload();
    }
    for (const char* experience : {"11", "12"})        // the second time there is nothing left to take
    {
        stranger.ChangeCopy([experience](nlohmann::json& records)
        {
            records["SaveData.ExperienceSaveData"]["exp"] = experience;
            records["SaveData.MoneySaveData"]["money"] = "0";
            records["SaveData.PlayerCarsSaveData"]["m_savedCarsData"].erase("37");
        });
        SyncedPlayer game(visiting);
        CHECK(!game.isAsked());                        // as after an evening at his other computer
        CHECK(MoneyManager::main().totalSoft() == 0);
        game.AwaitUpload();
    }
    SyncedPlayer game({.data = data.path});
    REQUIRE(game.isAsked());
    game.Press("keepServer");
    game.Press("ok");
    REQUIRE(game.IsPlayable());
    CHECK(MoneyManager::main().totalSoft() == 90'000);
    CHECK(SyncedPlayer::Record<PlayerCarsSaveData>().IsCarPurchased(37));
    game.Restart();
    CHECK(game.isSynced());
}

TEST_CASE("what a visited server takes is offered at home as it was last, not as before he spent his coins on the other computer")
{
    const TemporaryFolder desk, laptop;
    VisitedCloud stranger;
    const auto play = [&](const TemporaryFolder& computer, int points, int coins, int car)
    {
        SyncedPlayer game({.data = computer.path, .server = stranger.server.address()});
        CHECK(!game.isAsked());
        game.Earn(points, coins);
        SyncedPlayer::Record<PlayerCarsSaveData>().TrySetCarPurchased(car, true);
        game.AwaitUpload();
    };
    play(desk, 10, 90'000, 37);
    std::filesystem::copy(desk / "signin", laptop / "signin");
    play(laptop, 10, 20'000, 38);
    play(desk, 50, 30'000, 39);
    stranger.ChangeCopy([](nlohmann::json& records)
    {
        records["SaveData.MoneySaveData"]["money"] = "0";
        for (const char* car : {"37", "38", "39"})
            records["SaveData.PlayerCarsSaveData"]["m_savedCarsData"].erase(car);
    });
    play(desk, 10, 1000, 37);

    SyncedPlayer game({.data = desk.path});
    REQUIRE(game.isAsked());
    game.Press("keepServer");
    game.Press("ok");
    REQUIRE(game.IsPlayable());
    CHECK(MoneyManager::main().totalSoft() == 30'000);
    CHECK(SyncedPlayer::Record<PlayerCarsSaveData>().IsCarPurchased(39));
    game.Restart();
    CHECK(game.isSynced());
}

TEST_CASE("at home he is asked about the career there, also when another one had to go elsewhere")
{
    const TemporaryFolder desk, laptop;
    VisitedCloud friends;
    const auto play = [&](const TemporaryFolder& computer, const std::string& server, int points, int coins, int car)
    {
        SyncedPlayer game({.data = computer.path, .server = server});
        if (game.isAsked())
        {
            game.Press("keepServer");
            game.Press("ok");
            REQUIRE(game.IsPlayable());
        }
        game.Earn(points, coins);
        SyncedPlayer::Record<PlayerCarsSaveData>().TrySetCarPurchased(car, true);
        game.AwaitUpload();
    };
    play(desk, "", 30, 50'000, 37);
    std::filesystem::copy(desk / "signin", laptop / "signin");
    play(laptop, friends.server.address(), 50, 90'000, 39);
    play(desk, friends.server.address(), 10, 100'000, 39);    // takes the laptop's career
    play(laptop, friends.server.address(), 10, 40'000, 39);
    play(desk, friends.server.address(), 10, 41'000, 39);

    SyncedPlayer game({.data = desk.path});
    for (const char* coins : {"50 000", "100 000"})    // the career at home, then what he had before he spent it
    {
        REQUIRE(game.isAsked());
        CHECK(game.Words("server/money") == coins);
        game.Press("keepLocal");
        for (int dialogs = 0; dialogs < 2 && !game.IsPlayable(); ++dialogs)
            game.Press("ok");
        game.Restart();
    }
    CHECK(game.isSynced());
}

TEST_CASE("one of his computers is a week behind: it gets the newer progress, whatever he has sold meanwhile")
{
    const TemporaryFolder data, behind;
    {
        SyncedPlayer game({.data = data.path});
        game.Earn(10, 90'000);
        WinStory(7);
        Service<Inventory>().Add(InventoryUtils::Create(booster, 40));
        SyncedPlayer::Record<PlayerCarsSaveData>().TrySetCarPurchased(37, true);
        game.AwaitUpload();
        game.AwaitDisk();
        for (const char* file : {"profile.db", "profile.db.good"})
            std::filesystem::copy(data / file, behind / file);
        game.Earn(20, 80'000);
        WinStory(9);
        Service<Inventory>().Remove(*InventoryUtils::Create(booster, 38));
        SyncedPlayer::Record<PlayerCarsSaveData>().TrySetCarPurchased(37, false);
        game.AwaitUpload();
    }
    for (const char* file : {"profile.db", "profile.db.good"})
        std::filesystem::copy_file(behind / file, data / file, std::filesystem::copy_options::overwrite_existing);
    SyncedPlayer game({.data = data.path});
    CHECK(!game.isAsked());
    REQUIRE(game.IsPlayable());
    CHECK(game.experience() == 30);
    CHECK(MoneyManager::main().totalSoft() == 80'000);
}

TEST_CASE_FIXTURE(SyncedPlayer, "of two copies the one with a paid month of VIP is richer, and the other says what would go")
{
    const auto withMoreDays = [](int days)
    {
        VIPService::AddVIPLevel(1, false, days * 24 * 3600, false);
        return Service<SyncManager>().GetLocalProgress().value();
    };
    const ProgressEssence before = withMoreDays(5), after = withMoreDays(30);
    CHECK(after.IsRicherThan(before));
    CHECK(!before.IsRicherThan(after));
    CHECK(after.TextOfLoss(before) == "Days of VIP: 30");

    VIPService::AddVIPLevel(1, true, 0, false);
    ProgressEssence lasting = Service<SyncManager>().GetLocalProgress().value(), ahead = after;
    lasting.stagesWon = {{{"500001", 40}}};
    ahead.stagesWon = {{{"500001", 49}}};              // who has driven more meanwhile on another computer
    ahead.xp += 500;
    CHECK(!ahead.HasAllOf(lasting));
    CHECK(lasting.IsRicherThan(ahead));
    CHECK(lasting.TextOfLoss(ahead).find("VIP for good") != std::string::npos);
}

TEST_CASE("of a copy that he has had before only that comes back which play never takes away")
{
    SyncedPlayer game;
    game.Earn(10, 100);
    WinStory(7);
    Statistics::CommitRaceResult(103601, StageResultType::Win);
    Service<Inventory>().Add(InventoryUtils::Create(booster, 20));
    game.AwaitUpload();
    game.network.Break(Trouble::Gone, "/userstate");

    Statistics::stageSaves().stageStats.erase(103601);                 // special races come anew
    MoneyManager::main().SetSoft(0);
    Service<Inventory>().Remove(*InventoryUtils::Create(booster, 20));
    Statistics::stageSaves().Save();
    game.Restart();
    CHECK(!game.isAsked());
    CHECK(MoneyManager::main().totalSoft() == 0);

    Statistics::stageSaves().stageStats.erase(500002);
    Statistics::stageSaves().Save();
    game.Restart();
    CHECK(!game.isAsked());
    CHECK(Statistics::stageSaves().GetNumberOfSuccessfulTries(500002) == 1);
}

TEST_CASE_FIXTURE(SyncedPlayer, "what a new feature has sold on another computer is not replaced without a word")
{
    NewFeatureSaveData& feature = Record<NewFeatureSaveData>();
    feature.bought = {7};
    feature.Save();
    AwaitUpload();
    const std::string elsewhere = CloudCopy();
    feature.bought.clear();
    feature.Save();
    AwaitUpload();
    MoneyManager::main().AddSoft(1);
    UploadFromElsewhere(elsewhere + ' ');              // not the very text that was sent from here
    OpenSyncPage();
    Press("synchronize");
    REQUIRE(RunUntil(isAsked, 1));
    Press("keepLocal");
    CHECK(Words("UIModalWindowContext/message").find("Other purchases: 1") != std::string::npos);
    Press("cancel");
    Press("keepServer");
    AwaitControl("ok");
    CHECK(feature.bought == std::vector{7});
}
