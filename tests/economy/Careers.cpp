// A server with content of its own has a career of its own: whatever its owner thinks up, he only gets at that one.
#include "account/SyncManager.h"
#include "campaign/Campaign.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/model/CampaignModel.h"
#include "carmodel/CarModel.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Visitor.h"
#include "economy/boosters/BoostersManager.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "foundation/ResourcesUtils.h"
#include "persistence/Career.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"
#include "persistence/UserSettings.h"
#include "services/PlatformServices.h"
#include "services/PushNotificationsManager.h"
#include "services/UserProfileSaveData.h"

namespace
{
// The player and the one server that he visits. The helpers change what that server serves, or
// what he owns; each test restarts the game before it looks at what was served.
struct Guest : Visitor
{
    ~Guest() { LocDB::Instance().ApplyLanguageList(std::vector{m_ownTexts}); }         // they outlive a game

    // Notes the present text of each key before it serves another, so call it before the restart
    // that loads the new ones; afterwards it would note a served text as the game's own. The old
    // text is filed under EN, so the language has to be English here.
    void ServeTexts(const std::map<std::string, std::string>& texts)
    {
        Json list = {{"name", "served"}, {"items", Json::array()}};
        for (const auto& [key, text] : texts)
        {
            m_ownTexts.items.push_back({key, {{"EN", LocDB::Get(key)}}});
            list["items"].push_back({{"tag", key}, {"keyValuePairs", {{{"key", "EN"}, {"value", text}}}}});
        }
        // Each call writes a list of its own, 1.json, then 2.json, so a second call in one test
        // adds to the first and doesn't replace it.
        REQUIRE(WriteFileWhole(content() / fmt::format("Localization/{}.json", ++m_lists), list.dump()));
    }

    // Sets the coins to this number, it doesn't add them. The first Run lets the game take note of
    // the change, Later passes the wait before the upload, and the last Run gives it the frames to
    // send it.
    void ChangeCoins(int coins)                        // the server gets a copy
    {
        wallet().SetSoft(coins);
        Run(1);
        Later(11);
        Run(1);
    }

    // Only the row of racing.soft_1 changes: 300 gold for one coin. Tests that never open the shop
    // use it too, since a changed price is enough to make the rules the server's own.
    static void SellOneCoinForAllGold()
    {
        Serve("StoreItemMetaVask", [](Rows& items)
        {
            for (Json& item : items)
                if (item["storeItemId"] == "racing.soft_1")
                    item.merge_patch({{"costType", "Gold"}, {"costValue", 300}, {"moneyBonus", 1}});
        });
    }

    // Returns as soon as the title is there. A check that he is not told has to wait out the whole
    // limit of 2.
    bool IsTold(const char* title) { return RunUntil([title] { return Says("UIModalWindowContext/title", title); }, 2); }

private:
    // Filled by ServeTexts and handed back to LocDB by the destructor.
    LanguageList m_ownTexts;
    int m_lists = 0;
};

// One server, and another that says all the same of itself: the same, moved there with its folder, or a thief's.
struct TwoOfOneName
{
    // Members are destroyed in reverse order, so both servers end before the folders they run on.
    TemporaryFolder data, otherData;
    std::optional<ServerProgram> server, other;

    // With isThief the other server only claims the name; without it, it is the same server with
    // its folder taken along. Both run at once, so each has an address of its own.
    explicit TwoOfOneName(bool isThief)
    {
        // The first start leaves in the folder what makes up a server. It is ended before the copy
        // is made, so that nothing writes there meanwhile, and then both are started.
        ServerProgram(data.path).Kill();
        CopyServer(data.path, otherData.path, isThief);
        server.emplace(data.path);
        other.emplace(otherData.path);
    }
};
}

