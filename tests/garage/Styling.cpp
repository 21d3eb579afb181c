// Paint, body kits and rims in the hands of a player, and the rules behind their prices and locks.
#include "campaign/screens/WorldMapRootState.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomizationSaveData.h"
#include "carmodel/parts/CarWheelParts.h"
#include "data/records/StageRecords.h"
#include "economy/Customer.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "foundation/Lists.h"
#include "garage/Garage.h"
#include "garage/styling/CarPartPoints.h"
#include "garage/styling/CustomizationTrade.h"
#include "persistence/PersistenceEvents.h"
#include "raceui/RaceStates.h"

namespace
{
// Gives the player a known sum and ways to see and do things as he would. OnFloor and Wears read
// the car that is really built, not the saved look, so a test sees when the two differ. OnFloor
// needs the garage open and its car loaded. TryOn puts a thing on without paying, and Buy goes on
// from there.
struct Stylist : Customer
{
    static constexpr int coinsAtFirst = 20'000;

    Stylist() { wallet().SetSoft(coinsAtFirst); }

    static BodyPartItem PicoPart(int id) { return *CarCustomization::GetConfig(pico)->GetBodyPart(id); }
    static Color PaintNumber(int id) { return BaseModel::GetById<CarColorMetaVask>(id)->color; }
    static PlayerCar& OnFloor() { return *CarSelection::Get().visibleCar; }

    // The front bumper, the spoiler and the rims that a car really shows.
    static std::string Wears(const PlayerCar& car)
    {
        // The names come in a fixed order: front bumper, spoiler, rim. "stock street stock" is
        // thus a car with only a street spoiler, and the first wheel stands for all of them.
        CarModel& model = *car.Get<CustomizableCar>()->carModel();
        return Join(" ", {model.GetPart(CarPartTypes::bumperfront)->assetName, model.GetPart(CarPartTypes::spoiler)->assetName,
                          model.carWheels()[0]->rimPart()->assetName});
    }

    // A press of keys goes on to the question, which a click does not.
    void TryOn(std::string_view tile)
    {
        // Where the question opens, cancel closes it but leaves the thing on the car, so each
        // device ends in the same state.
        Use(tile);
        if (IsOpen("UIModalBuyForCashContext"))
            Use("cancel");
    }

    void Buy(std::string_view tile)
    {
        TryOn(tile);
        // With the mouse the offer has a button of its own. With keys and gamepad a second press
        // on the tile brings up the question again.
        Use(device == MenuDevice::Mouse ? "offer/buy" : tile);
        Use("ok");
    }
};
}

