/*
 * Checks the typed event channels and the event through which a server profile takes over values.
 * Handlers write into local variables, and each test raises an event and reads them back, so the
 * order of the raises matters. The last test builds two lists of records keyed by type and sees
 * which pairs the event hands to a callback.
 */
#include "core/SaveData.h"
#include "economy/EconomyEvents.h"
#include "persistence/PersistenceEvents.h"
#include "race/RaceEvents.h"
#include <doctest/doctest.h>


namespace
{
struct Wallet : SaveDataBase { int money = 0; };
struct Fuel : SaveDataBase { int units = 0; };
struct Language : SaveDataBase {};
}

TEST_CASE("each kind of record is a channel of its own")
{
    std::string heard;
    const Subscription sales = GlobalEventSystem<CarSaleEvent>::Subscribe([&heard](const CarSaleEvent& e) { heard += "sold " + std::to_string(e.id); });
    GlobalEventSystem<RaceStartedEvent>::Raise({});
    CHECK(heard.empty());
    GlobalEventSystem<CarSaleEvent>::Raise({7});
    CHECK(heard == "sold 7");

    // The cleanup drops the handler although its Subscription is still in scope, so the sale of 8
    // adds nothing.
    GlobalEventSystemMaitenance::CleanupEventSystem();
    GlobalEventSystem<CarSaleEvent>::Raise({8});
    CHECK(heard == "sold 7");
}

TEST_CASE("a handler's exception reaches the raiser, and the next raise calls everybody again")
{
    int before = 0, after = 0;
    bool throws = true;
    using Bus = GlobalEventSystem<ResetAllEvent>;
    const Subscription first = Bus::Subscribe([&before](auto&) { ++before; });
    const Subscription second = Bus::Subscribe([&throws](auto&) { if (throws) throw std::runtime_error("expected"); });
    const Subscription third = Bus::Subscribe([&after](auto&) { ++after; });
    // Handlers run in the order they subscribed: the first has counted, the second throws, and the
    // third is not reached.
    CHECK_THROWS(Bus::Raise({}));
    CHECK(before == 1);
    CHECK(after == 0);
    throws = false;
    Bus::Raise({});
    CHECK(before == 2);
    CHECK(after == 1);
}

TEST_CASE("a profile from the server may take values over from the one in use")
{
    Wallet current, incoming;
    Fuel fuel;
    Language language;
    current.money = 500;
    fuel.units = 3;
    const PlayerDataWillBeUpdatedFromServerEvent::Records inUse{{typeid(Wallet), &current}, {typeid(Fuel), &fuel}};
    const PlayerDataWillBeUpdatedFromServerEvent::Records fromServer{{typeid(Wallet), &incoming}, {typeid(Language), &language}};
    const PlayerDataWillBeUpdatedFromServerEvent event{inUse, fromServer};

    event.MigrateSaveData<Wallet>([](Wallet& now, Wallet& next) { next.money = now.money; });
    CHECK(incoming.money == 500);
    bool called = false;
    // Fuel is in use but not from the server, and Language the other way round; migration needs a
    // record on both sides, so neither callback runs.
    event.MigrateSaveData<Fuel>([&](Fuel&, Fuel&) { called = true; });
    event.MigrateSaveData<Language>([&](Language&, Language&) { called = true; });
    event.OnNullServerData<Wallet>([&](Wallet&) { called = true; });
    CHECK_FALSE(called);
    event.OnNullServerData<Fuel>([&](Fuel& now) { called = now.units == 3; });
    CHECK(called);
}
