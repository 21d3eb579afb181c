// A purchase for real money is cut at each of its steps. In the end it is granted once if it was paid, and never if not.
#include "app/ServerLink.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/CarTrade.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/PlainJson.h"
#include "persistence/Protocol.h"
#include "playtester/FullDisk.h"
#include "server/GameServer.h"
#include "server/Purchases.h"
#include "services/AdsManager.h"
#include "services/Statistics.h"
#include "store/IAPManager.h"
#include "store/PurchaseMetaInfo.h"
#include "store/RestPurchase.h"
#include "store/Shopper.h"
#include "support/Folder.h"

namespace
{
// Tests disturb this one request through Break, and look for it with Count to see whether a
// purchase is still being handed in.
constexpr const char* deliveryRequest = "/purchase/receivePurchase";

// A shopper who is brought up to the moment of payment and left there, so that each test can
// choose what goes wrong next. AskForPack or Buy has to open the dialog before Pay can confirm it.
struct Payer : Shopper
{
    // This is the gold in hard_2, the pack that AskForPack orders. As the wallet starts at 0, a
    // balance of 100 means granted once, and 200 would mean twice.
    static constexpr int goldOfPack = 100;
    // Holds the store's last report, and is empty until the store has reported one. Tests use it
    // to raise the same report again and to search for its transaction on the disk.
    StorePurchase paid;

    using Shopper::Shopper;

    void AskForPack()
    {
        wallet().SetHard(0);
        Run(6);                                        // that is saved
        // The listener has to be in place before the payment, since the report comes only once.
        PlatformServices::Get().store->purchased.Add([this](const StorePurchase& purchase) { paid = purchase; });
        OpenShop(StoreItemType::Hard);
        Press("racing.hard_2/itemPrice");
        AwaitControl("confirmPurchase");
    }

    void Pay() { Use("confirmPurchase"); }

    void CloseDialogs()
    {
        // The limit ends the loop if a dialog keeps coming back, so a test fails at its checks
        // instead of hanging. Without any dialog nothing is pressed.
        for (int i = 0; i < 5 && Shown("ok"); ++i)
            Use("ok");
    }

    // A start of the game takes the purse away again, so that tests can pay for everything.
    static void FillPurse() { PlatformServices::answers().allowance = Allowance{.first = 500}; }

    std::string Purse()                                // as the store's dialog tells it
    {
        // This does not bring back what was spent: after a pack has taken $2.99 of the $5.00, the
        // dialog still tells $2.01.
        FillPurse();
        OpenShop(StoreItemType::Hard);
        // The sum is read in the dialog that asks for the payment, so a purchase of another pack
        // is begun and then cancelled. The words are taken before the cancelling closes the
        // dialog.
        Press("racing.hard_1/itemPrice");
        AwaitControl("confirmPurchase");
        const std::string words = Words("purse");
        Use("cancelPurchase");
        return words;
    }

    // Works directly on the tables of the game's own server, without a request that the game would
    // notice.
    static void WithServer(const std::function<void(Sql&)>& use) { Service<ServerLink>().ownServer()->WithDatabase(use); }
};
}

// Another account is always the first to show a transaction.
static void RefuseAll(Sql& server)
{
    // The update takes away the rows that exist, and the trigger each one that is inserted later:
    // a purchase of account 1 is at once one of account 2. Use it once for a database, because
    // creating a trigger of the same name again is an error.
    server.Script("UPDATE purchases SET account = account + 1;"
                  "CREATE TRIGGER thief AFTER INSERT ON purchases BEGIN UPDATE purchases SET account = account + 1 WHERE id = NEW.id; END");
}

