// The shop, its banners and the seller for `tools/playtest screens`.
#include "campaign/screens/WorldMapRootState.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "core/Service.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/cars/CarCostWidgets.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/ContextOwner.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/UIGarageCarTilesContext.h"
#include "persistence/Persistence.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"
#include "store/PurchaseDeliveries.h"
#include "store/SalesSaveData.h"
#include "store/StoreEvents.h"
#include "store/screens/OfferScreens.h"
#include "store/screens/SubscriptionScreens.h"
#include "store/screens/UISellerContext.h"
#include "store/screens/UIShopScreenContext.h"
#include "store/screens/UISpecialOfferButton.h"

static void OpenSampleOffers()
{
    // Prepare may answer an empty job, and only a real one is waited for. The wait blocks instead
    // of suspending, so the painting is over before the caller goes on to open a screen.
    if (const AnyJob painting = CarResourceProvider::Prepare("Bandit", *LoadCarShape("Bandit")))       // for its picture
        painting.Wait();
    // One success in each of these stages is on record before the caller opens its screen.
    for (const int stageId : {500005, 500011})
        Statistics::stageSaves().AddOneSuccessfulTry(stageId);
}

// Opens the shop by the same call that the game uses, which is why the sample itself is not
// needed. The setup that a caller does before it returns this task comes ahead of
// MakeSamplePlayer.
static Task VisitSampleShop(ScreenSample&, StoreItemType tab)
{
    MakeSamplePlayer();
    // The tab is opened only once the store reports that it is ready, since its cards are made
    // from the store's items at the moment of selection.
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    UIShopContext::Show(tab, ShopEnteredReasonType::None);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Coins)
{
    return VisitSampleShop(sample, StoreItemType::Soft);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Gold)
{
    return VisitSampleShop(sample, StoreItemType::Hard);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Fuel)
{
    Service<Inventory>().Add(InventoryUtils::Create(InventoryIDs::FUEL, 4));
    return VisitSampleShop(sample, StoreItemType::Fuel);
}

SCREEN_SAMPLE(UIModalWindowContext, GoldQuestion)
{
    // The gold comes first, so that the purchase is asked for by a player who has some. The
    // callbacks are empty because the sample ends with the question.
    MoneyManager::main().AddHard(500);
    ShopManager::Buy({PurchaseService::FindStoreItem("racing.soft_4")}, {}, {}, false);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, FreeCoins)
{
    // The free item that is due counts as bought before the tab opens, without a purchase through
    // Buy.
    ShopManager::OnBoughtItem({ShopManager::GetDueFreeCashItem()});
    return VisitSampleShop(sample, StoreItemType::Reward);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Offers)
{
    OpenSampleOffers();
    return VisitSampleShop(sample, StoreItemType::Special);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Restore)
{
    // Both entries have to be in place before the visit, because a card checks what is already
    // bought when it is linked.
    Record<IapStoreSaveData>().SetPossableTransaction("racing.mechanic_3", false);
    ShopManager::OnBoughtItem({PurchaseService::FindStoreItem("racing.mechanic_pack")});
    return VisitSampleShop(sample, StoreItemType::Special);
}

// Banners

static Task ShowSampleBanner(ScreenSample& sample, const char* product)
{
    OpenSampleOffers();
    MakeSamplePlayer();
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    // The product must be one that the store knows, since the banner takes the item by reference.
    StoreWindows::ShowBanner(sample.Screens(), *PurchaseService::FindStoreItem(product));
}

SCREEN_SAMPLE_TASK(UISpecialOfferBannerContext, Car) { return ShowSampleBanner(sample, "racing.offer_car_3"); }
SCREEN_SAMPLE_TASK(UISpecialOfferBannerContext, Mechanic) { return ShowSampleBanner(sample, "racing.mechanic_pack"); }
SCREEN_SAMPLE_TASK(UISpecialOfferBannerContext, VIP) { return ShowSampleBanner(sample, "racing.offer_vip"); }
SCREEN_SAMPLE_TASK(UISpecialOfferBannerContext, BodyKit) { return ShowSampleBanner(sample, "racing.offer_body_kit"); }

SCREEN_SAMPLE_TASK(UISpecialOfferBannerContext, Subscription)
{
    // ShowCloseButton in the subscription card waits for showCloseButtonAfterSeconds from the
    // tuning, so this time has to outlast that one.
    sample.settleSeconds = 6;                          // its cross comes late
    return ShowSampleBanner(sample, "racing.subscription_week");
}

