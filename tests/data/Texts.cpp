/*
 * Checks how a text is found, filled with arguments and shown, and then whether the game's own
 * texts agree between the languages. Tests of the lookup build a small LocDB by hand; those with
 * objects on the screen use the shared one. The language, number format, folders and developer
 * flag outlive a test, which is why tests set them before or after their work. The last two gather
 * the keys that files and table rows ask for, and hold the other languages against English.
 */
#include "data/GameVersion.h"
#include "data/VersionInfo.h"
#include "data/records/EconomyRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/texts/LanguageWidgets.h"
#include "data/texts/LocalizedText.h"
#include "engine/Resources.h"
#include "engine/ui/layout/LayoutFile.h"
#include "foundation/Numbers.h"
#include "foundation/ResourcesUtils.h"
#include "foundation/Texts.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/UserSettings.h"
#include "support/Folder.h"
#include "support/Profile.h"
#include <doctest/doctest.h>
#include <ranges>
#include <regex>

static LocDB TestTexts()
{
    return LocDB({{"RU", {{"#ok", "ОК"}}}, {"EN", {{"#ok", "OK"}, {"#only_english", "Only here"}}}, {"DE", {{"#ok", "Gut"}}}});
}

TEST_CASE("a text is looked up in the current language, then in English, then shows its key")
{
    LocDB texts = TestTexts();
    texts.SetLang("RU");
    // GetString ignores blanks around a key and returns an unknown key as it is.
    const std::pair<const char*, const char*> cases[] = {
        {"#ok", "ОК"}, {"  #ok\n", "ОК"}, {"#only_english", "Only here"}, {"#nowhere", "#nowhere"}, {"", ""},
    };
    for (const auto& [key, text] : cases)
        CHECK(texts.GetString(key) == text);
    CHECK(texts.HasLocKey("#ok"));
    // HasLocKey is stricter than GetString: it takes the key exactly as given, and looks in the
    // current language without falling back to English.
    CHECK(!texts.HasLocKey(" #ok"));
    CHECK(!texts.HasLocKey("#only_english"));
}

TEST_CASE_FIXTURE(TestProfile, "a change of language is kept, told, and changes numbers")
{
    LocDB texts = TestTexts();
    std::vector<std::string> heard;
    const Subscription changed = texts.LanguageChangedEvent.Subscribe([&heard](const std::string& id) { heard.push_back(id); });
    texts.SetLang("DE");
    CHECK(SpacingFormatProvider::GetCurrentLocalizedNumberFormat().group == ".");
    // After DE, which TestTexts lists last, comes RU again.
    texts.SetNextLang();
    texts.SetLang("ES");                               // has no texts: he reads English, and gets Spanish as soon as there is some
    CHECK(texts.GetString("#ok") == "OK");
    CHECK(Get<LanguageSaveData>().GetLanguage() == "ES");
    texts.SetNextLang();
    texts.fixedOneLanguage = "DE";
    // fixedOneLanguage overrules the request: DE is set and told, though RU was asked for.
    texts.SetLang("RU");
    CHECK(texts.GetString("#ok") == "Gut");
    CHECK(heard == std::vector<std::string>{"DE", "RU", "ES", "EN", "DE"});
    // The number format is shared and outlives this LocDB, so it is set back for the tests that
    // follow.
    SpacingFormatProvider::OnLanguageChanged("EN");
}

TEST_CASE("downloaded texts take the place of built-in ones")
{
    LocDB texts = TestTexts();
    // Lists are applied in order, so the second one's #ok wins over the first. Neither has a
    // Russian text, so the built-in one must stay. An empty key and a language without built-in
    // texts must not disturb the rest.
    const LanguageList lists[] = {{"first", {{"#ok", {{"EN", "Fine"}, {"FR", "Bien"}}}, {"", {{"EN", "nothing"}}}}},
                                  {"second", {{"#ok", {{"EN", "Great"}}}, {"#new", {{"EN", "New"}}}}}};
    texts.ApplyLanguageList(lists);
    texts.SetLang("EN");
    CHECK(texts.GetString("#ok") == "Great");
    CHECK(texts.GetString("#new") == "New");
    texts.SetLang("RU");
    CHECK(texts.GetString("#ok") == "ОК");
}

TEST_CASE("arguments go where the text wants them")
{
    // There are two arguments, so {2} has nothing to stand for and stays as written, like the
    // unfinished and foreign marks around it.
    const struct { const char* format; const char* text; } cases[] = {
        {"{1} of {0}", "gold of 5"}, {"{0}{0}", "55"}, {"{2} %s %n {} {x} {0", "{2} %s %n {} {x} {0"}, {"", ""},
    };
    for (const auto& c : cases)
        CHECK(FormatText(c.format, 5, "gold") == c.text);
    CHECK(FormatText("{0}", "{1}", "x") == "{1}");      // an argument is no format
}

