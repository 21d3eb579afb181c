// Kits and rims that are sold through the shop. Only a downloaded config has any, so the tests put the lock on.
#include "carmodel/looks/CarCustomization.h"
#include "garage/screens/styling/CustomizationWidgets.h"
#include "garage/styling/CustomizationTrade.h"
#include "store/Regular.h"

namespace
{
// Brings the player to the level and the number of wins at which the offer is there, and gives him
// exactly its price. A wallet of 0 at the end therefore means that it was paid once and in full.
// Each test begins in the garage.
struct KitShopper : Regular
{
    const StoreItemMetaVask& offer = Product("offer_body_kit");        // the race kit of the Pico

    KitShopper()
    {
        ReachLevel(4);
        WinStages(5);
        wallet().SetHard(offer.costValue);
        Use("garage");
    }
};
}

TEST_CASE_FIXTURE(KitShopper, "a kit on offer is bought in the shop, and fitted back in the garage")
{
    REQUIRE(IsOnOffer("offer_body_kit"));
    // Writes the lock into the shared config, where the screens find it. Here it names the offer
    // by its number, while the rim below names it by its storeItemId.
    auto& kit = const_cast<CarBodyKitItem&>(*CarCustomization::GetConfig(pico)->GetBodyKitItem(3));
    kit.blocker = Blocker{BlockType::ShopId, "", std::to_string(offer.id())};
    Use("customization");
    Use("kit2");
    Use("offer/buy");
    REQUIRE(IsOpen("UIShopScreenContext"));
    Use("racing.offer_body_kit/itemPrice");
    Use("ok");
    // Leaves the shop step by step. It stops as soon as the styling screen is back, and after
    // three tries at most.
    for (int i = 0; i < 3 && !IsOpen("UICarCustomizationContext"); ++i)
    {
        Type("escape");
        Run(1);
    }
    Use("kit2");
    Use("install");
    CHECK(CarCustomization::IsItemInstaled(pico, kit));
    CHECK(wallet().totalHard() == 0);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(KitShopper, "a rim that is paid through a store item is his with the payment, and worn once he is thanked")
{
    auto& rim = const_cast<WheelPartItem&>(*CarCustomization::rimConfig()->GetWheelPartItem(3));
    rim.blocker = Blocker{BlockType::ShopId, "", offer.storeItemId};
    int told = 0;
    SUBCASE("in the garage")
    {
        BuyCustomizationItem(pico, rim, [&] { ++told; });
        Run(0.6f);
        CHECK(wallet().totalHard() == offer.costValue);        // its tile names no price
        Use("ok");
        CHECK(CarCustomization::IsItemOwned(pico, rim));
        // The first ok pays and makes the rim his, and this one answers the thanks. Only then is
        // the callback run and the rim worn.
        Use("ok");
        CHECK(told == 1);
        CHECK(CarCustomization::IsItemInstaled(pico, rim));
    }
    // The thanks are left unanswered, so only the payment has happened when the game restarts.
    SUBCASE("he quits while he is thanked")
    {
        BuyCustomizationItem(pico, rim, [] {});
        Run(0.6f);
        Use("ok");
    }
    SUBCASE("in the shop") { ShopManager::Buy({.storeItem = &offer, .shownGold = offer.costValue}, {}, {}, true); }
    CHECK(wallet().totalHard() == 0);
    const WheelPartItem bought = rim;                  // a restart reads the tables anew
    Restart();
    CHECK(CarCustomization::IsItemOwned(pico, bought));
}
