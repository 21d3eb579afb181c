/*
 * Buys, sells, opens, refuels and fits things as a player would, then compares wallet, inventory
 * and owned cars with sums worked out by hand. The cases that need a game start from a Customer,
 * which holds the wallet, the inventory and the ids of the cars. Restart ends the game and starts
 * it again after the given number of seconds, so a check behind it reads what was saved and not
 * what was still in memory. The long random case at the end keeps its own books beside the game
 * and compares both after each step.
 */
#include "campaign/screens/WorldMapRootState.h"
#include "core/TimeTracker.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Customer.h"
#include "economy/Economy.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/CarTrade.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/ContainerUtils.h"
#include "economy/upgrades/SkipInfoProvider.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Random.h"
#include "garage/Garage.h"

TEST_CASE_FIXTURE(Customer, "a wallet neither overflows nor goes below nothing")
{
    // Only 5 coins fit below INT_MAX, so adding 100 stops at the limit and still reports success.
    wallet().SetSoft(INT_MAX - 5);
    CHECK(wallet().AddSoft(100));
    CHECK(wallet().totalSoft() == INT_MAX);
    wallet().SetHard(3);
    CHECK_FALSE(wallet().SubHard(4));
    // Zero is refused for gold, while the next line has zero coins accepted. A caller that reads
    // false as "too little money" must know that the two differ.
    CHECK_FALSE(wallet().SubHard(0));
    CHECK(wallet().SubSoft(0));
    CHECK_FALSE(wallet().Sub(CostType::Free, 1));
    // The 3 pieces of gold are still there, so none of the refused calls took a part of what it
    // asked for.
    CHECK(wallet().totalHard() == 3);
}

