// The game with a server that is not what it should be.
#include "data/tuning/GlobalParams.h"
#include "data/updates/ContentCache.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "flow/GameManager.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Protocol.h"
#include "support/ServerProgram.h"
#include "support/WebServer.h"
#include "persistence/Player.h"
#include "guidance/Guidance.h"
#include "playtester/FullDisk.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include <SDL2/SDL.h>
#include <array>
#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

TEST_CASE("whatever is wrong with the server, the game starts, and signs in by itself once it is well")
{
    // Each trouble gets a new player, so nothing learned from one server carries over to the next.
    for (const Trouble trouble : {Trouble::Gone, Trouble::Busy, Trouble::LoginPage, Trouble::AnswerLost, Trouble::CutOff, Trouble::Slow})
    {
        CAPTURE(int(trouble));
        SyncedPlayer game;
        game.network.slowSeconds = 20;
        game.network.Break(trouble);
        const double begin = game.clocks.realTime;
        game.Restart();
        // This is the game's own clock, not the time that the test takes. The limit holds for
        // troubles where no answer comes as well as for those that answer wrongly.
        CHECK(game.clocks.realTime - begin < 35.5);
        CHECK(!game.isSynced());
        game.Press("garage");
        game.Run(1);
        game.Type("escape");
        CHECK(game.IsPlayable());

        // Nothing is pressed from here on: the sign-in must come from the game's own next attempt.
        game.network.Mend();
        CHECK(game.RunUntil(game.isSynced, 25));
        CHECK(game.errors == 0);
        // The token lets its holder in, so it must stay out of the log even when requests fail and
        // are written about.
        CHECK(game.log.find(ProfileSync::svLoginToken()) == std::string::npos);
    }
}

TEST_CASE("a server that refuses at once holds up nobody: the game says so, and starts")
{
    SyncedPlayer game;
    game.network.Break(Trouble::Gone);
    // The limit is far below the 35.5 allowed for a silent server, because a refusal leaves
    // nothing to wait for.
    const double begin = game.clocks.realTime;
    game.Restart();
    CHECK(game.clocks.realTime - begin < 3);
    CHECK(game.IsPlayable());
}

TEST_CASE_FIXTURE(SyncedPlayer, "each wait says what for")
{
    // An answer after 5 s keeps each message up long enough to be read here, and the limit of 6
    // leaves one second for the change to the next.
    network.slowSeconds = 5;
    network.Break(Trouble::Slow);
    OpenSyncPage();
    Press("synchronize");
    CHECK(Words("UIModalWindowContext/message").starts_with("Comparing your progress"));
    REQUIRE(RunUntil([] { return Words("UIModalWindowContext/message").starts_with("Saving your progress"); }, 6));
    Run(0.2f);
    REQUIRE(RunUntil([] { return Shown("UIModalWindowContext/ok") != nullptr; }, 6));
    Press("ok");
    Press("socialSignIn");
    CHECK(Words("UIModalWindowContext/message").starts_with("Signing you in"));
}

TEST_CASE("multiplayer without a server says so, instead of trying for ever")
{
    // The player asked for no server, so the game can say at once what is missing instead of
    // searching.
    SyncedPlayer game({.offline = true});
    game.Press("multiplayer");
    CHECK(game.Words("UIModalWindowContext/message").find("without a server") != std::string::npos);
    game.Press("ok");
    CHECK(game.IsPlayable());
}

TEST_CASE("a server that takes its time over every answer does not keep the player waiting for all its content")
{
    SyncedPlayer game({.updatesContent = true});
    // With 9 s for each answer the content cannot all arrive in time. The start gives up waiting
    // for it, and both the sign-in and the release of the interface follow later, each within 15
    // s.
    game.network.slowSeconds = 9;
    game.network.Break(Trouble::Slow);
    const double begin = game.clocks.realTime;
    game.Restart();
    CHECK(game.clocks.realTime - begin < 35.5);
    CHECK(game.RunUntil(game.isSynced, 15));
    CHECK(game.RunUntil([] { return !InterfaceLock::IsLocked(); }, 15));
    CHECK(game.errors == 0);
}

