// The garage's screens in the hands of a player.
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StageRecords.h"
#include "economy/Customer.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/player/PlayerManager.h"
#include "economy/screens/fuel/FuelWidgets.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/LayoutFile.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "raceui/RaceStates.h"
#include "render/MainRender.h"
#include "garage/screens/CarChoiceCards.h"
#include "store/StoreEvents.h"
#include "support/Stages.h"

namespace
{
// Sets up a player who has the level and the money for the cars of these tests, and restarts so
// that each test begins from what was saved. LookAt opens the garage on a given car without going
// through the map's button, then lets it run for a moment so that the buttons belong to that car.
struct CarBuyer : Customer
{
    static constexpr int halcyon = 5, sidewinder = 6;

    CarBuyer()
    {
        ReachLevel(9);
        wallet().SetSoft(50'000);
        Restart();
    }

    void LookAt(int carId)
    {
        WorldMapRootState::OpenGarageCarViewSubState(carId);
        Run(0.6f);
    }
};
}

TEST_CASE_FIXTURE(CarBuyer, "a car is bought, raced and sold with one device, and a restart changes nothing")
{
    // The whole test runs once for each device, from a new player on. Every Use below goes through
    // the device chosen here.
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }

    Use("garage");
    CHECK_FALSE(Shown("sell"));                        // it is his only car
    Use("carList");
    Use("car3");
    Run(0.5f);
    // The focus has to move from the chosen card to the buy button by itself, since keys and
    // gamepad go on from there.
    CHECK(Focus::Get()->name == "buy");
    Use("buy");
    Use("confirm");
    // The car costs 30,000, which leaves 20,000 of the 50,000.
    CHECK(Says("coins", "20 000"));
    CHECK_FALSE(Shown("buy"));

    // The race screen must name the new car after a restart, so the choice has to be saved and not
    // only the purchase.
    Restart();
    ChooseStage(device);
    CHECK(Says("car", "Bandit"));
    Use("start");
    REQUIRE(RunUntil<RacePlayState>(8));
    CHECK(RaceGameCtx::playerCarId() == bandit);
    DriveToEnd();

    Restart();
    REQUIRE(RunUntil([] { return IsOpen("StoryState"); }, 2));         // after a win the chapter opens by itself
    Run(1);
    GoBack();
    // Taken after the race, so that what the race paid is already in it and the last comparison
    // sees the sale alone.
    const int coins = wallet().totalSoft();
    Use("garage");
    CHECK(Says("sell", "21 000"));
    Use("sell");
    CHECK(Says("message", "21 000"));
    Use("ok");
    // The garage stays with the car that was sold and offers it again, while the race falls back
    // to the Pico.
    CHECK(Shown("buy"));
    GoBack();
    ChooseStage(device);
    CHECK(Says("car", "Pico"));

