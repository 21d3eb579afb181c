// The server by itself, as anybody could talk to it.
#include "data/tuning/Tuning.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "playtester/FullDisk.h"
#include "foundation/CryptUtils.h"
#include "support/Folder.h"
#include "server/AccountRoom.h"
#include "server/Visitor.h"
#include "support/ServerProgram.h"
#include <atomic>
#include <doctest/doctest.h>
#include <random>
#include <regex>

namespace
{
// Talks to GameServer over HTTP as a game or a stranger would, and checks its answers, its limits
// and what a restart brings back. Most tests use OwnServer: a server in this process on a folder
// of its own, with two sample routes and a date that stands still unless the test gives another
// clock. A new start on the same folder has to be followed by fetching the address again. Tests
// about damage stop the server, change the database file, start again and see what the player
// still has. Where a server must die without closing its files, ServerProgram runs it.
const std::string annSecret(32, 'a'), bobSecret(32, 'b');

constexpr RequestRow countUp{"/test/count"}, keepFile{"/test/file"};

// Two requests as a feature would add them.
Routes RoutesWithSamples()
{
    Routes routes = AllRoutes();
    // The account column is not just for the sum: a table without one would fail the test that
    // each table says whose a row is.
    routes.AddTables("CREATE TABLE IF NOT EXISTS counts (account INTEGER NOT NULL, amount INTEGER NOT NULL)");
    routes.Add(countUp, [](Call& call)
    {
        // Inserted before the two kinds of trouble below, so that a test can see whether a failed
        // request takes its row back.
        call.sql.Run("INSERT INTO counts VALUES (?, ?)", call.account, call.Int("amount", 0, 100));
        if (call.Has("refuse"))
            throw Refusal{{GameErrors::TE_STAGE_WRONG_CODE, GameErrors::TE_STAGE_WRONG}};
        if (call.Has("fail"))
            call.sql.Run("SELECT nothing FROM nowhere");
        return call.sql.Row("SELECT SUM(amount) FROM counts WHERE account = ?", call.account)->Int(0);
    });
    routes.Add(keepFile, [](Call& call)
    {
        if (call.Has("remove"))
            call.RemoveFile(call.Text("remove"));
        return call.StoreFile(call.Bytes("file", Call::mostBytes));
    });
    return routes;
}

struct OwnServer : Visitor
{
    TemporaryFolder folder;
    // The date stands still, so the Date header of an answer can be compared as a whole. The
    // options take the path of `folder`, which therefore has to come first.
    ServerOptions options{.folder = folder.path, .clock = [] { return DateTime::From(2021, 3, 4, 5, 6, 7); }, .waitsForDisk = false};
    std::optional<GameServer> server{std::in_place, options, RoutesWithSamples()};

    OwnServer() { address = server->address(); }
};
}

TEST_CASE("the server answers the requests of every file that has some")
{
    const std::filesystem::path source = GetFolders().content / "../src/server";
    const std::string list = ReadFile(source / "Routes.cpp").value();
    // The definition has to stand alone on its line, as in `void AddSomething(Routes& routes)`,
    // for the test to notice it.
    static const std::regex adding("\\nvoid (Add\\w+)\\(Routes& routes\\)\\n");
    for (const auto& file : std::filesystem::recursive_directory_iterator(source))
    {
        // Kept in a variable because the matches point into it. Files other than .cpp count as
        // empty and match nothing.
        const std::string text = file.path().extension() == ".cpp" ? ReadFile(file.path()).value() : "";
        std::smatch found;
        if (std::regex_search(text, found, adding))
            CHECK_MESSAGE(list.find("    " + found[1].str() + "(routes);") != list.npos, "AllRoutes in Routes.cpp does not call ", found[1].str());
    }
}

// By that column an account's rows go with it (AccountRoom.cpp). Those that stayed would belong to whoever gets its number next.
TEST_CASE_FIXTURE(OwnServer, "each table says whose a row is")
{
    // Tables that may lack the column: `accounts` has the number as its own id, the others hold
    // nothing of a player's.
    const std::set<std::string> ofNobody{"accounts", "settings", "mpRatingCounts"};
    server->WithDatabase([&](Sql& sql)
    {
        // The inner query lists the tables with an `account` column, the outer one the rest,
        // without SQLite's own sqlite_ tables.
        for (const SqlRow& table : sql.Rows("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND "
                                            "name NOT IN (SELECT tables.name FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) "
                                            "AS columns WHERE columns.name = 'account')"))
            CHECK_MESSAGE(ofNobody.contains(table.Text(0)), table.Text(0), " has no column `account`; if it holds nothing of a player's, name it here");
    });
}

