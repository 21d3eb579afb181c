#pragma once
// What the player reads, in the language that the player chose:
//
//     title.SetText(LocDB::Get("#ui_low_fuel"));
//     reward.SetText(FormatText(LocDB::Get("#te_day_n"), day));
//
// Texts stand in content/Texts, a folder for each language. A missing key shows itself.
#include "data/texts/FormatText.h"
#include "engine/Signal.h"
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

enum class SpeedUnit : int;

struct LanguageTable
{
    std::string languageId;                            // such as "EN"
    std::map<std::string, std::string> texts;

    SpeedUnit speedUnit() const;
};

std::vector<LanguageTable> ReadLanguageTables();       // the built-in ones; of two texts with one key the first counts

struct PlainKeyValuePair
{
    std::string key, value;
};

struct LanguageItem
{
    std::string tag;                                   // the text's key
    std::vector<PlainKeyValuePair> keyValuePairs;      // language and text
};

struct LanguageList                                    // downloaded texts
{
    std::string name;
    std::vector<LanguageItem> items;
};

class LocDB
{
public:
    struct Language
    {
        std::string_view systemLanguage, id;
    };
    static constexpr Language languages[] = {          // in the order in which the settings offer them
        {"English", "EN"}, {"German", "DE"},   {"Portuguese", "PT"}, {"Russian", "RU"}, {"Turkish", "TR"},
        {"Spanish", "ES"}, {"Japanese", "JA"}, {"Chinese", "ZH"},    {"French", "FR"},
    };

    explicit LocDB(std::vector<LanguageTable> tables) : m_languageTables(std::move(tables)) {}

    // The game's texts, read at first use, in the player's language.
    static LocDB& Instance();
    static std::string Get(std::string_view key) { return Instance().GetString(key); }
    static std::string Get(std::string_view key, std::string_view defaultValue);
    static bool HasKey(std::string_view key) { return Instance().HasLocKey(key); }                 // in the current language
    static std::string_view GetLangId(std::string_view systemLanguage);                            // "Russian" is "RU"

    std::string fixedOneLanguage;                      // when not empty, the only one
    std::string currentLanguageId;                     // the one that he wants; English is shown in place of one without texts
    Signal<const std::string&> LanguageChangedEvent;   // the new language's id

    bool isOnlyOneLang() const { return !fixedOneLanguage.empty(); }

    void SetLang(std::string_view languageId);         // it is kept for the next run
    void SetInitLang();                                // the one that the profile says
    void SetNextLang();
    int GetLangIndex(std::string_view languageId) const;                                           // -1 when there is none
    const LanguageTable* GetTable(std::string_view languageId) const;
    SpeedUnit GetSpeedUnit(std::string_view languageId) const;
    SpeedUnit GetCurrentSpeedUnit() const { return GetSpeedUnit(currentLanguageId); }

    std::string GetString(std::string_view key) const;
    bool HasLocKey(std::string_view key) const;
    void ApplyLanguageList(std::span<const LanguageList> lists);

    // Spare
    static bool CheckPrefix(std::string_view key, std::string_view prefix) { return key.size() > prefix.size() && key.starts_with(prefix); }

private:
    std::vector<LanguageTable> m_languageTables;       // the second one helps out where the current one lacks a text
    const LanguageTable* m_current = nullptr;
};