TEST_CASE_FIXTURE(Stylist, "what is only tried comes off again, and what is bought is worn in the race and after a restart")
{
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }

    Use("garage");
    Use("customization");
    TryOn("kit1");
    // A kit changes the body parts but leaves the rims alone. Its tile is counted from 0, so kit1
    // is the kit with id 2.
    CHECK(Wears(OnFloor()) == "street street stock");
    CHECK_FALSE(Shown("slots"));
    Use("kit0");
    Use("slot-Spoiler");
    TryOn("part1");
    CHECK(Wears(OnFloor()) == "stock street stock");
    Use("slot-Rim");
    TryOn("part2");
    // Upgrades that arrive now must not take off the rim that is being tried. The spoiler tried
    // before it came off when the slot was changed.
    CarSelection::Get().ApplyCarUpgrades();            // one has been delivered
    CHECK(Wears(OnFloor()) == "stock stock RimFiveSpoke");
    GoBack();
    CHECK(Wears(OnFloor()) == "stock stock stock");
    Use("paint");
    TryOn("color-F4DC2A");
    CHECK(OnFloor().Get<CustomizeCar>()->GetCarColor() == PaintNumber(11));
    GoBack();
    // Leaving the screen brings back the paint that the car had, and so far nothing has been paid.
    CHECK(OnFloor().Get<CustomizeCar>()->GetCarColor() == PaintNumber(1));
    CHECK(wallet().totalSoft() == coinsAtFirst);

    Use("customization");
    Buy("kit1");
    Use("slot-Spoiler");
    // The kit has just put the street spoiler on. With keys or gamepad the press on an owned part
    // fits it, while the mouse needs the install button as well.
    Use("part0");                                      // the stock one, which is his
    if (device == MenuDevice::Mouse)
        Use("install");
    Use("slot-Rim");
    Buy("part2");
    CHECK(Says("part2", "Fitted"));
    GoBack();
    Use("paint");
    Buy("color-F4DC2A");
    GoBack();
    CHECK(Wears(OnFloor()) == "street stock RimFiveSpoke");
    CHECK(OnFloor().Get<CustomizeCar>()->GetCarColor() == PaintNumber(11));

    Restart();
    // The sum holds the kit, the rims at this car's price and 500 for the paint. The stock spoiler
    // cost nothing, and what was only tried left no trace.
    CHECK(wallet().totalSoft() == coinsAtFirst - CarCustomization::GetBodyKitItem(pico, 2)->cost -
                                      CarCustomization::rimConfig()->GetWheelCostForCar(pico) - 500);
    StartStage(device);
    REQUIRE(RunUntil<RacePlayState>(8));
    // The race builds its own car, so this shows that the saved look reaches it too.
    CHECK(Wears(*RaceGameCtx::SafeGetPlayerCar()) == "street stock RimFiveSpoke");
    CHECK(RaceGameCtx::SafeGetPlayerCar()->Get<CustomizeCar>()->GetCarColor() == PaintNumber(11));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Stylist, "a kit that was fitted shows in the garage's figures at once, and one that was tried does not")
{
    // Reads the figure as it stands on the screen, so the tests compare texts and need not know
    // the values.
    const auto handling = [] { return Words("handling/statValue"); };
    Use("garage");
    const std::string stock = handling();
    Use("customization");
    TryOn("kit1");
    GoBack();
    // Leaving without buying must bring the figure back as well as the parts.
    CHECK(handling() == stock);
    Use("customization");
    Buy("kit1");
    GoBack();
    const std::string wider = handling();
    CHECK(wider != stock);
    Restart();
    Use("garage");
    CHECK(handling() == wider);
}

TEST_CASE_FIXTURE(Stylist, "a profile from the server dresses the car that stands in the garage")
{
    Use("garage");
    // This is a copy, so nothing changes until it is written back. The event then has to redress
    // the car that is already standing there.
    CarVisualSettings settings = CarCustomization::GetCustomizationCarPrefs(pico);
    settings.currentVisualSetup.PutBodyPart({BodyPartType::Spoiler, 209});
    CarCustomization::saves().SetCustomizationCarPrefs(pico, settings);
    GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Raise({});
    Run(0.6f);
    CHECK(Wears(OnFloor()) == "stock street stock");
}

TEST_CASE_FIXTURE(Stylist, "each car gets its own paint back")
{
    // The second car has to be his before paint can be sold for it.
    CarServiceManager::TrySetCarPurchased(kestrel, true);
    WorldMapRootState::OpenGarageCarViewSubState(pico);
    Use("paint");
    Buy("color-F4DC2A");
    GoBack();
    // Ends only when the Kestrel comes up, so it relies on that car being in the garage's list.
    while (!CarSelection::Get().IsCurrentCar(kestrel))
        Use("nextCar");
    Use("paint");
    TryOn("color-F4DC2A");
    // The paint was bought for the Pico, and for this car it must still be paid.
    CHECK(Shown("offer/buy"));
    GoBack();
    // Neither the paint tried here nor the one bought for the Pico may stay. Paint 3 is the
    // Kestrel's own.
    CHECK(OnFloor().Get<CustomizeCar>()->GetCarColor() == PaintNumber(3));
}

TEST_CASE_FIXTURE(Stylist, "a locked part can be tried but not had, and what it brought along comes off with it")
{
    Use("garage");
    Use("customization");
    Use("slot-BumperFront");
    Use("part2");
    CHECK(Says("offer", "Chapter 2, race 4"));
    CHECK_FALSE(Shown("offer/buy"));
    // The same model is read before and after, so the parts have to change on the car that stands
    // there.
    const CarModel& model = *OnFloor().Get<CustomizableCar>()->carModel();
    CHECK(model.GetPart(CarPartTypes::skirts)->assetName == "race");
    Use("part1");
    CHECK(model.GetPart(CarPartTypes::skirts)->assetName == "stock");
    // The trade refuses by itself, so the lock does not rest on the hidden button alone.
    CHECK_FALSE(CustomizationTrade::TryBuy(pico, PicoPart(301)));
    CHECK(wallet().totalSoft() == coinsAtFirst);
}

