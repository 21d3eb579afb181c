// The settings in a player's hands: each acts when its page closes, and is still there after a restart.
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/DrivingEvents.h"
#include "driving/ai/RezoAICarAgent.h"
#include "driving/nitro/TrickDetector.h"
#include "engine/device/Window.h"
#include "flow/ContextOwner.h"
#include "flow/kit/KeyHints.h"
#include "persistence/UserSettings.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "settings/SettingsPlayer.h"
#include "settings/SettingsWidgets.h"
#include "support/Folder.h"
#include <regex>

namespace
{
// Announces the sensor when it is made and takes it away when it goes, so that other cases do not
// find it. It has to outlive the players that use it, restarts included, which is why it is
// declared before them.
struct TiltSensor                                      // only a device that has one can be steered by tilting it
{
    static constexpr int id = 50;
    TiltSensor() { FeedInput({.kind = InputEvent::Kind::DeviceAdded, .device = id, .deviceKind = DeviceKind::Sensor}); }
    ~TiltSensor() { FeedInput({.kind = InputEvent::Kind::DeviceRemoved, .device = id}); }
};
}

// Each round sets everything on both pages, checks it, restarts and checks again, then opens and
// closes the pages without a change and checks a third time. The last part hands the quality back
// to the automatic choice.
TEST_CASE("every setting is changed by keys, by gamepad and by mouse, and is there after a restart")
{
    const TiltSensor sensor;
    for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Gamepad, MenuDevice::Mouse})
    {
        CAPTURE(int(device));
        // The switches are pressed once each and only flip, so every round must begin with the
        // same values; a second round in the same game would turn them back.
        SettingsPlayer player;
        player.device = device;
        const auto checkDevice = []
        {
            CHECK(UserSettings::musicVolume == 0);
            CHECK(UserSettings::soundFXVolume == 0);
            CHECK(UserSettings::isSpeedKmh());
            CHECK_FALSE(UserSettings::rearviewMirrorOn);
            CHECK(UserSettings::fullscreen);
            CHECK_FALSE(UserSettings::tiltHorizonOn);
            // The levels count downwards in quality: 0 is where the round starts, and the last one
            // is the "Lowest" that the page names below.
            CHECK(QualityManager::GetCurrentSavedLevel() == QualityManager::GetLevelsCount() - 1);
            CHECK_FALSE(QualityManager::IsCurrentLevelAutoDetected());
        };
        const auto checkControls = []
        {
            // Asks for the profile of the keys by name, since at this point the current one is
            // that of tilting.
            const InputControlProfile& keys = InputControlManager::GetProfile(SteeringType::Buttons);
            CHECK(keys.acceleration == AccelerationType::Pedal);
            CHECK(keys.brake == BrakeType::Pedal);
            CHECK(keys.transmissionType == TransmissionType::Manual);
            CHECK(keys.handbrakeOn);
            CHECK(keys.steeringLinearity == 0);
            CHECK(keys.steeringSensitivity == doctest::Approx(GlobalParams::instance().input.buttonsSteeringSensitivityPerFrameMin));
            CHECK(InputControlManager::currentSteeringType() == SteeringType::DeviceTilt);
            CHECK(InputControlManager::GetCurrentProfile().transmissionType == TransmissionType::Auto);    // each type has its own
            CHECK(InputControlManager::autoBrake());
            CHECK_FALSE(InputControlManager::tractionControl());
            CHECK(RaceContextData::IsEasyDriveActive());
        };
        // Starts the slider at the other end from the one it is pulled to, so that it really has
        // to move.
        QualityManager::SetQualitySettingsLevel(0, true, true);
        player.Walk({"settings", "soundPage", "speedUnit", "mirror", "tiltHorizon", "fullscreen"});
        for (const char* slider : {"musicSlider", "soundSlider", "qualitySlider"})
            player.SlideToTheLeft(slider);
        player.GoBack();
        checkDevice();

        // The order matters. What is pressed here goes to the profile of the keys, so it must be
        // done before "steerByTilt" makes another profile the current one; a transmission switched
        // after that would be the tilting one's.
        player.Walk({"controlsPage", "acceleration", "brakeType", "transmission", "steerByKeys", "handbrakeButton"});
        for (const char* slider : {"sensitivitySlider", "linearitySlider"})
            player.SlideToTheLeft(slider);
        player.Walk({"steerByTilt", "autoBraking", "tractionControl", "easyDrive"});
        // Leaves the page and then the menu, and it is the closing that makes the choices count.
        player.GoBack(2);
        checkControls();
        CHECK(Game::IsOpen("UIMapContext"));

        player.Restart();
        checkDevice();
        checkControls();
        player.Walk({"settings", "soundPage"});        // a visit changes nothing
        // The page must show the saved level when it opens, or closing it would store something
        // else.
        CHECK(Game::Words("qualityName") == "Lowest");
        player.GoBack();
        player.Walk({"controlsPage"});
        player.GoBack();
        checkDevice();
        checkControls();

        player.Walk({"soundPage", "autoQuality"});
        player.Run(0.2f);
        CHECK(QualityManager::GetCurrentSavedLevel() == QualityManager::GetAutodetectedLevel());
        CHECK(QualityManager::IsCurrentLevelAutoDetected());
        CHECK(player.errors == 0);
    }
}