TEST_CASE("numbers take the form that a text asks for")
{
    // The separators come from the shared number format, so the texts expected below hold only
    // with EN set.
    SpacingFormatProvider::OnLanguageChanged("EN");
    // D2 counts digits without the sign, so -7 becomes -07. A half such as 2.5 goes to 3, not to
    // the even 2, and -0.04 loses its minus when it rounds to 0.0. INT64_MIN has no positive
    // counterpart and must still come out whole. In {0,3} the 3 is a width; a negative one fills
    // up on the right. Doubled braces give single ones. A form that is unknown, or asks for far
    // too many digits, leaves its place as written.
    const struct { const char* format; TextArgument argument; const char* text; } cases[] = {
        {"{0}", 2.75f, "2.75"},             {"{0}", 0.1f, "0.1"},                {"{0}", 3.0, "3"},
        {"{0}", 9'000'000'000, "9000000000"},                                    {"{0:D2}", INT64_MIN, "-9223372036854775808"},
        {"{0:00}", 7, "07"},                {"{0:00}", 123, "123"},              {"{0:D2}", -7, "-07"},
        {"{0:F1}", 2.75f, "2.8"},           {"{0:F1}", 9.96, "10.0"},            {"{0:F1}", -0.04, "0.0"},
        {"{0:F0}", 2.5, "3"},               {"{0:F}", 4, "4.00"},                {"{0:0.0#}", 1.5, "1.5"},
        {"{0:N0}", 1234567, "1,234,567"},   {"{0:#,0}", 999, "999"},             {"{0:00}", std::string_view("x"), "x"},
        {"{0,3}|{0,-3:00}|", 7, "  7|07 |"},
        {"{{0}}", 7, "{0}"},                {"{{{0}}}", 7, "{7}"},               {"{gold} {0}", 7, "{gold} 7"},
        {"{0:D999999999}", 7, "{0:D999999999}"},                                 {"{0:Q} {0,x}", 7, "{0:Q} {0,x}"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.format));
        CHECK(FormatText(c.format, c.argument) == c.text);
    }
}

TEST_CASE_FIXTURE(TestProfile, "a text on the screen follows the language")
{
    LocDB::Instance().SetLang("EN");
    SceneObject& object = NewObject("label");
    Text& text = object.Add<Text>();
    // The tag is set just once; after the change of language below, the component has to renew the
    // text by itself.
    object.Add<LocalizedText>().SetTag("#ui_yes");
    CHECK(text.text() == "Yes");
    LocDB::Instance().SetLang("RU");
    CHECK(text.text() == "Да");
    LocDB::Instance().SetLang("EN");
}

