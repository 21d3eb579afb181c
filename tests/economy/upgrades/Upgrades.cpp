// Parts are bought, waited for and felt in the real game.
#include "campaign/StageMetaWrapper.h"
#include "carmodel/CarFactory.h"
#include "core/GameSpace.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/CarTrade.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/SkipInfoProvider.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "flow/Game.h"
#include "garage/Garage.h"
#include "data/records/StageRecords.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"
#include "store/StoreEvents.h"

namespace
{
constexpr int starter = CarSelectionSaveData::STARTER_CAR_ID;
constexpr UpgradeName turbo = UpgradeName::Turbo;

// Fixture that starts a game with 1'000'000 coins, 100 gold and the starter car at level 3 in each
// available kind, so level 4 is the next part and costs both coins and time.
struct Workshop : Game
{
    Workshop()
    {
        MoneyManager::main().SetSoft(1'000'000);
        MoneyManager::main().SetHard(100);
        for (const UpgradeName kind : availableUpgradeNames)               // so that the next level of each takes minutes
            upgrades().FastInstallUpgradeForCar(starter, kind, 3);
    }

    static UpgradeService& upgrades() { return Service<UpgradeService>(); }
    static int Level(UpgradeName kind, int car = starter) { return upgrades().GetInstalledUpgradeLevel(car, kind); }
    static int Coins() { return MoneyManager::main().totalSoft(); }

    // Remembers the stage and the car before loading, since LoadRace is given neither of them.
    // Ends the test if play has not begun within the limit of 8; the car returned belongs to the
    // running race.
    PlayerCar& StartRace()
    {
        RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(*BaseModel::GetById<StageMetaVask>(500001)), CampaignsIds::STORY);
        CarSelection::SetRaceSelectedCarId(starter);
        LoadRace();
        REQUIRE(RunUntil<RacePlayState>(8));
        return *RaceGameCtx::SafeGetPlayerCar();
    }
};

// An event's own garage: one car, and no waiting.
struct EventRules : UpgradeServiceMain
{
    PlayerCarPrefs car;

    int GetActualSetupTime(int) const override { return 0; }
    PlayerCarPrefs& GetCarPrefs(int carId) override { return car.Init(carId), car; }
};
}

TEST_CASE_FIXTURE(Workshop, "a part is paid once, takes its time also with the game closed, and then counts")
{
    // Read before the purchase, as the later checks compare with them. The price is that of level
    // 4, the one BuyUpgrade picks after the installed 3.
    const int coins = Coins(), price = upgrades().GetUpgradeCost(turbo, 4, starter), rating = upgrades().GetOveralCarRating(starter);
    REQUIRE(BuyUpgrade(starter, turbo) == UpgradeRefusal::None);
    CHECK(BuyUpgrade(starter, turbo) == UpgradeRefusal::AlreadyUnderWay);
    const float wait = upgrades().GetSetupTimer(starter, turbo);
    // Keeps wait - 20 well above zero: with a wait of 60, 40 seconds pass before the restart and
    // 20 are left, so the part must not be in yet.
    REQUIRE(wait > 30);

    Later(wait - 20);
    Restart();
    Run(1.1f);
    CHECK(Level(turbo) == 3);
    CHECK(upgrades().GetOveralCarRating(starter) == rating);
    CHECK(upgrades().GetMechanicsUsageInfo().used == 1);

    std::string heard;
    // One string takes both reports, so the check below proves that each comes once and that the
    // global event goes out before the service's own.
    const Subscription bus = GlobalEventSystem<UpgradeInstalledEvent>::Subscribe([&heard](auto&) { heard += "bus "; });
    const Subscription own = upgrades().UpgradeInstalledEvent.Subscribe([&heard](int, UpgradeName, int) { heard += "service"; });
    Later(20);
    Run(1.1f);
    CHECK(heard == "bus service");
    // A second restart, so the level is read back from what was saved and not from memory.
    Restart();
    CHECK(Level(turbo) == 4);
    CHECK(upgrades().GetOveralCarRating(starter) == rating + UpgradeService::GetUpgradeByLevel(turbo, 4)->upgradeMeta()->rating);
    CHECK(upgrades().GetMechanicsUsageInfo().used == 0);
    CHECK(Coins() == coins - price);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Workshop, "a refused part costs nothing and changes nothing")
{
    // Each subcase is a separate run of this body: it brings about one reason for refusal, and the
    // checks at the end are shared.
    int car = starter;
    UpgradeRefusal expected{};
    SUBCASE("another's car") { car = 5, expected = UpgradeRefusal::CarNotOwned; }
    SUBCASE("the best is installed")
    {
        upgrades().InstallAllUpgradeForCar(starter);
        expected = UpgradeRefusal::NoSuchPart;
    }
    SUBCASE("a coin short")
    {
        MoneyManager::main().SetSoft(upgrades().GetUpgradeCost(turbo, 4, starter) - 1);
        expected = UpgradeRefusal::NotEnoughCoins;
    }
    SUBCASE("all mechanics are busy, also after a restart")
    {
        // Turbo is left out, or the answer would be AlreadyUnderWay. The results are not checked,
        // because purchases after the last free mechanic are refused themselves.
        for (const UpgradeName kind : availableUpgradeNames)
            if (kind != turbo)
                BuyUpgrade(starter, kind);
        Restart();
        expected = UpgradeRefusal::NoFreeMechanic;
    }
    // Taken after the subcase has done its work, so coins it spent or took away do not count as
    // the cost of the refused purchase.
    const int coins = Coins(), level = Level(turbo, car);
    CHECK(BuyUpgrade(car, turbo) == expected);
    CHECK(Coins() == coins);
    CHECK(Level(turbo, car) == level);
    CHECK_FALSE(upgrades().HasUpgradeInProcess(car, turbo));
}

