// A player with two profiles: both are his own, or somebody has changed one.
#include "account/ProgressEssence.h"
#include "account/SyncManager.h"
#include "campaign/SideModesSaveData.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Career.h"
#include "persistence/Player.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"
#include "store/Store.h"
#include <nlohmann/json.hpp>
#include <random>
#include <set>

// The type exists only in this test file, so shared code cannot know it by name. The last test
// puts a 7 into it and expects the warning to count that under "Other purchases".
struct NewFeatureSaveData : SaveDataBase               // of an engineer who has said nothing about it
{
    std::vector<int> bought;
};
DESCRIBE(NewFeatureSaveData, BASE(SaveDataBase), FIELD(bought));

namespace
{
constexpr const char* booster = "booster_time";

// Stage ids of the story follow 500000, so WinStory(7) commits one win each for 500001 to 500007.
void WinStory(int stages)
{
    for (int order = 1; order <= stages; ++order)
        Statistics::CommitRaceResult(500000 + order, StageResultType::Win);
}

// As rich as before, by the figures.
void ChangeBelongings(nlohmann::ordered_json& records)
{
    // The wins stay equal in number but belong to other stages: 500001 becomes 700001. Keys of a
    // JSON object cannot be renamed in place, so a new object is filled and put in the old one's
    // stead.
    nlohmann::ordered_json wins;
    for (const auto& [stageId, counts] : records["SaveData.StageStatisticsSaveData"]["stageStats"].items())
        wins[std::to_string(std::stoi(stageId) + 200000)] = counts;
    records["SaveData.StageStatisticsSaveData"]["stageStats"] = wins;
    // Only the kind of item changes, its count stays. A comparison by totals therefore sees no
    // difference.
    for (auto& item : records["SaveData.InventorySaveData"]["items"])
        if (item["stringId"] == booster)
            item["stringId"] = "booster_rpm";
    // A free race bought before the copy was taken is missing from it afterwards, which is the
    // purchase that one of the two warnings has to name.
    records["SaveData.FreeRaceSaveData"]["savedData"].clear();
    records["SaveData.MoneySaveData"]["money"] = "101";
}

struct VisitedCloud                                    // of a server without content of its own
{
    // The folder has to stand before the server: members are built in this order and destroyed in
    // reverse, so the server is gone before its folder is.
    TemporaryFolder data;
    GameServer server{{.folder = data.path, .clock = [] { return DateTime::From(2026, 5, 1); }, .waitsForDisk = false}};

    std::string Copy()
    {
        std::string copy;
        // MAX gives one row whatever the table holds, and with several copies the greatest text,
        // not the latest. The result means something only while one account has a copy here.
        server.WithDatabase([&](Sql& sql) { copy = sql.Row("SELECT MAX(state) FROM copies")->Text(0); });
        return copy;
    }
    // There is no WHERE, so each account's copy is replaced. The mark is computed anew from the
    // same text, so that the two belong together.
    void HandOut(const std::string& copy)
    {
        server.WithDatabase([&](Sql& sql) { sql.Run("UPDATE copies SET mark = ?, state = ?", CryptUtils::CalcMD5(copy), copy); });
    }
};

// The seal is carried over unchanged, so it still belongs to the content before the change. Who
// needs a copy with a fitting seal has to remove the old one and put on a new one. Ordered JSON
// keeps the other records in their places too.
std::string Edited(const std::string& copy, const std::function<void(nlohmann::ordered_json& records)>& change)
{
    nlohmann::ordered_json records = nlohmann::ordered_json::parse(copy);      // the seal stays in front
    change(records);
    return records.dump();
}
}

