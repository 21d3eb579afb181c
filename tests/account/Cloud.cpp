// A player, his devices and the copy of his profile.
#include "account/ProfileChecks.h"
#include "account/SyncManager.h"
#include "app/ServerLink.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/screens/MapSamples.h"
#include "carmodel/CarModel.h"
#include "core/TimeTracker.h"
#include "data/Database.h"
#include "data/GameVersion.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventorySaveData.h"
#include "economy/items/InventoryUtils.h"
#include "engine/device/Window.h"
#include "flow/UIModalWindowContext.h"
#include "guidance/Guidance.h"
#include "persistence/InputControlSaveData.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/Player.h"
#include "playtester/FullDisk.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"
#include "store/IAPManager.h"
#include "store/SalesSaveData.h"
#include "store/SpecialOffers.h"
#include "store/Store.h"
#include "support/ServerProgram.h"
#include "timedevents/TimedEventSaveData.h"
#include <unistd.h>

namespace
{
// Builds a profile text with an experience record and nothing else, the number written as a
// string. What is passed as more goes in just before the last brace, so it has to bring its own
// leading comma. As the text has neither coins nor cars, taking such a profile from the cloud can
// cost the player what he has here.
std::string ProfileWithExperience(int points, const std::string& more = "")
{
    return fmt::format(R"({{"SaveData.ExperienceSaveData":{{"exp":"{}","__class":"SaveData.ExperienceSaveData"}}{}}})", points, more);
}

// Replaces the first occurrence and leaves later ones. It fails the test when there is none, so
// that a change in the stored format can't let a test go on with an unaltered text.
std::string Changed(std::string text, std::string_view from, std::string_view to)
{
    REQUIRE(text.find(from) != text.npos);
    return text.replace(text.find(from), from.size(), to);
}

// Goes by the beginning of the name, so that profile.db.good goes together with profile.db, while
// the settings and the key stay. The callers first let the running game go out of scope, so that
// it can't write the files again.
void RemoveProfileStore(const std::filesystem::path& data)
{
    for (const auto& file : std::filesystem::directory_iterator(data))
        if (file.path().filename().string().starts_with("profile.db"))
            std::filesystem::remove(file.path());
}

// The list is kept in a local because the iterator points into it. The result is dereferenced
// without a test for the end, so at least one visible car must still be without an owner.
int SomeCarNotOwned()
{
    const std::vector<int> cars = CarServiceManager::allVisibleCarsIds();
    return *std::ranges::find_if_not(cars, CarServiceManager::IsCarOwned);
}
}

TEST_CASE("on one machine nobody is asked: not after a sale, not after a kill")
{
    // The second folder holds the disk as it was at one moment of the first run, and is later put
    // back in place of the real one.
    const TemporaryFolder data, killed;
    {
        SyncedPlayer game({.data = data.path});
        CHECK(game.isSynced());
        CHECK(game.clocks.realTime < 1);
        game.Earn(10, 777);
        const int car = SomeCarNotOwned();
        CarServiceManager::TrySetCarPurchased(car, true);
        game.AwaitUpload();
        // Taken after the upload and before the sale, so this file has the car just as the cloud
        // has it. What follows in this block is missing from it.
        std::filesystem::copy(data / "profile.db", killed / "profile.db");
        CHECK(game.CloudCopy().find(R"("money":"777")") != std::string::npos);
        CHECK(game.CloudCopy().find(ProfileSync::svLoginToken()) == std::string::npos);
        CarServiceManager::TrySetCarPurchased(car, false);
        // The sale can't be uploaded any more, so the cloud still has the car when the game starts
        // again without it. That start must open the map all the same.
        game.network.Break(Trouble::Gone, "/userstate");
        game.Restart();
        CHECK(game.IsOpen("WorldMapState"));
        CHECK(game.isSynced());
    }
    RemoveProfileStore(data.path);                     // as a kill leaves it
    std::filesystem::copy(killed.path, data.path, std::filesystem::copy_options::overwrite_existing | std::filesystem::copy_options::recursive);
    SyncedPlayer game({.data = data.path});
    CHECK(game.IsOpen("WorldMapState"));
    CHECK(game.isSynced());
    CHECK(MoneyManager::main().totalSoft() == 777);

    // The server is set back to the copy with 777 coins while this computer already has 778. The
    // start has to keep the 778 and bring both sides in step.
    const std::string former = game.CloudCopy();
    game.Earn(10, 778);
    game.AwaitUpload();
    game.UploadFromElsewhere(former);                  // as a power cut may leave the server
    game.Restart();
    CHECK(game.isSynced());
    CHECK(MoneyManager::main().totalSoft() == 778);
}

TEST_CASE("a profile that is destroyed comes back from the cloud without a question, and a line says so")
{
    const TemporaryFolder data;
    {
        SyncedPlayer game({.data = data.path});
        game.Earn(10, 777);
        game.AwaitUpload();
    }
    // Only the profile goes. The second game gets the same folder and finds the cloud's copy
    // again, but has nothing of its own to set against it.
    RemoveProfileStore(data.path);
    SyncedPlayer game({.data = data.path});
    CHECK(!game.isAsked());
    REQUIRE(game.IsPlayable());
    game.Run(0.1f);
    CHECK(game.Words("UINewerProgressLine") == LocDB::Get("#sync_newer_taken"));
    // The line goes away by itself: it is there after a tenth of a second and gone ten seconds
    // later.
    game.Later(10);
    game.Run(0.1f);
    CHECK(!game.Shown("UINewerProgressLine"));
    CHECK(game.experience() == 10);
    CHECK(MoneyManager::main().totalSoft() == 777);
    game.Restart();
    CHECK(game.IsOpen("WorldMapState"));
    CHECK(MoneyManager::main().totalSoft() == 777);
    CHECK(game.errors == 0);
}

TEST_CASE("who has won something on both computers chooses, with each device")
{
    for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad})
    {
        CAPTURE(int(device));
        SyncedPlayer game;
        game.Earn(10, 777);
        game.AwaitUpload();
        // Both sides have moved on from the copy they shared: the cloud has 500 points and 777
        // coins, this computer 10 points and, after the next line, 778 coins. Neither can be taken
        // without losing something of the other.
        game.UploadFromElsewhere(Changed(game.CloudCopy(), R"("exp":"10")", R"("exp":"500")"));
        game.Earn(10, 778);
        game.Restart();
        REQUIRE(game.isAsked());
        // There is no way round the question. Escape and a long wait leave it open, no cross is
        // offered, and the cloud's figures still stand there.
        game.Type("escape");
        game.Later(100);
        game.Run(40);
        CHECK(!game.Shown("cross"));
        CHECK(game.Words("server/money") == "777");

        game.Press("keepLocal", device);               // the lesser one: he is warned, and thinks again
        game.Press("cancel", device);
        // Here one coin is lost and 490 points are won, so no warning comes between: the game has
        // to be playable right after this press.
        game.Press("keepServer", device);
        CHECK(game.IsPlayable());
        CHECK(game.experience() == 500);
        game.Restart();
        CHECK(game.IsOpen("WorldMapState"));
        CHECK(MoneyManager::main().totalSoft() == 777);
        CHECK(game.errors == 0);
    }
}