TEST_CASE_FIXTURE(SettingsPlayer, "each switch of the first page is still as he left it when he comes back")
{
    // Collects the switches from the page instead of a list, so that a new one is tested without a
    // change here. They are keyed by name, which means two visible ones with the same name would
    // count as one.
    const auto switches = []
    {
        std::map<std::string, bool> shown;
        for (const LabeledToggle* toggle : FindComponents<LabeledToggle>())
            if (IsVisible(toggle->object()) && toggle->object().name != "fullscreen")              // there is no window here
                shown[toggle->object().name] = toggle->isOn();
        return shown;
    };
    Walk({"settings", "soundPage"});
    const std::map<std::string, bool> before = switches();
    // Guards against an empty page, on which the loops below would pass without checking anything.
    REQUIRE(before.size() > 1);
    for (const auto& [name, isOn] : before)
        Press(name.c_str());
    GoBack();
    Walk({"soundPage"});
    // Each was pressed once, so each must now show the opposite of what it showed at first.
    for (const auto& [name, isOn] : switches())
        CHECK_MESSAGE(isOn != before.at(name), name, " forgets: it needs a line each in OnActivate and KeepToggles");
}

TEST_CASE_FIXTURE(SettingsPlayer, "left and right change switches and sliders, and the hints say so")
{
    for (const MenuDevice hand : {MenuDevice::Keys, MenuDevice::Gamepad})
    {
        device = hand;
        // Takes both names for the same direction and uses the one that fits the device of this
        // round.
        const auto go = [&](const char* key, const char* button) { device == MenuDevice::Keys ? Type(key) : Pad(button); };
        // Reads the second hint of the row, the one for confirming; the part is either the cap of
        // the key or the words beside it.
        const auto hint = [](const char* part)
        {
            const SceneObject& confirm = *FindComponents<KeyHints>().front()->object().FindInChildren("hintRow")->children()[1];
            return confirm.FindInChildren(part)->GetAllInChildren<Text>().front()->text();
        };
        Walk({"settings", "soundPage"});
        Focus::Set(Shown("mirror"));
        Run(0.1f);
        CHECK(UserSettings::rearviewMirrorOn);
        // Without the first letter it matches "Left" and "left" alike.
        CHECK(hint("firstCap").find("eft") != std::string::npos);
        CHECK(hint("hintText") == "Change");
        go("rightArrow", "dpad/right");
        CHECK_FALSE(Shown("mirror")->Get<LabeledToggle>()->isOn());
        // Right means off and doesn't flip: a second press has to leave the switch where it is.
        go("rightArrow", "dpad/right");
        CHECK_FALSE(Shown("mirror")->Get<LabeledToggle>()->isOn());
        // Left switches it on again, which the next round also relies on, since it expects the
        // mirror on at first.
        go("leftArrow", "dpad/left");
        CHECK(Shown("mirror")->Get<LabeledToggle>()->isOn());
        Focus::Set(Shown("autoQuality"));
        Run(0.1f);
        // This control has no two sides, so it is confirmed and the arrows are not offered.
        CHECK(hint("firstCap").find("eft") == std::string::npos);
        CHECK(hint("hintText") == "Select");
        GoBack(2);
    }
}

