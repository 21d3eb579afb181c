/*
 * Holds the texts of the game by language and key and answers look-ups with them. At first use
 * Instance reads the tables from the resources and SetInitLang picks the saved language; from then
 * on SetLang is the one place that changes it. A look-up goes from the current table to the second
 * one and ends with the key itself. ApplyLanguageList later lays downloaded texts over the tables
 * that were read.
 */
#include "data/texts/LocDB.h"
#include "core/DependencyInjector.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "foundation/Numbers.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/Persistence.h"
#include "persistence/UserSettings.h"

DESCRIBE(PlainKeyValuePair, FIELD(key), FIELD(value));
DESCRIBE(LanguageItem, FIELD(tag), FIELD(keyValuePairs));
DESCRIBE(LanguageList, FIELD(name), FIELD(items));

namespace
{
// The order decides the index of each table. GetString takes index 1 as its helper, and
// SetNextLang goes to index 1 from a language without a table.
constexpr std::string_view builtInLanguages[] = {"RU", "EN"};      // English stands second: it helps out in all others

// For "  a " begin is 2 and the length 2 + 1 - 2 = 1. For blanks alone begin is the size, so
// whatever length comes out, substr yields an empty view.
std::string_view Trim(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n";
    const size_t begin = std::min(text.find_first_not_of(blanks), text.size());
    return text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

struct FirstTexts : std::map<std::string, std::string>             // a key that comes again does not get in
{
    std::string dropped;

    // A repeated key gets the address of dropped, so the value written through it doesn't touch
    // the first text.
    std::string& operator[](const std::string& key)
    {
        const auto [text, isNew] = try_emplace(key);
        return isNew ? text->second : dropped;
    }
};
}

template<> struct ContainerType<FirstTexts> { static constexpr const Type& type = mapType<FirstTexts>; };

SpeedUnit LanguageTable::speedUnit() const
{
    // Goes by the table's id: "RU" has KMH, and every other table has MPH.
    return languageId == "RU" ? SpeedUnit::KMH : SpeedUnit::MPH;
}

std::vector<LanguageTable> ReadLanguageTables()
{
    std::vector<LanguageTable> tables;
    for (const std::string_view id : builtInLanguages)
    {
        // The reference holds until the next emplace_back, which may move the tables; it isn't
        // used beyond its own round.
        LanguageTable& table = tables.emplace_back(std::string(id));
        for (const std::string& path : ListResources(fmt::format("Texts/{}", id)))     // a file for each subsystem
        {
            FirstTexts texts;
            std::string error;
            if (!FromPlainJson(ReadResource(path, {".json"}).value_or(""), texts, &error))
                LogError(fmt::format("Cannot read {}: {}", path, error));
            // merge leaves keys that the table already has, so between files, too, the first text
            // counts. It also runs after a reading error, with what texts holds by then.
            table.texts.merge(texts);
        }
        if (table.texts.empty())
            LogError(fmt::format("There are no texts in Texts/{}", id));
    }
    return tables;
}

LocDB& LocDB::Instance()
{
    // The lambda runs once, at the first call. Nothing that SetInitLang sets off may call
    // Instance(), as entering the initialisation of a local static again is undefined. The object
    // isn't deleted, so it can still be used while other statics are destroyed.
    static LocDB& texts = []() -> LocDB&
    {
        LocDB& loaded = *new LocDB(ReadLanguageTables());
        loaded.SetInitLang();
        return loaded;
    }();
    return texts;
}

std::string LocDB::Get(std::string_view key, std::string_view defaultValue)
{
    // HasKey looks just in the current language, so a key that only English has gives defaultValue
    // here, not the English text.
    return HasKey(key) ? Get(key) : std::string(defaultValue);
}

std::string_view LocDB::GetLangId(std::string_view systemLanguage)
{
    for (const auto& [name, id] : languages)
        if (systemLanguage.starts_with(name))          // "ChineseTraditional" is Chinese
            return id;
    return "EN";
}

// Languages

void LocDB::SetLang(std::string_view languageId)
{
    // A fixed language wins over whatever is asked for, also over the saved one and the next one.
    currentLanguageId = isOnlyOneLang() ? fixedOneLanguage : languageId;
    // m_current points into m_languageTables, so that vector must not grow or shrink afterwards.
    // For "DE" without a table currentLanguageId stays "DE" while m_current is the English table.
    m_current = GetTable(currentLanguageId);
    if (!m_current)
        m_current = GetTable("EN");
    if (SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>())
        saves->Get<LanguageSaveData>().SetLanguage(currentLanguageId);
    SpacingFormatProvider::OnLanguageChanged(currentLanguageId);
    // Comes last, so that listeners who call Get at once already read the new table.
    LanguageChangedEvent.Raise(currentLanguageId);
}

void LocDB::SetInitLang()
{
    SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
    // Without a save proxy a fresh LanguageSaveData names the language.
    SetLang(saves ? saves->Get<LanguageSaveData>().GetLanguage() : LanguageSaveData().GetLanguage());
}

void LocDB::SetNextLang()
{
    const int index = GetLangIndex(currentLanguageId);
    // With RU and EN, index 0 goes to 1, index 1 goes to 2 and so back to 0, and an unknown
    // language (-1) goes to 1. With no tables at all, at() throws.
    const size_t next = index < 0 ? 1 : size_t(index) + 1;
    SetLang(m_languageTables.at(next < m_languageTables.size() ? next : 0).languageId);
}

int LocDB::GetLangIndex(std::string_view languageId) const
{
    const auto table = std::ranges::find(m_languageTables, languageId, &LanguageTable::languageId);
    return table == m_languageTables.end() ? -1 : int(table - m_languageTables.begin());
}

const LanguageTable* LocDB::GetTable(std::string_view languageId) const
{
    const int index = GetLangIndex(languageId);
    return index < 0 ? nullptr : &m_languageTables[size_t(index)];
}

SpeedUnit LocDB::GetSpeedUnit(std::string_view languageId) const
{
    const LanguageTable* table = GetTable(languageId);
    return table ? table->speedUnit() : SpeedUnit::MPH;
}

// Texts

std::string LocDB::GetString(std::string_view key) const
{
    const std::string trimmed(Trim(key));
    const LanguageTable* const helper = m_languageTables.size() > 1 ? &m_languageTables[1] : nullptr;
    // The first table that has the key decides, even if its text is empty. With fewer than two
    // tables helper is null and is passed over.
    for (const LanguageTable* table : {m_current, helper})
        if (table)
            if (const auto text = table->texts.find(trimmed); text != table->texts.end())
                return text->second;
    return trimmed;
}

bool LocDB::HasLocKey(std::string_view key) const
{
    // Unlike GetString this neither trims the key nor asks the helper: a key with a blank before
    // it is found there but not here.
    return m_current && !key.empty() && m_current->texts.contains(std::string(key));
}

void LocDB::ApplyLanguageList(std::span<const LanguageList> lists)
{
    for (const LanguageList& list : lists)
        for (const LanguageItem& item : list.items)
            for (LanguageTable& table : m_languageTables)
            {
                // The key of a pair is a language id here, and the first pair for a table's
                // language counts. The assignment replaces a text that was read before, and a
                // later list replaces an earlier one. Languages without a table are passed over.
                // No LanguageChangedEvent is raised, so a LocalizedText shows the new text at its
                // next ForceReload.
                const auto text = std::ranges::find(item.keyValuePairs, table.languageId, &PlainKeyValuePair::key);
                if (!item.tag.empty() && text != item.keyValuePairs.end())
                    table.texts[item.tag] = text->value;
            }
}