    Restart();
    CHECK(wallet().totalSoft() == coins + 21'000);
    CHECK(CarServiceManager::GetOwnedCarIds() == std::vector{pico});
    ChooseStage(device);
    CHECK(Says("car", "Pico"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "the bottom row offers what can be done with the car, and tells its price")
{
    // Holds the last price that was announced, or nothing once it has been hidden. This keeps a
    // price of 0 apart from no price at all.
    struct { std::optional<ShowingSomeCostEvent> shown; } cost;
    const Subscription showing = GlobalEventSystem<ShowingSomeCostEvent>::Subscribe([&cost](auto& event) { cost.shown = event; });
    const Subscription hiding = GlobalEventSystem<HidingSomeCostEvent>::Subscribe([&cost](auto&) { cost.shown.reset(); });
    // Each case shows another car than the one before it, so the price must also go away: the Pico
    // has none and comes straight after the Kestrel. The Halcyon shows its price though it is not
    // for sale.
    const struct { int carId; std::string_view offered; std::optional<int> price; bool isForSale; std::string_view focused; } cases[] = {
        {kestrel, "buy",      12'000,  true,  "buy"},
        {pico,    "upgrades", {},      false, "upgrades"},
        {vanta,   "drawings", 0,       false, "drawings"},
        {halcyon, "lockView", 150'000, false, "carList"},
    };
    LookAt(pico);
    for (const auto& c : cases)
    {
        CAPTURE(c.carId);
        CarSelection::Get().SetCurrentCar(c.carId);
        Run(0.6f);
        // Comparing addresses finds the case's own button. Each of the other three must be hidden,
        // so no button of the previous car may linger.
        for (const auto& other : cases)
            CHECK(bool(Shown(other.offered)) == (&other == &c));
        CHECK((cost.shown ? std::optional(cost.shown->costValue) : std::nullopt) == c.price);
        CHECK((cost.shown && cost.shown->availableForSale) == c.isForSale);
        CHECK(Focus::Get()->name == c.focused);
    }
}

TEST_CASE_FIXTURE(CarBuyer, "who cannot pay for a car is led to the shop and keeps his coins")
{
    // One coin less than the price of 30,000.
    wallet().SetSoft(29'999);
    LookAt(bandit);
    Use("buy");
    Use("confirm");
    CHECK(Shown("coinPacks"));
    CHECK(wallet().totalSoft() == 29'999);
    CHECK_FALSE(CarServiceManager::IsCarOwned(bandit));
}

TEST_CASE_FIXTURE(CarBuyer, "a car that was only looked at is not raced; one that the player owns is")
{
    // Gives him the car without touching the wallet.
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    // Looking at the Bandit leaves the Pico as the car to race, because he does not own the
    // Bandit. The Kestrel is his, so a look at it is enough to choose it.
    for (const auto& [lookedAt, raced] : {std::pair(pico, pico), {bandit, pico}, {kestrel, kestrel}})
    {
        LookAt(lookedAt);
        GoBack();
        CHECK(CarSelection::GetRaceSelectedCarId() == raced);
    }
}

TEST_CASE_FIXTURE(CarBuyer, "the last drawing builds the car, and only its keys lead on")
{
    // One short of the 18 that the car needs. The button then opens another screen instead of
    // building the car.
    Give("car_drawing_4", 17);
    LookAt(vanta);
    CHECK(Says("drawings", "17/18"));
    Use("drawings");
    CHECK_FALSE(CarServiceManager::IsCarOwned(vanta));
    CHECK(IsOpen("UINavigatorContext"));
    Use("cross");

    Give("car_drawing_4", 1);
    Use("drawings");
    // The car is his as soon as the button is used, before the scene that hands it over has ended.
    CHECK(CarServiceManager::IsCarOwned(vanta));
    CHECK_FALSE(Shown("receive"));
    // Escape comes before the receive button is there and must not end the scene. The button still
    // has to appear and be used.
    Type("escape");
    Run(4);
    Use("receive");
    CHECK_FALSE(IsOpen("UICarGettingContext"));
    CHECK_FALSE(MainRender::isPaused);
    CHECK(CarSelection::Get().IsCurrentCar(vanta));
    CHECK(Shown("upgrades"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "back closes the car list at any moment and leaves the garage whole")
{
    LookAt(pico);
    // Each device goes back twice: once almost at once after the press, and once a full second
    // later. Press and Run are used apart here, so that the test itself sets the moment.
    for (const MenuDevice used : {MenuDevice::Keys, MenuDevice::Mouse})
        for (const float after : {0.04f, 1.0f})
        {
            device = used;
            Press("carList", device);
            Run(after);
            GoBack();
            CHECK_FALSE(IsOpen("UIGarageCarTilesContext"));
            CHECK_FALSE(MainRender::isPaused);
            CHECK(Garage::IsOpen());
            CHECK(Shown("back"));
        }
    // Having closed the list four times, the garage must still react. One step from the Pico leads
    // to the second car of the list.
    Use("nextCar");
    CHECK(CarSelection::Get().IsCurrentCar(CarServiceManager::currentVisibleCarsIds().at(1)));
}

TEST_CASE_FIXTURE(CarBuyer, "the car list has a tab for each class with cars, and follows the player's level")
{
    const PlayerCarMetaVask* best = nullptr;                   // the first car of the last tab
    // The comparison is strict, so among cars of the highest class the first in the list stays.
    // The null check comes first because best is empty on the first round.
    for (const int carId : CarServiceManager::currentVisibleCarsIds())
        if (const PlayerCarMetaVask* car = CarSelection::GetCarMeta(carId); !best || car->carClass > best->carClass)
            best = car;
    const std::string card = fmt::format("car{}", best->id()), level = fmt::format("Level {}", best->level);
    LookAt(pico);
    Use("carList");
    CHECK(Says(card, level));
    CHECK_FALSE(Shown(fmt::format("tab{}", int(best->carClass))));
    // From the Pico's tab this key leads to the last tab, whose first card takes the focus.
    Type("q");
    CHECK(Focus::Get() == Shown(card));
    // The level rises while the list is open. The card must drop its level note and keep the
    // focus.
    Service<PlayerManager>().AddExperience(100'000);
    Run(0.6f);
    CHECK_FALSE(Says(card, level));
    CHECK(Focus::Get() == Shown(card));

    GoBack();
    // Both cars are of one class, so a single tab is left. It is tab0 although it holds Class 2:
    // tabs are numbered by their place, not by their class.
    CarServiceManager::SetOverrideGarageCarList({sidewinder, bandit});
    Use("carList");
    CHECK(Words("tab0") == "Class 2");
    CHECK_FALSE(Shown("tab1"));
    CHECK_FALSE(Shown("car36"));
}

TEST_CASE_FIXTURE(CarBuyer, "a race card tells why its car may not start, and sells one that the player has not")
{
    ChooseStage();
    Use("changeCar");
    const auto race = std::make_shared<StageMetaWrapper>(*BaseModel::GetById<StageMetaVask>(500001));
    RaceChainMetaVask chain;
    chain.maxCarClass = CarClass::Class1;
    chain.onlyCarIds = {pico, bandit};
    // The Pico meets both conditions of the chain. The Kestrel is not among its cars, and the
    // Bandit is, but its class is above the limit.
    for (const auto& [carId, words] : {std::pair(pico, "Owned"), {kestrel, "may not take part"}, {bandit, "class is too high"}})
    {
        const std::string card = fmt::format("car{}", carId);
        Shown(card)->Get<RaceCarChoiceCard>()->Link(*CarSelection::GetCarMeta(carId), race, &chain);
        CHECK(Says(card, words));
    }
    CHECK(Says("car37", "42/20"));
    // The card has just said that this car may not take part, and still it leads to the purchase:
    // 50,000 - 12,000 = 38,000.
    Use("car37");
    Use("ok");
    CHECK(wallet().totalSoft() == 38'000);
    CHECK_FALSE(IsOpen("UIRaceCarSelectionPanelContext"));
    CHECK(Says("car", "Kestrel"));
    CHECK(Shown("back"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "at any level a race's card sells what has a price, and a complete set of drawings gives its car")
{
    constexpr int halcyon = 5, bulwark = 8;
    // Enough for the Halcyon at 150,000. In the garage that car shows a lock at this level, while
    // the race card sells it.
    wallet().SetSoft(200'000);
    ChooseStage();
    Use("changeCar");
    Use("car5");
    Use("ok");
    CHECK(CarServiceManager::IsCarOwned(halcyon));
    Restart();

    // The number is taken from the car's own record, so the set is complete whatever that record
    // asks for.
    Give("car_drawing_8", CarSelection::GetCarMeta(bulwark)->drawingsCount);
    Use("inventory");
    Type("enter");
    Use("ok");
    CHECK(CarServiceManager::IsCarOwned(bulwark));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "the top bar counts down to the next fuel, takes a can, and shakes only for a change")
{
    // Takes the icon's place at the moment of the call and tells whether it moves within 0.3
    // seconds. It has to be called right after the change it is meant to see.
    const auto shakes = [this]
    {
        const Transform& can = Shown("fuelIcon")->transform();
        const Vector3 before = can.localPosition();
        return RunUntil([&] { return can.localPosition() != before; }, 0.3f);
    };
    const int full = Service<FuelService>().maxFuel();
    CHECK(Words("fuel") == fmt::format("{0}/{0}", full));
    Service<FuelService>().ChangeFuel(-2);
    CHECK(shakes());
    Later(60);
    Run(2);
    // The last digit of the clock is left open, so that a second more or less does not matter. The
    // fuel itself has not grown yet.
    CHECK(Says("fuel", fmt::format("{}/{} 01:5", full - 2, full)));

    Restart();
    // Fuel is still missing after the restart, but it has not changed, so the icon keeps still.
    CHECK_FALSE(shakes());
    Give("fuel", 1);
    Use("fuel");
    Use("ok");
    // Two were taken and the can gave one back, which leaves the tank one short.
    CHECK(Says("fuel", fmt::format("{}/{}", full - 1, full)));
    CHECK(inventory().GetCount("fuel") == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "a race card's offer leads to that car in the garage")
{
    ChooseStage();
    Use("changeCar");
    Use("car3");
    // This question has no cancel button. Its other button is the one that leads to the garage.
    CHECK_FALSE(Shown("cancel"));
    Use("other");
    CHECK(CarSelection::Get().IsCurrentCar(bandit));
    CHECK(Shown("buy"));
    CHECK_FALSE(MainRender::isPaused);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "each screen behind the garage's buttons leads back to the garage as it was")
{
    LookAt(pico);
    for (const auto& [button, screen] : {std::pair("upgrades", "UICarUpgradeDetailsPanel"), {"inventory", "UIInventoryContext"},
                                         {"mechanicsButton", "UIMechanicsWorkshopContext"}})
    {
        INFO(std::string(button));
        Use(button);
        CHECK(IsOpen(screen));
        GoBack();
        CHECK_FALSE(IsOpen(screen));
        CHECK(Says("facts", "Pico"));
        // This button belongs to the map. If it showed here, the garage would have been left along
        // with the screen.
        CHECK_FALSE(Shown("garageButton"));
    }
    Use("toMap");
    CHECK(Shown("garageButton"));
    CHECK_FALSE(Shown("back"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "drawings in the inventory become a car in the garage, wherever the inventory was opened")
{
    bool isInGarage = false;
    SUBCASE("over the map") {}
    SUBCASE("over the garage") { isInGarage = true; }
    Give("car_drawing_4", 18);
    if (isInGarage)
        LookAt(pico);
    Use("inventory");
    Type("enter");
    // Only over the map does a question come first. In the garage the car is handed over straight
    // away.
    if (!isInGarage)
        Use("ok");
    Run(5);
    Use("receive");
    CHECK(Says("facts", "Vanta"));
    CHECK_FALSE(IsOpen("UIInventoryContext"));
    CHECK_FALSE(MainRender::isPaused);
    GoBack();
    // The new car must also have become the one to race.
    ChooseStage();
    CHECK(Says("car", "Vanta"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(CarBuyer, "the shop's card of cans is there for as long as the player has one")
{
    ContextOwner& screens = *ContextOwner::current();
    // The card is put on the current screen and linked by hand, so the shop need not be opened.
    NewWidget("fuelFromInventory", screens.canvas->object()).Get<ShopFuelFromInventory>()->Link(screens);
    CHECK_FALSE(Shown("fuelCard"));
    // Makes room in the tank, so that there is something for the can to fill.
    Service<FuelService>().ChangeFuel(-2);
    Give("fuel", 1);
    Use("fuelCard");
    CHECK(Service<FuelService>().remainingFuel() == 1);
    CHECK_FALSE(Shown("fuelCard"));
}

TEST_CASE_FIXTURE(CarBuyer, "the police look is locked until the story has reached it, and ends with the visit")
{
    // The record itself is changed, so the lock finds no police stage before the third chapter.
    // The type is put back before the restart, after which this reference is not used again.
    auto& firstChase = const_cast<StageMetaVask&>(*BaseModel::GetById<StageMetaVask>(FirstStage(StageType::Police)));
    firstChase.stageType = StageType::Race;            // the next one is in the third chapter
    LookAt(pico);
    Use("policeMode");
    CHECK(Says("message", "chapter 3"));
    CHECK_FALSE(CarSelection::Get().isPoliceMode);
    // The press has been refused, so the switch must not stay on while the mode is off.
    CHECK_FALSE(Shown("policeMode")->Get<Toggle>()->isOn());
    firstChase.stageType = StageType::Police;

    Restart();
    LookAt(pico);
    device = MenuDevice::Gamepad;
    Use("policeMode");
    CHECK(CarSelection::Get().isPoliceMode);
    GoBack();
    LookAt(pico);
    // Leaving the garage ends the mode. On the next visit both the selection and the switch must
    // say so.
    CHECK_FALSE(CarSelection::Get().isPoliceMode);
    CHECK_FALSE(Shown("policeMode")->Get<Toggle>()->isOn());
    CHECK(errors == 0);
}
