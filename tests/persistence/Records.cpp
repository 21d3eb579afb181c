/*
 * Checks that what a player has saved survives being read, migrated and written again. Record
 * texts go through JSON::Parse and JSON::Serialize and are compared character for character, while
 * migrations and setters are also judged by how many saves they announce through
 * DataInvalidatedEvent. Device settings are tested apart, through SettingsStore, which the tests
 * empty so that no chosen value gets in the way. The last two tests start from files on disk: one
 * compares the headers under src with their DESCRIBE lines, the other takes an older profile
 * through SaveDataManager and back.
 */
#include "core/TimeTracker.h"
#include "data/texts/LocDB.h"
#include "engine/Resources.h"
#include "engine/sound/Sound.h"
#include "engine/ui/RectTransform.h"
#include "foundation/RecordJson.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/GuidanceSaveData.h"
#include "persistence/InputControlSaveData.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/SaveDataManager.h"
#include "persistence/UserSettings.h"
#include "support/Profile.h"
#include <doctest/doctest.h>
#include <nlohmann/json.hpp>
#include <regex>

namespace
{
// Counts the saves announced from its creation on, by whatever record. Create it after the set-up
// whose saves should not count. The handler holds this, so a counter must stay where it was made.
struct SaveCount
{
    int saves = 0;
    Subscription saved = SaveDataBase::DataInvalidatedEvent.Subscribe([this](auto&) { ++saves; });
};

// Nothing looks at the result of the parse: a value that was not understood shows up as a
// difference in the text written.
template<class T>
std::string ReadAndWrite(const std::string& text)
{
    T record;
    JSON::Parse(text, record);
    return JSON::Serialize(record);
}

// One text serves all three control profiles, as only the steering differs. It names no
// flexControlStates: a profile in which no control was moved is written without them.
std::string Controls(const std::string& steering)
{
    return R"({"deviceName":"desk", "isUsingCustomFlexControls":"False", "acceleration":"Pedal", "brake":"OnScreen", )"
           R"("handbrakeOn":"True", "transmissionType":"Manual", "steering":")" + steering +
           R"(", "steeringAssistentType":"QuillonRun3", "steeringLinearity":"1", "steeringSensitivity":"0.07", )"
           R"("nitroActive":"True", "rebinding":"r", "__class":"SaveData.InputControlProfile"})";
}
}