TEST_CASE("a server that refuses its content as late as it can holds up the start no longer than one that is slow")
{
    // The seconds are how long the start may wait for the refused part, with 5 more allowed for
    // the rest: 15 for the list of the content, 25 for its files.
    const struct { const char* refused; double seconds; } cases[] = {{"/_metainfo.json", 10}, {"/CarCustomization/Car", 20}};
    for (const auto& c : cases)
    {
        INFO(c.refused);
        SyncedPlayer game({.updatesContent = true});
        const std::filesystem::path served = Service<ServerLink>().folder() / "server/content/CarCustomization";
        // At three files at a time and 9 s each, 20 files would take seven rounds, or 63 s, if
        // every refusal were waited for.
        for (int i = 0; i < 20; ++i)
            REQUIRE(WriteFileWhole(served / fmt::format("Car{}.json", i), "{}"));
        game.network.slowSeconds = 9;
        game.network.Break(Trouble::BusyForLong, c.refused);
        const double begin = game.clocks.realTime;
        game.Restart();
        CHECK(game.clocks.realTime - begin < c.seconds + 5);
        CHECK(game.IsPlayable());
    }
}

TEST_CASE("files that come slowly do not hold up the start for long, and the next start goes on with the others")
{
    // Must be more than fit into one start, or nothing would be left for the second.
    constexpr int files = 20;
    SyncedPlayer game({.updatesContent = true});
    const std::filesystem::path served = Service<ServerLink>().folder() / "server/content/CarCustomization";
    std::filesystem::create_directories(served);
    for (int i = 0; i < files; ++i)
        REQUIRE(WriteFileWhole(served / fmt::format("Car{}.json", i), fmt::format(R"({{"id":{}}})", i)));
    game.network.slowSeconds = 9;
    game.network.Break(Trouble::Slow, "/CarCustomization/Car");
    game.Restart();
    // Rounds of three begin at 0, 9 and 18 s. The next would begin at 27, after the 20 s are over.
    CHECK(game.network.Count("/CarCustomization/Car") == 9);           // three at a time, for 20 s
    // What has arrived waits in a folder of its own. As long as the set is incomplete, Read gives
    // nothing of it, so the game does not run with half of the content.
    const auto loaded = std::distance(std::filesystem::directory_iterator(ContentCache::Folder() / "CarCustomization.parts"), {});
    CHECK(loaded == 9);                                // the last three are on this side of the driver's network
    CHECK(ContentCache::Read("CarCustomization", "Car0") == "");

    game.network.Mend();
    // Clears the record of requests so that the count below is of this start alone: 20 - 9 = 11
    // files, with none asked for twice.
    game.network.sent.clear();
    game.Restart();
    CHECK(game.network.Count("/CarCustomization/Car") == files - loaded);
    CHECK(ContentCache::Read("CarCustomization", "Car0") == R"({"id":0})");
    CHECK(game.errors == 0);
}

TEST_CASE("what a stranger's server has changed stays in force on his alone, and there also while it is off")
{
    const TemporaryFolder data, strangers, friends;
    // The rate of 7 marks the stranger's content: wherever it is found, his change is in force.
    REQUIRE(WriteFileWhole(strangers / "content/Common/GlobalParams.xml",
                           "<GlobalParams><money><currencyExchangeRate>7</currencyExchangeRate></money></GlobalParams>"));
    ServerProgram stranger(strangers.path), friendly(friends.path);
    // Plays one short game on the shared data folder and tells whether the rate of 7 was in force.
    // The game is gone when this returns, so what the next call finds was kept on disk.
    const auto hasChanges = [&data](const std::string& server, bool updatesContent = true)
    {
        const SyncedPlayer game({.data = data.path, .server = server, .updatesContent = updatesContent});
        return GlobalParams::instance().money.currencyExchangeRate == 7;
    };
    CHECK(hasChanges(stranger.address()));
    // The stranger's content has been fetched once by now. With both servers off, it has to be
    // found on disk, and under his address alone.
    friendly.Kill();
    stranger.Kill();
    CHECK_FALSE(hasChanges(friendly.address()));
    CHECK(hasChanges(stranger.address()));
    CHECK_FALSE(hasChanges("", false));                // a race from the command line
    CHECK_FALSE(hasChanges(""));
    // Asked once more, because the games in between without his server must not have thrown away
    // what was kept for him.
    CHECK(hasChanges(stranger.address()));
}

