// The driver, scripts and the monkey, and what only the real start can show.
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "data/texts/LocDB.h"
#include "engine/Loop.h"
#include "engine/device/Restart.h"
#include "flow/Game.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/UserSettings.h"
#include "playtester/Monkey.h"
#include "playtester/ScreenChecks.h"
#include "playtester/Script.h"
#include "support/Folder.h"
#include "vehicle/Simulator.h"
#include <fcntl.h>
#include <sys/stat.h>

TEST_CASE_FIXTURE(Game, "each device presses a button, but none that is greyed or covered")
{
    // "cancel" closes the dialog at the end of a round, so each device gets a new one, and an
    // empty string to collect its answers.
    for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad})
    {
        CAPTURE(int(device));
        std::string answers;
        UIModalWindowContext::Show("#ui_quit", {}, "#ui_yes", "#ui_no", [&] { answers += "yes"; }, [&] { answers += "no"; });
        Run(0.5f);
        Shown("ok")->Get<Button>()->SetInteractable(false);
        CHECK(TryPress("ok", device) == "is greyed");
        // The "story" button belongs to the map below the dialog. The answer goes on after these
        // words, so only its beginning is compared.
        CHECK(TryPress("story", device).starts_with("is covered"));
        // TryPress returns the reason why it could not press, while Press throws, so a test that
        // uses Press needs no check of its own.
        CHECK_THROWS(Press("nothing", device));
        Shown("ok")->Get<Button>()->SetInteractable(true);
        Press("cancel", device);
        // Compared as a whole, so a second call, or a "yes" from the greyed button, would show as
        // well.
        CHECK(answers == "no");
    }
    // Had any of the tries on "story" gone through the dialog, another state would be open by now.
    CHECK(IsOpen("WorldMapState"));
}

TEST_CASE("after a restart the game finds what was saved, and nothing else")
{
    const TemporaryFolder folder;
    // Once without a folder for the data and once with one: a restart has to keep the settings
    // either way.
    for (const std::filesystem::path& data : {std::filesystem::path(), folder.path})
    {
        Driver game({.data = data});
        // Neither this nor the volume below is the default, as the fresh game at the end shows;
        // otherwise the checks after the restart would prove nothing.
        LocDB::Instance().SetLang("RU");
        UserSettings::musicVolume = 0.25f;
        game.StartStage();
        game.Run(1);
        game.Restart();
        CHECK(LocDB::Instance().currentLanguageId == "RU");
        CHECK(UserSettings::musicVolume == 0.25f);
        // The stage that was started lived in memory alone, so a restart that leaves it behind is
        // not a real one.
        CHECK(RaceContextData::lastStage == nullptr);
        CHECK(game.errors == 0);
    }
    // A driver with default options must not see what the games before it have set, or tests would
    // depend on their order.
    Driver fresh;
    CHECK(LocDB::Instance().currentLanguageId == "EN");
    CHECK(UserSettings::musicVolume != 0.25f);
}

TEST_CASE("after a game has ended, the next test finds its cars moving")
{
    {
        Driver game;
    }
    // The block above has destroyed the driver by now. The simulator has to outlive it, or be
    // there again, for whoever builds cars next.
    CHECK(Simulator::instance());
    UnloadAllScenes();
}

TEST_CASE("scripts")
{
    const struct { const char* script; std::string failure; DriverOptions options = {}; } cases[] = {
        {"# to the result and back\n\nstage\nuntil UIRaceWindowContext\nkey Escape\nexpect resume Continue\ntap resume keys\n"
         "wait 2\nrace\ntap skip pad\ntap leave pad\nuntil WorldMapState\nlater 86400\nrestart\npad East\nuntil UIQuitContext", ""},
        {"key Escape\ntap story\nuntil StoryState", "line 3"},      // under the dialog
        {"tap mechanicsButton\nuntil UIMechanicsWorkshopContext", ""},                   // while the row still finds its place
        {"tap strat", "no such widget"},
        {"expect story Stop", "it reads"},
        {"key Escpae", "no such key"},
        {"wait soon", "number of seconds"},
        {"jump", "no such command"},
        {"tutorials\nuntil StoryState", "", {.interruptions = true, .guided = true}},     // past the questions that follow them
    };
    for (const auto& c : cases)
    {
        Driver game(c.options);
        const std::string failure = RunScript(game, c.script);
        INFO(std::string(c.script), " -> ", failure);
        CHECK((c.failure.empty() ? failure.empty() : failure.find(c.failure) != failure.npos));
    }
}

TEST_CASE("the monkey tells of a lock that stays, a screen that cannot be left and an error")
{
    Driver game({.display = Display::Blank, .width = 320, .height = 180});
    Monkey monkey(game, 1);
    {
        // Lives in this block only. If it were still held further down, GoHome would stumble over
        // the lock and not over the message.
        const InterfaceLock lock;
        CHECK_THROWS_WITH(monkey.GoHome(), doctest::Contains("a lock stays"));
    }
    UIModalWindowContext::ShowWorkingMessage(ContextOwner::current(), "#shop_working_message");
    CHECK_THROWS_WITH(monkey.GoHome(), doctest::Contains("no way home"));
    // Planted last, so that the two checks above cannot fail because of it.
    LogError("planted");
    CHECK_THROWS_WITH(monkey.Fidget(), doctest::Contains("error in the log"));
}

TEST_CASE("a report goes into a pipe, which stays one")
{
    const TemporaryFolder folder;
    REQUIRE(mkfifo((folder / "pipe").c_str(), 0600) == 0);
    // The reader has to be there first, since opening a pipe to write waits for one. O_NONBLOCK
    // keeps this open from waiting for a writer in its turn.
    const int reader = open((folder / "pipe").c_str(), O_RDONLY | O_NONBLOCK);
    CHECK(WriteOutput(folder / "pipe", "{}"));
    char text[8] = {};
    // Two bytes are the two braces, so nothing is added to the text, not even a line end.
    CHECK(read(reader, text, sizeof text) == 2);
    close(reader);
    // Writing a new file and renaming it over the old one would have left an ordinary file here.
    CHECK(is_fifo(folder / "pipe"));
}

TEST_CASE("a picture that cannot be saved ends the program with 1")
{
    const TemporaryFolder folder;
    REQUIRE(WriteFileWhole(folder / "file", ""));
    // "file" is an ordinary file, so nothing can be created below it. The program's own part
    // returns 0 both times, which leaves the picture as the sole source of the 1.
    for (const auto& [file, exitCode] : {std::pair{"shot.png", 0}, {"file/shot.png", 1}})
    {
        const ProgramOptions options{.window = {.width = 64, .height = 64, .offscreen = true}, .pictures = {{0, folder / file}}};
        CHECK(RunProgram(options, [](const ProgramOptions&) {}, [](const ProgramOptions&) { return 0; }) == exitCode);
    }
    // The quit request and the loop are global and would reach the tests that follow; the next one
    // checks that no quit is requested.
    ForgetQuit();
    SetLoop({}, {});
}

TEST_CASE("a second game tells that one is running, until the player has read it")
{
    Driver game;
    ScreenSample sample;
    ChooseSamples({"ProgramNotice.Running"}).at(0)->open(sample);
    game.Run(1);
    CHECK(game.Words("notice").starts_with("The game is already running"));
    // The notice alone must not end the program, or it would vanish unread. The quit comes with
    // the key that dismisses it.
    CHECK(!QuitRequested());
    game.Type("enter");
    CHECK(QuitRequested());
}