TEST_CASE("players' profiles have these texts in them")
{
    // Each text must be exactly what Serialize writes, with its order, spaces and quoted numbers.
    // The keys "210" and "1" stand in neither numeric nor alphabetical order, so a container that
    // sorts them would fail here.
    const struct { std::string text; std::string (*readAndWrite)(const std::string& text); } cases[] = {
        {R"({"dataBlocks":[ {"eventType":"PlayerLevelUp", "intData1":"12", "intData2":"0", "stringData2":"a\"b", )"
         R"("__class":"SaveData.GameEventSaveData"} ], "version":"1", "__class":"SaveData.GameNotifySaveData"})",
         ReadAndWrite<GameNotifySaveData>},
        {R"({"shownTutorials":{"210":"True", "1":"False"}, "lastShownTutorialTime":"2021-03-04 05:06:07.0891", )"
         R"("shownForOldPlayers":"True", "version":"2", "__class":"SaveData.ShownTutorialsSaveData"})",
         ReadAndWrite<ShownTutorialsSaveData>},
        {R"({"viewedMonologues":[ "54", "53" ], "version":"1", "__class":"SaveData.ViewedMonologuesSaveData"})",
         ReadAndWrite<ViewedMonologuesSaveData>},
        {R"({"shouldRestartWithTutorial":"False", "version":"1", "__class":"SaveData.RestartWithTutorialSaveData"})",
         ReadAndWrite<RestartWithTutorialSaveData>},
        {R"({"rating":"5", "userResponse":"good", "version":"1", "__class":"SaveData.AppRatingSaveData"})",
         ReadAndWrite<AppRatingSaveData>},
        {R"({"subscriptionRewardedDays":"3", "rating":"0", "storePrivilegesObtained":"True", "version":"1", )"
         R"("__class":"SaveData.GeneralSaveData"})",
         ReadAndWrite<GeneralSaveData>},
        {R"({"SaveTime":"1300", "saveDate":"63700001600", "estimatedTimes":{"FuelTimer":{"duration":"600", "startTime":"-300", )"
         R"("startTimeGlobal":"63700000000", "__class":"SaveData.TimeTrackerInfoNode"}}, )"
         R"("version":"5", "__class":"SaveData.TimeTrackerSaveData"})",
         ReadAndWrite<TimeTrackerSaveData>},
        {R"({"selectedInputControlType":"Gamepad", "selectedInputControlTypePrev":"Buttons", "profileTilt":)" +
         Controls("DeviceTilt") + R"(, "profileButtons":)" + Controls("Buttons") +
         R"(, "profileGamepad":)" + Controls("Gamepad") +
         R"(, "autoBrake":"True", "tractionControl":"False", "bindingOverrides":"{}", "version":"1", )"
         R"("__class":"SaveData.InputControlSaveData"})",
         ReadAndWrite<InputControlSaveData>},
        {R"({"specialRacesPlayedLastSession":[ "1", "3" ], "specialRacesPlayedPrevSession":[ "2" ], "version":"1", )"
         R"("__class":"SaveData.LocalNotificationsSaveData"})",
         ReadAndWrite<LocalNotificationsSaveData>},
        {R"({"savedLanguage":"RU", "version":"1", "__class":"SaveData.LanguageSaveData"})", ReadAndWrite<LanguageSaveData>},
        {R"({"version":"1", "__class":"SaveData.SaveDataBase"})", ReadAndWrite<SaveDataBase>},
    };
    for (const auto& c : cases)
        CHECK(c.readAndWrite(c.text) == c.text);
}

// Tutorials and monologues