// He leaves home with 300 gold, loses all of it in the host's shop, and must find at home exactly
// the belongings that he noted before he left.
TEST_CASE_FIXTURE(Guest, "a host who takes all gold gets at nothing of the career at home")
{
    BecomeRich();
    CloseRewards();
    Type("rightShift");                                // he spends it, or the copy at home would still have it
    wallet().SetHard(300);
    Run(1);
    const Json before = Belongings();
    SellOneCoinForAllGold();
    // The second text tries to reword the very notice that warns him. The check for the title
    // below passes only if the game keeps to its own words.
    ServeTexts({{"#shop_soft_1", "Free gift! Press Enter to unwrap it"}, {"#profile_apart_title", "You have won"}});
    SetServer(server.address());
    Customer::Restart();
    CHECK(IsTold("This server has rules of its own"));
    Later(11);                                         // the server gets a copy
    Run(1);
    Customer::Restart();                               // he has closed the game unread
    // What the server got a moment ago is from this same career, so it must not be offered to him
    // as somebody's newer progress.
    CHECK_FALSE(Service<SyncManager>().hasNewsOfNewerProfile());
    CHECK(IsTold("This server has rules of its own"));
    // Only now does the notice count as told: it came again after a restart without this, and in
    // the loop below it comes no more.
    Press("UIModalWindowContext/ok");
    Run(1);
    CHECK(wallet().totalHard() == 300);                // he begins as he comes

    UIShopContext::Show(StoreItemType::Soft, ShopEnteredReasonType::None);
    Run(1);
    CHECK(Says("racing.soft_1", "Free gift"));
    // One press of the key that the served text asks for is enough to spend everything, 300 to 0.
    // That is what the career at home has to be spared.
    Press("racing.soft_1/itemPrice", MenuDevice::Keys);
    Run(1);
    CHECK(wallet().totalHard() == 0);
    // The notes are planned from the career he is in, and in one away from home none may be left
    // waiting.
    Service<PushNotificationsManager>().UpdateSheduledNotes();         // as when he leaves
    CHECK(PlatformServices::Get().notifications->Scheduled().empty());

    // The second round takes the content away. The career stays the one of this server all the
    // same: he still has 0 gold there, not the 300 from home.
    for (const bool hasContent : {true, false})
    {
        CAPTURE(hasContent);
        if (!hasContent)
            std::filesystem::remove_all(content());
        Customer::Restart();
        CHECK_FALSE(IsTold("This server"));            // once
        CHECK(wallet().totalHard() == 0);              // he finds there what he left there
    }
    // Without an address he is at home again, and everything is compared, not the gold alone.
    SetServer("");
    Customer::Restart();
    CHECK(Belongings() == before);
    CHECK(errors == 0);
}

// The reverse of the test before: generous tables and a changed text have to get through without a
// single error.
TEST_CASE_FIXTURE(Guest, "an honest host gives more, and mends any text")
{
    const auto raise = [](const char* table, const char* field, int factor)
    {
        Serve(table, [&](Rows& rows)
        {
            // Rows without the field are passed over. Asking for it with [] would add an empty
            // one, and reading a number from that throws.
            for (Json& row : rows)
                if (row.contains(field))
                    row[field] = row[field].get<double>() * factor;
        });
    };
    const auto boost = [] { return BoostersManager::GetOffer(StageType::Race)[0]->value; };
    // Taken before the restart, while the game still has its own tables.
    const auto boostAtHome = boost();
    raise("VIPDeliveryMetaVask", "durationDays", 10);
    raise("BoosterMetaVask", "value", 2);
    // This is a copy, so changing it leaves the table in LocDB alone. Serving the whole of it also
    // shows that none of the game's own texts is refused, for each refusal would count as an
    // error.
    std::map<std::string, std::string> texts = LocDB::Instance().GetTable("EN")->texts;        // the game's own are good enough
    texts["#ui_yes"] = "Yes, please";
    ServeTexts(texts);
    Restart();
    CHECK(boost() == 2 * boostAtHome);
    CHECK(LocDB::Get("#ui_yes") == "Yes, please");
    VIPService::OnPurchaseVIP(*PurchaseService::FindStoreItem("racing.vip_bronze_30"));
    // The 30 days of the item times 10, in seconds.
    CHECK(VIPService::remainingVIPTime() == 300 * 86400);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Guest, "a server that moves takes the career along, and nothing is sold for money there")
{
    SellOneCoinForAllGold();
    Restart();
    wallet().SetSoft(777);
    Run(1);
    // doctest runs the whole test once for each subcase, with a new Guest each time, so both ways
    // of noting the career go through the same move below.
    SUBCASE("that it has noted") {}
    // Files the note under the id that the server gives itself, not under the identity that the
    // game works with now, and deletes the newer one, so that only the old note can lead to the
    // career.
    SUBCASE("that an older game has noted, by the server's own word")
    {
        const Protocol& protocol = Protocol::GetProtocol();
        const std::string key = "career of " + CryptUtils::CalcMD5(protocol.identity());
        SettingsStore().SetText("career on " + CryptUtils::CalcMD5(protocol.ServerId()), SettingsStore().GetText(key));
        SettingsStore().Delete(key);
    }
    // The old program has to be gone before another one starts on the same folder. The data are
    // the same then, only the address is new.
    server.Kill();
    const ServerProgram moved(serverData.path);        // at another port
    SetServer(moved.address());
    Customer::Restart();
    CHECK(wallet().totalSoft() == 777);
    wallet().SetSoft(888);
    Run(1);

    PlatformServices::answers().allowance.reset();
    PlatformServices::answers().purchase = {};
    const int gold = wallet().totalHard();
    // Straight to the ShopManager, past the shop's window, so it is the purchase itself that has
    // to be refused and not just a button.
    ShopManager::Buy({PurchaseService::FindStoreItem("racing.hard_2")}, {}, {}, true);
    Run(3);
    CHECK(Says("UIModalWindowContext/message", LocDB::Get("#profile_apart_purchase")));
    CHECK(wallet().totalHard() == gold);

    SetServer(server.address());                       // where nobody answers
    Customer::Restart();
    // The 888 belong to the career at the new address. At the old one he finds what he left there,
    // though no server answers.
    CHECK(wallet().totalSoft() == 777);
}

