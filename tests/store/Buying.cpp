// What a purchase takes and gives, and how its end is told. Real money is in RealMoney.cpp.
#include "carmodel/looks/CarCustomization.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/CarServiceManager.h"
#include "persistence/GeneralSaveData.h"
#include "store/GameStorePrivilegesManager.h"
#include "store/PurchaseMetaInfo.h"
#include "store/Shopper.h"

TEST_CASE_FIXTURE(Shopper, "gold leaves only together with what it buys")
{
    // Works on its own copy, so the shop's table keeps its prices. Unless told otherwise the item
    // costs 20 gold.
    const auto forGold = [](StoreItemMetaVask item, int price = 20)
    {
        item.costType = CostType::Gold;
        item.costValue = price;
        return item;
    };
    const StoreItemMetaVask crate = Product("container_11"), coins = Product("soft_1");
    // In heard, S and F are the announced success and failure, + and - the answer to the caller.
    // On success the announcement comes first, on refusal the answer. A crate costs 20, so five
    // take exactly 100 and 99 are too few; two of container_10 take 16 of 50. INT_MAX three times
    // no longer fits an int and has to be refused, not wrapped round to something cheap.
    const struct { const char* name; StoreItemMetaVask item; int count, gold; bool isFree; const char* heard; int goldAfter; } cases[] = {
        {"five for all that he has",     crate,                    5, 100, false, "S+", 0},
        {"one piece of gold short",      crate,                    5, 99,  false, "-F", 99},
        {"a price of nothing",           forGold(coins, 0),        1, 50,  false, "-F", 50},
        {"a price beyond all numbers",   forGold(coins, INT_MAX),  3, 50,  false, "-F", 50},
        {"gold or free, for gold",       Product("container_10"),  2, 50,  false, "S+", 34},
        {"gold or free, for free",       Product("container_10"),  1, 50,  true,  "S+", 50},
        {"a one-time offer",             Product("fuel_tank"),     1, 50,  false, "S+", 10},
        {"the same again",               Product("fuel_tank"),     1, 50,  false, "-F", 50},
        {"no such container",            forGold({.itemType = StoreItemType::Containers, .container = 4711}),              1, 50, false, "-F", 50},
        {"a bundle whose car he owns",   forGold({.itemType = StoreItemType::Special, .moneyBonus = 9, .carId = pico}),    1, 50, false, "-F", 50},
        {"a grant that fails only late", forGold({.itemType = StoreItemType::FreeRaceStages, .storeItemId = "nowhere"}),   1, 50, false, "-F", 50},
        {"a type that gives nothing",    forGold({.itemType = StoreItemType::Common}),                                     1, 50, false, "-F", 50},
    };
    const int coinsBefore = wallet().totalSoft(), tankBefore = fuel().maxFuel();
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        heard.clear();
        // The gold is set anew for each row, but what he owns stays. So the order of the rows
        // matters: the second fuel tank is refused because the row before it has sold the first.
        wallet().SetHard(c.gold);
        Buy({.storeItem = &c.item, .countToBuy = c.count}, false, c.isFree);
        CHECK(heard == c.heard);
        CHECK(wallet().totalHard() == c.goldAfter);
    }
    // Counts over all rows: five crates from the one purchase that went through, three of
    // container_10 from two for gold and one for free, and one tank's worth of 5. The refused rows
    // have left nothing behind.
    CHECK(inventory().GetCount("container_11") == 5);
    CHECK(inventory().GetCount("container_10") == 3);
    CHECK(wallet().totalSoft() == coinsBefore);
    CHECK(fuel().maxFuel() == tankBefore + 5);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Shopper, "with a dialog, the caller hears of the outcome once it is closed, however")
{
    wallet().SetHard(10);
    Buy({&Product("soft_1")}, true);
    Run(1);
    // The purchase is announced at once, but the caller's + is held back while the dialog stands.
    // Each subcase is one way to close it, and all must end in the same single answer.
    CHECK(heard == "S");
    SUBCASE("its button") { Use("ok"); }
    SUBCASE("its cross") { Use("cross"); }
    SUBCASE("the back key") { Type("escape"); }
    Run(0.2f);
    CHECK(heard == "S+");
}

