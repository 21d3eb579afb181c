#include "data/TableChecker.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/UpgradeRecords.h"
#include "engine/Json.h"
#include "engine/Resources.h"
#include <functional>
#include <nlohmann/json.hpp>

namespace
{
using Json = nlohmann::json;

// Numbers and texts that stand for a record of some table. Numbers below 1 stand for none.
const struct
{
    const char* owner;                     // type that has the field
    const char* field;
    const char* table;
} references[] = {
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
    {"DropItem", "stringId", "InventoryMetaVask"},
    {"GenItem", "name", "InventoryMetaVask"},
};

const ISchema& FindTable(std::string_view name)
{
    for (const ISchema* table : AllTables())
        if (table->RecordType().name == name)
            return *table;
    throw std::logic_error(fmt::format("There is no table {}", name));
}

bool HasText(std::string_view table, const std::string& text)
{
    if (table == "CarPresetsMetaVask")
        return BaseModel::Get<CarPresetsMetaVask>([&text](const auto& preset) { return preset.name == text; });
    return text == "empty" || BaseModel::Get<InventoryMetaVask>([&text](const auto& item) { return item.stringId == text; });
}

class ReferenceChecker
{
public:
    void CheckRecord(const void* record, const Type& type, const std::string& path, const Type& owner)
    {
        for (uint32_t i = 0; i < type.count; ++i)
        {
            const Field& field = type.fields[i];
            if (field.toBase)
                CheckRecord(field.toBase(const_cast<void*>(record)), *field.type, path, owner);
            else
                CheckValue(static_cast<const char*>(record) + field.offset, *field.type, fmt::format("{}.{}", path, field.name), owner, field.name);
        }
    }

    std::vector<std::string> broken;

private:
    void CheckValue(const void* value, const Type& type, const std::string& path, const Type& owner, std::string_view field)
    {
        if (type.kind == Kind::List)
        {
            const auto* data = static_cast<const char*>(type.list->data(value));
            for (size_t i = 0; i < type.list->size(value); ++i)
                CheckValue(data + i * type.element->size, *type.element, fmt::format("{}[{}]", path, i), owner, field);
        }
        else if (type.kind == Kind::Record && type.element)               // a typed reference
            CheckId(*static_cast<const int*>(value), type.element->name, path);
        else if (type.kind == Kind::Record)
            CheckRecord(value, type, path, type);
        else
            for (const auto& reference : references)
                if (reference.owner == std::string_view(owner.name) && reference.field == field)
                {
                    if (type.kind == Kind::Text)
                        CheckText(*static_cast<const std::string*>(value), reference.table, path);
                    else if (*static_cast<const int*>(value) > 0)
                        CheckId(*static_cast<const int*>(value), reference.table, path);
                }
    }

    void CheckId(int id, const char* table, const std::string& path)
    {
        if (!FindTable(table).ContainsElementById(id))
            broken.push_back(fmt::format("{}: there is no {} {}", path, table, id));
    }

    void CheckText(const std::string& text, const char* table, const std::string& path)
    {
        if (!text.empty() && !HasText(table, text))
            broken.push_back(fmt::format("{}: there is no {} '{}'", path, table, text));
    }
};

// Whether what was read holds all that was written in the file. Places and colours may be written as lists.
void Compare(const Json& written, const Json& read, const std::string& path, std::vector<std::string>& unread)
{
    if (written.is_object() && read.is_object())
        for (const auto& [key, value] : written.items())
        {
            if (read.contains(key))
                Compare(value, read[key], path + "." + key, unread);
            else
                unread.push_back(path + "." + key);
        }
    else if (written.is_array() && read.is_array() && written.size() == read.size())
        for (size_t i = 0; i < written.size(); ++i)
            Compare(written[i], read[i], fmt::format("{}[{}]", path, i), unread);
    else if (written.is_number() && read.is_number())
    {
        if (std::abs(written.get<double>() - read.get<double>()) > 1e-6 * std::max(1.0, std::abs(written.get<double>())))
            unread.push_back(path);
    }
    else if (written != read && !(written.is_array() && read.is_object() && written.size() == read.size()))
        unread.push_back(path);
}
}

std::vector<std::string> FindBrokenReferences()
{
    ReferenceChecker checker;
    for (const ISchema* table : AllTables())
        for (int i = 0; i < table->Count(); ++i)
            checker.CheckRecord(table->At(i), table->RecordType(), fmt::format("{}[{}]", table->RecordType().name, i), table->RecordType());
    return checker.broken;
}

std::vector<std::string> FindUnreadValues()
{
    std::vector<std::string> unread;
    for (const ISchema* table : AllTables())
    {
        const std::string name = table->RecordType().name;
        const Json written = Json::parse(ReadResource("DB/" + name, {".json"}).value_or("{}"))["m_database"];
        for (int i = 0; i < table->Count(); ++i)
        {
            std::string read;
            WriteJson(read, table->At(i), table->RecordType());
            Compare(written[size_t(i)], Json::parse(read), fmt::format("{}[{}]", name, i), unread);
        }
    }
    return unread;
}

MissingPictures FindMissingPictures()
{
    std::map<std::string, std::set<std::string>> named;                   // by folder
    for (const MonologueCharacterMetaVask& character : BaseModel::QueryAll<MonologueCharacterMetaVask>())
        named["Art/Portraits/"].insert(character.avatar);
    for (const RaceChainMetaVask& chain : BaseModel::QueryAll<RaceChainMetaVask>())
        if (!chain.mapFoneName.empty())
            named["UI/ChapterFones/"].insert(chain.mapFoneName);
    for (const FreeRideMetaVask& road : BaseModel::QueryAll<FreeRideMetaVask>())
        named["UI/FreeRideCovers/"].insert(road.stringId);
    for (const TimedEventMetaVask& event : BaseModel::QueryAll<TimedEventMetaVask>())
        named["UI/TimedEvent/"].insert(fmt::format("event_{0}/te_event_{0}_cover", event.eventData.contentId));

    MissingPictures missing;
    for (const auto& [folder, names] : named)
    {
        std::vector<std::string> paths;
        for (const std::string& name : names)
            if (!FindResource(folder + name, {".png", ".jpg"}))
                paths.push_back(folder + name);
        if (paths.size() == names.size())
            missing.wholeKinds.push_back(folder);
        else
            missing.single.insert(missing.single.end(), paths.begin(), paths.end());
    }
    return missing;
}
