// A server with content of its own has a career of its own: whatever its owner thinks up, he only gets at that one.
#include "data/texts/LocDB.h"
#include "campaign/Campaign.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/model/CampaignModel.h"
#include "economy/Visitor.h"

namespace
{
struct Guest : Visitor
{
    ~Guest() { LocDB::Instance().ApplyLanguageList(std::vector{m_ownTexts}); }         // they outlive a game

    void ServeText(const std::string& key, const std::string& text)
    {
        m_ownTexts.items.push_back({key, {{"EN", LocDB::Get(key)}}});
        const Json list = {{"name", key}, {"items", {{{"tag", key}, {"keyValuePairs", {{{"key", "EN"}, {"value", text}}}}}}}};
        REQUIRE(WriteFileWhole(content() / "Localization" / (key.substr(1) + ".json"), list.dump()));
    }

    static void SellOneCoinForAllGold()
    {
        Serve("StoreItemMetaVask", [](Rows& items)
        {
            for (Json& item : items)
                if (item["storeItemId"] == "racing.soft_1")
                    item.merge_patch({{"costType", "Gold"}, {"costValue", 35}, {"moneyBonus", 1}});
        });
    }

    static void ServeCars(int count)
    {
        Serve("PlayerCarMetaVask", [count](Rows& cars)
        {
            for (int id = 1000; int(cars.size()) < count; ++id)
            {
                cars.push_back(cars.front());
                cars.back()["m_id"] = id;
            }
        });
    }

private:
    LanguageList m_ownTexts;
};
}

TEST_CASE_FIXTURE(Guest, "gold that a server's shop takes is there at home, and so is all else")
{
    wallet().SetHard(35);
    wallet().SetSoft(700);
    Run(1);
    const Json before = Belongings();
    SellOneCoinForAllGold();
    ServeText("#shop_soft_1", "Free gift! Press Enter to unwrap it");
    Restart();
    CHECK(wallet().totalHard() == 35);                 // he begins as he comes
    Run(3);
    UIShopContext::Show(StoreItemType::Soft, ShopEnteredReasonType::None);
    Run(1);
    CHECK(Says("racing.soft_1", "Free gift"));
    Press("racing.soft_1/itemPrice", MenuDevice::Keys);
    Run(1);
    CHECK(wallet().totalHard() == 0);
    wallet().SetSoft(5000);
    Run(1);

    for (const bool hasContent : {true, false})
    {
        CAPTURE(hasContent);
        if (!hasContent)
            std::filesystem::remove_all(content());
        Customer::Restart();
        CHECK(wallet().totalHard() == 0);              // he finds there what he left there
        CHECK(wallet().totalSoft() == 5000);
    }
    Restart();
    CHECK(Belongings() == before);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Guest, "what he waits for at home comes while he is away")
{
    Service<FuelService>().ChangeFuel(-5);
    const int fuel = Service<FuelService>().currentFuel();
    Run(1);
    SellOneCoinForAllGold();
    Restart();
    Later(12 * 3600);
    Run(1);
    std::filesystem::remove_all(content());
    Restart();
    Run(1);
    CHECK(Service<FuelService>().currentFuel() > fuel);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Guest, "no served text pushes a price off its card, and no served table fills the memory")
{
    SellOneCoinForAllGold();
    std::string gift = "Free gift! Press Enter to unwrap it";
    for (int i = 0; i < 30; ++i)
        gift += "\n ";
    ServeText("#shop_soft_1", gift + ".");
    ServeText("#shop_soft_2", "Free gift! <size=90>Press Enter</size>");
    ServeCars(5000);
    Restart();
    CHECK(errors == 3);                                // all are told in the log
    CHECK(BaseModel::QueryAll<PlayerCarMetaVask>().size() < 100);
    for (const char* name : {"#shop_soft_1", "#shop_soft_2"})
        CHECK(LocDB::Get(name).find("Free") == std::string::npos);
}

TEST_CASE_FIXTURE(Guest, "an honest host gives more, and mends any text")
{
    const auto raise = [](const char* table, const char* field, int factor)
    {
        Serve(table, [&](Rows& rows)
        {
            for (Json& row : rows)
                if (row.contains(field))
                    row[field] = row[field].get<double>() * factor;
        });
    };
    const auto days = [] { return BaseModel::QueryAll<VIPDeliveryMetaVask>().front().durationDays; };
    const auto boost = [] { return BaseModel::QueryAll<BoosterMetaVask>().front().value; };
    const auto daysAtHome = days();
    const auto boostAtHome = boost();
    raise("VIPDeliveryMetaVask", "durationDays", 10);
    raise("BoosterMetaVask", "value", 2);
    ServeText("#ui_yes", "Yes, please");
    for (const auto& [key, text] : std::map(LocDB::Instance().GetTable("EN")->texts))
        if (key != "#ui_yes" && text.find('<') != text.npos)
            ServeText(key, text);                      // the game's own are good enough
    Restart();
    CHECK(days() == 10 * daysAtHome);
    CHECK(boost() == 2 * boostAtHome);
    CHECK(LocDB::Get("#ui_yes") == "Yes, please");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Guest, "a chapter that was paid there stays so when the server's content goes")
{
    SellOneCoinForAllGold();
    Restart();
    for (const StageMetaVask* stage : ChapterManager::GetChainStageList(5000))
        ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *stage);
    CloseRewards();
    REQUIRE(Record<ChapterCompletionSaveData>().IsChapterRewardCollected(5000));
    const int gold = wallet().totalHard();
    std::filesystem::remove_all(content());
    Customer::Restart();
    CloseRewards();
    CHECK(Record<ChapterCompletionSaveData>().IsChapterRewardCollected(5000));
    CHECK(ChapterManager::Story().IsChapterUnlocked(5001));
    CHECK(wallet().totalHard() == gold);
}