TEST_CASE_FIXTURE(SettingsPlayer, "what is set in the pause acts in the race that goes on")
{
    // These parameters are shared with other cases, so the flag is set back at the end.
    auto& general = const_cast<GlobalParams&>(GlobalParams::instance()).general;
    general.easyDriveActiveForStory = true;
    Race();
    Walk({"pauseButton", "settings"});
    CHECK(MainRender::isPaused);
    // The cloud is not offered during a race.
    CHECK_FALSE(Shown("sync"));
    Walk({"soundPage", "speedUnit", "back", "controlsPage", "transmission", "acceleration"});
    GoBack(2);
    // Leaving the settings lets the picture run again, while the race itself waits for Resume.
    CHECK_FALSE(MainRender::isPaused);
    Resume();
    CHECK(Words("speedUnitText") == "km/h");
    CHECK(car().baseCar->car->gearShifting() == GearShiftType::Manual);
    CHECK(Shown("buttons/throttle"));
    CHECK(Shown("buttons/gearUp"));

    Walk({"fastControlsButton", "easyDrive", "back"});
    CHECK(IsOpen("UIRaceResumeCounterContext"));
    // The driver is looked at only after the count, when time runs at full speed again.
    REQUIRE(RunUntil([] { return Time::GetTimeScale() == 1; }, 5));
    CHECK(car().baseCar->aiAgent->enabled());
    CHECK(errors == 0);
    general.easyDriveActiveForStory = false;
}

TEST_CASE_FIXTURE(SettingsPlayer, "who has taken over the throttle and only looks at the controls has automatic acceleration in the next race")
{
    // The case runs twice from the top, once for each of these; the first keeps the device that
    // the player has by default.
    SUBCASE("keys and mouse") {}
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    const bool hasPad = device == MenuDevice::Gamepad;
    Race();
    hasPad ? Pad("rightTrigger") : Type("w");
    hasPad ? Pad("start") : Press("pauseButton");
    // With the keys the press of W takes the throttle for this race and leaves the saved choice on
    // automatic; the gamepad's own profile has the pedal anyway.
    const AccelerationType chosen = InputControlManager::GetCurrentProfile().acceleration;
    CHECK(chosen == (hasPad ? AccelerationType::Pedal : AccelerationType::Auto));
    Walk({"controls"});
    // The page shows how the car is driven now, the pedal, even where the profile says automatic.
    CHECK(Shown("acceleration")->Get<LabeledToggle>()->GetActiveToggleIndex() == int(AccelerationType::Pedal));
    GoBack();
    // Closing the page must not store what it merely showed, or a look at it would change the next
    // race.
    CHECK(InputControlManager::GetCurrentProfile().acceleration == chosen);
    Resume();
    Run(1);
    CHECK(car().baseCar->car->accelerate() == 0);      // in this one the pedal stays his
}

TEST_CASE_FIXTURE(SettingsPlayer, "who has taken over the throttle chooses automatic acceleration to give it back")
{
    // No key is held during this second, so full throttle can only come from the car itself. The
    // exact 1 leaves out a car that is merely rolling.
    const auto drivesByItself = [this]
    {
        Run(1);
        return car().baseCar->car->accelerate() == 1;
    };
    // Presses the switch once, which gives automatic only if the page shows the pedal when it
    // opens. That is the point here, since the profile may say automatic already.
    const auto chooseAcceleration = [this]
    {
        device == MenuDevice::Gamepad ? Pad("start") : Press("pauseButton");
        Walk({"controls", "acceleration"});
        GoBack();
        Resume();
    };
    // Plugged in before the race, so that the arrival of the gamepad doesn't interrupt it in the
    // middle.
    PlugGamepad(true);
    Race();
    CHECK(drivesByItself());
    Type("w");
    CHECK_FALSE(drivesByItself());
    chooseAcceleration();
    CHECK(drivesByItself());

    device = MenuDevice::Gamepad;
    Pad("rightTrigger");                               // its own setting is the pedal
    CHECK_FALSE(drivesByItself());
    chooseAcceleration();
    CHECK(drivesByItself());
    // Automatic is now the gamepad's own setting too, and the trigger must still be able to take
    // over from it.
    Pad("rightTrigger");
    CHECK_FALSE(drivesByItself());
    chooseAcceleration();
    CHECK(drivesByItself());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SettingsPlayer, "the start of a race waits for the controls page, and for a count after it")
{
    StartStage();
    REQUIRE(RunUntil<RaceStartState>(10));
    Run(1);
    // The "back" only leaves the page of the keys; the controls page stays open over the start.
    Walk({"controlsBanner", "keys", "back"});
    // As long as the whole start is allowed to take further down, so a start that did not wait
    // would have turned into the race by now.
    Run(10);
    CHECK(States::IsCurrent<RaceStartState>());
    GoBack();
    CHECK(IsOpen("UIRaceResumeCounterContext"));
    CHECK(RunUntil<RacePlayState>(10));
    CHECK(Time::GetTimeScale() == 1);
    CHECK(errors == 0);
}