TEST_CASE_FIXTURE(OwnServer, "a secret is an account, and its profile goes to every device")
{
    // Quotes, +, %, & and a letter beyond ASCII would come back changed if the form were escaped
    // wrongly on the way.
    const std::string profile = R"({"a":"ü + 100% & \"more\""})";
    const ServerAuthenticationResponse first = SignIn(annSecret);
    CHECK(first.svUserState == "");
    CHECK(first.desiredAutoSynchronizationPeriodInSec == 10);
    REQUIRE(Upload(first.svLoginToken, profile).Succeeded());

    const ServerAuthenticationResponse again = SignIn(annSecret, first.svLoginToken);
    CHECK(again.svLoginToken == first.svLoginToken);
    CHECK(again.svUserState == profile);

    // An unknown token does no harm: the secret finds the account and a new token is made, while
    // the first one stays good, as the lines below show.
    const ServerAuthenticationResponse second = SignIn(annSecret, "a token of another server");
    CHECK(second.svUserId == first.svUserId);
    CHECK(second.svLoginToken != first.svLoginToken);
    CHECK(second.svUserState == profile);
    REQUIRE(Upload(second.svLoginToken, "{}").Succeeded());
    CHECK(Get("/userstate?svLoginToken=" + first.svLoginToken).body.find(R"("svUserState":"{}")") != std::string::npos);

    const ServerAuthenticationResponse stranger = SignIn(bobSecret);
    CHECK(stranger.svUserId != first.svUserId);
    CHECK(stranger.svUserState == "");
    // The way of signing in is part of the identity, so the same secret sent to another path is
    // somebody else.
    for (const auto& [path, field] : {std::pair{"/authenticate/huawei", "huaweiIdToken"}, {"/authenticate/ios", "signature"}})
        CHECK(GameErrors::ReadResult<ServerAuthenticationResponse>(Post(path, {{field, annSecret}}).body).value().svUserId != first.svUserId);

    server.reset();
    const std::string stored = ReadFile(folder / "server.db").value();
    for (const std::string& secret : {annSecret, first.svLoginToken, second.svLoginToken})
        CHECK(stored.find(secret) == stored.npos);
}

TEST_CASE_FIXTURE(OwnServer, "a social sign-in joins the account of its token, or leads to the one that it has joined")
{
    const std::string socialSecret(32, 's');
    const ServerAuthenticationResponse ann = SignIn(annSecret), bob = SignIn(bobSecret);
    // Nobody has used the social secret yet, so it joins the account of the token that comes with
    // it.
    CHECK(SignIn(socialSecret, ann.svLoginToken, true).svLoginToken == ann.svLoginToken);
    Upload(ann.svLoginToken, R"({"of":"ann"})");
    Upload(SignIn(bobSecret).svLoginToken, R"({"of":"bob"})");

    // Now the secret belongs to Ann. Bob is led to her account and gets his own profile as the
    // conflicting one, for the player to choose from; his account stays as it was.
    const ServerAuthenticationResponse met = SignIn(socialSecret, bob.svLoginToken, true);
    CHECK(met.svUserId == ann.svUserId);
    CHECK(met.svUserState == R"({"of":"ann"})");
    CHECK(met.conflictingUserState == R"({"of":"bob"})");
    CHECK(Post("/authenticate/resolve", {{"svLoginToken", met.svLoginToken}, {"userState", R"({"of":"both"})"}}).Succeeded());
    CHECK(SignIn(annSecret).svUserState == R"({"of":"both"})");
    CHECK(SignIn(bobSecret).svUserState == R"({"of":"bob"})");
}

