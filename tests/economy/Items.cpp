// The inventory, containers, boosters and rewards in the hands of a player.
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/WorldMapRootState.h"
#include "driving/RacerCar.h"
#include "economy/Customer.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/screens/items/ItemsViewer.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "garage/Garage.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"

namespace
{
// A Customer who compares what he holds with what the screens show. Held takes stock of money and
// items in one map, and Plus adds the cards on the screen to such a map. A test takes stock
// before, removes what is spent, adds the cards, and expects to meet the result in a new Held.
struct Collector : Customer
{
    using Holdings = std::map<std::string, int>;

    void ChooseRandomRace(int stageId = 300001)        // the story offers no boosters
    {
        CampaignsManager::CreateRaceMetaWrapper(CampaignsIds::RANDOM, *StageUtils::GetStageMeta(stageId))->Select();
        // The screen gets a moment to show the race, because the tests press its booster buttons
        // right afterwards.
        Run(0.6f);
    }

    static ContextOwner& screens() { return *ContextOwner::current(); }

    static Holdings Held()
    {
        // Money stands under "soft" and "hard" beside the item ids, so that one comparison of maps
        // covers wallet and inventory together.
        Holdings held{{"soft", wallet().totalSoft()}, {"hard", wallet().totalHard()}};
        for (const InventoryItemPtr& item : inventory().items())
            held[item->stringId] = item->count;
        return held;
    }

    // With what all shown cards of that name say.
    static Holdings Plus(Holdings held, std::string_view cards)
    {
        // The counts come from the items behind the cards, not from their texts. The map is passed
        // by value, so the caller's stock stays as it was.
        for (SceneObject* card : FindWidgets(cards))
        {
            const InventoryItem& item = *card->Get<InventoryItemCard>()->inventoryItem();
            held[item.stringId] += item.count;
        }
        return held;
    }
};
}

TEST_CASE_FIXTURE(Collector, "containers are opened, fuel is used and a booster acts, with one device and restarts between")
{
    // The whole case runs once for each device, each time with a new player, and all the presses
    // below go through the device chosen here.
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    Give("container_12", 4);
    Restart();
    CHECK(Words("containerCounter") == "4");

    // One, card by card
    Holdings expected = Held();
    Use("containers");
    Use("container_12/open");
    Use("buttons/open");
    // The cards come one after the other; "openNext" appears when all of them are shown, and only
    // then can their sum be taken.
    REQUIRE(RunUntil([] { return Shown("openNext") != nullptr; }, 12));
    expected["container_12"] = 3;
    CHECK(FindWidgets("loot").size() >= 2);
    expected = Plus(expected, "loot");
    CHECK(Held() == expected);

    // The rest at once
    CHECK(Words("openAll") == "Open all 3");
    Use("openAll");
    // Erased and not set to 0, because an item that is used up is no longer in the inventory and
    // so has no entry in Held.
    expected.erase("container_12");
    expected = Plus(expected, "loot");
    CHECK(Held() == expected);
    // None is left to open, so the same button now offers to buy one.
    CHECK(Says("openNext", "Buy"));
    Use("close");
    CHECK_FALSE(Shown("container_12/open"));
    GoBack();
    Restart();
    CHECK(Held() == expected);

    // Fuel is the first card, and the last can takes it away
    inventory().Clear();
    Give("fuel", 1);
    Give("booster_nitro", 1);
    // Makes room for two units. The single can fills one of them, so after the restart one is
    // still lacking.
    Service<FuelService>().ChangeFuel(-2);
    Use("inventory");
    Use("item#1");
    // With its last unit used, the fuel card goes at once, and only the booster's remains.
    CHECK(FindWidgets("item").size() == 1);
    GoBack();
    Restart();
    CHECK(Service<FuelService>().remainingFuel() == 1);
    CHECK(inventory().GetCount("fuel") == 0);
    CHECK(inventory().GetNotSeensCount() == 0);

    // The booster comes from the inventory and bars the other nitro
    const int gold = wallet().totalHard();
    ChooseRandomRace();
    Use("booster1");
    CHECK(Says("booster1", "Active"));
    CHECK_FALSE(Shown("booster2")->Get<Button>()->interactable());
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(10));
    // The choice on the map has to arrive in the racer's car, not only in the list of selected
    // boosters.
    CHECK(RaceGameCtx::SafeGetPlayerCar()->racerCar->nitro->booster == 2);
    // The game ends in the middle of a race. Since that race had begun, the booster counts as used
    // and does not come back with the start.
    Restart();
    CHECK(inventory().GetCount("booster_nitro") == 0);
    CHECK(wallet().totalHard() == gold);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Collector, "containers of every kind are unpacked at once, and their sum is shown")
{
    Give("container_12", 1);
    ItemScreens::OpenContainer(screens(), "container_12");
    Run(0.5f);
    CHECK_FALSE(Shown("openEverything"));              // it is the only kind
    Give("container_11", 2);
    ItemScreens::OpenContainer(screens(), "container_11");
    Run(0.5f);
    // Taken before the press, with all containers struck out: what is held afterwards must be this
    // and the loot on the cards, whatever it turns out to be.
    Holdings expected = Held();
    expected.erase("container_11");
    expected.erase("container_12");
    Use("openEverything");
    CHECK(Held() == Plus(expected, "loot"));
}

