// Whose an account is, and who else may get at it.
#include "account/LinkCode.h"
#include "data/Database.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "server/Visitor.h"
#include "store/RestPurchase.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include <doctest/doctest.h>
#include <fstream>
#include <set>

namespace
{
// Tries over HTTP what opens an account, and what becomes of two that are linked by a code: their
// tokens, profiles, purchases and subscriptions. The fixture runs a GameServer on a folder of its
// own with a clock that reads `now`, so a test lets time pass by adding ticks. Visitor's helpers
// send to `address`, which Open sets once the server runs. Where answers tell too little, a test
// reads or fills the tables through WithDatabase. The last test runs a ServerProgram instead,
// which it can kill.
struct AccountServer : Visitor
{
    TemporaryFolder folder;
    // The server's clock reads this through `this`, so a change counts from its next look at the
    // time, without a restart.
    DateTime now = DateTime::From(2026, 5, 1);
    std::optional<GameServer> server;
    int strangers = 0;

    AccountServer() { Open(); }

    void Open()
    {
        server.reset();
        server.emplace(ServerOptions{.folder = folder.path, .clock = [this] { return now; }, .waitsForDisk = false});
        address = server->address();
    }
    // From another address each time, since each may only try so often.
    std::string UserIdFor(WebForm form, const char* path = "/authenticate/google")
    {
        const WebAnswer answer = Exchange({.url = address + path, .method = WebMethod::Post, .form = std::move(form),
                                           .headers = {{"X-Forwarded-For", fmt::format("10.0.{}.{}", strangers / 250, strangers % 250)}}});
        ++strangers;
        const auto account = GameErrors::ReadResult<ServerAuthenticationResponse>(answer.body);
        // A refusal gives an empty id, which equals no player's, so callers see it like a
        // stranger's account.
        return account ? account->svUserId : "";
    }
    bool ShowCode(const std::string& token, const std::string& mark) const             // true once it was used
    {
        // A new request id each time, since a repeated one would bring back the first answer
        // instead of the code's present state.
        return GameErrors::ReadResult<LinkCode>(Post("/link/showCode", {{"rz_requestId", RandomName()}, {"svLoginToken", token}, {"mark", mark},
                                                                        {"closedKeys", "of " + mark}}).body).value().isUsed;
    }
    std::string Link(const std::string& token, const std::string& mark) const          // the keys; empty: there is no such code
    {
        const WebAnswer answer = Post("/link/sendCode", {{"rz_requestId", RandomName()}, {"svLoginToken", token}, {"mark", mark},
                                                      {"closedKeys", "of the other"}});
        return GameErrors::ReadResult<LinkCode>(answer.body).value_or(LinkCode()).closedKeys;
    }
};

std::string SecretOf(char player) { return std::string(32, player); }
}

TEST_CASE_FIXTURE(AccountServer, "nothing that lies in the database opens an account")
{
    const ServerAuthenticationResponse ann = SignIn(SecretOf('a'));
    // The second sign-in brings Ann's token and so joins her account; three sign-ins thus leave
    // two ids.
    const std::set<std::string> players{ann.svUserId, SignIn(SecretOf('s'), ann.svLoginToken, true).svUserId, SignIn(SecretOf('b')).svUserId};
    REQUIRE(players.size() == 2);
    REQUIRE(Upload(ann.svLoginToken, R"({"a":1})").Succeeded());
    ShowCode(ann.svLoginToken, "mark");

    std::set<std::string> stored;
    server->WithDatabase([&](Sql& sql)
    {
        // The list of tables comes from the database itself, so a table that is added later is
        // searched too.
        for (const SqlRow& table : sql.Rows("SELECT name FROM sqlite_master WHERE type = 'table'"))
        {
            const std::string all = "SELECT * FROM " + table.Text(0);
            for (const SqlRow& row : sql.Rows(all.c_str()))
                for (const SqlRow::Cell& cell : row.cells)
                    stored.insert(cell.bytes);
        }
    });
    // Were nothing read, the loop below would pass without a single try.
    REQUIRE(stored.size() > 20);
    CHECK(!stored.contains("mark"));
    const std::string secret = SecretOf('x');
    for (const std::string& value : stored)
    {
        CAPTURE(value);
        CHECK(!players.contains(UserIdFor({{"googleIdToken", value}})));
        CHECK(!players.contains(UserIdFor({{"facebookAccessToken", value}}, "/authenticate/facebook")));
        // This secret belongs to neither player, so one of their accounts could only be reached
        // through the stored value given as the old token.
        CHECK(!players.contains(UserIdFor({{"googleIdToken", secret}, {"svOldLoginToken", value}})));
        CHECK(Get("/userstate?svLoginToken=" + EscapeForAddress(value)).status == 401);
    }
}

