// The shop in the hands of a player.
#include "data/tuning/GlobalParams.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/ui/layout/LayoutFile.h"
#include "foundation/Numbers.h"
#include "playtester/Widgets.h"
#include "services/AdsManager.h"
#include "store/Shopper.h"
#include "store/screens/OfferScreens.h"
#include "store/screens/ShopCardKinds.h"
#include "store/screens/ShopCardRows.h"

// One long walk in which each step lives on what the last one left, so an amount changed early
// shifts the sums further down. The subcases run the whole walk once for each device.
TEST_CASE_FIXTURE(Shopper, "from an empty purse to gold, coins, fuel, crates and a mechanic, with one device and a restart")
{
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    wallet().SetSoft(0);
    wallet().SetHard(0);
    // The tank has to have room, or the first refuelling below would be refused as the second one
    // is.
    fuel().ChangeFuel(-5);

    // Coins cost gold, which he lacks.
    Use("coins");
    Use("racing.soft_2/itemPrice");
    CHECK(Says("message", "Not enough gold"));
    Use("ok");
    CHECK(Words("racing.hard_3").ends_with("250 $5.99 +35% value"));
    Use("racing.hard_3/itemPrice");
    CHECK(Says("purse", "There is $50.00"));
    Use("confirmPurchase");
    Use("ok");
    Run(1);
    CHECK(Says("noteText", "No adverts for"));
    Restart();
    Run(1);
    // Read after the restart, so the 250 gold and the count of payments come from the saved
    // profile and not from memory.
    CHECK(wallet().totalHard() == 250);
    CHECK(Record<IapStoreSaveData>().realMoneySpendedTimes == 1);

    Use("fuel");
    Use("racing.fuel_full/itemPrice");
    Use("ok");
    // The same card again, now that the tank is full: he must get a message and lose no gold,
    // which the sum at the crates confirms.
    Use("racing.fuel_full/itemPrice");
    CHECK(Says("UIModalWindowContext", "Tank full"));
    Use("ok");
    Use("racing.fuel_tank/itemPrice");
    Use("ok");
    CHECK(!Shown("racing.fuel_tank"));
    CHECK(Says("racing.fuel_full", "15/15"));

    Use("tab4");
    Use("racing.ads_videoreward_2/itemPrice");         // not its turn
    CHECK(!Shown("skipAdvert"));
    Use("racing.ads_videoreward_1/itemPrice");
    WatchToTheEnd();
    CHECK(!Says("UIModalWindowContext", "purchase"));
    Use("ok");
    // The purse began without coins and the one attempt to buy some failed, so these 500 can only
    // come from the video.
    CHECK(wallet().totalSoft() == 500);

    Use("tab0");
    Use("racing.mechanic_3/itemPrice");
    Use("confirmPurchase");
    Use("ok");
    CHECK(!Shown("racing.mechanic_3"));
    CHECK(Words("mechanicsButton") == "3/3");
    GoBack();

    Use("containers");
    Use("container_11/buyFake");
    Use("buy5");
    CHECK(inventory().GetCount("container_11") == 5);
    // The 250 gold he bought, less 3, 40 and 100 for what he took since, leaves 107. The next
    // press asks for more than that, so the gold packs come up over the crates, and going back
    // must lead to the crates again.
    CHECK(wallet().totalHard() == 250 - 3 - 40 - 100);
    Use("buy10");
    CHECK(Shown("goldPacks"));
    GoBack();
    CHECK(IsOpen("UIContainersMenuContext"));
    CHECK(errors == 0);
}

// Goes through each way into the shop with both devices that need a focus. The focus has to return
// to the very widget that opened the shop, or the player would lose his place.
TEST_CASE_FIXTURE(Shopper, "when the shop closes, keys and gamepad go on from what opened it")
{
    // The way is a screen to enter first, and null means that the opener is pressed on the map
    // itself.
    const struct { const char* way; const char* opener; } openers[] = {
        {nullptr, "coins"}, {nullptr, "gold"}, {nullptr, "fuel"}, {nullptr, "cashForFree"}, {"garage", "gold"}, {"containers", "gold"}};
    for (const MenuDevice hand : {MenuDevice::Keys, MenuDevice::Gamepad})
        for (const auto& [way, opener] : openers)
        {
            CAPTURE(int(hand));
            CAPTURE(std::string(opener));
            device = hand;
            if (way)
                Use(way);
            Use(opener);
            REQUIRE(IsOpen("UIShopScreenContext"));
            // A step inside the shop first, so that the focus has had a reason to move before its
            // return is checked.
            Type("rightArrow");
            GoBack();
            CHECK(Focus::Get() == Shown(opener));
            // Leaves the screen entered on the way, as the next round starts from the map.
            if (way)
                GoBack();
        }
}