// Gathers the runs of two or more Latin letters. Single letters are left out, as they are mostly
// the names of keys: "E Nitro 12" gives "Nitro ". Cyrillic letters don't match, so a screen that
// is wholly Russian gives an empty string.
static std::string EnglishOnScreen()
{
    static const std::regex word("[A-Za-z]{2,}");
    const std::string words = WordsOn(ContextOwner::current()->canvas->object());
    std::string found;
    for (std::sregex_iterator one(words.begin(), words.end(), word), end; one != end; ++one)
        found += one->str() + " ";
    return found;
}

TEST_CASE_FIXTURE(SettingsPlayer, "screens that were made in English speak Russian as if the game had started so")
{
    const std::vector<std::vector<const char*>> ways = {
        {"story"}, {"freeRaces"}, {"inventory"}, {"containers"}, {"coins"}, {"mechanicsButton"}, {"level"},
        {"garage", "upgrades"}, {"garage", "carList"}, {"garage", "paint"}, {"garage", "customization"},
        {"settings", "soundPage"}, {"settings", "controlsPage", "keys"}, {"settings", "controlsPage", "customize"},
        {"settings", "information"}, {"settings", "sync"}};
    // Visits each way and notes the English words after every press, led by the name of the
    // control, so that a difference tells on which screen it is. It goes back with one escape for
    // each press and thus ends where it began, ready for the next tour.
    const auto tour = [&]
    {
        std::vector<std::string> seen{EnglishOnScreen()};
        for (const auto& way : ways)
        {
            for (const char* control : way)
            {
                Press(control);
                Run(1);
                seen.push_back(control + (": " + EnglishOnScreen()));
            }
            for (size_t i = 0; i < way.size(); ++i, Run(1))
                Type("escape");
        }
        return seen;
    };
    // The result isn't needed: the tour is there so that the screens have been made in English
    // before the language changes.
    tour();
    REQUIRE(UserSettings::isSpeedMph());
    Walk({"settings", "languagePage"});
    CHECK(Says("languages", "English"));
    CHECK(Says("languages", "Русский"));
    Press("RU");
    CHECK_FALSE(IsOpen("UISettingsMenuLanguagesContext"));
    CHECK(Says("languagePage", "Русский"));
    // The unit of speed follows the language, from miles to kilometres; the line before the walk
    // makes sure that it had to change.
    CHECK(UserSettings::isSpeedKmh());
    // Choosing the language in use changes nothing, but it must close the page all the same.
    for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Mouse})
    {
        Press("languagePage");
        REQUIRE(IsOpen("UISettingsMenuLanguagesContext"));
        Press("RU", device);                           // the one in use
        CHECK_FALSE(IsOpen("UISettingsMenuLanguagesContext"));
        CHECK(IsOpen("UISettingsMenuContext"));
    }
    GoBack();
    const std::vector<std::string> afterChange = tour();
    // A game started in Russian is the measure: some Latin words may be right, but they must be
    // the same ones on both tours.
    Restart();
    const std::vector<std::string> afterStart = tour();
    // Both lists are equally long, as each tour notes the first screen and then one entry for each
    // of the 27 presses, 28 in all.
    for (size_t i = 0; i < afterStart.size(); ++i)
        CHECK(afterChange[i] == afterStart[i]);
    CHECK(LocDB::Instance().currentLanguageId == "RU");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(SettingsPlayer, "a language that is chosen in the pause is that of the race")
{
    Race();
    const TrickInfo trick{.type = TrickType::SlipStream, .totalComboRewardNitro = 28};
    // Raised before the language changes, so that its message already stands on the screen in
    // English and has to be put into Russian there.
    GlobalEventSystem<PlayerCarSlipStreamTrickEvent>::Raise({&trick});
    Walk({"pauseButton", "settings", "languagePage", "RU"});
    GoBack();
    CHECK(EnglishOnScreen() == "Shift Enter Esc ");    // as printed on the keys
    Resume();
    CHECK(Words("itemTrick") == "В потоке 28");
    // Gives the message time to go, so that what remains is the plain view of the race.
    Run(5);
    CHECK(EnglishOnScreen() == "");
}