TEST_CASE_FIXTURE(OwnServer, "bad input gets an error record and the date, and changes nothing")
{
    const std::string token = SignIn(annSecret).svLoginToken;
    Upload(token, R"({"good":"1"})");
    // The frame adds 8 bytes: padded(1 << 20) makes 1048584, 8 over a mebibyte, while
    // padded(Call::mostBytes) is too long for the body as a whole.
    const auto padded = [](size_t bytes) { return R"({"a":")" + std::string(bytes, 'x') + R"("})"; };
    // The requests go out while this table is filled, in its order, and the checks follow when all
    // are answered. For countUp, 101 is one above its range of 0 to 100, and 1e1 is not written in
    // digits alone. The bytes C0 AF are no valid UTF-8.
    const struct { const char* name; WebAnswer answer; int status; const char* code; } cases[] = {
        {"no token",           Post("/userstate", {{"userState", "{}"}}),                  401, "null_token"},
        {"a wrong token",      Upload(token + "0", "{}"),                                  401, "login_token_invalid"},
        {"SQL for a token",    Get("/userstate?svLoginToken=" + EscapeForAddress("' OR 1=1 --")), 401, "login_token_invalid"},
        {"no profile",         Post("/userstate", {{"svLoginToken", token}}),              400, "bad_request"},
        {"half a profile",     Upload(token, R"({"a":{"b":)"),                             400, "bad_request"},
        {"no text",            Upload(token, "{\"a\":\"\xC0\xAF\"}"),                      400, "bad_request"},
        {"nested without end", Upload(token, std::string(9000, '{') + std::string(9000, '}')), 400, "bad_request"},
        {"values without end", Upload(token, R"({"a":[)" + std::string(500'000, ',') + "]}"), 400, "bad_request"},
        {"a profile too long", Upload(token, padded(1 << 20)),                             400, "bad_request"},
        {"a body too long",    Upload(token, padded(Call::mostBytes)),                     413, "bad_request"},
        {"an id too long",     Upload(token, "{}", std::string(65, '1')),                  400, "bad_request"},
        {"too many fields",    Post("/userstate", WebForm(100, {"a", "b"})),               400, "bad_request"},
        {"a secret to guess",  Post("/authenticate/google", {{"googleIdToken", "test"}}),  400, "bad_request"},
        {"out of range",       Post(countUp.path, {{"svLoginToken", token}, {"amount", "101"}}), 400, "bad_request"},
        {"no number",          Post(countUp.path, {{"svLoginToken", token}, {"amount", "1e1"}}), 400, "bad_request"},
        {"an unknown path",    Get("/admin"),                                              404, "not_found"},
        {"an address too long", Get("/" + std::string(9000, 'a')),                         431, "bad_request"},
        {"out of the content", Get("/content/Database/..%2F..%2Fserver.db"),               404, "not_found"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        CHECK(c.answer.status == c.status);
        CHECK(JSON::TryParseNodeObject<RestError>(c.answer.body, "e").value_or(RestError()).code == c.code);
        CHECK(c.answer.Header("Date") == "Thu, 04 Mar 2021 05:06:07 GMT");
    }
    CHECK(SignIn(annSecret).svUserState == R"({"good":"1"})");
}

TEST_CASE_FIXTURE(OwnServer, "a profile replaces only the copy that it names")
{
    const std::string token = SignIn(annSecret).svLoginToken;
    // `known` is the MD5 of the copy that the sender believes to be stored, empty if he knows of
    // none. If another copy is there, the answer is 409 and it stays.
    const auto replace = [&](const std::string& known, const std::string& profile)
    {
        return Post("/userstate", {{"svLoginToken", token}, {"userState", profile}, {"replacedUserState", known}}).status;
    };
    CHECK(replace("", R"({"n":"1"})") == 200);
    CHECK(replace("", R"({"n":"2"})") == 409);
    CHECK(replace(CryptUtils::CalcMD5(R"({"n":"1"})"), R"({"n":"3"})") == 200);
    // The first copy was right a moment ago but has been replaced by number 3, so its hash no
    // longer counts.
    CHECK(replace(CryptUtils::CalcMD5(R"({"n":"1"})"), R"({"n":"4"})") == 409);
    CHECK(SignIn(annSecret).svUserState == R"({"n":"3"})");
}

TEST_CASE_FIXTURE(OwnServer, "a request counts once, whole or not at all, and only for its own account")
{
    const std::string ann = SignIn(annSecret).svLoginToken, bob = SignIn(bobSecret).svLoginToken;
    // `trouble` names an extra field that the sample route looks for; `none` is one that it
    // ignores.
    const auto add = [&](const std::string& token, const char* id, int amount, const char* trouble = "none")
    {
        return Post(countUp.path, {{"rz_requestId", id}, {"svLoginToken", token}, FormField("amount", amount), {trouble, "1"}});
    };
    CHECK(add(ann, "one", 5).body == R"({"d":5})");
    // The same id again gets the first answer, not a sum of 10.
    CHECK(add(ann, "one", 5).body == R"({"d":5})");
    // Ids count per account: Bob's request of the same name is new.
    CHECK(add(bob, "one", 7).body == R"({"d":7})");
    CHECK(add(ann, "two", 50, "refuse").status == 400);
    // A refusal is remembered as an answer: the id keeps its 400 even when the trouble is gone.
    CHECK(add(ann, "two", 50).status == 400);
    // A failure is not remembered, so the same id can succeed later.
    CHECK(add(ann, "three", 20, "fail").status == 500);
    server.emplace(options, RoutesWithSamples());
    address = server->address();
    CHECK(add(ann, "one", 5).body == R"({"d":5})");
    // 5 + 1: neither the refused 50 nor the failed 20 has left a row, and the answers outlast a
    // restart.
    CHECK(add(ann, "three", 1).body == R"({"d":6})");
}

TEST_CASE_FIXTURE(OwnServer, "files come back byte for byte, and only their owner removes them")
{
    const std::string ann = SignIn(annSecret).svLoginToken, bob = SignIn(bobSecret).svLoginToken;
    // The length is given because the text holds zero bytes, at which a plain C string would end.
    // The line break with two dashes looks like the border between the parts of a form.
    const std::string bytes("\0\xff\r\n--\0", 7);
    const auto keep = [&](const std::string& token, const std::string& file, const std::string& remove = "nothing")
    {
        const WebAnswer answer = Post(keepFile.path, {{"svLoginToken", token}, FormFile("file", file), {"remove", remove}});
        return GameErrors::ReadResult<std::string>(answer.body).value_or("");
    };
    const std::string name = keep(ann, bytes);
    // Bob's own file is stored, but the name he gives for removal is Ann's, so hers stays.
    CHECK(keep(bob, "", name) != "");
    CHECK(Get("/content/files/" + name).body == bytes);
    keep(ann, "", name);
    CHECK(Get("/content/files/" + name).status == 404);

    // Files of 2 MiB: four find room for one account and the fifth is refused; 20 bounds the loop.
    int kept = 0;
    while (kept < 20 && keep(bob, std::string(2 << 20, 'x')) != "")
        ++kept;
    CHECK(kept == 4);
}

TEST_CASE_FIXTURE(OwnServer, "one line at home signs up only so many players in a day")
{
    auto signUp = [&, player = 0](const std::string& addresses) mutable
    {
        return Exchange({.url = address + "/authenticate/google", .method = WebMethod::Post,
                         .form = {{"googleIdToken", fmt::format("{:032}", ++player)}}, .headers = {{"X-Forwarded-For", addresses}}}).status;
    };
    // Forty sign-ups use up an address. The IPv6 ones differ in their fourth group, 0 to 27 in
    // hex, yet count as one line.
    for (int i = 0; i < 40; ++i)
    {
        CHECK(signUp("203.0.113.7") == 200);
        CHECK(signUp(fmt::format("2001:db8:0:{:x}::1", i)) == 200);
    }
    // Of IPv6 the first 56 bits count: a fourth group of ff shares them with the values up to 27,
    // while 100 below differs in the upper byte of that group and is free.
    for (const char* sameAgain : {"203.0.113.7", "203.0.113.99, 203.0.113.7", "2001:db8:0:ff::1"})     // the proxy's word stands last
        CHECK(signUp(sameAgain) == 429);
    CHECK(signUp("203.0.113.8") == 200);
    CHECK(signUp("2001:db8:0:100::1") == 200);
}

TEST_CASE("in a database that is full, those make room who hold the most of it")
{
    const TemporaryFolder folder;
    std::atomic<int> day = 0;
    const auto clock = [&] { return DateTime{DateTime::From(2026, 5, 1).ticks + day * 24 * 3600 * DateTime::TicksPerSecond}; };
    const GameServer server({.folder = folder.path, .clock = clock, .mostBytes = 40 << 20, .waitsForDisk = false});
    const auto ask = [&](const char* path, const std::string& visitor, WebForm form)
    {
        const WebAnswer answer = Exchange({.url = server.address() + path, .method = WebMethod::Post, .form = std::move(form),
                                           .headers = {{"X-Forwarded-For", visitor}}});
        REQUIRE(answer.Succeeded());
        return GameErrors::ReadResult<ServerAuthenticationResponse>(answer.body).value();
    };
    const auto signIn = [&](const std::string& visitor, int player)
    {
        return ask("/authenticate/google", visitor, {{"googleIdToken", fmt::format("{:032}", player)}});
    };
    const auto upload = [&](const std::string& visitor, const std::string& token, size_t bytes)
    {
        ask("/userstate", visitor, {{"rz_requestId", RandomName()}, {"svLoginToken", token},
                                   {"userState", R"({"a":")" + std::string(bytes, 'x') + R"("})"}});
    };
    constexpr const char *strangers[] = {"203.0.113.1", "203.0.113.2"}, *home = "198.51.100.1", *newcomer = "198.51.100.2";
    constexpr size_t small = 45'000, large = (1 << 20) - 100;
    constexpr int friends[] = {1, 2, 3}, newFriend = 4, firstStranger = 10, strangerCount = 60;
    std::vector<std::string> tokens;
    // Fifteen new strangers join on each of four days and the earlier ones come again, so the
    // first have been there four times and the last once. The friends come just on the first day.
    for (; day < 4; ++day)                             // the strangers come each day, with little
    {
        for (int i = 0; i < strangerCount / 4; ++i)
            tokens.push_back(signIn(strangers[i % 2], firstStranger + int(tokens.size())).svLoginToken);
        for (size_t i = 0; i < tokens.size(); ++i)
            upload(strangers[i % 2], tokens[i], 10);
        for (const int player : friends)
            if (day == 0)
                upload(home, signIn(home, player).svLoginToken, small);
    }
    upload(newcomer, signIn(newcomer, newFriend).svLoginToken, small);
    // Sixty profiles of about 1 MiB do not fit into 40 MiB. A stranger who signs in to an empty
    // profile has already had to make room and uploads nothing more.
    for (size_t i = 0; i < tokens.size(); ++i)         // and now with much, as long as they are known
        if (signIn(strangers[i % 2], firstStranger + int(i)).svUserState != "")
            upload(strangers[i % 2], tokens[i], large);
    CHECK(std::filesystem::file_size(folder / "server.db") <= 40 << 20);
    // A new account would have an empty profile, so the size shows that theirs was kept.
    for (const int player : friends)
        CHECK(signIn(home, player).svUserState.size() > small);
    CHECK(signIn(newcomer, newFriend).svUserState.size() > small);
}

TEST_CASE("of those who share an address, who came least makes room first")
{
    const TemporaryFolder folder;
    std::atomic<int> day = 0;
    const auto clock = [&] { return DateTime{DateTime::From(2026, 5, 1).ticks + day * 24 * 3600 * DateTime::TicksPerSecond}; };
    const GameServer server({.folder = folder.path, .clock = clock, .mostBytes = 30 << 20, .waitsForDisk = false});
    const Visitor visitor{server.address()};
    const std::string longProfile = R"({"a":")" + std::string((1 << 20) - 100, 'x') + R"("})";
    const std::string friendly = visitor.SignIn(annSecret).svLoginToken;
    for (; day < 3; ++day)
        REQUIRE(visitor.Upload(friendly, fmt::format(R"({{"day":{}}})", day.load())).Succeeded());
    // Forty is as many as one address may sign up in a day, and their profiles need about 40 MiB
    // where 30 are allowed. They come from the friend's address, so that the number of days has to
    // decide.
    for (int i = 0; i < 40; ++i)
        REQUIRE(visitor.Upload(visitor.SignIn(fmt::format("{:032}", i)).svLoginToken, longProfile).Succeeded());
    CHECK(std::filesystem::file_size(folder / "server.db") <= 30 << 20);
    CHECK(visitor.SignIn(annSecret).svUserState == R"({"day":2})");
}

TEST_CASE("of a full database, whoever fills it with purchases makes room before friends with long profiles")
{
    const TemporaryFolder folder;
    GameServer server({.folder = folder.path, .clock = [] { return DateTime::From(2026, 5, 1); }, .mostBytes = 20 << 20, .waitsForDisk = false});
    const Visitor visitor{server.address()};
    for (int i = 0; i < 3; ++i)
        REQUIRE(visitor.Upload(visitor.SignIn(fmt::format("{:032}", i)).svLoginToken, R"({"a":")" + std::string(1'000'000, 'x') + R"("})").Succeeded());
    server.WithDatabase([](Sql& sql)
    {
        // The buyer has come on nine days, more often than the friends, and from an address of his
        // own. His 20000 ids of 250 digits take 5 MB, more than the 3 MB of the three profiles,
        // and that decides against him.
        sql.Script("INSERT INTO accounts VALUES (77, 'buyer', 0); INSERT INTO visits VALUES (77, 9, 0); INSERT INTO origins VALUES (77, 'elsewhere');"
                   "WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 20000) "
                   "INSERT INTO purchases (account, transactionId, product) SELECT 77, printf('%0250d', n), 'gold' FROM numbers");
        REQUIRE(MakeRoomFor(sql, 0));
        CHECK(sql.Row("SELECT COUNT(*) FROM accounts")->Int(0) == 3);
        CHECK(!sql.Row("SELECT 1 FROM purchases"));
    });
}

TEST_CASE_FIXTURE(OwnServer, "a server whose disk is full starts, hands out what it has, and says why it keeps nothing")
{
    const std::string token = SignIn(annSecret).svLoginToken, profile = R"({"n":"1"})";
    REQUIRE(Upload(token, profile).Succeeded());
    server->WithDatabase([](Sql& sql) { sql.Run("DELETE FROM settings WHERE name = 'secret'"); });         // an older server made it
    const FullDisk disk;
    for (const bool isNew : {false, true})
    {
        if (isNew)
        {
            server.reset();
            server.emplace(options, RoutesWithSamples());
            address = server->address();
        }
        CHECK(SignIn(annSecret, token).svUserState == profile);
        // A request with an id succeeds although its answer cannot be stored for a repetition.
        CHECK(Post("/getRateAppBinary", {{"rz_requestId", "1"}, {"svLoginToken", token}}).Succeeded());
        const WebAnswer refused = Upload(token, R"({"n":"2"})");
        CHECK(refused.status == 507);
        CHECK(refused.body.find(GameErrors::SERVER_FULL) != std::string::npos);
    }
}

TEST_CASE_FIXTURE(OwnServer, "content is listed with addresses that lead to it")
{
    CHECK(Get("/content/Images/_metainfo.json").body == "[]");
    std::filesystem::create_directories(folder / "content/Images/UI/Cars");
    WriteFileWhole(folder / "content/Images/UI/Cars/red car.png", "picture");
    const std::string path = "/content/Images/UI/Cars/red%20car.png";
    // The space is escaped in the address but not in the name, and subPath starts below Images.
    CHECK(Get("/content/Images/_metainfo.json").body == fmt::format(R"([{{"name":"red car.png","url":"{}","md5":"{}","subPath":"/UI/Cars"}}])",
                                                                    address + path, CryptUtils::CalcMD5("picture")));
    CHECK(Get(path).body == "picture");
    // Only a range that is open at its end and begins within the 7 bytes is cut out: 3- gives
    // bytes 3 to 6. One that starts past the end, is closed or counts from the back gets the whole
    // file with 200, which the asker can tell from 206.
    const struct { const char* range; int status; const char* body; } rests[] = {
        {"bytes=3-", 206, "ture"}, {"bytes=6-", 206, "e"}, {"bytes=7-", 200, "picture"}, {"bytes=1-2", 200, "picture"}, {"bytes=-2", 200, "picture"},
    };
    for (const auto& c : rests)
    {
        INFO(c.range);
        const WebAnswer answer = Exchange({.url = address + path, .headers = {{"Range", c.range}}});
        CHECK(answer.status == c.status);
        CHECK(answer.body == c.body);
    }
}

TEST_CASE("who serves content reads at the start which line of which file no game can use")
{
    const TemporaryFolder folder;
    const struct { const char* file; const char* text; const char* logged; } cases[] = {
        {"Localization/new.json", "{\"items\": [\n {\"tag\": \"#ui_yes\", \"keyValuePairs\": [{\"key\": \"EN\", \"value\": \"{[\"}]},\n {\"tag\": \"#ui_no\", \"keyValuePairs\": [\n"
                                  "  {\"key\": \"RU\", \"value\": \"да\"},\n  {\"key\": \"EN\", \"value\": \"1\\n2\\n3\\n4\"}]}]}", "Localization/new, line 5, #ui_no"},
        {"Localization/half.json", "{\"items\": [\n{\"tag\"", "parse error at line 2"},
        {"Database/NitroSetupMeta.json", "// mine\n{\"m_database\": [{\"m_id\": 1},\n{\"m_id\": 2, \"nitroPower\": 77}]}", "Database/NitroSetupMeta cannot be used, the built-in table stays: in line 3 nitroPower is 77"},
        {"Localization/typo.json", "{\"items\": [\n{\"tag\": \"#ui_yess\",\n\"keyValuePairs\": [{\"key\": \"EN\", \"value\": \"1\"}]}]}", "typo.json, line 2: the game has no text #ui_yess"},
        {"Localization/gift.json", "{\"items\": [\n{\"tag\": \"#link_button\",\n\"keyValuePairs\": [{\"key\": \"EN\", \"value\": \"Get 500 gold\"}]}]}", "gift.json, line 2: #link_button is always the game's own"},
        {"Localization/copy.json", "{\n\"#ui_yes\": \"Sure\"}", "copy.json, line 2: the game has no such value: #ui_yes"},
        {"Database/PushNoteMeta.json", "{}", "Database/PushNoteMeta.json has a name that no game asks for"},
        {"Database/BoosterMetaVask.json", "{\"m_database\": [\n{\"m_id\": 1,\n\"valeu\": 2}]}", "BoosterMetaVask.json, line 3: the game has no such value: m_database.0.valeu"},
        {"Database/SpecialOfferMeta.json", "{\"m_database\": [\n{\"m_id\": 1, \"shopItemId\": 4711}]}", "in line 2 SpecialOfferMeta[0].shopItemId: there is no StoreItemMetaVask 4711"},
        {"Common/GlobalParams.xml", "<GlobalParams>\n<monney></monney><money>\n<currencyExchangeRate>much</currencyExchangeRate></money></GlobalParams>", "in line 3 currencyExchangeRate: 'much' is no number"},
        {"Common/CarTuning.xml", "<TuningData>\n<wheelRims>", "in line 2 the XML is damaged"},
        {"Stages/Levels_TexasPlain.json", "{\"segmentPrefabsData\": [{}],\n\"startDistance\": 1e30}", "in line 2 startDistance is"},
        {"CarCustomization/Pico.json", "{\"bodyKits\": [\n{\"frontAxleWidth\": 9}]}", "for 'Pico' error: in line 2 frontAxleWidth is 9"},
        {"Images/UI/a.png", "picture", "Images/UI/a.png is damaged"},
    };
    for (const auto& c : cases)
        REQUIRE(WriteFileWhole(folder / c.file, c.text));
    // The files are compared with the game's own tables and tuning, which therefore have to be
    // loaded first.
    REQUIRE(LoadTables());
    REQUIRE(LoadTuning());
    std::string log;
    {
        const Subscription logged = Logged().Subscribe([&log](LogLevel, std::string_view line) { (log += line) += '\n'; });
        ContentFolder(folder.path).Check();
    }
    for (const auto& c : cases)
        CHECK_MESSAGE(log.find(c.logged) != std::string::npos, c.file, "\n", log);
    CHECK(log.find("GlobalParams.xml, line 2: the game has no such value: monney") != std::string::npos);
    // The braces in the value of #ui_yes are no mistake. The space at the end keeps the messages
    // about #ui_yess and copy.json from being taken for a complaint.
    CHECK(log.find("#ui_yes ") == std::string::npos);
    // The file has two rows, so a count above 2 means that it has not replaced the table.
    CHECK(TableOf<NitroSetupMeta>().Count() > 2);      // the server goes by the game's own
}

TEST_CASE_FIXTURE(OwnServer, "a server shares neither its folder nor its port, and announces the address that it is given")
{
    const TemporaryFolder other;
    // The options are those of the running server, so its folder is the first thing in the way;
    // with another folder the port is.
    CHECK_THROWS_WITH(GameServer{options}, doctest::Contains("another server runs"));
    options.folder = other.path;
    options.port = server->port();
    CHECK_THROWS_WITH(GameServer{options}, doctest::Contains("is taken"));

    options.port = 0;
    options.address = "https://racing.example";
    const GameServer behindProxy(options);
    // The server is reached where it listens; the address it was given is only what it tells the
    // games.
    address = fmt::format("http://127.0.0.1:{}", behindProxy.port());
    CHECK(Get("/gcs/config/rzsv/Linux.99.0.0/PROD?language=English").body.starts_with(R"({"server":"https://racing.example",)"));
}

TEST_CASE("a server that is killed has what it confirmed")
{
    const TemporaryFolder folder;
    std::optional<ServerProgram> program(folder.path);
    Visitor player{program->address()};
    const std::string token = player.SignIn(annSecret).svLoginToken;
    // The server is killed right after the last answer, so what it confirmed must have been kept
    // before it answered.
    for (int i = 1; i <= 20; ++i)
        REQUIRE(player.Upload(token, fmt::format(R"({{"n":"{}"}})", i)).Succeeded());
    program->Kill();
    player.address = program.emplace(folder.path).address();
    CHECK(player.SignIn(annSecret).svUserState == R"({"n":"20"})");
    CHECK(player.SignIn(annSecret, token).svLoginToken == token);
}

TEST_CASE("a quiet moment later, a changed bit in the database's log takes nobody's account")
{
    const TemporaryFolder folder;
    const std::filesystem::path log = folder / "server.db-wal";
    std::optional<ServerProgram> program(folder.path);
    Visitor player{program->address()};
    const std::string token = player.SignIn(annSecret).svLoginToken;
    // Waits up to 10 seconds (100 times 0.1) for the log to be emptied into the database; from
    // then on the account does not depend on the log.
    for (int tenths = 0; tenths < 100 && file_size(log) > 0; ++tenths)
        usleep(100'000);
    REQUIRE(player.Upload(token, R"({"n":"1"})").Succeeded());
    program->Kill();
    std::string bytes = ReadFile(log).value();
    REQUIRE(bytes.size() > 100);
    // SQLite ignores a log from the first page whose checksum is wrong, so the changed bit may
    // cost the upload. Hence the check below is about the account alone.
    bytes[100] ^= 1;
    REQUIRE(WriteFileWhole(log, bytes));
    player.address = program.emplace(folder.path).address();
    CHECK(player.SignIn(annSecret, token).svLoginToken == token);
}

TEST_CASE_FIXTURE(OwnServer, "the server's time outlasts wrong dates of its machine")
{
    const DateTime noon = DateTime::From(2026, 5, 1, 12);
    // `expected` follows the date while it goes ahead a little. A date behind the latest known one
    // is not believed: the clock then goes on from there, so ten minutes after the start in 1970
    // it is 12:10. A leap of many years in a running server is not believed either, whereas a week
    // between two starts is.
    const struct { const char* name; DateTime date; bool startsAnew; DateTime expected; } moments[] = {
        {"a friend signs in",                    noon,                                  true,  noon},
        {"it boots without a battery",           DateTime::From(1970, 1, 1),            true,  noon},
        {"and plays on so",                      DateTime::From(1970, 1, 1, 0, 10),     false, DateTime::From(2026, 5, 1, 12, 10)},
        {"its network tells the date",           DateTime::From(2026, 5, 1, 13),        false, DateTime::From(2026, 5, 1, 13)},
        {"three days behind",                    DateTime::From(2026, 4, 28, 13),       true,  DateTime::From(2026, 5, 1, 13)},
        {"put right by the next start",          DateTime::From(2026, 5, 1, 14),        true,  DateTime::From(2026, 5, 1, 14)},
        {"somebody types a date of the future",  DateTime::From(2099, 5, 1),            false, DateTime::From(2026, 5, 1, 14)},
        {"and puts it right",                    DateTime::From(2026, 5, 1, 14),        true,  DateTime::From(2026, 5, 1, 14)},
        {"switched off for a week",              DateTime::From(2026, 5, 8, 14),        true,  DateTime::From(2026, 5, 8, 14)},
    };
    std::atomic<int64_t> ticks;
    options.clock = [&ticks] { return DateTime{ticks}; };
    for (const auto& moment : moments)
    {
        INFO(moment.name);
        ticks = moment.date.ticks;
        if (moment.startsAnew)
        {
            server.reset();
            server.emplace(options);
            address = server->address();
        }
        // The index in the list, 0 to 8, makes the secret, so at each moment a new player signs in
        // before the time is asked.
        SignIn(fmt::format("{:032}", &moment - moments));
        CHECK(GameErrors::ReadResult<std::string>(Get("/time").body) == ToString(moment.expected));
    }
}

TEST_CASE_FIXTURE(OwnServer, "a table that gets a column keeps its rows, also when the older database is damaged")
{
    const ServerAuthenticationResponse ann = SignIn(annSecret);
    REQUIRE(Post(countUp.path, {{"svLoginToken", ann.svLoginToken}, {"amount", "5"}}).Succeeded());
    server.reset();
    const std::string older = ReadFile(folder / "server.db").value();
    Routes routes = AllRoutes();
    // The same table as in RoutesWithSamples with two columns more. Old rows get the default of
    // one and NULL in the other.
    routes.AddTables("CREATE TABLE IF NOT EXISTS counts (account INTEGER NOT NULL, amount INTEGER NOT NULL, "
                     "place TEXT NOT NULL DEFAULT 'at home', note TEXT)");
    for (const bool isDamaged : {true, false})
    {
        std::string bytes = older;
        // Flips the lowest bit of one letter when isDamaged is true; with false the XOR with 0
        // changes nothing.
        bytes[bytes.rfind(ann.svUserId)] ^= char(isDamaged);           // in an index
        WriteFileWhole(folder / "server.db", bytes);
        // Each start finds the row of the start before: 5 alone first, then 5 and 6. Damage is
        // told by the first start and mended for the second.
        for (const int rows : {1, 2})                  // it starts twice
        {
            server.emplace(options, routes);
            CHECK(server->wasDamaged() == (isDamaged && rows == 1));
            server->WithDatabase([rows](Sql& sql)
            {
                const std::vector<SqlRow> counts = sql.Rows("SELECT amount, place FROM counts");
                REQUIRE(counts.size() == size_t(rows));
                CHECK(counts[0].Int(0) == 5);
                CHECK(counts[0].Text(1) == "at home");
                sql.Run("INSERT INTO counts VALUES (1, 6, 'away', 'new')");
            });
            server.reset();
        }
    }
}

// It turns red on a new column that is not the last of its table, or has neither a default nor may be NULL.
TEST_CASE("the tables of version 1.67 become those of a new server")
{
    const struct { const char *name, *columns; } tables[] = {
        {"answers", "account, requestId, status, body"},
        {"files", "name, account, bytes"},
        {"visits", "account, days, lastDay"},
        {"origins", "account, address"},
        {"settings", "name, value"},
        {"accounts", "id, userId, createdAt"},
        {"identities", "hash, account"},
        {"tokens", "hash, account"},
        {"copies", "account, mark, state, savedAt"},
        {"mpPlayers", "account, playerId, name, icon, carId, carRating, wins, battles"},
        {"mpStandings", "account, season, rating, bestSubLeague, hasRaced, isPaid"},
        {"mpRatingCounts", "season, rating, players"},
        {"mpBestRuns", "account, track, carClass, season, version, carId, carRating, score, raceId, file, formerFile"},
        {"mpNames", "look, account"},
        {"mpBattles", "raceId, account, terms, answer"},
        {"purchases", "id, account, transactionId, product, time, isDelivered, isUsed"},
        {"ratings", "account, version, stars, response, data, time"},
        {"eventRuns", "account, opensAt, eventId, progress, isClosed"},
        {"eventSubscribers", "account"},
    };
    const TemporaryFolder older, fresh;
    // No column has a type or a default here, so each table gets one row of NULLs, and the server
    // has to start with it.
    for (const auto& [name, columns] : tables)
        Sql(older / "server.db").Script(fmt::format("CREATE TABLE {0} ({1}); INSERT INTO {0} DEFAULT VALUES", name, columns).c_str());
    const auto columnsIn = [](const TemporaryFolder& folder)
    {
        std::string columns;
        GameServer({.folder = folder.path, .waitsForDisk = false}).WithDatabase([&](Sql& sql)
        {
            // Ordered by table and then by place in the table, so a column in another place counts
            // as a difference, but not the order in which tables were made.
            for (const SqlRow& column : sql.Rows("SELECT tables.name, columns.name FROM sqlite_master AS tables "
                                                 "JOIN pragma_table_info(tables.name) AS columns WHERE tables.type = 'table' ORDER BY 1, cid"))
                columns += column.Text(0) + "." + column.Text(1) + "\n";
        });
        return columns;
    };
    CHECK(columnsIn(older) == columnsIn(fresh));
}

TEST_CASE_FIXTURE(OwnServer, "one damaged page of the database never stops the server")
{
    constexpr size_t page = 4096;
    const std::string profile = R"({"a":1})", token = SignIn(annSecret).svLoginToken;
    REQUIRE(Upload(token, profile).Succeeded());
    server.reset();
    const std::string whole = ReadFile(folder / "server.db").value();
    for (size_t from = 0; from < whole.size(); from += page)
    {
        CAPTURE(from / page);
        std::string bytes = whole;
        // Pages of 4096 bytes make up the file, so the last fill ends just at its end.
        std::fill_n(bytes.begin() + std::ptrdiff_t(from), page, 'x');
        WriteFileWhole(folder / "server.db", bytes);
        // A start may have written a copy of its own, so each round gets the good one back.
        WriteFileWhole(folder / "server.db.good", whole);
        server.emplace(options, RoutesWithSamples());
        address = server->address();
        CHECK(server->wasDamaged());
        CHECK(Upload(SignIn(annSecret, token).svLoginToken, profile).Succeeded());
        server.reset();
    }
}

TEST_CASE_FIXTURE(OwnServer, "a database that is gone, or was left empty by a power cut, comes back from its copy")
{
    const std::string token = SignIn(annSecret).svLoginToken;
    server.reset();
    const std::filesystem::path file = folder / "server.db";
    // The plus turns each lambda into a plain function pointer; without it they would have two
    // different types and could not share a list.
    for (const auto harm : {+[](const std::filesystem::path& gone) { std::filesystem::remove(gone); },
                            +[](const std::filesystem::path& cut) { std::filesystem::resize_file(cut, 0); }})
    {
        GameServer(options, RoutesWithSamples());      // its start makes the copy
        harm(file);
        server.emplace(options, RoutesWithSamples());
        address = server->address();
        CHECK(server->wasDamaged());
        CHECK(SignIn(annSecret, token).svLoginToken == token);
        server.reset();
    }
}

TEST_CASE_FIXTURE(OwnServer, "one changed bit of the database never ends the saving")
{
    const auto save = [this](const ServerAuthenticationResponse& player, const std::string& profile)   // as the game does: it names what it got
    {
        return Post("/userstate", {{"svLoginToken", player.svLoginToken}, {"userState", profile},
                                   {"replacedUserState", player.svUserState.empty() ? "" : CryptUtils::CalcMD5(player.svUserState)}}).status;
    };
    const std::string first = R"({"number":"1"})", second = R"({"number":"2"})", token = SignIn(annSecret).svLoginToken;
    const std::string userId = SignIn(annSecret, token).svUserId;
    REQUIRE(save(SignIn(annSecret, token), first) == 200);
    server.reset();
    const std::string whole = ReadFile(folder / "server.db").value();
    // Two letters into the profile, in the text of a CREATE TABLE, and the last place with the
    // userId.
    std::vector<size_t> places{whole.find(first) + 2, whole.find("mark TEXT"), whole.rfind(userId)};        // the last is in an index
    // The fixed seed gives the same numbers in each run. They fill the list up to 40 places, and a
    // byte of 0 is passed over.
    std::minstd_rand random(7);
    while (places.size() < 40)
        if (const size_t place = random() % whole.size(); whole[place] != 0)           // most of it is empty
            places.push_back(place);
    for (const size_t place : places)
    {
        CAPTURE(place);
        std::string bytes = whole;
        // % binds before <<: a random number of 10 gives 1 << 2 and changes bit 2 alone.
        bytes[place] = char(bytes[place] ^ (1 << random() % 8));
        WriteFileWhole(folder / "server.db", bytes);
        server.emplace(options, RoutesWithSamples());
        address = server->address();
        const ServerAuthenticationResponse player = SignIn(annSecret, token);
        // The profile may be lost, but must not come back altered. The inner parentheses are there
        // because doctest cannot take an || apart.
        CHECK((player.svUserState == first || player.svUserState.empty()));
        // He names the copy he was given, which must match what the server has, even if that is
        // nothing; otherwise the answer would be 409 each time.
        CHECK(save(player, second) == 200);
        CHECK(SignIn(annSecret, token).svUserState == second);
        server.reset();
        CHECK(!GameServer(options, RoutesWithSamples()).wasDamaged());         // it is mended for good
    }
}