TEST_CASE_FIXTURE(Workshop, "a wait is shortened")
{
    REQUIRE(BuyUpgrade(starter, turbo) == UpgradeRefusal::None);
    const float wait = upgrades().GetSetupTimer(starter, turbo);
    IGameMoney& wallet = MoneyManager::main();
    UpgradeSkipInfoProvider skip(starter, turbo, 4);
    SUBCASE("by gold, once")
    {
        const int price = skip.CalculateSkipCost();
        REQUIRE(price > 0);
        // One more than the 100 in the wallet. This refusal and the one after the skip must take
        // nothing, or the balance would not be 100 - price.
        CHECK_FALSE(skip.ProcessSkipWithGold(101, wallet));
        CHECK(skip.ProcessSkipWithGold(price, wallet));
        CHECK_FALSE(skip.ProcessSkipWithGold(price, wallet));
        CHECK(wallet.totalHard() == 100 - price);
    }
    SUBCASE("by adverts")
    {
        upgrades().SkipTimeForUpgradeInProcess(starter, turbo, wait - 5);
        CHECK(upgrades().GetSetupTimer(starter, turbo) == 5);
        // Far more than the 5 seconds left: the surplus is dropped and the part is finished.
        upgrades().SkipTimeForUpgradeInProcess(starter, turbo, 900);
    }
    SUBCASE("by a VIP level: what has passed stays passed")
    {
        VIPLevelsMetaVask half;
        half.upgradeDeliveryBoost = 50;
        Later(10);
        // The boost halves the whole wait, not the rest of it: with a wait of 60 and 10 passed, 30
        // - 10 = 20 are left, not 25.
        GlobalEventSystem<VIPLevelChangedEvent>::Raise({&half, nullptr});
        CHECK(upgrades().GetSetupTimer(starter, turbo) == doctest::Approx(wait / 2 - 10).epsilon(0.02));
        Later(wait / 2);
        Run(1.1f);
    }
    SUBCASE("by a timer that is gone")
    {
        // With no timer left to run out, the part counts as finished instead of holding its
        // mechanic for ever.
        Service<TimeTracker>().RemoveTimer(UpgradeService::MakeTimerName(starter, turbo, 4));
        Run(1.1f);
    }
    CHECK(Level(turbo) == 4);
    CHECK(upgrades().GetMechanicsUsageInfo().used == 0);
}

