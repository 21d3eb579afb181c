// What the cars can wear, what the player owns of it, and how that is stored.
#include "carmodel/CarFactory.h"
#include "carmodel/CarModelEvents.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/looks/CarCustomizationSaveData.h"
#include "driving/nitro/CarNitroEffects.h"
#include "flow/Game.h"
#include "foundation/RecordJson.h"

namespace
{
// Gives the tests the ids they share and two short ways to look things up. Part needs an id that
// the Pico's config has, since the result is dereferenced unchecked. Worn returns a copy, so it
// has to be called again after each change or restart.
struct Wardrobe : Game
{
    static constexpr int pico = 36, kestrel = 37, bandit = 3, banditX = 51;
    static constexpr int stockSkirts = 103, streetSkirts = 203, raceSkirts = 303, raceBumper = 301;

    static BodyPartItem Part(int id) { return *CarCustomization::GetConfig(pico)->GetBodyPart(id); }
    static CurrentVisualSetup Worn(int carId = pico) { return CarCustomization::GetCustomizationCarPrefs(carId).currentVisualSetup; }
};
}

TEST_CASE("a saved list of parts is read as far as it can be")
{
    // Each text is read and written back, which shows what was kept. Empty pieces, a key that is
    // no number and a piece without "=" are dropped, and what follows a second "=" is ignored.
    // Spaces and a plus sign do no harm. 2147483648 is one more than an int can hold, so that pair
    // goes while its neighbour stays.
    const std::pair<const char*, const char*> cases[] = {
        {"1=12;;7=3;", "1=12;7=3;"},  {"1=12;x=3;7;7=3", "1=12;7=3;"}, {"3=5=8;", "3=5;"},
        {" +1 = -1 ;", "1=-1;"},      {"1=2147483647;2=2147483648;", "1=2147483647;"},
    };
    for (const auto& [text, read] : cases)
        CHECK(CarVisualSettings::ConvertBodyPartToString(CarVisualSettings::ConvertBodyPartFromString(text)) == read);
}