TEST_CASE("the game starts when a real connection breaks off, or brings something else")
{
    // The first reply promises 100 bytes and brings 10, the second closes without a word, the
    // third is a page such as a hotel's network shows, and the last is an honest refusal.
    const WebServer::Reply replies[] = {
        {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n{\"server\":"}, {""}, WebServer::Page("<html>Your room?</html>"),
        WebServer::Page("", "503 Service Unavailable"),
    };
    for (const WebServer::Reply& reply : replies)
    {
        INFO(reply.bytes);
        const WebServer server([&](const WebServer::Request&) { return reply; });
        SyncedPlayer game({.server = server.Url("")});
        // The game is new, so its clock has counted from the beginning of this start.
        CHECK(game.clocks.realTime < 35.5);
        CHECK(game.IsPlayable());
        CHECK(!Protocol::GetProtocol().IsInternetReachable());
        CHECK(game.errors == 0);
    }
}

TEST_CASE("where nobody answers, the player reads so while he waits, and on the sync page")
{
    // Borrowing a port from a server that ends with this statement gives a number at which nobody
    // listens, without fixing one that may be taken on some computer.
    const int port = WebServer([](const WebServer::Request&) { return WebServer::Reply(); }).port();   // it is gone again
    SyncedPlayer game({.server = fmt::format("http://127.0.0.1:{}", port)});
    game.OpenSyncPage();
    CHECK(game.Words("status") == LocDB::Get("#server_not_running"));
    CHECK(game.errors == 0);
}

TEST_CASE("after a failed sign-in the game goes on at once, and the sync page's button does it")
{
    for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad})
    {
        CAPTURE(int(device));
        SyncedPlayer game;
        // Only the sign-in is refused while other requests are answered, so the game knows early
        // that it has failed and has no reason to wait.
        game.network.Break(Trouble::Busy, "/authenticate");
        const double begin = game.clocks.realTime;
        game.Restart();
        CHECK(game.clocks.realTime - begin < 1.5);
        game.Later(60);
        game.PlugGamepad(device == MenuDevice::Gamepad);
        game.Run(1);
        CHECK(!game.isSynced());

        // Shows by hand the message for a token that is no longer valid, instead of waiting for
        // the server to bring it about.
        GameErrors::ShowWindow(nullptr, RestError{401, GameErrors::TOKEN_INVALID}.GetException(), "Test");
        game.Run(0.3f);
        game.Press("ok", device);                      // which tries it at once
        game.Press("ok", device);                      // it has failed again
        // Mended after both attempts have failed, so that the sign-in that succeeds is the one
        // from the page's button.
        game.network.Mend();
        game.Press("signIn", device);
        game.Press("synchronize", device);
        game.AwaitControl("ok");
        CHECK(game.Words("message") == "The cloud has the same progress as this computer.");
        game.Press("ok", device);
        game.Press("cross", device);
        CHECK(!game.IsOpen("UISettingsMenuSyncContext"));
        CHECK(game.errors == 0);
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "a server that goes away in play locks no screen and closes no dialog")
{
    for (const Trouble trouble : {Trouble::Gone, Trouble::Slow, Trouble::LoginPage})
    {
        CAPTURE(int(trouble));
        // One game goes through all the troubles, so the one before has to end first.
        network.Mend();
        // Longer than the 11 s that the checks below allow: the game must give up by itself and
        // not wait for the slow answer.
        network.slowSeconds = 20;
        network.Break(trouble);
        // Open before the request goes out. Pressing ok after 11 s works only if the failure in
        // the background has neither closed the dialog nor locked the screen.
        UIModalWindowContext::Show("#ui_warning", {}, "#ui_ok");
        CarServiceManager::Synchronize();
        Run(11);
        Press("ok");

        OpenSyncPage();
        // The requests of earlier rounds are still in the record, so the press is proved by a rise
        // and not by a number.
        const int downloadsBefore = network.Count("/userstate?");
        Press("synchronize");
        CHECK(network.Count("/userstate?") > downloadsBefore);
        CHECK(RunUntil([] { return Words("UIModalWindowContext/title") == "Something went wrong"; }, 11));
        Press("ok");
        Press("cross");
        CHECK(IsPlayable());
    }
    CHECK(log.find(ProfileSync::svLoginToken()) == std::string::npos);
    CHECK(errors == 0);
}