// Every case gets a new game and its own cut. Then all go the same way: the trouble ends, the game
// has time to recover by itself, and a restart shows whether anything was left open.
TEST_CASE("a purchase for money that is cut somewhere")
{
    // The letters in heard are the outcomes that the player was told, F for a failure and S for a
    // success. "FS" is thus a purchase that failed at first and arrived later. Where counted is
    // left out, the statistics are not compared.
    const struct { const char* name; void (*cut)(Payer&); bool isPaid; const char *heard, *counted = nullptr; } cases[] = {
        {"nothing goes wrong", [](Payer& p) { p.Pay(); }, true, "S", "G1"},
        {"cancelled, which he need not be told", [](Payer& p)
        {
            p.Use("cancelPurchase");
            CHECK(!p.IsOpen("UIModalWindowContext"));
        }, false, "F", "F1"},
        {"cancelled by the back key", [](Payer& p) { p.Type("escape"); }, false, "F"},
        {"the game ends before he pays", [](Payer& p) { p.Restart(); }, false, ""},
        {"the server is away", [](Payer& p) { p.network.Break(Trouble::Gone); p.Pay(); }, true, "FS"},
        {"the server is busy", [](Payer& p) { p.network.Break(Trouble::Busy); p.Pay(); }, true, "FS"},
        {"the disk is full", [](Payer& p)
        {
            // The disk is full as long as this object lives, so the waiting has to happen inside
            // this block. When the cut returns there is room again, and the purchase can still
            // succeed.
            const FullDisk disk;
            p.Pay();
            p.Run(40);
            p.errors = 0;                              // the server has said that it keeps nothing
        }, true, "FS"},
        {"a hotel answers", [](Payer& p) { p.network.Break(Trouble::LoginPage); p.Pay(); }, true, "FS", "E1"},
        {"one answer is lost", [](Payer& p) { p.network.Break(Trouble::CutOff, deliveryRequest, 1); p.Pay(); }, true, "FS"},
        {"every answer is lost", [](Payer& p) { p.network.Break(Trouble::AnswerLost, deliveryRequest); p.Pay(); p.Run(45); }, true, "FS"},
        {"the server is away for two runs", [](Payer& p) { p.network.Break(Trouble::Gone); p.Pay(); p.Restart(); p.Run(40); p.Restart(); }, true, "S"},
        {"the game ends before the answer", [](Payer& p) { p.network.Break(Trouble::Slow, deliveryRequest, 1); p.Pay(); p.Restart(); }, true, "S"},
        {"the game ends while he is thanked", [](Payer& p) { p.Pay(); p.Restart(); }, true, "S"},
        {"he looks at his purse for minutes, and pays", [](Payer& p) { p.Run(200); p.Pay(); }, true, "S"},
        {"he looks at it as long, and cancels", [](Payer& p)
        {
            p.Run(200);
            p.Use("cancelPurchase");
            CHECK(!p.IsOpen("UIModalWindowContext"));
        }, false, "F"},
        {"the store never answers", [](Payer& p)
        {
            p.Use("cancelPurchase");
            // This store takes the order and never calls back. The first F comes from the
            // cancelling above, the second from the game giving up by itself during the 95
            // seconds.
            PlatformServices::answers().purchase = [](auto&&...) {};
            p.Use("racing.hard_2/itemPrice");
            p.Run(95);
        }, false, "FF"},
        {"it is reported twice at once", [](Payer& p)
        {
            // The slow answer keeps the first delivery under way while the second report comes in.
            // Both have to end in a single S and 100 gold.
            p.network.Break(Trouble::Slow, deliveryRequest, 1);
            p.Pay();
            // A copy is raised, because the listener from AskForPack assigns to paid during this
            // very call.
            PlatformServices::Get().store->purchased.Raise(StorePurchase(p.paid));
            p.Run(6);
        }, true, "S"},
        {"it is reported again afterwards", [](Payer& p) { p.Pay(); PlatformServices::Get().store->purchased.Raise(StorePurchase(p.paid)); }, true, "S"},
        {"he tries again while it is owed", [](Payer& p)
        {
            // The first F is the delivery that fails, the second the new attempt, which is turned
            // down before he can pay again. The S follows when the network is mended.
            p.network.Break(Trouble::Gone, deliveryRequest);
            p.Pay();
            p.CloseDialogs();
            p.Use("racing.hard_2/itemPrice");
            CHECK(!p.Shown("confirmPurchase"));
        }, true, "FFS"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        Payer payer;
        payer.AskForPack();
        c.cut(payer);
        payer.Run(1);
        payer.CloseDialogs();
        // From here on nobody presses buy again. What is owed has to arrive through the game's own
        // repeated attempts within the next 60 seconds.
        payer.network.Mend();
        payer.Run(60);
        payer.CloseDialogs();
        // Equality finds both errors, a pack that is missing and one that was granted twice.
        CHECK(payer.wallet().totalHard() == (c.isPaid ? Payer::goldOfPack : 0));
        CHECK(payer.heard == c.heard);
        CHECK((!c.counted || Statistics::saves().GetPurchaseResponseShortString() == c.counted));
        CHECK(!GameUI::IsLocked());
        CHECK(!payer.IsOpen("UIModalWindowContext"));
        CHECK(payer.TryPress("gold") == "");

        // The transaction is closed: nobody speaks of it again.
        payer.network.sent.clear();
        payer.Restart();
        payer.Run(2);
        // The list was emptied before the restart, so this counts only what the new run sends. A
        // transaction still kept as open would show up here.
        CHECK(payer.network.Count(deliveryRequest) == 0);
        CHECK(payer.wallet().totalHard() == (c.isPaid ? Payer::goldOfPack : 0));
        CHECK(GetRealMoneyPurchasesCount() == int(c.isPaid));
        // A payment also keeps the automatic ads away for a time, and that has to outlast the
        // restart. A cancelled purchase must not do it.
        CHECK((AdsManager::GetTimeToEnableAdsAutoShow() > 0) == c.isPaid);
        CHECK(payer.errors == 0);
    }
}

TEST_CASE_FIXTURE(Payer, "the gift for a first purchase is his, however the game ends, and however late the server answers")
{
    Service<SalesService>().interrupts = true;
    AskForPack();
    SUBCASE("he quits while he is thanked")
    {
        Pay();
        REQUIRE(Says("message", "all yours"));
    }
    SUBCASE("the server answers in the next run")
    {
        network.Break(Trouble::Gone);
        Pay();
        Restart();
        // Set before the network is mended, so that it already holds when the late answer arrives.
        Service<SalesService>().interrupts = true;
        network.Mend();
        Run(60);
        CHECK(Says("UIModalWindowContext", "Your purchase has arrived"));
    }
    // The game ends with the message still open, so the gift must not depend on the player closing
    // it.
    Restart();
    CHECK(VIPService::currentVIPLevel() == 1);
    CHECK(VIPService::remainingVIPTime() > 2 * 86400);
}

// Refusal is tried at the first delivery and after a delay, and the delayed one both with and
// without a restart. All three ways end in the same checks.
TEST_CASE_FIXTURE(Payer, "what the server refuses is paid back, and the player is told once")
{
    FillPurse();
    AskForPack();
    SUBCASE("while he waits")
    {
        WithServer(RefuseAll);
        Pay();
    }
    SUBCASE("when another account has redeemed what was delayed")
    {
        network.Break(Trouble::Busy, deliveryRequest);
        Pay();
        CHECK(Says("message", "It is paid for"));
        CloseDialogs();
        // The other account has to come first: with the network mended earlier, the game could
        // still have its purchase accepted.
        WithServer(RefuseAll);
        network.Mend();
        SUBCASE("in the same run") { Run(40); }
        SUBCASE("in the next one") { Restart(); Run(2); }
    }
    CHECK(Says("UIModalWindowContext", "Your money is back"));
    Use("ok");
    // The second start shows that the refund was recorded, as otherwise the message would come
    // again.
    Restart();
    Run(2);
    CHECK(!IsOpen("UIModalWindowContext"));
    CHECK(wallet().totalHard() == 0);
    CHECK(Purse() == "There is $5.00 in it.");
}

TEST_CASE_FIXTURE(Payer, "a subscription that was paid back is over")
{
    // With no answer of its own set here, the store sells without a dialog, which is why nothing
    // calls Pay in this test.
    PlatformServices::answers().purchase = {};
    network.Break(Trouble::Busy, deliveryRequest);
    // The choice is only noted here, because the restart belongs much later, after the server has
    // lost the purchase.
    bool restarts = false;
    SUBCASE("in the same run") {}
    SUBCASE("in the next one") { restarts = true; }
    Buy({&Product("subscription_week")});
    Run(60);
    // The subscription already runs although the server has confirmed nothing, so there is
    // something to take back.
    REQUIRE(SubscriptionManager::IsSubscribed());
    WithServer([](Sql& server)                         // one that another account has shown would be good for him too
    {
        // RAISE(IGNORE) drops the insert without an error. The server therefore finds no row for
        // the transaction, however often it is shown.
        server.Script("DELETE FROM purchases; CREATE TRIGGER full BEFORE INSERT ON purchases BEGIN SELECT RAISE(IGNORE); END");
    });
    network.Mend();
    if (restarts)
        Restart();
    Run(40);
    CHECK(!SubscriptionManager::IsSubscribed());
}

// The purchase is played once, and the game's folder is copied before each frame. Then a new game
// is started from every copy, as if the old one had been killed at that point.
TEST_CASE("after a kill in any frame since the payment he has the goods or his money, and never both")
{
    // With refuses the server says no from the start, and its copies keep that trigger. With
    // refusesLater alone it accepts while the game is played, and changes its mind before the copy
    // is started.
    const struct { const char* server; bool refuses, refusesLater; } cases[] = {
        {"accepts it", false, false}, {"refuses it", true, true}, {"refuses what it has accepted", false, true},
    };
    constexpr int frames = 8;
    for (const auto& c : cases)
    {
        INFO(std::string(c.server));
        TemporaryFolder played, disks;
        {
            Payer payer({.data = played.path});
            Payer::FillPurse();
            payer.AskForPack();
            if (c.refuses)
                Payer::WithServer(RefuseAll);
            payer.Press("confirmPurchase");
            // The copy comes before the step, so number 0 shows the disk right after the press and
            // number 7 after seven steps.
            for (int frame = 0; frame < frames; ++frame, payer.Step())
            {
                ProfileStore().FlushAndWait();         // only what the game has handed over so far
                std::filesystem::copy(played.path, disks / std::to_string(frame), std::filesystem::copy_options::recursive);
            }
            // Proves that eight frames cover the whole purchase. If settling takes longer one day,
            // frames has to grow, or the last moments go untested.
            REQUIRE(ReadFile(played / "platform/services.json")->find(payer.paid.transaction) == std::string::npos);   // settled by now
        }
        for (int frame = 0; frame < frames; ++frame)
        {
            INFO(frame);
            const std::filesystem::path disk = disks / std::to_string(frame);
            // Only the third case needs this. In the second the copied database already holds the
            // trigger, and creating it again would fail.
            if (c.refusesLater && !c.refuses)
            {
                // The block closes this connection before the game opens the same database.
                Sql server(disk / "server/server.db");
                RefuseAll(server);
            }
            Payer payer({.data = disk});
            payer.Run(2);
            payer.CloseDialogs();
            const int gold = payer.wallet().totalHard();
            // If the server accepted, the gold must be there, and if it refused from the start,
            // there must be none. In the third case either is right, depending on the frame, and
            // the purse below decides whether it fits.
            CHECK((c.refusesLater || gold == Payer::goldOfPack));
            CHECK((!c.refuses || gold == 0));
            CHECK(payer.Purse() == (gold > 0 ? "There is $2.01 in it." : "There is $5.00 in it."));
        }
    }
}

TEST_CASE("offline the shop sells for gold, and asks for no money")
{
    Payer payer({.offline = true});
    // Exactly the price of soft_1, so the balance of 0 below shows that the gold was really spent.
    payer.wallet().SetHard(10);
    payer.Use("coins");
    payer.Use("racing.soft_1/itemPrice");
    payer.Use("ok");
    CHECK(payer.wallet().totalHard() == 0);
    payer.Use("gold");
    payer.Use("racing.hard_1/itemPrice");
    CHECK(payer.Says("message", "not available"));
    CHECK(!payer.Shown("confirmPurchase"));
    payer.Use("ok");
    // The S is for the coins bought with gold, the F for the pack that would have cost money.
    CHECK(payer.heard == "SF");
    CHECK(payer.errors == 0);
}

TEST_CASE_FIXTURE(Payer, "the server gives a transaction to its first account only, and for a real product only")
{
    // Puts the request to the server without the store or the shop. The result is the row's number
    // and product, or the error's code, and it stays empty if no answer comes in time.
    const auto ask = [this](const std::string& transaction)
    {
        std::string answer;
        Protocol::GetProtocol().Ask<RestPurchase>(Requests::PURCHASES_CONFIRM_RECEIVE, {FormField("transactionId", transaction)},
                                                  [&](const RestPurchase& record) { answer = fmt::format("{} {}", record.id, record.purchaseId); },
                                                  [&](const ServerError& error) { answer = error.restError.value().code; });
        Run(0.2f);
        return answer;
    };
    const std::string first = "local-" + std::string(24, 'a') + "-", second = "local-" + std::string(24, 'b') + "-";
    CHECK(ask(first + "racing.hard_1") == "1 racing.hard_1");
    // Showing a transaction again is no error for its own account: it gets row 1 once more, and no
    // new row is made.
    CHECK(ask(first + "racing.hard_1") == "1 racing.hard_1");
    CHECK(ask(second + "racing.hard_2") == "2 racing.hard_2");
    // In turn: a product that is sold for gold, one that does not exist, no product at all, a bare
    // prefix, and text that would break a query if it were pasted into it.
    for (const std::string& bad : {first + "racing.soft_1", first + "racing.nothing", first, std::string("local-"), std::string("'; --")})
        CHECK(ask(bad) == RestPurchase::REFUSED);

    WithServer([](Sql& sql)
    {
        const std::map<std::string, std::string, std::less<>> noFields;
        Call call{.sql = sql, .fields = noFields, .account = sql.Row("SELECT account FROM purchases")->Long(0)};
        // The pack hard_1 does not pass this filter, so only hard_2 can be found. Its first use
        // consumes it, and the second call finds nothing.
        const auto isLarge = [](const StoreItemMetaVask& item) { return item.goldBonus >= goldOfPack; };
        CHECK(UseDeliveredPurchase(call, isLarge) == &Product("hard_2"));
        CHECK(!UseDeliveredPurchase(call, isLarge));
        sql.Run("UPDATE purchases SET account = account + 1");
    });
    // The row now belongs to another account, so even the one that was first served is turned
    // away.
    CHECK(ask(first + "racing.hard_1") == RestPurchase::REFUSED);
}

TEST_CASE_FIXTURE(Payer, "what the server still holds arrives at the next start, with one message")
{
    wallet().SetHard(0);
    WithServer([](Sql& sql)
    {
        // The rows are written without any payment in the store. The two for hard_2 differ in
        // their transaction, so both count, and the message has to add them up to 200.
        for (const auto& [transaction, product] : {std::pair{"amends-1", "hard_2"}, {"amends-2", "hard_2"}, {"amends-3", "subscription_week"}})
            sql.Run("INSERT INTO purchases (account, transactionId, product) SELECT id, ?, 'racing.' || ? FROM accounts", transaction, product);
    });
    Restart();
    Run(2);
    CHECK(!GameUI::IsLocked());
    CHECK(Says("message", "200"));
    CHECK(!Says("message", "ubscription"));            // it would need the platform's store
    Use("ok");
    CHECK(!Shown("ok"));
    Restart();
    Run(2);
    // Still 200 after another start: what has been handed out is not handed out again.
    CHECK(wallet().totalHard() == 2 * goldOfPack);
}

TEST_CASE_FIXTURE(Payer, "what a purchase is about is kept for its product, and a refused start does not change it")
{
    PlatformServices::answers().purchase = {};
    network.Break(Trouble::Gone, deliveryRequest);
    Buy({&Product("car_upgrades_pack_3"), "first"});
    Buy({&Product("car_upgrades_pack_3"), "while it runs"});
    // Gives the store time to report the payment and the delivery time to fail, so that the third
    // attempt meets a purchase that is owed.
    Run(2);
    Buy({&Product("car_upgrades_pack_3"), "while it is owed"});
    Restart();
    // Read after the restart, so the first text has also survived in the saved record.
    CHECK(Record<IapStoreSaveData>().startedMetaInfos.at("racing.car_upgrades_pack_3") == "first");
}

TEST_CASE_FIXTURE(Payer, "a one-time offer is not paid twice, also for a profile that has lost it")
{
    Buy({&Product("offer_car_2")});
    Pay();
    // Both traces are removed, the entry in the list and the car itself. Judging by the profile
    // alone, the offer could be sold again.
    Record<IapStoreSaveData>().oneTimerOffersBought.clear();
    CarServiceManager::TrySetCarPurchased(kestrel, false);
    Buy({&Product("offer_car_2")}, true);
    Run(1);
    CHECK(Says("message", "Nothing was charged"));
    CHECK(CarServiceManager::IsCarOwned(kestrel));
}

TEST_CASE_FIXTURE(Payer, "a bundle whose car he buys before it arrives brings the rest, and the price of the car")
{
    network.Break(Trouble::Gone);
    Buy({&Product("offer_car_2")});
    Pay();
    ReachLevel(3);
    wallet().SetHard(0);
    // Exactly the price of the car. The trade leaves 0, so what is there at the end has come with
    // the bundle alone.
    wallet().SetSoft(12'000);
    REQUIRE(CarTrade::Buy(kestrel) == CarPurchaseRefusal::None);
    REQUIRE(wallet().totalSoft() == 0);
    bool restarts = false;
    SUBCASE("in the same run") {}
    SUBCASE("in the next one") { restarts = true; }
    if (restarts)
        Restart();
    network.Mend();
    Run(60);
    // The 12'000 paid for the car come back on top of the bundle's own coins, since the car in it
    // is of no more use to him.
    CHECK(wallet().totalSoft() == 12'000 + Product("offer_car_2").moneyBonus);
    CHECK(wallet().totalHard() == Product("offer_car_2").goldBonus);
    CHECK(Says("UIModalWindowContext", "Your purchase has arrived"));
    CHECK(ShopManager::IsAlreadyBought(Product("offer_car_2")));
}

TEST_CASE_FIXTURE(Payer, "a pack of parts goes to the car that he has paid for, whatever the server says")
{
    PlatformServices::answers().purchase = {};
    CarServiceManager::TrySetCarPurchased(bandit, true);
    // The rating above that of the bare car, which is 0 until parts are fitted.
    const auto gain = [](int car) { return Service<UpgradeService>().GetOveralCarRating(car) - UpgradeService::GetBaseCarRating(car); };
    REQUIRE(gain(pico) + gain(bandit) == 0);
    // Changes the server's answers on their way to the game: an empty metaInfo is replaced by one
    // that names the wrong car. Other answers pass unchanged.
    network.forge = [](std::string& answer)
    {
        const std::string none = R"("metaInfo":"")";
        if (const size_t at = answer.find(none); at != answer.npos)
            answer.replace(at, none.size(), R"("metaInfo":)" + ToPlainJson(PurchaseMetaInfo::Create(pico)));
    };
    Buy({&Product("car_upgrades_pack_3"), PurchaseMetaInfo::Create(bandit)});
    Run(5);
    CHECK(gain(pico) == 0);
    CHECK(gain(bandit) > 0);
}

TEST_CASE_FIXTURE(Payer, "a pack of parts that has become useless before it arrives is paid back")
{
    FillPurse();
    CarServiceManager::TrySetCarPurchased(bandit, true);
    // The delivery has to fail first, so that the car can change while the pack is paid for but
    // not yet fitted.
    network.Break(Trouble::Gone);
    Buy({&Product("car_upgrades_pack_3"), PurchaseMetaInfo::Create(bandit)});
    Pay();
    SUBCASE("the car is sold") { REQUIRE(CarTrade::Sell(bandit) == CarSaleRefusal::None); }
    SUBCASE("it has them all")
    {
        // With every kind at level 3 the pack has nothing left to add.
        for (const UpgradeName kind : availableUpgradeNames)
            Service<UpgradeService>().FastInstallUpgradeForCar(bandit, kind, 3);
    }
    network.Mend();
    Run(60);
    CHECK(Says("UIModalWindowContext", "Your money is back"));
    Use("ok");
    CHECK(Purse() == "There is $5.00 in it.");
    network.sent.clear();
    Restart();
    Run(2);
    // The refund also closes the transaction, so the next start does not hand it in again.
    CHECK(network.Count(deliveryRequest) == 0);
}

TEST_CASE_FIXTURE(Payer, "each plan of the subscription runs for its own days")
{
    PlatformServices::answers().purchase = {};
    for (const auto& [plan, days] : {std::pair{"subscription_week", 7}, {"subscription_month", 30}, {"subscription_year", 365}})
    {
        const std::string& id = Product(plan).storeItemId;
        CHECK(!PurchaseService::GetSubscriptionInfo(id));
        PlatformServices::Get().store->Buy(id);
        Run(1);
        // Stops shortly before the end. For the week that is 604800 - 60 = 604740 seconds after
        // the purchase has run for 1, and the 60 added below lead just past the end.
        Later(days * 86400.0 - 60);
        CHECK(PurchaseService::GetSubscriptionInfo(id).value().isActive);
        Later(60);
        // An expired plan still has its record, unlike one that was never bought, and only
        // isActive changes.
        CHECK(!PurchaseService::GetSubscriptionInfo(id).value().isActive);
    }
}
