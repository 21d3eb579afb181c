/*
 * Walks every record of every registered table and collects the references that lead nowhere.
 * FindBrokenReferences starts a ReferenceChecker per row, which descends by the described types
 * through bases, lists and nested records. At the leaves, typed references carry their target
 * table in their type, while plain numbers and texts are matched by owner and field name against
 * plainReferences. Findings gather in one shared vector, in the order of tables, rows and fields.
 */
#include "data/References.h"
#include "data/records/EconomyRecords.h"
#include "data/records/UpgradeRecords.h"
#include <fmt/format.h>
#include <unordered_set>

namespace
{
// Numbers and texts that stand for a record of some table. Numbers below 1 stand for none.
const struct
{
    // Names must equal the described ones exactly. A field that is renamed without its row here
    // drops out of the check silently, because unmatched fields are skipped.
    const char* owner;                     // type that has the field
    const char* field;
    const char* table;
} plainReferences[] = {
    {"StageMetaVask", "raceChainId", "RaceChainMetaVask"},
    {"StageMetaVask", "hardcodedCarId", "PlayerCarMetaVask"},
    {"StageMetaVask", "aiForceCarId", "RivalCarMetaVask"},
    {"StageMetaVask", "bossId", "MonologueCharacterMetaVask"},
    {"StageMetaVask", "startMonologueId", "MonologueMetaVask"},
    {"StageMetaVask", "endMonologueId", "MonologueMetaVask"},
    {"RivalData", "carIds", "RivalCarMetaVask"},
    {"StageDropMetaVask", "raceChainId", "RaceChainMetaVask"},
    {"RaceChainMetaVask", "bossId", "MonologueCharacterMetaVask"},
    {"RaceChainMetaVask", "onlyCarIds", "PlayerCarMetaVask"},
    {"RaceChainUnlockData", "chainId", "RaceChainMetaVask"},
    {"RaceChainUnlockData", "linkedStageId", "StageMetaVask"},
    {"ChapterRewardMeta", "chapterId", "RaceChainMetaVask"},
    {"PlayerCarMetaVask", "defaultColorId", "CarColorMetaVask"},
    {"EngineUpgradeMetaVask", "baseRef", "UpgradeMetaVask"},
    {"TransmissionUpgradeMetaVask", "baseRef", "UpgradeMetaVask"},
    {"SuspensionUpgradeMetaVask", "baseRef", "UpgradeMetaVask"},
    {"WheelsUpgradeMetaVask", "baseRef", "UpgradeMetaVask"},
    {"FreeRideMetaVask", "stageId", "StageMetaVask"},
    {"FreeRideRivalsDifficultyMeta", "chapterId", "RaceChainMetaVask"},
    {"SpecialRaceDropMetaVask", "chapterId", "RaceChainMetaVask"},
    {"StoreItemMetaVask", "carId", "PlayerCarMetaVask"},
    {"StoreItemMetaVask", "container", "ContainerMetaVask"},
    {"BodyKitStoreParams", "carId", "PlayerCarMetaVask"},
    {"SpecialOfferMeta", "shopItemId", "StoreItemMetaVask"},
    {"CarMechanicMetaVask", "shopItemId", "StoreItemMetaVask"},
    {"VIPDeliveryMetaVask", "level", "VIPLevelsMetaVask"},
    {"VIPDeliveryMetaVask", "shopItemId", "StoreItemMetaVask"},
    {"VIPLevelsMetaVask", "delivery30realId", "VIPDeliveryMetaVask"},
    {"VIPLevelsMetaVask", "deliveryPermRealId", "VIPDeliveryMetaVask"},
    {"GameStorePrivilegesMetaVask", "cars", "PlayerCarMetaVask"},
    {"MonologueMetaVask", "characterId", "MonologueCharacterMetaVask"},
    {"GameStoryDialogItem", "characterId", "MonologueCharacterMetaVask"},
    {"GameStoryReward", "hiddenUnlockCarId", "PlayerCarMetaVask"},
    {"GameStoryReward", "carPresetName", "CarPresetsMetaVask"},
    {"TimedEventData", "firstEntryMonologueId", "MonologueMetaVask"},
    {"TimedEventStageMeta", "stageId", "StageMetaVask"},
    {"RestCarDrawing", "carStringId", "InventoryMetaVask"},
    {"RestDropItem", "stringId", "InventoryMetaVask"},
    {"DropItem", "stringId", "InventoryMetaVask"},
    {"GenItem", "name", "InventoryMetaVask"},
};

// An unknown name throws rather than counting as a broken reference, since it is a mistake in the
// code and not in the data. The exception leaves FindBrokenReferences as well.
const ISchema& FindTable(std::string_view name)
{
    for (const ISchema* table : AllTables())
        if (table->RecordType().name == name)
            return *table;
    throw std::logic_error(fmt::format("There is no table {}", name));
}

// Of the items that there are: a server's tables may name them a million times.
using ItemNames = std::unordered_set<std::string_view>;

// Lives for one row only; `items` and `broken` belong to FindBrokenReferences and must outlive it.
struct ReferenceChecker
{
    const ISchema& from;
    // The position in the table, not the record's id.
    int row;
    const ItemNames& items;
    std::vector<BrokenReference>& broken;

