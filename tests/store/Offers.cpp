// Special offers, their banners, and the seller in the garage.
#include "campaign/screens/WorldMapRootState.h"
#include "data/tuning/GlobalParams.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/CarTrade.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "store/PurchaseMetaInfo.h"
#include "store/Regular.h"
#include "store/SpecialOffers.h"
#include "store/StoreNotifications.h"

namespace
{
struct KnownOffers : Regular                           // those of these stories, whatever the table has by now
{
    static constexpr int firecrest = 12;

    explicit KnownOffers(DriverOptions options = {.autopilot = true}) : Regular(Known(std::move(options))) {}

    // The edit replaces whatever editTables the caller has set. Offers added to the table after
    // row 9 do not disturb the counts and the order expected below.
    static DriverOptions Known(DriverOptions options)
    {
        options.editTables = ForgetRowsAfter<SpecialOfferMeta, 9>;
        return options;
    }

    static void FitParts(int level)                    // of every kind, to the first car
    {
        for (const UpgradeName kind : availableUpgradeNames)
            Service<UpgradeService>().FastInstallUpgradeForCar(pico, kind, level);
    }
};
}

TEST_CASE_FIXTURE(KnownOffers, "all open Progress offers are in the shop, but only the latest is a banner")
{
    CHECK(!IsOnOffer("offer_car_2"));
    // The level alone does not open the offer; the stage has to be won as well.
    ReachLevel(7);
    CHECK(!IsOnOffer("offer_car_2"));                  // its stage is still to be won
    WinChapters(1);
    CHECK(IsOnOffer("offer_car_2"));
    // With false as the second argument just the offer whose turn it is as a banner counts. Both
    // cars are in the shop, but the later one holds that place.
    CHECK(!SpecialOffersManager::IsOfferAvailable(Product("offer_car_2"), false));
    CHECK(SpecialOffersManager::GetFirstReadyGroup()->GetActiveStoreItem() == &Product("offer_car_3"));

    // Counts how often each offer appears in six visits. Four are there each time; the purse and
    // the pit stop share one place, twice and four times, which makes six.
    std::map<const StoreItemMetaVask*, int> seen;
    for (int visit = 0; visit < 6; ++visit)
        for (const StoreItemMetaVask* item : ShopManager::GetStoreItems(StoreItemType::Special))
            ++seen[item];
    CHECK(seen == decltype(seen){{&Product("offer_car_2"), 6}, {&Product("offer_car_3"), 6}, {&Product("offer_vip"), 6},
                                 {&Product("offer_body_kit"), 6}, {&Product("offer_purse"), 2}, {&Product("offer_pit_stop"), 4}});

    Later(hour);
    const auto third = SpecialOffersPredictor::CalcOfferAvailabilityAccumulatedEstimate(Product("offer_car_5"));
    // The estimate adds up one wait after the other: 11 hours until the next change and 23 after
    // it, 34 in all. A change to either wait moves everything behind it.
    CHECK(third->estimate == 11 * hour + 23 * hour);
    CHECK(SpecialOffersPredictor::PredictFutureOffers().front().estimate == 12 * hour);

    // Owning the car ends its offer, and the place of the banner falls back to the earlier one
    // that is still open.
    CarServiceManager::TrySetCarPurchased(bandit, true);
    CHECK(!IsOnOffer("offer_car_3"));
    CHECK(SpecialOffersManager::IsOfferAvailable(Product("offer_car_2"), false));
}

TEST_CASE_FIXTURE(KnownOffers, "who has sold a car is not put before the offer that sells it for money")
{
    device = MenuDevice::Keys;
    ReachLevel(7);
    WinChapters(1);
    REQUIRE(IsOnOffer("offer_car_2"));
    // He gets the car without its offer, so that the offer can come back once the car is sold.
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    WorldMapRootState::OpenGarageCarViewSubState(kestrel);
    Run(0.6f);
    Use("sell");
    Use("ok");
    Run(0.6f);
    CHECK(Shown("specialOfferMini"));
    // The offer for money is on the screen, but the focus is on buying the car back in the
    // ordinary way. A further Enter must not lead to a payment.
    CHECK(Focus::Get() == Shown("buy"));
}

TEST_CASE_FIXTURE(KnownOffers, "who has bought a car by its offer is led to its parts, not to its sale")
{
    device = MenuDevice::Keys;
    ReachLevel(7);
    WinChapters(1);
    WorldMapRootState::OpenGarageCarViewSubState(kestrel);
    Run(0.6f);
    Use("specialOfferMini");
    Use("confirmPurchase");
    // A payment takes its time, so the thanks are waited for instead of being expected at once.
    REQUIRE(RunUntil([] { return Shown("UIModalWindowContext/ok"); }, 30));
    Use("UIModalWindowContext/ok");
    // First the sell button has to be there, or the focus on the upgrades would prove nothing.
    REQUIRE(Shown("sell"));
    CHECK(Focus::Get() == Shown("upgrades"));
}

