// Whatever a server's tables say, gold and coins leave only for a sum that the player has read where he pressed.
#include "campaign/screens/MapSamples.h"
#include "economy/Visitor.h"
#include "foundation/Numbers.h"

TEST_CASE_FIXTURE(Visitor, "a shop card for several takes what it says")
{
    Serve("StoreItemMetaVask", [](Rows& items)
    {
        for (Json& item : items)
            if (item["storeItemId"] == "racing.soft_1")
                item["countToBuy"] = 40;
    });
    // Serve only writes a file; the restart is what brings the game to the served table.
    Restart();
    wallet().SetHard(1000);
    Run(3);
    UIShopContext::Show(StoreItemType::Soft, ShopEnteredReasonType::None);
    Run(1);
    // Read before the press, as the card may show something else once the purchase is through.
    const std::string price = Words("racing.soft_1/itemPrice");
    Press("racing.soft_1/itemPrice");
    Run(1);
    // Makes sure that a purchase took place at all, so the price is not compared with a sum of
    // nothing.
    REQUIRE(wallet().totalHard() < 1000);
    CHECK(price == FormatCash(1000 - wallet().totalHard()));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "what its button sells for money, or for a video, costs no gold that he was not told of")
{
    Serve("StoreItemMetaVask", [](Rows& items)
    {
        // An item without a costType counts as RealMoney, so it gets the gold price too.
        for (Json& item : items)
            if (const std::string type = item.value("costType", "RealMoney"); type == "RealMoney" || type == "Ads")
                item.merge_patch({{"costType", "Gold"}, {"costValue", 400}});
    });
    WinSampleStages(20);
    Restart();
    wallet().SetHard(1000);
    Run(3);
    const struct { const char* name; std::function<void()> open; const char* button; } cases[] = {
        {"VIP", [] { UIVIPSelectWindowContext::Show(1); }, "buy30Days"},
        {"settings of a road", [this] { Press("freeRide"), Run(1), Press("road0"); }, "unlock"},
    };
    for (const auto& c : cases)
        SUBCASE(c.name)
        {
            c.open();
            Run(1);
            REQUIRE(Shown(c.button));
            Press(c.button);
            Run(1);
            // The press alone may take nothing; only ok does, 1000 - 400 = 600.
            CHECK(wallet().totalHard() == 1000);
            CHECK(Says("UIModalWindowContext/title", "400"));
            for (const bool agrees : {false, true})
                SUBCASE(agrees ? "yes" : "no")
                {
                    Press(agrees ? "ok" : "cancel");
                    Run(1);
                    CHECK(wallet().totalHard() == (agrees ? 600 : 1000));
                }
        }
    CHECK(errors == 0);
}