TEST_CASE("a copy that was damaged on the server counts as none, and the next upload heals it")
{
    // The first case leaves a well-formed text with 773 coins, which can be told from a good one
    // by the mark stored beside it. The second cuts off the first character, and the third spoils
    // the mark while the text stays whole.
    const struct { std::string name; const char* harm; } cases[] = {
        {"one digit of the text", "UPDATE copies SET state = replace(state, '777', '773')"},
        {"a text that nobody can read", "UPDATE copies SET state = substr(state, 2)"},
        {"its mark", "UPDATE copies SET mark = 'x' || substr(mark, 2)"},
    };
    for (const auto& c : cases)
        for (const bool inPlay : {false, true})
        {
            INFO(c.name);
            CAPTURE(inPlay);
            SyncedPlayer game;
            game.Earn(10, 777);
            game.AwaitUpload();
            // The statement must report exactly one row. If it no longer fitted the table, the
            // copy would stay whole and the test would prove nothing.
            Service<ServerLink>().ownServer()->WithDatabase([&](Sql& sql) { REQUIRE(sql.Run(c.harm) == 1); });
            if (!inPlay)
                game.Restart();
            CHECK(!game.isAsked());
            game.Earn(0, 888);
            // Healing may take a second round, so two are allowed before the cloud has to hold the
            // 888 coins.
            game.AwaitUpload();
            game.AwaitUpload();
            CHECK(game.CloudCopy().find(R"("money":"888")") != std::string::npos);
            game.Restart();
            CHECK(!game.isAsked());
            CHECK(game.isSynced());
        }
}