// Compares the words on each card with the change in the purse, so a card can't promise one amount
// and pay another. The items come from ShopManager, and a new row in one of these tabs is tested
// without a change here.
TEST_CASE_FIXTURE(Shopper, "every card of coins, gold and free coins gives what it shows, for what it asks")
{
    PlatformServices::answers().purchase = {};
    PlatformServices::answers().playAd = {};
    size_t bought = 0;
    // Gold comes first because the coin cards after it are paid from that gold.
    for (const StoreItemType tab : {StoreItemType::Hard, StoreItemType::Soft, StoreItemType::Reward})
        for (const StoreItemMetaVask* item : ShopManager::GetStoreItems(tab))
        {
            INFO(item->storeItemId);
            ++bought;
            OpenShop(tab);
            // Words and balances are both taken before the press, since the purchase may change
            // either.
            const std::string amounts = Words(item->storeItemId + "/itemAmounts"), price = Words(item->storeItemId + "/itemPrice");
            const int soft = wallet().totalSoft(), hard = wallet().totalHard();
            Press(item->storeItemId + "/itemPrice");
            Use("ok");
            // The gold tab is measured in gold, the other two in coins. The text may have more in
            // front of the amount, so only its end is compared.
            CHECK(amounts.ends_with(FormatCash(tab == StoreItemType::Hard ? wallet().totalHard() - hard : wallet().totalSoft() - soft)));
            CHECK(price != "$0.00");
            // Only coin cards are paid in gold, so only there can the price be held against what
            // left the purse. With 100 gold before and 90 after, the card must have said 10.
            if (tab == StoreItemType::Soft)
                CHECK(price == FormatCash(hard - wallet().totalHard()));
        }
    // One "S" for each card, so three cards make "SSS". There is no "+", because that comes from
    // the callbacks of Shopper::Buy, and these purchases go through the screen. An "F" or a second
    // event for one card would break the match.
    CHECK(heard == std::string(bought, 'S'));
    GoBack();
    CHECK(IsOpen("UIMapContext"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Shopper, "a click on a card's picture buys nothing, not even where gold goes without a question")
{
    // Waits until the price can be pressed, since a click on a card that isn't ready would prove
    // nothing. Then it clicks the middle of the picture and expects neither a loss of gold nor a
    // question.
    const auto clickOnPicture = [this](const std::string& card)
    {
        REQUIRE(RunUntil([&] { return CanBePressed(card + "/itemPrice"); }, 5));
        Run(1);
        const int gold = wallet().totalHard();
        Click(PixelsOf(*Shown(card + "/itemImage")).Center());
        Run(0.5f);
        CHECK(wallet().totalHard() == gold);
        CHECK_FALSE(IsOpen("UIModalWindowContext"));
    };
    // Enough gold for a purchase to go through, so that an unwanted one would show in the balance.
    wallet().SetHard(100);
    OpenShop(StoreItemType::Soft);
    clickOnPicture("racing.soft_1");
    OpenShop(StoreItemType::Fuel);
    clickOnPicture("racing.fuel_tank");
    GoBack();

    Service<SalesService>().interrupts = true;        // its banner slides in unasked
    wallet().SetSoft(0);
    Use("garage");
    Run(1);
    Use("upgrades");
    clickOnPicture("cashCard");
    // The counter-check: the price on the same card does buy. The 90 left of 100 also shows that
    // none of the clicks before took anything.
    Use("cashCard/itemPrice");
    CHECK(wallet().totalHard() == 90);
}

// Links the same panel twice, as a panel that is used again would be, and tells the two callbacks
// apart by what they add.
TEST_CASE_FIXTURE(Shopper, "a panel of offers closes with its last card")
{
    auto& panel = *NewWidget("shopCardsPanel", ContextOwner::current()->canvas->object()).Get<ShopItemCardsPanel>();
    panel.cardStyle = "shopCard";
    int closed = 0;
    // Linking again must drop both these cards and their callback. If the old callback still ran
    // beside the new one, closed would end at 101 instead of 1.
    panel.Link({&Product("soft_1"), &Product("soft_2"), &Product("soft_3")}, [&closed] { closed += 100; });
    panel.Link({&Product("fuel_tank"), &Product("mechanic_3")}, [&closed] { ++closed; });
    CHECK(!Shown("racing.soft_3"));
    wallet().SetHard(40);
    PlatformServices::answers().purchase = {};
    Use("racing.fuel_tank/itemPrice");
    Use("ok");
    // The mechanic's card is still there, so the panel has to stay open.
    CHECK(closed == 0);
    Use("racing.mechanic_3/itemPrice");
    Use("ok");
    CHECK(closed == 1);
}

// The shop when its tables have come with an offer for another game, and its pictures.
struct PromotedShopper : Shopper
{
    // The base class has already started the game by the time the rows are served, so the restart
    // at the end is what brings them in. Without it the tests would see the tables as they were.
    PromotedShopper() : Shopper({.autopilot = true, .updatesContent = true})
    {
        ServeRow("StoreItemMetaVask", R"({"m_id": 1201, "itemType": "CrossPromo", "storeItemId": "racing.other_game",
            "goldBonus": 5, "isOneTimerOffer": true, "costType": "Free"})");
        ServeRow("SpecialOfferMeta", R"({"m_id": 100, "shopItemId": 1201, "category": "CrossPromo"})");
        // The pictures are named by the id of the offer's row, 100, and not by that of the item,
        // 1201. One pixel is enough for each.
        for (const char* kind : {"Big", "Logo", "Small"})
            Serve(fmt::format("Images/UI/SpecialOffers/{}/100.png", kind), EncodePng({1, 1, {Color32()}}));
        Restart();
    }

private:
    static void Serve(const std::string& file, const std::string& bytes)
    {
        REQUIRE(WriteFileWhole(GetFolders().data / "server/content" / file, bytes));
    }
    // Starts from the table that comes with the game and puts the row in front of its first one:
    // [{a}] becomes [{row},{a}]. The comma takes for granted that the table has a row already. As
    // the text is read afresh from the resource each time, a second call for the same table would
    // replace the file and lose the first row.
    static void ServeRow(const std::string& table, const std::string& row)
    {
        std::string text = ReadResource("DB/" + table, {".json"}).value();
        Serve("Database/" + table + ".json", text.insert(text.find('[') + 1, row + ","));
    }
};

TEST_CASE_FIXTURE(PromotedShopper, "the banner of another game pays once for a visit to its page, and closes")
{
    GlobalParams::current.general.crossPromoUrlAndroid = "https://example.org/its spaces keep a browser from starting";
    wallet().SetHard(0);
    REQUIRE(StoreWindows::ShowBanner(*ContextOwner::current(), Product("other_game")));
    Run(1);
    Use("racing.other_game/itemPrice");
    CHECK(GameUI::IsLocked());
    // The 5 is the goldBonus of the served row. If the banner is hidden before the wait is over,
    // he gets nothing, but the lock must still be released, or the map would stay blocked.
    int goldAfter = 0;
    SUBCASE("he waits") { goldAfter = 5; }
    SUBCASE("the banner goes meanwhile") { ContextOwner::current()->Hide<UISpecialOfferBannerContext>(); }
    Run(2.5f);
    CHECK(!GameUI::IsLocked());
    CHECK(wallet().totalHard() == goldAfter);
    CHECK(IsOpen("UIRewardingForActionModalPanel") == (goldAfter > 0));
    CHECK(!IsOpen("UISpecialOfferBannerContext"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Shopper, "a page that is no https address has no card")
{
    auto& card = *NewWidget("shopWebCard", ContextOwner::current()->canvas->object()).Get<ShopItemWebCard>();
    // The good address comes last on purpose: the one card has been hidden three times by then and
    // must show itself again. A plain http address counts as no page, just like an empty one.
    for (const std::string url : {"", "http://example.org", "file:///etc/passwd", "https://example.org"})
    {
        card.url = url;
        card.Init(&Product("soft_1"));
        card.Link();
        CHECK(card.object().activeSelf() == (url == "https://example.org"));
    }
    CHECK(errors == 0);
}
