// The game's end of the line, on a network that the test answers by hand.
#include "data/GameVersion.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/device/Device.h"
#include "engine/stores/Signature.h"
#include "persistence/Protocol.h"
#include "services/UserProfileSaveData.h"
#include "support/Profile.h"
#include <doctest/doctest.h>

namespace
{
// Puts Protocol to the test without a network. Its send function stores each request with its
// callback in `sent`, and the test plays the server by calling that callback with an answer of its
// own, then lets the game go on with Run. Results and errors end up in `heard`, one after the
// other, so that one string shows what callers were told and in what order. Tests with several
// kinds of server make a Protocol whose send function answers at once. The last two try how
// GameErrors reads an answer and shortens one for the log.
const std::string goodConfiguration = R"({"server":"https://game.example","cdnRoot":"https://cdn.example",
                                          "dictionaryFilePath":"/base/_meta.json","tempRoot":"/temp/"})";

WebAnswer WithStatus(int status, std::string body = "")
{
    return {.result = WebResult::Answered, .status = status, .body = std::move(body)};
}

struct HandNetwork : TestProfile
{
    std::vector<std::pair<WebRequest, WebCallback>> sent;
    std::string heard;
    Protocol client{{"https://one.example", "https://two.example"}, [this](WebRequest request, WebCallback callback)
    {
        sent.emplace_back(std::move(request), std::move(callback));
        return WebCall();
    }};

    // The client has asked for its configuration by the time it is made, so `sent` has that
    // request first. It is cleared at the end, which lets a test count its own requests from 0.
    void Connect()
    {
        sent[0].second(WithStatus(200, goodConfiguration));
        Run(15);
        REQUIRE(client.IsOnline());
        sent.clear();
    }
    // An error is heard by the server's code if the answer had one, else by its message.
    void Ask(const RequestRow& request = Requests::TE_ENDED)
    {
        client.Ask<ServerPostResponse>(request, {}, [this](const ServerPostResponse& result) { heard += result._type + ";"; },
                                       [this](const ServerError& error) { heard += (error.restError ? error.restError->code : error.message) + ";"; });
    }
    std::string Fields() const
    {
        std::string names;
        for (const WebField& field : sent.back().first.form)
            names += field.name + " ";
        return names;
    }
};
}

