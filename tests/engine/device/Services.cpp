/*
 * Checks the local services of a device (store, ads, notifications, topics, sign-in) and the
 * opening of links. A restart is played by making new services over the same folder, which shows
 * what the folder has kept. Answers come while Phone::Wait runs the tasks, so a request is
 * followed by a Wait before its outcome is checked. LocalAnswers is shared with the services,
 * which lets a test change the player's answer while they run.
 */
#include "engine/Resources.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/device/LocalServices.h"
#include "support/Folder.h"
#include <doctest/doctest.h>
#include <fstream>
#include <map>
#include <set>
#include <unistd.h>

namespace
{
struct Phone
{
    FakeClocks clocks;
    TemporaryFolder folder;
    std::shared_ptr<LocalAnswers> answers = std::make_shared<LocalAnswers>();

    Phone() { Time::UseClocks(&clocks); }
    ~Phone() { Time::UseClocks(nullptr); }

    // The whole time passes in a single frame, so something due in the middle is handled at its
    // end.
    void Wait(double seconds)
    {
        clocks.Advance(seconds);
        Time::BeginFrame();
        RunTasks();
    }
};
}

TEST_CASE("a purchase stays open until the player has got it, also across a restart")
{
    Phone phone;
    std::string heard;
    // The listeners are added before Start, because purchases still open from the last run are
    // reported after it.
    const auto open = [&](Services& services)
    {
        services.store->purchased.Add([&heard](const StorePurchase& purchase) { heard += "+" + purchase.product; });
        services.store->failed.Add([&heard](const std::string& id, PurchaseFailure why) { heard += fmt::format("-{}{}", id, int(why)); });
        services.store->Start({{"coins", ProductKind::Consumable, 4.99}, {"noads", ProductKind::NonConsumable, 1}});
        phone.Wait(1);
    };
    const auto buy = [&](Services& services, const char* id)
    {
        heard.clear();
        services.store->Buy(id);
        // The answer must not come from inside Buy, only with a later frame.
        CHECK(heard.empty());
        phone.Wait(1);
        return heard;
    };
    std::string transaction;
    {
        Services services = MakeLocalServices(phone.folder.path, phone.answers);
        open(services);
        CHECK(services.store->Find("coins")->priceText == "$4.99");
        CHECK(buy(services, "coins") == "+coins");
        CHECK(buy(services, "noads") == "+noads");
        CHECK(buy(services, "noads") == "-noads2");
        CHECK(buy(services, "nothing") == "-nothing1");
        phone.answers->purchase = [](const StoreProduct&, int, auto answer) { answer(PurchaseFailure::Canceled); };
        CHECK(buy(services, "coins") == "-coins0");
    }
    Services services = MakeLocalServices(phone.folder.path, phone.answers);
    std::vector<std::string> left;
    services.store->purchased.Add([&left](const StorePurchase& purchase) { left.push_back(purchase.transaction); });
    heard.clear();
    open(services);
    CHECK(heard == "+coins+noads");
    for (const std::string& each : left)
        services.store->Close(each);
    services = MakeLocalServices(phone.folder.path, phone.answers);
    heard.clear();
    open(services);
    CHECK(heard.empty());
}

TEST_CASE("the player's purse fills day by day, whatever the date does, and a purchase beyond it is declined")
{
    constexpr double day = 24 * 3600;
    Phone phone;
    phone.answers->allowance = Allowance{.first = 500, .perDay = 100, .most = 800};
    std::string outcome;
    int inPurse = 0;
    const auto buy = [&](const char* id)
    {
        Services services = MakeLocalServices(phone.folder.path, phone.answers);       // a new start each time
        // The player says yes each time, so a "declined" comes from the purse; the cents show what
        // was in it before the purchase.
        phone.answers->purchase = [&inPurse](const StoreProduct&, int cents, auto answer) { inPurse = cents; answer(std::nullopt); };
        services.store->purchased.Add([&outcome](auto&) { outcome = "bought"; });
        services.store->failed.Add([&outcome](auto&, PurchaseFailure why) { outcome = why == PurchaseFailure::Declined ? "declined" : "failed"; });
        services.store->Start({{"cheap", ProductKind::Consumable, 1.99}, {"dear", ProductKind::Consumable, 7.99}});
        phone.Wait(1);
        services.store->Buy(id);
        phone.Wait(1);
        return fmt::format("{} {}", inPurse, outcome);
    };
    // Each row goes on from the last. 500 - 199 leaves 301, half a day adds nothing, so 102 are
    // left; at 1.1 days a whole day has added 100, and 202 - 199 leaves 3. Setting the date back
    // 400 days changes nothing, and the day after that adds 100 again. 99 days would add 9900, but
    // the purse ends at 800, enough for 799.
    const struct { double days; const char *id, *outcome; } cases[] = {
        {0, "dear", "500 declined"}, {0, "cheap", "500 bought"},     {0.5, "cheap", "301 bought"},   {0.6, "cheap", "202 bought"},
        {0, "cheap", "3 declined"},  {-400, "cheap", "3 declined"},  {1, "cheap", "103 declined"},   {99, "dear", "800 bought"},
    };
    for (const auto& c : cases)
    {
        // Only the date is moved, in ticks of which a second has 10,000,000; the uptime stays as
        // it is.
        Time::GoOnFrom(Time::UptimeMs(), Time::UtcTicks() + int64_t(c.days * day) * 10'000'000);
        CHECK(buy(c.id) == c.outcome);
    }
}

