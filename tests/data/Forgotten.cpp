// What is easily forgotten by who adds a record: nothing refers to it, but a player misses it. Each message says what to do.
#include "data/records/CarRecords.h"
#include "data/records/CustomisationRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "engine/Resources.h"
#include <doctest/doctest.h>
#include <regex>

static bool HasFile(const std::string& path)
{
    return FindResource(path, {".json"}).has_value();
}

static bool IsItem(const std::string& stringId)
{
    return BaseModel::Get<InventoryMetaVask>([&stringId](const InventoryMetaVask& item) { return item.stringId == stringId; });
}

TEST_CASE("a car drives by its own figures, has a look and can be had")
{
    REQUIRE(LoadTables());
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
    {
        INFO(car.name);
        for (const char* folder : {"Cars/", "Cars/Physics/", "DB/Cars/Configs/"})
            CHECK_MESSAGE(HasFile(folder + car.prefabName), "it needs the file content/", folder, car.prefabName, ".json");
        const bool isForSale = car.creditsCost > 0 || car.goldCost > 0;
        CHECK_MESSAGE((!car.isVisible || isForSale || car.drawingsCount > 0), "it needs a creditsCost, a goldCost or a drawingsCount");
        const std::string drawing = fmt::format("car_drawing_{}", car.id());
        CHECK_MESSAGE((car.drawingsCount < 1 || IsItem(drawing)), "its drawings need a row ", drawing, " in InventoryMetaVask");
    }
}

TEST_CASE("the cars of traffic have a form")
{
    const std::regex prefab("\"Prefabs/Cars/([A-Za-z0-9]+)\"");
    for (const char* file : {"Settings/TrafficData", "Settings/LocalTraffic"})
    {
        const std::string text = ReadResource(file, {".json"}).value();
        for (std::sregex_iterator found(text.begin(), text.end(), prefab), end; found != end; ++found)
            CHECK_MESSAGE(HasFile("Cars/" + (*found)[1].str()), file, ".json names ", (*found)[1].str(), ", which needs a file in content/Cars");
    }
}

TEST_CASE("who wins a timed event gets its car, and who has it something else")
{
    REQUIRE(LoadTables());
    for (const TimedEventMetaVask& row : BaseModel::QueryAll<TimedEventMetaVask>())
    {
        const TimedEventMeta& event = row.eventData;
        INFO(row.name);
        REQUIRE(event.car);
        REQUIRE(!event.reward.empty());
        const std::string drawing = fmt::format("car_drawing_{}", event.car->id);
        int won = 0;
        for (const RestCarDrawing& prize : event.reward.back().reward.carDrawings)
            won += prize.carStringId == drawing ? prize.count : 0;
        const int needed = BaseModel::GetById<PlayerCarMetaVask>(event.car->id)->drawingsCount;
        CHECK_MESSAGE((needed > 0 && won >= needed), "the last day brings ", won, " drawings of its car, which needs ", needed,
                      ": run tools/tables/events.py");
        for (const TimedEventRewardDays& day : event.secondReward)
            CHECK_MESSAGE(std::ranges::count(day.reward.dropItems, drawing, &RestDropItem::stringId) == 0,
                          "who owns its car is paid in its drawings");
        CHECK_MESSAGE(BaseModel::GetById<RaceChainMetaVask>(event.campaignId), "it needs a row ", event.campaignId, " in RaceChainMetaVask");
    }
}

TEST_CASE("scenes and offers wait for stages that there are")
{
    REQUIRE(LoadTables());
    for (const GameStoryHintMeta& scene : BaseModel::QueryAll<GameStoryHintMeta>())
    {
        int chain = 0, order = 0;
        if (scene.openCondition.conditionType == GameStoryHintOpenConditionType::CompaignRaceCompleted &&
            std::sscanf(scene.openCondition.conditionValue1.c_str(), "%d_%d", &chain, &order) == 2)
            CHECK_MESSAGE(BaseModel::GetById<StageMetaVask>(chain * 100 + order), scene.name, " waits for stage ",
                          scene.openCondition.conditionValue1, ", which there is not");
    }
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
        for (const SpecialOfferStateCondition& condition : offer.openConditions)
            if (condition.conditionType == SpecialOfferStateConditionType::StageIdPassed)
                CHECK_MESSAGE(BaseModel::GetById<StageMetaVask>(int(condition.conditionValue)), offer.name, " waits for stage ",
                              int(condition.conditionValue), ", which there is not");
}

TEST_CASE("an item of the store names nothing that its type does not give, and no other's product")
{
    REQUIRE(LoadTables());
    const std::vector<StoreItemMetaVask>& items = BaseModel::QueryAll<StoreItemMetaVask>();
    for (const StoreItemMetaVask& item : items)
    {
        using enum StoreItemType;
        INFO(item.storeItemId);
        const bool isBundle = item.itemType == Special || item.itemType == CrossPromo || item.itemType == BodyKits;
        CHECK_MESSAGE((item.container == 0 || item.itemType == Containers), "only an item of type Containers brings a container");
        CHECK_MESSAGE((item.carId == -1 || isBundle), "only a bundle (Special, CrossPromo, BodyKits) brings a car");
        CHECK_MESSAGE((item.bodyKits.empty() || isBundle), "only a bundle (Special, CrossPromo, BodyKits) brings body kits");
        CHECK_MESSAGE(std::ranges::count(items, item.storeItemId, &StoreItemMetaVask::storeItemId) == 1, "two items have this storeItemId");
    }
}