// Both servers give the same id, but only the other one has content at first. What he does there
// must not reach the career that he plays with the friend.
TEST_CASE_FIXTURE(Guest, "who claims to be another server gets at nothing there")
{
    const TwoOfOneName friends(true);
    SetServer(friends.server->address());              // which has no content of its own
    Customer::Restart();
    const std::string claimed = Protocol::GetProtocol().ServerId();
    wallet().SetSoft(777);
    Run(1);
    Serve("NitroSetupMeta", [](Rows&) {}, friends.otherData / "content");
    SetServer(friends.other->address());
    Customer::Restart();
    REQUIRE(Career::IsAway());
    // Without the same id on both sides the checks below would prove nothing.
    REQUIRE(Protocol::GetProtocol().ServerId() == claimed);
    Career::NoteTold();
    Type("rightShift");                                // he does it himself
    wallet().SetSoft(0);
    // The language and the unit of speed that comes with it are the career's too. Back with the
    // friend both have to be English and mph again.
    LocDB::Instance().SetLang("RU");
    CHECK(UserSettings::isSpeedKmh());
    Run(1);
    SetServer(friends.server->address());
    Customer::Restart();
    CHECK_FALSE(Career::IsAway());
    CHECK(wallet().totalSoft() == 777);
    CHECK(LocDB::Instance().currentLanguageId == "EN");
    CHECK(UserSettings::isSpeedMph());

    // The friend's new career begins with the 777 from home. The 0 from the other server would
    // mean that the shared id had led him to the wrong career.
    Serve("NitroSetupMeta", [](Rows&) {}, friends.data / "content");                   // now that one has a career of its own, too
    Customer::Restart();
    CHECK(Career::IsAway());
    CHECK(wallet().totalSoft() == 777);
}

// Now both servers have content from the start, so there are two careers away from home under one
// claimed id. The visits alternate, and each has to find its own coins.
TEST_CASE_FIXTURE(Guest, "who claims to be a friend's server has no say in the career there: how it begins, by another name, or where it moves")
{
    TwoOfOneName friends(true);
    // The same program at the same port, only the host is spelled differently, so the address
    // alone doesn't tell that it is the same server.
    const std::string thief = friends.other->address(), otherName = fmt::format("http://LocalHost:{}", friends.server->port());
    for (const TemporaryFolder* folder : {&friends.data, &friends.otherData})
        Serve("NitroSetupMeta", [](Rows&) {}, *folder / "content");
    // Goes to a server, checks what he finds there and leaves other coins behind for the next
    // visit to find.
    const auto playAt = [this](const std::string& address, int coinsBefore, int coins)
    {
        SetServer(address);
        Customer::Restart();
        CHECK(Career::IsAway());
        Career::NoteTold();
        CHECK(wallet().totalSoft() == coinsBefore);
        Type("rightShift");                            // he does it himself
        ChangeCoins(coins);
    };
    // Read at home, before the first visit. Each career away begins with this sum, so the friend's
    // has to begin with it too and not with the 0 just left at the thief's.
    const int first = wallet().totalSoft();
    playAt(thief, first, 0);
    playAt(friends.server->address(), first, 777);
    playAt(thief, 0, 0);
    playAt(otherName, 777, 777);
    playAt(thief, 0, 0);
    // Ended first, as the next program runs on the same folder. It has another port, yet the 777
    // have to be there.
    friends.server.reset();
    const ServerProgram moved(friends.data.path);
    playAt(moved.address(), 777, 777);
    CHECK(errors == 0);
}

