// An engineer has taken a record out of its table, or changed it, and players come who own what it described.
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "economy/Customer.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/Garage.h"
#include "race/Race.h"
#include "raceui/RaceStates.h"

namespace
{
struct Veteran : Customer
{
    // Static, because the hook goes to the Customer constructor before any member of Veteran
    // exists. The hook looks here each time it runs, so a test sets the edit first and restarts
    // afterwards; while this is empty the tables stay as they are.
    static inline std::function<void()> s_takeOut;

    Veteran() : Customer({.editTables = [] { s_takeOut ? s_takeOut() : void(); }}) {}
    // The function outlives the test, and would otherwise edit the tables of the next player too.
    ~Veteran() { s_takeOut = nullptr; }

    template<class T>
    void ComeBackWithout(int id)                       // 0: all is there again
    {
        // The id is captured by value, since the function stays in s_takeOut after this method has
        // returned.
        s_takeOut = [id]
        {
            std::vector<T> rows = TableOf<T>().GetItems();
            // A positive id must remove exactly one row and 0 none, so a test cannot pass because
            // its record was never in the table.
            REQUIRE(std::erase_if(rows, [id](const T& row) { return row.id() == id; }) == (id > 0));
            TableOf<T>().Fill(std::move(rows));
        };
        Restart();
        Run(1);
    }
};
}

TEST_CASE_FIXTURE(Veteran, "a car whose paint is gone wears its usual one")
{
    Record<PlayerCarsSaveData>().GetCarPrefs(pico, true)->SetCustomColor(CarUtils::GetColorMeta(11));
    Record<PlayerCarsSaveData>().Save();
    const int usual = CarUtils::GetCarMetaVask(pico)->defaultColorId;
    for (const auto& [missing, worn] : {std::pair(11, usual), {0, 11}})
    {
        ComeBackWithout<CarColorMetaVask>(missing);
        CHECK(CarUtils::GetColorIdForSavedCar(pico) == worn);
        CHECK(CarUtils::GetColorMetaForSavedCar(pico)->id() == worn);
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Veteran, "who drove a car that is gone has the best of his others, and that one too when it comes back")
{
    for (const int car : {kestrel, bandit})
        CarServiceManager::TrySetCarPurchased(car, true);
    Service<UpgradeService>().InstallAllUpgradeForCar(bandit);
    CarSelection::SetRaceSelectedCarId(bandit);
    ComeBackWithout<PlayerCarMetaVask>(bandit);
    CHECK(CarSelection::GetRaceSelectedCarId() == kestrel);
    // The garage is opened while the car is missing, so that its own choice of car is tested
    // besides the one for the race.
    Press("garage");
    Run(1);
    CHECK(CarSelection::Get().currentCarId == kestrel);
    // Ownership and upgrades have to last through the time without a record, not just the
    // selection.
    ComeBackWithout<PlayerCarMetaVask>(0);
    CHECK(CarServiceManager::IsCarOwned(bandit));
    CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(bandit, UpgradeName::Turbo) == 5);
    CHECK(errors == 0);
}

// No fixture here, as each row needs a player of its own who has not yet been paid.
TEST_CASE("drawings whose car is no longer built from them are paid for, and who has all of a retired car builds it")
{
    // A level of 1000 retires the car, and 0 drawings turns it into one sold for coins. The last
    // row shows that being paid and being listed are no opposites: he has all drawings, yet they
    // are of no use any more.
    const struct { std::string name; int missing, level, drawings; bool isPaid, isListed; } cases[] = {
        {"retired, and he has all",     0, 1000, 18, false, true},
        {"retired, and one is missing", 1, 1000, 18, true,  false},
        {"for money after all",         0, 9,    0,  true,  true},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        constexpr int vanta = Customer::vanta;
        Veteran player;
        // The full count is read before the edit, which changes drawingsCount. Where one is
        // missing he holds one less than the full count.
        const int held = CarDrawingsAndPartsUtils::GetDrawingsMaxCount(vanta) - c.missing, coins = player.wallet().totalSoft();
        player.Give("car_drawing_4", held);
        // Capturing by reference works because player is destroyed at the end of the pass, and its
        // destructor empties s_takeOut while the row is still there.
        Veteran::s_takeOut = [&]
        {
            std::vector<PlayerCarMetaVask> cars = TableOf<PlayerCarMetaVask>().GetItems();
            PlayerCarMetaVask& car = *std::ranges::find(cars, vanta, &PlayerCarMetaVask::id);
            car.level = c.level;
            car.drawingsCount = c.drawings;
            car.creditsCost = c.drawings == 0 ? 90'000 : 0;
            TableOf<PlayerCarMetaVask>().Fill(std::move(cars));
        };
        player.Restart();
        player.Run(5);
        CHECK(player.inventory().GetCount("car_drawing_4") == (c.isPaid ? 0 : held));
        // Payment is for every drawing held, and the sum is exact, so being paid twice would fail
        // as well.
        CHECK(player.wallet().totalSoft() == coins + (c.isPaid ? held * CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation() : 0));
        CHECK(std::ranges::count(CarServiceManager::currentVisibleCarsIds(), vanta) == c.isListed);
        CHECK((CarDrawingsAndPartsUtils::GetCarForDrawings(vanta) == CarForDrawingsRefusal::None) == !c.isPaid);
        CHECK(player.errors == 0);
    }
}

TEST_CASE_FIXTURE(Veteran, "a car that nobody can buy any more is still driven by who has it")
{
    CarServiceManager::TrySetCarPurchased(bandit, true);
    s_takeOut = []
    {
        std::vector<PlayerCarMetaVask> cars = TableOf<PlayerCarMetaVask>().GetItems();
        // Only the level changes; the row stays in the table, unlike in ComeBackWithout.
        std::ranges::find(cars, bandit, &PlayerCarMetaVask::id)->level = 1000;
        TableOf<PlayerCarMetaVask>().Fill(std::move(cars));
    };
    Restart();
    Run(1);
    StartStage();
    REQUIRE(RunUntil<RacePlayState>(20));
    // The test selects no car itself, so the start of the stage has to accept the retired one.
    CHECK(RaceGameCtx::playerCarId() == bandit);
    CHECK(errors == 0);
}