TEST_CASE_FIXTURE(Stylist, "a car whose kit no longer exists goes back to stock")
{
    CarVisualSettings settings = CarCustomization::GetCustomizationCarPrefs(pico);
    // The Pico has no kit 77. The number is stored in two places, and both are set so that neither
    // still names a real kit.
    settings.bodyKitId = settings.currentVisualSetup.bodyKitId = 77;
    CarCustomization::SetCustomizationCarPrefs(pico, settings, false);
    Use("garage");
    Use("customization");
    CHECK(Says("kit0", "Fitted"));
}

TEST_CASE_FIXTURE(Stylist, "a part is paid once, together with the linked one that the player lacks")
{
    // A copy without its lock. The trade goes by the item it is given, so the config can stay as
    // it is.
    BodyPartItem bumper = PicoPart(301);
    bumper.blocker.reset();
    const BodyPartItem skirts = PicoPart(303);
    int price = bumper.cost + skirts.cost;
    SUBCASE("he lacks it") {}
    SUBCASE("it lies on his shelf")
    {
        // The stock skirts come last and are the ones he wears, so the race skirts are owned but
        // not fitted.
        CarCustomization::AddOwnedBodyParts({skirts, PicoPart(103)}, pico);
        price = bumper.cost;
    }
    SUBCASE("he has bought the part beside others")
    {
        // He has the bumper already and pays for the skirts alone.
        CarCustomization::AddOwnedBodyParts({bumper, PicoPart(101), PicoPart(103)}, pico);
        price = skirts.cost;
    }
    // This holds in the third case as well: a part whose linked one is missing does not count as
    // bought.
    CHECK(CustomizationTrade::StateOf(pico, bumper) == CustomizationBuyButtonState::NotBought);
    wallet().SetSoft(price - 1);
    CHECK_FALSE(CustomizationTrade::TryBuy(pico, bumper));
    // Enough for two purchases, so the second try fails because there is nothing left to buy, not
    // for want of money. Exactly one price must remain.
    wallet().SetSoft(2 * price);
    CHECK(CustomizationTrade::TryBuy(pico, bumper));
    CHECK_FALSE(CustomizationTrade::TryBuy(pico, bumper));
    CHECK(wallet().totalSoft() == price);
    CHECK(CarCustomization::IsItemOwned(pico, skirts));
    CHECK(CarCustomization::IsItemInstaled(pico, skirts));
}

TEST_CASE_FIXTURE(Stylist, "before he pays for a kit, he is told what it brings beside the parts that he owns")
{
    std::vector<BodyPartItem> bought;
    std::string brings = "New with it: Wider wheel arches and track, Front bumper, Rear bumper, Side skirts, Roof, Mirrors, Bonnet, "
                         "Spoiler, Exhaust";
    SUBCASE("he owns none") {}
    SUBCASE("he owns each that is sold")
    {
        // The street part for each slot that the kit fills. The wider arches are no part of their
        // own, so they stay new even to him.
        for (const int id : {201, 202, 203, 205, 206, 207, 209, 212})
            bought.push_back(PicoPart(id));
        brings = "New with it: Wider wheel arches and track";
    }
    CarCustomization::AddOwnedBodyParts(bought, pico);
    Use("garage");
    Use("customization");
    Use("kit1");
    Use("offer/buy");
    CHECK(Words("description") == brings);
}