TEST_CASE_FIXTURE(Shopper, "a bundle gives all its parts and a full tank, once")
{
    // A copy, to which the car's last body kit is added, so one bundle carries car, coins, gold
    // and kit together.
    StoreItemMetaVask bundle = Product("offer_car_3");
    const int kitId = CarCustomization::GetConfig(bandit)->bodyKits.back().id;
    bundle.bodyKits = {{bandit, kitId}};
    wallet().SetSoft(0);
    wallet().SetHard(0);
    // Four units are missing, or the full tank at the end would prove nothing.
    fuel().ChangeFuel(-4);
    CHECK(ShopManager::OnBoughtItem({&bundle}));
    CHECK(!ShopManager::OnBoughtItem({&bundle}));
    // The checks below read what was saved, not what is in memory. As the second grant was
    // refused, coins and gold are those of one bundle.
    Restart();
    CHECK(CarServiceManager::IsCarOwned(bandit));
    CHECK(wallet().totalSoft() == bundle.moneyBonus);
    CHECK(wallet().totalHard() == bundle.goldBonus);
    CHECK(fuel().isFuelFull());
    CHECK(std::ranges::count(CarCustomization::GetCustomizationCarPrefs(bandit).ownedBodyKits, kitId) == 1);
}

TEST_CASE_FIXTURE(Shopper, "no gold is taken for fuel that the tank cannot hold")
{
    wallet().SetHard(1000);
    const int most = GlobalParams::instance().fuelParams.maxAllowedCurFuel, bonus = Product("fuel_add").fuelBonus;
    // Leaves room for exactly one pack. With a limit of 30, a bonus of 5 and 12 in the tank this
    // adds 13, and the pack fills 25 up to 30. The second pack then finds no room, and its price
    // must stay in the purse.
    fuel().ChangeFuel(most - bonus - fuel().currentFuel());
    OpenShop(StoreItemType::Fuel);
    for (const char* words : {"all yours", "Nothing more fits in"})
    {
        Use("racing.fuel_add/itemPrice");
        CHECK(Says("message", words));
        Use("ok");
        CHECK(fuel().currentFuel() == most);
        CHECK(wallet().totalHard() == 1000 - Product("fuel_add").costValue);
    }
}

TEST_CASE_FIXTURE(Shopper, "coins for a video take turns and wait; a second video does not steal the first")
{
    const ShopManager::Items all = ShopManager::GetAllFreeCashItems();
    // Wherever the stored index points, even at 17, the turn has to begin with the first item of
    // the list.
    Record<IapStoreSaveData>().SetNextRewardAdsIndex(17);
    wallet().SetSoft(0);
    for (const StoreItemMetaVask* item : all)
    {
        REQUIRE(ShopManager::GetDueFreeCashItem() == item);
        heard.clear();
        Buy({item});
        // Asked for while the first video is still running. This one is refused at once, and the
        // first must still pay when it ends: hence "-F" before and "-FS+" after.
        Buy({all.back()});
        CHECK(heard == "-F");
        WatchToTheEnd();
        CHECK(heard == "-FS+");
    }
    CHECK(wallet().totalSoft() == 3500);
    CHECK(Record<IapStoreSaveData>().cashForFreeHasBeenWatched);
    // The id is kept because the pointers in `all` must not be used after a restart.
    const int firstId = all.front()->id();             // a restart reads the tables anew
    // An hour later he still has to wait; three more hours bring the coins back, and the round
    // begins again with the first item.
    Restart(3600);
    CHECK(!ShopManager::GetDueFreeCashItem());
    Restart(3 * 3600);
    REQUIRE(ShopManager::GetDueFreeCashItem());
    CHECK(ShopManager::GetDueFreeCashItem()->id() == firstId);
}