TEST_CASE("without a server of its own the game tries none, and starts at once")
{
    const TemporaryFolder data;
    DriverOptions options{.data = data.path};
    SUBCASE("offline") { options.offline = true; }
    // Makes a folder where the database file should be, so opening it fails whoever runs the test.
    SUBCASE("its database cannot be opened") { std::filesystem::create_directories(data / "server/server.db/in the way"); }
    SyncedPlayer game(options);
    CHECK(game.clocks.realTime < 0.5);
    CHECK(!Service<ServerLink>().ownServer());
    // Asks for a synchronization outright and lets time pass, so that both a direct request and a
    // later attempt would show in the list of what was sent.
    CarServiceManager::Synchronize();
    game.Later(100);
    game.Run(15);
    CHECK(game.network.sent.empty());
    CHECK(game.IsPlayable());
    CHECK(game.errors == 0);
}

TEST_CASE("a damaged database of the own server is repaired, brought up from the profile, and the player hears of it")
{
    // Overwrites the file with 'x' from the given byte to its end and keeps its length. The offset
    // is held to the size, so a file shorter than that stays as it is.
    static constexpr auto garble = [](const std::filesystem::path& file, size_t from)
    {
        std::string bytes = ReadFile(file).value();
        std::fill(bytes.begin() + std::ptrdiff_t(std::min(from, bytes.size())), bytes.end(), 'x');
        WriteFileWhole(file, bytes);
    };
    // From 0 nothing of the file is left; the other two keep its beginning, so the damage may show
    // only when the contents are read.
    for (const size_t from : {size_t(0), size_t(4096), size_t(60'000)})
    {
        CAPTURE(from);
        // The first game ends with the inner block, after its upload, so the file is closed when
        // it is garbled and the profile already has the 777.
        const TemporaryFolder data;
        {
            SyncedPlayer game({.data = data.path});
            game.Earn(10, 777);
            game.AwaitUpload();
        }
        garble(data / "server/server.db", from);
        SyncedPlayer game({.data = data.path});
        CHECK(!game.isAsked());
        CHECK(game.isSynced());
        game.Run(0.5f);
        CHECK(game.Words("title") == "Cloud save repaired");
        game.Press("ok");
        game.AwaitUpload();
        // The database was damaged, so the 777 can have come back to it only from the profile.
        CHECK(game.CloudCopy().find(R"("money":"777")") != std::string::npos);
        CHECK(std::filesystem::exists(data / "server/server.db.damaged1"));
        // Told once, the player must not meet the message again at the next start.
        game.Restart();
        game.Run(0.5f);
        CHECK(game.IsPlayable());
        CHECK(game.errors == 0);
    }
}

TEST_CASE_FIXTURE(SyncedPlayer, "what the player reads of a refusal")
{
    // The code decides before the status does: two refusals with 401 read differently, and even
    // the case of the letters counts. A code that the game does not know is shown by its number.
    // An empty message here matches any text, so that row checks the title alone.
    const struct { std::optional<RestError> error; const char *title, *message; } cases[] = {
        {RestError{401, "null_token"},    "Sign in",       "Sign in again to go on."},
        {RestError{401, "NULL_TOKEN"},    "Connection",    "You are not signed in."},
        {RestError{400, "wrong_version"}, "Update needed", "too old"},
        {RestError{418, "unheard_of"},    "Connection",    "418"},
        {RestError{500, ""},              "Connection",    "500"},
        {std::nullopt,                    "went wrong",    ""},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.message));
        GameErrors::ShowWindow(nullptr, {"", c.error}, "Test");
        Run(0.3f);
        CHECK(Words("window/title").find(c.title) != std::string::npos);
        CHECK(Words("message").find(c.message) != std::string::npos);
        // Where there is a choice, cancel turns down what the window offers, so that one row does
        // not start something that disturbs the next.
        Press(Shown("cancel") ? "cancel" : "ok");
        CHECK(!IsOpen("UIModalWindowContext"));
    }
    // The status 999 plays no part here, as the code alone says what to tell.
    CHECK(RestError{999, "OFFLINE"}.GetException().message.ends_with("You are offline."));
    CHECK(RestError{418, "unheard_of"}.GetException().message.ends_with("418"));
}

TEST_CASE("whom a full server does not let in reads so at the start, and on the sync page")
{
    // Filled in once the server runs, since its port is not known before. The handler holds a
    // reference and reads the address when a request comes, which is after that.
    std::string address;
    const WebServer server([&](const WebServer::Request& request)
    {
        // The configuration is still given out, so the game takes this for a proper server and
        // meets the refusal at the next request.
        return request.path.starts_with(Requests::CONFIG_SUB_PATH) ? WebServer::Page(fmt::format(R"({{"server":"{}"}})", address))
                                                                   : WebServer::Page(R"({"e":{"code":"server_full"}})", "507 Full");
    });
    address = server.Url("");
    SyncedPlayer game({.server = address});
    CHECK(game.clocks.realTime > 2);                   // time to read it
    game.OpenSyncPage();
    CHECK(game.Words("status") == LocDB::Get("#error_server_full"));
}

namespace
{
// Root may read files whatever their permissions say. This takes that right from the calling
// thread, and threads started afterwards inherit the loss, so it has to be made before the game.
struct OrdinaryUser                                    // while it lives, also when root runs the tests
{
    __user_cap_header_struct ofThisThread{.version = _LINUX_CAPABILITY_VERSION_3, .pid = 0};
    // Version 3 of the interface passes the capabilities in two halves of 32 bits, and the kernel
    // fills both.
    std::array<__user_cap_data_struct, 2> before{}, after{};

    OrdinaryUser()
    {
        REQUIRE(syscall(SYS_capget, &ofThisThread, before.data()) == 0);
        after = before;
        // Both rights lie in the first half. Only the effective set is changed: the permitted set
        // keeps them, which is what lets the destructor take them up again.
        after[0].effective &= ~(1u << CAP_DAC_OVERRIDE | 1u << CAP_DAC_READ_SEARCH);
        REQUIRE(syscall(SYS_capset, &ofThisThread, after.data()) == 0);
    }
    ~OrdinaryUser() { CHECK(syscall(SYS_capset, &ofThisThread, before.data()) == 0); }
};
}

TEST_CASE("that nothing is saved is told until he has read it, though he goes to a race or is busy with his keys, and when he quits")
{
    const TemporaryFolder data;
    SyncedPlayer game({.data = data.path});
    const auto reads = [] { return Driver::Words("UIModalWindowContext/title") == "Progress is not saved"; };
    game.ChooseStage();
    // Made after the stage is chosen, so that the first save to fail is the one for the fuel.
    const FullDisk disk;
    game.Press("start");                               // which saves that the fuel is paid
    CHECK(!game.RunUntil(reads, 2));                   // it would go with this screen
    REQUIRE(game.RunUntil<RacePlayState>(30));
    LeaveRace();
    REQUIRE(game.RunUntil(reads, 3));

    // Five rounds of 0.3 s press keys faster than anybody reads. The message has to outlast them
    // all, since a key struck in haste is no sign that it was read.
    game.isHasty = true;
    for (int i = 0; i < 5; ++i)
    {
        game.Run(0.2f);
        game.Type("escape");
        game.Run(0.1f);
        game.Type("enter");
    }
    CHECK(reads());
    // Another window pushes the message aside before it was answered, so it must come back once
    // that one is closed. The enter after a quiet second then counts as an answer.
    UIModalWindowContext::Show("#ui_warning", {}, "#ui_ok");           // takes its place
    game.Run(1);
    game.Type("enter");
    game.Run(1);
    CHECK(reads());
    game.Type("enter");
    game.Run(1);
    CHECK(!Driver::IsOpen("UIModalWindowContext"));
    // Having read the message does not save anything, so the question at quitting still warns.
    game.Type("escape");
    game.Run(0.5f);
    CHECK(Driver::Words("UIQuitContext/description") == LocDB::Get("#exit_unsaved"));
}

TEST_CASE("who closes the window while something is not saved is asked first, wherever he is, and who closes it again means it")
{
    const TemporaryFolder data;
    SyncedPlayer game({.display = Display::Blank, .data = data.path});
    // Sends the event that SDL gives when the window is closed. SDL copies it into its queue, so
    // the local variable may end here.
    const auto close = [&game]
    {
        SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_CLOSE}};
        SDL_PushEvent(&event);
        game.Run(0.5f);
    };
    const auto isAsked = [] { return Driver::Words("UIQuitContext/description") == LocDB::Get("#exit_unsaved"); };
    close();
    CHECK(QuitRequested());                            // all is saved
    game.Restart();

    game.ChooseStage();
    // From here on saves fail, and the start of the race makes one, so there is something to lose
    // when the window is closed.
    const FullDisk disk;
    game.Press("start");
    REQUIRE(game.RunUntil([] { return LoadingScreen::isShown(); }, 3));
    close();
    // The loading screen cannot show the question, so it is kept until the race is there.
    // Cancelling it leaves the player in the menu of the race and not in a race that runs on.
    REQUIRE(game.RunUntil(isAsked, 30));               // as soon as the race can wait for him
    game.Press("UIQuitContext/cancel");
    CHECK(game.IsOpen("UIInGameMenuWindowContext"));

    game.Press("exit");
    REQUIRE(game.RunUntil([] { return Driver::Words("UIModalWindowContext/title") == "Progress is not saved"; }, 10));
    CHECK(!Service<GameManager>().gamePaused());
    close();
    CHECK(isAsked());
    game.Press("UIQuitContext/cancel");
    game.Run(0.5f);
    CHECK(game.IsOpen("UIModalWindowContext"));        // he has yet to answer that one
    // The first closing brings up the question and the second follows after half a second, too
    // soon to count as an answer. After 2 s more the next one is taken as meant.
    close();
    close();
    CHECK_FALSE(QuitRequested());                      // nobody reads that fast
    game.Run(2);
    close();
    CHECK(QuitRequested());
}

