// Whose an account is, and who else may get at it.
#include "account/LinkCode.h"
#include "data/Database.h"
#include "engine/Resources.h"
#include "persistence/server/Secrets.h"
#include "server/Visitor.h"
#include "store/RestPurchase.h"
#include "support/Folder.h"
#include "support/ServerProgram.h"
#include <doctest/doctest.h>
#include <fstream>
#include <set>

namespace
{
struct AccountServer : Visitor
{
    TemporaryFolder folder;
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
        return account ? account->svUserId : "";
    }
    LinkCode ShownTo(const std::string& token, bool isNew = true) const
    {
        return GameErrors::ReadResult<LinkCode>(Post("/link/showCode", {{"rz_requestId", RandomName()}, {"svLoginToken", token},
                                                                        {"isNew", isNew ? "True" : "False"}}).body).value();
    }
    int Link(const std::string& token, const std::string& code) const
    {
        return Post("/link/sendCode", {{"rz_requestId", RandomName()}, {"svLoginToken", token}, {"code", code}}).status;
    }
};

std::string SecretOf(char player) { return std::string(32, player); }
}

TEST_CASE_FIXTURE(AccountServer, "nothing that lies in the database opens an account")
{
    std::set<std::string> players{SignIn(SecretOf('o')).svUserId};
    MakeOlder(*server);
    Open();                                            // his secret is put away
    const ServerAuthenticationResponse ann = SignIn(SecretOf('a'));
    players.insert({ann.svUserId, SignIn(SecretOf('s'), ann.svLoginToken, true).svUserId, SignIn(SecretOf('b')).svUserId});
    REQUIRE(players.size() == 3);
    REQUIRE(Upload(ann.svLoginToken, R"({"a":1})").Succeeded());
    const std::string code = ShownTo(ann.svLoginToken).code;

    std::set<std::string> stored;
    server->WithDatabase([&](Sql& sql)
    {
        for (const SqlRow& table : sql.Rows("SELECT name FROM sqlite_master WHERE type = 'table'"))
        {
            const std::string all = "SELECT * FROM " + table.Text(0);
            for (const SqlRow& row : sql.Rows(all.c_str()))
                for (const SqlRow::Cell& cell : row.cells)
                    stored.insert(cell.bytes);
        }
    });
    REQUIRE(stored.size() > 20);
    CHECK(!stored.contains(code));
    const std::string secret = SecretOf('x');
    for (const std::string& value : stored)
    {
        CAPTURE(value);
        CHECK(!players.contains(UserIdFor({{"googleIdToken", value}})));
        CHECK(!players.contains(UserIdFor({{"facebookAccessToken", value}}, "/authenticate/facebook")));
        CHECK(!players.contains(UserIdFor({{"googleIdToken", secret}, {"svOldLoginToken", value}})));
        const std::string fresh = RandomName();
        CHECK(!players.contains(UserIdFor({{"googleIdToken", fresh}, {"formerProof", ProveFormerSecret(value, fresh, address)}})));
        CHECK(Get("/userstate?svLoginToken=" + EscapeForAddress(value)).status == 401);
    }
}

TEST_CASE_FIXTURE(AccountServer, "a secret from before each server had its own finds its account once, and no newer one does")
{
    const std::string older = SignIn(SecretOf('o')).svUserId;
    MakeOlder(*server);
    Open();
    const std::string newer = SignIn(SecretOf('n')).svUserId;
    for (int start = 0; start < 2; ++start)
        Open();
    const auto prove = [this](char former, const std::string& secret)
    {
        return UserIdFor({{"googleIdToken", secret}, {"formerProof", ProveFormerSecret(HashOfSecret("googleIdToken=" + SecretOf(former)), secret, address)}});
    };
    CHECK(prove('n', RandomName()) != newer);
    const std::string secret = RandomName();
    CHECK(prove('o', secret) == older);
    CHECK(prove('o', RandomName()) != older);
    Open();
    CHECK(prove('o', RandomName()) != older);
    CHECK(SignIn(secret).svUserId == older);
}

TEST_CASE_FIXTURE(AccountServer, "a code makes another computer the same player, once and for ten minutes")
{
    const ServerAuthenticationResponse ann = SignIn(SecretOf('a')), second = SignIn(SecretOf('b')), third = SignIn(SecretOf('c'));
    REQUIRE(Upload(ann.svLoginToken, R"({"of":"ann"})").Succeeded());
    REQUIRE(Upload(second.svLoginToken, R"({"of":"second"})").Succeeded());
    server->WithDatabase([&](Sql& sql)
    {
        sql.Run("INSERT INTO purchases (account, transactionId, product) SELECT id, 'paid', 'gold' FROM accounts WHERE userId = ?", second.svUserId);
    });

    const LinkCode shown = ShownTo(ann.svLoginToken);
    CHECK(shown.code.size() == LinkCode::digits);
    CHECK(ShownTo(ann.svLoginToken, false).code == shown.code);
    CHECK(!ShownTo(ann.svLoginToken, false).isUsed);
    CHECK(Link(second.svLoginToken, "00000000") == 400);
    CHECK(Link(second.svLoginToken, shown.code) == 200);
    CHECK(ShownTo(ann.svLoginToken, false).isUsed);
    CHECK(Link(third.svLoginToken, shown.code) == 400);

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

    const std::string late = ShownTo(ann.svLoginToken).code;
    CHECK(late != shown.code);
    now.ticks += 600 * DateTime::TicksPerSecond;
    CHECK(Link(third.svLoginToken, late) == 400);
    CHECK(SignIn(SecretOf('c')).svUserId == third.svUserId);
}

