#include "data/Database.h"
#include "data/LocalizedText.h"
#include "engine/Resources.h"
#include "engine/ui/Text.h"
#include "foundation/Numbers.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/UserSettings.h"
#include "support/Profile.h"
#include <doctest/doctest.h>
#include <regex>

static LocDB TestTexts()
{
    return LocDB({{"RU", {{"#ok", "ОК"}}}, {"EN", {{"#ok", "OK"}, {"#only_english", "Only here"}}}, {"DE", {{"#ok", "Gut"}}}});
}

TEST_CASE("a text is looked up in the current language, then in English, then shows its key")
{
    LocDB texts = TestTexts();
    texts.SetLang("RU");
    const std::pair<const char*, const char*> cases[] = {
        {"#ok", "ОК"}, {"  #ok\n", "ОК"}, {"#only_english", "Only here"}, {"#nowhere", "#nowhere"}, {"", ""},
    };
    for (const auto& [key, text] : cases)
        CHECK(texts.GetString(key) == text);
    CHECK(texts.HasLocKey("#ok"));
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
    texts.SetNextLang();
    texts.SetLang("JA");                               // has no texts
    CHECK(texts.GetString("#ok") == "OK");
    CHECK(texts.GetCurrentSpeedUnit() == SpeedUnit::MPH);
    CHECK(Get<LanguageSaveData>().GetLanguage() == "JA");
    texts.SetNextLang();
    texts.fixedOneLanguage = "DE";
    texts.SetLang("RU");
    CHECK(texts.GetString("#ok") == "Gut");
    CHECK(heard == std::vector<std::string>{"DE", "RU", "JA", "EN", "DE"});
    SpacingFormatProvider::OnLanguageChanged("EN");
}

TEST_CASE("downloaded texts take the place of built-in ones")
{
    LocDB texts = TestTexts();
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
    const struct { const char* format; const char* text; } cases[] = {
        {"{1} of {0}", "gold of 5"}, {"{0}{0}", "55"}, {"{2} %s %n {} {x} {0", "{2} %s %n {} {x} {0"}, {"", ""},
    };
    for (const auto& c : cases)
        CHECK(FormatText(c.format, 5, "gold") == c.text);
    CHECK(FormatText("{0}", "{1}", "x") == "{1}");      // an argument is no format
}

TEST_CASE_FIXTURE(TestProfile, "a text on the screen follows the language")
{
    LocDB::Instance().SetLang("EN");
    SceneObject& object = NewObject("label");
    Text& text = object.Add<Text>();
    object.Add<LocalizedText>().SetTag("#ui_yes");
    CHECK(text.text() == "Yes");
    LocDB::Instance().SetLang("RU");
    CHECK(text.text() == "Да");
    LocDB::Instance().SetLang("EN");
}

namespace
{
void CollectKeys(std::string_view file, std::set<std::string>& keys)
{
    static const std::regex key("\"(#[A-Za-z][A-Za-z0-9_ ]*)\""), color("#([0-9A-Fa-f]{6}|[0-9A-Fa-f]{8})");
    for (std::cregex_iterator found(file.begin(), file.end(), key), end; found != end; ++found)
        if (!std::regex_match((*found)[1].str(), color))
            keys.insert((*found)[1]);
}

std::multiset<std::string> Places(const std::string& text)
{
    static const std::regex place("\\{[0-9]\\}");
    return {std::sregex_token_iterator(text.begin(), text.end(), place), std::sregex_token_iterator()};
}
}

TEST_CASE("every text that tables and layouts use exists in each language, with the same arguments")
{
    std::set<std::string> keys;
    for (const ISchema* table : AllTables())
        CollectKeys(ReadResource(std::string("DB/") + table->RecordType().name, {".json"}).value_or(""), keys);
    for (const auto& file : std::filesystem::recursive_directory_iterator(GetFolders().content / "Layouts"))
        if (file.is_regular_file())
            CollectKeys(ReadFile(file.path()).value_or(""), keys);
    CHECK(keys.size() > 200);

    const auto& english = LocDB::Instance().GetTable("EN")->texts;
    const auto& russian = LocDB::Instance().GetTable("RU")->texts;
    for (const std::string& key : keys)
        CHECK_MESSAGE(english.contains(key), key);
    CHECK(english.size() == russian.size());
    for (const auto& [key, text] : english)
    {
        INFO(key);
        REQUIRE(russian.contains(key));
        CHECK(!text.empty());
        CHECK(Places(text) == Places(russian.at(key)));
    }
}