// First the true copies are gathered, then each lie is served to both computers, and at last the
// desk is started without the visited server. Amounts of coins tell the progresses apart, so each
// of them is used only once.
TEST_CASE("whatever a visited server makes of his copy, nothing of it gets to one of his computers, there or at home")
{
    const TemporaryFolder desk, laptop, another;
    VisitedCloud stranger;
    const auto on = [&](const TemporaryFolder& computer) { return DriverOptions{.data = computer.path, .server = stranger.server.address()}; };
    const auto play = [&](const TemporaryFolder& computer, int coins)
    {
        SyncedPlayer game(on(computer));
        REQUIRE(!game.isAsked());
        MoneyManager::main().SetSoft(coins);
        // Waiting for the amount in the server's copy makes sure that this very progress has
        // arrived before it is read. The closing quote belongs to the pattern: without it 5 would
        // also be found in 50.
        REQUIRE(game.RunUntil([&]
        {
            return stranger.Copy().find(fmt::format(R"("money":"{}")", coins)) != std::string::npos;
        }, 60));
        return stranger.Copy();
    };
    const std::string ofAnother = play(another, 777'777);
    // Otherwise two accounts would have copies, and Copy could return the wrong one.
    stranger.server.WithDatabase([](Sql& sql) { sql.Script("DELETE FROM copies"); });
    {
        SyncedPlayer game(on(desk));
        game.Earn(10, 100);
        WinStory(7);
        Service<Inventory>().Add(InventoryUtils::Create(booster, 40));
        game.AwaitUpload();
    }
    // With the key alone the laptop is the same player with no profile yet. The 10 experience and
    // the boosters expected there later can only have come through the server.
    std::filesystem::copy(desk / "signin", laptop / "signin");
    const std::string poor = play(laptop, 5);          // which the desk has never seen
    play(laptop, 90'000);
    // The laptop is not started again after this, so it still has 90'000 while the desk has
    // 90'001. The checks below count on that difference.
    const std::string last = play(desk, 90'001);

    // Some lies are edited texts under a seal made for other content, one has no seal, and some
    // are untouched copies that come from another account or from an earlier time. Each has to be
    // turned down for its own reason.
    const struct { const char* name; std::string copy; } lies[] = {
        {"richer", Edited(last, [](auto& records)
         {
             records["SaveData.ExperienceSaveData"]["exp"] = "2000000000";
             for (int level = 1; level < 300; ++level)
                 records["SaveData.ExperienceSaveData"]["rewardedLevels"].push_back(std::to_string(level));
         })},
        {"poorer", Edited(last, [](auto& records) { records["SaveData.MoneySaveData"]["money"] = "0"; })},
        {"without the inventory", Edited(last, [](auto& records) { records.erase("SaveData.InventorySaveData"); })},
        {"without a seal", Edited(last, [](auto& records) { records.erase("seal"); })},
        {"without anything", "{}"},
        {"with another letter", Edited(last, [](auto& records) { records["SaveData.MoneySaveData"]["money"] = "90002"; })},
        {"of another player", ofAnother},
        {"an old one of his laptop", poor},
        {"the old one as if it were later", Edited(poor, [](auto& records)
         {
             for (auto& time : records["SaveData.LastPlayedSaveData"]["times"])
                 time = "99999999999";
         })},
    };
    // The desk comes again after the laptop, so that a lie passed on by the laptop would show
    // there. The lie is handed out before each visit, since a visit may have uploaded over it.
    for (const auto& lie : lies)
        for (const TemporaryFolder* computer : {&desk, &laptop, &desk})
        {
            INFO(lie.name);
            stranger.HandOut(lie.copy);
            SyncedPlayer game(on(*computer));
            CHECK(!game.isAsked());
            CHECK(game.experience() == 10);
            CHECK(MoneyManager::main().totalSoft() == (computer == &desk ? 90'001 : 90'000));
            CHECK(Service<Inventory>().GetCount(booster) >= 40);
        }
    // No server is named here, so this is the desk at home: what was refused on the visits must
    // not have been left in its profile either.
    SyncedPlayer game({.data = desk.path});
    CHECK(game.isSynced());
    CHECK(MoneyManager::main().totalSoft() == 90'001);
    CHECK(Statistics::stageSaves().GetNumberOfSuccessfulTries(500007) == 1);
    CHECK(game.errors == 0);
}

TEST_CASE_FIXTURE(SyncedPlayer, "of two progresses with the same figures neither is called more, and he is told what goes with each")
{
    Earn(10, 100);
    WinStory(7);
    Service<Inventory>().Add(InventoryUtils::Create(booster, 40));
    // This purchase is uploaded too, but ChangeBelongings takes it out of the other copy. Only the
    // progress on this computer has it.
    Record<FreeRaceSaveData>().SetPrefs({.order = 9100, .isPurchased = true});
    AwaitUpload();
    UploadFromElsewhere(Edited(CloudCopy(), ChangeBelongings));
    // Without something new here after the upload, only the other side would have moved on, and
    // there would be nothing to ask.
    Earn(1, 102);
    Restart();
    REQUIRE(isAsked());
    CHECK(Words("server/stagesWon") == Words("local/stagesWon"));
    CHECK(!Shown("server/richer"));
    for (const char* keep : {"keepLocal", "keepServer"})
    {
        Press(keep);
        const std::string warning = Words("UIModalWindowContext/message");
        CHECK(warning.find("Wins: 7, Items: 40") != std::string::npos);
        // Taking the server's progress would lose the free race, keeping this one would not. The
        // wins and items are named both times, because each side has 7 and 40 that the other
        // lacks.
        CHECK((warning.find("Other purchases: 1") != std::string::npos) == (keep == std::string("keepServer")));
        // The key must not confirm the loss. As the question still stands, the next round can
        // press the other button.
        Type("enter");                                 // in haste
        CHECK(isAsked());
    }
}

TEST_CASE("a server that hides what he has bought on one computer from the other takes it from neither unasked")
{
    const TemporaryFolder desk, laptop;
    VisitedCloud stranger;
    const auto play = [&](const TemporaryFolder& computer, int experience, int car)
    {
        SyncedPlayer game({.data = computer.path, .server = stranger.server.address()});
        CHECK(!game.isAsked());
        Service<PlayerManager>().AddExperience(experience);
        SyncedPlayer::Record<PlayerCarsSaveData>().TrySetCarPurchased(car, true);
    };
    play(desk, 10, 37);
    std::filesystem::copy(desk / "signin", laptop / "signin");
    play(laptop, 10, 38);
    const std::string ofLaptop = stranger.Copy();
    play(desk, 0, 39);
    // The server forgets car 39 by going back to the laptop's copy, and the laptop then buys car 5
    // on top of that. The desk has 39 and the server has 5, so neither contains the other and the
    // desk must be asked.
    stranger.HandOut(ofLaptop);
    play(laptop, 10, 5);
    SyncedPlayer game({.data = desk.path, .server = stranger.server.address()});
    CHECK(game.isAsked());
    CHECK(SyncedPlayer::Record<PlayerCarsSaveData>().IsCarPurchased(39));
}

namespace
{
// What one player does on two computers. D: at his desk, L: with his laptop, both on his friends' server; d, l: the same offline; h: at
// his desk, without friends. There he wins races of the story (digits), orders a part (o), leaves the game open until it is ready (w), or
// quits in the midst of a race (b).
// If he is asked, he keeps what he has there (?) or takes the other (!). Beside that he begins anew at his desk (r), and the copy on the
// friends' server (s), the desk's profile (p) or its whole folder (f) is kept, and later put back (S, P, F).
struct TwoComputers
{
    // These two are kept and put back together. The key and the desk's own server stay as they
    // are, unlike when the whole folder is put back.
    static constexpr const char* profileFiles[] = {"profile.db", "profile.db.good"};
    TemporaryFolder desk, laptop, keptProfile, keptDesk;
    VisitedCloud friends;
    std::string keptCopy;
    int coins = 9000;                                  // ever less, so that a former progress has more

    // The first letter picks the computer and its server, the others are carried out in order. An
    // answer to the question may stand anywhere after the first letter, as it is looked up before
    // the acts begin.
    std::string Play(const std::string& evening)       // returns the races that he has won
    {
        // Only capitals go to the friends' server. Of the small letters h alone is not offline, so
        // r, which also means the desk, begins anew offline.
        const bool isLaptop = std::tolower(evening[0]) == 'l', isOnline = std::isupper(evening[0]), isHome = evening[0] == 'h';
        // Waiting for a part and breaking off a race are left out: neither counts as having
        // played.
        const bool acts = evening.find_first_of("123456789o") != evening.npos;
        SyncedPlayer game({.data = isLaptop ? laptop.path : desk.path, .offline = !isOnline && !isHome,
                           .server = isOnline ? friends.server.address() : ""}, acts);
        // This holds both ways: a missing question fails, and so does one that the history does
        // not mark.
        CHECK(game.isAsked() == (evening.find_first_of("?!") != evening.npos));
        if (game.isAsked())
        {
            game.Press(evening.find('?') != evening.npos ? "keepLocal" : "keepServer");
            if (!game.IsPlayable())
                game.Press("ok");                      // he reads what goes
            REQUIRE(game.IsPlayable());
        }
        for (const char act : evening.substr(1))
        {
            if (std::isdigit(act))
                Statistics::CommitRaceResult(500000 + act - '0', StageResultType::Win);
            if (act == 'o')
                CHECK(Service<UpgradeService>().SetUpgradeInProcess(36, UpgradeName::Turbo, 5, 600));
            // Two races in one evening, as in D12, lower the coins from 9000 to 8800. If the
            // richer progress were simply preferred, the older one would win.
            if (std::isdigit(act) || act == 'o')
                MoneyManager::main().SetSoft(coins -= 100);
            // Far beyond the 600 given with the order, so the part is ready by then.
            if (act == 'w')
                game.Later(4000);
            // The game ends in the midst of the race, without waiting for an upload. The empty
            // result says nothing about his wins, so a history must not end with such an evening.
            if (act == 'b')
            {
                game.StartStage();
                REQUIRE(game.RunUntil<RacePlayState>(30));
                return "";
            }
        }
        game.AwaitUpload();
        if (evening[0] == 'r')
        {
            ResetAllController::ResetAllAndQuit(false);
            game.Run(0.3f);
            game.Press("ok");
        }
        // Read after the upload, so progress that came in meanwhile is included. Each race appears
        // once and in rising order, whatever the order in which they were won.
        std::string wins;
        for (char race = '1'; race <= '9'; ++race)
            if (Statistics::stageSaves().GetNumberOfSuccessfulTries(500000 + race - '0') > 0)
                wins += race;
        return wins;
    }
    // Copying a folder merges it: files of the same name are replaced, but those that exist only
    // in the target remain.
    static void Put(const std::filesystem::path& from, const std::filesystem::path& to)
    {
        using enum std::filesystem::copy_options;
        std::filesystem::copy(from, to, overwrite_existing | recursive);
    }
    void Keep(bool isProfileAlone)
    {
        if (!isProfileAlone)
            return Put(desk.path, keptDesk.path);
        for (const char* file : profileFiles)
            Put(desk / file, keptProfile / file);
    }
    bool PutBack(bool isProfileAlone)                  // false: nothing was kept
    {
        const TemporaryFolder& kept = isProfileAlone ? keptProfile : keptDesk;
        if (std::filesystem::is_empty(kept.path))
            return false;
        // If the kept folder had no server yet, merging would leave the newer one beside the old
        // profile.
        if (!isProfileAlone)
            std::filesystem::remove_all(desk / "server");              // it may have begun since
        Put(kept.path, desk.path);
        return true;
    }
    // Called after each step. A laptop that played first has its own key and keeps it until k
    // removes it. If neither computer had a key, the copy would throw, so one of them has to have
    // played online or at home first.
    void ShareKey()                                    // with the laptop, unless it has one
    {
        if (!std::filesystem::exists(laptop / "signin"))
            Put(desk / "signin", laptop / "signin");
    }
};
}

TEST_CASE("which of two progresses stays, and who is asked")
{
    // An example, "D1 L d2 L3 D? L": both have race 1, then the desk wins 2 offline and the laptop
    // 3 online. The desk is asked, keeps 1 and 2, and the laptop takes these unasked, hence "12".
    const struct { const char *name, *evenings, *wins; } histories[] = {
        {"he plays in turns, and spends his coins",                "D1 L2 D3 L4 D",         "1234"},
        {"the same, and also at home",                             "h1 D2 L3 D h4 D5 L h",    "12345"},
        {"he has played on both while one was offline",            "D1 L d2 L3 D? L",       "12"},
        {"and takes the other",                                    "D1 L d2 L3 D! L h",     "13"},
        {"plays on elsewhere, and then where the first still lies", "D1 L h2 L3 D! L4 D h",  "134"},
        {"one of them was only switched on",                       "D1 L d2 L D L",         "12"},
        {"a part is ready on the other, where nobody is",          "Do L D1 lw D2 L D",     "12"},
        {"a race was only begun on the other",                     "D1 L db L2 D",          "12"},
        {"the server goes back to a backup",                       "D1 L s D2 S L D L",     "12"},
        {"though both have played since",                          "D1 L s D2 L3 S D L",    "123"},
        {"an old profile is put back",                             "D1 p D2 P D",           "12"},
        {"the same, but he plays at home first",                   "D1 p D2 P h3 D? L",     "13"},
        {"his whole folder is put back, and he plays at home",     "D1 f D2 F h3 D! L",     "12"},
        {"his laptop had an account of its own, and gets his key", "L1 D2 k L? D",          "1"},
        {"his laptop was new, and the desk goes on before it looks", "L D1 k L d2 D L",     "12"},
        {"he begins anew, and keeps that",                         "D12 L r D?3 L",         "3"},
        {"he thinks better of it",                                 "D12 L r D! L",          "12"},
        {"he begins anew, and plays elsewhere before he is asked", "h12 r D3 h? D4 h",      "34"},
    };
    for (const auto& history : histories)
    {
        INFO(history.name);
        TwoComputers his;
        std::string wins;
        std::istringstream evenings(history.evenings);
        for (std::string evening; evenings >> evening;)
        {
            CAPTURE(evening);
            // Only the default case starts the game. The others move files or copies and leave
            // wins from the evening before.
            switch (evening[0])
            {
            case 'k': std::filesystem::remove_all(his.laptop / "signin"); break;       // the desk's comes below
            case 's': his.keptCopy = his.friends.Copy(); break;
            case 'S': his.friends.HandOut(his.keptCopy); break;
            case 'p': his.Keep(true); break;
            case 'P': his.PutBack(true); break;
            case 'f': his.Keep(false); break;
            case 'F': his.PutBack(false); break;
            default: wins = his.Play(evening);
            }
            his.ShareKey();
        }
        // Only the last evening's wins are compared, so a history ends on the computer that has to
        // show the outcome.
        CHECK(wins == history.wins);
    }
}

// Sets predict what the game should do, and each evening is played for real beside them. Play
// checks the question against the predicted mark and returns the wins for comparison.
TEST_CASE("however he plays, and whatever is put back, he is asked only between two progresses that were both played, and none vanishes")
{
    struct Progress
    {
        std::set<char> wins, grownFrom, known;         // races that it has; races and choices that made it; also those given up for it
        // Desk {1,2} and server {1,3} have not grown from each other, so he is asked. If he keeps
        // the desk's, it has grown from {1,2,a} and knows {1,2,3,a}. A laptop with {1,3} then
        // takes it unasked, as its races are all known there. The search needs sorted ranges,
        // which sets are.
        bool HasGrownFrom(const Progress& other) const { return std::ranges::includes(known, other.grownFrom); }
    };
    // Six histories without the variable. A text that is no number counts as 0, and then none is
    // played.
    const char* histories = std::getenv("HISTORIES");  // for a longer look
    for (uint32_t seed = 1; seed <= uint32_t(histories ? std::atoi(histories) : 6); ++seed)
    {
        // The sequence of this generator is fixed by the standard, and the remainder is taken by
        // hand, so a seed that failed gives the same history on another platform.
        std::mt19937 chance(seed);
        TwoComputers his;
        Progress desk, laptop, friends, home, keptFriends, keptProfile, keptDesk, keptHome;            // home: the desk's own server
        // Races are digits and choices letters, so that both can be in one set without being
        // confused.
        char race = '1', choice = 'a';
        std::string history;
        for (int day = 0; day < 14; ++day)
        {
            // The first day is spent online at the desk, so that there is a key to share and a
            // copy on the friends' server. After that ten of the sixteen letters are evenings of
            // play.
            const char act = day == 0 ? 'D' : "DDDLLLdlhhsSpPfF"[chance() % 16];
            std::string evening(1, act);
            switch (act)
            {
            case 's': his.keptCopy = his.friends.Copy(), keptFriends = friends; break;
            // The comma keeps both under the condition: if nothing was kept, neither the server
            // nor its prediction changes.
            case 'S': if (!his.keptCopy.empty()) his.friends.HandOut(his.keptCopy), friends = keptFriends; break;
            case 'p': his.Keep(true), keptProfile = desk; break;
            case 'P': if (his.PutBack(true)) desk = keptProfile; break;
            case 'f': his.Keep(false), keptDesk = desk, keptHome = home; break;
            // The desk's own server lies in its folder and goes back with it, so home is put back
            // here but not with the profile alone.
            case 'F': if (his.PutBack(false)) desk = keptDesk, home = keptHome; break;
            default:
                Progress& own = std::tolower(act) == 'l' ? laptop : desk;
                Progress* copy = act == 'h' ? &home : std::isupper(act) ? &friends : nullptr;
                const bool isKept = chance() % 2 == 0;
                // Offline there is no copy to compare, and one that is already known brings
                // nothing new.
                if (copy && !own.HasGrownFrom(*copy))
                {
                    const bool isAsked = !copy->HasGrownFrom(own);
                    if (isAsked)
                        evening += isKept ? '?' : '!';
                    // Even what he gives up stays known, otherwise the same question would come
                    // again.
                    own.known.insert(copy->known.begin(), copy->known.end());
                    // Keeping his own adds a fresh letter, so the result differs from both former
                    // progresses and the other computer sees it as newer. Otherwise the copy's
                    // races and origin replace his.
                    if (isAsked && isKept)
                        own.grownFrom.insert(choice), own.known.insert(choice++);
                    else
                        own.wins = copy->wins, own.grownFrom = copy->grownFrom;
                }
                // Play knows only the races 1 to 9. The race is added after the answer, as in the
                // evening itself, where the question comes before any act.
                if (race <= '9' && chance() % 4 > 0)
                {
                    for (std::set<char>* races : {&own.wins, &own.grownFrom, &own.known})
                        races->insert(race);
                    evening += race++;
                }
                // An evening with a server ends with an upload, so both now have the same.
                if (copy)
                    *copy = own;
                INFO("seed ", seed, ": ", history, evening);
                CHECK(his.Play(evening) == std::string(own.wins.begin(), own.wins.end()));
            }
            history += evening + ' ';
            his.ShareKey();
        }
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "what a computer uploads where nobody is undoes no order here")
{
    Earn(10, 20'000);
    AwaitUpload();
    // Taken before the order below, so the copy knows nothing of the part. The old seal has to go,
    // because a new one is put on before the upload.
    const std::string idle = Edited(CloudCopy(), [](auto& records)
    {
        records.erase("seal");
        records["SaveData.MoneySaveData"]["money"] = "20001";          // a subscriber's, say
    });
    CHECK(Service<UpgradeService>().SetUpgradeInProcess(36, UpgradeName::Turbo, 5, 600));
    // Less than the 20001 of the copy, so by coins alone the other one would look better.
    MoneyManager::main().SetSoft(15'000);
    UploadFromElsewhere(Service<SyncManager>().seal.Put(idle));
    // Several exchanges, so that a copy taken over only at a later one would show as well.
    for (int i = 0; i < 3; ++i)
        AwaitUpload();
    CHECK(!isAsked());
    CHECK(Service<UpgradeService>().HasUpgradeInProcess(36, UpgradeName::Turbo));
    CHECK(CloudCopy().find(R"("money":"15000")") != std::string::npos);
}

TEST_CASE("who has just pressed something when newer progress comes has not played here by that")
{
    VisitedCloud friends;
    SyncedPlayer game({.server = friends.server.address()});
    game.Earn(10, 100);
    game.AwaitUpload();
    std::string elsewhere = friends.Copy();
    for (const char* points : {"20", "30"})            // there he plays on, whatever comes from here
    {
        // Each copy is built on the one sent from there before, not on what this computer has
        // uploaded since. The second round thus meets a line of progress that goes on by itself.
        elsewhere = game.SentFromElsewhere(elsewhere, Edited(elsewhere, [points](auto& records)
        {
            records["SaveData.ExperienceSaveData"]["exp"] = points;
        }));
        friends.HandOut(elsewhere);
        // The touch comes right before the request, so it is as fresh as can be when the newer
        // copy arrives. It must not count as progress of his own.
        game.Touch();
        ProfileSync::Request();
        REQUIRE(game.RunUntil([points] { return SyncedPlayer::experience() == std::atoi(points); }, 5));
        CHECK(!game.isAsked());
        game.AwaitUpload();
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "who comes back to a window about a part that got ready, and closes it, is not asked")
{
    Earn(10, 20'000);
    CHECK(Service<UpgradeService>().SetUpgradeInProcess(36, UpgradeName::Turbo, 5, 600));
    AwaitUpload();
    // He is away while the 600 of the order pass, so the part gets ready without any act of his.
    isThere = false;
    Later(600);
    UIModalWindowContext::Show("#ui_warning", "#ui_warning", "#ui_ok", ContextOwner::current());
    UploadFromElsewhere(Edited(CloudCopy(), [](auto& records) { records["SaveData.MoneySaveData"]["money"] = "5000"; }));
    ProfileSync::Request();
    Run(1);
    // With the window open the newer copy is found but not yet taken. The key press and the
    // marking as seen that follow belong to closing it, and must not turn into a question.
    CHECK(ProfileSync::currentSyncState() == SyncState::Conflict);
    Type("rightShift");
    Service<UpgradeService>().MarkProcessedUpgradesAsSeen(36, false);
    Service<UpgradeService>().MarkProcessedUpgradesAsSeen(36, true);
    Press("ok");
    REQUIRE(RunUntil([] { return MoneyManager::main().totalSoft() == 5000; }, 5));
}

// The first game ends with its block before the second opens the same folder, so the separate
// career arrives at a profile that already has 40 items of its own.
TEST_CASE("a separate career that comes without items leaves those at home")
{
    const TemporaryFolder data;
    VisitedCloud friends;
    const DriverOptions visiting{.data = data.path, .server = friends.server.address()};
    std::string career;
    {
        SyncedPlayer game(visiting);
        Service<Inventory>().Add(InventoryUtils::Create(booster, 40));
        game.AwaitUpload();
        career = game.SentFromElsewhere(friends.Copy(), Edited(friends.Copy(), [](auto& records)
        {
            records["SaveData.UserProfileSaveData"]["isApart"] = "True";
            records.erase("SaveData.InventorySaveData");
        }));
    }
    friends.HandOut(career);
    SyncedPlayer game(visiting);
    REQUIRE(Career::IsAway());
    // A record missing from the career has to read as empty. If the items at home showed through,
    // this would be 40.
    CHECK(Service<Inventory>().GetCount(booster) == 0);
    game.SetServer("");
    game.Restart();
    CHECK(Service<Inventory>().GetCount(booster) == 40);
}

TEST_CASE_FIXTURE(SyncedPlayer, "of two copies the one with a paid month of VIP is richer, and the other says what would go")
{
    const auto withMoreDays = [](int days)
    {
        VIPService::AddVIPLevel(1, false, days * 24 * 3600, false);
        return Service<SyncManager>().GetLocalProgress().value();
    };
    // The two are measured one after the other, so the second includes the first one's days. The
    // expected loss is the 30 that were added between them.
    const ProgressEssence before = withMoreDays(5), after = withMoreDays(30);
    CHECK(after.IsRicherThan(before));
    CHECK(!before.IsRicherThan(after));
    CHECK(after.TextOfLoss(before) == "Days of VIP: 30");

    VIPService::AddVIPLevel(1, true, 0, false);
    // The copy of after was measured before VIP was given for good, so it has only days, however
    // many wins and points it gets below. With 49 wins against 40 it must still not count as
    // richer.
    ProgressEssence lasting = Service<SyncManager>().GetLocalProgress().value(), ahead = after;
    lasting.stagesWon = {{{"500001", 40}}};
    ahead.stagesWon = {{{"500001", 49}}};              // who has driven more meanwhile on another computer
    ahead.xp += 500;
    CHECK(!ahead.HasAllOf(lasting));
    CHECK(lasting.IsRicherThan(ahead));
    CHECK(lasting.TextOfLoss(ahead).find("VIP for good") != std::string::npos);
}

TEST_CASE_FIXTURE(SyncedPlayer, "who comes back when his VIP has run out hears of no newer progress")
{
    Earn(10, 100);
    VIPService::AddVIPLevel(1, false, 3 * 24 * 3600, false);
    AwaitUpload();
    // The waits add up: 2.5 days are within the 3 that he has, and the next one brings it to 3.5,
    // past the end. The log is emptied each time, so only the latest start is searched.
    for (const double days : {2.5, 1.0})
    {
        log.clear();
        Game::Restart(days * 24 * 3600);
        CHECK(isSynced());
        CHECK(log.find("Detected conflict") == log.npos);
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "what a new feature has sold on another computer is not replaced without a word")
{
    NewFeatureSaveData& feature = Record<NewFeatureSaveData>();
    feature.bought = {7};
    feature.Save();
    AwaitUpload();
    const std::string elsewhere = CloudCopy();
    // This computer uploads its progress without the purchase, and the coin added next changes it
    // once more. When the former copy comes back, both sides differ from what was last exchanged.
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
    // The reference was taken before the exchange, so this also needs the record to be filled in
    // place and not replaced by another object.
    CHECK(feature.bought == std::vector{7});
}