TEST_CASE_FIXTURE(AccountServer, "linked accounts have each subscription once, however many of them have shown it")
{
    REQUIRE(LoadTables());
    constexpr int week = 7 * 24 * 3600;
    const std::string one = SignIn(SecretOf('a')).svLoginToken, other = SignIn(SecretOf('b')).svLoginToken;
    const auto secondsLeft = [this](const std::string& token, char transaction, int seconds)
    {
        const std::string shown = transaction ? fmt::format("local-{}-racing.subscription_week", std::string(24, transaction)) : "";
        return GameErrors::ReadResult<RestSubscription>(Post(Requests::PURCHASES_SUBSCRIPTION.path, {{"rz_requestId", RandomName()}, {"svLoginToken", token},
            {"transactionId", shown}, {"secondsLeft", std::to_string(seconds)}}).body).value().secondsLeft;
    };
    CHECK(secondsLeft(one, '1', week) == week);
    now.ticks += 3600 * DateTime::TicksPerSecond;
    CHECK(secondsLeft(other, '1', week - 3600) == week - 3600);
    REQUIRE(Link(other, ShownTo(one).code) == 200);
    for (const std::string& token : {one, other})
        CHECK(secondsLeft(token, '1', week - 3600) == week - 3600);
    CHECK(secondsLeft(other, '2', week) == 2 * week - 3600);           // this one he has paid on the other computer
    CHECK(secondsLeft(one, 0, 0) == 2 * week - 3600);
}

TEST_CASE_FIXTURE(AccountServer, "nobody can try many codes, neither from one address nor from many")
{
    const std::string token = SignIn(SecretOf('a')).svLoginToken, good = ShownTo(SignIn(SecretOf('b')).svLoginToken).code;
    const auto tryCode = [&](const std::string& from, const std::string& code)
    {
        return Exchange({.url = address + "/link/sendCode", .method = WebMethod::Post, .form = {{"svLoginToken", token}, {"code", code}},
                         .headers = {{"X-Forwarded-For", from}}}).status;
    };
    int refused = 0;
    for (int i = 0; i < 120; ++i)
        refused += tryCode("10.0.0.1", "12345678") == 429;
    CHECK(refused == 110);
    CHECK(tryCode("10.0.0.1", good) == 429);
    CHECK(tryCode("10.0.0.2", "12345678") == 400);     // one address locks nobody else out
    for (int i = 0; i < 100; ++i)
        tryCode(fmt::format("10.0.1.{}", i), "12345678");
    CHECK(tryCode("10.0.2.1", good) == 429);
    now.ticks += 3600 * DateTime::TicksPerSecond;
    CHECK(tryCode("10.0.0.1", ShownTo(SignIn(SecretOf('b')).svLoginToken).code) == 200);
}

TEST_CASE("only its owner can read the server's files, and one that is damaged while it runs is repaired by the next start")
{
    const TemporaryFolder folder;
    std::filesystem::permissions(folder.path, std::filesystem::perms(0755));
    std::optional<ServerProgram> program(folder.path);
    Visitor player{program->address()};
    const std::string token = player.SignIn(SecretOf('a')).svLoginToken;
    program->Kill();
    std::filesystem::permissions(folder / "server.db", std::filesystem::perms(0644));      // as older servers left it
    player.address = program.emplace(folder.path).address();
    for (const auto& file : std::filesystem::directory_iterator(folder.path))
        CHECK_MESSAGE((int(file.status().permissions()) & 077) == 0, file.path().filename().string());

    const std::string whole = ReadFile(folder / "server.db").value();
    std::fstream harm(folder / "server.db", std::ios::in | std::ios::out | std::ios::binary);
    harm.seekp(4096);                                  // its first page is in memory
    harm << std::string(whole.size() - 4096, 'x') << std::flush;
    player.Get("/userstate?svLoginToken=" + token);
    CHECK(program->AwaitEnd() == 1);

    player.address = program.emplace(folder.path).address();
    CHECK(player.SignIn(SecretOf('a'), token).svLoginToken == token);
    for (const auto& file : std::filesystem::directory_iterator(folder.path))
        CHECK_MESSAGE((int(file.status().permissions()) & 077) == 0, file.path().filename().string());
}
