// The upgrade screens in a player's hands.
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Customer.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/spare/CarUpgradesPanel.h"
#include "economy/screens/upgrades/UICarUpgradeDetailsPanel.h"
#include "economy/screens/upgrades/UIMechanicsWorkshopContext.h"
#include "economy/screens/upgrades/UpgradeBadges.h"
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"
#include "store/StoreEvents.h"

namespace
{
// His car has level 3 of everything, so that each next part takes a quarter of an hour.
struct Tuner : Customer
{
    // The wallet starts at 100000 coins and 20 gold, and the checks below count from there. Keys
    // are the device unless a subcase picks another.
    Tuner()
    {
        device = MenuDevice::Keys;
        wallet().SetSoft(100'000);
        wallet().SetHard(20);
        for (const UpgradeName kind : availableUpgradeNames)
            service().FastInstallUpgradeForCar(pico, kind, 3);
    }

    static UpgradeService& service() { return Service<UpgradeService>(); }
    static int Installed(UpgradeName kind) { return service().GetInstalledUpgradeLevel(pico, kind); }
    // Reads the car that stands in the garage, with the part that is on trial.
    // GetSelectedCarCurrentSpecs with nullptr gives the figures without it, and the tests compare
    // the two. The car must be there already.
    static float PowerOnTheFloor() { return service().GetCarSpecs(CarSelection::Get().visibleCar.get(), pico).horsePower; }

    void OpenUpgrades()
    {
        Press("garage", device);
        Press("upgrades", device);
        // The panel may open before the car is loaded, and PowerOnTheFloor needs both.
        REQUIRE(RunUntil([] { return IsOpen("UICarUpgradeDetailsPanel") && CarSelection::Get().visibleCar; }, 10));
        Run(0.5f);
    }

    // Keys and gamepad act from the card; the mouse selects it, and then takes the panel's button.
    void Act(const std::string& kind, std::string_view button)
    {
        Press("card-" + kind, device);
        if (device == MenuDevice::Mouse)
            Press(button);
    }

    // Puts a widget on the canvas of the screen that is open now, so that it can be tried without
    // the screen it belongs to.
    SceneObject& Widget(std::string_view style) { return NewWidget(style, ContextOwner::current()->canvas->object()); }
};
}

TEST_CASE_FIXTURE(Tuner, "a car has the same figures in the garage and beside its parts")
{
    for (const int carId : CarServiceManager::allVisibleCarsIds())
    {
        CarServiceManager::TrySetCarPurchased(carId, true);
        WorldMapRootState::OpenGarageCarViewSubState(carId);
        Run(1.5f);
        // Read before the upgrades are opened, since both screens name these widgets alike and the
        // later reading finds the other one.
        const std::string power = Words("power/statValue"), handling = Words("handling/statValue");
        Press("upgrades", device);
        REQUIRE(RunUntil([] { return IsOpen("UICarUpgradeDetailsPanel"); }, 10));
        Run(1.5f);
        CAPTURE(carId);
        CHECK(Words("power/statValue") == power);
        CHECK(Words("handling/statValue") == handling);
        GoBack();
    }
}

TEST_CASE_FIXTURE(Tuner, "a part is bought, waited for, skipped and felt, with any one device")
{
    // The test runs once for each of these, every time with a new player, so all that follows must
    // hold for all three devices.
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    OpenUpgrades();
    const float promisedPower = PowerOnTheFloor();     // it has the turbo on trial
    const float oldPower = service().GetSelectedCarCurrentSpecs(nullptr, pico).horsePower;
    REQUIRE(promisedPower > oldPower);

    Act("Turbo", "stateBuy/buy");
    CHECK(wallet().totalSoft() == 100'000 - 4'800);
    CHECK(Says("stateInProcess", "00:05:00"));
    CHECK_FALSE(Shown("card-Turbo/available"));
    CHECK(Shown("card-Clutch/available"));
    // Of 300 seconds about 33 are gone, which leaves some 04:27. Only "04:2" is compared, so a few
    // seconds more or less do not matter.
    Later(32);
    Run(1.1f);
    CHECK(Says("card-Turbo", "04:2"));
    CHECK(Installed(UpgradeName::Turbo) == 3);

    Act("Clutch", "stateBuy/buy");
    const int coins = wallet().totalSoft();
    // Both mechanics are busy with Turbo and Clutch. A third order must lead to the workshop and
    // take no coins.
    Act("Wheels", "stateBuy/buy");
    REQUIRE(IsOpen("UIMechanicsWorkshopContext"));
    CHECK(Says("atWork", "2 of 2"));
    CHECK(wallet().totalSoft() == coins);
    GoBack();
    CHECK(IsOpen("UICarUpgradeDetailsPanel"));

    // Wallet, running clocks and the order that was not taken must all come back from the save.
    Restart();
    OpenUpgrades();
    CHECK(wallet().totalSoft() == coins);
    CHECK(Says("card-Turbo", "04:2"));
    CHECK(Says("card-Clutch", "04:5"));
    CHECK_FALSE(Says("card-Wheels", ":"));

    Press("card-Turbo", device);
    CHECK(wallet().totalHard() == 20);                 // no single press spends gold
    Press("skipWithGold", device);
    Run(1);
    CHECK_FALSE(IsOpen("UIUpgradeSkipModal"));
    // The rest of the wait costs 2 gold. The part is then fitted, and the panel goes on to offer
    // the next level.
    CHECK(wallet().totalHard() == 18);
    CHECK(Says("UpgradeStatePanel", "Turbo 5"));

    GoBack();                                          // with Turbo 5 on trial, which must not come along
    CHECK(Says("upgradesProcess", "In work"));
    Press("toMap", device);
    StartStage(device);
    REQUIRE(RunUntil<RacePlayState>(10));
    // The race must have exactly what the trial of Turbo 4 promised. Had Turbo 5 stayed on the
    // car, or the unfinished Clutch counted, the figure would differ.
    CHECK(service().GetCarSpecs(RaceGameCtx::SafeGetPlayerCar(), pico).horsePower == promisedPower);

    Restart();
    CHECK(wallet().totalHard() == 18);
    CHECK(Installed(UpgradeName::Turbo) == 4);
    CHECK(service().HasUpgradeInProcess(pico, UpgradeName::Clutch));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Tuner, "a preview answers in the frame of the key, and goes with the screen")
{
    OpenUpgrades();
    // Each figure is rounded before the subtraction, as the player sees them. From 200.4 to 210.6
    // he reads 200 and 211, so the gain is 11, where the rounded difference would be 10.
    const float withTurbo = PowerOnTheFloor(), plain = service().GetSelectedCarCurrentSpecs(nullptr, pico).horsePower;
    CHECK(Says("figures/power", fmt::format("+{:.0f}", std::nearbyint(withTurbo) - std::nearbyint(plain))));

    Type("rightArrow");
    CHECK(Says("UpgradeStatePanel", "Engine control 4"));
    // No frame runs between the new focus and the checks, so the panel and the car's figures must
    // change at once. Only the bars get half a second.
    Focus::Set(Shown("card-Wheels"));
    CHECK(Says("UpgradeStatePanel", "Wheels 4"));
    CHECK(PowerOnTheFloor() == plain);
    Run(0.5f);
    CHECK_FALSE(Says("figures/power", "+"));
    CHECK(Says("figures/handling", "+"));

    // The turbo is put on trial again, so that leaving the screen has something to take off.
    Focus::Set(Shown("card-Turbo"));
    GoBack();
    CHECK(Says("facts/power", fmt::format("{:.0f} hp", plain)));
    CHECK(PowerOnTheFloor() == plain);
}

TEST_CASE_FIXTURE(Tuner, "a figure and its gain add up to the figure that the part brings")
{
    OpenUpgrades();
    const auto numbers = [](const char* bar) { return Shown(std::string("figures/") + bar)->Get<CarStateProgressBar>()->shown(); };
    // The scale is the number of decimals that are printed: none for speed and power, two for
    // acceleration, three for handling.
    const std::pair<const char*, float> bars[] = {{"speed", 1}, {"power", 1}, {"acceleration", 100}, {"handling", 1000}};
    for (const UpgradeName kind : availableUpgradeNames)
    {
        Focus::Set(FindWidgets("card-" + std::string(ToString(kind))).front());
        Run(0.5f);
        // The keys are compared as pointers. That works because both loops take them from the same
        // array.
        std::map<const char*, long> promised;          // in the last place that is printed
        // Value and gain are rounded apart, as they are printed, and then added. An acceleration
        // of 5.23 with a gain of -0.12 gives 523 - 12 = 511, and the fitted part must show 5.11.
        for (const auto& [bar, scale] : bars)
            promised[bar] = std::lrint(numbers(bar).value * scale) + std::lrint(numbers(bar).addValue * scale);
        // With no time to wait the part is ready at once. It stays fitted, so each next kind is
        // measured on a better car.
        service().SetUpgradeInProcess(pico, kind, 4, 0);
        Run(3);
        for (const auto& [bar, scale] : bars)
        {
            INFO(std::string(ToString(kind)), " ", std::string(bar));
            CHECK(std::lrint(numbers(bar).value * scale) == promised[bar]);
        }
    }
}

TEST_CASE_FIXTURE(Tuner, "clicks on cards buy nothing, and a double click on the price spends no gold")
{
    OpenUpgrades();
    Press("card-Turbo");
    Press("card-Ecu");
    Press("card-Ecu");
    CHECK(wallet().totalSoft() == 100'000);

    // The place is remembered before the first click, since the purchase changes the panel. The
    // second click falls on whatever is there by then.
    const Vector2 price = PixelsOf(*Shown("stateBuy/buy")).Center();
    Click(price);
    Click(price);
    CHECK(service().HasUpgradeInProcess(pico, UpgradeName::Ecu));
    CHECK(wallet().totalHard() == 20);
}

TEST_CASE_FIXTURE(Tuner, "who is short of coins or gold is led to the shop, and keeps what he has")
{
    std::vector<int> announced;
    // Declared after the list it writes to, so that it is gone first when the test ends.
    const Subscription shop = GlobalEventSystem<ShowingSomeCostEvent>::Subscribe([&](const ShowingSomeCostEvent& cost)
    {
        announced.push_back(cost.costValue);
    });
    wallet().SetSoft(4'750);
    wallet().SetHard(1);
    OpenUpgrades();
    // He is 50 coins short of 4800. The cost is announced once, not in every frame that shows it.
    CHECK(announced == std::vector{4'800});
    Press("stateNoMoney/buy");
    CHECK(Shown("coinPacks"));
    GoBack();

    wallet().AddSoft(50);                              // exactly the price
    Press("stateBuy/buy");
    CHECK(wallet().totalSoft() == 0);
    // The part costs more than his single gold, so the shop opens and neither the gold nor the
    // part changes.
    Press("skipWithGold");
    CHECK(Shown("goldPacks"));
    CHECK(wallet().totalHard() == 1);
    CHECK(Installed(UpgradeName::Turbo) == 3);
}

TEST_CASE_FIXTURE(Tuner, "not to wait costs what the button said, whatever a server's prices do meanwhile")
{
    wallet().SetHard(500);
    OpenUpgrades();
    Act("Turbo", {});
    const int left = int(service().GetSetupTimer(pico, UpgradeName::Turbo));
    auto& ads = GlobalParams::current.ads;
    // Pairs of seconds left and gold. With 300 left, 281 and more cost 1, while 280 and less cost
    // 400. After 30 seconds the table would ask 400, but the button had said 1.
    ads.skipFunctionTable = {{0, 400}, {left - 20, 400}, {left - 19, 1}, {100'000, 1}};
    for (const float period : {0.0f, 100'000.0f})      // seconds between two looks at the price
    {
        ads.goldSkipUpdatePeriod = period;
        // Each run of the test enters one of the two, and the period is set just before it. The
        // price must hold whether the button looks again in every frame or hardly ever.
        SUBCASE(period == 0 ? "always fresh" : "seldom fresh")
        {
            Act("Turbo", {});
            CHECK(Says("skipWithGold", "1"));
            Later(30);
            Run(1);
            Press("skipWithGold");
            CHECK(wallet().totalHard() == 499);
        }
    }
}

TEST_CASE_FIXTURE(Tuner, "a part that arrives locks the screen for a moment, and no longer than it is open")
{
    OpenUpgrades();
    // The first press buys the part. The second, on a card whose part is under way, asks whether
    // to skip the wait.
    Act("Turbo", {});
    Act("Turbo", {});
    REQUIRE(IsOpen("UIUpgradeSkipModal"));
    // Stops one second short, so that the part arrives while the game runs and the lock can be
    // seen.
    Later(double(service().GetSetupTimer(pico, UpgradeName::Turbo)) - 1);
    Run(0.5f);                                         // after the jump of the clocks his hands rest
    REQUIRE(RunUntil([] { return GameUI::IsLocked(); }, 2));
    CHECK_FALSE(IsOpen("UIUpgradeSkipModal"));
    CHECK(Shown("stateInstalled"));
    SUBCASE("it stays open")
    {
        Run(0.5f);
        CHECK(Says("card-Turbo", "Turbo 5"));
        CHECK(Focus::Get() == Shown("card-Turbo"));
    }
    SUBCASE("it is closed")
    {
        // Closing the screen must release the lock with it. The checks below hold for both
        // subcases.
        ContextOwner::current()->Pop();
    }
    CHECK_FALSE(GameUI::IsLocked());
    CHECK(wallet().totalHard() == 20);
}

TEST_CASE_FIXTURE(Tuner, "a busy mechanic's card skips his work, and he is free again")
{
    OpenUpgrades();
    BuyUpgrade(pico, UpgradeName::Ecu);
    BuyUpgrade(pico, UpgradeName::Wheels);
    // Free mechanics out of all: both have just been given work.
    CHECK(Words("mechanicsButton") == "0/2");
    Press("mechanicsButton");
    // Moves from the first mechanic's card to the second, who has the wheels. Only that work may
    // be skipped, and the engine control must stay in process.
    Type("rightArrow");
    Type("enter");
    Press("skipPanel/skipWithGold", device);
    Run(1);
    CHECK(Installed(UpgradeName::Wheels) == 4);
    CHECK(Installed(UpgradeName::Ecu) == 3);
    CHECK(Says("atWork", "1 of 2"));
    CHECK(Words("mechanicsButton") == "1/2");
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Tuner, "the question about a part stays open until that part is ready")
{
    OpenUpgrades();
    BuyUpgrade(pico, UpgradeName::Ecu);
    // Gives the engine control a lead of about a minute, so that the two parts do not arrive
    // together.
    Later(60);
    Run(1.1f);
    BuyUpgrade(pico, UpgradeName::Wheels);
    const auto wait = [this](UpgradeName kind)
    {
        // Asks for the time that is left now and adds a second, so it works at whatever point it
        // is called.
        Later(service().GetSetupTimer(pico, kind) + 1);
        Run(2);
    };
    ContextOwner::current()->Push<UIUpgradeSkipModal>().Link(pico, UpgradeName::Wheels, 4);
    // Another part of the same car arrives while the question is open. Only the part it asks about
    // may close it.
    wait(UpgradeName::Ecu);
    REQUIRE(Installed(UpgradeName::Ecu) == 4);
    REQUIRE(Installed(UpgradeName::Wheels) == 3);
    CHECK(IsOpen("UIUpgradeSkipModal"));
    wait(UpgradeName::Wheels);
    CHECK_FALSE(IsOpen("UIUpgradeSkipModal"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Tuner, "with three mechanics the next one for hire comes first, then those at work")
{
    const auto order = []
    {
        std::vector<int> ids;
        for (const CarMechanicMetaVask* mechanic : UIMechanicsWorkshopContext::SortedMechanics())
            ids.push_back(mechanic->id());
        return ids;
    };
    BuyUpgrade(pico, UpgradeName::Ecu);
    BuyUpgrade(pico, UpgradeName::Wheels);
    // Sets one mechanic free while the wheels stay in work. With only two hired, the order is
    // still that of the ids.
    service().ForceDeliveryUpgrade(pico, UpgradeName::Ecu, 4);
    CHECK(order() == std::vector{1, 2, 3, 4, 5, 6});
    service().TryPurchaseMechanic(*BaseModel::GetById<StoreItemMetaVask>(UpgradeService::allMechanics()[2].shopItemId));
    // After the third is hired, 4 is next for hire and 2 is still at work. Then come 1 and 3, who
    // are free, and last 5 and 6.
    CHECK(order() == std::vector{4, 2, 1, 3, 5, 6});
}

TEST_CASE_FIXTURE(Tuner, "how a figure and its gain are drawn")
{
    // Numbers are start, end, value and gain. A gain of 2 in 100 is drawn as 14, giving 0.64; one
    // of 0.1 would be 0.007 even so and gets the least width, 0.05. From 12 down to 2 seconds, 7
    // fills 5 of 10. For 100 and 25 the scale stretches to 125, so the value fills 0.8.
    const struct { const char* name; CarStateProgressBar::Numbers numbers; float fill, withGain; const char* words; } cases[] = {
        {"a large gain as it is",           {0, 100, 50, 20},      0.5f,  0.7f,  "50 +20"},
        {"a small one seven times as large", {0, 100, 50, 2},      0.5f,  0.64f, "50 +2"},
        {"a tiny one is still seen",        {0, 100, 50, 0.1f},    0.5f,  0.55f, "50 +0.1"},
        {"next to nothing is nothing",      {0, 100, 50, 0.0005f}, 0.5f,  0.5f,  "50"},
        {"fewer seconds fill more",         {12, 2, 7, -1},        0.5f,  0.6f,  "7 −1"},
        {"beyond the end, both give way",   {0, 100, 100, 25},     0.8f,  1,     "100 +25"},
    };
    SceneObject& row = Widget("statRow");
    CarStateProgressBar& bar = row.Add<CarStateProgressBar>();
    for (const auto& c : cases)
    {
        INFO(c.name);
        bar.Set(c.numbers, true);
        Run(0.5f);
        CHECK(row.FindInChildren("barFill")->Get<Image>()->fillAmount() == doctest::Approx(c.fill));
        CHECK(row.FindInChildren("barChange")->Get<Image>()->fillAmount() == doctest::Approx(c.withGain));
        CHECK(WordsOn(row) == c.words);
    }
}

TEST_CASE_FIXTURE(Tuner, "badges tell what is ready, under way or within reach")
{
    CarUpgradesNotifier& badge = *Widget("upgradesNotifier").Get<CarUpgradesNotifier>();
    CarUpgradesProcessPanel& clock = *Widget("upgradesProcess").Get<CarUpgradesProcessPanel>();
    // Gives the names of the marks that are switched on, each with a space after it, in the order
    // of the children.
    const auto marks = [&]
    {
        std::string shown;
        for (const SceneObject* mark : badge.object().children())
            shown += mark->activeSelf() ? mark->name + " " : "";
        return shown;
    };
    CHECK(badge.UpdateState());
    CHECK(marks() == "availableUpgrades ");

    BuyUpgrade(pico, UpgradeName::Turbo);
    CHECK(WordsOn(clock.object()) == "In work: 00:05:00");
    // Nothing calls UpdateState here, so the badge has to notice the purchase by itself within
    // this time.
    Run(3.1f);
    CHECK(marks() == "inProcessUpgrades ");

    wallet().SetSoft(0);
    // Without priority all marks that apply are shown together, and not just the foremost.
    badge.usePriority = false;
    CHECK_FALSE(badge.UpdateState());                  // a wait alone claims no place
    // Set directly, so that the part stays ready and is not fitted at once.
    service().main.GetCarPrefs(pico).upgrades.SetUpgradeState(UpgradeName::Ecu, 4, CarUpgradeState::Processed);
    CHECK(badge.UpdateState());
    CHECK(marks() == "inProcessUpgrades processedUpgrades ");
    // With priority the finished part is told before the one still in work, so the clock's text
    // changes although Turbo is not done.
    clock.usePriority = true;
    CHECK(clock.UpdateState());
    CHECK(WordsOn(clock.object()) == "Ready: 1");
}

TEST_CASE_FIXTURE(Tuner, "the list of parts has those that are ready first, and loses those that are fitted")
{
    BuyUpgrade(pico, UpgradeName::Turbo);
    // One part is made ready by hand and the other is truly in work, so that both sections of the
    // list have an entry.
    service().main.GetCarPrefs(pico).upgrades.SetUpgradeState(UpgradeName::Wheels, 4, CarUpgradeState::Processed);
    Widget("carUpgradesPanel").Get<CarUpgradesPanel>()->Link(*ContextOwner::current(), service().GetAllUpgrades({}, pico));
    const std::string words = Words("carUpgradesPanel");
    CHECK(words.find("Wheels 4") < words.find("In work"));
    CHECK(Says("carUpgradesPanel", "Turbo 4 00:05:00"));
    // Fits the only part that was ready. Its row has to go, and with it the heading, which has
    // nothing left below it.
    Press("install");
    CHECK(Installed(UpgradeName::Wheels) == 4);
    CHECK_FALSE(Says("carUpgradesPanel", "Wheels"));
    CHECK_FALSE(Shown("processedHeader"));
}