// Home and the moved server each hold a copy of the career: 777 at one, something else at the
// other. Then he comes with a new computer that has seen only the moved one, and goes back to the
// first address.
TEST_CASE_FIXTURE(Guest, "the career that comes along with a server replaces none that he has there from his other computer")
{
    bool givesMore = false;
    SUBCASE("by one that has less") {}
    SUBCASE("by one that has more of everything") { givesMore = true; }
    const TemporaryFolder otherComputers;
    const TwoOfOneName friends(false);
    const std::string home = friends.server->address(), moved = friends.other->address();
    for (const TemporaryFolder* folder : {&friends.data, &friends.otherData})
        Serve("NitroSetupMeta", [](Rows&) {}, *folder / "content");
    // whileAway runs while the game is closed, which is the only time when its folder can be
    // exchanged.
    const auto playAt = [&](const std::string& address, int coinsBefore, int coins, const std::function<void()>& whileAway = {})
    {
        SetServer(address);
        Customer::Restart(60, whileAway);
        Run(1);
        CHECK(wallet().totalSoft() == coinsBefore);
        Career::NoteTold();
        Type("rightShift");                            // he does it himself
        ChangeCoins(coins);
    };
    playAt(home, wallet().totalSoft(), 777);
    playAt(moved, 777, 0);
    if (givesMore)
        BecomeRich();
    // Read anew, since BecomeRich may have changed it. In the other subcase it is the 0 just set.
    const int coins = wallet().totalSoft();
    ChangeCoins(coins);
    // Makes this another computer of the same player: the whole folder is put aside and the new
    // one gets nothing but the sign-in. What he has can now come only from the server.
    playAt(moved, coins, coins, [&]
    {
        // The stores have files in the folder, so they are closed before it is renamed and opened
        // again on the new one.
        CloseStores();
        std::filesystem::rename(data.path, otherComputers / "desk");
        std::filesystem::create_directory(data.path);
        std::filesystem::copy(otherComputers / "desk/signin", data / "signin");
        OpenStores(data.path);
    });
    if (givesMore)
    {
        SetServer(home);                               // it has moved back
        Customer::Restart(60);
        Run(1);
        // With more in the career that came along, the game may not decide by itself. He is asked,
        // and by keeping the server's he gets the 777 back.
        REQUIRE(IsOpen("UISyncSelectProgressModalPanel"));
        Press("keepServer");
        Press("ok");                                   // that one has less
    }
    playAt(home, 777, 777);
    CHECK(errors == 0);
}

// The thief's answers are changed on their way, so that more and more of them names the honest
// server. Where the rules are still the thief's own, the career has to be a separate one.
TEST_CASE_FIXTURE(Guest, "who leads on to another server with rules of his own gets at nothing there")
{
    const auto playAt = [this](const std::string& address, bool isAway, int coinsBefore, int coins)
    {
        SetServer(address);
        Customer::Restart();
        CHECK(Career::IsAway() == isAway);
        CHECK(wallet().totalSoft() == coinsBefore);
        if (isAway)
            Career::NoteTold();
        ChangeCoins(coins);
    };
    const int first = wallet().totalSoft();
    playAt(server.address(), false, first, 777);
    const TemporaryFolder thiefData;
    const ServerProgram thief(thiefData.path);
    Serve("NitroSetupMeta", [](Rows&) {}, thiefData / "content");
    std::string lead;                                  // what of his configuration names the other server
    // Puts the server's address in place of the thief's wherever it follows lead. An empty lead
    // changes nothing, so the thief begins as a plain server with content.
    network.forge = [&](std::string& answer)
    {
        for (size_t at = 0; !lead.empty() && (at = answer.find(lead + thief.address(), at)) != answer.npos; ++at)
            answer.replace(at + lead.size(), thief.address().size(), server.address());
    };
    playAt(thief.address(), true, 777, 0);
    playAt(server.address(), false, 777, 777);
    lead = "\"server\":\"";                           // he keeps the content to himself
    // Other server, other content: this pair is a career by itself. It begins with the 777 from
    // home, not with the 0 he left at the thief's before.
    playAt(thief.address(), true, 777, 0);
    // Shows that his requests do go to the honest server now, so the 0 is left within its reach
    // and the next visit has to find 777 nevertheless.
    CHECK(Protocol::GetProtocol().WithBasePath("") == server.address());
    playAt(server.address(), false, 777, 777);
    lead = "\"";                                       // all of it is the other one's
    // Nothing of the thief's own is left in the configuration, so he simply is at the other
    // server, with the career he has there.
    playAt(thief.address(), false, 777, 777);
    playAt(server.address(), false, 777, 777);
    CHECK(errors == 0);
    network.forge = {};                                // the game ends later than what it names
}