TEST_CASE("the price of not waiting")
{
    const SkipNode nodes[] = {{0, 1}, {3600, 20}, {86400, 200}};
    // Between two nodes the price runs in a straight line and is rounded up: 1 second gives 1 + 19
    // / 3600 = 1.005, so 2, and 1800 give 10.5, so 11. Times of zero or less, or beyond the last
    // node, cost 0.
    const struct { float seconds; int gold; } cases[] = {{-1, 0}, {0, 0}, {1, 2}, {1800, 11}, {3600, 20}, {86400, 200}, {90000, 0}};
    for (const auto& c : cases)
        CHECK_MESSAGE(SkipFunction::CalculateSkipCost(c.seconds, nodes) == c.gold, c.seconds);
    CHECK(SkipFunction::CalculateSkipCost(10, std::span(nodes, 1)) == 0);
}

TEST_CASE_FIXTURE(Workshop, "prices are cut to whole coins, then raised to fifties")
{
    struct Priced : UpgradeServiceMain
    {
        float multiplier = 1;
        int cost = 0;

        float GetCarUpgradeCostMultiplier(std::optional<int>) const override { return multiplier; }
        int GetUpgradeCost(const IUpgrade*) const override { return cost; }
    } rules;
    upgrades().timedEvent = &rules;
    // 1000 * 1.0005 = 1000.5 is cut to 1000 and stays there; raising it first would give 1050. The
    // last case would be 18 billion, too much for an int, and must come out at 2 billion rather
    // than wrap.
    const struct { int cost; float multiplier; int price; } cases[] = {
        {1000, 1.13f, 1150}, {1150, 1, 1150}, {1234, 1, 1250}, {1000, 1.0005f, 1000}, {0, 2, 0}, {2'000'000'000, 9, 2'000'000'000}};
    for (const auto& c : cases)
    {
        rules.cost = c.cost, rules.multiplier = c.multiplier;
        CHECK(upgrades().GetUpgradeCost(GameSpaceType::TimedEvent, UpgradeService::GetUpgradeByLevel(turbo, 1), starter) == c.price);
    }
    // The rules die with this body while the service outlives it, so the pointer has to go first.
    upgrades().timedEvent = nullptr;
}

TEST_CASE_FIXTURE(Workshop, "an event's part leaves the main garage and its mechanics alone")
{
    Statistics::SetCarUnlocked(starter);               // as for a car that was bought
    REQUIRE(BuyUpgrade(starter, turbo) == UpgradeRefusal::None);
    EventRules event;
    upgrades().timedEvent = &event;
    GameSpace::SetSpace(GameSpaceType::TimedEvent);
    CHECK(upgrades().SetUpgradeInProcess(starter, UpgradeName::Ecu, 5, 0));
    CHECK(upgrades().SetUpgradeInProcess(starter, turbo, 4, 0));           // the very part that is under way at home
    CHECK(Level(UpgradeName::Ecu) == 5);
    CHECK(upgrades().GetMechanicsUsageInfo().used == 1);
    // The space changes back before the rules are withdrawn, so the event space is never current
    // without rules.
    GameSpace::SetSpace(GameSpaceType::Main);
    upgrades().timedEvent = nullptr;
    Restart();
    CHECK(Level(UpgradeName::Ecu) == 3);
    CHECK(Level(turbo) == 3);
    CHECK(upgrades().GetMechanicsUsageInfo().used == 1);
}

TEST_CASE_FIXTURE(Workshop, "a mechanic who has worked for free stays when others have to pay for him")
{
    REQUIRE(BuyUpgrade(starter, turbo) == UpgradeRefusal::None);
    upgrades().FreeAllMechanicsByCar(starter);
    Restart();
    for (const int id : {1, 2})
    {
        // GetById hands out the shared record itself, so the price is changed in place and put
        // back at the end of each round; a failed CHECK does not skip that, a REQUIRE would.
        CostType& cost = const_cast<CarMechanicMetaVask*>(BaseModel::GetById<CarMechanicMetaVask>(id))->costType;
        const CostType free = std::exchange(cost, CostType::RealMoney);
        // Mechanic 1 did the turbo while he was free and is kept; mechanic 2 never worked, so his
        // new price applies.
        CHECK(upgrades().IsMechanicOwned(id) == (id == 1));
        cost = free;
    }
}