SCREEN_SAMPLE_TASK(UISpecialOfferBannerContext, Subscribed)
{
    PlatformServices::answers().purchase = {};
    co_await Until([] { return PurchaseService::IsStoreOk() && PurchaseDeliveries::IsServerAtHand(); });
    ShopManager::Buy({PurchaseService::FindStoreItem("racing.subscription_month")}, {}, {}, false);
    // Buy returns before the subscription holds. If the card opened sooner, it would start without
    // its close button, which only a subscriber gets at once.
    co_await Until([] { return SubscriptionManager::IsSubscribed(); });
    SubscriptionManager::Show();
}

SCREEN_SAMPLE(UISubscriptionRewardContext, OneDay)
{
    // Both amounts are above 0, so both badges appear; Link hides the badge of an amount of 0.
    StoreWindows::ShowSubscriptionReward(sample.Screens(), 5000, 10);
}

// The garage

SCREEN_SAMPLE_TASK(SpecialOfferPanel, CarForSale)
{
    OpenSampleOffers();
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    co_await VisitSampleGarage(sample, SampleCars::FOR_SALE);
}

// As the cards of a free ride have it.
SCREEN_SAMPLE_TASK(SpecialOfferPanel, OnACarCard)
{
    OpenSampleOffers();
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    // The garage itself stands on an owned car. The car for sale comes in only through the cost
    // panel on the tiles that are pushed over it.
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    SceneObject& cars = sample.Screens().Push<UIGarageCarTilesContext>().object();
    cars.GetInChildren<CarCostPanel>()->Link(*CarSelection::GetCarMeta(SampleCars::FOR_SALE), true);
}

SCREEN_SAMPLE_TASK(UISpecialOfferButton, Teaser)
{
    OpenSampleOffers();
    MakeSamplePlayer();
    sample.hasWayBack = false;
    // The sample pushes no screen of its own. The half second gives the canvas time to hold the
    // button, which is then used without a test.
    co_await RealSeconds(0.5f);
    sample.Screens().canvas->object().GetInChildren<UISpecialOfferButton>()->ShowTeaser();
}

static Task MeetSampleSeller(ScreenSample& sample, int coins, int partsLevel)
{
    sample.settleSeconds = 2;
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    for (const UpgradeName kind : availableUpgradeNames)
        Service<UpgradeService>().FastInstallUpgradeForCar(SampleCars::OWNED, kind, partsLevel);
    // The coins are set after the visit to the garage, so this amount stands whatever that visit
    // gave the player.
    MoneyManager::main().SetSoft(coins);
    // Parts and coins are complete before this flag is set and the upgrade view opens, so the
    // seller meets the finished state.
    Service<SalesService>().interrupts = true;
    WorldMapRootState::OpenGarageCarUpgradeView(SampleCars::OWNED);
}

SCREEN_SAMPLE_TASK(UISellerContext, Cash) { return MeetSampleSeller(sample, 150, 0); }

SCREEN_SAMPLE_TASK(UISellerContext, ForACar)
{
    sample.settleSeconds = 2;
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    MoneyManager::main().SetSoft(150);
    Service<SalesService>().makesOffers = true;
    // The current car changes last, when the coins and the flag are already in place.
    CarSelection::Get().SetCurrentCar(SampleCars::FOR_SALE);
}

SCREEN_SAMPLE_TASK(UISellerContext, Pack) { return MeetSampleSeller(sample, 48'250, 2); }

SCREEN_SAMPLE_TASK(UISellerContext, GoldOnTheLeft)
{
    co_await MeetSampleSeller(sample, 48'250, 0);
    co_await RealSeconds(1);
    // The price is taken from the gold at hand so that it is out of reach by 50 in every case:
    // with 20 gold it is 70.
    const int price = MoneyManager::main().totalHard() + 50;
    GlobalEventSystem<ShowingSomeCostEvent>::Raise({price, StoreItemType::Hard, true, SellerShowingType::Left});
}

SCREEN_SAMPLE_TASK(UISellerContext, PackDeclined)
{
    co_await MeetSampleSeller(sample, 48'250, 3);
    // The seller's window and its pack card must exist by the next line, which uses both without a
    // test.
    co_await RealSeconds(2);
    sample.Screens().Get<UISellerContext>()->object().GetInChildren<CarPartsPackCard>()->Minimize();
}