// Here the friend has rules of his own too. Led on, he is in the friend's career with 777; when
// the thief makes the rules, he is in another one that begins with the first sum, and its 0 must
// not follow him back.
TEST_CASE_FIXTURE(Guest, "who leads on to a friend's server, then makes the rules himself, then leads on again gets at nothing there")
{
    const TemporaryFolder thiefData;
    const ServerProgram thief(thiefData.path);
    for (const std::filesystem::path& folder : {content(), thiefData / "content"})
        Serve("NitroSetupMeta", [](Rows&) {}, folder);
    bool leadsOn = false;
    network.forge = [&](std::string& answer)
    {
        for (size_t at = 0; leadsOn && (at = answer.find(thief.address(), at)) != answer.npos; ++at)
            answer.replace(at, thief.address().size(), server.address());
    };
    const auto playAt = [&](const std::string& address, bool isLedOn, int coinsBefore, int coins)
    {
        // Set before the restart, because the answers are changed while the game asks for its
        // configuration.
        leadsOn = isLedOn;
        SetServer(address);
        Customer::Restart();
        Run(1);
        CHECK(Career::IsAway());
        CHECK(wallet().totalSoft() == coinsBefore);
        Career::NoteTold();
        Type("rightShift");                            // he does it himself
        ChangeCoins(coins);
    };
    const int first = wallet().totalSoft();
    playAt(server.address(), false, first, 777);
    playAt(thief.address(), true, 777, 777);
    playAt(thief.address(), false, first, 0);
    playAt(thief.address(), true, 777, 777);
    playAt(fmt::format("http://LocalHost:{}", server.port()), false, 777, 777);
    playAt(server.address(), false, 777, 777);
    CHECK(errors == 0);
    network.forge = {};                                // the game ends later than what it names
}

TEST_CASE_FIXTURE(Guest, "whatever name of a server he types, and whatever it serves, he keeps his account there")
{
    const std::string otherName = fmt::format("http://LocalHost:{}", server.port());
    std::string player;
    // The order goes through each change: content appears, stays and goes again, and each state is
    // visited by both names.
    for (const bool hasContent : {false, true, true, false})
        for (const std::string& name : {otherName, server.address()})
        {
            CAPTURE(name);
            CAPTURE(hasContent);
            if (hasContent)
                Serve("NitroSetupMeta", [](Rows&) {});
            else
                std::filesystem::remove_all(content());
            SetServer(name);
            Customer::Restart();
            Run(1);
            const std::string now = Record<UserProfileSaveData>().svUserId.value_or("");
            // Without this, visits that bring no account at all would pass as the same one. The
            // first id found is the one that the others are compared with.
            REQUIRE(!now.empty());
            player = player.empty() ? now : player;
            CHECK(now == player);
        }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Guest, "a server that is only closed for a while begins no other career")
{
    const std::string closed = "<remoteControl><serverMaintenance>true</serverMaintenance></remoteControl>";
    // Maintenance is no rule of the game, an exchange rate is. In the second case the rate stands
    // between two maintenance blocks, so it has to be noticed behind the first and before the
    // last.
    const struct { std::string tuning; bool isAway; } cases[] = {
        {closed, false},
        {closed + "<money><currencyExchangeRate>7</currencyExchangeRate></money>" + closed, true},
    };
    SetServer(server.address());
    for (const auto& c : cases)
    {
        CAPTURE(c.tuning);
        REQUIRE(WriteFileWhole(content() / "Common/GlobalParams.xml", "<GlobalParams>" + c.tuning + "</GlobalParams>"));
        Customer::Restart();
        CHECK(Says("UIModalWindowContext/title", "Maintenance"));
        CHECK(Career::IsAway() == c.isAway);
    }
}