    // `owner` is the type whose name plainReferences is searched for. It stays the derived type
    // while the fields of a base are walked, so inherited fields are listed under the derived
    // record's name.
    void CheckRecord(const void* record, const Type& type, const std::string& path, const Type& owner)
    {
        for (const Field& field : std::span(type.fields, type.count))
        {
            // The cast only satisfies the signature of toBase; the record is just read. Fields
            // with `property` set are passed over, the others are read at their offset.
            if (field.toBase)
                CheckRecord(field.toBase(const_cast<void*>(record)), *field.type, path, owner);
            else if (!field.property)
                CheckValue(static_cast<const char*>(record) + field.offset, *field.type, fmt::format("{}.{}", path, field.name),
                           owner, field.name);
        }
    }

    // List elements keep the owner and field of their list, so one row covers them all: for carIds
    // [7, 0] in a RivalData, 7 is looked up under a path ending in ".carIds[0]" and 0 is skipped.
    // A nested record becomes the owner of its own fields. A typed reference is read as an int
    // because recordId stands at offset 0, and it is looked up even when that is 0.
    void CheckValue(const void* value, const Type& type, const std::string& path, const Type& owner, std::string_view field)
    {
        if (type.kind == Kind::List)
        {
            // The elements lie one after another in memory, so the step is the size of the element
            // type.
            const auto* data = static_cast<const char*>(type.list->data(value));
            for (size_t i = 0; i < type.list->size(value); ++i)
                CheckValue(data + i * type.element->size, *type.element, fmt::format("{}[{}]", path, i), owner, field);
        }
        else if (type.kind == Kind::Record && type.element)               // a typed reference
            CheckId(*static_cast<const int*>(value), type.element->name, path);
        else if (type.kind == Kind::Record)
            CheckRecord(value, type, path, type);
        else
            for (const auto& reference : plainReferences)
                if (reference.field == field && reference.owner == std::string_view(owner.name))
                {
                    // A matched field that is no text is read as an int, so plainReferences may
                    // only list texts, ints and lists of them.
                    if (type.kind == Kind::Text)
                        CheckText(*static_cast<const std::string*>(value), reference.table, path);
                    else if (*static_cast<const int*>(value) > 0)
                        CheckId(*static_cast<const int*>(value), reference.table, path);
                }
    }

    void CheckId(int id, const char* table, const std::string& path)
    {
        if (const ISchema& to = FindTable(table); !to.ContainsElementById(id))
            broken.push_back({&from, &to, row, fmt::format("{}: there is no {} {}", path, table, id)});
    }

    // Presets are searched by name in their table. Any other table name is taken to mean inventory
    // items, so text references to a further table need a branch of their own here.
    bool HasText(std::string_view table, const std::string& text) const
    {
        if (table == "CarPresetsMetaVask")
            return BaseModel::Get<CarPresetsMetaVask>([&text](const auto& preset) { return preset.name == text; });
        // "empty" is accepted although no item need have that name.
        return text == "empty" || items.contains(text);
    }

    // An empty text stands for no reference, as numbers below 1 do.
    void CheckText(const std::string& text, const char* table, const std::string& path)
    {
        if (!text.empty() && !HasText(table, text))
            broken.push_back({&from, &FindTable(table), row, fmt::format("{}: there is no {} '{}'", path, table, text)});
    }
};
}

std::vector<BrokenReference> FindBrokenReferences()
{
    std::vector<BrokenReference> broken;
    // Holds views of the inventory's texts, not copies, so the tables must not be overwritten
    // while the check runs.
    ItemNames items;
    for (const InventoryMetaVask& item : BaseModel::QueryAll<InventoryMetaVask>())
        items.insert(item.stringId);
    for (const ISchema* table : AllTables())
    {
        const Type& type = table->RecordType();
        for (int i = 0; i < table->Count(); ++i)
            ReferenceChecker{*table, i, items, broken}.CheckRecord(table->At(i), type, fmt::format("{}[{}]", type.name, i), type);
    }
    return broken;
}