TEST_CASE("a rim costs a share of the car")
{
    // A price is divided by 10, doubled and rounded to steps of 50. 10,125 coins give 2025, or
    // 40.5 steps, which becomes 40 and so 2000; 10,130 give 2026 and so 2050. Three gold must come
    // out as 1500 coins would. A car without a price takes its class's value, 1234 rounded to
    // 1250, or, where the class has none, the default: 5000 / 10 * 2 = 1000.
    const RimSharedConfig rims{.divider = 10, .categoryCoefficient = 2, .defaultWheelCost = 5000,
                               .classCoefficients = {{CarClass::Class2, 1234}}, .roundingOffValue = 50};
    const struct { int coins, gold; CarClass carClass; int cost; } cases[] = {
        {10'125, 0, CarClass::Class2, 2000},           // a half goes to the even step
        {10'130, 0, CarClass::Class2, 2050},
        {0,      3, CarClass::Class2, 300},
        {0,      0, CarClass::Class2, 1250},
        {0,      0, CarClass::Class3, 1000},
    };
    for (const auto& c : cases)
    {
        PlayerCarMetaVask car;
        car.creditsCost = c.coins;
        car.goldCost = c.gold;
        car.carClass = c.carClass;
        CHECK(rims.GetWheelCostForCar(&car) == c.cost);
    }
}

TEST_CASE("a config may state its stock look in either place, or in both")
{
    const char* look = R"("bodyKitId":2, "frontRimPartId":4, "bodyParts":[{"type":"Roof", "id":5}])";
    // The doubled braces are literal ones, so the three texts hold the look directly, inside
    // currentVisualSetup, and in both places.
    for (const std::string& visual : {std::string(look), fmt::format(R"("currentVisualSetup":{{{}}})", look),
                                      fmt::format(R"({0}, "currentVisualSetup":{{{0}}})", look)})
    {
        INFO(visual);
        auto config = JSON::Parse<CarSharedConfig>(R"({"defaultVisual":{)" + visual + "}}").value();
        config.PostDeserialize();
        CurrentVisualSetup fresh;
        fresh.Load(config.defaultVisual);
        // A setup loaded from the config and the config's own one must agree, wherever the look
        // was stated.
        for (const CurrentVisualSetup& stock : {fresh, config.defaultVisual.currentVisualSetup})
            CHECK(std::tuple(stock.bodyKitId, stock.frontRimPartId, stock.GetBodyPartId(BodyPartType::Roof)) == std::tuple(2, 4, 5));
    }
}

TEST_CASE_FIXTURE(Wardrobe, "every car begins in its stock kit, and each kit dresses all of its slots")
{
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
    {
        INFO(car.name);
        const auto config = CarCustomization::GetConfig(car.id());
        REQUIRE(config);
        const CurrentVisualSetup stock = Worn(car.id());
        // Nothing has been bought here, so the stock kit and the stock rim must count as owned by
        // themselves.
        CHECK(CarCustomization::IsItemOwned(car.id(), *config->GetBodyKitItem(stock.bodyKitId)));
        CHECK(CarCustomization::IsItemOwned(car.id(), *CarCustomization::rimConfig()->GetWheelPartItem(stock.frontRimPartId)));
        // The slots that the stock look fills are the measure. A kit without a default part for
        // one of them fails here.
        for (const CarBodyKitItem& kit : config->bodyKits)
            for (const BodyPartHolder& slot : stock.bodyParts)
                CHECK(config->GetDefaultBodyPart(kit.id, slot.type));
    }
}

TEST_CASE_FIXTURE(Wardrobe, "a kit is owned before it is worn, lasts over a restart, and leaves the stock look alone")
{
    const CarBodyKitItem street = CarCustomization::GetBodyKitItem(bandit, 2).value();
    CarCustomization::AddOwnedBodyKit(street);
    // Owning a kit does not put it on. The first TryInstall does, and the second returns false
    // because there is nothing left to change.
    CHECK(!CarCustomization::IsItemInstaled(bandit, street));
    CHECK(CarCustomization::TryInstall(bandit, street));
    CHECK(!CarCustomization::TryInstall(bandit, street));
    // The config is shared by everything that reads it, so an install must change the saved look
    // and not the default it started from.
    CHECK(CarCustomization::GetConfig(bandit)->defaultVisual.currentVisualSetup.GetBodyPartId(BodyPartType::Skirts) == stockSkirts);

    Restart();
    CHECK(Worn(bandit).GetBodyPartId(BodyPartType::Skirts) == streetSkirts);
    CHECK(CarCustomization::GetCustomizationCarPrefs(bandit).IsPartOwned(streetSkirts));
    // The two cars share a model but not a look, and a kit that is asked for by car names that car
    // as its own.
    CHECK(Worn(banditX).bodyKitId == 1);               // of the same model
    CHECK(CarCustomization::GetBodyKitItem(banditX, 2)->carId == banditX);
}

TEST_CASE_FIXTURE(Wardrobe, "a car keeps the vinyls that it comes with")
{
    CHECK(CarCustomization::GetConfig(kestrel)->defaultVisual.currentVisualSetup.vinylLayers->size() == 2);
    CarCustomization::TryInstall(kestrel, CarCustomization::GetBodyKitItem(kestrel, 2).value());
    // The list is absent, not empty: the saved look says nothing about vinyls, and a restart must
    // not turn that into a list.
    CHECK(!Worn(kestrel).vinylLayers);
    Restart();
    CHECK(!Worn(kestrel).vinylLayers);
    // Shows that the install itself was stored. Without this, the check above would also pass on a
    // look that had been lost.
    CHECK(Worn(kestrel).bodyKitId == 2);
}

TEST_CASE_FIXTURE(Wardrobe, "a part brings its linked one only in place of a part that does not bear it")
{
    // The race bumper brings the race skirts along. They replace the stock skirts, 103 by 303, but
    // the street skirts, 203, stay.
    int before = stockSkirts, after = raceSkirts;
    SUBCASE("beside stock skirts") {}
    SUBCASE("beside street skirts") { before = after = streetSkirts; }
    // Adding a part must also put it on, since nothing else in the test fits the street skirts.
    CarCustomization::AddOwnedBodyParts({Part(before)}, pico);
    CHECK(CarCustomization::TryInstall(pico, Part(raceBumper)));
    CHECK(Worn().GetBodyPartId(BodyPartType::Skirts) == after);
}

TEST_CASE_FIXTURE(Wardrobe, "a rim that is fitted again is photographed, and flames leave the pipes that are fitted")
{
    std::vector<int> changed;
    const Subscription heard = GlobalEventSystem<CarCustomizationCarUpdated>::Subscribe([&](auto& event) { changed.push_back(event.carId); });
    CHECK(CarCustomization::TryInstall(pico, *CarCustomization::rimConfig()->GetWheelPartItem(5)));
    // The whole list is compared, so a missing event fails, and so does a second one for the same
    // install.
    CHECK(changed == std::vector{pico});

    // Builds a new car from the saved look, counts its flames and takes it down at once, so that
    // no car is left over for the next count. The count is read first, because the effects go with
    // the object.
    const auto flames = []
    {
        const Ref<PlayerCar> car = CarFactory::CreatePlayerCar(pico, nullptr, false);
        const size_t count = car->Get<CarNitroEffects>()->exhaustPoints.size();
        DestroyNow(car->object());
        return count;
    };
    CHECK(flames() == 2);
    CarCustomization::InstallBodyParts(CarCustomization::GetBodyKitItem(pico, 3)->defaultBodyParts, pico);
    CHECK(flames() == 4);                              // the racing kit has two pipes on each side
}

TEST_CASE_FIXTURE(Wardrobe, "a damaged text costs only the pieces that are damaged")
{
    CarVisualSettings& stored = *CarCustomization::saves().GetOrCreateCustomizationCarPrefs(pico, true);
    // The first pair has no number for its value and is lost, while the second still dresses the
    // skirts.
    stored.bodyPartsString = "1=oops;3=203;";
    // "abc" is no number and 999 is a number without a rim. Both are left out, and 5 and 9 keep
    // their order.
    stored.ownedWheelsString = "5;abc;999;9;";
    CHECK(Worn().GetBodyPartId(BodyPartType::Skirts) == streetSkirts);
    CHECK(CarCustomization::GetCustomizationCarPrefs(pico).ownedWheels == std::vector{5, 9});
    CHECK(errors == 0);
}