TEST_CASE("a refund returns what was paid, once, and never for what the player has")
{
    Phone phone;
    phone.answers->allowance = Allowance{.first = 800, .most = 800};
    std::map<std::string, std::string> paid;           // transactions by product
    const auto open = [&phone](Services& services, double priceOfCoins)
    {
        services.store->Start({{"coins", ProductKind::Consumable, priceOfCoins}, {"noads", ProductKind::NonConsumable, 1}});
        phone.Wait(1);
    };
    {
        Services services = MakeLocalServices(phone.folder.path, phone.answers);
        services.store->purchased.Add([&paid](const StorePurchase& purchase) { paid[purchase.product] = purchase.transaction; });
        open(services, 2.5);
        for (const char* product : {"coins", "noads"})
            services.store->Buy(product);
        phone.Wait(1);
        services.store->Close(paid.at("noads"));
    }
    int inPurse = 0;
    // Canceling leaves the purse as it is, so Buy serves here only to read it.
    phone.answers->purchase = [&inPurse](const StoreProduct&, int cents, auto answer) { inPurse = cents; answer(PurchaseFailure::Canceled); };
    for (int start = 0; start < 2; ++start)
    {
        Services services = MakeLocalServices(phone.folder.path, phone.answers);
        // A lower price than was paid: a refund worked out from the present one would return 199
        // instead of 250.
        open(services, 1.99);
        for (const std::string& transaction : {paid.at("coins"), paid.at("coins"), paid.at("noads"), std::string("never heard of")})
            services.store->Refund(transaction);
        services.store->Buy("coins");
        phone.Wait(1);
        // 800 - 250 - 100 + 250 = 700. The second refund of the coins, the closed noads and the
        // unknown transaction add nothing, neither now nor after the restart.
        CHECK(inPurse == 700);
    }
}