TEST_CASE("of two built-in texts with one key the first is shown")
{
    const TemporaryFolder content;
    const Folders before = GetFolders();
    // JSON parsers often keep the last of two equal keys, so the rule that the first one wins
    // needs its own test.
    REQUIRE(WriteFileWhole(content / "Texts/EN/flow.json", R"({"#ok": "first", "#ok": "second"})"));
    SetFolders({.content = content.path});
    // The tables are read while the folders are changed; the check afterwards needs only what was
    // read.
    const LocDB texts(ReadLanguageTables());
    SetFolders(before);
    CHECK(texts.GetString("#ok") == "first");
}

TEST_CASE("a new player reads the language of the device")
{
    const std::pair<const char*, const char*> cases[] = {{"Russian", "RU"}, {"ChineseTraditional", "ZH"}, {"Korean", "EN"}};
    for (const auto& [device, id] : cases)
        CHECK(LocDB::GetLangId(device) == id);
}

TEST_CASE_FIXTURE(TestProfile, "a rich text breaks its lines where a spreadsheet wrote that")
{
    SceneObject& object = NewObject("label");
    Text& text = object.Add<Text>();
    LocalizedRichText& localized = object.Add<LocalizedRichText>();
    // In a raw string this is a backslash and a letter n, not a line break. The text is no known
    // key, so it is shown itself.
    localized.SetTag(R"(one\n\ntwo)");
    CHECK(text.text() == "one\n\ntwo");
    localized.parseCtrlCharacters = false;
    // The text already set takes up the changed flag when it is loaded again.
    localized.ForceReload();
    CHECK(text.text() == R"(one\n\ntwo)");
}

TEST_CASE_FIXTURE(TestProfile, "the player picks a language from a list")
{
    LocDB::Instance().SetLang("EN");
    const auto row = ReadLayout(R"({"Toggle": {}, "LanguageInfo": {}, "LanguageToggle": {},
                                    "children": [{"name": "nameText", "Text": {}}, {"name": "flagImage", "Image": {}}]})", "row");
    // Answers a request for a picture with an empty sprite named after its path, so the flag's
    // path can be checked without a file. It stays in place until both rows are linked.
    ResourcesUtils::downloadedPicture = [](const std::string& path) { return SpriteRef(new Sprite{.name = path}); };
    SceneObject& list = NewObject("list").Add<ToggleGroup>().object();
    SceneObject &english = Instantiate(*row, nullptr), &russian = Instantiate(*row, nullptr);
    std::vector<std::string> heard;
    // Both subscriptions write into one list, so the check below also sees their order: the
    // language has changed before SelectEvent tells of the choice.
    const Subscription changed = LocDB::Instance().LanguageChangedEvent.Subscribe([&](auto& id) { heard.push_back(id); });
    const Subscription selected =
        russian.Get<LanguageToggle>()->SelectEvent.Subscribe([&](auto& id) { heard.push_back("picked " + id); });
    // The second id is the current language, and the row whose own id equals it starts out
    // selected.
    english.Get<LanguageToggle>()->Link("EN", "EN", &list);
    russian.Get<LanguageToggle>()->Link("RU", "EN", &list);
    ResourcesUtils::downloadedPicture = nullptr;
    CHECK(list.Get<ToggleGroup>()->Selected() == english.Get<Toggle>());
    CHECK(russian.GetInChildren<Text>()->text() == "Русский");
    CHECK(russian.GetInChildren<Image>()->sprite->name == "UI/Languages/Flags/RU");

    russian.Get<Toggle>()->OnSubmit();
    // Exactly two entries, so linking the rows has changed no language.
    CHECK(heard == std::vector<std::string>{"RU", "picked RU"});
    CHECK(Get<LanguageSaveData>().GetLanguage() == "RU");
    LocDB::Instance().SetLang("EN");
}

TEST_CASE_FIXTURE(TestProfile, "only developers see the version's label and step through the languages")
{
    LocDB::Instance().SetLang("EN");
    const auto label = ReadLayout(R"({"Text": {}, "VersionInfo": {}})", "label");
    const auto panel = ReadLayout(R"({"LanguageDebugPanel": {}, "children": [{"name": "commonParent", "children": [
                                      {"name": "currentLanguage", "Text": {},
                                       "Button": {"onClick": "NextLangButton"}}]}]})", "panel");
    CHECK(Instantiate(*label, nullptr).Get<Text>()->text() == "");
    CHECK(!Instantiate(*panel, nullptr).activeSelf());

    // The flag counts when an object is made: the label and the panel are made while it is set,
    // and the panel goes on working after it is taken back.
    OnlyDevBuildBase::isDevBuild = true;
    CHECK(Instantiate(*label, nullptr).Get<Text>()->text() == "Prod build " + GameVersion::versionAsString() + "/4");
    LanguageDebugPanel& languages = *Instantiate(*panel, nullptr).Get<LanguageDebugPanel>();
    OnlyDevBuildBase::isDevBuild = false;
    for (const bool shown : {true, false})
    {
        UserSettings::showDebugLocalization = shown;
        // Gives the panel a turn to follow the setting; the loop ends with the setting off.
        Run(1);
        CHECK(languages.commonParent->activeSelf() == shown);
    }
    CHECK(CallHandler(languages, "NextLangButton"));
    CHECK(languages.currentLanguage->text() != "EN");
    LocDB::Instance().SetLang("EN");
}

namespace
{
void CollectKeys(std::string_view file, std::set<std::string>& keys)
{
    // Finds quoted words that begin with # and a letter. Colours such as #FFAA00 fit that too and
    // are sorted out, so a key of just six or eight hex letters would be passed over as well. The
    // expressions are static because building them anew for each file is slow.
    static const std::regex key("\"(#[A-Za-z][A-Za-z0-9_ ]*)\""), color("#([0-9A-Fa-f]{6}|[0-9A-Fa-f]{8})");
    for (std::cregex_iterator found(file.begin(), file.end(), key), end; found != end; ++found)
        if (const std::string text = (*found)[1]; !std::regex_match(text, color) && text.back() != '_' && text.back() != ' ')
            keys.insert(text);                         // what ends so is only the beginning of a key
}

// Empty when nothing is missing, which is what the caller tests. Otherwise it names at most five
// keys, each on a line of its own.
std::string FirstMissing(const std::map<std::string, std::string>& of, const std::map<std::string, std::string>& in)
{
    std::string keys;
    int count = 0;
    for (const auto& [key, text] : of)
        if (!in.contains(key) && ++count <= 5)
            keys += "\n" + key;
    return keys;
}

// Only the brace and the first digit are compared. Order does not matter, but the number of uses
// does: "{0} of {1}" matches "{1}: {0}", while "{0} {0}" does not match "{0}".
std::multiset<std::string> Places(const std::string& text)
{
    static const std::regex place("\\{[0-9]");          // languages may write the same number differently: {0:#,0}
    return {std::sregex_token_iterator(text.begin(), text.end(), place), std::sregex_token_iterator()};
}
}