TEST_CASE("whose saved game may not be read learns so before the lessons, and what to do")
{
    const TemporaryFolder data;
    const DriverOptions options{.data = data.path, .guided = true};
    {
        SyncedPlayer game(options);
        // With the lessons marked as done and stored, the second game would start them only if it
        // took the unreadable save for a new player.
        TutorialHelper::GetSaveData().SetAllTutorialsShown();
        game.Run(0.2f);
    }
    using std::filesystem::perms;
    // The iterator leaves out the folder it starts from, so that one is opened up here. Folders
    // stay open and files are closed to all: the game can see that a save exists but not read it.
    permissions(data.path, perms::all);
    for (const auto& entry : std::filesystem::recursive_directory_iterator(data.path))
        permissions(entry, entry.is_directory() ? perms::all : perms::none);

    // Declared before the game, so that it covers the whole start and gives the rights back after
    // the game has ended.
    const OrdinaryUser user;
    SyncedPlayer game(options);
    CHECK(game.IsOpen("LoadSyncState"));
    CHECK(game.Words("UIModalWindowContext/title") == "Saved game out of reach");
    CHECK(game.Words("UIModalWindowContext/message").find(data.path) != std::string::npos);
    // The player is not shut out: cancel goes on past the message into the game.
    game.Press("cancel");
    CHECK(game.RunUntil([] { return !SyncedPlayer::IsOpen("LoadSyncState"); }, 30));
}