TEST_CASE("tutorials shown in the first version")
{
    using enum TutorialKeys;
    // Tutorials are added only if "1" is there and "0" is not: then 0, 2, 3 and 15 follow those
    // already listed. An entry "0" that says False still counts as there, and without "1" nothing
    // is added.
    const struct { std::string name; const char* before; const char* after; } cases[] = {
        {"a new player", "{}", "{}"},
        {"before there was an intro", R"({"1":"True", "5":"True"})",
         R"({"1":"True", "5":"True", "0":"True", "2":"True", "3":"True", "15":"True"})"},
        {"with an intro, shown or not", R"({"0":"False", "1":"True"})", R"({"0":"False", "1":"True"})"},
        {"without the first stage", R"({"5":"True"})", R"({"5":"True"})"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        ShownTutorialsSaveData record;
        JSON::Parse(c.before, record.shownTutorials);
        // Counting starts after the parse, so that only the migration is measured.
        const SaveCount count;
        record.OnMigrate();
        // The second call must find version 2 and do nothing. Hence one save in total, even for
        // the new player, whose list stays empty and whose version alone changes.
        record.OnMigrate();
        CHECK(JSON::Serialize(record.shownTutorials) == c.after);
        CHECK(record.version == 2);
        CHECK(count.saves == 1);
    }
}

TEST_CASE("what was shown is remembered once")
{
    ShownTutorialsSaveData tutorials;
    ViewedMonologuesSaveData monologues;
    const SaveCount count;
    // With false the tutorial is marked and its time set, but no save is announced: the count is
    // still 0 below.
    tutorials.SetTutorialShown(TutorialKeys::BuyCar, false);
    CHECK(tutorials.IsTutorialShown(TutorialKeys::BuyCar));
    CHECK(tutorials.lastShownTutorialTime > DateTime());
    CHECK(count.saves == 0);
    CHECK_FALSE(tutorials.IsAllTutorialsShown());
    tutorials.SetAllTutorialsShown();
    CHECK(tutorials.IsAllTutorialsShown());
    CHECK(count.saves == 1);

    monologues.SetMonologueViewed(53);
    // A monologue seen twice is listed once, and the repeat announces no save: the count goes from
    // 1 to 2, not to 3.
    monologues.SetMonologueViewed(53);
    CHECK(monologues.GetMonologuesData() == std::vector{53});
    CHECK(count.saves == 2);
}

// Controls

TEST_CASE("controls of a new player")
{
    const InputControlSaveData controls;
    CHECK(controls.GetSelectedProfile().name() == "DeviceTilt");
    CHECK(controls.tractionControl);
    CHECK_FALSE(controls.autoBrake);
    CHECK(controls.profileGamepad.acceleration == AccelerationType::Pedal);
    CHECK(controls.profileButtons.steeringSensitivity == 0.07f);
    CHECK_FALSE(controls.profileButtons.handbrakeOn);
    CHECK(controls.profileTilt.steeringAssistentType == SteeringAssistentType::QuillonRun2);
}

TEST_CASE("who unplugs the gamepad gets back what was used before it")
{
    using enum SteeringType;
    InputControlSaveData controls;
    controls.SelectControlProfile(Buttons);
    controls.SelectControlProfile(Gamepad);
    CHECK(controls.selectedInputControlTypePrev == Buttons);
    // Leaving the gamepad does not make it the previous choice. Buttons stays there, so there is
    // always something other than the gamepad to go back to in this sequence.
    controls.SelectControlProfile(DeviceTilt);
    CHECK(controls.selectedInputControlTypePrev == Buttons);
}

TEST_CASE("controls that the player has moved stay where they are")
{
    SceneObject& pedal = NewObject("pedal");
    RectOf(pedal).SetAnchors({0, 0}, {0.5f, 1});
    RectOf(pedal).SetAnchoredPosition({-40, 25});

    InputControlSaveData controls;
    InputControlProfile changed = controls.profileButtons;
    // A control that was never moved answers with zeros instead of failing.
    CHECK(changed.GetFlexControlState(FlexibleInputControlTag::Brake).anchorMax == Vector2());
    changed.SetFlexControlState(FlexibleInputControlTag::Brake, RectOf(pedal));
    // The pedal is gone before its place is compared or written, so the profile must hold the
    // values themselves and no reference to the object.
    UnloadAllScenes();
    // Equality of profiles leaves out the places of controls: the brake has moved and the two are
    // still equal. A changed sensitivity does count.
    CHECK(changed == controls.profileButtons);
    changed.steeringSensitivity = 2;
    CHECK_FALSE(changed == controls.profileButtons);
    controls.SetupProfile(changed, true);
    // The reset comes after the moved brake is stored, and the place read back below must still be
    // the moved one.
    controls.ResetToDefaults(true);

    InputControlSaveData read;
    JSON::Parse(JSON::Serialize(controls), read);
    CHECK(read.profileButtons == controls.profileButtons);
    // The comparison of whole profiles above would not notice a lost place, so the place is
    // checked by itself. The position was set with two numbers and comes back with a third, 0.
    const FlexControlStateData place = read.profileButtons.GetFlexControlState(FlexibleInputControlTag::Brake);
    CHECK(place.anchorMax == Vector2(0.5f, 1));
    CHECK(place.anchoredPosition == Vector3(-40, 25, 0));
    CHECK_FALSE(read.profileTilt.flexControlStates);
}

TEST_CASE_FIXTURE(TestProfile, "a damaged record of controls can still be reset")
{
    // The text goes into the store before Load, which reads it. It has "77" where a steering name
    // such as Buttons belongs, and lacks the other fields.
    ProfileStore().SetText("SaveData.InputControlSaveData",
                           R"({"profileTilt":{"steering":"77", "__class":"SaveData.InputControlProfile"}})");
    Load();
    Get<InputControlSaveData>().ResetToDefaults(true);
    CHECK(Get<InputControlSaveData>().profileTilt.handbrakeOn);
}

// Settings of the device

TEST_CASE_FIXTURE(TestProfile, "settings of a new device, and changed ones")
{
    // An empty store makes the checks below read the defaults. The camera has none, which is why
    // it is read as an optional.
    SettingsStore().DeleteAll();
    CHECK(UserSettings::rearviewMirrorOn);
    CHECK(UserSettings::musicVolume == 0.8f);
    CHECK(UserSettings::soundFXVolume == 0.6f);
    CHECK_FALSE(std::optional<int>(UserSettings::lastCameraSelected));

    // A stored 2 reads as false, unlike a number in C++, where anything but 0 is true.
    SettingsStore().SetInt("isTrafficEnabled", 2);
    CHECK_FALSE(UserSettings::isTrafficEnabled);
    UserSettings::soundFXVolume = 0.25f;
    // One volume drives several buses, and the assignment reaches them at once.
    CHECK(Bus("bus:/Engine").volume == 0.25f);
    CHECK(Bus("bus:/UI").volume == 0.25f);
    UserSettings::lastCameraSelected = 3;
    CHECK(SettingsStore().GetInt("lastCameraSelected") == 3);
    // Assigning nullopt removes the key, so that "never chosen" and "chosen, then cleared" look
    // the same in the store.
    UserSettings::lastCameraSelected = std::nullopt;
    CHECK_FALSE(SettingsStore().Has("lastCameraSelected"));
    SettingsStore().DeleteAll();
}

TEST_CASE_FIXTURE(TestProfile, "a new language brings its unit of speed, whatever the player chose before")
{
    SettingsStore().DeleteAll();
    LocDB& texts = LocDB::Instance();
    texts.SetLang("EN");
    NewObject("settings").Add<UserSettings>();
    CHECK(UserSettings::isSpeedMph());
    UserSettings::SetSpeedUnit(SpeedUnit::MPH);

    std::vector<SpeedUnit> heard;
    // Subscribed only after the unit was set by hand, so that what is heard comes from the
    // language alone. The second switch to RU changes nothing and must stay silent: one KMH, not
    // two.
    const Subscription changed =
        UserSettings::OnSpeedUnitChangedEvent.Subscribe([&heard](SpeedUnit unit) { heard.push_back(unit); });
    texts.SetLang("RU");
    texts.SetLang("RU");
    CHECK(UserSettings::isSpeedKmh());
    CHECK(heard == std::vector{SpeedUnit::KMH});
    // The language is shared through LocDB::Instance, so it is put back. The store is emptied
    // after that, as a change of language changes the unit too.
    texts.SetLang("EN");
    SettingsStore().DeleteAll();
}

TEST_CASE_FIXTURE(TestProfile, "a start leaves the unit of speed that the player chose")
{
    LocDB::Instance().SetLang("EN");
    // Chosen against the language: EN by itself brings MPH, so a start that applied the unit of
    // its language would be caught.
    UserSettings::SetSpeedUnit(SpeedUnit::KMH);
    NewObject("settings").Add<UserSettings>();
    LocDB::Instance().SetInitLang();
    CHECK(UserSettings::isSpeedKmh());
    SettingsStore().DeleteAll();
}

TEST_CASE_FIXTURE(TestProfile, "only an old game resets controls of the first version")
{
    // Both conditions are needed: a record of version 1 and a game up to 1'064'000. One higher,
    // 1'064'001, leaves the record alone, and so does a record already at version 2.
    const struct { int record, game; bool isReset; } cases[] = {{1, 1'064'000, true}, {1, 1'064'001, false}, {2, 1'064'000, false}};
    for (const auto& c : cases)
    {
        InputControlSaveData controls;
        controls.version = c.record;
        // The default is false, so a reset shows as autoBrake falling back to false.
        controls.autoBrake = true;
        controls.MigrateFor(c.game);
        CHECK(controls.autoBrake != c.isReset);
        // Only a reset raises the version: the second case stays at 1.
        CHECK(controls.version == (c.isReset ? 2 : c.record));
    }
}

// Whatever is forgotten in one of these lists is lost at the next start, without a word.
TEST_CASE("each saved record is listed, and each of its fields described")
{
    const std::filesystem::path source = GetFolders().content / "../src";
    std::map<std::string, std::string> descriptions;   // by record
    std::vector<std::string> headers;
    // All files are read before anything is checked, as a record's DESCRIBE may stand in another
    // file than its struct.
    for (const auto& file : std::filesystem::recursive_directory_iterator(source))
    {
        const std::string text = file.is_regular_file() ? ReadFile(file.path()).value() : "";
        if (file.path().extension() == ".h")
            headers.push_back(text);
        // Found only at the start of a line. What is kept runs from the record's name to the first
        // ");" that ends a line, and the name up to the comma becomes the key.
        constexpr std::string_view opening = "\nDESCRIBE(";
        for (size_t at = text.find(opening); at != text.npos; at = text.find(opening, at + 1))
        {
            const size_t name = at + opening.size();
            descriptions[text.substr(name, text.find(',', name) - name)] = text.substr(name, text.find(");\n", name) - name);
        }
    }

    const std::string list = ReadFile(source / "persistence/SaveDataManager.cpp").value();
    // These patterns rest on the layout of the headers: a record derives from SaveDataBase on one
    // line, and a field stands on one line, indented by exactly four spaces. Deeper lines, such as
    // those of a nested struct, are passed over. noName strips all that could hide a name: "int a
    // = 1, b{2};" becomes "int a, b;", from which name takes a and b.
    static const std::regex record("(?:struct|class) (\\w+)(?: final)? : (?:public )?SaveDataBase.*"),
        storedName("\"SaveData\\.\\w+\""),
        member("    (?!static|using|friend|return|struct|class|enum)[\\w:].*;.*"),
        noName("//.*| = [^,;]*|<[^;]*>|\\{[^;]*\\}"),
        name("(\\w+)[,;]");
    int fields = 0;
    for (const std::string& header : headers)
    {
        std::istringstream lines(header);
        std::string line, current;
        for (std::smatch found; std::getline(lines, line);)
            if (std::regex_match(line, found, record))
            {
                // Copied out at once, as the next search overwrites found. A record without a
                // DESCRIBE gets an empty description here, and then each of its fields fails
                // below.
                current = found[1];
                const std::string description = descriptions[current];
                if (std::regex_search(description, found, storedName))
                    CHECK_MESSAGE(list.find(found.str()) != list.npos, "SaveDataManager.cpp does not list ", found.str());
            }
            else if (line == "};")
                current.clear();
            else if (!current.empty() && std::regex_match(line, member))
            {
                line = std::regex_replace(line, noName, "");
                // Asked only after the initialisers are gone, so that a field set by a call is not
                // taken for a function.
                if (line.find('(') != line.npos)       // a function
                    continue;
                // The word boundaries keep a field such as rating from being satisfied by a longer
                // name that contains it.
                for (std::sregex_iterator field(line.begin(), line.end(), name), end; field != end; ++field, ++fields)
                    CHECK_MESSAGE(std::regex_search(descriptions[current], std::regex("\\b" + (*field)[1].str() + "\\b")),
                                  "the DESCRIBE of ", current, " lacks ", (*field)[1].str());
            }
    }
    // Without this, patterns that no longer match the headers would find no fields and the test
    // would pass.
    CHECK(fields > 100);
}

// A stored name that changes takes what it held from every player. Who must change one reads the old name too (OnMigrate).
TEST_CASE("a profile of version 1.66 is read to the last value")
{
    const std::string older = ReadFile(GetFolders().content / "../tests/persistence/OlderProfile.json").value();
    const auto records = SaveDataManager::ReadJsonSerializedData(older);
    REQUIRE(records);
    // Flattening turns the tree into paths with single values: {"a":{"b":"1"}} becomes "/a/b" with
    // "1". List items get their index as the last part, so their order counts too.
    const nlohmann::json was = nlohmann::json::parse(older).flatten();
    const nlohmann::json now = nlohmann::json::parse(SaveDataManager::GetJsonSerializedData(*records)).flatten();
    // Only the older paths are walked, so new fields may appear freely. A path that has vanished
    // yields "nowhere", which differs from the old value and fails the check.
    for (const auto& [path, value] : was.items())
        CHECK_MESSAGE(now.value(path, nlohmann::json("nowhere")) == value, path, " was ", value.dump(), " and is lost");
}