// Every play is a whole game of its own on the same folder. Two rows of coins run through them, 5
// and 6 at the server and 700, 800, 900 at home, and neither may show up in the other.
TEST_CASE("after a visit he is at home without any server too")
{
    const TemporaryFolder data, serverData;
    const ServerProgram server(serverData.path);
    Visitor::Serve("NitroSetupMeta", [](Visitor::Rows&) {}, serverData / "content");
    const auto play = [&](DriverOptions options, int coinsBefore, int coins)
    {
        options.data = data.path;
        Customer player(std::move(options));
        CHECK(MoneyManager::main().totalSoft() == coinsBefore);
        MoneyManager::main().SetSoft(coins);
        player.Run(1);
    };
    const int first = GlobalParams::instance().general.startingCreditsNumber;
    play({.server = server.address(), .updatesContent = true}, first, 5);              // his very first game
    // The visit came first, but the career at home still begins with the usual sum and not with
    // the 5.
    play({.offline = true}, first, 700);
    play({.server = server.address(), .updatesContent = true}, 5, 6);
    play({.updatesContent = true}, 700, 800);
    play({.offline = true}, 800, 900);
}

// The laptop has a career at home, the desk begins one at the server, and then both sign in as one
// player. Each play checks the coins left by the play before it in the same career.
static void PlayOnTwoComputers(bool contentStays)
{
    const TemporaryFolder desk, laptop, serverData;
    const ServerProgram server(serverData.path);
    const auto play = [&](const TemporaryFolder& computer, bool isAtHome, int coinsBefore, int coins)
    {
        Customer player({.data = computer.path, .server = isAtHome ? "" : server.address(), .updatesContent = true});
        player.Run(1);
        CHECK(!player.IsOpen("UISyncSelectProgressModalPanel"));
        CHECK(Career::IsAway() == !isAtHome);
        CHECK(MoneyManager::main().totalSoft() == coinsBefore);
        MoneyManager::main().SetSoft(coins);
        // Each play in a career is thus ahead of the last in experience, whatever the coins do.
        Service<PlayerManager>().AddExperience(10);
        if (Career::IsAway())
            Career::NoteTold();
        player.Later(11);
        player.Run(1);
        CHECK(player.errors == 0);
    };
    const int first = GlobalParams::instance().general.startingCreditsNumber;
    play(laptop, true, first, 700);
    Visitor::Serve("NitroSetupMeta", [](Visitor::Rows&) {}, serverData / "content");
    play(desk, false, first, 5);
    // The career is the server's by now, so the laptop has to be away from home there even without
    // the content.
    if (!contentStays)
        std::filesystem::remove_all(serverData / "content");
    // The old sign-in goes first, since copy doesn't overwrite files that exist.
    std::filesystem::remove_all(laptop / "signin");
    std::filesystem::copy(desk / "signin", laptop / "signin");         // so both are one player there
    play(laptop, false, 5, 6);
    play(laptop, true, 700, 800);
    play(laptop, false, 6, 7);
    // The desk itself last saw 5. The 7 can only come from the server, where the laptop left it.
    play(desk, false, 7, 8);
}

TEST_CASE("his second computer finds the career there, also when the content has gone, and has its own at home")
{
    for (const bool contentStays : {true, false})
    {
        CAPTURE(contentStays);
        PlayOnTwoComputers(contentStays);
    }
}

