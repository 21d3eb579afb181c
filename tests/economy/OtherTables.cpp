// A player at home on one server looks in at another, whose owner has edited the tables or never brought them up to date.
#include "account/Account.h"
#include "account/SeenCopies.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/looks/CarCustomizationSaveData.h"
#include "data/BuiltIn.h"
#include "data/Database.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/RewardManager.h"
#include "economy/Visitor.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/items/ContainerUtils.h"
#include "flow/GameUI.h"
#include "persistence/server/Requests.h"
#include "server/Sql.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"
#include "store/PurchaseMetaInfo.h"
#include "store/SpecialOffers.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include <random>

TEST_CASE_FIXTURE(Visitor, "shorter tables of another server take nothing from who comes home again")
{
    Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(25));
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    Service<UpgradeService>().TryPurchaseMechanic(*BaseModel::GetById<StoreItemMetaVask>(801));
    Service<FuelService>().ChangeFuel(200);
    Give("car_drawing_4", 7);
    Give("car_drawing_6", 12);
    Give("container_12", 3);
    ContainerUtils::Open("container_12", 1);
    Restart();
    Run(5);
    REQUIRE(Service<PlayerManager>().GetCurrentLevel() == 25);
    LookAround();
    Json before = Belongings();
    const Json atHome = before;

    Serve("PlayerLevelMetaVask", [](Rows& levels) { levels.resize(1); });
    Serve("CarMechanicMetaVask", [](Rows& mechanics) { std::erase_if(mechanics, [](auto& row) { return row["m_id"] == paidMechanic; }); });
    Serve("PlayerCarMetaVask", [](Rows& cars)
    {
        for (Json& car : cars)
            if (car["m_id"] == vanta)
                car["drawingsCount"] = 0;              // sold for money here
            else if (car.value("drawingsCount", 0) > 0)
                car["drawingsCount"] = 2;
    });
    Serve("ContainerMetaVask", [](Rows& containers)
    {
        for (Json& container : containers)
            container["cellGenerators"][0]["items"][0]["chance"] = 50;
    });
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><fuelParams><maxAllowedCurFuel>20</maxAllowedCurFuel><initialFuelMaxSize>15</initialFuelMaxSize>"
                           "</fuelParams></GlobalParams>"));
    Restart();
    Run(5);
    CHECK(Service<PlayerManager>().GetCurrentLevel() == 1);
    CHECK(Service<PlayerManager>().GetExperienceRatio() == 1);
    CHECK(Service<UpgradeService>().GetMechanicsUsageInfo().total() == 2);
    Service<PlayerManager>().AddExperience(10);
    Service<FuelService>().ChangeFuel(-1);
    before["FuelState"]["currentFuel"] = std::to_string(Service<FuelService>().currentFuel());
    CHECK(Service<FuelService>().currentFuel() > 200);
    CHECK(Service<FuelService>().maxFuel() == 15);
    LookAround();
    CHECK(Belongings() == before);

    std::filesystem::remove_all(content());
    Restart();
    Run(5);
    CHECK(Service<PlayerManager>().GetCurrentLevel() == 25);
    CHECK(Service<UpgradeService>().GetMechanicsUsageInfo().total() == 3);
    CHECK(Belongings() == atHome);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "drawings of no use bring as much on a server that pays nothing for them")
{
    Serve("PlayerCarMetaVask", [](Rows&) {});
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><general><ownedCarDrawingCompensation>0</ownedCarDrawingCompensation></general></GlobalParams>"));
    Give("car_drawing_4", 20);
    const int coins = wallet().totalSoft();
    Restart();
    Run(5);
    CHECK(inventory().GetCount("car_drawing_4") == 18);
    CHECK(wallet().totalSoft() == coins + 2 * CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "what was earned at home is worth as much when the next start is on another server")
{
    int64_t away = 0;                                  // seconds
    int coins = 0, gold = 0;                           // that are due
    std::optional<InterfaceLock> lock;                 // nothing that is queued shows
    SUBCASE("ten days of a subscription")
    {
        Run(1);
        PlatformServices::answers().allowance.reset();
        PlatformServices::answers().purchase = {};
        ShopManager::Buy({SubscriptionManager::GetMonthlyStoreItem()}, {}, {}, false);
        REQUIRE(RunUntil([] { return IsOpen("UISubscriptionRewardContext"); }, 10));
        Press("ok");
        Run(1);
        const SubscriptionAdvantages daily = SubscriptionManager::advantages();
        away = 10 * 86400, coins = 10 * daily.soft, gold = 10 * daily.hard;
    }
    SUBCASE("a level")
    {
        lock = GameUI::Lock();
        Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(2));
        const DropReward& reward = BaseModel::GetById<PlayerLevelUpDropMetaVask>(2)->dropReward;
        coins = reward.dropCoins.amount, gold = reward.dropGold.amount;
    }
    REQUIRE(coins > 0);
    coins += wallet().totalSoft();
    gold += wallet().totalHard();

    Serve("PlayerLevelUpDropMetaVask", PayOneCoin);
    Serve("StoreItemMetaVask", [](Rows& items)
    {
        for (Json& item : items)
            if (item["storeItemId"].get<std::string>().starts_with("racing.subscription"))
                item["storeItemId"] = "other." + item["storeItemId"].get<std::string>();
    });
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><subscription><rewardMaxDays>1</rewardMaxDays><advantageSoft>10</advantageSoft>"
                           "<advantageHard>0</advantageHard></subscription></GlobalParams>"));
    Restart(double(away));
    lock.reset();
    Run(10);
    std::filesystem::remove_all(content());
    Restart();
    Run(10);
    CHECK(wallet().totalSoft() >= coins);
    CHECK(wallet().totalHard() >= gold);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "a chapter that is shorter on another server is not over at home")
{
    for (const int stageId : {500001, 500002, 500003})
        Statistics::CommitRaceResult(stageId, StageResultType::Win);
    Serve("StageMetaVask", [](Rows& rows)
    {
        std::erase_if(rows, [](const Json& row) { return row["raceChainId"] == 5000 && row["order"] > 3; });
    });
    Restart();
    Run(5);
    REQUIRE(ChapterManager::GetChainStageList(5000).size() == 3);
    std::filesystem::remove_all(content());
    Restart();
    Run(5);
    CHECK(ChapterManager::Story().GetFirstAvaliableStage() == StageUtils::GetStageMeta(500004));
    CHECK_FALSE(Record<ChapterCompletionSaveData>().IsChapterRewardCollected(5000));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "a run on another server's road leaves the best one at home alone")
{
    CHECK_FALSE(DriveFreeRace(3));
    Serve("StageMetaVask", [](Rows& stages)
    {
        for (Json& stage : stages)
            stage["levelSeed"] = 77;
    });
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><general><overrideGhostVersion>9</overrideGhostVersion></general></GlobalParams>"));
    Restart();
    Run(1);
    CHECK_FALSE(DriveFreeRace(5));
    CHECK(DriveFreeRace(1));                                   // this road has a best run too
    std::filesystem::remove_all(content());
    Restart();
    Run(1);
    CHECK(DriveFreeRace(1));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "a best run in another server's faster cars leaves the one at home alone")
{
    const auto farthestAtHome = [] { return GhostData::LoadFromFile(1, RaceType::FreeRace).value().distance; };
    DriveFreeRace(3);
    const int best = farthestAtHome();
    Serve("NitroSetupMeta", [](Rows&) {});
    Restart();
    Run(1);
    CHECK(DriveFreeRace(6));                           // against the one at home, until he has a better one here
    CHECK(farthestAtHome() == best);
    std::filesystem::remove_all(content());
    Restart();
    Run(1);
    CHECK(DriveFreeRace(1));
    CHECK(farthestAtHome() == best);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "what began by another server's tables takes no longer at home than by those at home")
{
    constexpr int64_t aMinute = 60, anHour = 60 * aMinute;
    Statistics::CommitRaceResult(500103, StageResultType::Win);
    for (const char* table : {"UpgradeMetaVask", "StoreItemMetaVask"})
        Serve(table, [](Rows& rows)
        {
            for (Json& row : rows)
                for (const char* wait : {"setupTime", "timeOutMinutes"})
                    if (row.contains(wait) && row[wait] > 0)
                        row[wait] = 10'000'000;
        });
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><fuelParams><restoreFuelMinutes>1000000</restoreFuelMinutes></fuelParams>"
                           "<specialRacesParams><timedlifeTimeSeconds>1000000000</timedlifeTimeSeconds></specialRacesParams></GlobalParams>"));
    Restart();
    Run(5);
    const StoreItemMetaVask& freeCrate = *ContainerUtils::FindStoreItem(*ContainerUtils::FindContainerMetaVask("container_10"));
    freeCrate.StartTimeOutTimer();
    Service<TimedSpecialRaces>().ResetAndReGenerateAll();
    Service<FuelService>().ChangeFuel(-2);
    UpgradeService& parts = Service<UpgradeService>();
    const std::vector<int> cars = CarServiceManager::allVisibleCarsIds();
    const int car = *std::ranges::find_if(cars, CarServiceManager::IsCarOwned);
    REQUIRE(parts.SetUpgradeInProcess(car, UpgradeName::Turbo, 1, 1e9f));
    const auto waits = [car]
    {
        return std::vector<int64_t>{ContainerUtils::FindStoreItem(*ContainerUtils::FindContainerMetaVask("container_10"))->GetTimeoutLeft(),
                                    TimedSpecialRaces::timeLeft(), Service<FuelService>().remainingTimeToRestoreNextFuel(),
                                    int64_t(Service<UpgradeService>().GetSetupTimer(car, UpgradeName::Turbo))};
    };
    for (const int64_t wait : waits())
        CHECK(wait > 1000 * anHour);

    std::filesystem::remove_all(content());
    Restart();
    const std::vector<int64_t> atHome = waits();
    const int64_t longest[] = {4 * anHour, 6 * anHour, 10 * aMinute, 10};
    for (size_t i = 0; i < atHome.size(); ++i)
    {
        CAPTURE(i);
        CHECK(atHome[i] <= longest[i]);
    }
    Later(4 * anHour);
    Run(1.5f);
    Press("containers");
    CHECK(Shown("container_10/open"));
    CHECK(errors == 0);
}