TEST_CASE_FIXTURE(KnownOffers, "every offer gives what its card shows, and only those that are always there stay")
{
    ReachLevel(15);
    WinChapters(3, 3);
    wallet().SetHard(100);
    // All offers must be open before the first is bought, as each purchase below can close one.
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
        REQUIRE(SpecialOffersManager::IsOfferAvailable(*SpecialOffersManager::FindStoreItem(offer.shopItemId)));
    PlatformServices::answers().purchase = {};
    for (const char* name : {"offer_vip", "offer_car_2", "offer_car_3", "offer_car_5", "offer_car_9", "mechanic_pack", "offer_body_kit",
                             "offer_purse", "offer_pit_stop"})
    {
        INFO(std::string(name));
        const StoreItemMetaVask& item = Product(name);
        // Some offers take turns in one place, so he comes back up to six times until this one is
        // on the shelf.
        for (int visits = 0; visits < 6 && !Shown(item.storeItemId); ++visits)
            OpenShop(StoreItemType::Special);
        CHECK(Shown(item.storeItemId + "/discount"));
        // An offer that costs gold takes its price out first. With 100 in the purse, a price of 30
        // and a bonus of 5 he must end with 75; one for money leaves the 100 alone.
        const int coins = wallet().totalSoft(), gold = wallet().totalHard() - (item.costType == CostType::Gold ? item.costValue : 0);
        Use(item.storeItemId + "/itemPrice");
        Use("ok");
        CHECK(wallet().totalSoft() == coins + item.moneyBonus);
        CHECK(wallet().totalHard() == gold + item.goldBonus);
        CHECK(IsOnOffer(name) == !item.isOneTimerOffer);
    }
    // His first car and the four from the car offers.
    CHECK(CarServiceManager::GetOwnedCarIds().size() == 5);
    CHECK(VIPService::currentVIPLevel() == 2);
    // Even without the car its offer stays away: having been bought once is what counts, not what
    // stands in the garage.
    CarServiceManager::TrySetCarPurchased(kestrel, false);
    CHECK(!IsOnOffer("offer_car_2"));                  // it could not be bought again
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(KnownOffers, "the discount of an offer")
{
    // At the smallest packs a piece of gold costs 3.3 cents, and so do 1000 coins. The Kestrel costs 12 000.
    const auto kestrelWith = [](int coins, int gold, const char* product = "racing.offer_car_2")
    {
        return StoreItemMetaVask{.itemType = StoreItemType::Special, .storeItemId = product, .moneyBonus = coins, .goldBonus = gold,
                                 .bonusPercent = 7, .carId = kestrel};
    };
    // In the first row 88 000 coins and the car's 12 000 are worth $3.30, and 100 gold as much
    // again: 1.99 of 6.60 is 30 percent, so 70 are saved. In the second, 30 000 coins are worth
    // $0.99, and $1.99 is 101 percent above that, hence the minus. A product without a price falls
    // back on the item's own bonusPercent.
    const struct { const char* name; StoreItemMetaVask item; int percent; } cases[] = {
        {"worth $6.60 for $1.99",        kestrelWith(88'000, 100),      70},
        {"dearer than its parts",        kestrelWith(18'000, 0),        -101},
        {"a car without a price",        kestrelWith(0, 0, "unknown"),  7},
        {"a mechanic's own",             Product("mechanic_pack"),      50},
        {"anything else",                Product("offer_purse"),        30},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        CHECK(SpecialOffersManager::CalcDiscountPercent(c.item) == c.percent);
    }
}

TEST_CASE_FIXTURE(KnownOffers, "banners come as the rests of their categories allow")
{
    // Waits, has the offers looked at again and gives a banner four seconds to come. It returns
    // the name on it, or an empty text if there was none, and closes it so that the next call
    // starts with a free screen.
    const auto banner = [this](int64_t wait = 0)
    {
        Later(double(wait));
        SpecialOffersManager::RefreshOffers();         // as each win does
        Run(4);
        const std::string words = Words("offerWindow/itemName");
        if (!words.empty())
            Use("notNow");
        return words;
    };
    GlobalParams::current.specOffers = {};             // the driver has seen to it that none comes
    ReachLevel(5);
    // The new level would otherwise bring a window of its own and keep the banner from coming.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    CHECK(banner() == "");                             // he has yet to win the third stage
    WinSampleStages(5);
    Restart();                                         // each win has looked at the offers, too
    GlobalParams::current.specOffers = {};
    // Three calls without a wait: each category may show one, then both rest. After 421 the
    // Kestrel is due again, while the mechanic still rests.
    CHECK(banner() == "Kestrel, ready to race");
    CHECK(banner() == "One more for the crew");
    CHECK(banner() == "");
    CHECK(banner(421) == "Kestrel, ready to race");
    CHECK(banner() == "");
    // The same rules hold on the campaign map; a banner is not bound to the page on which the last
    // one came.
    Use("story");
    REQUIRE(IsOpen("UICampaignMapContext"));
    CHECK(banner(901) == "Kestrel, ready to race");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(KnownOffers, "the seller comes whenever a price is too high")
{
    Service<SalesService>().interrupts = true;
    Use("garage");
    Run(1);
    // Twice, because the seller has no rest as banners do: a second price that is too high brings
    // him back at once.
    for (int time = 0; time < 2; ++time)
    {
        wallet().SetHard(0);
        GlobalEventSystem<ShowingSomeCostEvent>::Raise({20, StoreItemType::Hard, true, SellerShowingType::Right});
        CHECK(RunUntil([] { return Shown("cashCard"); }, 3));
        // He leaves by himself within eight seconds. Were he still there, the second round would
        // take the old card for a new one.
        Run(8);
        CHECK(!Shown("cashCard"));
    }
}

TEST_CASE("without a server only an offer for gold comes as a banner, and it can be bought")
{
    KnownOffers game({.offline = true});
    Regular::ReachLevel(5);
    Regular::WinStages(5);
    game.wallet().SetHard(20);
    GlobalParams::current.specOffers = {};
    // Stage and level would be enough, but what is open now costs real money and cannot be paid
    // without a server.
    CHECK(!SpecialOffersManager::GetFirstReadyGroup());
    // Given directly, without the store. It clears one offer out of the way, as the car below does
    // with another.
    ShopManager::OnBoughtItem({&Regular::Product("offer_vip")});
    CarServiceManager::TrySetCarPurchased(Regular::kestrel, true);     // now the body kit's group is the latest
    game.Run(4);
    game.Use("racing.offer_body_kit/itemPrice");
    game.Use("ok");
    CHECK(!Game::IsOpen("UISpecialOfferBannerContext"));
    CHECK(SpecialOffersManager::IsOfferIsAlreadyOwned(Regular::Product("offer_body_kit")));
    CHECK(game.errors == 0);
}

TEST_CASE_FIXTURE(KnownOffers, "the seller brings coins for a part that is too dear, and then a pack of parts, with one device")
{
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    Service<SalesService>().interrupts = true;
    // No coins makes the part too dear, and ten gold is enough for the seller's coins.
    wallet().SetSoft(0);
    wallet().SetHard(10);
    Use("garage");
    Run(1);
    Use("upgrades");
    Run(1);
    // The seller's card has come, yet the focus stays on the part that he was looking at.
    CHECK(Focus::Get() == Shown("card-Turbo"));
    Use("cashCard/itemPrice");
    Use("ok");
    CHECK(wallet().totalSoft() == 10'000);
    GoBack();

    // With every kind at level 2 the seller's next pack is that for level 3.
    FitParts(2);
    Use("upgrades");
    Run(1);
    CHECK(Says("acceptPack", "was $4.42"));
    // Declining does not end the offer, it makes it small. From there it can be opened again and
    // bought.
    Use("declinePack");
    Use("minimized");
    Use("acceptPack");
    Use("confirmPurchase");
    Use("ok");
    // What the pack has given, and that it is used up, must be in the saved game.
    Restart();
    for (const UpgradeName kind : availableUpgradeNames)
        CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(pico, kind) == 3);
    CHECK(Record<SalesSaveData>().IsCarPartsPackExpired(pico, 3));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(KnownOffers, "the seller's pack goes when he fits its parts himself")
{
    Service<SalesService>().interrupts = true;
    FitParts(2);
    Use("garage");
    Run(1);
    Use("upgrades");
    Run(2);
    Use("declinePack");
    REQUIRE(Shown("minimized"));
    // With all parts at level 3 the pack has nothing left to give, so its small form must go
    // without being touched.
    FitParts(3);
    Run(2);
    CHECK(!Shown("minimized"));
}

TEST_CASE_FIXTURE(KnownOffers, "the pack of the next level follows one that he has not declined")
{
    Service<SalesService>().interrupts = true;
    FitParts(2);
    Use("garage");
    Run(1);
    Use("upgrades");
    // Waits until the button can be pressed, not merely seen, as the seller needs a moment to come
    // in.
    REQUIRE(RunUntil([] { return CanBePressed("acceptPack"); }, 5));
    SUBCASE("he buys it")
    {
        // Marks a payment as already made. Otherwise the gift for the first one would open over
        // the seller.
        Record<IapStoreSaveData>().OnBuyedForRealMoney();              // before, so this one brings no gift
        Use("acceptPack");
        Use("confirmPurchase");
        Use("ok");
    }
    SUBCASE("he fits its parts himself")
    {
        FitParts(3);
        // FitParts works behind the seller's back, so he is told to look again.
        Service<SalesService>().CheckCarPartsOffer(pico);
    }
    Run(4);
    CHECK(Says("packContents", "4"));
    // The next pack comes at full size: only one that was declined is made small.
    CHECK(CanBePressed("acceptPack"));
}

TEST_CASE_FIXTURE(KnownOffers, "a part that gets ready while he looks at the garage's other pages brings no offer over them")
{
    Service<SalesService>().interrupts = true;
    Use("garage");
    Run(1);
    // Both pages lie over the car's own. The offer is found while he is there, has to wait, and
    // must come within three seconds once he is back.
    for (const char* page : {"mechanicsButton", "carList"})
    {
        CAPTURE(page);
        Use(page);
        Run(1);
        FitParts(2);
        Service<SalesService>().CheckCarPartsOffer(pico);
        Run(4);
        CHECK(!CanBePressed("acceptPack"));
        GoBack();
        CHECK(RunUntil([] { return CanBePressed("acceptPack"); }, 3));
        // The pack is up by now. The second page has to begin without it, or its first check would
        // fail on the old one.
        GlobalEventSystem<HidingCarUpgradesEvent>::Raise({});
    }
}

TEST_CASE_FIXTURE(KnownOffers, "a pack of parts is offered for one day, once for each car and level")
{
    SalesService& sales = Service<SalesService>();
    sales.interrupts = true;
    Use("garage");
    Run(1);
    std::string found;
    const Subscription seller = sales.CarPartsPackOfferFoundEvent.Subscribe([&found](const CarPartsPackOffer& offer)
    {
        // Whole hours, rounded down: after half an hour 23.5 are left, which reads as 23.
        found = fmt::format("{} for {}h", offer.packLevel, Service<TimeTracker>().GetTimeLeft(offer.timerName) / hour);
    });
    // The pack is one level above the parts. Level 1 brings none yet, and 5 has nothing above it.
    // The third step finds the same offer running on, not a new day; after a day level 3 is over
    // for good, and only better parts bring the next pack.
    const struct { int partsLevel; int64_t wait; const char* found; } steps[] = {
        {1, 0, ""}, {2, 0, "3 for 24h"}, {2, hour / 2, "3 for 23h"}, {2, day, ""}, {3, 0, "4 for 24h"}, {4, 0, "5 for 24h"}, {5, 0, ""},
    };
    for (const auto& step : steps)
    {
        Later(double(step.wait));
        FitParts(step.partsLevel);
        found.clear();
        sales.CheckCarPartsOffer(pico);
        CHECK(found == step.found);
    }
    // A pack is refused for a car that he does not own, and also if the text about the purchase
    // cannot be read.
    CHECK(!SalesService::CarUpgradesPackPurchased({&Product("car_upgrades_pack_4"), PurchaseMetaInfo::Create(bandit)}));
    CHECK(!SalesService::CarUpgradesPackPurchased({&Product("car_upgrades_pack_4"), "{"}));
}

TEST_CASE_FIXTURE(KnownOffers, "a pack costs more where its parts do, but an offer grows no dearer while it runs")
{
    SalesService& sales = Service<SalesService>();
    sales.interrupts = true;
    std::string price;
    const Subscription seller = sales.CarPartsPackOfferFoundEvent.Subscribe([&](const CarPartsPackOffer& offer) { price = offer.priceString; });
    // Returns the price last announced. If the seller found no offer, that would still be the one
    // of the call before, so each use here expects a price of its own.
    const auto offerTo = [&](int carId)
    {
        CarServiceManager::TrySetCarPurchased(carId, true);
        for (const UpgradeName kind : availableUpgradeNames)
            Service<UpgradeService>().FastInstallUpgradeForCar(carId, kind, 3);
        WorldMapRootState::OpenGarageCarViewSubState(carId);
        Run(1);
        sales.CheckCarPartsOffer(carId);
        return price;
    };
    SUBCASE("by what they cost")
    {
        CHECK(offerTo(pico) == "$3.99");
        CHECK(offerTo(firecrest) == "$15.99");
        // Two parts are fitted while the offer is running: it may get cheaper, and does.
        for (const UpgradeName kind : {UpgradeName::Turbo, UpgradeName::PistonBlock})
            Service<UpgradeService>().FastInstallUpgradeForCar(firecrest, kind, 4);
        sales.CheckCarPartsOffer(firecrest);
        CHECK(price == "$11.99");                      // two of eleven parts less, and not a quarter of the price
        CHECK(SalesService::CarUpgradesPackPurchased({&Product("car_upgrades_pack_4_dear"), PurchaseMetaInfo::Create(firecrest)}));
        // Paying the lower price must not cost him what he had: the parts fitted before stay at
        // level 4.
        CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(firecrest, UpgradeName::Turbo) == 4);
    }
    SUBCASE("one that began before there was a dearer one")
    {
        // A timer without a note of which pack it was for, as an offer would leave that began when
        // there was one price. It keeps the ordinary $3.99, although this car's parts would now
        // call for $15.99.
        Service<TimeTracker>().SetupTimer(SalesService::MakeTimerName(firecrest, 4), day);
        CHECK(offerTo(firecrest) == "$3.99");
        Restart();
        // The product is noted beside the timer, so the price holds after a restart as well.
        CHECK(Record<SalesSaveData>().GetOfferedPack(SalesService::MakeTimerName(firecrest, 4), "") == "racing.car_upgrades_pack_4");
    }
}

TEST_CASE_FIXTURE(KnownOffers, "the parts of a pack are not bought back with the car, and a part under way is paid back")
{
    UpgradeService& upgrades = Service<UpgradeService>();
    CarServiceManager::TrySetCarPurchased(bandit, true);
    upgrades.FastInstallUpgradeForCar(bandit, UpgradeName::Wheels, 1);
    // Both are taken down before the pack is given, as it may change neither the value of the car
    // nor the coins.
    const int worth = CarTrade::GetSaleValue(bandit).soft, coins = MoneyManager::main().totalSoft();
    SUBCASE("all stands still") {}
    SUBCASE("a mechanic is at work")
    {
        // The million makes sure that he can pay, and goes again afterwards, so the price of the
        // part is all that is missing. Say he has 500 and it costs 300: he is left with 200, and
        // the pack has to pay 300 back.
        MoneyManager::main().AddSoft(1'000'000);
        const int before = MoneyManager::main().totalSoft();
        REQUIRE(BuyUpgrade(bandit, UpgradeName::Turbo) == UpgradeRefusal::None);
        REQUIRE(MoneyManager::main().totalSoft() < before);
        MoneyManager::main().SubSoft(1'000'000);
    }
    CHECK(SalesService::CarUpgradesPackPurchased({&Product("car_upgrades_pack_4"), PurchaseMetaInfo::Create(bandit)}));
    CHECK(upgrades.GetInstalledUpgradeLevel(bandit, UpgradeName::Turbo) == 4);
    CHECK(MoneyManager::main().totalSoft() == coins);
    // Parts from a pack do not raise what the car sells for; otherwise they could be turned into
    // coins.
    CHECK(CarTrade::GetSaleValue(bandit).soft == worth);
    CHECK(CarTrade::Sell(bandit) == CarSaleRefusal::None);
    // The sale also clears the record of what was given, so that it does not lower the value of
    // the same car bought again.
    CHECK(Record<PlayerCarsSaveData>().GetCarPrefs(bandit, true)->givenPartsWorth == 0);
}

TEST_CASE_FIXTURE(KnownOffers, "the offers button teases only when there is more than one offer, and then rests for its time")
{
    Service<SalesService>().interrupts = true;
    const auto isTeasing = [] { return Shown("teaser") != nullptr; };
    // At the start there are too few offers to tease with, and 35 seconds pass without one. Later
    // the same time is enough.
    CHECK(!RunUntil(isTeasing, 35));
    ReachLevel(3);
    WinStages(5);
    GlobalParams::current.specOffers.buttonBannerShowWaitingTime = 60;
    CHECK(RunUntil(isTeasing, 35));
    // The seller's banner takes the teaser away and the rest of 60 begins: nothing for 55 seconds,
    // then again within the next 15.
    GlobalEventSystem<ShowingSellerBannerEvent>::Raise({"BANNER_CASH_OFFER"});
    CHECK(!RunUntil(isTeasing, 55));
    CHECK(RunUntil(isTeasing, 15));
    Use("toOffers");
    CHECK(Shown("racing.offer_car_2"));
}