TEST_CASE_FIXTURE(Workshop, "a sold car frees its mechanic, and comes back without parts")
{
    constexpr int second = 37;
    CarServiceManager::TrySetCarPurchased(second, true);
    upgrades().FastInstallUpgradeForCar(second, turbo, 3);
    REQUIRE(BuyUpgrade(second, turbo) == UpgradeRefusal::None);
    REQUIRE(CarTrade::Sell(second) == CarSaleRefusal::None);
    CHECK(upgrades().GetMechanicsUsageInfo().used == 0);
    Restart();
    CarServiceManager::TrySetCarPurchased(second, true);
    // The base rating leaves no room for the level 3 turbo or the unfinished part to have come
    // back.
    CHECK(upgrades().GetOveralCarRating(second) == UpgradeService::GetBaseCarRating(second));
}

TEST_CASE_FIXTURE(Workshop, "the race car has its parts; one that falls due in the race waits for its end")
{
    REQUIRE(BuyUpgrade(starter, turbo) == UpgradeRefusal::None);
    PlayerCar& car = StartRace();
    const CarSpecs tuned = upgrades().GetCarSpecs(&car, starter);
    // Level 2 throughout against the level 3 of the player's own car, so each figure must differ;
    // accel100 is the one that falls as parts get better.
    const PlayerCarAdvancedSpawnParams lent{.upgradesLevel = 2};
    const CarSpecs weaker = upgrades().GetCarSpecs(CarFactory::CreatePlayerCar(starter, &lent), starter);
    CHECK(tuned.horsePower > weaker.horsePower);
    CHECK(tuned.accel100 < weaker.accel100);
    CHECK(tuned.sideAccel > weaker.sideAccel);

    Service<TimeTracker>().SetupTimer(UpgradeService::MakeTimerName(starter, turbo, 4), 0);
    Run(2);
    CHECK(Level(turbo) == 3);
    LeaveRace();
    CHECK(RunUntil([] { return Level(turbo) == 4; }, 3));
}

TEST_CASE_FIXTURE(Workshop, "a part that is tried on shows in the figures and leaves nothing behind")
{
    PlayerCar& car = StartRace();
    DynamicModelManager::Get<CarSelection>()->visibleCar = car;
    const CarSpecs before = upgrades().GetCarSpecs(&car, starter);

    const CarSpecs tried = upgrades().UpdateCarSpecsForPreview(starter, turbo, 5);
    CHECK(tried.horsePower > before.horsePower);
    CHECK(tried.rating > before.rating);
    // The preview is still on here: the installed rating and the current figures must not pick it
    // up.
    CHECK(upgrades().GetOveralCarRating(starter) == before.rating);
    CHECK(upgrades().GetSelectedCarCurrentSpecs(&car, starter).horsePower == before.horsePower);
    upgrades().ResetPreview();
    CHECK(upgrades().UpdateCarSpecsFullForPreview(starter, 5).rating == upgrades().GetMaxCarRating(starter));
    CHECK(upgrades().GetCarSpecs(&car, starter, true).horsePower == before.horsePower);
    CHECK(Level(turbo) == 3);
}

TEST_CASE_FIXTURE(Workshop, "parts that come within reach are told of once")
{
    MoneyManager::main().SetSoft(0);
    NewUpgradesDetector detector(1, true);
    int told = 0;
    const Subscription news = detector.NewUpgradesAvailableEvent.Subscribe([&told](auto&, int count) { told += count; });
    detector.CheckNewUpgrades();
    CHECK_FALSE(UpgradeUtils::HasNewUpgrades(starter));
    MoneyManager::main().SetSoft(1'000'000);
    detector.CheckNewUpgrades();
    CHECK(told == 2);                                  // no more for one car at a time
    // Two per look could make 22 by the end; stopping at 11 shows that no part is told of twice.
    for (int look = 0; look < 10; ++look)
        detector.CheckNewUpgrades();
    CHECK(told == 11);
}