namespace
{
struct Visit
{
    const char* name;
    void (*beforehand)(Visitor& player);
    void (*serve)();
    void (*there)(Visitor& player);
    void (*homeAgain)(Visitor& player);
};

void WinFirstChapter(Visitor&)
{
    for (const StageMetaVask* stage : ChapterManager::GetChainStageList(5000))
        ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *stage);
    Visitor::wallet().SetHard(0);
}

void ExpectFirstChapterPaid(Visitor& player)
{
    player.CloseRewards();
    CHECK(Visitor::wallet().totalHard() >= RewardManager::GetChapterReward(5000)->gold());
    CHECK(ChapterManager::Story().IsChapterUnlocked(5001));
}

const Visit visits[] = {
    {
        "chapters of a single race, and a story without words",
        [](Visitor&) { WinSampleStages(3); },
        []
        {
            Visitor::Serve("StageMetaVask", [](Visitor::Rows& stages)
            {
                std::erase_if(stages, [](const Visitor::Json& stage)
                {
                    return CampaignsIds::IsStoryRaceChain(stage["raceChainId"]) && stage["order"] > 1;
                });
            });
            Visitor::Serve("GameStoryHintMeta", [](Visitor::Rows& hints)
            {
                std::erase_if(hints, [](const Visitor::Json& hint) { return hint["name"] == "Canada"; });
            });
        },
        [](Visitor& player)
        {
            ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *StageUtils::GetStageMeta(500001));
            player.CloseRewards();
            CHECK(Visitor::Record<ChapterCompletionSaveData>().IsChapterRewardCollected(5000));
            CHECK(ChapterManager::Story().IsChapterUnlocked(5001));
            ChapterManager::OnShowChapter(CampaignsIds::STORY, 5001);
            ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *StageUtils::GetStageMeta(500101));
        },
        [](Visitor& player)
        {
            const ChapterManager::Stages& chapter = ChapterManager::GetChainStageList(5000);
            for (size_t won = 3; won < chapter.size(); ++won)
            {
                CHECK(ChapterManager::Story().GetFirstAvaliableStage() == chapter[won]);
                ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *chapter[won]);
            }
            const int gold = Visitor::wallet().totalHard();
            player.CloseRewards();
            CHECK(Visitor::wallet().totalHard() >= gold + 15);
            CHECK(ChapterManager::Story().GetFirstAvaliableStage() == StageUtils::GetStageMeta(500101));
            CHECK_FALSE(Visitor::Record<ChapterCompletionSaveData>().IsChapterShown(CampaignsIds::STORY, 5001));
        },
    },
    {
        "a chapter whose reward was due before, and pays less there",
        WinFirstChapter,
        [] { Visitor::Serve("ChapterRewardMeta", Visitor::PayOneCoin); },
        [](Visitor& player)
        {
            player.CloseRewards();
            Visitor::wallet().SetHard(0);
        },
        ExpectFirstChapterPaid,
    },
    {
        "a chapter that was over there, and is not at home",
        [](Visitor&) {},
        []
        {
            Visitor::Serve("StageMetaVask", [](Visitor::Rows& stages)
            {
                std::erase_if(stages, [](const Visitor::Json& stage) { return stage["raceChainId"] == 5000 && stage["order"] > 1; });
            });
        },
        [](Visitor&) { ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *StageUtils::GetStageMeta(500001)); },
        [](Visitor& player)
        {
            player.CloseRewards();
            CHECK_FALSE(ChapterManager::Story().IsChapterUnlocked(5001));
            const ChapterManager::Stages& chapter = ChapterManager::GetChainStageList(5000);
            for (size_t won = 0; won < chapter.size(); ++won)
                ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *chapter[won]);
            player.CloseRewards();
            CHECK(Visitor::Record<ChapterCompletionSaveData>().IsChapterRewardCollected(5000));
            CHECK(ChapterManager::Story().IsChapterUnlocked(5001));
        },
    },
    {
        "a first car that no other server knows",
        [](Visitor&)
        {
            Visitor::Record<PlayerCarsSaveData>().m_savedCarsData.clear();     // he begins there
            Visitor::Record<PlayerCarsSaveData>().Save();
        },
        []
        {
            Visitor::Serve("PlayerCarMetaVask", [](Visitor::Rows& cars)
            {
                cars.push_back(cars.front());
                cars.back()["m_id"] = 555;
                for (Visitor::Json& car : cars)
                    car["isPurchasedOnStartGame"] = false;
            });
        },
        [](Visitor& player)
        {
            player.LookAround();
            CHECK(CarServiceManager::TrySetCarPurchased(555, true));
        },
        [](Visitor& player)
        {
            CHECK(CarServiceManager::IsCarOwned(Visitor::pico));
            player.StartStage();
        },
    },
    {
        "special races on roads of its own",
        [](Visitor&) { WinSampleStages(6); },
        []
        {
            Visitor::Serve("StageMetaVask", [](Visitor::Rows& stages)
            {
                for (Visitor::Json& stage : stages)
                    stage["levelResourcePath"] = "Levels/Elsewhere";
            });
            Visitor::Serve("CountryPointStagesMetaVask", [](Visitor::Rows& countries)
            {
                for (Visitor::Json& country : countries)
                    country["stagesNames"] = {"Levels/Elsewhere"};
            });
            REQUIRE(WriteFileWhole(Visitor::content() / "Stages/Levels_Elsewhere.json",
                                   ReadResource("Levels/TexasPlain", {".json"}).value()));
        },
        [](Visitor&) { Service<TimedSpecialRaces>().ResetAndReGenerateAll(); },
        [](Visitor&)
        {
            const std::vector<std::shared_ptr<StageMetaVask>> drawn = Service<TimedSpecialRaces>().GetStages(5000)->all();
            CHECK_FALSE(drawn.empty());
            for (const std::shared_ptr<StageMetaVask>& stage : drawn)
                CHECK(stage->levelResourcePath == StageUtils::GetStageMeta(stage->id())->levelResourcePath);
        },
    },
    {
        "nothing to shape a road with",
        [](Visitor&) { Visitor::Record<IapStoreSaveData>().SetOneTimeOfferBought("racing.track_settings"); },
        []
        {
            Visitor::Serve("StoreItemMetaVask", [](Visitor::Rows& items)
            {
                std::erase_if(items, [](const Visitor::Json& item) { return item["itemType"] == "FreeRideTrackSetings"; });
            });
        },
        [](Visitor&)
        {
            CHECK(!FreeRideManager::GetTrackSettingsStoreItem());
            CHECK(FreeRideManager::isTrackSettingsAvailable());
        },
        [](Visitor&) { CHECK(FreeRideManager::isTrackSettingsAvailable()); },
    },
    {
        "offers of a second",
        [](Visitor&) {},
        []
        {
            REQUIRE(WriteFileWhole(Visitor::content() / "Common/GlobalParams.xml",
                                   "<GlobalParams><salesParams><carPartsPackOfferTime>1</carPartsPackOfferTime>"
                                   "<carPartsPack3RatingMin>0</carPartsPack3RatingMin></salesParams></GlobalParams>"));
            Visitor::Serve("StoreItemMetaVask", [](Visitor::Rows& items)
            {
                for (Visitor::Json& item : items)
                    if (item["itemType"] == "Special" && item.contains("timeOutMinutes"))
                        item["timeOutMinutes"] = 1;
            });
        },
        [](Visitor& player)
        {
            player.Press("garage");
            player.Run(2);
            WinSampleStages(20);
            SpecialOffersManager::RefreshOffers();
            Service<SalesService>().makesOffers = true;
            Service<SalesService>().CheckCarPartsOffer(Visitor::pico);
            player.Run(70);
            CHECK(std::ranges::any_of(BaseModel::QueryAll<StoreItemMetaVask>(), &StoreItemMetaVask::IsTimeOver));
        },
        [](Visitor&)
        {
            CHECK_FALSE(Visitor::Record<SalesSaveData>().IsCarPartsPackExpired(Visitor::pico, 3));
            for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
                CHECK_FALSE(item.IsTimeOver());
        },
    },
    {
        "trifles sold as offers that come once",
        [](Visitor&)
        {
            WinSampleStages(20);
            Visitor::ReachLevel(7);
            Visitor::wallet().SetHard(10);
        },
        []
        {
            Visitor::Serve("StoreItemMetaVask", [](Visitor::Rows& items)
            {
                for (Visitor::Json& item : items)
                    if (item["storeItemId"] == "racing.offer_car_5")
                        item.merge_patch({{"carId", nullptr}, {"moneyBonus", nullptr}, {"goldBonus", 1}, {"costType", "Gold"}, {"costValue", 1}});
                items.push_back({{"m_id", 999}, {"name", "#shop_offer_car_3"}, {"itemType", "Reward"}, {"storeItemId", "free"},
                                 {"moneyBonus", 1}, {"costType", "Free"}, {"timeOutMinutes", 1}});
            });
            Visitor::Serve("CarPresetsMetaVask", [](Visitor::Rows& presets)
            {
                for (Visitor::Json& preset : presets)
                    preset.erase("upgrades");
            });
        },
        [](Visitor& player)
        {
            const int gold = Visitor::wallet().totalHard(), coins = Visitor::wallet().totalSoft();
            ShopManager::Buy({PurchaseService::FindStoreItem("racing.offer_car_5")}, {}, {}, false);
            ShopManager::Buy({PurchaseService::FindStoreItem("free")}, {}, {}, false);
            CHECK(Visitor::wallet().totalHard() == gold);
            CHECK(Visitor::wallet().totalSoft() == coins + 1);
            const StoreItemMetaVask* parts = PurchaseService::FindStoreItem("racing.car_upgrades_pack_3");
            CHECK(SalesService::CarUpgradesPackPurchased({parts, PurchaseMetaInfo::Create(Visitor::pico)}));
            player.Later(120);
        },
        [](Visitor&)
        {
            CHECK_FALSE(ShopManager::IsAlreadyBought(*PurchaseService::FindStoreItem("racing.offer_car_5")));
            CHECK_FALSE(PurchaseService::FindStoreItem("racing.offer_car_3")->IsTimeOver());
        },
    },
    {
        "cars that leave the factory in another dress",
        [](Visitor&) {},
        []
        {
            Visitor::Json bandit = Visitor::Json::parse(ReadResource("DB/Cars/Configs/Bandit", {".json"}).value(), nullptr, true, true);
            bandit["defaultVisual"]["frontRimPartId"] = 3;
            REQUIRE(WriteFileWhole(Visitor::content() / "CarCustomization/Bandit.json", bandit.dump()));
        },
        [](Visitor& player)
        {
            CHECK(CarCustomization::GetCustomizationCarPrefs(Visitor::bandit).currentVisualSetup.frontRimPartId == 3);
            Visitor::Record<CarCustomizationSaveData>().SaveDataBase::Save();
            player.Run(1);
        },
        [](Visitor&)
        {
            const CarVisualSettings look = CarCustomization::GetCustomizationCarPrefs(Visitor::bandit);
            CHECK(look.currentVisualSetup.frontRimPartId == 1);
            CHECK(look.IsWheelOwned(1));
        },
    },
};
}