TEST_CASE("the richer progress has the focus, and who gives it up is told what goes and asked again")
{
    for (const bool isLocalRicher : {false, true})
    {
        CAPTURE(isLocalRicher);
        SyncedPlayer game;
        game.Earn(10, 100);
        game.AwaitUpload();
        // One side gets 5 000 coins and the other 169 090, here by changing the cloud's text and
        // below by setting the local sum. The points are the same, so the coins decide which side
        // is the richer.
        game.UploadFromElsewhere(Changed(game.CloudCopy(), R"("money":"100")", isLocalRicher ? R"("money":"5000")" : R"("money":"169090")"));
        MoneyManager::main().SetSoft(isLocalRicher ? 169'090 : 5'000);
        game.Restart();
        REQUIRE(game.isAsked());
        // Presses the button of the poorer side, which isn't the one in focus. The warning names
        // the difference: 169 090 less 5 000 is 164 090.
        game.Press(isLocalRicher ? "keepServer" : "keepLocal");
        CHECK(game.Words("UIModalWindowContext/message").find("Coins: 164 090") != std::string::npos);
        game.Press("cancel");
        CHECK(game.isAsked());
        // To cancel is no choice, so the question must also outlive a restart. Enter then takes
        // what has the focus, and in both rounds that has to be the 169 090.
        game.Restart();
        REQUIRE(game.isAsked());
        game.Type("enter");
        REQUIRE(game.IsPlayable());
        CHECK(MoneyManager::main().totalSoft() == 169'090);
    }
}

TEST_CASE("what this computer has lost comes back from the cloud, before anything is uploaded")
{
    namespace fs = std::filesystem;
    // Spoils a single record through Preferences, so that the store around it stays in order; the
    // text breaks off in the middle of a value. It is static because the entries of the table are
    // plain function pointers, and their lambdas can't capture anything.
    static constexpr auto breakRecord = [](const fs::path& data, const char* name)
    {
        Preferences(data / "profile.db").SetText(std::string("SaveData.") + name, R"({"money":"7)");
    };
    // The first case gives back files that are sound but old. The second spoils the profile and
    // its .good file alike, so that neither can stand in for the other. The last two harm one
    // record each.
    const struct { std::string name; void (*harm)(const fs::path& data, const fs::path& backup); } cases[] = {
        {"an older backup is put back", [](auto& data, auto& backup)
         {
             fs::copy(backup, data, fs::copy_options::overwrite_existing | fs::copy_options::recursive);
         }},
        {"both stores are garbled", [](auto& data, auto&)
         {
             for (const char* file : {"profile.db", "profile.db.good"})
                 WriteFileWhole(data / file, std::string(5000, 'x'));
         }},
        {"his money is unreadable", [](auto& data, auto&) { breakRecord(data, "MoneySaveData"); }},
        {"his story is unreadable", [](auto& data, auto&) { breakRecord(data, "UnlockedStagesSaveData"); }},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const TemporaryFolder data, backup;
        {
            SyncedPlayer game({.data = data.path});
            game.Earn(10, 100);
            game.AwaitUpload();
            // The backup is made between the two uploads: it has 100 coins, while the cloud goes
            // on to 77 777 coins and stage 3. A start that trusted the backup would send the older
            // state over the newer one.
            for (const char* file : {"profile.db", "profile.db.good"})
                fs::copy(data / file, backup / file);
            game.Earn(10, 77'777);
            // The record is changed directly and not through a service, so it has to be saved by
            // hand before the upload.
            SyncedPlayer::Record<UnlockedStagesSaveData>().storyUnlockData = {5000, 3};
            SyncedPlayer::Record<UnlockedStagesSaveData>().Save();
            game.AwaitUpload();
        }
        c.harm(data.path, backup.path);
        SyncedPlayer game({.data = data.path});
        // This computer has only lost something and has nothing new to defend, so the cloud's
        // progress comes back without a question and in full.
        CHECK(!game.isAsked());
        CHECK(MoneyManager::main().totalSoft() == 77'777);
        CHECK(SyncedPlayer::Record<UnlockedStagesSaveData>().storyUnlockData.stageOrder == 3);
        game.Restart();
        CHECK(!game.isAsked());
        CHECK(game.isSynced());
    }
}

TEST_CASE("a repair that has cost nothing asks nothing, nor does the start after it")
{
    const TemporaryFolder data;
    {
        SyncedPlayer game({.data = data.path});
        game.Earn(10, 100);
        game.AwaitUpload();
    }
    // A lone brace makes this record unreadable. The coins and points are in other records, so the
    // repair costs nothing that the cloud would have to give back.
    Preferences(data / "profile.db").SetText("SaveData.GeneralSaveData", "{");
    {
        SyncedPlayer game({.data = data.path});
        REQUIRE(game.isSynced());
        // From here on the cloud stays at 100 coins while this computer gets 200. The last start
        // must not take the earlier repair for a loss, or it would bring back the 100.
        game.network.Break(Trouble::Gone, "/userstate");               // he quits before the next upload
        game.Earn(10, 200);
    }
    SyncedPlayer game({.data = data.path});
    CHECK(!game.isAsked());
    CHECK(MoneyManager::main().totalSoft() == 200);
}

TEST_CASE("where the copy of a damaged profile is whole, an older one in the cloud takes nothing from it")
{
    for (const bool isGone : {true, false})
    {
        CAPTURE(isGone);
        const TemporaryFolder data;
        {
            SyncedPlayer game({.data = data.path});
            game.Earn(10, 100);
            game.AwaitUpload();
            // The container and the bought gold come after the break, so they exist on this
            // computer alone. If the start took the cloud's older copy, both would be lost without
            // a word.
            game.network.Break(Trouble::Gone, "/userstate");
            Service<Inventory>().Add(InventoryUtils::Create("container_12", 1));
            SyncedPlayer::Record<TimedEventSaveData>().boughtGold = {{100, "request", "purchase"}};
            SyncedPlayer::Record<TimedEventSaveData>().Save();
        }
        // Once the profile is missing and once it is there but unreadable. In both rounds the
        // .good file beside it is left alone and has to supply what the cloud doesn't have.
        if (isGone)
            std::filesystem::remove(data / "profile.db");
        else
            WriteFileWhole(data / "profile.db", std::string(5000, 'x'));
        SyncedPlayer game({.data = data.path});
        CHECK(!game.isAsked());
        CHECK(Service<Inventory>().GetCount("container_12") == 1);
        CHECK(SyncedPlayer::Record<TimedEventSaveData>().boughtGold.size() == 1);
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "who has got the cloud's progress is not asked later, though nothing could be uploaded since")
{
    Earn(10, 100);
    AwaitUpload();
    UploadFromElsewhere(ProfileWithExperience(500));
    // The next start still gets the cloud's 500 points, so this break stops the uploads and not
    // the download. It is not mended to the end of the test.
    network.Break(Trouble::Gone, "/userstate");
    Restart();
    CHECK(!isAsked());
    REQUIRE(IsPlayable());
    CHECK(experience() == 500);
    // Earn adds the points but sets the coins: 500 and 10 make 510 points, and the coins become
    // 200. These are played on top of the cloud's progress and so are no rival to it.
    Earn(10, 200);
    Restart();
    CHECK(!isAsked());
    CHECK(isSynced());
    CHECK(experience() == 510);
}

TEST_CASE_FIXTURE(SyncedPlayer, "what he does while the cloud's progress, just taken, is on its way back stays when he quits")
{
    Earn(10, 100);
    AwaitUpload();
    UploadFromElsewhere(Changed(CloudCopy(), R"("exp":"10")", R"("exp":"20")"));
    // Makes the server slow and busy, so that the progress just taken can't be confirmed by an
    // upload before the player goes on and quits.
    network.slowSeconds = 9;
    network.Break(Trouble::BusyForLong, "/userstate");
    Restart();
    REQUIRE(IsPlayable());
    const int soft = MoneyManager::main().totalSoft();
    MoneyManager::main().SetSoft(soft - 50);           // less: nothing by which his own would count as the newer one
    Restart();
    REQUIRE(IsPlayable());
    // The points show that the cloud's progress was taken, and the coins that the later loss of 50
    // was kept. Taking the cloud's copy a second time would give the 50 back.
    CHECK(experience() == 20);
    CHECK(MoneyManager::main().totalSoft() == soft - 50);
}

TEST_CASE_FIXTURE(SyncedPlayer, "who chooses the cloud's progress while the server goes has chosen")
{
    Earn(10, 100);
    AwaitUpload();
    UploadFromElsewhere(ProfileWithExperience(500));
    Earn(10, 200);
    AwaitUpload();
    // Waits until the question is open and only then breaks the server, so that the choice itself
    // runs into the failure.
    REQUIRE(RunUntil(isAsked, 5));
    network.Break(Trouble::Gone, "/userstate");
    Press("keepServer");
    Press("ok");                                       // that one has no car
    Run(0.2f);
    AwaitControl("ok");
    CHECK(Words("UIModalWindowContext/title") == LocDB::Get("#something_went_wrong_title"));
    Press("ok");
    network.Mend();
    // Nobody presses keepServer again after the server is back: the choice made before has to be
    // carried out in these rounds, without a new question.
    AwaitUpload();
    AwaitUpload();
    CHECK(!isAsked());
    CHECK(isSynced());
    CHECK(experience() == 500);
}

TEST_CASE("what was earned on a full disk is in the cloud, and back at the next start")
{
    const TemporaryFolder serverData, data;
    // The server has a folder of its own, apart from the player's data, and outlives the three
    // games that follow one another here.
    const ServerProgram server(serverData.path);
    const DriverOptions options{.data = data.path, .server = server.address()};
    // This player is a temporary and is gone at the end of the statement, so the first run is over
    // and its 100 coins are saved before the disk fills up.
    SyncedPlayer(options).Earn(10, 100);
    {
        // Declared before the game and therefore destroyed after it: the disk is still full while
        // the game closes, and the 777 coins can't slip onto it at the end.
        const FullDisk disk;
        SyncedPlayer game(options);
        game.Earn(0, 777);
        game.AwaitUpload();
        CHECK(game.Words("window/title") == "Progress is not saved");
    }
    SyncedPlayer game(options);
    CHECK(!game.isAsked());
    // The disk still has 100 and the cloud 777, so this sum can have come from nowhere else.
    CHECK(MoneyManager::main().totalSoft() == 777);
}

TEST_CASE_FIXTURE(SyncedPlayer, "nothing is uploaded over what another computer has sent meanwhile, with a social account or without")
{
    Earn(10, 100);
    bool isSocial = false;
    // The body is run again with a new player for each branch. The two flags tell the common part
    // below which branch was entered.
    SUBCASE("without") {}
    SUBCASE("with one")
    {
        isSocial = true;
        OpenSyncPage();
        Press("socialSignIn");
        Press("ok");
        Press("cross");
    }
    AwaitUpload();
    // Keeps the text as the cloud holds it now, so that later checks can show that not a character
    // of it was replaced.
    const std::string other = UploadFromElsewhere(ProfileWithExperience(500));
    bool playsOn = false;
    SUBCASE("he plays on, and is asked on the map as soon as it is known") { playsOn = true; }
    SUBCASE("he starts again, and has it") {}
    if (playsOn)
    {
        // A change of his own makes the two sides differ. Without it the cloud's 500 points would
        // be taken at the next start and there would be nothing to ask.
        MoneyManager::main().SetSoft(200);
        AwaitUpload();
        Run(0.2f);
        REQUIRE(isAsked());
        CHECK(Words("UISyncSelectProgressModalPanel/message") == LocDB::Get("#sync_choose_changed"));
        Type("escape");
        CHECK(!Service<IAPManager>().InitiatePurchase({SubscriptionManager::GetWeeklyStoreItem()}, {}));       // until he has chosen
        CHECK(Service<IAPManager>().lastErrorString == LocDB::Get("#sync_choose_first"));
        // Escape has left the question unanswered. Three more rounds of uploading must neither
        // close it nor touch the other computer's copy.
        for (int i = 0; i < 3; ++i)
            AwaitUpload();
        CHECK(isAsked());
        CHECK(CloudCopy() == other);
    }
    // Forgets the earlier requests, so that the count below is of this start alone.
    network.sent.clear();
    Restart();                                         // also with the question still open, as after a kill
    // With a social account the start has to do without a sign-in; without one there must be at
    // least one. The comparison with the flag checks both.
    CHECK((network.Count("/authenticate") == 0) == isSocial);
    // An open question comes back after the restart. Where he hasn't played on, the cloud's
    // progress was simply taken.
    CHECK(isAsked() == playsOn);
    if (playsOn)
    {
        CHECK(CloudCopy() == other);
        Press("keepServer");
        Press("ok");                                   // that one has no car
    }
    CHECK(IsPlayable());
    CHECK(experience() == 500);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SyncedPlayer, "who keeps his own while another computer uploads chooses again; who takes the other's gets what it has become")
{
    // Both rounds use one player. In the first the cloud goes from 500 to 600 points while the
    // question is open, and in the second, which begins with 610 points here, from 700 to 800.
    for (const bool keepsLocal : {true, false})
    {
        CAPTURE(keepsLocal);
        Earn(10, keepsLocal ? 100'000 : 200'000);
        UploadFromElsewhere(ProfileWithExperience(keepsLocal ? 500 : 700));
        OpenSyncPage();
        Press("synchronize");
        REQUIRE(RunUntil(isAsked, 1));
        // The question on the screen still shows the former figures. The answer below is therefore
        // given to a copy that no longer exists.
        const std::string newest = UploadFromElsewhere(ProfileWithExperience(keepsLocal ? 600 : 800));
        Press(keepsLocal ? "keepLocal" : "keepServer");
        // The warning comes only where much is given up, so it is answered if it is there.
        if (Shown("UIModalWindowContext/ok"))
            Press("ok");                               // he gives up much
        Run(0.2f);
        if (keepsLocal)
        {
            // His own progress must not go over a copy he hasn't seen. He is asked again, with the
            // 600 points in place of the 500, and the cloud is as the other computer left it.
            REQUIRE(RunUntil(isAsked, 5));
            CHECK(CloudCopy() == newest);
            CHECK(Words("server/xp") == "600 XP");
            CHECK(Words("UISyncSelectProgressModalPanel/message") == LocDB::Get("#sync_choose_changed"));
            Press("keepServer");
            if (Shown("UIModalWindowContext/cancel"))
                Press("ok");
        }
        Run(0.2f);
        AwaitControl("ok");
        CHECK(Words("message") == "The cloud has the same progress as this computer.");
        Press("ok");
        Press("cross");
        // Whoever takes the cloud's side gets what is there now: 800 points and not the 700 he was
        // shown.
        CHECK(experience() == (keepsLocal ? 600 : 800));
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SyncedPlayer, "two sides with the same figures raise no question")
{
    const std::pair<const char*, void (*)()> cases[] = {
        {"a lesson was shown",   [] { TutorialHelper::GetSaveData().SetTutorialShown(TutorialKeys::Intro, true); }},
        {"a purchase was begun", [] { Record<IapStoreSaveData>().SetStartedMetaInfo("racing.hard_1", "just paid"); }},
        {"a race was tried",     [] { Statistics::stageSaves().AddOneTry(500003); }},
        {"each computer has paid him for the same level", []
        {
            // The payment is made before the upload, so both sides have the same 1000 coins more.
            // What then differs is a booster, which is none of the figures that are compared.
            MoneyManager::main().SetSoft(MoneyManager::main().totalSoft() + 1000);
            UploadFromElsewhere(Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile());
            Service<Inventory>().Add(InventoryUtils::Create("booster_time", 1));      // there it was another one
        }},
    };
    // The cases run one after another with the same player, so each begins by bringing both sides
    // in step again.
    for (const auto& [name, happens] : cases)
    {
        INFO(name);
        Run(1);
        AwaitUpload();
        // The added space changes nothing in the content, but the cloud's text is now another than
        // the one this computer remembers sending.
        UploadFromElsewhere(CloudCopy() + ' ');        // not the very text that was sent from here
        happens();
        Restart();
        CHECK(!isAsked());
        CHECK(isSynced());
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "a profile from a newer version is refused before it takes the place of this one")
{
    Earn(10, 100);
    AwaitUpload();
    // A constant, because fmt checks its format while compiling. The doubled braces come out as
    // single ones, and the comma in front is the one that ProfileWithExperience needs.
    constexpr const char* user = R"(,"SaveData.UserProfileSaveData":{{"gameVersion":"{}","__class":"SaveData.UserProfileSaveData"}})";
    UploadFromElsewhere(ProfileWithExperience(48'900, fmt::format(user, GameVersion::versionAsLinearNumber() + 1)));
    Restart();
    CHECK(Words("server/xp") == "48 900 XP");
    // The refusal comes at the moment of choosing. To cancel leads back to the question, to
    // confirm leads out of the game, and after both the 10 points of this computer are untouched.
    Press("keepServer");
    CHECK(Words("UIModalWindowContext/title") == "Older version");
    Press("cancel");
    CHECK(isAsked());
    CHECK(experience() == 10);
    Press("keepServer");
    Press("ok");
    CHECK(QuitRequested());
    CHECK(experience() == 10);
}

TEST_CASE("a profile that still stands in the lessons goes on with them, whether it comes at the start or in play")
{
    const TemporaryFolder data;
    const DriverOptions guided{.data = data.path, .guided = true};
    std::string inLessons;
    {
        SyncedPlayer game(guided);
        game.Earn(10, 777);
        // Two lessons count as shown, so the copy stands in the middle of them and has to lead on
        // to the next race by itself.
        for (const TutorialKeys key : {TutorialKeys::Intro, TutorialKeys::TutorialStage1})
            TutorialHelper::GetSaveData().SetTutorialShown(key, true);
        game.AwaitUpload();
        inLessons = game.CloudCopy();
    }
    RemoveProfileStore(data.path);
    SyncedPlayer game(guided);
    CHECK(!game.isAsked());
    REQUIRE(game.RunUntil<RacePlayState>(30));
    CHECK(RaceContextData::lastStageId() == 99902);
    CHECK(PurchaseService::IsStoreOk());               // nothing of the start was left out
    CHECK(game.errors == 0);

    // Now the other way round: here the lessons are done, and the copy that is still in them
    // arrives while the game is running.
    TutorialHelper::GetSaveData().SetAllTutorialsShown();
    game.Restart();
    REQUIRE(game.IsPlayable());
    game.Earn(0, 888);                                 // so that the two are in conflict
    // With 20 points against 10 in the cloud and 888 coins against 777 here, each side is ahead in
    // something, and he has to choose.
    game.UploadFromElsewhere(Changed(inLessons, R"("exp":"10")", R"("exp":"20")"));
    game.OpenSyncPage();
    game.Press("synchronize");
    game.Press("keepServer");
    game.Run(0.2f);
    CHECK(game.RunUntil<RacePlayState>(30));
    CHECK(game.errors == 0);
}

TEST_CASE("who chooses his first car stays in the garage, though the cloud still has the one that every profile begins with")
{
    SyncedPlayer game({.guided = true});
    using enum TutorialKeys;
    for (const TutorialKeys key : {Intro, TutorialStage1, TutorialStage2, TutorialStage3})
        TutorialHelper::GetSaveData().SetTutorialShown(key, true);
    game.Earn(10, 6'000);                              // enough for any of them
    game.AwaitUpload();
    game.Restart();
    // Waits until the car that he began with is gone here while the cloud still has it. In the two
    // seconds that follow, that copy must neither bring the car back nor raise a conflict.
    REQUIRE(game.RunUntil([] { return CarServiceManager::GetOwnedCarIds().empty(); }, 10));
    game.Run(2);
    CHECK(game.isSynced());
}

TEST_CASE("who takes the cloud's progress at the start has the season at once")
{
    const TemporaryFolder data;
    {
        SyncedPlayer game({.data = data.path});
        WinSampleStages(42);                           // without a lesson
        game.AwaitUpload();
    }
    RemoveProfileStore(data.path);
    // A guided start with no profile on the disk: what the cloud gives has to be in force early
    // enough for the button to name the season within two seconds.
    SyncedPlayer game({.data = data.path, .guided = true});
    REQUIRE(game.IsPlayable());
    game.Run(2);
    CHECK(game.Words("multiplayer").find("Season") != std::string::npos);
}

TEST_CASE("VIP, waits and the season of a copy that is taken back go on, whatever the date was when he played")
{
    constexpr int64_t anHour = TimeTracker::TIME_HOUR, aDay = TimeTracker::TIME_DAY, evening = 3 * anHour;
    // The third column is how far the date has moved since the evening, the last how much of that
    // may be taken from his VIP time.
    const struct { const char* name; bool losesAll; int64_t dateMoves, counted; } cases[] = {
        {"only the records are lost, and the game's clock tells the time",           false, 2 * anHour, 2 * anHour},
        {"the key is lost too, and his date that was a month behind is put right",   true,  30 * aDay,  0},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        const TemporaryFolder data;
        {
            SyncedPlayer game({.data = data.path});
            WinSampleStages(42);                       // without a lesson
            VIPService::AddVIPLevel(3, false, 7 * aDay, false);
            game.Later(evening);
            game.AwaitUpload();
        }
        RemoveProfileStore(data.path);
        // Without the settings and the key the game has lost its own account of the time as well,
        // and has to do with what the copy says.
        if (c.losesAll)
            for (const char* file : {"settings.db", "settings.db.good", "preferences.key", "preferences.key.good"})
                std::filesystem::remove(data / file);
        SyncedPlayer game({.data = data.path, .secondsSinceLastRun = double(evening + c.dateMoves)});
        REQUIRE(game.IsPlayable());
        game.Run(2);
        CHECK(VIPService::currentVIPLevel() == 3);
        // Seven days are 168 hours, of which the evening took 3. In the first case 2 more are
        // counted and 163 remain; in the second none of the thirty days counts and 165 remain. A
        // minute either way is allowed for the run itself.
        CHECK(std::abs(VIPService::remainingVIPTime() - (7 * aDay - evening - c.counted)) < 60);
        CHECK(game.Words("multiplayer").find("Season 1") != std::string::npos);
    }
}

TEST_CASE("a tank that he has emptied fills until he sits down at his other computer")
{
    const TemporaryFolder data;
    // Stands outside the block because the second game is started with it, after the first one is
    // gone.
    double period = 0;
    {
        SyncedPlayer game({.data = data.path});
        period = Service<FuelService>().GetFuelAddPeriodInSeconds();
        game.Earn(10, 777);
        Service<FuelService>().ChangeFuel(-Service<FuelService>().currentFuel());
        game.AwaitUpload();
    }
    RemoveProfileStore(data.path);
    // Two and a half periods fill two units; the half that has begun gives nothing yet.
    SyncedPlayer game({.data = data.path, .secondsSinceLastRun = 2.5 * period});
    REQUIRE(game.IsPlayable());
    game.Run(2);
    CHECK(game.experience() == 10);
    CHECK(Service<FuelService>().currentFuel() == 2);
}

TEST_CASE("whoever quits uploads the rest, wherever he is, unless the server is gone")
{
    const TemporaryFolder serverData;
    ServerProgram server(serverData.path);
    SyncedPlayer game({.server = server.address()});
    for (const bool inRace : {false, true})
    {
        CAPTURE(inRace);
        if (inRace)
        {
            game.StartStage();
            REQUIRE(game.RunUntil<RacePlayState>(30));
        }
        // The flag counts as 0 or 1, so the coins are 777 and then 778. Each round thus has
        // something that isn't uploaded yet when he quits.
        game.Earn(0, 777 + inRace);
        game.network.sent.clear();
        game.Restart();
        // Exactly one: the rest is sent, and neither quitting nor the new start sends it a second
        // time.
        CHECK(game.network.Count("/userstate") == 1);
        CHECK(game.isSynced());
    }
    CHECK(game.errors == 0);
    game.Earn(0, 779);
    // Nothing can be uploaded on this way out, so the 779 coins have to come from the disk.
    server.Kill();
    game.Restart();
    CHECK(MoneyManager::main().totalSoft() == 779);
    CHECK(game.errors == 0);
}

TEST_CASE("which profile is ahead")
{
    // The figures that both sides share. Each case raises one of them by one, so that the result
    // can be put down to that field alone.
    const ProgressEssence base{.level = 3, .xp = 500, .gold = 5, .money = 100, .cars = 2, .carsRaiting = 400};
    const struct { const char* name; int ProgressEssence::*field; bool conflicts; bool isGreater; } cases[] = {
        {"level", &ProgressEssence::level, true, true},     {"experience", &ProgressEssence::xp, true, true},
        {"cars", &ProgressEssence::cars, true, true},       {"rating", &ProgressEssence::carsRaiting, true, true},
        {"VIP", &ProgressEssence::vipLevel, false, true},   {"gold", &ProgressEssence::gold, false, false},
        {"coins", &ProgressEssence::money, false, false},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        ProgressEssence more = base;
        ++(more.*c.field);
        // Level, experience, cars and rating raise a conflict when the other side has more of
        // them. VIP, gold and coins can differ without one.
        CHECK(base.IsLinearGrowFrom(more) != c.conflicts);
        // The two operators are not mirror images. With 6 gold against 5 the richer profile isn't
        // greater, and yet the poorer one is less.
        CHECK((more > base) == c.isGreater);
        CHECK(base < more);
    }
    CHECK(!(base < base));
}

TEST_CASE_FIXTURE(SyncedPlayer, "the cloud does not hear what this computer is called")
{
    char name[256] = {};
    // One byte is held back, so that the zero at the end stays even when the system fills the
    // whole length it is given.
    gethostname(name, sizeof name - 1);
    CHECK(Record<InputControlSaveData>().profileTilt.deviceName != name);
}

TEST_CASE_FIXTURE(SyncedPlayer, "a conflict that comes up in play is asked about on the map; the device keeps what is its own")
{
    const std::string token = ProfileSync::svLoginToken();
    // The reference is used again after the cloud's profile has been taken, so the record has to
    // stay the same object while its contents change.
    auto& controls = Record<InputControlSaveData>();
    controls.profileTilt.deviceName = controls.profileGamepad.deviceName = "elsewhere";
    Earn(10, 555);
    LocDB::Instance().SetLang("RU");
    AwaitUpload();
    const std::string otherDevice = CloudCopy() + ' ';                 // not the very text that was sent from here

    // From here on this device differs from the copy, and the end of the test sorts the
    // differences. Language, social login, tilt name, the offer's timer and the bought offer stay
    // as they are here; coins, gamepad name and the other timers follow the cloud.
    LocDB::Instance().SetLang("EN");
    controls.profileTilt.deviceName = controls.profileGamepad.deviceName = "here";
    // With the level reset and 556 coins against 555, each side is ahead in something.
    Service<PlayerManager>().ResetLevel();
    MoneyManager::main().SetSoft(556);
    Record<UserProfileSaveData>().SetFBLoggedData("7", "social secret");
    Record<IapStoreSaveData>().SetOneTimeOfferBought("starter");
    const std::string offer = SpecialOffersManager::actualGroups().front()->storeItems.front()->GetTimerName();
    const std::string freeCoins = ShopManager::GetAllFreeCashItems().front()->GetTimerName();
    Service<TimeTracker>().SetupTimer(offer, 600);
    Service<TimeTracker>().SetupTimer(freeCoins, 600);
    Service<TimeTracker>().SetupTimer("other", 600);
    const std::string sealed = UploadFromElsewhere(otherDevice);
    ProfileSync::Request();
    REQUIRE(RunUntil(isAsked, 1));
    // While the question is open an upload round passes, and it must leave the cloud's text
    // exactly as it was.
    AwaitUpload();
    CHECK(CloudCopy() == sealed);
    Press("keepServer");
    AwaitControl("ok");
    Press("ok");
    REQUIRE(IsPlayable());
    CHECK(isSynced());
    CHECK(MoneyManager::main().totalSoft() == 555);
    CHECK(ProfileSync::svLoginToken() == token);
    CHECK(LocDB::Get("#ui_yes") == "Yes");
    CHECK(Record<UserProfileSaveData>().fbLoggedUserId == "7");
    CHECK(controls.profileTilt.deviceName == "here");
    CHECK(controls.profileGamepad.deviceName == "elsewhere");
    // Set to 600 seconds before, so more than 500 means that it ran on; a timer started anew or
    // taken from the copy isn't expected here.
    CHECK(Service<TimeTracker>().GetTimeLeft(offer) > 500);
    CHECK(!Service<TimeTracker>().HasTimer(freeCoins));
    CHECK(!Service<TimeTracker>().HasTimer("other"));
    CHECK(Record<IapStoreSaveData>().possibleTransactions == std::vector<std::string>{"starter"});
    // Neither the login token nor the social secret may appear in the cloud's copy, in the profile
    // meant for a report or in the log.
    for (const std::string& text : {CloudCopy(), ProfileSync::GetProfileForReport(), log})
        for (const std::string& secret : {token, std::string("social secret")})
            CHECK(text.find(secret) == text.npos);
    CHECK(ProfileSync::svLoginToken() == token);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SyncedPlayer, "a profile from the server is taken whole or not at all")
{
    // Each text adds one bad part to a sound experience record: the class of another record, a
    // foreign class, plain text where an object belongs, and an object that isn't closed.
    for (const char* bad : {R"(,"SaveData.MoneySaveData":{"__class":"SaveData.ExperienceSaveData"})",
                            R"(,"SaveData.MoneySaveData":{"__class":"RestError"})", R"(,"SaveData.MoneySaveData":"5")", R"(,"a":{)"})
    {
        INFO(std::string(bad));
        UploadFromElsewhere(ProfileWithExperience(10, bad));
        ProfileSync::Request();
        Run(0.2f);
        // The sound record must not be taken alone either: the wait for 10 points further down
        // would then be over before the inventory was emptied.
        CHECK(isSynced());
    }
    Record<InventorySaveData>().SetStartingContainerReceived();
    Record<InputControlSaveData>().autoBrake = true;
    AwaitUpload();
    // A record that this game doesn't know is no reason to refuse the profile.
    UploadFromElsewhere(ProfileWithExperience(10, R"(,"SaveData.OfNextYear":{"__class":"SaveData.OfNextYear"})"));
    // Declared before the subscription, which refers to it, so that it is destroyed later. Once
    // true it stays true: the flag in the record may be set again by the time the test looks.
    bool wasEmptied = false;
    const Subscription saved = SaveDataBase::DataInvalidatedEvent.Subscribe([&wasEmptied](const SaveDataBase& record)
    {
        const auto* inventory = dynamic_cast<const InventorySaveData*>(&record);
        wasEmptied |= inventory && !inventory->startingContainerReceived;
    });
    ProfileSync::Request();
    REQUIRE(RunUntil([] { return experience() == 10; }, 1));
    // The cloud's profile has no inventory record, so the one here goes back to its beginnings and
    // isn't left over from the former progress. The braking aid is missing there too, but it is
    // kept.
    CHECK(wasEmptied);
    CHECK(Record<InputControlSaveData>().autoBrake);
}

TEST_CASE_FIXTURE(SyncedPlayer, "uploads: only after a change, again after a failure, never in a race")
{
    // Two rounds let everything left over from the start go up, so that the third can show that
    // nothing is sent without a change.
    AwaitUpload();
    AwaitUpload();
    network.sent.clear();
    AwaitUpload();
    CHECK(network.Count("/userstate") == 0);

    // Spoils one answer only. The first upload fails, and the second has to bring the 4321 coins
    // without a further change and without Mend.
    network.Break(Trouble::LoginPage, "/userstate", 1);
    MoneyManager::main().SetSoft(4321);
    AwaitUpload();
    CHECK(CloudCopy().find(R"("money":"4321")") == std::string::npos);
    AwaitUpload();
    CHECK(CloudCopy().find(R"("money":"4321")") != std::string::npos);

    StartStage();
    REQUIRE(RunUntil<RacePlayState>(30));
    // Cleared once the race is running. The changed coins would call for an upload, but in a race
    // no request of any kind may go out.
    network.sent.clear();
    MoneyManager::main().SetSoft(1);
    AwaitUpload();
    AwaitUpload();
    CHECK(network.sent.empty());
}

TEST_CASE("a server that forgets the player while he plays, or goes back to an older backup, signs him in again unasked")
{
    const struct { std::string name; bool isBackup, isSocial; } cases[] = {
        {"it has lost all", false, false},
        {"all, and he has a social account", false, true},
        {"it goes back by an hour's uploads", true, false},
    };
    enum class Next { PlaysOn, SavesByHand, LooksAtLeague };
    for (const auto& c : cases)
        for (const Next next : {Next::PlaysOn, Next::SavesByHand, Next::LooksAtLeague})
        {
            INFO(c.name);
            CAPTURE(int(next));
            SyncedPlayer game;
            if (c.isSocial)
            {
                game.OpenSyncPage();
                game.Press("socialSignIn");
                game.Press("ok");
                game.Press("cross");
            }
            game.Earn(10, 100);
            game.AwaitUpload();
            const std::string backup = game.CloudCopy();
            // Runs for the backup case alone: a hundred uploads from 200 to 299 coins put the
            // server's older state far behind what this computer has sent.
            for (int coins = 200; c.isBackup && coins < 300; ++coins)
            {
                MoneyManager::main().SetSoft(coins);
                game.AwaitUpload();
            }
            Service<ServerLink>().ownServer()->WithDatabase([&](Sql& sql)
            {
                // The tokens go in each case, so his login is refused. Accounts, identities and
                // copies go only when the server has lost all.
                sql.Run("DELETE FROM tokens");
                for (const char* lost : {"DELETE FROM accounts", "DELETE FROM identities", "DELETE FROM copies"})
                    if (!c.isBackup)
                        sql.Run(lost);
            });
            if (c.isBackup)
                game.UploadFromElsewhere(backup);
            game.network.sent.clear();

            MoneyManager::main().SetSoft(777);
            if (next == Next::SavesByHand)
            {
                game.OpenSyncPage();
                game.Press("synchronize");
                game.Run(0.2f);
                game.AwaitControl("ok");
                CHECK(game.Words("UIModalWindowContext/title") == "Progress saved");
            }
            else if (next == Next::LooksAtLeague)
            {
                game.Press("multiplayer");
                game.Run(3);
                CHECK(game.IsOpen("MultiplayerState"));
            }
            for (int i = 0; i < 3; ++i)
                game.AwaitUpload();
            CHECK(!game.isAsked());
            CHECK(game.isSynced());
            // One sign-in has to be enough. More would mean that the refusal is answered again and
            // again; none, that the later uploads couldn't have arrived.
            CHECK(game.network.Count("/authenticate/google") == 1);
            CHECK(game.CloudCopy().find(R"("money":"777")") != std::string::npos);
            CHECK(game.errors == 0);
        }
}

TEST_CASE_FIXTURE(SyncedPlayer, "a server that signs him in and refuses each token is not flooded, and he can sign in by hand")
{
    // Makes the server forget each token it has given, so that even a fresh sign-in is refused at
    // the next request.
    const auto forget = [] { Service<ServerLink>().ownServer()->WithDatabase([](Sql& sql) { sql.Run("DELETE FROM tokens"); }); };
    network.sent.clear();
    for (int i = 0; i < 18; ++i)                       // three minutes
    {
        forget();
        // A new sum each round, since without a change nothing would be uploaded and nothing
        // refused.
        MoneyManager::main().SetSoft(i);
        AwaitUpload();
    }
    // Eighteen refusals may lead to between two and four sign-ins: it is tried again, but not
    // after each refusal.
    CHECK(network.Count("/authenticate") >= 2);
    CHECK(network.Count("/authenticate") <= 4);
    CHECK(network.sent.size() < 200);

    // Now signing in fails as well. The league tells him so in two windows, and after Mend his own
    // press on the button has to be enough.
    network.Break(Trouble::Gone, "/authenticate");
    forget();
    Later(60);
    Press("multiplayer");
    REQUIRE(RunUntil([] { return IsOpen("UIModalWindowContext"); }, 5));
    CHECK(ProfileSync::currentSyncState() == SyncState::Offline);
    Press("ok");
    REQUIRE(RunUntil([] { return IsOpen("UIModalWindowContext"); }, 5));
    CHECK(Words("UIModalWindowContext").find("can’t be reached") != std::string::npos);
    Press("ok");
    network.Mend();
    Press("signIn");
    Run(1);
    CHECK(Words("status") == "You are signed in");
    CHECK(isSynced());
}

TEST_CASE_FIXTURE(SyncedPlayer, "while uploads fail, the sync page says why and marks lead to it; a single failure alarms nobody")
{
    const struct { Trouble trouble; const char* why; } cases[] = {
        {Trouble::Refused, "#sync_refused"}, {Trouble::Gone, "#no_internet_connection"}, {Trouble::Busy, "#error_internal_error"},
    };
    OpenSyncPage();
    for (const auto& c : cases)
    {
        INFO(std::string(c.why));
        CHECK(Words("status") == "You are signed in");
        network.Break(c.trouble, "/userstate");
        // Each trouble has another number, so the coins change in each round and there is
        // something to upload.
        Earn(10, int(c.trouble) + 1000);
        AwaitUpload();
        // One failed upload is passed over in silence. After two more the page says that nothing
        // is being copied, and the advice begins with the reason.
        CHECK(Words("status") == "You are signed in");
        AwaitUpload();
        AwaitUpload();
        CHECK(Words("status") == "Your progress is not being copied");
        CHECK(Words("advice").starts_with(LocDB::Get(c.why)));
        Press("synchronize");
        Run(0.2f);
        AwaitControl("ok");
        CHECK(Words("message") == LocDB::Get(c.why));
        Press("ok");
        Press("cross");
        // The mark on the settings button is looked at with the page closed, for that is where it
        // has to lead him from.
        CHECK(Shown("settings/notifier"));

        network.Mend();
        AwaitUpload();
        AwaitUpload();
        CHECK(!Shown("settings/notifier"));
        // Opened again because each round begins on this page.
        OpenSyncPage();
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "with a social account the start sends no sign-in, but only to the server that gave the token")
{
    OpenSyncPage();
    Press("socialSignIn", MenuDevice::Gamepad);
    Press("ok", MenuDevice::Gamepad);
    CHECK(Words("socialName") == "Player");
    CHECK(!Shown("socialSignIn"));

    network.sent.clear();
    Restart();
    CHECK(isSynced());
    CHECK(network.Count("/authenticate") == 0);
    AwaitUpload();                                     // the first copy
    Earn(0, 4321);                                     // others than this may change every five minutes
    AwaitUpload();
    CHECK(CloudCopy().find(R"("money":"4321")") != std::string::npos);
    // The language is no progress, so its upload waits. The round right after it sends nothing,
    // and once 300 seconds have passed it goes up in one request.
    Record<LanguageSaveData>().Save();
    network.sent.clear();
    AwaitUpload();
    CHECK(network.Count("/userstate") == 0);
    Later(300);
    Run(0.2f);
    CHECK(network.Count("/userstate") == 1);

    // The token is now noted as one from another server, so it must not be sent to this one. The
    // start signs in anew, exactly once.
    Record<UserProfileSaveData>().SetUserProfile("12345678-of-another-server", "1", "");
    Restart();
    CHECK(network.Count("/authenticate/google") == 1);
    CHECK(isSynced());
}

TEST_CASE_FIXTURE(SyncedPlayer, "who resets his progress reads what will happen and what has happened, and the next start has it in focus")
{
    Earn(10, 777);
    AwaitUpload();
    Press("settings");
    Press("resetProgress");
    CHECK(Words("message").find("stays in the cloud") != std::string::npos);
    Run(1);
    Type("enter");                                     // who presses without reading keeps all
    CHECK(experience() == 10);
    CHECK(!IsOpen("UIModalWindowContext"));
    Press("resetProgress");
    Press("ok");
    Run(0.2f);
    CHECK(!QuitRequested());
    CHECK(Words("title") == "You begin anew");
    // An upload round passes while the window is open. It must not send the emptied progress over
    // the cloud's, which still has its 777 coins at the next start.
    AwaitUpload();                                     // he reads it at his leisure
    Press("ok");
    CHECK(QuitRequested());

    Restart();
    REQUIRE(isAsked());
    CHECK(Words("message").starts_with("You have begun anew"));
    // Enter takes the new beginning, which has the focus. As this gives up the cloud's copy, the
    // warning names the 777 coins first.
    Type("enter");
    CHECK(Words("UIModalWindowContext/message").find("Coins: 777") != std::string::npos);
    Press("ok");
    REQUIRE(IsPlayable());
    CHECK(experience() == 0);
    CHECK(Record<InputControlSaveData>().selectedInputControlType == SteeringType::Buttons);
    // The choice has settled the matter, so the following start has nothing left to ask.
    Restart();
    CHECK(!isAsked());
    CHECK(errors == 0);
}

TEST_CASE("a reset gives up nothing that the cloud is said to keep")
{
    const struct { const char* name; bool isServerGone, isInRace; } cases[] = {
        {"the last coins are not uploaded yet", false, false},
        {"the server has been lost since",      true,  false},
        {"it hangs, while a race is paused",    true,  true},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        SyncedPlayer game;
        game.Earn(10, 777);
        game.AwaitUpload();
        if (c.isInRace)
        {
            game.StartStage();
            REQUIRE(game.RunUntil<RacePlayState>(60));
            game.Run(1);
            game.Type("escape");
            // Far longer than the test runs, so the request gets no answer at all.
            game.network.slowSeconds = 10'000;
        }
        if (c.isServerGone)
            game.network.Break(c.isInRace ? Trouble::Slow : Trouble::Gone, "/userstate");
        // Comes after the server was lost, so where there is a trouble the cloud has 777 coins and
        // the 888 are here alone.
        game.Earn(0, 888);
        game.Press("settings");
        game.Press("resetProgress");
        CHECK(game.Words("message").find("stays in the cloud") != std::string::npos);
        game.Press("ok");
        game.Run(0.2f);
        // A server that hangs gives no error, so he has to be told once the game has waited long
        // enough; eleven seconds must do for that.
        if (c.isInRace)
            game.Run(11);
        if (c.isServerGone)
        {
            // The promise that his progress stays in the cloud can't be kept now. He is told so
            // before anything is deleted, and cancelling leaves him the 888 coins.
            CHECK(game.Words("message").find("gone for good") != std::string::npos);
            game.Press("cancel");
            CHECK(MoneyManager::main().totalSoft() == 888);
            continue;
        }
        CHECK(game.Words("title") == "You begin anew");
        // With the server at hand the last coins are uploaded first, and only then does he begin
        // anew.
        CHECK(game.CloudCopy().find(R"("money":"888")") != std::string::npos);
    }
}

TEST_CASE("a reset leaves a first car and nothing else, and the next start offers the cloud's copy")
{
    const TemporaryFolder data;
    SyncedPlayer game({.data = data.path});
    game.Earn(10, 777);
    game.AwaitUpload();
    MoneyManager::main().SetSoft(778);                 // not yet written
    bool withTutorial = false;
    SUBCASE("plain") {}
    SUBCASE("with the lessons") { withTutorial = true; }
    // A picture of a car lies outside the profile, so the reset has to remove it separately.
    const std::filesystem::path photograph = GetFolders().data / CarPreviews::PREVIEWS_PATH / "37.png";
    create_directories(photograph.parent_path());
    REQUIRE(WriteFileWhole(photograph, "a car that was his"));
    ResetAllController::ResetAllAndQuit(withTutorial);
    game.Run(0.3f);
    game.Press("ok");
    CHECK(QuitRequested());
    CHECK(!exists(photograph));
    // What comes after the reset must not be saved, or the next start would find 5 points and 779
    // coins.
    game.Earn(5, 779);                                 // as services do while they end
    game.Restart();
    CHECK(game.isAsked());
    CHECK(game.experience() == 0);
    // With the lessons he begins with the starting sum, without them with nothing. The one car is
    // the same in both branches.
    CHECK(MoneyManager::main().totalSoft() == (withTutorial ? GlobalParams::instance().general.startingCreditsNumber : 0));
    CHECK(CarServiceManager::GetOwnedCarIds() == std::vector{36});
    CHECK(game.Words("server/money") == "777");
}

TEST_CASE_FIXTURE(SyncedPlayer, "which versions may go on")
{
    using enum RemoteControlState;
    const int game = GameVersion::versionAsLinearNumber();
    // The order of the answers can be read from the rows with two grounds: maintenance goes before
    // a profile that is too new, and a new version goes before maintenance.
    const struct { int profile; GlobalParams::RemoteControlParams switches; RemoteControlState state; } cases[] = {
        {game,      {},                                                   OK},
        {1'065'000, {},                                                   OK},
        {1'062'001, {},                                                   VersionBad},
        {1'062'001, {.versionBadControl = false},                         OK},
        {game + 1,  {},                                                   VersionDowngrade},
        {game + 1,  {.versionDowngradeControl = false},                   OK},
        {game + 1,  {.serverMaintenance = true},                          ServerMaintenance},
        {game,      {.newVersion = true, .serverMaintenance = true},      NewVersion},
    };
    for (const auto& c : cases)
    {
        CAPTURE(&c - cases);
        Record<UserProfileSaveData>().gameVersion = c.profile;
        GlobalParams::current.remoteControl = c.switches;
        Service<ProfileChecks>().CheckClientForRemoteControl();
        CHECK(Service<ProfileChecks>().remoteControlState() == c.state);
        // The profile is stamped with the version of this game only when it may go on. A refused
        // one keeps its number, so that the next check comes to the same answer.
        CHECK(Record<UserProfileSaveData>().gameVersion == (c.state == OK ? game : c.profile));
    }
    // The switches are shared by the whole game and would otherwise decide the restart below.
    GlobalParams::current.remoteControl = {};
    CHECK(GameClientValidator::TryValidate(*ContextOwner::current()));

    Record<UserProfileSaveData>().SetGameVersion(game + 1);
    Restart();
    // Escape doesn't lead past the message to the map; the one way on is to quit.
    Type("escape");
    CHECK(Words("title") == "Older version");
    CHECK(!IsOpen("WorldMapState"));
    Press("ok", MenuDevice::Keys);
    CHECK(QuitRequested());
}

TEST_CASE("an older game leaves a newer profile as it is, until an older copy takes its place")
{
    const TemporaryFolder data;
    std::string olderCopy, newerCopy;
    {
        SyncedPlayer game({.data = data.path});
        game.Earn(10, 777);
        game.AwaitUpload();
        olderCopy = game.CloudCopy();
        // The running game goes on with the number raised, so both the disk and the cloud end with
        // a profile that this version must refuse later.
        SyncedPlayer::Record<UserProfileSaveData>().SetGameVersion(GameVersion::versionAsLinearNumber() + 1);
        game.Earn(0, 888);
        game.AwaitUpload();
        newerCopy = game.CloudCopy();
    }
    std::map<std::string, std::string> records;
    // Opens the store directly, so it is used only between two games. It waits for the write to
    // finish, so that the next game reads what was changed here.
    const auto eachRecord = [&](const auto& visit)
    {
        Preferences store(data / "profile.db");
        for (auto& [name, text] : records)
            visit(store, name, text);
        CHECK(store.FlushAndWait());
    };
    {
        SyncedPlayer game({.data = data.path});
        CHECK(game.Words("title") == "Older version");
        // Fills in the names alone; the texts are added by the next step.
        for (const auto& [name, record] : Service<SaveDataProxy>().saveDataManager->GetSaveData())
            records[name];
    }
    eachRecord([](Preferences& store, const std::string& name, std::string& text)
    {
        // Puts an unknown field in front by dropping the first brace and writing it anew:
        // {"a":"1"} becomes {"addedLater":"5","a":"1"}. Had this game read and saved the record
        // again, the field would be gone.
        text = R"({"addedLater":"5",)" + store.GetText(name, "{}").substr(1);
        store.SetText(name, text);
    });
    {
        SyncedPlayer game({.data = data.path});
        game.Earn(0, 5);                               // as services do
        game.Later(20);
        game.Run(0.2f);
        bool isRefused = false;
        // The refusal has to come during the call itself, since the flag is looked at right
        // afterwards and no time is run in between.
        Service<SyncManager>().SendLocalDataToServer({}, [&] { isRefused = true; });
        CHECK(isRefused);
        CHECK(game.CloudCopy() == newerCopy);
        game.Press("ok");
        CHECK(QuitRequested());
    }
    // Compares the whole texts, so even a record saved again with the same values would be
    // noticed.
    eachRecord([](Preferences& store, const std::string& name, const std::string& text) { CHECK(store.GetText(name) == text); });

    SyncedPlayer game({.data = data.path});
    // The copy carries the version of this game, so it may take the place of the newer profile.
    // The 999 coins tell it from the 777 that were played here.
    game.UploadFromElsewhere(Changed(olderCopy, R"("money":"777")", R"("money":"999")"));
    game.Restart();
    REQUIRE(game.isAsked());
    game.Press("keepServer");
    CHECK(game.IsPlayable());
    game.Restart();
    CHECK(game.IsOpen("WorldMapState"));
    CHECK(MoneyManager::main().totalSoft() == 999);
}

TEST_CASE("a table that is edited on the server is in the game at its next start")
{
    const TemporaryFolder data;
    SyncedPlayer game({.data = data.path, .updatesContent = true});
    // Kept as a copy, because the table is loaded anew at each restart and the name is needed
    // again at the end.
    const std::string builtIn = BaseModel::GetById<NitroSetupMeta>(1)->name;
    std::string table = ReadResource("DB/NitroSetupMeta", {".json"}).value();
    // Changes the first place where the name stands; replace throws if the table doesn't have it.
    table.replace(table.find(builtIn), builtIn.size(), "edited");
    std::filesystem::create_directories(data / "server/content/Database");
    WriteFileWhole(data / "server/content/Database/NitroSetupMeta.json", table);
    game.Restart();
    CHECK(BaseModel::GetById<NitroSetupMeta>(1)->name == "edited");

    // With the served table gone, the built-in one has to come back. What was fetched before must
    // not remain in force.
    std::filesystem::remove_all(data / "server/content");
    game.Restart();
    CHECK(BaseModel::GetById<NitroSetupMeta>(1)->name == builtIn);
    CHECK(game.errors == 0);
}

TEST_CASE("a server that closes the game and is then switched off locks nobody out")
{
    SyncedPlayer game({.updatesContent = true});
    const std::filesystem::path served = Service<ServerLink>().folder() / "server/content/Common/GlobalParams.xml";
    std::filesystem::create_directories(served.parent_path());
    for (const char* closing : {"newVersion", "serverMaintenance"})
    {
        // The placeholder stands in both tags, so the first round serves newVersion set to true
        // and the second serverMaintenance.
        REQUIRE(WriteFileWhole(served, fmt::format("<GlobalParams><remoteControl><{0}>true</{0}></remoteControl></GlobalParams>", closing)));
        game.Restart();
        CHECK(!game.IsPlayable());
        // Named without an address, this breaks every request. The order to close was in force a
        // moment ago and must not outlast the server that gave it.
        game.network.Break(Trouble::Gone);
        game.Restart();
        CHECK(game.IsPlayable());
        game.network.Mend();
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "the server's clock is the game's")
{
    // Moves the clock three days on before the start, so that a time kept from the first run would
    // be far off. One second is allowed for the rounding to whole seconds.
    Later(3 * TimeTracker::TIME_DAY);
    Restart();
    CHECK(TimeTracker::isGlobal);
    CHECK(std::abs(TimeTracker::GetGlobalTimeInSec() - clocks.utcTicks / DateTime::TicksPerSecond) <= 1);
}