TEST_CASE_FIXTURE(Shopper, "only one-time offers that exist are restored")
{
    // Three kinds of old purchase: a pack of gold that is used up, a one-time offer, and an id
    // that no item has. Only the middle one may come back, so the gold afterwards is that offer's
    // bonus and nothing more.
    for (const char* id : {"racing.hard_4", "racing.offer_car_2", "racing.nothing"})
        Record<IapStoreSaveData>().SetPossableTransaction(id, false);
    wallet().SetHard(0);
    OpenShop(StoreItemType::Special);
    Use("restore/itemPrice");
    CHECK(CarServiceManager::IsCarOwned(kestrel));
    CHECK(wallet().totalHard() == Product("offer_car_2").goldBonus);
    CHECK(!Shown("restore"));
    // After one restoring there is nothing left to restore: the button is gone, and a direct call
    // says no.
    CHECK(!PurchaseService::RestorePurchases());
}

TEST_CASE_FIXTURE(Shopper, "the present of this build's store is given once")
{
    std::string error;
    // Two rows fit this store, and the first of them wins: 10 gold and a car, not 100 and not 110.
    // The row of the other store must be passed over.
    REQUIRE(TableOf<GameStorePrivilegesMetaVask>().Overwrite(R"({"m_database": [
        {"m_id": 1, "store": "AppStore", "reward": {"dropGold": {"amount": 1}}},
        {"m_id": 2, "store": "GooglePlay", "cars": [3], "reward": {"dropGold": {"amount": 10}}},
        {"m_id": 3, "store": "GooglePlay", "reward": {"dropGold": {"amount": 100}}}]})", error));
    CHECK(Record<GeneralSaveData>().storePrivilegesObtained);          // although there was none at the start
    // The mark is taken away by hand so that a present can be given at all. The first call sets it
    // again, which is what stops the second; otherwise there would be 20 gold.
    Record<GeneralSaveData>().SetStorePrivilegesState(false);
    wallet().SetHard(0);
    GameStorePrivilegesManager::TryGivePrivileges();
    GameStorePrivilegesManager::TryGivePrivileges();
    CHECK(wallet().totalHard() == 10);
    CHECK(CarServiceManager::IsCarOwned(bandit));
}

TEST_CASE("the price before a discount is written like the store's")
{
    // The old price is the price divided by what the discount leaves: 4.99 / 0.5 = 9.98, and
    // 1,200,000 / 0.75 = 1,600,000. Currency and decimal mark stay as they were, thousands are
    // parted by spaces. A text without a number or with two gives an empty one, and so do
    // discounts of 0 and of 100, which would divide by zero.
    const struct { const char* price; int discount; const char* old; } cases[] = {
        {"$4.99", 50, "$9.98"},
        {"1 200 RUB", 50, "2 400 RUB"},
        {"4,50 EUR", 50, "9,00 EUR"},
        {"$1,234.50", 50, "$2 469.00"},
        {"1.234,50 €", 50, "2 469,00 €"},
        {"1\u00a0234,50\u00a0zł", 50, "2 469,00\u00a0zł"},
        {"₩1,200,000", 25, "₩1 600 000"},
        {"Free", 30, ""},
        {"$4.99", 0, ""},
        {"$4.99", 100, ""},
        {"2 for 5", 50, ""},
    };
    for (const auto& c : cases)
        CHECK(PurchaseService::CreateOldPriceFrom(c.price, c.discount) == c.old);
}

TEST_CASE("what a purchase is about survives as a text; a damaged one is no crash")
{
    const std::optional<PurchaseMetaInfo> info = PurchaseMetaInfo::Parse(PurchaseMetaInfo::Create(4, 7, {{.carRating = 120}}));
    REQUIRE(info);
    CHECK(info->carId == 4);
    CHECK(info->timedEventCarProfile.value().carRating == 120);
    CHECK(!PurchaseMetaInfo::Parse(PurchaseMetaInfo::Create(4))->timedEventCarProfile);
    // A text cut off in the middle gives an empty optional, so callers have to look before they
    // use it.
    CHECK(!PurchaseMetaInfo::Parse("{\"carId\": ["));
}