TEST_CASE_FIXTURE(Collector, "an opening gives its loot once, whenever it is skipped or the game ends")
{
    // Ten rounds: five moments of the opening, from its first instant to 3.2 seconds, each once
    // with a skip and once with the game ending there.
    for (const bool skips : {false, true})
        for (const float seconds : {0.f, 0.7f, 1.3f, 2.4f, 3.2f})
        {
            CAPTURE(skips);
            CAPTURE(seconds);
            Give("container_11", 1);
            Holdings expected = Held();
            expected.erase("container_11");
            ItemScreens::OpenContainer(screens(), "container_11");
            Run(0.3f);
            // Escape before the opening must neither close the screen nor cost the container.
            Type("escape");
            REQUIRE(IsOpen("UIContainerOpeningContext"));
            Press("buttons/open");
            // Taken right after the press, before the cards have been shown. The loot is granted
            // first and only then presented, which is why no later skip or restart may change it.
            const Holdings granted = Held();
            CHECK_FALSE(granted.contains("container_11"));
            Run(seconds);
            Type("escape");
            REQUIRE(IsOpen("UIContainerOpeningContext"));
            if (skips)
            {
                Use("skip");
                Run(3);
                // After the skip, the cards shown must add up to exactly what was granted at the
                // press.
                CHECK(Plus(expected, "loot") == granted);
                Type("escape");                        // all cards lie
                Run(0.6f);
                REQUIRE(IsOpen("UIContainerOpeningContext"));
                Use("close");
                CHECK_FALSE(IsOpen("UIContainerOpeningContext"));
            }
            Restart();
            // The granted loot is neither lost nor given again by the restart, even where it came
            // before the cards had been shown.
            CHECK(Held() == granted);
        }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Collector, "the free container comes with its clock, and only once")
{
    Use("containers");
    CHECK_FALSE(Shown("container_10/open"));
    // At first there is no button to open it. Four hours later the clock has run out, and a moment
    // of play lets the list notice.
    Later(4 * 3600);
    Run(1.5f);
    Use("container_10/open");
    Restart();
    // The first press took the free container into the inventory, and the game ended before it was
    // opened. It is still held, so the second press must use this one and not add another.
    CHECK(inventory().GetCount("container_10") == 1);
    Use("containers");
    Use("container_10/open");
    CHECK(inventory().GetCount("container_10") == 1);
}

TEST_CASE_FIXTURE(Collector, "held containers come first, however many, and a row unfolds its chances")
{
    // The largest count there is, so that an order worked out from counts would overflow here.
    Give("container_11", INT_MAX);
    Give("container_13", 1);
    Use("containers");
    // The two kinds that are held come before the wooden crate, of which the player has none.
    CHECK(Says("details#1", "Silver case"));
    CHECK(Says("details#2", "Collector"));
    CHECK(Says("details#3", "Wooden crate"));
    Use("container_10/details");
    CHECK(Words("preview/item#1") == "800 50%");
    CHECK(Words("preview/item#2") == "1 500 30%");
    Use("container_10/details");
    // The second press on the same row folds its chances up again.
    CHECK_FALSE(Shown("preview"));
}

TEST_CASE_FIXTURE(Collector, "the inventory filters, follows what comes, and explains a full tank")
{
    inventory().Clear();
    Give("booster_rpm", 2);
    Give("car_drawing_4", 3);
    Use("inventory");
    CHECK(Says("item#1", "3/18"));
    Use("tab3");
    // Neither boosters nor drawings belong under this tab, so it shows a notice. The fuel that
    // comes while it is open has to replace that notice with its card.
    CHECK(Shown("status"));
    Give("fuel", 2);
    Run(0.5f);
    CHECK_FALSE(Shown("status"));
    REQUIRE(FindWidgets("item").size() == 1);
    Use("item");
    CHECK(Says("window", "Tank full"));
    // The tank has no room, so the press explains this and both units stay.
    CHECK(inventory().GetCount("fuel") == 2);
}

TEST_CASE_FIXTURE(Collector, "a booster that no race comes of is paid back")
{
    ChapterManager::UnlockAllStages(CampaignsIds::STORY, 5000);
    Restart();
    wallet().SetHard(5);
    ChooseRandomRace();
    // Costs 4 of the 5 pieces of gold. The one that is left is too little for the next booster,
    // which therefore opens the dialog.
    Use("booster2");
    REQUIRE(wallet().totalHard() == 1);
    Use("booster0");
    CHECK(IsOpen("UIModalWindowContext"));
    Use("cancel");                                     // no, not to the shop
    // Four ways in which the race does not come about. The case runs once for each, and all must
    // end with the 4 pieces of gold back and no booster selected.
    SUBCASE("pressed again") { Use("booster2"); }
    SUBCASE("another race does not offer it") { ChooseRandomRace(300002); }
    SUBCASE("the player goes back") { GoBack(); }
    SUBCASE("the player leaves for the garage") { WorldMapRootState::OpenGarage(); }
    CHECK(wallet().totalHard() == 5);
    CHECK(Economy::selectedBoosters().empty());
}

