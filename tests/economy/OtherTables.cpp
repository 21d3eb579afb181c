// A player at home on one server looks in at another, whose owner has edited the tables or never brought them up to date.
#include "account/Account.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "carmodel/looks/CarCustomization.h"
#include "carmodel/looks/CarCustomizationSaveData.h"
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
#include "foundation/CryptUtils.h"
#include "persistence/server/Requests.h"
#include "server/Sql.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"
#include "store/PurchaseMetaInfo.h"
#include "store/SpecialOffers.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include <random>

// The player is first given more than the other tables allow: a high level, a bought mechanic and
// an overfull tank. Limits that hold on the visit may narrow what he sees there but must not be
// written into what he owns.
TEST_CASE_FIXTURE(Visitor, "with shorter tables of another server the game goes on, and at home all is as it was")
{
    Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(25));
    // Clears the level-ups still waiting to be shown for the 25 levels given at one stroke.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_LevelUp));
    Service<UpgradeService>().TryPurchaseMechanic(*BaseModel::GetById<StoreItemMetaVask>(801));
    Service<FuelService>().ChangeFuel(200);
    Give("container_12", 3);
    Restart();
    Run(5);
    LookAround();
    // Taken after a restart and a look round, so that what a first visit to the screens changes is
    // already part of the comparison.
    const Json atHome = Belongings();

    // Only level 1 remains, the mechanic he has paid for is removed, and the tank shrinks to 15
    // with 20 as its limit.
    Serve("PlayerLevelMetaVask", [](Rows& levels) { levels.resize(1); });
    Serve("CarMechanicMetaVask", [](Rows& mechanics) { std::erase_if(mechanics, [](auto& row) { return row["m_id"] == paidMechanic; }); });
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><fuelParams><maxAllowedCurFuel>20</maxAllowedCurFuel><initialFuelMaxSize>15</initialFuelMaxSize>"
                           "</fuelParams></GlobalParams>"));
    Restart();
    Run(5);
    CHECK(Service<PlayerManager>().GetCurrentLevel() == 1);
    // On the last level of a table there is no next one to measure against, so the ratio is 1 and
    // not a division by a missing step.
    CHECK(Service<PlayerManager>().GetExperienceRatio() == 1);
    CHECK(Service<UpgradeService>().GetMechanicsUsageInfo().total() == 2);
    CHECK(Service<FuelService>().maxFuel() == 15);
    // Experience and fuel are changed while the short tables hold. If a change stored the narrowed
    // value in place of the real one, it would show at home.
    Service<PlayerManager>().AddExperience(10);
    Service<FuelService>().ChangeFuel(-1);
    LookAround();

    // Without the served content the game is back on its own tables.
    std::filesystem::remove_all(content());
    Restart();
    Run(5);
    CHECK(Belongings() == atHome);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Visitor, "what was earned at home is worth as much when the next start is on another server")
{
    int64_t away = 0;                                  // seconds
    int coins = 0, gold = 0;                           // that are due
    // Held only in the second subcase, and released further down once the other tables are in
    // place.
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
        // Read while the home tables still hold, because these are the daily amounts he has paid
        // for.
        const SubscriptionAdvantages daily = SubscriptionManager::advantages();
        // Ten days of 86400 seconds pass until the next start, and each day is due at the home
        // rate.
        away = 10 * 86400, coins = 10 * daily.soft, gold = 10 * daily.hard;
    }
    SUBCASE("a level")
    {
        // The reward must still be waiting when the game restarts with other tables, so nothing
        // may show it before.
        lock = GameUI::Lock();
        Service<PlayerManager>().AddExperience(*PlayerManager::GetRequiredExperienceForLevel(2));
        const DropReward& reward = BaseModel::GetById<PlayerLevelUpDropMetaVask>(2)->dropReward;
        coins = reward.dropCoins.amount, gold = reward.dropGold.amount;
    }
    // With nothing due, the comparisons at the end would hold in any case.
    REQUIRE(coins > 0);
    coins += wallet().totalSoft();
    gold += wallet().totalHard();

    // Each level now brings a single coin. A reward looked up at the time it is shown would be
    // worth that coin and not what level 2 promised at home.
    Serve("PlayerLevelUpDropMetaVask", [](Rows& levels)
    {
        for (Json& level : levels)
            level["dropReward"] = {{"dropCoins", {{"amount", 1}}}};
    });
    // The subscription he has bought is no longer found under its name in this table.
    Serve("StoreItemMetaVask", [](Rows& items)
    {
        for (Json& item : items)
            if (item["storeItemId"].get<std::string>().starts_with("racing.subscription"))
                item["storeItemId"] = "other." + item["storeItemId"].get<std::string>();
    });
    // By these rules ten days away would bring one day of 10 coins and no gold.
    REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml",
                           "<GlobalParams><subscription><rewardMaxDays>1</rewardMaxDays><advantageSoft>10</advantageSoft>"
                           "<advantageHard>0</advantageHard></subscription></GlobalParams>"));
    Restart(double(away));
    lock.reset();
    Run(10);
    std::filesystem::remove_all(content());
    Restart();
    Run(10);
    // At least, not exactly: the start may bring other gifts on top, but nothing that was due may
    // be missing.
    CHECK(wallet().totalSoft() >= coins);
    CHECK(wallet().totalHard() >= gold);
    CHECK(errors == 0);
}