TEST_CASE_FIXTURE(Stylist, "what a lock says, and whom it stops")
{
    using enum CustomizationBuyButtonState;
    const int rating = Service<UpgradeService>().GetOveralCarRating(pico, true);
    const std::string reached = std::to_string(rating), beyond = std::to_string(rating + 1);
    // A rating that is just reached opens the lock, and one more keeps it shut. In 500203 the last
    // two digits are the race and the two before them count chapters from 0, which gives chapter
    // 3, race 3; 99905 lies below these numbers and is put in chapter 1. Data that cannot be read
    // keeps the lock shut with a plain word. The Level and ShopId locks do not make the state
    // Locked.
    const struct { BlockType type; std::string data; CustomizationBuyButtonState state; std::string text; } cases[] = {
        {BlockType::Rating,  reached,  NotBought, "Rating " + reached + " required"},
        {BlockType::Rating,  beyond,   Locked,    "Rating " + beyond + " required"},
        {BlockType::Level,   "99",     NotBought, "Locked"},
        {BlockType::StageId, "500203", Locked,    "Chapter 3, race 3"},
        {BlockType::StageId, "99905",  Locked,    "Chapter 1, race 5"},
        {BlockType::StageId, "700001", Locked,    "Win it in an event"},
        {BlockType::StageId, "x",      Locked,    "Locked"},
        {BlockType::Custom,  "-5",     Locked,    "Locked"},
        {BlockType::ShopId,  "-5",     NotBought, "Comes with a special offer"},
    };
    for (const auto& c : cases)
    {
        INFO(c.data);
        BodyPartItem forSale = PicoPart(201), owned = PicoPart(101);
        forSale.blocker = owned.blocker = Blocker{c.type, "", c.data};
        CHECK(CustomizationTrade::StateOf(pico, forSale) == c.state);
        CHECK(CustomizationLocks::GetLocalizedBlockReasonByBlocker(forSale.blocker) == c.text);
        // The owned part carries the same lock, so a lock must not hold back what the player
        // already has.
        CHECK_FALSE(CustomizationLocks::IsLocked(pico, owned));
    }
}

TEST_CASE_FIXTURE(Stylist, "every lock of the game can be opened")
{
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
    {
        INFO(car.name);
        const auto config = CarCustomization::GetConfig(car.id());
        REQUIRE(config);
        // Parts, kits and rims are put into one list, so that a single loop can try every kind of
        // lock.
        std::vector<CustomizationItem> items(config->bodyParts.begin(), config->bodyParts.end());
        items.insert(items.end(), config->bodyKits.begin(), config->bodyKits.end());
        const auto rims = CarCustomization::rimConfig();
        items.insert(items.end(), rims->wheelParts.begin(), rims->wheelParts.end());
        CarServiceManager::TrySetCarPurchased(car.id(), true);
        // With the car owned and fully upgraded, a rating that is still out of reach could not be
        // reached at all.
        Service<UpgradeService>().InstallAllUpgradeForCar(car.id());
        // A stage lock has only to name a stage that exists, since no stage is won here, and text
        // that is no number makes stoi throw. The other locks must be open by now, but only for
        // cars that the player can see.
        for (const CustomizationItem& item : items)
            if (BaseOf(item).GetBlockType() == BlockType::StageId)
                CHECK(BaseModel::GetById<StageMetaVask>(std::stoi(BaseOf(item).blocker->data)));
            else if (car.isVisible)
                CHECK_FALSE(CustomizationLocks::IsLocked(car.id(), item));
    }
}

TEST_CASE("a marker has a size however near the camera comes")
{
    // Distance 0 is the case that matters: a size that grew without limit as the camera came
    // closer would fail there.
    for (const float distance : {0.0f, 7.0f, 50.0f, 150.0f})
        CHECK(CarPartPoints().MarkerScaleAt(distance) <= 10);
}

TEST_CASE("a marker over the car opens its slot, and one behind the car takes no click")
{
    Game game({.display = Display::Blank});
    game.Press("garage");
    game.Run(1);
    game.Press("customization");
    game.Run(1);
    game.Press("point-BumperFront");
    game.Run(1);
    CHECK(Driver::Words("offer/kind") == "Front bumper");
    // TryPress answers with an empty text when the click went through. Here the exhaust lies
    // behind the car, so some text must come back.
    CHECK(game.TryPress("point-Exhaust") != "");
    // Steps on to the rear bumper without a click, and the camera follows to that side.
    game.Type("e");
    game.Run(1);
    CHECK(Driver::Words("offer/kind") == "Rear bumper");
    CHECK(game.TryPress("point-Exhaust") == "");       // the camera has gone round
}
