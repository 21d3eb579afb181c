/*
 * Looks for faults in loaded tables and returns them as lists, leaving it to the caller to decide
 * what fails. Records are turned back into JSON, so one walk serves tables of different types, be
 * it to compare rows with their files or to look at colours. Pictures go the other way round: the
 * rows first give the names they ask for, grouped by folder, and then each name is looked up among
 * the resources. The tables must be loaded before a call, and nothing is kept between calls.
 */
#include "data/TableChecker.h"
#include "data/records/EconomyRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/records/UpgradeRecords.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include <functional>
#include <nlohmann/json.hpp>

namespace
{
using Json = nlohmann::json;

// Whether what was read holds all that was written in the file. Places and colours may be written as lists.
void Compare(const Json& written, const Json& read, const std::string& path, std::vector<std::string>& unread)
{
    // Only written keys are followed, so fields left at their defaults raise nothing. A key that
    // the record lacks comes back as null and so differs. Lists of unequal length are reported
    // once, by the path of the list. A list that was read as an object passes on its size alone,
    // without a look at the values.
    if (written.is_object() && read.is_object())
        for (const auto& [key, value] : written.items())
            Compare(value, read.value(key, Json()), path + "." + key, unread);
    else if (written.is_array() && read.is_array() && written.size() == read.size())
        for (size_t i = 0; i < written.size(); ++i)
            Compare(written[i], read[i], fmt::format("{}[{}]", path, i), unread);
    else if (written.is_number() && read.is_number())
    {
        // Floats come back slightly off, so a millionth of the written value is allowed, and at
        // least 0.000001: 5000 may be off by 0.005.
        if (std::abs(written.get<double>() - read.get<double>()) > 1e-6 * std::max(1.0, std::abs(written.get<double>())))
            unread.push_back(path);
    }
    else if (written != read && !(written.is_array() && read.is_object() && written.size() == read.size()))
        unread.push_back(path);
}
}

static Json RowOf(const ISchema& table, int index)
{
    std::string row;
    WritePlainJson(row, table.At(index), table.RecordType());
    return Json::parse(row);
}

std::vector<std::string> FindUnreadValues()
{
    std::vector<std::string> unread;
    for (const ISchema* table : AllTables())
    {
        const std::string name = table->RecordType().name;
        const Json written = Json::parse(ReadResource("DB/" + name, {".json"}).value_or("{}"), nullptr, true, true)["m_database"];
        // Rows are matched by position, so the table must hold the file's rows in the file's
        // order.
        for (int i = 0; i < table->Count(); ++i)
        {
            const std::string row = fmt::format("{}[{}]", name, i);
            const std::vector<std::string> misspelt = FindMisspelt(written[size_t(i)].dump(), table->RecordType());
            for (const std::string& value : misspelt)
                unread.push_back(row + "." + value);
            // A misspelt field is missing from the record too, and Compare would name it a second
            // time. Such a row is compared once its spelling is right.
            if (misspelt.empty())
                Compare(written[size_t(i)], RowOf(*table, i), row, unread);
        }
    }
    return unread;
}

std::vector<std::string> FindWrongColors()
{
    std::vector<std::string> wrong;
    for (const ISchema* table : AllTables())
        for (int i = 0; i < table->Count(); ++i)
        {
            const Json values = RowOf(*table, i).flatten();                    // "/color/r"
            for (const auto& [path, value] : values.items())
            {
                const std::string part = path.substr(path.rfind('/') + 1);
                // The last part of the path decides, so a field called r, g, b or a counts as part
                // of a colour at whatever depth it stands.
                const bool isColor = part == "r" || part == "g" || part == "b" || part == "a";
                if (isColor && (value < 0 || value > 1 || (part == "a" && value == 0)))
                    wrong.push_back(fmt::format("{}[{}]{} is {}", table->RecordType().name, i, path, value.dump()));
            }
        }
    return wrong;
}

static const std::map<StoreItemType, std::string> shopPictures{
    {StoreItemType::Soft, "UI/Shop/Soft/"}, {StoreItemType::Reward, "UI/Shop/Soft/"}, {StoreItemType::Hard, "UI/Shop/Hard/"},
    {StoreItemType::Fuel, "UI/Shop/Fuel/"}, {StoreItemType::TimedEvent, "UI/Shop/TimedEventHard/"},
};