TEST_CASE("whatever a server's tables make him be reminded of, no purchase is lost")
{
    Phone phone;
    int64_t until = 0;
    {
        Services services = MakeLocalServices(phone.folder.path, phone.answers);
        std::string transaction;
        services.store->purchased.Add([&transaction](const StorePurchase& purchase) { transaction = purchase.transaction; });
        services.store->Start({{"month", ProductKind::Subscription, 4.99, "", "", "", 30}});
        phone.Wait(1);
        services.store->Buy("month");
        phone.Wait(1);
        until = services.store->SubscribedUntil("month").value();
        // Letters of one and two bytes, one that JSON must escape and bytes that are no UTF-8, so
        // a text's length in memory does not tell its length in the file.
        constexpr std::string_view letters[] = {"x", "я", "\x01", "\x80", "\xFF"};
        for (size_t id = 0; id < 2000; ++id)
        {
            // Every other text is shifted by one byte, so a cut at a fixed length falls between
            // two-byte letters in one text and through the middle of a letter in another.
            std::string text(id % 2, 'a');
            while (text.size() < 19'000)
                text += letters[id % std::size(letters)];
            services.notifications->Schedule({int(id), text, text, Time::UtcTicks() + 100'000'000});
        }
        services.store->Close(transaction);
    }
    const Services restarted = MakeLocalServices(phone.folder.path, phone.answers);
    CHECK(restarted.store->SubscribedUntil("month") == until);
    CHECK_FALSE(restarted.notifications->Scheduled().empty());
    // 2000 reminders with two texts of 19,000 bytes each are 76 MB, so most of that must have been
    // dropped.
    CHECK(std::filesystem::file_size(phone.folder / "services.json") < 500'000);
}

TEST_CASE("an ad plays for a second, notifications keep their times, tokens stay out of files")
{
    Phone phone;
    Services services = MakeLocalServices(phone.folder.path, phone.answers);
    std::optional<AdResult> result;
    CHECK(!services.ads->Show(AdKind::Rewarded, {}));
    services.ads->Load(AdKind::Rewarded, {});
    phone.Wait(0.5);
    REQUIRE(services.ads->Show(AdKind::Rewarded, [&](AdResult r) { result = r; }));
    phone.Wait(0.9);
    CHECK(!result);
    phone.Wait(0.2);
    CHECK(result == AdResult::Shown);

    const int64_t now = Time::UtcTicks();
    services.notifications->Schedule({7, "Fuel", "The tank is full", now + 10'000'000});
    // The same id replaces the earlier reminder, which would have been due after 1 second. After 3
    // seconds number 8 is past as well, and only this one, due after 5, remains.
    services.notifications->Schedule({7, "Fuel", "The tank is full", now + 50'000'000});
    services.notifications->Schedule({8, "Car", "It has arrived", now + 20'000'000});
    phone.Wait(3);
    Services restarted = MakeLocalServices(phone.folder.path, phone.answers);
    REQUIRE(restarted.notifications->Scheduled().size() == 1);
    CHECK(restarted.notifications->Scheduled()[0].time == now + 50'000'000);

    std::string tokens[4];
    const char* const audiences[] = {"https://a.example", "https://a.example", "https://b.example", ""};
    // Each listener is bound to its own element of tokens, which must outlive the answer, as that
    // comes only in the Wait below.
    for (int i = 0; i < 4; ++i)
        restarted.signIn->SignIn(SignInNetwork::Games, audiences[i], [&token = tokens[i]](const SignInResult& answer) { token = answer.token; });
    phone.Wait(1);
    REQUIRE(tokens[0].size() >= 16);
    CHECK(tokens[0] == tokens[1]);
    CHECK(std::set<std::string>(tokens, tokens + 4).size() == 3);
    for (const auto& entry : std::filesystem::directory_iterator(phone.folder.path))
        CHECK(ReadFile(entry.path())->find(tokens[0]) == std::string::npos);
}

TEST_CASE("the services' memory is replaced, never written over: a kill would take the purchases with it")
{
    Phone phone;
    Services services = MakeLocalServices(phone.folder.path, phone.answers);
    services.topics->Subscribe("news");
    // A hard link is a second name for the same contents. Writing over the file would change both,
    // while putting a new file in its place leaves the old contents under the second name.
    std::filesystem::create_hard_link(phone.folder / "services.json", phone.folder / "before");
    const std::optional<std::string> before = ReadFile(phone.folder / "before");
    services.topics->Subscribe("sales");
    CHECK(ReadFile(phone.folder / "before") == before);
    CHECK(ReadFile(phone.folder / "services.json") != before);
}

TEST_CASE("one changed bit costs no purchase")
{
    Phone phone;
    const StoreProduct week{.id = "week", .type = ProductKind::Subscription, .price = 1, .days = 7};
    const auto open = [&](Services& services)
    {
        services.store->Start({week});
        phone.Wait(1);
        return services.store->SubscribedUntil("week");
    };
    std::optional<int64_t> until;
    {
        Services services = MakeLocalServices(phone.folder.path, phone.answers);
        open(services);
        services.store->Buy("week");
        phone.Wait(1);
        until = services.store->SubscribedUntil("week");
        REQUIRE(until);
    }
    const std::string bytes = ReadFile(phone.folder / "services.json").value();
    // A step of 3 reaches each of the eight places in a byte in turn, and being odd it damages the
    // two files by turns: bit 0 in the .good one, bit 3 in the main one, bit 6 in the .good one
    // again.
    for (size_t bit = 0; bit < 8 * bytes.size(); bit += 3)
    {
        std::string damaged = bytes;
        damaged[bit / 8] ^= char(1 << bit % 8);
        WriteFileWhole(phone.folder / (bit % 2 ? "services.json" : "services.json.good"), damaged);    // each time the other has been mended
        Services services = MakeLocalServices(phone.folder.path, phone.answers);
        CHECK(services.store->SubscribedUntil("week") == until);
    }
}

TEST_CASE("links open in the player's browser, everything else is refused")
{
    TemporaryFolder folder;
    const std::filesystem::path browser = folder.path / "xdg-open", opened = folder.path / "opened";
    // The link is written under another name and then renamed, so the file exists only once it is
    // whole.
    std::ofstream(browser) << "#!/bin/sh\nprintf '%s' \"$1\" > " << opened.string() << ".new && mv " << opened.string() << ".new " << opened.string();
    std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
    const std::string path = getenv("PATH");
    setenv("PATH", (folder.path.string() + ":" + path).c_str(), 1);

    for (const char* link : {"file:///etc/passwd", "/bin/sh", "--help", "javascript:alert(1)", "https://a.example/\nx", ""})
        CHECK(!OpenLink(link));
    // The first link is full of what a shell would act on and has to arrive as one unchanged
    // argument; the second tries a length of over 90,000 characters.
    const std::string links[] = {"https://a.example/?a=1&b=$(touch%20x);`id`'\"", "mailto:?body=" + std::string(90'000, 'x')};
    for (const std::string& link : links)
    {
        // Without this the wait below would end at once on the file left by the link before.
        std::filesystem::remove(opened);
        CHECK(OpenLink(link));
        // The browser is a process of its own and may finish after OpenLink returns; the wait is
        // about 5 seconds at most.
        for (int i = 0; i < 500 && !std::filesystem::exists(opened); ++i)
            usleep(10'000);
        CHECK(ReadFile(opened) == link);
    }
    setenv("PATH", path.c_str(), 1);
}