TEST_CASE_FIXTURE(SettingsPlayer, "a language that is chosen in the pause is that of a free ride")
{
    FreeRideManager::CreateRace(*FreeRideManager::GetFreeRideInfo(1))->StartRace();
    REQUIRE(RunUntil<RacePlayState>(20));
    Run(5);
    Walk({"pauseButton", "settings", "languagePage", "RU"});
    GoBack();
    Resume();
    CHECK(EnglishOnScreen() == "");
}

TEST_CASE_FIXTURE(SettingsPlayer, "the speedometer makes way for the pedals on the screen, also before the race goes on")
{
    // Without this the buttons that the dial has to avoid would not be on the screen.
    UserSettings::steersByMouse = true;
    Race();
    // Two rectangles are apart if one ends before the other begins, in width or in height. Edges
    // that touch count as apart: a dial that ends at 100 is clear of a button that starts at 100.
    const auto isClear = [](const char* button)
    {
        const Rect dial = PixelsOf(*Shown("carDashboard")), other = PixelsOf(*Shown(button));
        return dial.XMax() <= other.x || other.XMax() <= dial.x || dial.YMax() <= other.y || other.YMax() <= dial.y;
    };
    // Changes the scheme while the pause is open and looks 0.6 seconds after "resume", when the
    // count is still running. The layout must be right by then, not just once the car moves.
    const auto choose = [&](AccelerationType acceleration, BrakeType brake)
    {
        Press("pauseButton");
        InputControlManager::SetControlScheme(acceleration, brake);
        Press("resume");
        Run(0.6f);
        REQUIRE(IsOpen("UIRaceResumeCounterContext"));
        CHECK(isClear("buttons/nitro"));
    };
    choose(AccelerationType::Pedal, BrakeType::Pedal);
    CHECK(isClear("buttons/throttle"));
    CHECK(isClear("buttons/brake"));
    // Lets the count run out, so that the next round can press the pause button again.
    Run(2);
    choose(AccelerationType::Auto, BrakeType::Pedal);
    CHECK(isClear("buttons/brake"));
    Run(2);
    choose(AccelerationType::Auto, BrakeType::OnScreen);
}

TEST_CASE_FIXTURE(SettingsPlayer, "the menu leads to the cloud, to the question of his age and to a new beginning")
{
    Walk({"settings", "sync"});
    CHECK(IsOpen("UISettingsMenuSyncContext"));
    Walk({"cross", "consent", "ageYes"});
    CHECK(Shown("consent/checkmark"));
    // A refusal comes first and must leave the game running; the later quit then belongs to the
    // confirmed reset alone.
    Walk({"resetProgress", "cancel"});
    CHECK_FALSE(QuitRequested());
    // Set directly, to see that the reset of the progress spares the language.
    LocDB::Instance().SetLang("RU");
    // The reset is asked about twice, and both answers are needed.
    Walk({"resetProgress", "ok", "ok"});
    CHECK(QuitRequested());
    Restart();
    CHECK(LocDB::Instance().currentLanguageId == "RU");
    CHECK(errors == 0);
}

TEST_CASE("settings are on the disk as soon as the game is told to quit")
{
    const TemporaryFolder folder;
    SettingsPlayer player({.data = folder.path});
    UserSettings::musicVolume = 0.25f;
    RequestQuit();
    // Opened as a second reader while the player still exists, so the value was written by the
    // request and not by the end of the game. 0.25 is exact in binary, which allows the plain
    // comparison.
    CHECK(Preferences(folder.path / "settings.db").GetFloat("MusicVolume") == 0.25f);
    player.Restart();
}

TEST_CASE("a kill on the settings page takes nothing that was set some seconds ago")
{
    const TemporaryFolder folder, killed;
    SettingsPlayer player({.data = folder.path});
    player.Walk({"settings", "soundPage", "mirror"});
    player.SlideToTheLeft("musicSlider");
    // The page stays open, so neither its closing nor a quit can be what saves the values.
    player.Later(3);
    // The copy holds what the disk would hold after a kill at this moment, whatever the running
    // game writes later. Both files are taken, so that the settings can be opened away from their
    // own folder.
    for (const char* file : {"settings.db", "preferences.key"})
        std::filesystem::copy(folder / file, killed / file);
    const Preferences left(killed / "settings.db");
    // The default of 1 differs from the expected 0, so a value that was never written fails here.
    CHECK(left.GetFloat("MusicVolume", 1) == 0);
    CHECK(left.GetInt("RearviewMirror", 1) == 0);
}