MissingPictures FindMissingPictures()
{
    // Sets, because rows may share a picture and the sizes compared at the end must count
    // different names.
    std::map<std::string, std::set<std::string>> named;                   // by folder
    const auto addBoss = [&named](int id)
    {
        // Ids below 1 mean no boss. Boss 3 needs pers_3 in both folders.
        if (id >= 1)
            for (const char* folder : {"Art/Portraits/", "Art/Portraits/Faces/"})
                named[folder].insert(fmt::format("pers_{}", id));
    };
    for (const MonologueCharacterMetaVask& character : BaseModel::QueryAll<MonologueCharacterMetaVask>())
        named["Art/Portraits/"].insert(character.avatar);
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        addBoss(stage.bossId);
        for (const char* folder : {"Art/Emblems/", "UI/LoaderScreens/"})
            named[folder].insert(ToString(stage.stageType));
    }
    for (const RaceChainMetaVask& chain : BaseModel::QueryAll<RaceChainMetaVask>())
    {
        addBoss(chain.bossId);
        if (!chain.mapFoneName.empty())
            named["Art/Backdrops/"].insert(chain.mapFoneName);
    }
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        named["Art/Items/"].insert({container.stringId, container.stringId + "_open"});
    for (const PlayerLevelMetaVask& level : BaseModel::QueryAll<PlayerLevelMetaVask>())
        if (level.id() > 1)                            // nobody rises to the first
            named["Art/Levels/"].insert(std::to_string(level.id()));
    for (const FreeRideMetaVask& road : BaseModel::QueryAll<FreeRideMetaVask>())
        named["Art/Backdrops/"].insert(road.stringId);
    for (const TimedEventMetaVask& event : BaseModel::QueryAll<TimedEventMetaVask>())
    {
        const std::string path = fmt::format("event_{0}/te_event_{0}_", event.eventData.contentId);
        named["UI/TimedEvent/"].insert({path + "cover", path + "cover_small", path + "background"});
        for (const TimedEventDayMeta& day : event.eventData.days)
            named["UI/TimedEvent/"].insert(path + "day_" + std::to_string(day.id));
    }
    for (const CarMechanicMetaVask& mechanic : BaseModel::QueryAll<CarMechanicMetaVask>())
        named["Art/Mechanics/"].insert(mechanic.icon);
    // What follows the last underscore is cut off, so icons that differ only there share a
    // picture. An icon without an underscore stays whole.
    for (const UpgradeMetaVask& part : BaseModel::QueryAll<UpgradeMetaVask>())
        named["Art/Upgrades/"].insert(part.icon.substr(0, part.icon.rfind('_')));
    for (const BoosterMetaVask& booster : BaseModel::QueryAll<BoosterMetaVask>())
        named["Art/Items/"].insert(booster.ItemId());
    // The last two digits of the id, less one, number the picture: item 301 shows 0, item 312
    // shows 11. Types that shopPictures does not list are passed over.
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
        if (const auto folder = shopPictures.find(item.itemType); folder != shopPictures.end())
            named[folder->second].insert(std::to_string(item.id() % 100 - 1));
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
        if (const auto* item = BaseModel::GetById<StoreItemMetaVask>(offer.shopItemId);
            item && !item->IsSpecialOfferCar() && !item->IsSpecialOfferMechanic())
            named["UI/SpecialOffers/Big/"].insert(std::to_string(offer.resourcesId == -1 ? offer.id() : offer.resourcesId));

    MissingPictures missing;
    for (const auto& [folder, names] : named)
    {
        std::vector<std::string> paths;
        for (const std::string& name : names)
            if (!FindResource(folder + name, {".png", ".jpg", ".json"}))
                paths.push_back(folder + name);
        // With five names and five gaps the folder is reported as a whole kind; with four gaps, as
        // four single paths. No set is empty here, since a folder is entered only together with a
        // name.
        if (paths.size() == names.size())
            missing.wholeKinds.push_back(folder);
        else
            missing.single.insert(missing.single.end(), paths.begin(), paths.end());
    }
    return missing;
}