TEST_CASE_FIXTURE(Collector, "a level's window shows what was granted, and only its buttons close it")
{
    int gained = 0;
    // One unit is missing, so that the level has something to refill and the window can say so.
    Service<FuelService>().ChangeFuel(-1);
    const Holdings before = Held();
    REQUIRE(RewardScreens::GrantAndShowLevelUp(screens(), 2, true, [&gained] { ++gained; }));      // it has a random booster
    Run(2);
    // Adding up the cards of the three groups must lead from the stock before to the stock now, so
    // the window shows no more and no less than was granted.
    CHECK(Plus(Plus(Plus(before, "rewards/soft"), "rewards/hard"), "rewards/item") == Held());
    CHECK(Shown("fuelRestored"));
    Type("escape");
    CHECK(IsOpen("UIRewardContext"));
    Use("ok");
    CHECK(gained == 1);
    // A level's reward is given once; a second request for level 2 is refused.
    CHECK_FALSE(RewardScreens::GrantAndShowLevelUp(screens(), 2));

    RewardScreens::GrantAndShowLevelUp(screens(), BaseModel::GetById<PlayerCarMetaVask>(bandit)->level);
    Run(2);
    CHECK(Says("rewards", "Bandit"));
    // The level before has already filled the tank, so this window must not claim to have done it.
    CHECK_FALSE(Shown("fuelRestored"));
    Use("toGarage");
    CHECK(Garage::IsOpen());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Collector, "the dialog with a price calls back, and leaves the plain dialog alone")
{
    std::string heard;
    // Makes a callback that appends its word, so the final string shows which buttons were heard
    // and in which order.
    const auto hear = [&heard](const char* word) { return [&heard, word] { heard += word; }; };
    UIModalBuyForCashContext::ShowSoft(1200, screens(), "#ui_buy", {}, "#ui_yes", "#ui_no", hear("ok"), hear("cancel"))
        .ShowOtherButton("other", hear("other "));
    Use("other");
    // The extra button does not close the dialog: its price can still be read after the press.
    CHECK(Words("cost") == "1 200");
    Use("cancel");
    CHECK(heard == "other cancel");
    UIModalWindowContext::ShowWorkingMessage(&screens(), "#shop_working_message");
    UIModalWindowContext::CloseCurrentModalWindow();
    CHECK_FALSE(IsOpen("UIModalWindowContext"));
}

TEST_CASE_FIXTURE(Collector, "what a layout may change about a viewer and its cards")
{
    Give("container_11", 1);
    inventory().Add(std::make_shared<InventoryItemCarPart>("car_part_turbo_4"));
    Use("inventory");
    ItemsViewer& viewer = *Shown("item")->GetInParents<ItemsViewer>();
    // Of the two cards only the car part has a level to show.
    CHECK(FindWidgets("itemLevel").size() == 1);

    InventoryItemCard& card = *Shown("item")->Get<InventoryItemCard>();
    for (const bool isNamed : {true, false})
    {
        card.showContainerName = isNamed;
        // The card looks at its switches when an item is set, so the same item is set again after
        // each change.
        card.Set(inventory().GetItem("container_11"));
        CHECK(Says("item#1", "Silver case") == isNamed);
    }
    Give("car_drawing_7", 10);                         // four of them just won
    card.Set(inventory().GetItem("car_drawing_7"));
    CHECK(Says("item#1", "10/20"));
    CHECK_FALSE(Says("item#1", "+"));
    card.showsHeld = false;                            // as where they are won or offered
    for (const int won : {4, 10, 12})
    {
        // The number won goes behind the plus sign, and the progress stays 10/20, since that comes
        // from the inventory. Even a win of 12, more than are held, does not alter it.
        card.Set(InventoryUtils::Create("car_drawing_7", won));
        CHECK(Says("item#1", fmt::format("+{}", won)));
        CHECK(Says("item#1", "10/20"));
    }
    CarServiceManager::TrySetCarPurchased(7, true);
    card.SetCount(20);
    CHECK(Says("item#1", "+20"));
    // Once the car is owned there is no set to complete, so the progress goes and only the number
    // won remains.
    CHECK_FALSE(Says("item#1", "/20"));
    for (const bool keepsCards : {true, false})
    {
        viewer.dontClearOnDisable = keepsCards;
        // Switching the viewer off and on shows the difference: with the flag set its cards
        // survive, without it they are gone.
        viewer.object().SetActive(false);
        viewer.object().SetActive(true);
        CHECK(bool(Shown("item")) == keepsCards);
    }
}