TEST_CASE("after a visit all goes on at home, whatever there was on the other server")
{
    for (const Visit& visit : visits)
    {
        INFO(visit.name);
        Visitor player;
        visit.beforehand(player);
        visit.serve();
        player.Restart();
        player.Run(3);
        visit.there(player);
        std::filesystem::remove_all(Visitor::content());
        player.Restart();
        player.Run(1);
        visit.homeAgain(player);
        CHECK(player.errors == 0);
    }
}

TEST_CASE("what another server delivers unasked ends no VIP, uses up no offer and locks no menu")
{
    const TemporaryFolder data, serverData;
    const std::string emptied[] = {"racing.offer_car_3", "racing.offer_car_5", "racing.offer_purse"};
    Visitor::Serve("VIPDeliveryMetaVask", [](Visitor::Rows& deliveries)
    {
        for (Visitor::Json& delivery : deliveries)
            delivery["durationDays"] = -3650;
    }, serverData / "content");
    Visitor::Serve("StoreItemMetaVask", [&emptied](Visitor::Rows& items)
    {
        for (Visitor::Json& item : items)
            if (std::ranges::count(emptied, item["storeItemId"].get<std::string>()) > 0)
                for (const char* part : {"carId", "moneyBonus", "goldBonus", "fuelBonus", "bodyKits"})
                    item.erase(part);
    }, serverData / "content");
    ServerProgram(serverData.path).Kill();             // its database is there now
    Sql(serverData / "server.db").Script(
        "CREATE TRIGGER presents AFTER INSERT ON accounts BEGIN INSERT INTO purchases (account, transactionId, product) VALUES "
        "(NEW.id, 'a', 'racing.offer_car_3'), (NEW.id, 'b', 'racing.offer_car_5'), (NEW.id, 'c', 'racing.offer_purse'), "
        "(NEW.id, 'd', 'racing.subscription_week'), (NEW.id, 'e', 'racing.vip_bronze_30'), (NEW.id, 'f', 'racing.offer_car_2'); END");
    const ServerProgram server(serverData.path);
    {
        Customer atHome({.data = data.path});
        VIPService::OnPurchaseVIP(*PurchaseService::FindStoreItem("racing.vip_bronze_30"));
    }
    {
        Customer visiting({.data = data.path, .server = server.address(), .updatesContent = true});
        visiting.Run(3);
        CHECK_FALSE(GameUI::IsLocked());
        CHECK(visiting.Says("message", LocDB::Get("#shop_offer_car_2")));
        for (const char* nothingCame : {"#shop_offer_car_3", "#shop_offer_purse", "#shop_subscription_week"})
            CHECK_FALSE(visiting.Says("message", LocDB::Get(nothingCame)));
    }
    Customer atHome({.data = data.path, .updatesContent = true});
    constexpr int64_t aDay = 86400;
    CHECK(VIPService::remainingVIPTime() > 29 * aDay);
    CHECK(atHome.Record<IapStoreSaveData>().oneTimerOffersBought.empty());
    CHECK(GetRealMoneyPurchasesCount() == 0);
    CHECK(atHome.errors == 0);
}