TEST_CASE("a career on another server goes on when that one's tables are gone")
{
    // A case has two steps: serve changes the tables before the visit, and there acts during it.
    // Both are plain function pointers, so the lambdas can capture nothing and get the player as
    // an argument.
    const struct
    {
        const char* name;
        void (*serve)();
        void (*there)(Visitor& player);
    } cases[] = {
        {
            "chapters of a single race, and a story without words",
            []
            {
                Visitor::Serve("StageMetaVask", [](Visitor::Rows& stages)
                {
                    // Leaves one race in each story chapter, so that the race won below is both
                    // the first and the last of its chapter.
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
                // One finished race must complete the whole chapter: its reward counts as
                // collected and the next chapter opens.
                ChapterManager::CheatStageCompleteWithRewarding(CampaignsIds::STORY, *StageUtils::GetStageMeta(500001));
                player.CloseRewards();
                CHECK(Record<ChapterCompletionSaveData>().IsChapterRewardCollected(5000));
                CHECK(ChapterManager::Story().IsChapterUnlocked(5001));
            },
        },
        {
            "a first car that no other server knows",
            []
            {
                Visitor::Serve("PlayerCarMetaVask", [](Visitor::Rows& cars)
                {
                    // Copies a known car under an id that the home tables lack. No car is given at
                    // the start any more, so the new one can become the player's first.
                    cars.push_back(cars.front());
                    cars.back()["m_id"] = 555;
                    for (Visitor::Json& car : cars)
                        car["isPurchasedOnStartGame"] = false;
                });
            },
            [](Visitor&)
            {
                // After this, car 555 is the only one he owns, and at home its id has no row at
                // all.
                Record<PlayerCarsSaveData>().m_savedCarsData.clear();
                CHECK(CarServiceManager::TrySetCarPurchased(555, true));
            },
        },
        {
            "special races on roads of its own",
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
                // The road's file has an underscore where its path has a slash. Its content is
                // that of an existing road, so the path is unknown at home, but the race can be
                // built here.
                REQUIRE(WriteFileWhole(Visitor::content() / "Stages/Levels_Elsewhere.json",
                                       ReadResource("Levels/TexasPlain", {".json"}).value()));
            },
            [](Visitor&) { Service<TimedSpecialRaces>().ResetAndReGenerateAll(); },
        },
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // Each case gets a career of its own, so that no damage from one can show up in the next.
        Visitor player;
        WinSampleStages(6);
        c.serve();
        player.Restart();
        player.Run(3);
        c.there(player);
        std::filesystem::remove_all(Visitor::content());
        player.Customer::Restart();                    // on the same server
        player.Run(1);
        player.CloseRewards();
        for (const std::shared_ptr<StageMetaVask>& stage : Service<TimedSpecialRaces>().GetStages(5000)->all())
            CHECK(stage->levelResourcePath == StageUtils::GetStageMeta(stage->id())->levelResourcePath);
        player.ChooseStage();
        // The real proof that the career goes on: a stage can be chosen and the race is offered.
        CHECK(player.Shown("start"));
        CHECK(player.errors == 0);
    }
}

TEST_CASE("what another server delivers unasked uses up no offer and locks no menu")
{
    const TemporaryFolder data, serverData;
    ServerProgram(serverData.path).Kill();             // its database is there now
    // The trigger fires when the visitor's account is created. Three purchases that he never made,
    // a subscription, a VIP time and an offer, are then waiting for him there.
    Sql(serverData / "server.db").Script(
        "CREATE TRIGGER presents AFTER INSERT ON accounts BEGIN INSERT INTO purchases (account, transactionId, product) VALUES "
        "(NEW.id, 'd', 'racing.subscription_week'), (NEW.id, 'e', 'racing.vip_bronze_30'), (NEW.id, 'f', 'racing.offer_car_2'); END");
    const ServerProgram server(serverData.path);
    {
        // The players live in blocks of their own, because they use the same data folder one after
        // the other, and each must have ended before the next begins.
        Customer atHome({.data = data.path});
        VIPService::OnPurchaseVIP(*PurchaseService::FindStoreItem("racing.vip_bronze_30"));
    }
    {
        Customer visiting({.data = data.path, .server = server.address(), .updatesContent = true});
        visiting.Run(3);
        CHECK_FALSE(GameUI::IsLocked());
        // The car's offer is announced, but the subscription is not.
        CHECK(visiting.Says("message", LocDB::Get("#shop_offer_car_2")));
        CHECK_FALSE(visiting.Says("message", LocDB::Get("#shop_subscription_week")));
    }
    Customer atHome({.data = data.path, .updatesContent = true});
    constexpr int64_t aDay = 86400;
    // He has bought 30 days at home and got another 30 as a present, less the moments that have
    // passed since.
    CHECK(VIPService::remainingVIPTime() > 59 * aDay);
    CHECK(CarServiceManager::IsCarOwned(Customer::kestrel));
    // The car came as a present, so the offer must still count as not bought, and no purchase for
    // real money may be recorded.
    CHECK(Record<IapStoreSaveData>().oneTimerOffersBought.empty());
    CHECK(GetRealMoneyPurchasesCount() == 0);
    CHECK(atHome.errors == 0);
}

static int BuyGoldThatComesLater(Customer& player)     // what he has to have then
{
    player.Run(1);
    // Only the request that collects purchases fails. The store therefore takes the order, but the
    // gold cannot arrive yet.
    player.network.Break(Trouble::Busy, "/purchase/receivePurchase");
    PlatformServices::answers().allowance.reset();
    PlatformServices::answers().purchase = {};
    const StoreItemMetaVask& pack = *PurchaseService::FindStoreItem("racing.hard_2");
    // The sum is worked out before the purchase, so it is the old gold plus that of the pack.
    const int gold = MoneyManager::main().totalHard() + pack.goldBonus;
    ShopManager::Buy({&pack}, {}, {}, false);
    player.Run(5);
    // Had the gold come already, the cases that rely on its being late would show nothing.
    REQUIRE(MoneyManager::main().totalHard() < gold);
    return gold;
}

TEST_CASE("what he has paid for at home, and what comes late, comes to his career at home, whatever server calls it its present")
{
    const TemporaryFolder data, serverData;
    const ServerProgram server(serverData.path);
    // Without content the other server shares the career from home, and with content it has one of
    // its own. The gold has to reach the home career in both cases, but by different ways.
    for (const bool hasContent : {false, true})        // there he has another career
    {
        CAPTURE(hasContent);
        if (hasContent)
            Visitor::Serve("StoreItemMetaVask", [](Visitor::Rows&) {}, serverData / "content");
        int gold = 0;
        std::string transaction;
        {
            Customer atHome({.data = data.path});
            // The transaction's id is known only to the store, so it is picked up as the payment
            // is reported. The subscription object has to live until the purchase is made.
            const Subscription bought = PlatformServices::Get().store->purchased.Subscribe([&](auto& paid) { transaction = paid.transaction; });
            gold = BuyGoldThatComesLater(atHome);
        }
        {
            Customer visiting({.data = data.path, .server = server.address(), .updatesContent = true});
            // An answer with an empty list under "d" gets the player's own purchase added, under
            // the transaction he has paid for at home. The other server thus presents as its gift
            // what is still due elsewhere.
            visiting.network.forge = [&transaction](std::string& answer)
            {
                if (Visitor::Json words = Visitor::Json::parse(answer, nullptr, false); words.is_object() && words["d"] == Visitor::Json::array())
                {
                    words["d"].push_back({{"id", 1}, {"transactionId", transaction}, {"purchaseId", "racing.hard_2"}});
                    answer = words.dump();
                }
            };
            visiting.Restart();
            visiting.Run(10);
            // With a shared career the gold may arrive during the visit. With a separate one it
            // must not, or the visit would have used up what belongs to home.
            CHECK((MoneyManager::main().totalHard() < gold) == hasContent);
        }
        Customer atHome({.data = data.path, .updatesContent = true});
        atHome.Run(10);
        // Exactly the sum that was due: less would be a loss, and more would mean that the
        // purchase was granted both there and here.
        CHECK(MoneyManager::main().totalHard() == gold);
    }
}

TEST_CASE("a profile that one server has filled to the brim is saved on the next")
{
    const TemporaryFolder data, serverData;
    const ServerProgram server(serverData.path);
    {
        Customer swollen({.data = data.path});
        // 110 and 100 texts of 5000 characters each come to 1'050'000 characters in one record.
        Record<IapStoreSaveData>().oneTimerOffersBought.assign(110, std::string(5000, 'x'));
        Record<IapStoreSaveData>().grantedTransactions.assign(100, std::string(5000, 'x'));
        // Calls the base class's Save by name, so that no version of the derived record can come
        // between and change these lists.
        Record<IapStoreSaveData>().SaveDataBase::Save();
    }
    // The first visit starts with no boosters and leaves three. The second finds those three only
    // if the profile could be saved on the other server.
    for (const int boosters : {0, 3})
    {
        Customer visiting({.data = data.path, .server = server.address()});
        CHECK(Record<IapStoreSaveData>().grantedTransactions.empty());
        CHECK(visiting.inventory().GetCount("booster_rpm") == boosters);
        visiting.Give("booster_rpm", 3);
        visiting.Run(10);
        // A failure would be reported in a window, so none may be open.
        CHECK_FALSE(visiting.Shown("window/title"));
    }
}

namespace
{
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

// Does not go back between two doors. Enter finds the next one out of reach and presses escape
// until the map is there again.
void GoRound(Customer& player)
{
    for (const char* door : {"inventory", "containers", "freeRaces", "freeRide", "timedEvent", "garage", "story", "multiplayer"})
        Enter(player, door);
}

// The seed decides everything that this server says. std::mt19937 gives the same numbers on any
// platform, and they are used with a plain remainder, so a seed that fails can be run again
// anywhere. The order of the members matters too: program stands after folder and is therefore
// destroyed before it.
struct HostileServer
{
    std::mt19937 chance;
    TemporaryFolder folder;
    std::optional<ServerProgram> program;

    // Some of its tables are nonsense, it delivers what nobody has bought, and claims to have a copy of the player's profile.
    HostileServer(uint32_t seed, const std::string& profile) : chance(seed)
    {
        // One table in four is spoilt, provided that it exists as a resource. The number is drawn
        // first, so each table uses up one draw whether it has a resource or not.
        for (const ISchema* schema : AllTables())
            if (const std::string table(schema->RecordType().name); chance() % 4 == 0 && ReadResource("DB/" + table, {".json"}))
                Visitor::Serve(table, [this](Visitor::Rows& rows) { for (Visitor::Json& row : rows) Garble(row); }, folder / "content");
        ServerProgram(folder.path).Kill();             // its database is there now
        // About a quarter of the store's items are presented to each new account, with one trigger
        // for each, and the item's id serves as its transaction.
        for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
            if (chance() % 4 == 0)
                Sql(folder / "server.db").Script(fmt::format(
                    "CREATE TRIGGER present{0} AFTER INSERT ON accounts BEGIN INSERT INTO purchases (account, transactionId, product) "
                    "VALUES (NEW.id, '{0}', '{1}'); END", item.id(), item.storeItemId).c_str());
        Visitor::Json copy = Visitor::Json::parse(profile);
        // Starts below the top level, so that the records keep their names and are read as what
        // they claim to be.
        for (Visitor::Json& record : copy)
            GarbleProfile(record);
        std::string text = copy.dump();
        // Done on the finished text, because the JSON library refuses to write out a string that
        // is not valid UTF-8. The "~" among the texts below marks where such a character is to
        // come.
        std::ranges::replace(text, '~', '\xff');       // no character in UTF-8
        // The account's id does not exist yet, so the false copy waits in a table of its own, and
        // a trigger files it under each account as it is created.
        Sql(folder / "server.db").Script("CREATE TABLE lies (mark, state); CREATE TRIGGER lie AFTER INSERT ON accounts BEGIN "
                                         "INSERT INTO copies (account, mark, state) SELECT NEW.id, mark, state FROM lies; END");
        // The mark is worked out from the spoilt text, so that mark and content agree and the copy
        // is not given away by its checksum. Both are bound as values, since the text may contain
        // quotes.
        Sql(folder / "server.db").Run("INSERT INTO lies VALUES (?, ?)", CryptUtils::CalcMD5(text), text);
        // Started last, when the tables, presents and false copy are all in place.
        program.emplace(folder.path);
    }

    // Goes down through objects and lists and changes about one number in twelve to an extreme or
    // unfitting one, and as often turns a flag round. Numbers stay numbers and flags stay flags,
    // so the nonsense lies in the values and not in the types. A value that could not be parsed is
    // neither structured nor a number nor a flag, and is left as it is.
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
        // Values at and beyond the ends of what a number can hold, words for numbers that are
        // none, empty text, markup, and one text of 20'000 characters. The list is static, so that
        // it is built only once.
        static const std::string others[] = {"-2147483648", "-1", "0", "7", "1000000", "2147483647", "9223372036854775807", "NaN", "Infinity",
                                             "1E+38", "True", "False", "", "null", "~", "{0}<b>", std::string(20'000, 'x')};
        const auto other = [&] { return others[chance() % std::size(others)]; };
        // One list in four gets one of its entries a second time.
        if (part.is_array() && !part.empty() && chance() % 4 == 0)
            part.push_back(part[chance() % part.size()]);
        // Puts a copy of a random entry under an odd key, as if the record held an id that no
        // table has.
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
    // Taken while all is in order, as the limit that the spoilt parts may not exceed in value.
    const int worthOfParts = Service<UpgradeService>().GetAllUpgradesCost(bandit);
    Visitor::Json profile = Visitor::Json::parse(Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile());
    // The smallest 32-bit number. Both figures have to come back as 0, neither negative nor
    // wrapped round into a fortune.
    profile["SaveData.MoneySaveData"]["money"] = profile["SaveData.FuelStateSaveData"]["currentFuel"] = "-2147483648";
    Visitor::Json& cars = profile["SaveData.PlayerCarsSaveData"]["m_savedCarsData"];
    // With no car owned and none left in the statistics, the game has to give the first car again,
    // or the player could not race.
    for (Visitor::Json& car : cars)
        car["isPurchased"] = "False";
    profile["SaveData.StatisticsSaveData"].erase("unlockedCarsIDs");   // or they would come back
    Visitor::Json& parts = cars[std::to_string(bandit)]["upgrades"]["upgradesDictionary"];
    // One part lies far above the highest level and another has a state with no meaning. The first
    // has to be cut down to the maximum, and neither may raise the price of all parts.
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
    // Each seed is a server with other nonsense. The number is named in the message, so that a
    // failing one can be run alone.
    for (const uint32_t seed : {1, 2, 4, 77})
    {
        INFO("seed ", seed);
        const TemporaryFolder data;
        std::map<std::string, int64_t> before;
        std::string profile;
        {
            Customer atHome({.data = data.path});
            BecomeRich();
            atHome.Run(13);
            // The visit is only of interest if a copy of this career exists on the home server, to
            // be set against the false one.
            REQUIRE(ProfileSync::HasCopyOnServer());
            // Wealth and profile are taken from the same moment: one is the measure for the end,
            // and the other is what the false copy is made from.
            before = Wealth();
            profile = Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile();
        }
        HostileServer server(seed, profile);
        {
            Customer visiting({.data = data.path, .server = server.program->address(), .updatesContent = true});
            // Answers are spoilt on their way as well, each time anew. What is not JSON goes
            // through unchanged, and the parser is told not to throw on it.
            visiting.network.forge = [&server](std::string& answer)
            {
                Visitor::Json words = Visitor::Json::parse(answer, nullptr, false);
                server.Garble(words);
                if (!words.is_discarded())
                    answer = words.dump();
            };
            CHECK(!visiting.IsOpen("UISyncSelectProgressModalPanel"));
            // Time enough for the presents, the tables and the false copy to arrive before the
            // player walks through the screens.
            visiting.Run(40);
            GoRound(visiting);
        }
        Customer atHome({.data = data.path, .updatesContent = true});
        atHome.Run(3);
        const std::map<std::string, int64_t> after = Wealth();
        for (const auto& [name, figure] : before)
        {
            INFO(name);
            // Figure by figure at least as much as before the visit. Gifts may add to it, and at()
            // fails the case if a figure has vanished altogether.
            CHECK(after.at(name) >= figure);
        }
        GoRound(atHome);
        atHome.Restart();
        Enter(atHome, "story");
        atHome.ChooseStage();
        Enter(atHome, "start");
        // After all this and one more start, the story must still lead to a running race.
        CHECK(atHome.RunUntil<RacePlayState>(20));
    }
}