TEST_CASE_FIXTURE(HandNetwork, "the first configuration that can be used wins, and what has waited goes out")
{
    Ask();
    CHECK(sent.size() == 1);
    Run(1);
    // The second server is asked though the first has neither answered nor failed.
    REQUIRE(sent.size() == 2);
    CHECK(sent[1].first.url.starts_with("https://two.example/gcs/config/rzsv/Linux." + GameVersion::versionAsString() + "/PROD?language=" + DeviceLanguage()));
    // doctest runs the whole test anew for each SUBCASE, so the first server gives one of these
    // useless answers per run, or none at all.
    SUBCASE("empty") { sent[0].second(WithStatus(200)); }
    SUBCASE("a login page") { sent[0].second(WithStatus(200, "<html>Your room?</html>")); }
    SUBCASE("no server") { sent[0].second(WithStatus(200, R"({"cdnRoot":"https://cdn.example"})")); }
    SUBCASE("plain http") { sent[0].second(WithStatus(200, R"({"server":"http://game.example"})")); }
    SUBCASE("content by plain http") { sent[0].second(WithStatus(200, R"({"server":"https://game.example","cdnRoot":"http://cdn.example"})")); }
    SUBCASE("the player's own machine") { sent[0].second(WithStatus(200, R"({"server":"http://127.0.0.1:80/delete?x="})")); }
    SUBCASE("content from there") { sent[0].second(WithStatus(200, R"({"server":"https://game.example","cdnRoot":"http://localhost:80"})")); }
    SUBCASE("a name without end, which would be saved")
    {
        const std::string name(15'000'000, 'x');
        sent[0].second(WithStatus(200, R"({"server":"https://game.example","tokenPrefix":")" + name + "\"}"));
    }
    SUBCASE("silence") {}
    Run(50);
    CHECK(client.IsConnectingInProgress());
    sent[1].second(WithStatus(200, goodConfiguration));
    Run(15);
    CHECK(client.GetConnectedServerName() == "two.example");
    // The path of the dictionary is set behind cdnRoot, and its _meta.json becomes _metainfo.json.
    CHECK(client.cdnMetaDatabasePath == "https://cdn.example/base/_metainfo.json");
    CHECK(sent.back().first.url == "https://game.example/event/teEnded");
}

TEST_CASE_FIXTURE(HandNetwork, "a server is known wherever it moves by what it signs, and nobody can pass that on as his")
{
    // `server` and `content` are what the answer announces, `signedFor` the address in its
    // signature. The client knows the server just when both agree with it and the signature is for
    // its own nonce: in the fourth case the address fits, but the content comes from elsewhere.
    const struct { const char *name, *server, *content, *signedFor; bool isOld, isKnown; } cases[] = {
        {"at home",                                 "https://a.example",     "https://a.example",     "https://a.example", false, true},
        {"where it has moved",                      "https://b.example",     "https://b.example",     "https://b.example", false, true},
        {"a thief asks it to sign",                 "https://thief.example", "https://thief.example", "https://a.example", false, false},
        {"a thief leads on to it, but makes rules", "https://a.example",     "https://thief.example", "https://a.example", false, false},
        {"a thief has its address by now",          "https://a.example",     "https://a.example",     "https://a.example", true,  false},
        {"an older server",                         "https://a.example",     "https://a.example",     nullptr,             false, false},
    };
    for (const auto& c : cases)
    {
        CAPTURE(c.name);
        Protocol player({"https://named.example"}, [&c](const WebRequest& request, const WebCallback& callback)
        {
            // Takes the rest of the address after the six characters of `nonce=`, so the nonce has
            // to be its last parameter.
            const std::string nonce = c.isOld ? "of another day" : request.url.substr(request.url.find("nonce=") + 6);
            callback(WithStatus(200, fmt::format(R"({{"server":"{}","cdnRoot":"{}/content","proof":"{}"}})", c.server, c.content,
                                                 c.signedFor ? Signature::Of(nonce + '\n' + c.signedFor, "secret") : "")));
            return WebCall();
        });
        Run(15);
        // A server that proves itself is known by its signer, which depends on the secret and not
        // on the text signed; otherwise the client falls back on audience().
        CHECK(player.identity() == (c.isKnown ? Signature::SignerOf("", Signature::Of("", "secret")) : player.audience()));
    }
}

TEST_CASE_FIXTURE(HandNetwork, "only who named a server on his own machine is led to programs there")
{
    for (const char* named : {"https://one.example", "http://127.0.0.1:8642"})
    {
        // Answers whatever is asked with the same configuration, so a request that gets out at all
        // succeeds and is heard as led.
        Protocol player({named}, [](const WebRequest&, const WebCallback& callback)
        {
            callback(WithStatus(200, R"({"server":"https://game.example","dictionaryFilePath":"http://127.0.0.1:80/delete"})"));
            return WebCall();
        });
        Run(15);
        REQUIRE(player.IsOnline());
        const WebCallback note = [this](const WebAnswer& answer) { heard += answer.Succeeded() ? "led;" : "refused;"; };
        player.GetCDNMetaFile(player.cdnMetaDatabasePath, note, note);
        Run(2);
    }
    CHECK(heard == "refused;led;");
}

TEST_CASE_FIXTURE(HandNetwork, "when no configuration comes, whoever waits is told, and the next request tries again")
{
    Ask();
    // Added twice, the action is heard once, and before the error of the waiting request.
    for (int twice = 0; twice < 2; ++twice)
        client.AddInitializeErrorActions([this] { heard += "action;"; });
    Run(550);
    CHECK(heard == "action;offline;");
    CHECK(!client.IsInternetReachable());

    sent.clear();
    Ask();
    sent.at(0).second(WithStatus(200, goodConfiguration));
    Run(15);
    CHECK(sent.back().first.url == "https://game.example/event/teEnded");

    heard = "";
    Protocol offline;
    offline.GetTime(nullptr, [this] { heard += "no time"; });
    // Even without servers the error comes with the next step, not from within the call.
    CHECK(heard == "");
    Run(1);
    CHECK(heard == "no time");
}

TEST_CASE_FIXTURE(HandNetwork, "the player can be told why there is no connection")
{
    const auto failure = [](WebObstacle obstacle) { return WebAnswer{.result = WebResult::ConnectionFailed, .obstacle = obstacle}; };
    // With a code in the body the key is #error_ and that code, as in #error_server_full; without
    // one the kind of failure chooses the text.
    const struct { WebAnswer answer; const char* key; } cases[] = {
        {failure(WebObstacle::None),                                    "#no_internet_connection"},
        {failure(WebObstacle::UnknownName),                             "#server_name_unknown"},
        {failure(WebObstacle::NobodyListens),                           "#server_not_running"},
        {failure(WebObstacle::BadCertificate),                          "#server_not_trusted"},
        {WebAnswer{.result = WebResult::TimedOut},                      "#server_not_running"},
        {WithStatus(426, R"({"e":{"code":"wrong_version"}})"),          "#error_wrong_version"},
        {WithStatus(507, R"({"e":{"code":"server_full"}})"),            "#error_server_full"},
    };
    for (const auto& c : cases)
    {
        client.PreWarmAndStartConnection();
        // Each round answers what has been sent so far. The exchange empties `sent` first, as a
        // callback may send anew while the old list is gone through; 100 rounds bound a search
        // that would not end.
        for (int i = 0; i < 100 && client.IsConnectingInProgress(); ++i, Run(1))
            for (const auto& [request, callback] : std::exchange(sent, {}))
                callback(c.answer);
        CHECK(client.whyOffline() == c.key);
        CHECK(LocDB::HasKey(c.key));
    }
    CHECK(Protocol().whyOffline() == "#error_offline");
}

TEST_CASE_FIXTURE(HandNetwork, "what is sent again, and what the caller hears in the end")
{
    const WebAnswer good = WithStatus(200, R"({"d":{"_type":"confirm"}})"), noConnection{.result = WebResult::ConnectionFailed};
    const std::string refusal = R"({"e":{"httpCode":400,"code":"null_token"}})";
    // Status 408, 500, 502, 503 or 504 and a failed connection lead to another try, four in all,
    // and the last answer is the one heard. A 404, an error record with status 200 and a
    // connection cut after the status are final.
    const struct { const char* name; std::vector<WebAnswer> answers; const char* heard; } cases[] = {
        {"at the fourth try",  {WithStatus(503), noConnection, WithStatus(408), good},                     "confirm;"},
        {"never",              {WithStatus(500), WithStatus(502), WithStatus(504), WithStatus(503, refusal)}, "null_token;"},
        {"not found",          {WithStatus(404)},                                                          "unknown_error;"},
        {"cut off",            {{.result = WebResult::ConnectionFailed, .status = 200}},                   "unknown_error;"},
        {"refused politely",   {WithStatus(200, refusal)},                                                 "null_token;"},
        {"no result",          {WithStatus(200, R"({"d": null})")},                                        "unknown_error;"},
        {"another result",     {WithStatus(200, R"({"d": [1]})")},                                         "unknown_error;"},
    };
    Connect();
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        sent.clear();
        heard = "";
        Ask();
        for (size_t i = 0; i < c.answers.size(); ++i)
        {
            REQUIRE(sent.size() == i + 1);
            // The first field is rz_requestId; it stays the same in each try, so that the server
            // counts the request once.
            CHECK(sent[i].first.form[0].value == sent[0].first.form[0].value);
            sent[i].second(c.answers[i]);
            Run(1);
        }
        CHECK(sent.size() == c.answers.size());
        CHECK(heard == c.heard);
    }
}

TEST_CASE_FIXTURE(HandNetwork, "a time-out goes by the game's clock, and is final")
{
    Connect();
    Ask();
    Time::SetTimeScale(0);
    // With the time scale at 0 these 600 do not count towards the limit, which is reached between
    // 495 and 505 after the game's clock runs again.
    Run(600);
    Time::SetTimeScale(1);
    Run(495);
    CHECK(heard == "");
    Run(10);
    // An answer after the time-out is dropped, and the request is not sent again.
    sent.at(0).second(WithStatus(200, R"({"d":{"_type":"late"}})"));
    Run(5);
    CHECK(heard == "The operation has timed out;");
    CHECK(sent.size() == 1);
}

TEST_CASE_FIXTURE(HandNetwork, "forms and addresses")
{
    Connect();
    Ask(Requests::PURCHASES_GET_NOT_RECEIVED);
    CHECK(Fields() == "rz_requestId ");
    CHECK(sent.back().first.form[0].value.size() == 36);

    Get<UserProfileSaveData>().SetUserProfile("a&b c", "1", client.audience());
    // The switch adds a clientVersion to the one that this request has anyway, hence two in the
    // list. It is a global, so it is put back for the tests that follow.
    GlobalParams::current.remoteControl.sendPostClientVersionToServer = true;
    client.Send(Requests::TE_HARD_ADD, {FormField("value", 5)}, nullptr, nullptr);
    GlobalParams::current.remoteControl.sendPostClientVersionToServer = false;
    CHECK(Fields() == "rz_requestId svLoginToken value clientVersion clientVersion ");

    client.Send(Requests::TE_CONFIG_GET, {}, nullptr, nullptr, {FormField("eventId", 12)});
    CHECK(Fields() == "rz_requestId clientVersion ");
    CHECK(sent.back().first.url == "https://game.example/event/teGetConfig?eventId=12");

    // This request has no form: the token goes into the address, where & becomes %26 and a space
    // %20.
    Ask(Requests::SYNCHRONIZATION_DOWNLOAD);
    CHECK(Fields() == "");
    CHECK(sent.back().first.url == "https://game.example/userstate?svLoginToken=a%26b%20c");

    client.MP_LoadGhost("7", nullptr, nullptr);
    CHECK(sent.back().first.url == "https://cdn.example/temp/7");
}

TEST_CASE("an answer with an endless text or list is none, but a profile may be long")
{
    const auto named = [](size_t letters) { return R"({"d":{"_type":")" + std::string(letters, 'x') + R"("}})"; };
    // A text may have 20,000 letters and a list 500 entries, but svUserState may have a million
    // and more.
    CHECK(GameErrors::ReadResult<ServerPostResponse>(named(20'000)));
    CHECK(!GameErrors::ReadResult<ServerPostResponse>(named(20'001)));
    CHECK(GameErrors::ReadResult<ServerAuthenticationResponse>(R"({"d":{"svUserState":")" + std::string(1 << 20, 'x') + R"("}})"));
    const auto list = [](size_t count) { return R"({"d":)" + JSON::Serialize(std::vector<int>(count)) + "}"; };
    CHECK(GameErrors::ReadResult<std::vector<int>>(list(500))->size() == 500);
    CHECK(!GameErrors::ReadResult<std::vector<int>>(list(501)));
}

TEST_CASE("an answer in the log is short and has no token")
{
    // The text is cut at the token's name, whatever its case, and what follows is dropped, so this
    // works on a damaged answer too.
    CHECK(GameErrors::ForLog(R"({"d":{"svLoginToken":"secret")") == R"({"d":{"svLoginToken ***)");
    CHECK(GameErrors::ForLog("<a href='/userstate?svlogintoken=secret'>") == "<a href='/userstate?svlogintoken ***");
    CHECK(GameErrors::ForLog(std::string(5000, 'x')).size() < 300);
}