static int BuyGoldThatComesLater(Customer& player)     // what he has to have then
{
    player.Run(1);
    player.network.Break(Trouble::Busy, "/purchase/receivePurchase");
    PlatformServices::answers().allowance.reset();
    PlatformServices::answers().purchase = {};
    const StoreItemMetaVask& pack = *PurchaseService::FindStoreItem("racing.hard_2");
    const int gold = MoneyManager::main().totalHard() + pack.goldBonus;
    ShopManager::Buy({&pack}, {}, {}, false);
    player.Run(5);
    REQUIRE(MoneyManager::main().totalHard() < gold);
    return gold;
}

TEST_CASE("what comes late is worth what the shop has said, be it the one at home or another server's")
{
    const TemporaryFolder data, serverData;
    const ServerProgram server(serverData.path);
    Visitor::Serve("StoreItemMetaVask", [](Visitor::Rows& items)
    {
        for (Visitor::Json& item : items)
            if (item.contains("goldBonus"))
                item["goldBonus"] = 1;
    }, serverData / "content");
    int gold = 0;
    std::string transaction;
    {
        Customer atHome({.data = data.path});
        const Subscription bought = PlatformServices::Get().store->purchased.Subscribe([&](auto& paid) { transaction = paid.transaction; });
        gold = BuyGoldThatComesLater(atHome);
    }
    const int paidAtHome = gold;
    {
    Customer visiting({.data = data.path, .server = server.address(), .updatesContent = true});
    visiting.network.forge = [&transaction](std::string& answer)       // it calls his purchase its own present
    {
        if (Visitor::Json words = Visitor::Json::parse(answer, nullptr, false); words.is_object() && words["d"] == Visitor::Json::array())
        {
            words["d"].push_back({{"id", 1}, {"transactionId", transaction}, {"purchaseId", "racing.hard_2"}});
            answer = words.dump();
        }
    };
    visiting.Restart();
    visiting.Run(10);
    REQUIRE(PurchaseService::FindStoreItem("racing.hard_2")->goldBonus == 1);
    CHECK(MoneyManager::main().totalHard() < gold);
    visiting.TryPress("UIModalWindowContext/ok");
    gold = BuyGoldThatComesLater(visiting);
    visiting.network.Mend();
    visiting.TryPress("UIModalWindowContext/ok");
    visiting.Run(60);
    CHECK(MoneyManager::main().totalHard() == gold);
    }
    Customer atHome({.data = data.path, .updatesContent = true});
    atHome.Run(10);
    CHECK(MoneyManager::main().totalHard() == paidAtHome);
}

