// Every row of the store's table is bought in its own way, and what it gave is looked for after a restart.
#include "campaign/Campaign.h"
#include "data/texts/LocDB.h"
#include "store/PurchaseMetaInfo.h"
#include "store/Regular.h"
#include "timedevents/TimedEvent.h"
#include "timedevents/TimedEventSaveData.h"
#include "timedevents/TimedEvents.h"

namespace
{
// Buys one row in a new profile, restarts, and then compares what the row promises with what the
// loaded game holds. Goods that were given but not saved are thus found missing. Coins and gold
// are left to the test itself, as they are checked alike for each type.
struct Collector : Regular
{
    static constexpr int purse = 1000;                 // gold

    static int EventCar() { return TimedEvents::GetCarIdOf(BaseModel::QueryAll<TimedEventMetaVask>().front()).value(); }

    // Takes an id and not a row, since the tables are read anew on each start and a reference from
    // before would no longer hold.
    void BuyAfresh(int id)
    {
        StartAnew();
        Run(1);
        PlatformServices::answers().purchase = {};
        PlatformServices::answers().playAd = {};
        wallet().SetSoft(0);
        wallet().SetHard(purse);
        // Six of ten units stay in the tank, so a refill has something to do, and added fuel can
        // be told from a full tank.
        fuel().ChangeFuel(-4);
        const StoreItemMetaVask& item = *BaseModel::GetById<StoreItemMetaVask>(id);
        heard.clear();
        const bool isEventCar = item.itemType == StoreItemType::TimedEventCar;
        // The car of an event needs that car in its purchase info; other items are bought for the
        // one car that the tests use.
        Buy({&item, isEventCar ? PurchaseMetaInfo::Create(EventCar(), 1, {{.carId = EventCar()}}) : PurchaseMetaInfo::Create(pico)});
        CHECK(RunUntil([this] { return !heard.empty(); }, 5));
        CHECK(heard == "S+");
        Restart();
        Run(1);
    }

    // What it gives besides coins and gold.
    static void CheckGoods(const StoreItemMetaVask& item)
    {
        using enum StoreItemType;
        UpgradeService& upgrades = Service<UpgradeService>();
        const std::string name = LocDB::Get(item.name);
        const auto isNamed = [&name](const char* word) { return name.find(word) != name.npos; };
        switch (item.itemType)
        {
        case Soft:
        case Hard:
        case Reward: return;
        case Fuel:
            // Ten is the tank without extras, so an item that enlarges it by 5 must give 15, and
            // other fuel items must leave it at 10.
            CHECK(fuel().maxFuel() == (item.fuelBonusType == FuelBonusType::UpgradeMax ? 10 + item.fuelBonus : 10));
            // Reads as "if it is of this type, then". The second pair of brackets is needed, as
            // doctest can't take an expression with || apart.
            CHECK((item.fuelBonusType != FuelBonusType::RefuelToMax || fuel().isFuelFull()));
            CHECK((item.fuelBonusType != FuelBonusType::AddFuel || fuel().currentFuel() == 6 + item.fuelBonus));
            return;
        case Special:
        case BodyKits:
            CHECK(fuel().isFuelFull());
            CHECK((item.carId == -1 || CarServiceManager::IsCarOwned(item.carId)));
            CHECK((!item.IsSpecialOfferMechanic() || Words("mechanicsButton") == "3/3"));
            return;
        // The crate's key is its text name without the prefix: "#ui_container_11" is counted as
        // "container_11".
        case Containers: CHECK(inventory().GetCount(item.name.substr(std::strlen("#ui_"))) == 1); return;
        case Mechanics: CHECK(Words("mechanicsButton") == "3/3"); return;
        case StoreItemType::Subscription:
            // The hour makes up for the seconds since the purchase, which would otherwise turn 7
            // days into 6.
            CHECK((SubscriptionManager::remainingSeconds() + hour) / day == (isNamed("week") ? 7 : isNamed("month") ? 30 : 365));
            return;
        case VIP:
            CHECK(VIPService::currentVIPLevel() == (isNamed("Bronze") ? 1 : isNamed("Silver") ? 2 : 3));
            CHECK(VIPService::isCurrentVIPPermanent() == isNamed("for good"));
            // For a level for good no time remains, and the added hour alone still divides to 0.
            CHECK((VIPService::remainingVIPTime() + hour) / day == (isNamed("30 days") ? 30 : 0));
            return;
        case CarUpgradesPack:
            // The level is the last character of the name, so this holds for single digits only: a
            // name that ends in 3 means level 3 for each kind of part.
            for (const UpgradeName kind : availableUpgradeNames)
                CHECK(upgrades.GetInstalledUpgradeLevel(pico, kind) == item.name.back() - '0');
            return;
        case FreeRideTrackSetings: CHECK(FreeRideManager::isTrackSettingsAvailable()); return;
        case TimedEvent:                               // it waits for an event to take it
            // The gold of such an item is kept in the event's save and not paid into the purse,
            // which is why the test adds no goldBonus for this type.
            REQUIRE(Record<TimedEventSaveData>().boughtGold.size() == 1);
            CHECK(Record<TimedEventSaveData>().boughtGold.front().value == item.goldBonus);
            return;
        case TimedEventCar: CHECK(CarServiceManager::IsCarOwned(EventCar())); return;
        // A new type in the table fails here until someone adds its check, so it can't pass
        // unnoticed.
        default: FAIL("say here what this type of item gives");
        }
    }
};
}

TEST_CASE_FIXTURE(Collector, "every item of the table gives what it promises, for what it asks")
{
    std::vector<int> ids;                              // a restart reads the tables anew
    for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
        ids.push_back(item.id());
    for (const int id : ids)
    {
        INFO(id);
        BuyAfresh(id);
        const StoreItemMetaVask& item = *BaseModel::GetById<StoreItemMetaVask>(id);
        // Only prices in gold leave a trace in the purse; for other kinds of cost the expected
        // loss is 0. An item for 40 gold without a bonus must leave 960 of the 1000.
        const int price = item.costType == CostType::Gold || item.costType == CostType::GoldAndFree ? item.costValue : 0;
        CHECK(wallet().totalSoft() == item.moneyBonus);
        CHECK(wallet().totalHard() == purse - price + (item.itemType == StoreItemType::TimedEvent ? 0 : item.goldBonus));
        CheckGoods(item);
        CHECK(errors == 0);
    }
}

TEST_CASE_FIXTURE(Collector, "the car of every timed event can be bought when the event is over")
{
    for (const TimedEventMetaVask& event : BaseModel::QueryAll<TimedEventMetaVask>())
    {
        INFO(event.id());
        // Looks up the offer from the car's side, so an event whose car has no offer fails under
        // its own id.
        CHECK(TimedEventUtils::GetOfferByCar(TimedEvents::GetCarIdOf(event).value()));
    }
}