TEST_CASE_FIXTURE(Customer, "a car is bought once, and stays sold")
{
    // This has to come before the purchase, while pico is still the only car.
    CHECK(CarTrade::Sell(pico) == CarSaleRefusal::LastCar);
    ReachLevel(3);
    // One coin short: the 88'000 left from 100'000 further down put the price at 12'000.
    wallet().SetSoft(11'999);
    CHECK(CarTrade::Buy(kestrel) == CarPurchaseRefusal::NotEnoughSoft);
    wallet().SetSoft(100'000);
    // Money does not help here: with 100'000 in the wallet the refusal is still that the car has
    // no price.
    CHECK(CarTrade::Buy(vanta) == CarPurchaseRefusal::NoPrice);
    CHECK(CarTrade::Buy(kestrel) == CarPurchaseRefusal::None);
    CHECK(CarTrade::Buy(kestrel) == CarPurchaseRefusal::Owned);
    CHECK(CarSelection::GetRaceSelectedCarId() == kestrel);
    Restart(10);
    CHECK(wallet().totalSoft() == 88'000);
    CHECK(CarTrade::Sell(kestrel) == CarSaleRefusal::None);
    // The sold car was the one selected for races, so the selection has to move to a car that is
    // still owned.
    CHECK(CarSelection::GetRaceSelectedCarId() == pico);
    Restart(10);
    // 8'400 is 70 % of the 12'000 paid. The coins are read after a restart, so both the sale and
    // its proceeds must have been saved.
    CHECK(wallet().totalSoft() == 88'000 + 8'400);
    CHECK(CarServiceManager::GetOwnedCarIds() == std::vector{pico});
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Customer, "a weaker car that he gets does not take the place of the one he races")
{
    CarDelivery::Get().FastDeliveryCar(vanta);
    CarDelivery::Get().FastDeliveryCar(kestrel);
    // The last selected car and the car to race are two different answers: the first follows the
    // latest delivery, the second stays with vanta.
    CHECK(Economy::lastSelectedCarId() == kestrel);
    CHECK(CarSelection::GetRaceSelectedCarId() == vanta);
}

TEST_CASE_FIXTURE(Customer, "a car that an older profile has under way comes with the start")
{
    // With 9999 left on the timer and a start only one second later, the car cannot have come by
    // waiting. It is the start itself that hands it over and removes the timer, which then reads
    // -1.
    Service<TimeTracker>().SetupTimer("3CarDeliv", 9999);
    Restart(1);
    CHECK(CarServiceManager::IsCarOwned(bandit));
    CHECK(CarDelivery::GetDeliveryTimer(bandit) == -1);
}

TEST_CASE_FIXTURE(Customer, "drawings become a car, and those of no use coins")
{
    using Drawings = CarDrawingsAndPartsUtils;
    // Three drawings short of a full set, so that a find of five has to be split: three fill the
    // set, and the other two turn into their compensation.
    Give("car_drawing_4", Drawings::GetDrawingsMaxCount(vanta) - 3);
    CHECK(Drawings::GetCarForDrawings(vanta) == CarForDrawingsRefusal::NotCollected);
    const InventoryItems found = ContainerUtils::FilterContainerItem(InventoryUtils::Create("car_drawing_4", 5));
    REQUIRE(found.size() == 2);
    CHECK(found[0]->count == 3);
    CHECK(found[1]->count == 2 * Drawings::GetOwnedCarDrawingCompensation());
    inventory().AddItems(found);
    Give("car_drawing_4", 7);                          // as an event's prize, which brings all that the car needs
    CHECK(Drawings::GetCarForDrawings(vanta) == CarForDrawingsRefusal::None);          // at any level
    CHECK(CarServiceManager::IsCarOwned(vanta));
    // Read only now, so that whatever the split find has paid stays out of the sum for the seven
    // surplus drawings.
    const int64_t coins = wallet().totalSoft();
    // The set was full before the last seven came, and the car used up exactly one set. Seven are
    // left, and with the car owned they are of no use but as coins.
    CHECK(Drawings::ConvertAllOwnedOrExtraDrawingsToCash() == 7);
    CHECK(wallet().totalSoft() == coins + 7 * Drawings::GetOwnedCarDrawingCompensation());
    CHECK(inventory().items().empty());
    CHECK(CarTrade::CheckSale(vanta) == CarSaleRefusal::ForDrawings);
}

TEST_CASE_FIXTURE(Customer, "a container's bag goes on after a restart")
{
    Give("container_1", 12);                           // one pass: 6 x 300 coins, 3 x 600, 2 boosters, 2 units of fuel
    // Emptied after the containers are given, so that the total below is loot and nothing else.
    wallet().SetSoft(0);
    ContainerUtils::Open("container_1", 5);
    Restart(10);
    // Of 12 containers 5 are gone and 7 are left. Asking for 8 must give nothing and spend
    // nothing, or the next line could not open the 7 that complete the pass.
    CHECK(ContainerUtils::Open("container_1", 8).IsEmpty());
    ContainerUtils::Open("container_1", 7);
    // 6 x 300 and 3 x 600 make 3600. The sum comes out for sure only if the second opening goes on
    // where the first one stopped; a bag filled anew at the restart could give other loot.
    CHECK(wallet().totalSoft() == 3600);
    CHECK(inventory().GetCount(InventoryItemType::Booster) == 2);
    CHECK(inventory().GetCount("fuel") == 2);
    // The two boosters counted above must be held under ids of their own, not under this one from
    // the table.
    CHECK_FALSE(inventory().GetItem("booster_#"));
    CHECK_FALSE(inventory().GetItem("container_1"));
}

TEST_CASE_FIXTURE(Customer, "who has got endlessly many containers opens a thousand at once")
{
    constexpr int most = std::numeric_limits<int>::max();
    Give("container_1", most);
    CHECK(!ContainerUtils::Open("container_1", most).IsEmpty());
    // However many are asked for, one call spends 1000 at most, and the rest stays in the
    // inventory.
    CHECK(inventory().GetCount("container_1") == most - 1000);
}

TEST_CASE_FIXTURE(Customer, "a container that the table no longer has is not spent")
{
    // Added directly to the inventory, as an entry whose id has no row in the table. Opening
    // everything has to pass over it and leave its count alone.
    inventory().Add(InventoryUtils::CreateContainer("container_99"));
    ContainerUtils::SilentOpenAllContainerToInventory();
    CHECK(inventory().GetCount("container_99") == 1);
}

TEST_CASE_FIXTURE(Customer, "the game's own containers and cars pass the check of the tables")
{
    CHECK(GachaValidationTools::Validate());
    for (const InventoryMetaVask& row : BaseModel::QueryAll<InventoryMetaVask>())
        if (const InventoryItemPtr item = InventoryUtils::Create(row.stringId, 1))
            for (const std::string& words : {item->GetName(), item->GetDescription()})
            {
                INFO(row.stringId, " has no text for ", words);
                // A text that still begins with '#' is a key for which no words were found. Rows
                // from which no item can be made are skipped by the condition above.
                CHECK_FALSE(words.starts_with('#'));
            }
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        for (const std::string& key : {container.name, container.description, container.description + "_full"})
        {
            INFO(container.stringId, " has no text ", key);
            // Only visible containers need their three texts: name, description and the longer
            // description under the key with "_full".
            CHECK((!container.isVisible || LocDB::HasKey(key)));
        }
}

TEST_CASE("a bag follows the order of its items")
{
    IndexGenerator bag;
    bag.Init({{"common", 9}, {"rare", 1}});
    // The bag remembers its draws by position. "common" was at 0 with nine draws; in the new list
    // "rare" is at 0, so the bag must hold 0 just once. With the old positions kept, it would be
    // nine times.
    CHECK(bag.ActualizeOrInit({{"rare", 1}, {"common", 9}}));
    CHECK(std::ranges::count(bag.hits, 0) == 1);
}

TEST_CASE_FIXTURE(Customer, "fuel comes back while the game is closed")
{
    // Asks for the service at each use, so that no reference is carried across a Restart.
    const auto tank = []() -> FuelService& { return Service<FuelService>(); };
    const double period = tank().GetFuelAddPeriodInSeconds();
    // Brings the tank to exactly 1, whatever it held. After 2.5 periods two units have come back,
    // which makes 3, and half a period remains until the next.
    tank().ChangeFuel(1 - tank().currentFuel());
    Restart(2.5 * period);
    CHECK(tank().currentFuel() == 3);
    CHECK(tank().remainingTimeToRestoreNextFuel() == doctest::Approx(period / 2).epsilon(0.02));
    Give("fuel", 1);
    CHECK(tank().RestoreFuelFromInventory() == RefuelRefusal::None);
    CHECK(tank().RestoreFuelFromInventory() == RefuelRefusal::NoFuelItem);
    Restart(24 * 3600);
    CHECK(tank().isFuelFull());
    // A huge amount on top of a full tank must end at the allowed maximum and not wrap round into
    // a negative number.
    tank().ChangeFuel(INT_MAX);
    CHECK(tank().currentFuel() == GlobalParams::instance().fuelParams.maxAllowedCurFuel);
}

TEST_CASE_FIXTURE(Customer, "a booster is given back as it was paid")
{
    BoostersManager& boosters = Service<BoostersManager>();
    const auto [rpm, nitro, nitro2] = BoostersManager::GetOffer(StageType::Race);
    wallet().SetHard(20);
    Give("booster_rpm", 1);
    CHECK(boosters.TakeForFree(*nitro) == BoosterRefusal::NoneForFree);
    CHECK(boosters.Buy(*nitro) == BoosterRefusal::None);
    // Both nitro boosters are of one kind, and only one of a kind can be selected at a time.
    CHECK(boosters.Buy(*nitro2) == BoosterRefusal::SameKindSelected);
    CHECK(boosters.TakeForFree(*rpm) == BoosterRefusal::None);
    // Only the bought nitro has cost gold. The rpm booster came from the inventory, which is empty
    // now.
    CHECK(wallet().totalHard() == 20 - nitro->goldCost);
    CHECK(inventory().items().empty());
    boosters.ReturnAllSelectedBoosters();
    // Nitro has already been given back with the others. Cancelling it once more must not pay a
    // second time.
    boosters.Cancel(*nitro);
    CHECK(wallet().totalHard() == 20);
    CHECK(inventory().GetCount("booster_rpm") == 1);
}

TEST_CASE_FIXTURE(Customer, "boosters for a race that never began come back with the next start, as they were paid")
{
    const auto [rpm, nitro, nitro2] = BoostersManager::GetOffer(StageType::Race);
    wallet().SetHard(20);
    Give("booster_rpm", 1);
    CHECK(Service<BoostersManager>().TakeForFree(*rpm) == BoosterRefusal::None);
    CHECK(Service<BoostersManager>().Buy(*nitro) == BoosterRefusal::None);
    for (int start = 0; start < 2; ++start)            // the second one has nothing left to give back
    {
        Restart();
        // The choice made before the start was saved, so gold and item have to be back within a
        // second of play.
        Run(1);
        CHECK(wallet().totalHard() == 20);
        CHECK(inventory().GetCount("booster_rpm") == 1);
    }
}

TEST_CASE_FIXTURE(Customer, "a part that a mechanic is still fitting counts in the price of its car")
{
    wallet().SetSoft(1'000'000);
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    UpgradeService& upgrades = Service<UpgradeService>();
    upgrades.FastInstallUpgradeForCar(kestrel, UpgradeName::Turbo, 2);
    // Both figures are taken before the purchase: afterwards the sale value includes the new part,
    // and level 3 is no longer the next one to buy.
    const int before = CarTrade::GetSaleValue(kestrel).soft, price = upgrades.GetUpgradeCost(UpgradeName::Turbo, 3, kestrel);
    REQUIRE(BuyUpgrade(kestrel, UpgradeName::Turbo) == UpgradeRefusal::None);
    REQUIRE(upgrades.HasUpgradeInProcess(kestrel, UpgradeName::Turbo));
    // The value rises by 70 % of the part's price, though the part is not installed yet. One coin
    // of difference is allowed for rounding.
    CHECK(std::abs(CarTrade::GetSaleValue(kestrel).soft - before - 0.7 * price) <= 1);
}

TEST_CASE_FIXTURE(Customer, "who has sold his car sits in the garage's first of the others")
{
    for (const int carId : {kestrel, bandit, vanta})
        CarServiceManager::TrySetCarPurchased(carId, true);
    CarSelection::SetRaceSelectedCarId(pico);
    WorldMapRootState::OpenGarage();
    Run(0.5f);
    // Sold while the garage is open, where the cars have an order. Back on the map the selection
    // must be kestrel, not just any of the three that are left.
    CHECK(CarTrade::Sell(pico) == CarSaleRefusal::None);
    WorldMapRootState::OpenWorldMap();
    Run(0.5f);
    CHECK(CarSelection::GetRaceSelectedCarId() == kestrel);
}

TEST_CASE_FIXTURE(Customer, "thousands of deals at random, with restarts: nothing is paid and not got, nothing got twice")
{
    ReachLevel(15);
    // A fixed seed gives the same 8000 steps on each run, so a failure can be repeated.
    RandomSequence random(7);
    int64_t coins = wallet().totalSoft(), gold = wallet().totalHard();
    std::set<int> owned{pico};
    std::map<std::string, int> held;
    // Levels paid for by car and kind of part, whether they are installed by now or still being
    // fitted.
    std::map<std::pair<int, UpgradeName>, int> levelsPaid;
    int partsBought = 0, waitsSkipped = 0;
    for (int step = 0; step < 8000; ++step)
    {
        const UpgradeName kind = availableUpgradeNames[random.Next(11)];
        const int carId = std::array{pico, kestrel, bandit, vanta, 5}[size_t(random.Next(5))];
        const std::string container = "container_" + std::to_string(random.Next(10, 14));
        // The sale value and the next level are read before anything happens, since a sale or
        // purchase in this step would change them.
        const int choice = random.Next(800), value = CarTrade::GetSaleValue(carId).soft;
        const int level = Service<UpgradeService>().GetInstalledUpgradeLevel(carId, kind) + 1;
        // Of 800 choices, 0 restarts and 780 to 799 only let time pass; 650 to 779 skip a wait,
        // and 400 to 649 buy a part. Below that, 1 to 129 try to buy a car, and if refused try to
        // sell it, as do 130 to 259. A refused sale ends, like 260 to 340, in opening a container.
        // 341 to 399 give one.
        if (choice == 0 || choice >= 780)
        {
            if (choice == 0)
                Restart(random.Next(100'000));
            Later(random.Next(600));
            Run(1.1f);
            Type("rightShift");                        // or nobody would be there to do the rest
        }
        else if (choice >= 650)
        {
            UpgradeSkipInfoProvider wait(carId, kind, level);
            // The price is asked before the skip, because afterwards there is no wait left to
            // price.
            if (const int price = wait.CalculateSkipCost(); wait.ProcessSkipWithGold(price, wallet()))
                gold -= price, ++waitsSkipped;
        }
        else if (choice >= 400)
        {
            if (const int price = Service<UpgradeService>().GetUpgradeCost(kind, level, carId); BuyUpgrade(carId, kind) == UpgradeRefusal::None)
                coins -= price, ++levelsPaid[{carId, kind}], ++partsBought;
        }
        else if (choice < 130 && CarTrade::Buy(carId) == CarPurchaseRefusal::None)
        {
            REQUIRE(owned.insert(carId).second);
            coins -= BaseModel::GetById<PlayerCarMetaVask>(carId)->creditsCost;
        }
        else if (choice < 260 && CarTrade::Sell(carId) == CarSaleRefusal::None)
        {
            REQUIRE(owned.erase(carId) == 1);
            coins += value;
            // Parts go with the car. If it is bought again, its levels are counted from zero.
            std::erase_if(levelsPaid, [carId](const auto& paid) { return paid.first.first == carId; });
        }
        else if (choice > 340)
        {
            Give(container, 1);
            ++held[container];
        }
        else if (const GeneratedLoot loot = ContainerUtils::Open(container); !loot.IsEmpty())
        {
            // Goes below zero if a container could be opened that was never given or won.
            REQUIRE(--held[container] >= 0);
            for (const InventoryItemPtr& item : loot.GetItems())
                if (item->type == InventoryItemType::Soft)
                    coins += item->count;
                else if (item->type == InventoryItemType::Hard)
                    gold += item->count;
                else
                    held[item->stringId] += item->count;
        }
        const std::vector<int> cars = CarServiceManager::GetOwnedCarIds();
        REQUIRE(std::set(cars.begin(), cars.end()) == owned);
        REQUIRE(wallet().totalSoft() == coins);
        for (const auto& [id, count] : held)
            REQUIRE(inventory().GetCount(id) == count);
        REQUIRE(wallet().totalHard() == gold);
        UpgradeService& parts = Service<UpgradeService>();
        // The flag for a part in process adds 0 or 1, so installed levels plus that one must equal
        // the levels paid. A pair never seen before is created as 0 by the lookup, which is right
        // for a car without parts.
        REQUIRE(parts.GetInstalledUpgradeLevel(carId, kind) + parts.HasUpgradeInProcess(carId, kind) == levelsPaid[{carId, kind}]);
        // A mechanic is busy exactly as long as a part is being fitted, after skips, sales and
        // restarts too.
        REQUIRE(parts.GetMechanicsUsageInfo().used == parts.GetCarUpgradesCount(CarUpgradeState::InProcess));
    }
    CHECK(partsBought > 50);                           // or the run has shown little
    CHECK(waitsSkipped > 0);
    CHECK(errors == 0);
}