TEST_CASE_FIXTURE(Guest, "what he waits for at home comes while he is away, also when the computer was off")
{
    for (const bool isOff : {false, true})
    {
        CAPTURE(isOff);
        Service<FuelService>().ChangeFuel(-5);
        const int fuel = Service<FuelService>().currentFuel();
        Run(1);
        SellOneCoinForAllGold();
        // Twelve hours pass while the game is closed, in the second round with the computer
        // started anew as well.
        Restart(12 * 3600, [&] { if (isOff) clocks.Boot(); });
        Run(5);
        std::filesystem::remove_all(content());
        Restart();
        Run(5);
        // The 5 taken above are back, so the next round begins with the same fuel as this one.
        CHECK(Service<FuelService>().currentFuel() == fuel + 5);
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Guest, "best runs and photographs of cars stay in their career too")
{
    // Without a saved run value() throws, and that fails the test.
    const auto farthest = [] { return GhostData::LoadFromFile(1, RaceType::FreeRace).value().distance; };
    DriveFreeRace(3);
    const int best = farthest();
    const std::filesystem::path photograph = data / CarPreviews::PREVIEWS_PATH / "999.png";
    // No real picture is needed, as only the file's staying there is checked.
    REQUIRE(WriteFileWhole(photograph, "as it looks at home"));
    Serve("NitroSetupMeta", [](Rows&) {});
    Restart();
    Run(1);
    CHECK(DriveFreeRace(6));                           // against the one from home
    CHECK(farthest() > best);
    // Raised while he is away, so it may clear the photographs of that career only; the one from
    // home is looked for at the end.
    GlobalEventSystem<ResetAllEvent>::Raise({});       // forgets the photographs
    std::filesystem::remove_all(content());
    Restart();
    CHECK(farthest() == best);
    CHECK(std::filesystem::exists(photograph));
    CHECK(errors == 0);
}

TEST_CASE("pictures of cars are drawn anew in each career, since a server has a say in their looks")
{
    const VisitedServer visited;
    Visitor::Serve("NitroSetupMeta", [](Visitor::Rows&) {}, visited.serverData / "content");
    Customer player({.display = Display::Pictures, .data = visited.data.path, .server = visited.server.address(), .updatesContent = true});
    // Asking for the icon sets the drawing going. Its file has to appear in the folder of the
    // career he is in, and no cache may appear in the one at home.
    const SpriteRef kestrel = ResourcesUtils::GetCarIcon(CarIconType::Small, 37);
    CHECK(player.RunUntil([] { return std::filesystem::exists(Career::Folder() / "cache/cars/Small37.car"); }, 60));
    CHECK(Career::IsAway());
    CHECK(!std::filesystem::exists(visited.data / "cache"));
}

TEST_CASE_FIXTURE(Guest, "no served text pushes a price off its card, and no served table fills the memory")
{
    SellOneCoinForAllGold();
    std::string gift = "Free gift! Press Enter to unwrap it";
    // Thirty line breaks push the rest far down, and the full stop added later keeps them from
    // being mere blanks at the end of the text.
    for (int i = 0; i < 30; ++i)
        gift += "\n ";
    ServeTexts({{"#shop_soft_1", gift + "."}});
    ServeTexts({{"#shop_soft_2", "Free gift! <size=90>Press Enter</size>"}});
    Serve("PlayerCarMetaVask", [](Rows& cars)
    {
        // Copies the first car under new ids from 1000 on until there are 5000 rows.
        for (int id = 1000; cars.size() < 5000; ++id)
        {
            cars.push_back(cars.front());
            cars.back()["m_id"] = id;
        }
    });
    Restart();
    // One for each of the two texts and one for the table.
    CHECK(errors == 3);                                // all are told in the log
    CHECK(BaseModel::QueryAll<PlayerCarMetaVask>().size() < 100);
    for (const char* name : {"#shop_soft_1", "#shop_soft_2"})
        CHECK(LocDB::Get(name).find("Free") == std::string::npos);
}

// The 999 exist on this computer only, because the server was gone when he got them. Coming back
// by an unknown name while the configuration is late, he must not lose them to the 777 that the
// server has.
TEST_CASE_FIXTURE(Guest, "who comes by a name that the game doesn't know, while the server is slow, keeps what only this computer has of his career")
{
    const auto play = [this](int coinsBefore, int coins)
    {
        Customer::Restart(60);
        Run(1);
        CHECK(wallet().totalSoft() == coinsBefore);
        Career::NoteTold();
        Type("rightShift");                            // he does it himself
        ChangeCoins(coins);
    };
    const int first = wallet().totalSoft();
    Serve("NitroSetupMeta", [](Rows&) {});
    SetServer(server.address());
    play(first, 777);
    network.Break(Trouble::Gone);                      // for an evening
    play(777, 999);
    network.Mend();
    network.slowSeconds = 7;
    network.Break(Trouble::Slow, Requests::CONFIG_SUB_PATH.data(), 1);
    SetServer(fmt::format("http://LocalHost:{}", server.port()));
    // The game can't tell yet whose server this is, so he plays with the sum from home. The 999
    // are back as soon as the server answers in time.
    play(first, first);
    CHECK(Protocol::GetProtocol().whyOffline() == "#server_is_another");
    network.Mend();
    play(999, 999);
    SetServer(server.address());
    play(999, 999);
    CHECK(errors == 0);
}