TEST_CASE("every text that tables, layouts and code use exists in each language, with the same arguments")
{
    std::set<std::string> keys;
    // Finds the keys that are written out in files. Keys put together from pieces cannot be found
    // this way, so they are built from the table rows further down.
    for (const char* folder : {"DB", "Layouts", "../src"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(GetFolders().content / folder))
            if (file.is_regular_file() && file.path().extension() != ".h")         // headers have examples
                CollectKeys(ReadFile(file.path()).value_or(""), keys);
    // Guards against a search that finds next to nothing, after which the checks below would pass
    // without meaning much.
    CHECK(keys.size() > 200);
    REQUIRE(LoadTables());
    for (const BoosterMetaVask& booster : BaseModel::QueryAll<BoosterMetaVask>())
        keys.insert({booster.GetNameTag(), booster.GetDescriptionTag()});
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        keys.insert({"#" + container.stringId + "_name", "#" + container.stringId + "_description_full", container.description + "_full"});
    for (const TimedEventMetaVask& event : BaseModel::QueryAll<TimedEventMetaVask>())
    {
        for (const char* what : {"_intro", "_story", "_won", "_won_again", "_over"})
            keys.insert(event.eventData.nameTag + what);
        // The last day is won with the event's text: of five days, 1 to 4 ask for their own _won
        // and day 5 for that of the event.
        for (const TimedEventDayMeta& day : event.eventData.days)
            keys.insert({day.nameTag + "_story", (day.number < int(event.eventData.days.size()) ? day.nameTag : event.eventData.nameTag) + "_won"});
    }
    for (const FreeRaceMetaVask& race : BaseModel::QueryAll<FreeRaceMetaVask>())
        keys.insert("#ui_free_race_name_" + race.stringId);
    for (const FreeRideMetaVask& road : BaseModel::QueryAll<FreeRideMetaVask>())
        keys.insert("#ui_freeRide_" + road.stringId);
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        // Chain 5003 with order 2 gives #common_stage_description_CH5003_2.
        if (stage.raceChainId / 1000 == 5)             // the story
            keys.insert(fmt::format("#common_stage_description_CH{}_{}", stage.raceChainId, stage.order));
        for (const char* what : {"caption", "description", "target"})
            keys.insert(fmt::format("#ui_race_{}_{}", what, ToLower(ToString(stage.stageType))));
        if (stage.bossId > 0)
            keys.insert(fmt::format("#monologue_character_{}_name", stage.bossId));
    }

    const auto& english = LocDB::Instance().GetTable("EN")->texts;
    // Comparing with English is enough here, since the comparison below goes both ways and carries
    // the result over to the other languages.
    for (const std::string& key : keys)
        CHECK_MESSAGE(english.contains(key), key, " stands in no file of content/Texts/EN");
    for (const LanguageTable& language : ReadLanguageTables())
    {
        const std::string missing = FirstMissing(english, language.texts), surplus = FirstMissing(language.texts, english);
        CHECK_MESSAGE(missing.empty(), "Texts/", language.languageId, " lacks texts of Texts/EN, such as", missing);
        CHECK_MESSAGE(surplus.empty(), "Texts/EN lacks texts of Texts/", language.languageId, ", such as", surplus);
        for (const auto& [key, text] : language.texts)
        {
            INFO(language.languageId, " ", key);
            CHECK(!text.empty());
            // A key without an English text has already been reported as surplus, and has nothing
            // to be compared with.
            if (const auto original = english.find(key); original != english.end())
                CHECK_MESSAGE(Places(text) == Places(original->second), "it needs the same {0} as in English");
        }
    }
}

TEST_CASE("no language has left its sentences in English")
{
    const auto& english = LocDB::Instance().GetTable("EN")->texts;
    for (const LanguageTable& language : ReadLanguageTables())
    {
        if (language.languageId == "EN")
            continue;
        std::vector<std::pair<std::string, std::string>> same;
        // Both maps are sorted by key, as set_intersection requires. An entry is kept only when
        // key and text both agree.
        std::ranges::set_intersection(language.texts, english, std::back_inserter(same));
        // Four blanks make about five words: "Get ready for the race" is kept as a sentence, while
        // "Nitro boost" is dropped, as it may rightly be the same.
        std::erase_if(same, [](const auto& entry) { return std::ranges::count(entry.second, ' ') < 4; });      // names, formats
        std::string first;
        for (const auto& [key, text] : same | std::views::take(5))
            first += fmt::format("\n{}: {}", key, text);
        CHECK_MESSAGE(same.empty(), language.languageId, " has ", same.size(), " sentences in English, such as", first);
    }
}