TEST_CASE("a profile that one server has filled to the brim is saved on the next")
{
    const TemporaryFolder data, serverData;
    const ServerProgram server(serverData.path);
    {
        Customer swollen({.data = data.path});
        swollen.Record<IapStoreSaveData>().oneTimerOffersBought.assign(110, std::string(5000, 'x'));
        swollen.Record<IapStoreSaveData>().grantedTransactions.assign(100, std::string(5000, 'x'));
        swollen.Record<IapStoreSaveData>().SaveDataBase::Save();
    }
    for (const int boosters : {0, 3})
    {
        Customer visiting({.data = data.path, .server = server.address()});
        CHECK(visiting.Record<IapStoreSaveData>().grantedTransactions.empty());
        CHECK(visiting.inventory().GetCount("booster_rpm") == boosters);
        visiting.Give("booster_rpm", 3);
        visiting.Run(10);
        CHECK_FALSE(visiting.Shown("window/title"));
    }
}

namespace
{
void BecomeRich()
{
    MoneyManager::main().SetSoft(500'000);
    MoneyManager::main().SetHard(300);
    Service<PlayerManager>().AddExperience(9000);
    VIPService::OnPurchaseVIP(*PurchaseService::FindStoreItem("racing.vip_bronze_30"));
    CarServiceManager::TrySetCarPurchased(Customer::bandit, true);
    Service<UpgradeService>().InstallAllUpgradeForCar(Customer::bandit);
    for (const char* item : {"booster_rpm", "car_drawing_6", "container_12"})
        Customer::Give(item, 3);
    WinSampleStages(20);
}

// Of two profiles, if he is asked at all.
void Choose(Customer& player, const char* profile)
{
    if (!player.TryPress(profile).empty())
        return;
    player.Run(0.1f);
    player.TryPress("UIModalWindowContext/ok");        // he hears what goes with the other
    player.Run(0.1f);
    ProfileStore().FlushAndWait();                     // for the upload, as below
    player.Run(0.1f);
}

// From the map. Whatever stands before the door, he clicks away.
void Enter(Customer& player, const char* door)
{
    for (int tries = 0; tries < 20 && !player.TryPress(door).empty(); ++tries)
    {
        if (!player.TryPress("ok").empty())
            player.Type("escape");
        player.Run(0.6f);
    }
    player.Run(1);
}

void GoRound(Customer& player)
{
    for (const char* door : {"inventory", "containers", "freeRaces", "freeRide", "timedEvent", "garage", "story", "multiplayer"})
        Enter(player, door);
}

struct HostileServer
{
    std::mt19937 chance;
    TemporaryFolder folder;
    std::optional<ServerProgram> program;

    // Some of its tables are nonsense, it delivers what nobody has bought, and claims to have a copy of the player's profile.
    HostileServer(uint32_t seed, const std::string& profile) : chance(seed)
    {
        for (const ISchema* schema : AllTables())
            if (const std::string table(schema->RecordType().name); chance() % 4 == 0 && ReadResource("DB/" + table, {".json"}))
                Visitor::Serve(table, [this](Visitor::Rows& rows) { for (Visitor::Json& row : rows) Garble(row); }, folder / "content");
        ServerProgram(folder.path).Kill();             // its database is there now
        for (const StoreItemMetaVask& item : BuiltInTable<StoreItemMetaVask>().GetItems())
            if (chance() % 4 == 0)
                Sql(folder / "server.db").Script(fmt::format(
                    "CREATE TRIGGER present{0} AFTER INSERT ON accounts BEGIN INSERT INTO purchases (account, transactionId, product) "
                    "VALUES (NEW.id, '{0}', '{1}'); END", item.id(), item.storeItemId).c_str());
        Visitor::Json copy = Visitor::Json::parse(profile);
        for (Visitor::Json& record : copy)
            GarbleProfile(record);
        std::string text = copy.dump();
        std::ranges::replace(text, '~', '\xff');       // no character in UTF-8
        Sql(folder / "server.db").Script("CREATE TABLE lies (mark, state); CREATE TRIGGER lie AFTER INSERT ON accounts BEGIN "
                                         "INSERT INTO copies (account, mark, state) SELECT NEW.id, mark, state FROM lies; END");
        Sql(folder / "server.db").Run("INSERT INTO lies VALUES (?, ?)", SeenCopies::MarkOf(text), text);
        program.emplace(folder.path);
    }

    void Garble(Visitor::Json& value)
    {
        constexpr int64_t others[] = {-1'000'000'000, -1000, -1, 0, 1, 7, 1000, 1'000'000, 1'000'000'000};
        if (value.is_structured())
        {
            for (auto& [key, part] : value.items())
                if (key != "m_id")
                    Garble(part);
        }
        else if (chance() % 12 == 0 && value.is_number())
            value = others[chance() % std::size(others)];
        else if (chance() % 12 == 0 && value.is_boolean())
            value = !value.get<bool>();
    }

    // A profile, in which every scalar is a text: entries are gone, come twice or stand under other ids, and texts say anything.
    void GarbleProfile(Visitor::Json& part)
    {
        static const std::string others[] = {"-2147483648", "-1", "0", "7", "1000000", "2147483647", "9223372036854775807", "NaN", "Infinity",
                                             "1E+38", "True", "False", "", "null", "~", "{0}<b>", std::string(20'000, 'x')};
        const auto other = [&] { return others[chance() % std::size(others)]; };
        if (part.is_array() && !part.empty() && chance() % 4 == 0)
            part.push_back(part[chance() % part.size()]);
        if (part.is_object() && !part.empty() && chance() % 12 == 0)
            part[other()] = Visitor::Json(*std::next(part.begin(), ptrdiff_t(chance() % part.size())));
        for (auto& [key, child] : part.items())
            if (child.is_structured())
                GarbleProfile(child);
            else if (key != "__class" && chance() % 12 == 0)
                child = other();
        if (part.is_array())
            std::erase_if(part.get_ref<Visitor::Json::array_t&>(), [&](auto&) { return chance() % 12 == 0; });
    }
};
}

TEST_CASE_FIXTURE(Customer, "a profile may hold numbers that no game writes")
{
    BecomeRich();
    const int worthOfParts = Service<UpgradeService>().GetAllUpgradesCost(bandit);
    Visitor::Json profile = Visitor::Json::parse(Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile());
    profile["SaveData.MoneySaveData"]["money"] = profile["SaveData.FuelStateSaveData"]["currentFuel"] = "-2147483648";
    Visitor::Json& cars = profile["SaveData.PlayerCarsSaveData"]["m_savedCarsData"];
    for (Visitor::Json& car : cars)
        car["isPurchased"] = "False";
    profile["SaveData.StatisticsSaveData"].erase("unlockedCarsIDs");   // or they would come back
    Visitor::Json& parts = cars[std::to_string(bandit)]["upgrades"]["upgradesDictionary"];
    parts["Differential"]["upgradeLevel"] = "2147483647";
    parts["Turbo"]["upgradeState"] = "77";
    Service<SaveDataProxy>().saveDataManager->SetCurrentSavedData(SaveDataManager::ReadWholeProfile(profile.dump()).value());
    CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(bandit, UpgradeName::Differential) == UpgradeService::MAX_UPGRADE_LEVEL);
    CHECK(Service<UpgradeService>().GetAllUpgradesCost(bandit) <= worthOfParts);
    CHECK(wallet().totalSoft() == 0);
    CHECK(Service<FuelService>().currentFuel() == 0);
    CHECK(CarServiceManager::GetOwnedCarIds() == std::vector{pico});
}

TEST_CASE("whatever another server's tables, answers and copies of the profile say, nothing stops the game, and a visit takes nothing away")
{
    for (const uint32_t seed : {1, 2, 4, 77})
    {
        INFO("seed ", seed);
        const bool takesCopy = seed % 2 == 0;
        const TemporaryFolder data;
        std::map<std::string, int64_t> before;
        std::string profile;
        {
            Customer atHome({.data = data.path});
            BecomeRich();
            atHome.Run(12);
            ProfileStore().FlushAndWait();             // an upload waits for the disk, which knows nothing of the driver's clocks
            atHome.Run(1);
            REQUIRE(ProfileSync::HasCopyOnServer());
            before = Wealth();
            profile = Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile();
        }
        HostileServer server(seed, profile);
        {
            Customer visiting({.data = data.path, .server = server.program->address(), .updatesContent = true});
            visiting.network.forge = [&server](std::string& answer)
            {
                Visitor::Json words = Visitor::Json::parse(answer, nullptr, false);
                server.Garble(words);
                if (!words.is_discarded())
                    answer = words.dump();
            };
            REQUIRE(visiting.IsOpen("UISyncSelectProgressModalPanel"));
            Choose(visiting, takesCopy ? "keepServer" : "keepLocal");
            visiting.Run(40);
            GoRound(visiting);
        }
        Customer atHome({.data = data.path, .updatesContent = true});
        Choose(atHome, takesCopy ? "keepServer" : "keepLocal");
        atHome.Run(3);
        const std::map<std::string, int64_t> after = Wealth();
        for (const auto& [name, figure] : before)
        {
            INFO(name);
            CHECK(after.at(name) >= figure);
        }
        GoRound(atHome);
        atHome.Restart();
        Enter(atHome, "story");
        atHome.ChooseStage();
        Enter(atHome, "start");
        CHECK(atHome.RunUntil<RacePlayState>(20));
    }
}