TEST_CASE_FIXTURE(AccountServer, "a code makes another computer the same player, once, and while it is shown")
{
    const ServerAuthenticationResponse ann = SignIn(SecretOf('a')), second = SignIn(SecretOf('b')), third = SignIn(SecretOf('c'));
    REQUIRE(Upload(ann.svLoginToken, R"({"of":"ann"})").Succeeded());
    REQUIRE(Upload(second.svLoginToken, R"({"of":"second"})").Succeeded());
    server->WithDatabase([&](Sql& sql)
    {
        sql.Run("INSERT INTO purchases (account, transactionId, product) SELECT id, 'paid', 'gold' FROM accounts WHERE userId = ?", second.svUserId);
    });

    CHECK(!ShowCode(ann.svLoginToken, "first"));
    CHECK(!ShowCode(ann.svLoginToken, "of her other computer"));
    CHECK(Link(second.svLoginToken, "other") == "");
    CHECK(Link(second.svLoginToken, "first") == "of first");
    CHECK(ShowCode(ann.svLoginToken, "first"));
    // The code was used up by the second player, so the third gets nothing and keeps his own
    // account.
    CHECK(Link(third.svLoginToken, "first") == "");

    // His token stays as it was but now leads to Ann's account, and her profile replaces his.
    const ServerAuthenticationResponse joined = SignIn(SecretOf('b'), second.svLoginToken);
    CHECK(joined.svUserId == ann.svUserId);
    CHECK(joined.svLoginToken == second.svLoginToken);
    CHECK(joined.svUserState == R"({"of":"ann"})");
    CHECK(SignIn(SecretOf('a')).svUserId == ann.svUserId);
    server->WithDatabase([&](Sql& sql)
    {
        CHECK(sql.Row("SELECT userId FROM purchases JOIN accounts ON accounts.id = account")->Text(0) == ann.svUserId);
        CHECK(!sql.Row("SELECT 1 FROM accounts WHERE userId = ?", second.svUserId));
    });

    CHECK(!ShowCode(ann.svLoginToken, "late"));
    now.ticks += 60 * DateTime::TicksPerSecond;
    CHECK(Link(third.svLoginToken, "late") == "");
    CHECK(SignIn(SecretOf('c')).svUserId == third.svUserId);
}

TEST_CASE_FIXTURE(AccountServer, "linked accounts have each subscription once, however many of them have shown it")
{
    REQUIRE(LoadTables());
    constexpr int week = 7 * 24 * 3600;
    const std::string one = SignIn(SecretOf('a')).svLoginToken, other = SignIn(SecretOf('b')).svLoginToken;
    // Shows a subscription and returns what the account has left by the server's count. The same
    // character makes the same transaction id; 0 sends an empty one, which only asks.
    const auto secondsLeft = [this](const std::string& token, char transaction, int seconds)
    {
        const std::string shown = transaction ? fmt::format("local-{}-racing.subscription_week", std::string(24, transaction)) : "";
        return GameErrors::ReadResult<RestSubscription>(Post(Requests::PURCHASES_SUBSCRIPTION.path, {{"rz_requestId", RandomName()}, {"svLoginToken", token},
            {"transactionId", shown}, {"secondsLeft", std::to_string(seconds)}}).body).value().secondsLeft;
    };
    CHECK(secondsLeft(one, '1', week) == week);
    now.ticks += 3600 * DateTime::TicksPerSecond;
    // Before the link both accounts may show the same transaction: 604800 - 3600 = 601200 seconds
    // are left.
    CHECK(secondsLeft(other, '1', week - 3600) == week - 3600);
    ShowCode(one, "code");
    REQUIRE(Link(other, "code") != "");
    for (const std::string& token : {one, other})
        CHECK(secondsLeft(token, '1', week - 3600) == week - 3600);
    // Another transaction adds its whole week: 604800 + 601200 = 1206000 seconds, which the first
    // computer then sees too.
    CHECK(secondsLeft(other, '2', week) == 2 * week - 3600);           // this one he has paid on the other computer
    CHECK(secondsLeft(one, 0, 0) == 2 * week - 3600);
}

TEST_CASE_FIXTURE(AccountServer, "who links one account after the other has no more of anything than one may have")
{
    const std::string one = SignIn(SecretOf('a')).svLoginToken;
    for (const char other : {'b', 'c'})
    {
        const ServerAuthenticationResponse joining = SignIn(SecretOf(other));
        server->WithDatabase([&](Sql& sql)
        {
            // Counts n from 1 to 3000 and gives the joining account as many purchases; the userId
            // before n keeps the two players' transaction ids apart.
            sql.Run("WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 3000) INSERT INTO purchases "
                    "(account, transactionId, product) SELECT id, userId || n, 'gold' FROM accounts, numbers WHERE userId = ?", joining.svUserId);
            // In the second round `purchases` holds 3000 rows of the first account, taken over
            // from b, and 3000 of c, so both sides bring more tokens and identities than one
            // account keeps.
            if (other == 'c')
                for (const char* table : {"tokens", "identities"})
                    sql.Script(fmt::format("INSERT INTO {} (hash, account) SELECT transactionId, account FROM purchases", table).c_str());
        });
        ShowCode(one, std::string(1, other));
        REQUIRE(Link(joining.svLoginToken, std::string(1, other)) != "");
    }
    server->WithDatabase([](Sql& sql)
    {
        CHECK(sql.Row("SELECT COUNT(*) FROM purchases")->Int(0) == 5000);
        CHECK(sql.Row("SELECT COUNT(*) FROM tokens")->Int(0) == 1000);
        CHECK(sql.Row("SELECT COUNT(*) FROM identities")->Int(0) == 20);
    });
}

TEST_CASE("only its owner can read the server's files, and one that is damaged while it runs is repaired by the next start")
{
    const TemporaryFolder folder;
    // Others may look into the folder, so the files' own permissions have to keep them out.
    std::filesystem::permissions(folder.path, std::filesystem::perms(0755));
    std::optional<ServerProgram> program(folder.path);
    Visitor player{program->address()};
    const std::string token = player.SignIn(SecretOf('a')).svLoginToken;
    program->Kill();
    player.address = program.emplace(folder.path).address();
    // 077 is octal for the rights of group and others: 0600 & 077 is 0, while 0640 & 077 is 040.
    for (const auto& file : std::filesystem::directory_iterator(folder.path))
        CHECK_MESSAGE((int(file.status().permissions()) & 077) == 0, file.path().filename().string());

    const std::string whole = ReadFile(folder / "server.db").value();
    // Opened for reading too, since a stream opened just for writing would empty the file.
    std::fstream harm(folder / "server.db", std::ios::in | std::ios::out | std::ios::binary);
    harm.seekp(4096);                                  // its first page is in memory
    harm << std::string(whole.size() - 4096, 'x') << std::flush;
    // The answer does not matter; the request makes the server read the harmed pages, upon which
    // the program ends with 1.
    player.Get("/userstate?svLoginToken=" + token);
    CHECK(program->AwaitEnd() == 1);

    player.address = program.emplace(folder.path).address();
    CHECK(player.SignIn(SecretOf('a'), token).svLoginToken == token);
    for (const auto& file : std::filesystem::directory_iterator(folder.path))
        CHECK_MESSAGE((int(file.status().permissions()) & 077) == 0, file.path().filename().string());
}
